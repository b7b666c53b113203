/*
 * Floods a running game of each type with 400 noisy player states, some from senders who aren't in
 * it, and checks that the game is still there and that its result still gets shown.
 */
#include "module/app/world-network/testing/Noise.h"

#include "module/app/party/testing/GameStage.h"
#include "module/app/world-protocol/ForeignMessage.h"

namespace QuveloParty {
namespace {

constexpr const char* words[] = {"me", "ann", "bob", "nobody", "1"};

class GameNoiseTest : public GameStage, public testing::WithParamInterface<qwpb::PartyGameType> {};

TEST_P(GameNoiseTest, EndsNoGame) {
    for (const char* user : {"me", "ann", "bob"}) Come(user);
    VezeZurozu::Net::Noise noise(uint64_t(GetParam()), words);
    Announce(GetParam(), -1);
    ASSERT_TRUE(world.RunUntil([this] { return round->game() && round->game()->Local(); }));
    StartGame();
    for (int i = 0; i < 400; ++i) {
        qwpb::PlayerPartyGameInfo state;
        noise.Fill(state);
        CutForeign(state);
        Sync(words[noise.random.Range(0, 4)], state);
        // A result for "ann" comes at steps 99, 199, 299 and 399, so that states for her keep
        // arriving after her result.
        if (i % 100 == 99) round->ResultPlayer("ann", state);
        world.Step(0.05);
    }
    EXPECT_TRUE(round->game());
    Finish({"ann", "me", "bob"});
    EXPECT_TRUE(world.RunUntil([this] { return isShown; }, 20));
}

constexpr auto games = [] {
    // Value 0 is left out: entry 0 holds type 1, and the last holds the enum's highest.
    std::array<qwpb::PartyGameType, qwpb::PartyGameType_ARRAYSIZE - 1> all{};
    for (size_t i = 0; i < all.size(); ++i) all[i] = qwpb::PartyGameType(i + 1);
    return all;
}();
INSTANTIATE_TEST_SUITE_P(All, GameNoiseTest, testing::ValuesIn(games));

}  // namespace
}  // namespace QuveloParty
