/*
 * Keeps the display over one player's head up to date. Add makes it from its template and ties it
 * to the player; OnStart then listens to the player, to its PlayerData if it has one, and to the
 * game's events, and draws everything once, since those only tell of later changes. Emojis are the
 * one part with a time limit: TakeEmoji shows one and starts a timer that ends in HideEmoji.
 */
#include "module/app/minigame/screen/UIHead.h"

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Template.h"
#include "module/app/minigame/flow/GameRoad.h"
#include "module/app/minigame/flow/MsResourceMgr.h"
#include "module/app/minigame/map/PlayerData.h"
#include "module/app/minigame/player/MiniGame4PlayerBase.h"
#include "module/app/minigame/screen/UIEmoji.h"
#include "module/app/room-common/Hovering.h"

ENGINE_COMPONENT(MiniGame::UIHead, "MiniGame.UIHead", player, nameText, slider, flicker, buffRoot,
                 buffIcon, emoji)

namespace MiniGame {

using VezeZurozu::Net::RoomController;

namespace {

/// As much of a name as looks good over a head.
std::string Shortened(const engine::Label& label, const std::string& name) {
    constexpr float widest = 182;
    float width = 0;
    size_t count = 0;
    for (float advance : label.Advances(name)) {
        // The width is tested before the next letter is added, so the letter that crosses the
        // limit still stays. With letters 50 wide, a name of four (200) is kept whole, while one
        // of five becomes four and the dots.
        if (width >= widest) return engine::Text::First(name, count) + "...";
        width += advance;
        ++count;
    }
    return name;
}

}  // namespace

engine::SceneObject* UIHead::Add(MiniGame4PlayerBase& player) {
    auto original = MsResourceMgr::Load<engine::Template>("Prefab/UIHEAD");
    if (!original) return nullptr;
    auto setUp = [&player](engine::SceneObject& head) {
        // OnStart uses player without a test, so it has to be set before that runs.
        head.Get<UIHead>()->player = player;
        auto& hovering = *head.Get<VezeZurozu::Net::Hovering>();
        hovering.over = player.Object();
        hovering.kind = VezeZurozu::Net::HoverKind::Name;
        hovering.offset = {0, 0.15F, 0};
    };
    return &Instantiate(*original, nullptr, engine::Keep::Local, setUp);
}

void UIHead::OnStart() {
    player->changed.Add(*this, [this] { ShowPlayer(); });
    if (auto* things = player->Object().Get<PlayerData>()) {
        things->changed.Add(*this, [this] { ShowBuffIcon(); });
    }
    RoomController::Find<IGameServer>()->onGameEvent.Add(
        *this, [this](const GameEvent& event) { TakeEmoji(event); });
    ShowPlayer();
    ShowBuffIcon();
}

void UIHead::ShowPlayer() {
    nameText->text = Shortened(*nameText, player->displayName);
    const int hp = player->HP();
    const int whole = RoomController::Find<GameRoad>()->gameConfig().humanInitHp;
    bool isHuman = player->state() == PlayerState::Human;
    slider->Object().Parent()->SetActive(isHuman && hp >= 1);
    // Without a known full value the bar is simply full, which also avoids a division by zero.
    slider->filled = whole > 0 ? float(hp) / float(whole) : 1;
    buffRoot->SetActive(isHuman);
    // lastHp_ is renewed on each call, for zombies too, and only a loss goes on to the flicker. As
    // it starts at 0, the first call never flickers.
    if (std::exchange(lastHp_, hp) <= hp || !isHuman) return;
    flicker->SetActive(true);
    engine::After(*this, 0.1, [this] { flicker->SetActive(false); });
}

void UIHead::ShowBuffIcon() const {
    const auto* things = player->Object().Get<PlayerData>();
    auto rows = things ? things->GetAllBuff() : std::vector<const ZombieEffectVOData*>();
    for (size_t i = 0; i < buffIcon.size(); ++i) {
        constexpr int barrier = 5;
        const auto* row = i < rows.size() ? rows[i] : nullptr;
        // Row i belongs to icon i, so a row with the barrier's id leaves its place empty and the
        // others don't move up. Rows beyond the last icon aren't shown.
        bool hasIcon = row && row->id != barrier;
        buffIcon[i]->texture =
            hasIcon ? MsResourceMgr::Load<engine::Texture>("UI/Item/head/" + row->icon) : nullptr;
        buffIcon[i]->Object().SetActive(bool(buffIcon[i]->texture));
    }
}

void UIHead::TakeEmoji(const GameEvent& event) {
    if (event.type != GameEvent::Emoji || event.userIndex != player->UserIndex || !event.param)
        return;
    if (!event.shows) {
        // An end that comes late for an earlier emoji must not hide the one that has replaced it.
        if (*event.param == emojiIndex_) HideEmoji();
        return;
    }
    auto picture = UIEmoji::PictureOf(*event.param);
    if (!picture) return;
    emojiIndex_ = *event.param;
    emoji->texture = picture;
    emoji->Object().Parent()->SetActive(true);
    // The old timer has to end first, or it would hide the new emoji too early.
    emojiEnd_.End();
    double seconds = RoomController::Find<GameRoad>()->gameConfig().faceTime;
    emojiEnd_ = engine::After(*this, seconds, [this] { HideEmoji(); });
}

void UIHead::HideEmoji() {
    emojiIndex_ = -1;
    emojiEnd_.End();
    emoji->Object().Parent()->SetActive(false);
}

}  // namespace MiniGame
