/*
 * Lets the user work on the clips of a film: other members, booth or outfits, a cut, a filter, or
 * back to how a clip was. New poses take one path: a handler copies the clip's current choice,
 * alters it and gives it to Change, whose routine waits for the clip and then plays the film from
 * its start. Edits stay pending on their clips until confirming applies them or cancelling drops
 * them. Pages report back after they close, when another clip or none may be selected, so handlers
 * look at the selection again.
 */
#include "module/app/regional-vlog/result/ClipPanel.h"

#include <algorithm>
#include <optional>

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/camera/ar/ARContent.h"
#include "module/app/camera/booth/BoothMemberSelectController.h"
#include "module/app/media-editor/panels/DecoFilterPresenter.h"
#include "module/app/media-editor/panels/VLogCharacterPresenter.h"
#include "module/app/popup/ProgressToast.h"
#include "module/app/regional-vlog/film/DovCoordiCollectionView.h"
#include "module/app/regional-vlog/film/FilmControllers.h"
#include "module/app/regional-vlog/film/VlogUIBoothEdit.h"
#include "module/app/regional-vlog/result/VlogResultController.h"

ENGINE_COMPONENT(QuveloHesparo::ClipPanel, "QuveloHesparo.ClipPanel", strip, cell, cutBtn, dressBtn,
                 resetBtn, firstTip, textTip)
ENGINE_CALLS(QuveloHesparo::ClipPanel, OnChangeMember, OnChangeBooth, OnChangeCoordi, OnCut,
             OnRetake, OnOpenFilter)

