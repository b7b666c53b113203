#include "module/app/minigame/map/PlayerData.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "module/app/minigame/flow/MiniGameObjectPoolManager.h"
#include "module/app/room-common/RoomController.h"

ENGINE_COMPONENT(MiniGame::PlayerData, "MiniGame.PlayerData")

namespace MiniGame {

using VezeZurozu::Net::RoomController;

namespace {

/// Rows of the table of effects.
enum class EBuffType : int32_t {
    None,
    Heal,
    SpeedUp,
    Cloaking,
    Invincible,
    Barrier,
    ViewDisturb,
    SpeedCut,
    AllSpeedCut
};

EBuffType TypeOf(const ZombieEffectVOData* row) {
    return row ? EBuffType(row->id) : EBuffType::None;
}

/// The others work on the map or on everybody, and show there.
bool HasEffect(EBuffType type) {
    using enum EBuffType;
    return type == Heal || type == SpeedUp || type == Cloaking || type == Invincible ||
           type == SpeedCut;
}

/// In metres per second; 0 for what doesn't change it. The table has tenths.
float SpeedOf(const ZombieEffectVOData& row) {
    switch (EBuffType(row.id)) {
        case EBuffType::SpeedUp:
        case EBuffType::Invincible: return float(row.effectValue) / 10;
        case EBuffType::SpeedCut: return float(row.effectValue) / -10;
        default: return 0;
    }
}

}  // namespace

void PlayerData::OnStart() {
    auto* server = RoomController::Find<IGameServer>();
    if (!server) return;
    server->onPlayerInfo.Add(*this, [this](const std::vector<RoleState>& states) {
        auto index = size_t(Object().Get<IBuffed>()->Index());
        if (index < states.size()) Take(states[index]);
    });
}

void PlayerData::Take(const RoleState& state) {
    bool hasChanged = TakeBuffs(state.buffs);
    // Without one in the list it is held until it has been used.
    if (!state.items.empty() && (!item_ || item_->uuid != state.items[0].uuid)) {
        item_ = state.items[0];
        hasChanged = true;
    }
    hasChanged |= std::exchange(coins_, state.coins) != state.coins;
    if (hasChanged) changed.Raise();
}

void PlayerData::UseItem() {
    auto* server = RoomController::Find<IGameServer>();
    if (!item_ || !server) return;
    server->UseItemEffect(item_->uuid)
        .Then(*this, [this, uuid = item_->uuid](const engine::Result<>& answer) {
            if (!answer || !item_ || item_->uuid != uuid) return;
            item_.reset();
            changed.Raise();
        });
}

// --- What works on the player ----------------------------------------------------------------------

std::vector<const ZombieEffectVOData*> PlayerData::GetAllBuff() const {
    std::vector<const ZombieEffectVOData*> rows;
    buffs_.Each([&rows](int, const auto& buff) { rows.push_back(buff->row); });
    return rows;
}

bool PlayerData::TakeBuffs(const std::vector<BuffInfo>& told) {
    bool hasChanged = false;
    auto isTold = [&told](int id) { return std::ranges::count(told, id, &BuffInfo::buffId) > 0; };
    // Servers that set no end tell of the next one with the same.
    std::erase_if(over_, [&](const auto& ended) { return !isTold(ended.first); });
    buffs_.Each([&](int id, const auto&) {
        if (isTold(id)) return;
        End(id);
        hasChanged = true;
    });
    for (const BuffInfo& info : told) {
        auto* known = buffs_.Find(info.buffId);
        if (known && (*known)->expireTime == info.expireTime) continue;
        // Its time was up here before the server has seen it.
        auto ended = over_.find(info.buffId);
        if (!known && ended != over_.end() && ended->second == info.expireTime) continue;
        hasChanged |= !known;
        auto buff = known ? *known : std::make_shared<Buff>();
        buff->row = MsConfigData::Find<ZombieEffectVOData>(info.buffId);
        buff->expireTime = info.expireTime;
        buff->passTime = 0;
        buffs_.Set(info.buffId, buff);
        Begin(*buff);
    }
    return hasChanged;
}

void PlayerData::Begin(Buff& buff) {
    EBuffType type = TypeOf(buff.row);
    if (!HasEffect(type)) return;
    auto* player = Object().Get<IBuffed>();
    if (float speed = SpeedOf(*buff.row)) player->SpeedUp(speed, float(buff.row->lastTime));
    if (type == EBuffType::Cloaking) player->Cloaking(true);
    buff.effect = VezeZurozu::Net::PoolSlot(MiniGameObjectPoolManager::Instance());
    buff.effect.Show("Fx/" + buff.row->prefabe, Object());
    ShowEffects();
}

void PlayerData::End(int id) {
    auto buff = *buffs_.Find(id);
    buffs_.Remove(id);
    if (TypeOf(buff->row) != EBuffType::Cloaking) return;
    Object().Get<IBuffed>()->Cloaking(false);
    ShowEffects();
}

/// They would tell others where somebody is whom they can't see.
void PlayerData::ShowEffects() const {
    bool hides = buffs_.Find(int(EBuffType::Cloaking)) && !Object().Get<IBuffed>()->IsLocal();
    buffs_.Each([hides](int id, const auto& buff) {
        auto* effect = buff->effect.Get();
        if (effect) effect->SetActive(!hides || EBuffType(id) == EBuffType::Cloaking);
    });
}

void PlayerData::OnFrame() {
    if (buffs_.Empty()) return;
    bool hasChanged = false;
    buffs_.Each([&](int id, const auto& buff) {
        buff->passTime += engine::Time::Delta();
        // Without a row only the server knows how long.
        if (!buff->row || buff->passTime < float(buff->row->lastTime)) return;
        over_[id] = buff->expireTime;
        End(id);
        hasChanged = true;
    });
    if (hasChanged) changed.Raise();
}

void PlayerData::ClearAllBuf() {
    if (buffs_.Empty()) return;
    buffs_.Each([this](int id, const auto& buff) {
        // The server may tell of them once more.
        over_[id] = buff->expireTime;
        End(id);
    });
    changed.Raise();
}

}  // namespace MiniGame
