#include "module/app/world/chat/NameTags.h"

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/ui/Canvas.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/text/Strings.h"
#include "module/app/master-data/WorldSetting.h"
#include "module/app/room-common/IRoomErrors.h"
#include "module/app/room-common/People.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/dispatch/BlockUserRegistry.h"
#include "module/app/world-network/events/MemberEvents.h"

ENGINE_COMPONENT(QuveloWorld::NameTag, "QuveloWorld.NameTag", panel, name, nick, badge, rank)
ENGINE_COMPONENT(QuveloWorld::NameTags, "QuveloWorld.NameTags")

namespace QuveloWorld {

// --- One -------------------------------------------------------------------------------------------

void NameTag::Show(const PlayerInfo& player) {
    name->text = GetUserName(player.userId);
    ShowColor(player.userId);
    badge->Object().SetActive(!player.member.badge.empty());
    if (!player.member.badge.empty())
        TextureDownloaderExtensions::SetTextureFromUrl(*badge, player.member.badge);
    SetNickName(player.member.state ? player.member.state->nickname() : "");
    SetRank(0);
}

void NameTag::ShowColor(const std::string& user) {
    static const engine::Color blocked = *engine::Color::Parse("#9A9DB0");
    static const engine::Color followed = *engine::Color::Parse("#FFBBC8");
    auto* followings = RoomController::Find<IFollowings>();
    bool isFollowed = followings && followings->IsFollowing(user) && !Account::IsMe(user);
    name->color = BlockUserRegistry::IsBlocked(user) ? blocked
                  : isFollowed                       ? followed
                                                     : engine::Color(1, 1, 1, 1);
}

void NameTag::SetNickName(const std::string& text) {
    nick->text = Strings::EscapeLinebreak(text);
    nick->Object().SetActive(!text.empty());
}

void NameTag::SetRank(int place) {
    static const engine::Color medals[] = {
        *engine::Color::Parse("#FFC94D"), *engine::Color::Parse("#C9D1E0"),
        *engine::Color::Parse("#E5A06B"), *engine::Color::Parse("#EEF1F8")};
    auto& medal = *rank->Object().Parent();
    medal.SetActive(place > 0);
    if (place <= 0) return;
    rank->text = std::to_string(place);
    medal.Get<engine::Picture>()->color = medals[std::min(place, 4) - 1];
}

float NameTag::Height() const {
    bool isSeen = Object().Get<engine::Canvas>()->Enabled();
    return isSeen ? engine::UiRect::Find(*panel)->Height() : 0;
}

void AboveName::OnLateFrame() {
    constexpr float gap = 8;
    engine::UiRect::Find(*panel)->SetPosition({0, tag ? tag->Height() + gap : 0});
    Hovering::OnLateFrame();
}

// --- All -------------------------------------------------------------------------------------------

void NameTags::Init() {
    auto apply = [this] {
        Hovering::HideAll(HoverKind::Name, *this, !World::WorldSetting::NameEnabled());
    };
    apply();
    World::WorldSetting::Changed().Add(*this, apply);
    auto recolor = [this](const std::string& user, bool) {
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

void NameTags::OnPlayer(PlayerInfo& player) {
    if (!player.Plays() || !player.object) return;
    engine::Ref<NameTag>& tag = tags_[player.userId];
    if (tag) DestroyNow(tag->Object());
    tag = Hovering::Add<NameTag>("world/over/Name", *player.object, HoverKind::Name, {0, 0.15F, 0});
    if (tag) tag->Show(player);
}

void NameTags::OnPlayerReset(PlayerInfo& player) {
    auto found = tags_.extract(player.userId);
    if (found && found.mapped()) Destroy(found.mapped()->Object());
}

NameTag* NameTags::Get(const std::string& user) const {
    auto found = tags_.find(user);
    return found == tags_.end() ? nullptr : found->second.Get();
}

void NameTags::ResetRanks() {
    for (auto& [user, tag] : tags_) {
        if (tag) tag->SetRank(0);
    }
}

}  // namespace QuveloWorld
