/*
 * Opens screens at the shell's request and reports their life back to it. Each Open packs its
 * arguments into a closure and passes it to Want, which leaves the moment to SceneChange; when the
 * closure runs, Make asks the installed maker for a popup and Show wires its events to the
 * module's proxy and opens it. A request that yields no screen is still answered with the closing
 * reports. The map of last screens is shared by all modules here, keyed by the address of their
 * proxy.
 */
#include "module/app/bridge/NativeProxyScreens.h"

#include <array>
#include <map>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "module/app/application/SceneChange.h"
#include "module/host-bridge/NativeProxy.h"

using engine::Log;
using Plugins::NativeRenderer::NativeProxy;

namespace {

/// The last screen of each module.
engine::Global<std::map<const NativeProxy*, engine::Ref<Popup>>> lastScreens;

// The stage doubles as the log text and as the name of the method called on the shell, so its
// spelling is part of the contract with the shell.
void Report(const NativeProxy& bridge, const char* stage) {
    Log::Info(bridge.ClassName() + "." + stage);
    bridge.Call(stage);
}

// Sends the same pair, in the same order, that a real screen sends at its end, so the shell needs
// no separate case for a screen that never appeared.
void ReportClosed(const NativeProxy& bridge) {
    Report(bridge, "onClosing");
    Report(bridge, "onClosed");
}

/// The user may have kept the module's former screen, which tells of its own end.
void ReportRefused(const NativeProxy& bridge) {
    // Looking up a module that has shown nothing yet adds an empty entry, which reads as no
    // screen.
    if (!(*lastScreens)[&bridge]) ReportClosed(bridge);
}

/// Once nothing is in its way.
void Want(const NativeProxy& bridge, std::function<void()> open,
          SceneChange::Wanted kind = SceneChange::Wanted::Screen) {
    // The second closure is for a wish that is turned down. It may hold the proxy by reference
    // because the proxies are constants at namespace scope and outlive any waiting wish.
    SceneChange::Want(kind, std::move(open), [&bridge] { ReportRefused(bridge); });
}

// Takes the popup as its maker left it, not yet open, and remembers it as the module's last screen
// before anything can be reported about it.
void Show(const NativeProxy& bridge, Popup* screen, bool tellsBackKey) {
    // Covers a missing maker, a maker that gave null and a popup without a root animation. The map
    // is left alone, so an earlier screen stays on record.
    if (!screen || !screen->RootAnimation()) return ReportClosed(bridge);
    (*lastScreens)[&bridge] = screen;
    // The popup's flag has the opposite sense: true for tellsBackKey clears it.
    screen->NativeProxyBackKeyDownDisable = !tellsBackKey;
    // Only the pointer to the stage is captured, so it has to be a string literal or something
    // else that lives as long as the popup's events.
    auto follow = [&bridge](engine::Event<>* event, const char* stage) {
        event->Add(engine::Always(), [&bridge, stage] { Report(bridge, stage); });
    };
    follow(screen->OnPopupOpening(), "onOpening");
    follow(screen->OnPopupOpened(), "onOpened");
    follow(screen->OnPopupClosing(), "onClosing");
    follow(screen->OnPopupClosed(), "onClosed");
    // Must come after the four subscriptions; otherwise an event raised while opening would never
    // reach the shell.
    screen->TryOpen();
}

// The maker is looked up when the wish is carried out, not when the shell asks, so one installed
// in the meantime still counts. An empty slot gives the same null as a maker that fails.
template <typename... Wishes>
Popup* Make(ScreenMaker<Wishes...>& maker, const Wishes&... wishes) {
    return *maker ? (*maker)(wishes...) : nullptr;
}

template <typename T>
T Read(const std::string& json) {
    // Text that doesn't parse is replaced by a default Json before the conversion, so callers have
    // no branch for broken input.
    return engine::FromJson<T>(engine::Json::Parse(json).ValueOr({}));
}

}  // namespace

// --- The camera ------------------------------------------------------------------------------------

namespace {
const NativeProxy camera("arcamera.NativeProxyARCamera", [](engine::ShellHandler& handler) {
    handler.On("openCamera", NativeProxyARCamera::OpenCamera);
    handler.On("openCameraGallery", NativeProxyARCamera::OpenGallery);
});
}  // namespace

void NativeProxyARCamera::OpenCamera(int32_t cameraMode, bool isShareMode, const std::string& place,
                                     const std::string& hashTag) {
    // Filled by position: place and hashTag are both strings, so swapping these members in the
    // struct would still compile and mix them up.
    Wish wish{cameraMode, place, hashTag, isShareMode ? "shareMode!" : ""};
    Want(camera, [wish] { Show(camera, Make(Camera, wish), true); });
}
void NativeProxyARCamera::OpenGallery(const std::string& filePath, const std::string& hashTag) {
    // The strings are copied into the closure because it may run after this call has returned.
    Want(camera, [filePath, hashTag] {
        // The gallery maker hands over its editor through a callback instead of returning it. An
        // empty path or an uninstalled maker takes the same route with null, so the shell still
        // hears that the screen closed.
        auto show = [](Popup* editor) { Show(camera, editor, true); };
        if (filePath.empty() || !*Gallery) return show(nullptr);
        (*Gallery)(filePath, hashTag, show);
    });
}
void NativeProxyARCamera::OnBackKeyDown() { camera.Call("onBackKeyDown"); }
void NativeProxyARCamera::OnShare(const std::string& path) { camera.Call("onShare", path); }

// --- The face --------------------------------------------------------------------------------------

