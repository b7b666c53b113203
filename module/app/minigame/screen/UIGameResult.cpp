/*
 * Shows the result of a finished game on two pages of one screen: first the user's own outcome,
 * then both sides with a row for each player found. ShowGameResult makes the screen and hands it
 * the content; OnStart later fills both pages at once, so turning the page only switches which of
 * them is active. CountCoins runs beside this as a routine and counts the coins up over several
 * frames. The next button, a press and the back key all turn the page through ShowEverybody, while
 * leaving and playing again are just raised as events for whoever listens.
 */
#include "module/app/minigame/screen/UIGameResult.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/device/Input.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Layout.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/app/minigame/flow/MsResourceMgr.h"
#include "module/app/minigame/player/Players.h"
#include "module/app/minigame/screen/UIFollowCell.h"
#include "module/app/popup/Popup.h"

ENGINE_COMPONENT(MiniGame::UIGameResult, "MiniGame.UIGameResult", BGImg, UIResultRect, EndPanelRect,
                 titleText, descriptText, mainImage, gameDataBoard, gameDataLine,
                 characterDescriptText, characterCountText, winCoinCountText, originCoinCountText,
                 allCoinCountText, endTitle, winCapProfile, failCapProfile, winFollowCollection,
                 failFollowCollection, followCell, returnBut, againBut, againText, nextBut,
                 nextText)

