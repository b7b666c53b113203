/*
 * Turns a row into what its cell shows, in two steps. RefreshCellView writes texts, buttons and
 * picture at once, then runs ReloadContents through LoadContents for what must be waited for.
 * `loading_` and `isLoaded_` carry that second step across hiding and reuse of the cell. The first
 * button goes through OpenCard, the other two open their links once MayOpen agrees.
 */
#include "module/app/home/cards/CardBase.h"

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/app/application/Links.h"
#include "module/app/home/cards/CardsController.h"

ENGINE_COMPONENT(CardBase, "CardBase", headerText, titleText, descriptionText, primaryButtonText,
                 secondaryButtonText, tertiaryButtonText, thumbnailImage, primaryButton,
                 secondaryButton, tertiaryButton, textPanel)
ENGINE_CALLS(CardBase, OnPrimaryButtonClick, OnSecondaryButtonClick, OnTertiaryButtonClick)

namespace {

// Rows write a line break as a backslash and an n: "a\nb" comes out on two lines. An empty text
// hides its label.
void ShowText(const engine::Ref<engine::Label>& label, const std::string& text) {
    if (!label) return;
    label->text = engine::Text::Replace(text, "\\n", "\n");
    label->Object().SetActive(!text.empty());
}

void ShowButton(const engine::Ref<engine::SceneObject>& button,
                const engine::Ref<engine::Label>& label, const std::string& text) {
    if (label) label->text = text;
    if (button) button->SetActive(!text.empty());
}

void OpenPlainLink(const std::string& link) {
    if (MayOpen(link)) Links::OpenWithUrl(link, true);
}

}  // namespace

float CardBase::GetCardHeight(const Card& /*card*/, float /*width*/) const {
    return engine::UiRect::Of(Object()).Size().y;
}

::CardsController* CardBase::CardsController() const {
    return Object().GetAbove<::CardsController>();
}

void CardBase::RefreshCellView() {
    UpdateDefaultContents();
    // The former row's routine must end first, or it could set `isLoaded_` for the new row.
    loading_.Stop();
    isLoaded_ = false;
    // Outside the scene the flag stays false, and OnEnable starts the loading later.
    if (Object().InScene()) loading_ = Start(LoadContents());
}

void CardBase::OnEnable() {
    // `isLoaded_` begins as true, so a cell that never had a row loads nothing here. Done() keeps
    // a second routine from starting beside a running one.
    if (!isLoaded_ && loading_.Done()) loading_ = Start(LoadContents());
}

engine::Routine CardBase::LoadContents() {
    co_await ReloadContents();
    isLoaded_ = true;
}

void CardBase::UpdateDefaultContents() {
    // Without a row an empty one stands in, which clears the texts and hides the buttons.
    const Card nothing;
    const Card& card = Data() ? *Data() : nothing;
    ShowText(headerText, card.header);
    ShowText(titleText, card.title);
    ShowText(descriptionText, card.description);
    if (textPanel) textPanel->SetActive(!(card.header + card.title + card.description).empty());
    ShowButton(primaryButton, primaryButtonText, card.primaryButton);
    ShowButton(secondaryButton, secondaryButtonText, card.secondaryButton);
    ShowButton(tertiaryButton, tertiaryButtonText, card.tertiaryButton);
    if (!thumbnailImage) return;
    // One that carries the rest of the card stays without a picture, too.
    bool isGround = thumbnailImage->Object().ChildCount() > 0;
    thumbnailImage->Object().SetActive(isGround || !card.thumbnail.empty());
    TextureDownloaderExtensions::SetTextureFromUrl(*thumbnailImage, card.thumbnail);
}

void CardBase::OnPrimaryButtonClick() {
    if (Data()) OpenCard(*Data(), CardsController());
}
void CardBase::OnSecondaryButtonClick() {
    if (Data()) OpenPlainLink(Data()->secondaryButtonLink);
}
void CardBase::OnTertiaryButtonClick() {
    if (Data()) OpenPlainLink(Data()->tertiaryButtonLink);
}
