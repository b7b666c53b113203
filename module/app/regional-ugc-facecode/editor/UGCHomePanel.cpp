/*
 * Opens the panels where the parts of a film are edited, and starts confirming, saving a draft and
 * leaving. Refresh decides from the background file and the clips which buttons can be used. The
 * three longer tasks run as routines that get a reference to the editor, not to this panel;
 * confirming and leaving test that reference after a wait, since the editor may be gone by then.
 */
#include "module/app/regional-ugc-facecode/editor/UGCHomePanel.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/regional-ugc-facecode/editor/UGCPublishing.h"
#include "module/app/regional-vlog/film/VlogDataInfo.h"

ENGINE_COMPONENT(QuveloHesparo::UGCHomePanel, "QuveloHesparo.UGCHomePanel", mBoothInfoText,
                 background, clips, texts, stickers, photos, draft, mConfirmEditBtn)
ENGINE_CALLS(QuveloHesparo::UGCHomePanel, ConfirmEdit, DoUploadDraft)

namespace QuveloHesparo {

using Layer = FilmStage::Layer;

void UGCHomePanel::OnCreate() {
    background->clicked.Add(*this, [this] { Editor().OpenPanel(UGC::Panel::Background); });
    auto lead = [this](engine::Button& button, Layer layer) {
        button.clicked.Add(*this, [this, layer] { Editor().OpenPanel(UGC::Panel::Track, layer); });
    };
    lead(*clips, Layer::Clips);
    lead(*texts, Layer::Texts);
    lead(*stickers, Layer::Stickers);
    lead(*photos, Layer::Photos);
}

void UGCHomePanel::Refresh() {
    mBoothInfoText->text = Localization::Get(
        "VLOG_UGC_SELECT_SEC", engine::Format("{0:0.0}", {Editor().Background().Duration()}));
    // What counts is the file, not the parts on the strip: until there is a path, the layers and
    // the confirm button stay locked.
    bool hasBackground = !Editor().BgVideoFilePath.empty();
    for (const auto& button : {clips, texts, stickers, photos}) Enable(*button, hasBackground);
    // What is missing can be kept, but nobody gets it so.
    auto clips = Editor().Film().Items(Layer::Clips);
    // none_of is true for an empty list, so the test for clips being there stands on its own
    // below.
    bool isWhole = std::ranges::none_of(clips, [](const FilmItem* clip) {
        return static_cast<const VlogDataInfo*>(clip)->IsMissing();
    });
    Enable(*mConfirmEditBtn, hasBackground && !clips.empty() && isWhole);
}

void UGCHomePanel::OnClose() { engine::Dispatcher::Start(Leave(Editor()), *this); }

engine::Routine UGCHomePanel::Leave(engine::Ref<UGC> editor) {
    if (co_await Popup::MayClose(editor) && editor) editor->Reset();
}

void UGCHomePanel::ConfirmEdit() { engine::Dispatcher::Start(Confirm(Editor()), *this); }

engine::Routine UGCHomePanel::Confirm(engine::Ref<UGC> editor) {
    // A preview that already has a path is used again; recording runs only without one, and if it
    // fails the upload panel isn't opened.
    bool isRecorded = !editor->PreviewPath.empty() || co_await editor->RecordPreview();
    if (isRecorded && editor) editor->OpenPanel(UGC::Panel::Upload);
}

void UGCHomePanel::DoUploadDraft() {
    double duration = Editor().Background().Duration();
    auto refuse = [](const std::string& text) { Toast::Show(Toast::Type::Error, text); };
    // Only a draft that was never stored, with id "0", is refused for an empty background. A
    // length of exactly MaxDuration still passes the next check.
    if (Editor().mIsModifyDraftId == "0" && duration == 0)
        return refuse(Localization::Get("VLOG_UGC_ADD_BG"));
    if (duration > UGC::MaxDuration)
        return refuse(Localization::Get("CC_TUTORIAL_SELECT_SECOND", UGC::MaxDuration));
    engine::Dispatcher::Start(UploadingDraft(Editor()), *this);
}

engine::Routine UGCHomePanel::UploadingDraft(engine::Ref<UGC> editor) {
    co_await UGCPublishing::SaveDraft(editor);
}

}  // namespace QuveloHesparo
