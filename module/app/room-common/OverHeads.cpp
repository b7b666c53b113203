/*
 * Fills and times what floats above people in a room: name tags, speech bubbles and state icons.
 * Each of the three derives from `Hovering` and tells it through `Seen` which rectangle its panel
 * covers. Callers push content in through `Show`, `Say` and the setters, while the late frame
 * handles what depends on time, such as a badge that arrives or a bubble that runs out. The
 * registrations at the top tie the members to the component names.
 */
#include "module/app/room-common/OverHeads.h"

#include <algorithm>
#include <utility>

#include "engine/assets/Resources.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Texture.h"
#include "engine/ui/Mask.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/text/Strings.h"
#include "module/app/room-common/IRoomErrors.h"
#include "module/app/room-common/People.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/events/MemberEvents.h"
#include "module/app/world-protocol/qw.pb.h"

// The listed members are those registered by name for the component, so renaming one here or in
// the class has to be matched in the templates.
ENGINE_COMPONENT(VezeZurozu::Net::NameTag, "VezeZurozu.Net.NameTag", panel, name, nick, badge, rank)
ENGINE_COMPONENT(VezeZurozu::Net::ChatBubble, "VezeZurozu.Net.ChatBubble", panel, text, appearance)
ENGINE_COMPONENT(VezeZurozu::Net::StateIcon, "VezeZurozu.Net.StateIcon", panel, icon)
ENGINE_CALLS(VezeZurozu::Net::StateIcon, OnClick)