namespace QuveloHesparo {

namespace {
const engine::HeldKey firstTold("VLog-ChangeMenber");
const engine::HeldKey textTold("VLOG_TOPNAV_TEXT");
}  // namespace

std::vector<VlogDataInfo*> ClipPanel::Clips() const {
    std::vector<VlogDataInfo*> clips;
    // The cast is unchecked, so the items of this panel may be nothing but VlogDataInfo.
    for (FilmItem* item : Items()) clips.push_back(static_cast<VlogDataInfo*>(item));
    return clips;
}

void ClipPanel::OnFilm() {
    ItemPanel::OnFilm();
    // Some avatars come while the user works already.
    engine::Watch(
        *this, [this] { return std::ranges::count_if(Clips(), &VlogDataInfo::Booth); },
        [this](auto) {
            strip->RefreshActiveCellViews();
            ShowTools();
        },
        engine::First::Skip);
}

void ClipPanel::OnOpen() {
    ItemPanel::OnOpen();
    constexpr float seconds = 8;
    ShowTip(firstTip, firstTold, 1, seconds);
    if (!Film().Items(FilmStage::Layer::Texts).empty()) ShowTip(textTip, textTold, 1, seconds);
}

void ClipPanel::Fill(ItemCell& cell, FilmItem& item) {
    // The times are in milliseconds: from 1500 to 4000 gives 2.5 and the text "2.5s".
    double seconds = (item.time.off - item.time.on) / 1000.0;
    cell.text->text = engine::Format("{0:0.0}s", {seconds});
    const auto& clip = static_cast<const VlogDataInfo&>(item);
    const auto& booth = clip.Choice().booth;
    std::string thumbnail = booth && booth->content ? booth->content->thumbnail : "";
    // The booth's thumbnail goes first, then the clip's own texture if it is rendered already.
    // With neither, the icon is left as it is.
    if (!thumbnail.empty()) {
        TextureDownloaderExtensions::SetTextureFromUrl(*cell.icon, thumbnail);
    } else if (clip.Booth()) {
        TextureDownloaderExtensions::Show(*cell.icon,
                                          item.Object().Get<engine::Picture>()->texture);
    }
}

void ClipPanel::ShowTools() {
    VlogDataInfo* clip = Clip();
    // False without a clip, which also keeps the lines below from reading through a null pointer.
    bool isReady = clip && clip->Booth();
    Enable(*cutBtn, isReady && clip->Choice().HasMotion());
    Enable(*dressBtn, isReady && VlogBoothRenderer::HasOwnAvatar(clip->Choice().characters));
    Enable(*resetBtn, isReady && clip->isOnEdit());
}

// --- Changes ---------------------------------------------------------------------------------------

void ClipPanel::Change(VlogChoice choice, const char* button) {
    TellEdit(button);
    // The clip is dereferenced here without a check, so callers have to make sure that one is
    // selected.
    engine::Dispatcher::Start(Changing(*this, *Clip(), std::move(choice)), *this);
}

// Takes the panel as a reference that can be tested, because the panel may be gone when the clip
// is ready; nothing of it is touched after the wait before that test.
engine::Routine ClipPanel::Changing(engine::Ref<ClipPanel> self, engine::Ref<VlogDataInfo> clip,
                                    VlogChoice choice) {
    auto loading = Loading::Create();
    self->Film().Pause();
    // Held in an optional so that the progress can end before the toast appears, not only at the
    // end of the routine.
    std::optional<ProgressScope> progress(Localization::Get("VLOG_PROGRESS_CREATE"));
    // Such a one can't be taken back: there was nobody before.
    bool isFirst = !clip->Booth();
    auto chosen = co_await clip->Choose(std::move(choice));
    progress.reset();
    if (!self) co_return;
    Toast::Show(
        chosen ? Toast::Type::Success : Toast::Type::Error,
        Localization::Get(chosen ? "VLOG_PROGRESS_CREATE_DONE" : "COMMON_ERROR_NETWORK_OCCURED"));
    if (!chosen) co_return;
    if (isFirst) self->Editor().SetChanged(true);
    self->Restart();
}

void ClipPanel::Restart() {
    strip->RefreshActiveCellViews();
    ShowTools();
    Film().Seek(0);
    Film().Play();
}

void ClipPanel::OnChangeMember() {
    if (!Clip() || !Clip()->Choice().booth) return;
    Film().Pause();
    auto* page = TemplateFactory::Instantiate<BoothMemberSelectController>();
    if (!page) return;
    page->content = *Clip()->Choice().booth;
    page->selectedCharacters = Clip()->Choice().characters;
    page->Open();
    page->OnPopupClosed()->Add(*this, [this, page] {
        if (page->Result.empty() || !Clip()) return;
        VlogChoice choice = Clip()->Choice();
        choice.characters = page->Result;
        // The outfits were chosen for the former members, so they don't carry over to the new
        // ones.
        choice.outfits.clear();
        choice.changes.members = true;
        Change(std::move(choice), "character_change");
    });
}

void ClipPanel::OnChangeBooth() {
    if (!Clip()) return;
    Film().Pause();
    auto* page = PopupExtensions::OpenPopuphPage<VLogCharacterPresenter>(*this, false);
    if (!page) return;
    Editor().MakeRoom(*page);
    page->OnChosen.Add(*this, [this](const ARContent& chosen) {
        if (!Clip()) return;
        VlogChoice choice = Clip()->Choice();
        choice.booth = std::make_shared<const QuveloBoothContent>(chosen.BoothContent);
        // The members come with the booth from the same page, so both are replaced together.
        choice.characters = chosen.SelectedCharacters;
        choice.outfits.clear();
        choice.changes.booth = true;
        Change(std::move(choice), "booth_change");
    });
}

void ClipPanel::OnChangeCoordi() {
    // The button's state is tested here too, so a call while ShowTools has it disabled does
    // nothing.
    if (!Clip() || !dressBtn->interactable) return;
    Film().Pause();
    auto* page = TemplateFactory::Instantiate<DovCoordiCollectionView>();
    if (!page) return;
    page->choice = Clip()->Choice();
    page->Open();
    Editor().MakeRoom(*page);
    page->OnPopupClosed()->Add(*this, [this, page] {
        // A result without a booth means that no outfit was chosen, and the clip stays as it is.
        if (!page->Result.booth || !Clip()) return;
        page->Result.changes.outfits = true;
        Change(page->Result, "outfit_change");
    });
}

void ClipPanel::OnCut() {
    if (!Clip() || !cutBtn->interactable) return;
    Film().Pause();
    auto* page = TemplateFactory::Instantiate<VlogUIBoothEdit>();
    if (!page) return;
    page->info = *Clip();
    page->Open();
    TellEdit("cut");
    page->OnPopupClosed()->Add(*this, [this, page] {
        // Keeps the clip that the page worked on, not the one selected by now. The film starts
        // again even if the cut was given up.
        if (page->Result && page->info) Keep(*page->info);
        Restart();
    });
}

void ClipPanel::OnRetake() {
    if (!Clip()) return;
    Clip()->ResetEdit();
    TellEdit("reset");
    Restart();
}

void ClipPanel::OnOpenFilter() {
    auto* page = TemplateFactory::Instantiate<DecoFilterPresenter>();
    if (!page) return;
    page->controller = &FilmControllers::Of(Film());
    page->Open();
    Editor().MakeRoom(*page);
    // The filter from before is copied into the handler, so going from one filter to another and
    // back doesn't count as a change.
    page->OnPopupClosed()->Add(*this, [this, before = FilmControllers::Of(Film()).Filter()] {
        if (before != FilmControllers::Of(Film()).Filter()) Editor().SetChanged(true);
    });
}

// --- Its end ---------------------------------------------------------------------------------------

bool ClipPanel::HasEdits() const { return std::ranges::any_of(Clips(), &VlogDataInfo::isOnEdit); }

void ClipPanel::Keep(VlogDataInfo& clip) const {
    // Asked before the edit is applied, as the clip may not count as edited afterwards.
    if (clip.isOnEdit()) Editor().SetChanged(true);
    clip.ApplyEdit();
}

engine::RoutineOf<bool> ClipPanel::OnConfirm() {
    // Goes through all clips, not only the selected one, since several may have edits.
    for (VlogDataInfo* clip : Clips()) Keep(*clip);
    TellEdit("finish_edit");
    co_return true;
}

engine::RoutineOf<bool> ClipPanel::OnCancel() {
    // Taken before the question, because the panel may be gone once it is answered. Without edits
    // there is no question.
    engine::Ref<ClipPanel> self(*this);
    if (HasEdits()) {
        Film().Pause();
        bool isSure = co_await AskToLeave();
        if (!self || !isSure) co_return false;
    }
    // Reached only without edits or after the user has agreed to lose them.
    for (VlogDataInfo* clip : self->Clips()) clip->ResetEdit();
    co_return true;
}

}  // namespace QuveloHesparo
