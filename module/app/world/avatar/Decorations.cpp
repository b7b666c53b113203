/*
 * Keeps a list of decorations for each user and carries it over to the avatar's clothes. The list
 * is filled in two ways: OnPlayer reads it anew from the player's state, and the handler added in
 * Init passes single changes to OnSet. OnAvatar then replays the list on the player's clothes in
 * order of time. What is frozen is also written into the player's metadata and injected into the
 * avatar container, while what is only tried on stays in the list and on the clothes.
 */
#include "module/app/world/avatar/Decorations.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/avatar/AvatarClothes.h"
#include "module/app/world/movement/CharacterMovementBase.h"

ENGINE_COMPONENT(QuveloWorld::Decorations, "QuveloWorld.Decorations")

namespace QuveloWorld {

using World::DecorationChange;

namespace {

// The category can come out as None; both callers drop such an entry.
Decorations::Decoration Read(const qwpb::Decoration& told) {
    return {.category = QuveloPropertyFlags::Parse(told.category()),
            .item = told.item(),
            .itemTime = told.itemtime(),
            .freeze = told.freeze(),
            .freezeTime = told.freezetime()};
}

/// Whoever watches for a while comes back in it, and whose avatar is built anew has it on.
void Keep(PlayerInfo& player, QuveloPropertyFlag category, const std::string& content) {
    auto& own = player.member.metadata;
    if (!own) return;
    AvatarClothes::PutOn(*own, category, content);
    if (auto* container = player.Get<AvatarContainer>()) container->Inject(*own);
}

}  // namespace

void Decorations::Init() {
    if (!Dispatcher()) return;
    Channel<World::DecorationObjectEvent>()->handler.Add(
        *this,
        [this](const std::string& user, const qwpb::Decoration* told, DecorationChange change) {
            if (told) OnSet(user, *told, change);
        });
}

void Decorations::OnSet(const std::string& user, const qwpb::Decoration& told,
                        DecorationChange change) {
    Debug::LogFormat("SetDecoration:{0}, equip:{1}, freeze:{2}, decoration{3}", user,
                     change == DecorationChange::PutOn, change == DecorationChange::Frozen,
                     told.category());
    PlayerInfo* player = WorldPlayerRegistry::Get(user);
    Decoration decoration = Read(told);
    // Stops before worn_[user] would create a list for a user who isn't known.
    if (!player || decoration.category == QuveloPropertyFlag::None) return;
    std::vector<Decoration>& worn = worn_[user];
    // The old entry of the category goes first, so that a change replaces it. For TakenOff this is
    // all that happens to the list.
    std::erase_if(worn, [&](const auto& each) { return each.category == decoration.category; });
    auto* clothes = player->Get<AvatarClothes>();
    if (change == DecorationChange::TakenOff) {
        if (clothes) clothes->UnloadDecorationObject(decoration.category);
        return;
    }
    // It isn't only tried on any more.
    if (change == DecorationChange::Frozen) decoration.freeze = decoration.item;
    worn.push_back(decoration);
    if (change == DecorationChange::Frozen) Keep(*player, decoration.category, decoration.item);
    // By now list and metadata are up to date even without clothes, so OnAvatar can catch up from
    // the list later.
    if (!clothes) return;
    if (change == DecorationChange::Frozen) {
        return clothes->UpdateOriginContent(decoration.category, decoration.item);
    }
    CharacterMovementBase::ShowEffect("FX_Spawn_Change",
                                      clothes->GetPropertyTransform(decoration.category), {});
    clothes->LoadDecorationObject(decoration.category, decoration.item);
}

void Decorations::OnPlayer(PlayerInfo& player) {
    std::vector<Decoration>& worn = worn_[player.userId];
    // The state replaces the list as a whole. A player without state ends up with an empty one.
    worn.clear();
    if (!player.member.state) return;
    for (const qwpb::Decoration& told : player.member.state->decorations()) {
        Decoration decoration = Read(told);
        if (decoration.category != QuveloPropertyFlag::None) worn.push_back(decoration);
    }
    // Keep runs from the oldest to the newest. Freeze times 30, 0 and 10 become 0, 10, 30: the 0
    // is skipped, and what was frozen at 30 is put on last.
    std::ranges::stable_sort(worn, {}, &Decoration::freezeTime);
    for (const Decoration& each : worn) {
        if (each.freezeTime > 0) Keep(player, each.category, each.freeze);
    }
}

/// Later ones lie over earlier ones.
void Decorations::OnAvatar(PlayerInfo& player) {
    auto* clothes = player.Get<AvatarClothes>();
    if (!clothes) return;
    struct Step {
        double time;
        QuveloPropertyFlag category;
        std::string content;
        bool isKept;
    };
    std::vector<Step> steps;
    for (const Decoration& each : worn_[player.userId]) {
        if (each.freezeTime > 0)
            steps.push_back({each.freezeTime, each.category, each.freeze, true});
        // With itemTime 50 and freezeTime 20 there are two steps, the kept one at 20 and the tried
        // one at 50. With 20 and 50, or with equal times, only the kept one is left.
        bool isOver = each.itemTime > 0 && each.itemTime > each.freezeTime;
        if (isOver) steps.push_back({each.itemTime, each.category, each.item, false});
    }
    // Sorted across all categories, since content of one category is applied among the steps of
    // the others. Equal times keep the order in which they were added.
    std::ranges::stable_sort(steps, {}, &Step::time);
    for (const Step& step : steps) {
        step.isKept ? clothes->UpdateOriginContent(step.category, step.content)
                    : clothes->LoadDecorationObject(step.category, step.content);
    }
}

void Decorations::OnPlayerReset(PlayerInfo& player) {
    worn_.erase(player.userId);
    if (auto* clothes = player.Get<AvatarClothes>()) clothes->UnloadDecorationObject();
}

// Item "b" over freeze "a" counts as tried on, "a" over "a" doesn't, and neither does an empty
// item. OnSet makes both equal on Frozen, which ends the trial. An unknown user gets an empty list
// and so false.
bool Decorations::TriesShoes(const std::string& user) {
    return std::ranges::any_of(Of(user), [](const Decoration& each) {
        return each.category == QuveloPropertyFlag::ClothesShoes && !each.item.empty() &&
               each.item != each.freeze;
    });
}

}  // namespace QuveloWorld
