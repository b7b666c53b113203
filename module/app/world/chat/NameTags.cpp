/*
 * Keeps a name tag over each player who takes part and decides when tags are seen. Tags are made
 * in OnPlayer and removed in OnPlayerReset; settings, the camera flag, the selfie view, blocks and
 * followings change them in between. Ranks are kept apart from the tags, so a rank may come before
 * its player does.
 */
#include "module/app/world/chat/NameTags.h"

#include "engine/assets/Resources.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Waits.h"
#include "module/app/master-data/WorldSetting.h"
#include "module/app/room-common/People.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/connection/BlockUserRegistry.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/events/MemberEvents.h"
#include "module/app/world/camera/SelfView.h"

ENGINE_COMPONENT(QuveloWorld::NameTags, "QuveloWorld.NameTags")

namespace QuveloWorld {

void NameTags::Init() {
    original_ = engine::Resources::Load<engine::Template>("world/over/Name");
    World::WorldSetting::Changed().Add(*this, [this] { Apply(); });
    engine::Watch(
        *this, [] { return WorldFlags::Is(isCameraOff); }, [this](bool) { Apply(); },
        engine::First::Skip);
    // Fires on changes only, so OnPlayer has to hide a new own tag itself.
    engine::Watch(*this, IsSelfView, [this](bool) { HideOwnFromSelfie(); }, engine::First::Skip);
    auto recolor = [this](const std::string& user, bool) {
        // A loop instead of a lookup, since the id may differ in letter case from the map's key.
        for (const auto& [id, tag] : tags_) {
            if (tag && engine::Text::Equal(id, user, engine::LetterCase::Any)) tag->ShowColor(id);
        }
    };
    BlockUserRegistry::Changed().Add(*this, recolor);
    if (auto* followings = Find<IFollowings>()) followings->onFollowingChanged.Add(*this, recolor);
    if (!Dispatcher()) return;
    Channel<ChangeNickNameEvent>()->handler.Add(
        *this, [this](const std::string& user, const GivenNickName& given) {
            if (NameTag* tag = Get(user)) tag->SetNickName(given.name);
        });
}

void NameTags::Apply() const {
    // Who is alone knows the own name.
    // An open camera has a switch of its own.
    bool areWanted = World::WorldSetting::NameEnabled() || !WorldFlags::Is(isCameraOff);
    // Names switched off and camera off: hidden. Names switched off but camera open: shown. In
    // single mode they are hidden either way.
    Hovering::HideAll(HoverKind::Name, *this, !areWanted || WorldFlags::Is(isSingleMode));
}

/// It would lie over the face.
void NameTags::HideOwnFromSelfie() const {
    if (NameTag* tag = Get(Account::id())) tag->isShown = !IsSelfView();
}

void NameTags::OnPlayer(PlayerInfo& player) {
    if (!player.Plays() || !player.object) return;
    engine::Ref<NameTag>& tag = tags_[player.userId];
    // Called again for the same player, this replaces the tag rather than adding a second one.
    if (tag) DestroyNow(tag->Object());
    tag = Hovering::Add<NameTag>("world/over/Name", *player.object, HoverKind::Name, {0, 0.15F, 0});
    if (!tag) return;
    tag->Show(player.member);
    // Catches up on a rank that was set while there was no tag.
    auto rank = ranks_.find(player.userId);
    if (rank != ranks_.end()) tag->SetRank(rank->second);
    if (player.IsLocal()) HideOwnFromSelfie();
}

void NameTags::OnPlayerReset(PlayerInfo& player) {
    auto found = tags_.extract(player.userId);
    if (found && found.mapped()) DestroyNow(found.mapped()->Object());
}

NameTag* NameTags::Get(const std::string& user) const {
    auto found = tags_.find(user);
    // Null both for an unknown user and for an entry whose tag could not be made.
    return found == tags_.end() ? nullptr : found->second.Get();
}

void NameTags::SetRank(const std::string& user, int place) {
    ranks_[user] = place;
    if (NameTag* tag = Get(user)) tag->SetRank(place);
}

void NameTags::ResetRanks() {
    // Without this, the next OnPlayer would bring an old rank back.
    ranks_.clear();
    for (auto& [user, tag] : tags_) {
        if (tag) tag->SetRank(0);
    }
}

}  // namespace QuveloWorld
