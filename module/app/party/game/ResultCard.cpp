/*
 * Shows one player's card and sizes a board of them. A card shows either a rank or the exit mark:
 * ShowRank and ShowExit each hide the other's object. Rank 1 also starts a routine that keeps
 * stars on the card for a while, so Clear has to stop the routines before it empties the card.
 */
#include "module/app/party/game/ResultCard.h"

#include "engine/base/Record.h"
#include "engine/device/Screen.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/app/party/hub/PartyGamePlayerRegistry.h"

ENGINE_COMPONENT(QuveloParty::ResultCard, "QuveloParty.ResultCard", capture, cursor, exit, rank,
                 rankText)

namespace QuveloParty {

namespace {

void SetActive(const engine::Ref<engine::SceneObject>& object, bool active) {
    if (object) object->SetActive(active);
}

}  // namespace

void ResultCard::SetCapture(engine::Shared<engine::Texture> texture) {
    if (capture) capture->texture = std::move(texture);
    SetActive(exit, false);
}
void ResultCard::SetLocalPlayer(bool isLocal) const { SetActive(cursor, isLocal); }
void ResultCard::ShowExit(int slot) const {
    SetActive(rank, false);
    // Somebody whose avatar never came isn't in the game here, but hasn't left.
    bool hasLeft = !PartyGamePlayerRegistry::Find(slot) && PartyGamePlayerRegistry::WasTaken(slot);
    SetActive(exit, hasLeft);
}

void ResultCard::ShowRank(int rankValue) {
    // A rank of 0 or 5 gives no text, and then the rank object is hidden instead of standing there
    // blank.
    const std::string text = GetRankText(rankValue);
    SetActive(rank, !text.empty());
    SetActive(exit, false);
    if (rankText) rankText->text = text;
    if (rankValue == 1) Start(Celebrate());
}

engine::Routine ResultCard::Celebrate() {
    stars_.Show("PartyGame/UIFX_GC_1st_A", Object());
    // The 1.5 seconds count from the end of the loading, so a slow one doesn't shorten the show.
    co_await engine::While([this] { return stars_.IsComing(); });
    co_await engine::Seconds(1.5);
    stars_.Clear();
}

void ResultCard::Clear() {
    // A celebration that is still waiting would otherwise go on after this and clear stars shown
    // later.
    StopRoutines();
    stars_.Clear();
    SetCapture(nullptr);
    SetActive(cursor, false);
    SetActive(rank, false);
}

std::string ResultCard::GetRankText(int rankValue) {
    constexpr const char* keys[] = {"QG_UI_1st", "QG_UI_2nd", "QG_UI_3rd", "QG_UI_4th"};
    bool hasText = rankValue >= 1 && size_t(rankValue) <= std::size(keys);
    return hasText ? Localization::GetRaw(keys[rankValue - 1]) : "";
}

void ResultCard::Fit(engine::GridLayout& grid, std::span<const engine::Ref<ResultCard>> cards) {
    constexpr float width = 330;
    constexpr float most = 510;
    float aspect = float(engine::Screen::Width()) / float(engine::Screen::Height());
    bool isWide = aspect > 1;
    bool isLow = aspect > 375.0F / 667.0F;
    // At 375 by 667 this is 330 / 0.562 * 0.869, about 510, so the height meets `most` there
    // without a jump. At 3 by 4 it is about 382.
    float low = width / aspect * 0.8688838F;
    grid.columns = isWide ? 4 : 2;
    // Side by side there is less room.
    constexpr float beside = 0.84F;
    grid.cell =
        isWide ? engine::Vector2(width, most) * beside : engine::Vector2(width, isLow ? low : most);
    // One row of four, or two rows of two.
    int rows = 4 / grid.columns;
    engine::UiRect& all = engine::UiRect::Of(grid.Object());
    all.SetWidth(grid.cell.x * float(grid.columns) + grid.spacing.x * float(grid.columns - 1));
    all.SetHeight(grid.cell.y * float(rows) + grid.spacing.y * float(rows - 1));
    for (const auto& card : cards) {
        if (!card || !card->capture) continue;
        engine::UiRect& rect = engine::UiRect::Of(card->capture->Object());
        rect.SetWidth(grid.cell.x);
        rect.SetHeight(grid.cell.y);
    }
}

}  // namespace QuveloParty
