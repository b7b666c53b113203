/*
 * Opens the decoration popups as sub-popups of whichever screen with a camera lies on top, and
 * hands some of them what they need to know about that screen. Each call finds the screen anew
 * through the active popup; without a fitting one, or when that screen refuses, the caller gets
 * null. Options are set right after opening and follow the screen's mode.
 */
#include "module/app/media-editor/editor/DecorationPopups.h"

#include "engine/world/World.h"
#include "module/app/camera/screen/BasePopupPresenter.h"
#include "module/app/media-editor/music/DecoMusicItem.h"
#include "module/app/media-editor/music/DecoMusicPresenter.h"
#include "module/app/media-editor/panels/DecoBackgroundPresenter.h"
#include "module/app/media-editor/panels/DecoCharacterPresenter.h"
#include "module/app/media-editor/panels/DecoFilterPresenter.h"
#include "module/app/media-editor/panels/DecoStickerPresenter.h"
#include "module/app/media-editor/panels/DecoSubtitlesPresenter.h"

namespace {

engine::Global<DecorationPopups> popups;
// Puts the one object behind the interface at program start, so callers reach the popups without
// knowing their classes.
const engine::AtStart install([] { *IDecorationPopups::Installed = &*popups; });

// Null when no popup is open or the top one has no camera: the cast fails quietly on other kinds.
BasePopupPresenter* Screen() { return dynamic_cast<BasePopupPresenter*>(Popup::ActivePopup()); }

/// Null when the press doesn't count.
template <typename Page>
Page* Open() {
    BasePopupPresenter* screen = Screen();
    return screen ? screen->OpenSubPopup<Page>() : nullptr;
}

}  // namespace

Popup* DecorationPopups::OpenSticker() { return Open<DecoStickerPresenter>(); }

Popup* DecorationPopups::OpenFilter() { return Open<DecoFilterPresenter>(); }

Popup* DecorationPopups::OpenMusic() { return Open<DecoMusicPresenter>(); }

Popup* DecorationPopups::OpenText() { return Open<DecoSubtitlesPresenter>(); }

Popup* DecorationPopups::OpenCharacter(engine::SceneObject* chosen) {
    // Below the popup, once that is open.
    const BasePopupPresenter* screen = Screen();
    auto* popup = Open<DecoCharacterPresenter>();
    // Once there is a popup, there is a screen too, since Open gives null without one; so `screen`
    // needs no check of its own below.
    if (!popup) return nullptr;
    using Mode = BasePopupPresenter::UiMode;
    Mode mode = screen->CurrentMode();
    popup->selectedCharacter = chosen;
    popup->option = mode == Mode::OnCameraAction     ? CharacterSelectionOption::OnlyMyCharacter
                    : mode == Mode::OnCameraRearSlam ? CharacterSelectionOption::ARCamera
                                                     : CharacterSelectionOption::Camera;
    return popup;
}

Popup* DecorationPopups::OpenBackground() {
    const BasePopupPresenter* screen = Screen();
    auto* popup = Open<DecoBackgroundPresenter>();
    if (!popup) return nullptr;
    using Mode = BasePopupPresenter::UiMode;
    // Answers about the mode come from the screen fetched before opening; the active popup may be
    // the new one by now.
    popup->useCameraBgSlot = BasePopupPresenter::UsesFace(screen->CurrentMode());
    popup->isBooth = screen->CurrentMode() == Mode::OnBoothEditor;
    // Nothing behind the picture is a choice for booths and for live cameras, but not for an
    // edited photo or film.
    popup->useTransparentSlot =
        popup->isBooth || BasePopupPresenter::IsCamera(screen->CurrentMode());
    return popup;
}

engine::RoutineOf<bool> DecorationPopups::PlayMusic(std::shared_ptr<const QuveloContent> track) {
    return DecoMusicItem::CreateAndApply(std::move(track));
}
