/*
 * Adds avatar clips, photos, stickers and texts to the editor's film and changes the selected one.
 * A table ties each of these layers to its title, its greatest number and the function that adds
 * to it. Typically a popup or picker opens, and its callback checks that there is a result and
 * that the item still exists, then ends in Finish. Clips take a longer way: the item lies on the
 * film at once, while the routine Choosing loads its content, sizes it or, after a failed first
 * load, removes it.
 */
#include "module/app/regional-ugc-facecode/editor/Tracks.h"

#include <algorithm>
#include <array>

#include "engine/base/Files.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.Common/phone/NativeCameraRoll.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/application/MediaChoice.h"
#include "module/app/camera/booth/BoothController.h"
#include "module/app/camera/booth/BoothMemberSelectController.h"
#include "module/app/camera/booth/BoothMembers.h"
#include "module/app/media-editor/panels/DecoStickerPresenter.h"
#include "module/app/media-editor/panels/DecoSubtitlesPresenter.h"
#include "module/app/media-editor/panels/VLogCharacterPresenter.h"
#include "module/app/regional-vlog/film/DovCoordiCollectionView.h"
#include "module/app/regional-vlog/film/FilmSticker.h"
#include "module/app/regional-vlog/film/VLogImageCutPresenter.h"

namespace QuveloHesparo {

namespace {

using Layer = FilmStage::Layer;
using Photo = engine::Shared<engine::Texture>;

/// From the moment that is seen, or over the whole film when that is nearly over.
FilmTime TimeFor(const FilmStage& film, int32_t length = 0) {
    // Item times are in milliseconds, Time() is in seconds. On a film of 10000 with a length of
    // 5000, the moment 4.0 s gives 4000 to 9000, and 8.0 s gives 8000 to 10000, cut at the end. At
    // 9.7 s fewer than 500 are left, so the item begins at 0.
    constexpr int32_t least = 500;
    int32_t end = film.Length();
    auto now = int32_t(film.Time() * 1000);
    int32_t begin = end >= now + least ? now : 0;
    return {begin, length > 0 ? std::min(begin + length, end) : end};
}

// The common end of adding and changing: OnEdited makes the recorded preview void, then Select
// shows the item's frame and pauses the film.
void Finish(UGC& editor, FilmItem& item) {
    editor.OnEdited();
    editor.Select(&item);
}

void Warn(Toast::Type type, const char* key) { Toast::Show(type, Localization::Get(key)); }

// --- Avatars ---------------------------------------------------------------------------------------

engine::Routine Choosing(engine::Ref<UGC> editor, engine::Ref<VlogDataInfo> clip,
                         VlogChoice choice) {
    auto loading = Loading::Create();
    // Asked before Choose, which may change the clip's choice. A clip without a booth has never
    // shown anything.
    bool isNew = !clip->Choice().booth;
    auto made = co_await clip->Choose(std::move(choice));
    // Both are held by Ref because the user can close the editor or remove the clip while the
    // content loads.
    if (!editor || !clip) co_return;
    if (!made) {
        Warn(Toast::Type::Error, "COMMON_ERROR_NETWORK_OCCURED");
        // A first load that failed leaves no empty clip behind; a clip that already had a booth
        // stays on the film.
        if (isNew) editor->Remove(*clip);
        co_return;
    }
    if (isNew) {
        // Its shorter side is a little wider than an upright film, and as high as one that lies.
        constexpr float widest = 703;
        // Here side becomes the length of the shorter edge, whatever the shape. With 703, a shape
        // of 0.5 gives 703 by 1406, and a shape of 2 gives 1406 by 703. Only a new clip is sized,
        // so later changes of members or outfits keep the size the user gave it.
        float side = std::min(widest, clip->Film().Size().y);
        engine::UiRect& rect = engine::UiRect::Of(clip->Object());
        float shape = rect.Width() / rect.Height();
        rect.SetSize(engine::Vector2(shape, 1) * (side / std::min(shape, 1.0F)));
    }
    Finish(*editor, *clip);
}

void LoadBoothContent(UGC& editor, VlogChoice choice) {
    constexpr int32_t photoLength = 5000;
    bool isPhoto = choice.booth->BoothType() == QuveloBoothConstants::BoothType::PHOTO;
    // Photos get five seconds; for other booths the 0 makes TimeFor go on to the end of the film.
    FilmTime time = TimeFor(editor.Film(), isPhoto ? photoLength : 0);
    auto& clip = editor.Film().Add<VlogDataInfo>(Layer::Clips, [&](VlogDataInfo& made) {
        made.time = time;
        made.videoInfo.usePostLUT = true;
    });
    constexpr engine::Vector2 middle{0.5F, 0.5F};
    // The square of 100 holds only until Choosing has loaded the content and sets the size.
    engine::UiRect::Of(clip.Object()).SetForm({middle, middle, middle, {}, {100, 100}});
    engine::Dispatcher::Start(Choosing(editor, clip, std::move(choice)), editor);
}

void AddClip(UGC& editor) {
    auto* popup = TemplateFactory::Instantiate<VLogCharacterPresenter>();
    if (!popup) return;
    popup->Open();
    popup->OnChosen.Add(editor, [&editor](const ARContent& chosen) {
        LoadBoothContent(editor,
                         {.booth = std::make_shared<const QuveloBoothContent>(chosen.BoothContent),
                          .characters = chosen.SelectedCharacters});
    });
}

engine::Routine Proposing(engine::Ref<UGC> editor, QuveloBoothContents::Booth booth) {
    auto loading = Loading::Create();
    auto members = co_await BoothMembers::Propose(booth->maxUserCount);
    // The editor may have gone while the members were being proposed.
    if (editor) LoadBoothContent(*editor, {.booth = booth, .characters = std::move(members)});
}

// --- Texts, stickers -------------------------------------------------------------------------------

void Write(UGC& editor, FilmText& text, bool isNew) {
    auto* popup = TemplateFactory::Instantiate<DecoSubtitlesPresenter>();
    if (!popup) return;
    popup->editingInfo = text.Info();
    popup->Open();
    // A new text that ends without a result is taken off the film again, while an existing one
    // stays. The text is held by Ref, since it may be destroyed while the popup is open.
    popup->OnPopupClosing()->Add(editor, [&editor, popup, isNew, text = engine::Ref(text)] {
        if (!text) return;
        if (popup->HasResult()) {
            Finish(editor, *text);
        } else if (isNew) {
            editor.Remove(*text);
        }
    });
}

void AddText(UGC& editor) {
    constexpr int32_t size = 64;
    // The item is made before anything is written, because the popup works on the Info of an
    // existing text. Write removes it again when the user gives no result.
    auto& text = editor.Film().Add<FilmText>(
        Layer::Texts, [&](FilmText& made) { made.time = TimeFor(editor.Film()); });
    text.Info().FontSize = size;
    text.Info().BackgroundColor = {};
    text.Info().Apply();
    Write(editor, text, true);
}

void AddSticker(UGC& editor) {
    auto* popup = TemplateFactory::Instantiate<DecoStickerPresenter>();
    if (!popup) return;
    popup->onlyGives = true;
    popup->Open();
    // Unlike a text, a sticker is made only after one was picked, so closing without a result
    // leaves nothing to undo.
    popup->OnPopupClosing()->Add(editor, [&editor, popup] {
        if (!popup->Result) return;
        auto& sticker = editor.Film().Add<FilmSticker>(Layer::Stickers, [&](FilmSticker& made) {
            constexpr engine::Vector2 middle{0.5F, 0.5F};
            constexpr float side = 240;
            engine::UiRect::Of(made.Object()).SetForm({middle, middle, middle, {}, {side, side}});
            made.time = TimeFor(editor.Film());
            made.stickerId = popup->Result->id;
            made.takesShape = true;
        });
        Track::AddFrame(sticker);
        Finish(editor, sticker);
    });
}

// --- Photos ----------------------------------------------------------------------------------------

void ChoosePhoto(UGC& editor, std::function<void(Photo)> take) {
    // An empty path ends quietly, while a missing file and a picture that can't be loaded both
    // give the same warning. `take` runs only with a real photo and while the editor exists, which
    // is why callers may capture the editor by reference.
    MediaChoice::SelectMedia(
        MediaChoice::LargestSize(),
        [self = engine::Ref(editor), take](const std::string& path, bool /*isSelected*/) {
            if (!self || path.empty()) return;
            auto photo =
                engine::Files::Exists(path) ? NativeCameraRoll::LoadImageAtPath(path) : nullptr;
            if (photo) return take(photo);
            Warn(Toast::Type::Warning, "CC_ALERT_MEDIA_FILE_NOT_EXIST");
        },
        Localization::Get("CAPTURE_VIDEO"), true, false);
}

void ShowPhoto(FilmItem& item, const Photo& photo) {
    constexpr float height = 288;
    constexpr float width = 370;
    // Upright photos get a fixed height, others a fixed width. 1080 by 1920 becomes 162 by 288,
    // and 1920 by 1080 becomes 370 by about 208. Without a photo the shape is 1, which gives a
    // square of 370 that is partly transparent.
    float shape = photo ? float(photo->Width()) / float(photo->Height()) : 1;
    engine::UiRect::Of(item.Object())
        .SetSize(shape < 1 ? engine::Vector2(height * shape, height)
                           : engine::Vector2(width, width / shape));
    auto& picture = *item.Object().Get<engine::Picture>();
    picture.texture = photo;
    picture.color = {1, 1, 1, photo ? 1 : 0.6F};
}

void AddPhoto(UGC& editor) {
    ChoosePhoto(editor, [&editor](const Photo& photo) {
        FilmTime time = TimeFor(editor.Film());
        FilmPicture& item = Track::MakePhoto(editor.Film(), photo);
        item.time = time;
        Finish(editor, item);
    });
}

// Layer, title, greatest number and the function that adds one. The order of the entries doesn't
// matter to Of, which searches by layer.
constexpr Track tracks[] = {{Layer::Clips, "VLOG_UGC_AVATARS", 8, AddClip},
                            {Layer::Photos, "VLOG_PHOTOS", 99, AddPhoto},
                            {Layer::Stickers, "CC_STICKER", 99, AddSticker},
                            {Layer::Texts, "CC_TEXT", 99, AddText}};

}  // namespace

// The layer must be one of the four in the table: Layer::Background has no entry, and the result
// of the search is dereferenced without a check.
const Track& Track::Of(Layer layer) { return *std::ranges::find(tracks, layer, &Track::layer); }

// UGC::Select finds the frame by the child name "Select", so both places must use the same one. It
// fills its item and therefore follows its size, and it stays hidden until the item is selected.
void Track::AddFrame(FilmItem& item) {
    auto& frame = engine::SceneObject::Create("Select", item.Object());
    frame.SetLayers(item.Object().Layer());
    engine::UiRect::Of(frame).Fill();
    frame.Add<engine::Picture>([](engine::Picture& border) {
        constexpr float width = 5;
        border.border = width;
        // Also seen on white photos.
        border.color = {0.55F, 0.48F, 1, 1};
    });
    frame.SetActive(false);
}

// The photo may be null: ShowPhoto then leaves a pale square as a placeholder, which ChangePhoto
// can fill later. The empty size given here is replaced by ShowPhoto right away.
FilmPicture& Track::MakePhoto(FilmStage& film, Photo photo) {
    auto& item = film.Add<FilmPicture>(Layer::Photos);
    constexpr engine::Vector2 middle{0.5F, 0.5F};
    engine::UiRect::Of(item.Object()).SetForm({middle, middle, middle, {}, {}});
    ShowPhoto(item, photo);
    AddFrame(item);
    return item;
}

void Track::AddFromList(UGC& editor) {
    auto* list = TemplateFactory::Instantiate<BoothController>();
    if (!list) return;
    // Closes the list first, then Proposing looks for members to fill the booth and adds the clip.
    list->onBoothGridCellClick = [&editor, list](engine::SceneObject&,
                                                 const QuveloBoothContents::Booth& booth) {
        list->Close();
        engine::Dispatcher::Start(Proposing(editor, booth), editor);
    };
    list->Open();
}

void Track::ChangePhoto(UGC& editor) {
    // Remembered now, because another item may be selected by the time the picker answers.
    // ChangeMembers, ChangeOutfits and CropPhoto do the same.
    engine::Ref<FilmItem> item(editor.Selected());
    ChoosePhoto(editor, [&editor, item](const Photo& photo) {
        if (!item) return;
        ShowPhoto(*item, photo);
        Finish(editor, *item);
    });
}

void Track::CropPhoto(UGC& editor) {
    engine::Ref<FilmItem> item(editor.Selected());
    // Something with a picture must be selected here. A placeholder has no texture, so no page
    // opens for it.
    const Photo& photo = item->Object().Get<engine::Picture>()->texture;
    auto* page = photo ? TemplateFactory::Instantiate<VLogImageCutPresenter>() : nullptr;
    if (!page) return;
    page->Open();
    page->Initialize(photo);
    page->OnPopupClosing()->Add(editor, [&editor, item, page] {
        if (!page->Result || !item) return;
        // The cropped picture may have another shape, so the item gets its size anew.
        ShowPhoto(*item, page->Result);
        Finish(editor, *item);
    });
}

void Track::ChangeText(UGC& editor) {
    // The selected item must be a FilmText: a cast to a reference throws std::bad_cast for other
    // kinds. With false for isNew, closing without a result keeps the text.
    Write(editor, dynamic_cast<FilmText&>(*editor.Selected()), false);
}

void Track::TryAgain(UGC& editor, VlogDataInfo& clip) {
    // Runs the clip's own choice once more; Choosing decides from the clip whether a failure
    // removes it.
    engine::Dispatcher::Start(Choosing(editor, clip, clip.Choice()), editor);
}

void Track::ChangeMembers(UGC& editor) {
    // Null when nothing or something other than a clip is selected, and then no page opens.
    engine::Ref<VlogDataInfo> clip(dynamic_cast<VlogDataInfo*>(editor.Selected()));
    auto* page = TemplateFactory::Instantiate<BoothMemberSelectController>();
    if (!page || !clip) return;
    page->content = *clip->Choice().booth;
    page->selectedCharacters = clip->Choice().characters;
    page->Open();
    page->OnPopupClosed()->Add(editor, [&editor, clip, page] {
        if (page->Result.empty() || !clip) return;
        VlogChoice choice = clip->Choice();
        choice.characters = page->Result;
        // The new members start without the outfits of the former choice.
        choice.outfits.clear();
        engine::Dispatcher::Start(Choosing(editor, clip, std::move(choice)), editor);
    });
}

void Track::ChangeOutfits(UGC& editor) {
    engine::Ref<VlogDataInfo> clip(dynamic_cast<VlogDataInfo*>(editor.Selected()));
    auto* page = TemplateFactory::Instantiate<DovCoordiCollectionView>();
    if (!page || !clip) return;
    page->choice = clip->Choice();
    page->Open();
    page->OnPopupClosed()->Add(editor, [&editor, clip, page] {
        // A result without a booth means that nothing was chosen, and the clip stays as it is.
        if (page->Result.booth && clip)
            engine::Dispatcher::Start(Choosing(editor, clip, page->Result), editor);
    });
}

}  // namespace QuveloHesparo