namespace VezeZurozu::Net {

// --- Names -----------------------------------------------------------------------------------------

namespace {

/// There are letters as wide as a sentence.
void Write(engine::Label& label, const std::string& text) {
    constexpr float widest = 400;
    label.text = text;
    // Measures the label's own text, so the full text has to be set first. Of 12 characters with 9
    // fitting, the label keeps 9 and an ellipsis.
    const size_t fitting = label.CountThatFits(widest);
    if (fitting < engine::Text::Elements(text))
        label.text = engine::Text::First(text, fitting) + "…";
}

/// Stands for a badge that hasn't come.
auto NoBadge() { return TextureDownloaderExtensions::Placeholder({}); }

}  // namespace

// Sets every part anew, so a tag used for somebody else keeps nothing of the one before. A member
// without a state gets an empty nickname.
void NameTag::Show(const RoomMember& member) {
    Write(*name, GetUserName(member.id));
    ShowColor(member.id);
    constexpr int side = 96;
    // Cleared first, or the previous badge would stay for a member who has none.
    badge->texture = nullptr;
    if (!member.badge.empty())
        TextureDownloaderExtensions::SetTextureFromUrl(*badge, member.badge, side, side, NoBadge());
    SetNickName(member.state ? member.state->nickname() : "");
    SetRank(0);
}

// Checked each frame because the download ends at some later time. The comparison relies on
// `NoBadge` returning the same texture on every call.
void NameTag::OnLateFrame() {
    // It takes no room until it has come, which may be never.
    badge->Object().SetActive(badge->texture && badge->texture != NoBadge());
    Hovering::OnLateFrame();
}

void NameTag::ShowColor(const std::string& user) {
    static const engine::Color blocked = *engine::Color::Parse("#9A9DB0");
    static const engine::Color followed = *engine::Color::Parse("#FFBBC8");
    auto* followings = RoomController::Find<IFollowings>();
    // The feature may be absent, in which case nobody counts as followed. The user's own name
    // doesn't get that color either, and being blocked outranks being followed.
    bool isFollowed = followings && followings->IsFollowing(user) && !Account::IsMe(user);
    name->color = BlockUserRegistry::IsBlocked(user) ? blocked
                  : isFollowed                       ? followed
                                                     : engine::Color(1, 1, 1, 1);
}

void NameTag::SetNickName(const std::string& text) {
    Write(*nick, Strings::EscapeLinebreak(text));
    // An empty nickname switches the label's object off instead of leaving a blank one.
    nick->Object().SetActive(!text.empty());
}

void NameTag::SetRank(int place) {
    static const engine::Color medals[] = {
        *engine::Color::Parse("#FFC94D"), *engine::Color::Parse("#C9D1E0"),
        *engine::Color::Parse("#E5A06B"), *engine::Color::Parse("#EEF1F8")};
    // The number sits inside the medal, so switching the parent hides both. The parent must carry
    // a `Picture`.
    auto& medal = *rank->Object().Parent();
    medal.SetActive(place > 0);
    if (place <= 0) return;
    rank->text = std::to_string(place);
    // Places from 4 on share the last color: 1 takes entry 0, and 7 becomes 4 and takes entry 3.
    // The return above keeps 0 and below from indexing in front of the array.
    medal.Get<engine::Picture>()->color = medals[std::min(place, 4) - 1];
}

engine::Rect NameTag::Seen() const { return engine::UiRect::Find(*panel)->InParent(); }

// --- What they say ---------------------------------------------------------------------------------

void ChatBubble::Say(const std::string& message) {
    constexpr double seconds = 5;
    text->text = message;
    Grow();
    // Each message starts the five seconds again: said at 10 and again at 13, the bubble goes at
    // 18. The opening motion isn't repeated while it is still up.
    until_ = engine::Time::Now() + seconds;
    if (!std::exchange(isSaying_, true)) appearance->Show();
}

void ChatBubble::Hush() {
    // `OnLateFrame` calls this on every frame once the time is up; the exchange lets `Hide` start
    // just once.
    if (std::exchange(isSaying_, false)) appearance->Hide();
}

void ChatBubble::OnLateFrame() {
    if (engine::Time::Now() >= until_) Hush();
    Hovering::OnLateFrame();
}

engine::Rect ChatBubble::Seen() const { return engine::UiRect::Find(*panel)->InParent(); }

/// Also while it fades.
bool ChatBubble::IsThere() const { return isSaying_ || panel->Get<engine::Fade>()->alpha > 0; }

// --- What they do ----------------------------------------------------------------------------------

namespace {

// Null for each state without a picture of its own, which leaves room for the microphone.
const char* PictureOf(qwpb::RoomPlayer_Busy busy) {
    switch (busy) {
        case qwpb::RoomPlayer_Busy_B_OneToOne: return "icons/chat";
        case qwpb::RoomPlayer_Busy_B_PictureNormal: return "icons/camera";
        case qwpb::RoomPlayer_Busy_B_Selfie: return "icons/selfie";
        case qwpb::RoomPlayer_Busy_B_SharePicture: return "icons/feed";
        case qwpb::RoomPlayer_Busy_B_Fishing: return "icons/fish";
        case qwpb::RoomPlayer_Busy_B_Viverave: return "icons/star";
        case qwpb::RoomPlayer_Busy_B_Shooting: return "icons/target";
        case qwpb::RoomPlayer_Busy_B_Portal: return "icons/link";
        case qwpb::RoomPlayer_Busy_B_Shop: return "icons/shop";
        default: return nullptr;
    }
}

}  // namespace

// Being busy outranks speaking: who fishes and speaks shows the fish, who only speaks the
// microphone, and who does neither gets null.
const char* StateIcon::PictureOf(qwpb::RoomPlayer_Busy busy, bool speaks) {
    // The plain name would find this member function, so the free one is called through its
    // namespace.
    const char* picture = Net::PictureOf(busy);
    return !picture && speaks ? "icons/microphone" : picture;
}

void StateIcon::Show(const char* picture, bool isButton) {
    // Null changes just the flags and leaves the old texture on the icon.
    isShown = picture != nullptr;
    isButton_ = isButton;
    if (picture) icon->texture = engine::Resources::Load<engine::Texture>(picture);
}

engine::Rect StateIcon::Seen() const { return engine::UiRect::Find(*panel)->InParent(); }

}  // namespace VezeZurozu::Net