namespace MiniGame {

using engine::Color;
using engine::SceneObject;
using engine::Texture;

namespace {

// Takes channels from 0 to 255 and gives them as 0 to 1, always opaque: 240 becomes about 0.94.
constexpr Color Tone(float red, float green, float blue) {
    return {red / 255, green / 255, blue / 255, 1};
}
struct Look {
    Color color;
    Color board;
};
constexpr Look win{Tone(240, 68, 62), Tone(226, 44, 44)};
constexpr Look fail{Tone(70, 54, 216), Tone(60, 41, 199)};

}  // namespace

UIGameResult* UIGameResult::ShowGameResult(GameResultContent content) {
    auto original = MsResourceMgr::Load<engine::Template>("Prefab/UIRESULT");
    if (!original) return nullptr;
    SceneObject& made = Instantiate(*original, engine::Scenes::Find("CANVAS"));
    auto* screen = made.Get<UIGameResult>();
    // The content arrives only after Instantiate has returned, so whatever reads content_ belongs
    // in OnStart or later, not in code that runs while the object is made.
    screen->content_ = std::move(content);
    return screen;
}

void UIGameResult::OnStart() {
    began_ = engine::Time::Now();
    returnBut->clicked.Add(*this, [this] { ReturnToMainEvent.Raise(); });
    againBut->clicked.Add(*this, [this] { PlayAgainEvent.Raise(); });
    nextBut->clicked.Add(*this, [this] { ShowEverybody(); });
    engine::Watch(
        *this, engine::Input::BackKey,
        [this](bool isDown) {
            // TakeBackKey comes last on purpose: while a popup is open, or on the key's release,
            // the test stops before it and the key isn't taken here.
            if (isDown && Popup::PopupCount() == 0 && engine::Input::TakeBackKey()) OnBackKeyDown();
        },
        engine::First::Skip);
    UIResultRect->SetActive(true);
    EndPanelRect->SetActive(false);
    ShowColors();
    ShowOutcome();
    ShowPlayers();
    Start(CountCoins());
}

void UIGameResult::OnPress(const engine::PointerEvent& /*event*/) {
    // Whoever still steers as the game ends hasn't read anything.
    constexpr double unread = 2;
    if (engine::Time::Now() > began_ + unread) ShowEverybody();
}

void UIGameResult::ShowEverybody() {
    UIResultRect->SetActive(false);
    EndPanelRect->SetActive(true);
}

void UIGameResult::OnBackKeyDown() {
    // The first back key turns to the second page, the next one leaves.
    EndPanelRect->Active() ? ReturnToMainEvent.Raise() : ShowEverybody();
}

void UIGameResult::ShowColors() const {
    const Look& look = content_.mine.result ? win : fail;
    BGImg->color = look.color;
    gameDataBoard->color = look.board;
    gameDataLine->color = look.color;
    returnBut->Object().Get<engine::Picture>()->color = look.color;
    againText->color = nextText->color = look.color;
}

void UIGameResult::ShowOutcome() const {
    const BattleResult& mine = content_.mine;
    auto title = MsResourceMgr::Load<Texture>(mine.result ? "UI/MainUI/header_win"
                                                          : "UI/MainUI/header_lose");
    titleText->texture = endTitle->texture = title;
    // Indexed by isZombie, then by result: a human who has won reads [0][1],
    // "MINIGAME4_WIN_PEOPLE".
    const char* const outcomes[2][2] = {{"MINIGAME4_DEFEAT_PEOPLE", "MINIGAME4_WIN_PEOPLE"},
                                        {"MINIGAME4_DEFEAT_ZOMBIE", "MINIGAME4_WIN_ZOMBIE"}};
    descriptText->text = Localization::Get(outcomes[mine.isZombie][mine.result]);
    characterDescriptText->text =
        Localization::Get(mine.isZombie ? "MINIGAME4_NUM_ZOMBIE" : "MINIGAME4_NUM_PEOPLE");
    characterCountText->text = std::to_string(mine.isZombie ? mine.killNum : content_.humans);
    mainImage->texture = content_.picture;
    mainImage->Object().SetActive(bool(content_.picture));
    // The side that has won is the user's own if the user has.
    bool zombiesWon = mine.isZombie == mine.result;
    // A human who has lost has isZombie and result both false, thus equal, so the zombies stand on
    // the winning side; a human who has won makes them differ.
    winCapProfile->texture =
        MsResourceMgr::Load<Texture>(zombiesWon ? "UI/MainUI/zombie" : "UI/MainUI/human");
    failCapProfile->texture =
        MsResourceMgr::Load<Texture>(zombiesWon ? "UI/MainUI/human" : "UI/MainUI/zombie");
}

void UIGameResult::ShowPlayers() const {
    const auto* players = VezeZurozu::Net::RoomController::Find<Players>();
    const MiniGame4PlayerBase* user = players->GetMainPlayer();
    for (int index = 0; index < int(content_.all.size()); ++index) {
        // The index is shared by content_.all, the players and followInfo, so a player who isn't
        // found is skipped without moving the others up.
        const MiniGame4PlayerBase* player = players->Get(index);
        if (!player) continue;
        const auto& list =
            content_.all[size_t(index)].result ? winFollowCollection : failFollowCollection;
        SceneObject& row = Instantiate(*followCell, list.Get());
        // The user's own row goes to the top of its side, whenever its turn comes in the loop.
        if (player == user) row.SetPlace(0);
        const auto& followed = content_.mine.followInfo;
        // followInfo may be shorter than the list of players; whoever lies beyond its end counts
        // as not followed.
        row.Get<UIFollowCell>()->Show({player->userCode, player->displayName,
                                       player->profilePicPath, player == user,
                                       size_t(index) < followed.size() && followed[size_t(index)]});
    }
    // The side with more players has more room.
    for (const auto& list : {winFollowCollection, failFollowCollection}) {
        constexpr float face = 108;
        constexpr float row = 92;
        auto count = float(list->ChildCount());
        auto* card = list->GetAbove<engine::LayoutElement>();
        // The least height has room for one row at most, the preferred one for all: three players
        // give 200 and 384, an empty side gives 108 for both.
        card->least.y = face + row * std::min(count, 1.0F);
        card->preferred.y = face + row * count;
    }
}

// --- Coins -----------------------------------------------------------------------------------------

engine::Routine UIGameResult::CountCoins() {
    const BattleResult& mine = content_.mine;
    // With winCoin 20, killCoin 30 and 100 coins before, won is 50: the first label counts from 20
    // to 50, then the total from 0 to 150.
    const int won = mine.winCoin + mine.killCoin;
    winCoinCountText->text = std::to_string(mine.winCoin);
    originCoinCountText->text = std::to_string(content_.coins);
    allCoinCountText->Object().SetActive(false);
    SceneObject& side = *characterCountText->Object().Parent();
    side.SetActive(false);
    co_await engine::Seconds(0.5);
    side.SetActive(true);
    co_await engine::Seconds(0.1);
    // Each count is awaited, so the total, hidden until then, appears only when the first count is
    // done.
    co_await UpdateCoinText(winCoinCountText, mine.winCoin, won);
    co_await UpdateCoinText(allCoinCountText, 0, content_.coins + won);
}

engine::Routine UIGameResult::UpdateCoinText(engine::Ref<engine::Label> text, int from, int to) {
    constexpr float perSecond = 200;
    text->Object().SetActive(true);
    const double began = engine::Time::Now();
    for (int value = from; value < to;) {
        text->text = std::to_string(value);
        co_await engine::NextFrame{};
        // The value follows the time that has passed, not the number of frames, so a slow device
        // counts just as fast. 150 coins take 0.75 seconds.
        value = from + int(float(engine::Time::Now() - began) * perSecond);
    }
    // The last step may jump past the end, say to 160 of 150, so the exact number is written here.
    // It's also all that happens when from isn't below to.
    text->text = std::to_string(to);
}

}  // namespace MiniGame
