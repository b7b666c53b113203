/*
 * Runs the last step before publishing, where the creator picks a cover, a name and tags. OnStart
 * wires the name field and the film's progress to the panel and makes a toggle for the tags;
 * OnOpen sets the film to a first cover moment. Changes end in Refresh, which shows the present
 * cover and allows the confirm button once there is a name. DoUpload then starts Uploading, which
 * gathers the data, makes the cover and hands both to UGCPublishing. The name is kept in the
 * editor, so it is still there when the panel opens again.
 */
#include "module/app/regional-ugc-facecode/editor/UGCUploader.h"

#include "engine/base/Files.h"
#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.Common/phone/NativeCameraRoll.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/application/MediaChoice.h"
#include "module/app/regional-ugc-facecode/editor/UGCPublishing.h"
#include "module/app/regional-vlog/maker/VLogController.h"

ENGINE_COMPONENT(QuveloHesparo::UGCUploader, "QuveloHesparo.UGCUploader", mInfoTxt, mThumbnailTex,
                 mTemplateName, mInputTipTex, tagTemplate, mConfirmBtn)
ENGINE_CALLS(QuveloHesparo::UGCUploader, OpenPhoto, DoUpload)

namespace QuveloHesparo {

void UGCUploader::OnStart() {
    constexpr int longest = 10;
    mInputTipTex->text = Localization::Get("VLOG_UGC_MAX_INPUT", longest);
    mTemplateName->limit = longest;
    mTemplateName->changed.Add(*this, [this](const std::string& text) {
        Editor().templateName = text;
        Refresh();
    });
    // Moving through the film chooses a frame as the cover, so a photo picked earlier gives way to
    // it.
    Editor().progress->changed.Add(*this, [this](float) {
        photo_ = {};
        Refresh();
    });
    // It is just the pattern: hidden here, while its copies are switched on one by one.
    tagTemplate->Object().SetActive(false);
    const auto* maker = VLogController::Instance();
    if (!maker) return;
    for (const VLogTagInfo& tag : maker->Tags()) {
        std::string code = engine::Text::Upper(tag.tag);
        // These two get no toggle, so a creator can't choose them. The comparison is in capitals,
        // so "hot" is left out as well.
        if (code == "GUIDE" || code == "HOT") continue;
        engine::SceneObject& original = tagTemplate->Object();
        engine::SceneObject& copy = engine::Instantiate(original, original.Parent());
        // Uploading reads the chosen tags' codes back from these names.
        copy.name = tag.tag;
        copy.SetActive(true);
        copy.GetBelow<engine::Label>()->text = tag.tagName;
        tagToggleList.emplace_back(*copy.Get<engine::Toggle>());
        tagToggleList.back()->SetOn(code == "ALL");
    }
}

// Starts with the frame a fifth into the film: one of 15 seconds is set to second 3. A photo from
// an earlier visit is dropped.
void UGCUploader::OnOpen() {
    constexpr double share = 0.2;
    photo_ = {};
    double length = Editor().Film().Duration();
    Editor().Film().Seek(share * length);
    mInfoTxt->text = Localization::Get("VLOG_UGC_SELECT_SEC", engine::Format("{0:0.0}", {length}));
    mTemplateName->SetSilently(Editor().templateName);
}

void UGCUploader::Refresh() {
    constexpr float height = 320;
    // A portrait film gets 240 by 320, others a square of 320.
    engine::UiRect::Of(mThumbnailTex->Object())
        .SetSize({Editor().IsPortrait() ? height * 3 / 4 : height, height});
    mThumbnailTex->texture = photo_ ? photo_ : Editor().Film().Picture();
    Enable(*mConfirmBtn, !Name().empty());
}

// A name of nothing but spaces counts as none, both for the button and for the upload.
std::string UGCUploader::Name() const {
    return std::string(engine::Text::Trim(mTemplateName->Text()));
}

void UGCUploader::OpenPhoto() {
    MediaChoice::SelectMedia(
        MediaChoice::LargestSize(),
        [self = engine::Ref(*this)](const std::string& path, bool /*isSelected*/) {
            // The panel may be gone by the time a choice is made. An empty path leaves the present
            // cover as it is.
            if (!self || path.empty()) return;
            // A file that is missing or can't be loaded leaves no photo, so the film's frame is
            // shown again before the warning.
            self->photo_ =
                engine::Files::Exists(path) ? NativeCameraRoll::LoadImageAtPath(path) : nullptr;
            self->Refresh();
            if (self->photo_) return;
            Toast::Show(Toast::Type::Warning, Localization::Get("CC_ALERT_MEDIA_FILE_NOT_EXIST"));
        },
        Localization::Get("COMMON_IMPORT"), true, false);
}

void UGCUploader::DoUpload() {
    if (Name().empty())
        return void(Toast::Show(Toast::Type::Error, Localization::Get("VLOG_UGC_INPUT_NAME")));
    engine::Dispatcher::Start(Uploading(*this), *this);
}

engine::Routine UGCUploader::Uploading(engine::Ref<UGCUploader> self) {
    auto loading = Loading::Create();
    engine::Ref<UGC> editor(self->Editor());
    // What comes from the panel is read before the first wait. After that just the editor is used,
    // and it is checked again each time, since it may have been closed meanwhile.
    UGCData data = editor->Write();
    data.templateName = self->Name();
    // The codes of the toggles that are on, joined by commas, such as "ALL,DANCE".
    for (const auto& tag : self->tagToggleList)
        if (tag->isOn) data.tag += (data.tag.empty() ? "" : ",") + tag->Object().name;
    engine::Image cover;
    if (self->photo_) {
        cover = self->photo_->Content();
    } else {
        cover = co_await UGCPublishing::Cover(editor->Film(), editor->Film().Time());
    }
    if (!editor) co_return;
    bool isPublished = co_await UGCPublishing::Publish(editor, std::move(data), std::move(cover));
    // After a failure the editor stays open with the work in it.
    if (isPublished && editor) editor->Close(true);
}

}  // namespace QuveloHesparo
