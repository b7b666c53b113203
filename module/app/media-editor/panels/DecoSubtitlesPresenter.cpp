/*
 * Lets the user write a text and choose its colour and style, with the input field showing the
 * result as it changes. One colour and one type are the whole state: letters and background are
 * both worked out from them, and ShowLook has to run after either changes. An existing text is
 * turned back into that pair when the popup opens, and Save writes it to the same text or places a
 * new one. Meanwhile a watcher keeps the sheet above the keyboard.
 */
#include "module/app/media-editor/panels/DecoSubtitlesPresenter.h"

#include <cmath>

#include "engine/base/Record.h"
#include "engine/device/Input.h"
#include "engine/device/Keyboard.h"
#include "engine/scene/Waits.h"
#include "module/app/media-editor/decoration/DecoItemManager.h"
#include "module/app/media-editor/decoration/DecoObjects.h"
#include "module/app/media-editor/decoration/Stickers.h"

ENGINE_COMPONENT(DecoSubtitlesPresenter, "DecoSubtitlesPresenter", decoType, colorCollectionView,
                 colorCellTemplate, shopColorController, subtitlesInputField, subtitlesInputBG,
                 typeButtons)
ENGINE_CALLS(DecoSubtitlesPresenter, OnNextType, Save, Cancel)

namespace {

constexpr engine::Color white{1, 1, 1, 1};
constexpr engine::Color black{0, 0, 0, 1};
constexpr float halfClear = 0.5F;

/// What letters of that colour can be read on.
engine::Color GroundFor(const engine::Color& letters) {
    // Green counts most and blue least, as the eye sees them. White letters give 1 and get the
    // dark ground; pure red ones give 0.299 and get the light one.
    const float brightness = 0.299F * letters.r + 0.587F * letters.g + 0.114F * letters.b;
    return *engine::Color::Parse(brightness > 0.5F ? "#2A2D3E" : "#EEF1F8");
}

}  // namespace

void DecoSubtitlesPresenter::OnOpened() {
    // Comes before the base class opens, so that CurrentColorId already answers with the colour of
    // the edited text.
    if (editingInfo) TakeLook(*editingInfo);
    DecoPopupColorTabPresenter::OnOpened();
    ShowLook();
    subtitlesInputField->Focus();
    engine::Watch(
        *this, [this] { return CoveredByKeyboard(); }, [this](float pixels) { Raise(pixels); });
}

/// Phones show what is written in a line of its own above the keys. Nothing moves away from below a finger, whose touch
/// may have closed the keyboard.
float DecoSubtitlesPresenter::CoveredByKeyboard() const {
    constexpr float line = 96;
    bool isOpen = engine::Keyboard::Now() == engine::Keyboard::State::Visible;
    if (isOpen) return engine::Keyboard::Height() + line;
    // While a finger is down the last value is kept, so the sheet comes down only after the touch
    // ends.
    return engine::Input::Touches().empty() ? 0 : covered_;
}

void DecoSubtitlesPresenter::Raise(float pixels) {
    covered_ = pixels;
    engine::UiRect& sheet = engine::UiRect::Of(*subtitlesInputField->Object().Parent());
    float bottom = engine::UiRect::Of(Object()).Local().y;
    // The height in pixels becomes a height in this object's own units, measured from its lower
    // edge, because the sheet is placed in those units.
    float edge = Object().PointToLocal({0, pixels, 0}).y - bottom;
    sheet.SetPosition({sheet.Position().x, pixels > 0 ? edge : 0});
}

// The reverse of FontColor and BackgroundColor. The half clear background is tested first, since
// it differs from the empty colour too and would pass for a solid one. Its alpha goes back to 1,
// as color_ holds the chosen colour and BackgroundColor adds the clearness again.
void DecoSubtitlesPresenter::TakeLook(const SubtitleInfo& info) {
    subtitlesInputField->SetSilently(info.Text);
    color_ = info.BackgroundColor;
    if (std::abs(color_.a - halfClear) < 0.01F) {
        type_ = SubtitleType::AlphaBlendedBackground;
        color_.a = 1;
    } else if (color_ != engine::Color()) {
        type_ = SubtitleType::SolidBackground;
    } else {
        type_ = SubtitleType::TextOnly;
        color_ = info.FontColor;
    }
}

engine::Color DecoSubtitlesPresenter::FontColor() const {
    if (type_ == SubtitleType::TextOnly) return color_;
    // Letters on a background are white, except on exactly white, where they would vanish: there
    // they are black.
    return color_ == white ? black : white;
}

engine::Color DecoSubtitlesPresenter::BackgroundColor() const {
    if (type_ == SubtitleType::TextOnly) return {};
    engine::Color color = color_;
    if (type_ == SubtitleType::AlphaBlendedBackground) color.a = halfClear;
    return color;
}

void DecoSubtitlesPresenter::ShowLook() {
    const engine::Color letters = FontColor();
    subtitlesInputField->label->color = letters;
    auto& hint = *subtitlesInputField->placeholder->Get<engine::Label>();
    // The hint takes the colour of the letters but keeps its own alpha, so it stays as faint as it
    // was.
    hint.color = {letters.r, letters.g, letters.b, hint.color.a};
    subtitlesInputField->Object().Get<engine::Picture>()->color = GroundFor(letters);
    subtitlesInputBG->color = BackgroundColor();
    for (size_t i = 0; i < typeButtons.size(); ++i) typeButtons[i]->SetActive(i == size_t(type_));
}

void DecoSubtitlesPresenter::OnNextType() {
    // Goes round: 0, 1, 2 and then 0 again. The 3 must match the number of types.
    type_ = SubtitleType((int32_t(type_) + 1) % 3);
    ShowLook();
}

void DecoSubtitlesPresenter::OnColor(CellProperty /*slot*/, engine::Color color) {
    color_ = color;
    ShowLook();
}

std::function<void()> DecoSubtitlesPresenter::Restorer() {
    // The colour is copied now, so later choices don't change what is restored. The function holds
    // this presenter and must not outlive it.
    return [this, former = color_] { OnColor(CellProperty::NormalSlot, former); };
}

void DecoSubtitlesPresenter::Save() {
    const std::string& text = subtitlesInputField->Text();
    // An empty text closes without a result, and a text being edited stays as it was.
    if (text.empty()) return Close();
    if (editingInfo) {
        editingInfo->BackgroundColor = BackgroundColor();
        editingInfo->FontColor = FontColor();
        editingInfo->SetText(text);
        if (DecoItem* item = DecoItemManager::Find(editingInfo->Object())) item->Thumbnail = text;
    } else {
        engine::SceneObject& sticker = Stickers::CreateText(FontColor(), BackgroundColor(), text);
        DecoObjects::Place(sticker);
        sticker.Add<DecoItemObserver>().Notify(DecoModel::DecoType::TextSticker, text);
    }
    auto result = std::make_shared<QuveloContent>(QuveloContent::Default(Object().name, {}));
    result->title = text;
    Close(result);
}
