/*
 * Lets the user reword the film's texts and asks the service whether the wording may stay. Changes
 * go straight into the film, so OnOpen first copies the words into before_; HasEdits compares with
 * that copy, and TakeBack writes it back after a cancel or a refusal.
 */
#include "module/app/regional-vlog/result/TextPanel.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.Common/text/Strings.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/media-editor/decoration/SubtitleInfo.h"
#include "module/app/media-editor/panels/DecoSubtitlesPresenter.h"
#include "module/app/regional-vlog/result/VlogResultController.h"
#include "module/app/regional-vlog/service/VLogServer.h"

ENGINE_COMPONENT(QuveloHesparo::TextPanel, "QuveloHesparo.TextPanel", strip, cell)
ENGINE_CALLS(QuveloHesparo::TextPanel, OnModifyText)

namespace QuveloHesparo {

// The cast holds because the constructor ties this panel to the layer of texts.
std::vector<FilmText*> TextPanel::Texts() const {
    std::vector<FilmText*> texts;
    for (FilmItem* item : Items()) texts.push_back(static_cast<FilmText*>(item));
    return texts;
}

std::vector<TextPanel::Words> TextPanel::Now() const {
    std::vector<Words> words;
    for (const FilmText* text : Texts()) {
        const SubtitleInfo& info = text->Info();
        words.push_back({info.Text, info.TypeFace, info.FontColor, info.BackgroundColor});
    }
    return words;
}

void TextPanel::OnOpen() {
    before_ = Now();
    ItemPanel::OnOpen();
    if (FilmItem* item = Selected()) OnTapped(*item);
}

// Only the cell shows the shortened text; the film's own stays whole.
void TextPanel::Fill(ItemCell& cell, FilmItem& item) {
    constexpr int width = 9;
    const std::string& text = static_cast<FilmText&>(item).Info().Text;
    cell.text->text = TextExtension::SubStringByteWithPostfix(text, width, "...");
}

void TextPanel::OnTapped(FilmItem& item) {
    ItemPanel::OnTapped(item);
    static_cast<FilmText&>(item).Pop();
}

void TextPanel::OnModifyText() {
    auto* text = static_cast<FilmText*>(Selected());
    if (!text) return;
    Film().Pause();
    auto* page = TemplateFactory::Instantiate<DecoSubtitlesPresenter>();
    if (!page) return;
    page->editingInfo = text->Info();
    page->Open();
    Editor().MakeRoom(*page);
    // The text is deselected while the page is open and selected again on closing, if it still
    // exists. The cells are refreshed then because the words in them may have changed.
    Editor().Select(nullptr);
    page->OnPopupClosing()->Add(*this, [this, text = engine::Ref(*text)] {
        strip->RefreshActiveCellViews();
        if (text) Editor().Select(&*text);
    });
}

// If the check itself fails, the panel stays open with the edits in place. Allowed words are kept,
// and refused ones are taken back, but the panel is left in both cases.
engine::RoutineOf<bool> TextPanel::OnConfirm() {
    engine::Ref<TextPanel> self(*this);
    std::string all;
    // All texts go in one request, changed or not: "Hi" and "Bye" are sent as "Hi,Bye,".
    for (const FilmText* text : Texts()) all += text->Info().Text + ",";
    auto mayBeSaid = co_await VLogServer::TextCheck(all);
    // The panel may have gone during the request, so no member is touched after that.
    if (!self) co_return true;
    if (!mayBeSaid) {
        Toast::Show(Toast::Type::Error, Localization::Get("COMMON_ERROR_NETWORK"));
        co_return false;
    }
    if (*mayBeSaid) {
        // Confirming without edits must not mark the film as changed, or leaving would ask for no
        // reason.
        if (HasEdits()) Editor().SetChanged(true);
        co_return true;
    }
    Toast::Show(Toast::Type::Error, Localization::Get("VLOG_TEXT_REFUSED"));
    self->TakeBack();
    co_return true;
}

engine::RoutineOf<bool> TextPanel::OnCancel() {
    TakeBack();
    co_return true;
}

// Texts and saved words are matched by position, so the layer must keep its order while the panel
// is open. The smaller count bounds the loop if the two differ.
void TextPanel::TakeBack() {
    auto texts = Texts();
    for (size_t i = 0; i < std::min(texts.size(), before_.size()); ++i) {
        SubtitleInfo& info = texts[i]->Info();
        info.Text = before_[i].text;
        info.TypeFace = before_[i].typeFace;
        info.FontColor = before_[i].font;
        info.BackgroundColor = before_[i].ground;
        info.Apply();
    }
}

}  // namespace QuveloHesparo
