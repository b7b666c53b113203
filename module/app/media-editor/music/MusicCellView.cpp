/*
 * Drives one cell of a music list: its player, its link and its running title. Selection switches
 * it: OnIsSelectedChanged shows or hides player and link and sets the title back to its start, and
 * from then on OnFrame keeps buttons, progress bar and title up to date while the cell stays
 * chosen. The buttons act on the cell's own sound source, or go up to the DecoMusicPresenter above
 * it, if there is one.
 */
#include "module/app/media-editor/music/MusicCellView.h"

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/device/Clipboard.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/media-editor/music/DecoMusicPresenter.h"

ENGINE_COMPONENT(MusicCellView, "MusicCellView", player, play, pause, apply, progress, linkParent,
                 originLinkUrl, titleAgain, option, audioSource)
ENGINE_CALLS(MusicCellView, OnPlay, OnHold, OnApply, OpenOption, CopyToClipBoard)

void MusicCellView::SetOriginLinkUrl(const std::string& link) {
    constexpr size_t most = 38;
    link_ = link;
    // Exactly 38 units are still shown whole; from 39 on the label gets the first 38 and "...".
    // Copying takes link_, so it still gives the full address.
    bool isLong = engine::Text::Units(link) > most;
    originLinkUrl->text = isLong ? engine::Text::FirstUnits(link, most) + "..." : link;
}

void MusicCellView::CopyToClipBoard() {
    if (QuveloRuntimeSettings::Active().IsChina() || link_.empty()) return;
    engine::Clipboard::Copy(link_);
    Toast::Show(Toast::Type::Success, Localization::Get("TOAST_URL_COPY"));
}

void MusicCellView::OnPlay() { audioSource->Play(); }
void MusicCellView::OnHold() { audioSource->Pause(); }

void MusicCellView::OnApply() {
    if (auto* popup = Object().GetAbove<DecoMusicPresenter>()) popup->OnApplyBGM();
}

void MusicCellView::OpenOption() {
    auto* popup = Object().GetAbove<DecoMusicPresenter>();
    if (popup && Data()) popup->OpenOption(*Data());
}

void MusicCellView::OnIsSelectedChanged(bool value) {
    CameraRenderedContentCellView::OnIsSelectedChanged(value);
    player->SetActive(value);
    // The link is looked at only here, so it has to be set before the cell is chosen for its row
    // to appear.
    linkParent->SetActive(value && !link_.empty());
    way_ = 0;
    // OnFrame passes over cells that aren't chosen, so a title left halfway is put back here.
    RunTitle(0);
}

void MusicCellView::OnFrame() {
    if (!isSelected()) return;
    bool isPlaying = audioSource->Playing();
    play->SetActive(!isPlaying);
    pause->SetActive(isPlaying);
    const auto& clip = audioSource->clip;
    progress->filled = clip ? float(audioSource->Position() / clip->Length()) : 0;
    RunTitle(engine::Time::Delta());
}

/// The second copy comes after a gap; when it stands where the first one began, that is the first one's turn.
void MusicCellView::RunTitle(float seconds) {
    constexpr float gap = 100;
    constexpr float speed = 50;
    float width = title->PreferredSize().x;
    bool isLong = isSelected() && width > engine::UiRect::Find(*title->Object().Parent())->Width();
    // The way wraps at title plus gap. With a width of 200 it runs up to 300: 299 and a step of 2
    // give 1, so the first copy stands at -1, just where the second would have come to. No jump is
    // seen.
    way_ = isLong ? std::fmod(way_ + speed * seconds, width + gap) : 0;
    title->Rect().SetPosition({-way_, title->Rect().Position().y});
    title->cut = !isLong;
    titleAgain->Object().SetActive(isLong);
    if (!isLong) return;
    titleAgain->text = title->text;
    titleAgain->Rect().SetPosition({width + gap - way_, title->Rect().Position().y});
}
