/*
 * Puts writing and score boards into the map from templates. `OnStart` makes the template a child
 * of the marker and keeps a reference to its label or board; the setters change `data`, and
 * `Refresh` carries that over. A setter may come before `OnStart`: `Refresh` then returns early,
 * and the value is shown at the start.
 */
#include "module/app/world/area/show/WorldMapUI.h"

#include "engine/assets/Resources.h"
#include "engine/base/Record.h"
#include "engine/scene/Template.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"

using namespace QuveloWorld;

ENGINE_RECORD(WorldMapText::Data, text, size, color)
ENGINE_COMPONENT(WorldMapText, "QuveloWorld.WorldMapText", data)
ENGINE_CALLS(WorldMapText, SetText)
ENGINE_COMPONENT(DisplayTSGameShop, "QuveloWorld.DisplayTSGameShop", text_name, text_score)
ENGINE_RECORD(WorldMapDisplayTSShop::Data, name, score, font)
ENGINE_COMPONENT(WorldMapDisplayTSShop, "QuveloWorld.WorldMapDisplayTSShop", data)
ENGINE_CALLS(WorldMapDisplayTSShop, SetName, SetScore)

namespace QuveloWorld {

namespace {

/// It ends with the marker, and goes where that goes.
engine::SceneObject& Write(const char* content, engine::SceneObject& marker) {
    // The result of `Load` is used unchecked, so the template has to exist.
    return Instantiate(*engine::Resources::Load<engine::Template>(content), &marker);
}

}  // namespace

void WorldMapText::OnStart() {
    label_ = Write("world/map/Text", Object()).GetBelow<engine::Label>();
    Refresh();
}

void WorldMapText::SetText(const std::string& text) {
    data.text = text;
    Refresh();
}

void WorldMapText::Refresh() {
    if (!label_) return;
    // `data.text` stays as it was given; only the label gets the looked-up text.
    label_->text = MasterData::WorldLocalization::Get(data.text);
    label_->size = float(data.size);
    label_->color = data.color;
}

void WorldMapDisplayTSShop::OnStart() {
    board_ = Write("world/map/ScoreBoard", Object()).Get<DisplayTSGameShop>();
    Refresh();
}

void WorldMapDisplayTSShop::SetName(const std::string& name) {
    data.name = name;
    Refresh();
}
void WorldMapDisplayTSShop::SetScore(int32_t score) {
    data.score = score;
    Refresh();
}

void WorldMapDisplayTSShop::Refresh() {
    if (!board_) return;
    board_->text_name->text = data.name;
    engine::Label& score = *board_->text_score;
    // An empty name leaves the label's present font as it is.
    if (!data.font.empty()) score.font = data.font;
    score.text = data.score == 0 ? "" : std::to_string(data.score);
    // The width follows the number of characters: 120 gives 3 × 50.5 = 151.5, and an unshown 0
    // gives no width.
    engine::UiRect::Find(score.Object())->SetWidth(float(score.text.size()) * 50.5F);
}

}  // namespace QuveloWorld