namespace {
const NativeProxy faceEditor("faceeditor.NativeProxyFaceEditor", [](engine::ShellHandler& handler) {
    handler.On("open", NativeProxyFaceEditor::Open);
    handler.On("deactiveSlider", NativeProxyFaceEditor::DeactiveSlider);
    // Closes every popup, not just the face editor.
    handler.On("close", [] { Popup::CloseAll(); });
});
}  // namespace

void NativeProxyFaceEditor::Open(const std::string& definition) {
    if (definition.empty()) return;
    // The order must match the enumerators of Part, since the position found is cast to it.
    // "Mouth" is lowered to "mouth", found at 3 and becomes Part::Mouth; "ear" isn't found and
    // becomes Part::Face.
    constexpr std::array names = {"eye", "eyebrow", "face", "mouth", "nose"};
    auto found = std::ranges::find(names, engine::Text::Lower(definition));
    Part part = found == names.end() ? Part::Face : Part(found - names.begin());
    Want(faceEditor, [part] { Show(faceEditor, Make(Editor, part), false); });
}
// Reaches the sliders through the screen last shown for this module. Without such a screen, or
// with one that has no IFaceSliders below its object, nothing happens.
void NativeProxyFaceEditor::DeactiveSlider() {
    const engine::Ref<Popup>& editor = (*lastScreens)[&faceEditor];
    auto* face = editor ? editor->Object().GetBelow<IFaceSliders>() : nullptr;
    if (face) face->SetSliderActive(false);
}
void NativeProxyFaceEditor::OnBeginBlendShapeChanged(const std::string& metadataJson) {
    faceEditor.Call("onBeginBlendShapeChanged", metadataJson);
}
void NativeProxyFaceEditor::OnEndBlendShapeChanged(const std::string& metadataJson) {
    faceEditor.Call("onEndBlendShapeChanged", metadataJson);
}

// --- The avatar in pictures ------------------------------------------------------------------------

namespace {
const NativeProxy profileEditor(
    "profileeditor.NativeProxyProfileEditor", [](engine::ShellHandler& handler) {
        // The call carries three arguments, of which only the first is used; the others are
        // accepted and dropped.
        handler.On("open", [](std::string content, std::string /*backgrounds*/,
                              std::string /*filter*/) { NativeProxyProfileEditor::Open(content); });
    });
const NativeProxy characterPreview("characterpreview.NativeProxyCharacterPreview",
                                   [](engine::ShellHandler& handler) {
                                       handler.On("open", NativeProxyCharacterPreview::Open);
                                       handler.On("close", [] { Popup::CloseAll(); });
                                   });
const NativeProxy boothEditor("bootheditor.NativeProxyBoothEditor",
                              [](engine::ShellHandler& handler) {
                                  handler.On("open", NativeProxyBoothEditor::Open);
                              });
}  // namespace

void NativeProxyProfileEditor::Open(const std::string& boothContentJson) {
    Want(profileEditor, [boothContentJson] {
        auto content = Read<QuveloBoothContent>(boothContentJson);
        Show(profileEditor, Make(Editor, content), false);
    });
}
void NativeProxyProfileEditor::OnBackKeyDown() { profileEditor.Call("onBackKeyDown"); }
void NativeProxyProfileEditor::OnSave(const std::string& path) {
    profileEditor.Call("onSave", path);
}

void NativeProxyCharacterPreview::Open(const std::string& metaDataJson) {
    // Only empty text is turned away here. Text that can't be parsed goes on to the maker as an
    // empty optional, which then decides what to show.
    if (metaDataJson.empty()) return;
    Want(characterPreview, [metaDataJson] {
        Show(characterPreview, Make(Preview, Quvelo::QuveloMetadata::Parse(metaDataJson)), false);
    });
}
void NativeProxyCharacterPreview::OnBackKeyDown() { characterPreview.Call("onBackKeyDown"); }

void NativeProxyBoothEditor::Open(const std::string& boothContentsJson,
                                  const std::string& charactersJson, const std::string& hashTag) {
    if (boothContentsJson.empty() || charactersJson.empty()) return;
    Want(boothEditor, [boothContentsJson, charactersJson, hashTag] {
        // The characters arrive wrapped in an object of their own, and only the list inside it
        // goes into the wish.
        Wish wish{Read<QuveloBoothContent>(boothContentsJson),
                  Read<QuveloPhotoBoothCharacters>(charactersJson).characters, hashTag};
        Show(boothEditor, Make(Editor, wish), true);
    });
}
void NativeProxyBoothEditor::OnBackKeyDown() { boothEditor.Call("onBackKeyDown"); }

// --- Stickers and games ----------------------------------------------------------------------------

namespace {
const NativeProxy emoji("emoji.NativeProxyEmoji", [](engine::ShellHandler& handler) {
    handler.On("open", NativeProxyEmoji::Open);
});
const NativeProxy play("play.NativeProxyPlay", [](engine::ShellHandler& handler) {
    handler.On("open", NativeProxyPlay::Open);
});
}  // namespace

void NativeProxyEmoji::Open() {
    Want(emoji, [] { Show(emoji, Make(Maker), true); });
}
void NativeProxyEmoji::OnBackKeyDown() { emoji.Call("onBackKeyDown"); }

void NativeProxyPlay::Open(bool isDailyQuestMode) {
    // Asks with the kind Quests in both modes, where the other screens here use the default kind,
    // so SceneChange can tell this wish from theirs.
    Want(
        play, [isDailyQuestMode] { Show(play, Make(Screen, isDailyQuestMode), true); },
        SceneChange::Wanted::Quests);
}
void NativeProxyPlay::OnBackKeyDown() { play.Call("onBackKeyDown"); }
