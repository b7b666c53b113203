/*
 * Turns the tap totals told by the room into taps per interval, and judges from them who is ahead.
 * SetPlayData fills both maps and the getters read them by player id, with zeros for an unknown
 * one. The opponent is simply the first other entry in taps_, so one instance suits one place with
 * two players.
 */
#include "module/app/world/activity/duel/WorldGame.h"

#include <algorithm>

#include "engine/base/Text.h"
#include "module/app/world-protocol/qw.pb.h"

namespace QuveloWorld {

void WorldGame::SetPlayData(std::string_view sender, const qwpb::GamePlayer& player) {
    const std::string& id = player.playerid();
    // Before the taps of this duel, those of the former one may still be there.
    bool isNew = player.ge() == qwpb::GE_Ready || player.ge() == qwpb::GE_Start;
    if (isNew) taps_.erase(id);
    if (engine::Text::Lower(sender) == engine::Text::Lower(id)) {
        Taps& taps = taps_[id];
        int64_t total = player.gameplaydata().nvalue();
        // The new value is built from the old one before it is assigned: totals of 0, 4 and 9 give
        // a last of 4, then a last of 5 with a previous of 4.
        taps = {.total = total, .last = total - taps.total, .previous = taps.last};
    }
    // The closing message is left out, so GetLastWinningCount still tells the count from before
    // the result.
    if (player.ge() != qwpb::GE_End) winningCounts_[id] = player.winingcnt();
}

void WorldGame::Remove(std::string_view playerId) {
    if (auto taps = taps_.find(playerId); taps != taps_.end()) taps_.erase(taps);
    auto count = winningCounts_.find(playerId);
    if (count != winningCounts_.end()) winningCounts_.erase(count);
}

std::string WorldGame::GetOtherPlayerId(std::string_view playerId) const {
    auto other =
        std::ranges::find_if(taps_, [&](const auto& entry) { return entry.first != playerId; });
    return other == taps_.end() ? "" : other->first;
}

WorldGame::Taps WorldGame::Of(std::string_view playerId) const {
    auto taps = taps_.find(playerId);
    return taps == taps_.end() ? Taps() : taps->second;
}

int WorldGame::GetLastWinningCount(std::string_view playerId) const {
    auto count = winningCounts_.find(playerId);
    return count == winningCounts_.end() ? 0 : count->second;
}

float WorldGame::GetRate(std::string_view playerId) const {
    Taps own = Of(playerId);
    Taps other = Of(GetOtherPlayerId(playerId));
    int64_t lead = own.last - other.last;
    // Taps of 5 to 3 after 4 to 2 give 1, but after 2 to 4 only 0.75. The opponent's rate mirrors
    // this with 0 and 0.25.
    int64_t before = own.previous - other.previous;
    // Twice in a row counts fully.
    if (lead > 0) return before > 0 ? 1.0F : 0.75F;
    if (lead < 0) return before < 0 ? 0.0F : 0.25F;
    return 0.5F;
}

}  // namespace QuveloWorld
