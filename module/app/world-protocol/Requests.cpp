/*
 * Turns plain structs and texts into the protobuf requests of a room session. The three kinds of
 * entry share one description of the visitor and differ in their type tag and in how they name the
 * room. Movement requests share one message, in which the type tells which part to read. Nothing
 * is sent or kept here: each call returns a new message, or fills the option it is given.
 */
#include "module/app/world-protocol/Requests.h"

#include "engine/base/Text.h"
#include "module/app/world-protocol/qw.pb.h"

using engine::Text;

namespace {

// A template because the parts for entering, entering by invitation and entering at random are
// separate generated types that merely have the same setters.
template <typename Entry>
void Describe(Entry& entry, const RoomVisitor& visitor) {
    entry.set_quvelometa(visitor.avatar);
    entry.set_quvelocode(visitor.code);
    entry.set_quveloname(visitor.name);
    entry.set_thumbnail(visitor.picture);
    entry.set_isofficial(visitor.official);
    entry.set_useragent(visitor.userAgent);
    // A badge is sent for official accounts only; one set on any other visitor is left out.
    if (visitor.official) {
        entry.set_badge(visitor.badge.empty() ? "$OFFICIAL_ACCOUNT_BADGE" : visitor.badge);
    }
}

// For entries that name their room. A random one has an option instead and uses Describe alone.
template <typename Entry>
void Fill(Entry& entry, const RoomVisitor& visitor, std::string_view room,
          qwcommonpb::RoomPlayType_Enum play) {
    Describe(entry, visitor);
    entry.set_divisionid(std::string(room));
    entry.set_playtype(play);
}

void Set(qwpb::Vector& to, const engine::Vector3& from) {
    to.set_x(from.x);
    to.set_y(from.y);
    to.set_z(from.z);
}

}  // namespace

qwpb::ReqEnter Requests::Enter(const RoomVisitor& visitor, std::string_view room,
                               qwcommonpb::RoomPlayType_Enum play) {
    qwpb::ReqEnter request;
    // The type and the part filled below belong together; change them as a pair.
    request.set_rt(qwpb::RT_Enter);
    Fill(*request.mutable_enter(), visitor, room, play);
    return request;
}

qwpb::ReqEnter Requests::EnterInvited(const RoomVisitor& visitor, std::string_view room,
                                      qwcommonpb::RoomPlayType_Enum play) {
    qwpb::ReqEnter request;
    request.set_rt(qwpb::RT_EnterInvited);
    Fill(*request.mutable_enterinvited(), visitor, room, play);
    return request;
}

qwpb::ReqEnter Requests::EnterRandom(const RoomVisitor& visitor,
                                     const qwcommonpb::RoomOption& option) {
    qwpb::ReqEnter request;
    request.set_rt(qwpb::RT_EnterRandom);
    Describe(*request.mutable_enterrandom(), visitor);
    *request.mutable_enterrandom()->mutable_option() = option;
    return request;
}

qwpb::ReqEnter Requests::Ping() {
    qwpb::ReqEnter request;
    request.set_rt(qwpb::RT_Ping);
    return request;
}

qwcommonpb::RoomOption Requests::Lobby() {
    qwcommonpb::RoomOption option;
    option.set_access(qwcommonpb::RA_Lobby);
    option.set_maxusercount(12);
    return option;
}

void Requests::AddTags(qwcommonpb::RoomOption& option, std::string_view text) {
    // Each "#" becomes a blank before the cut, so "#a #b" turns into " a  b" and gives "", "a",
    // "", "b".
    for (std::string& tag : Text::Split(Text::Replace(text, "#", " "), ' ')) {
        option.add_tags(std::move(tag));
    }
}

qwpb::ReqMove Requests::Move(const MoveSample& sample) {
    qwpb::ReqMove request;
    qwpb::Move& move = *request.mutable_movedata();
    // Asking for the mutable part makes it present even if all its numbers are 0, so the three
    // vectors go out for a player at the origin too.
    Set(*move.mutable_global(), sample.world);
    Set(*move.mutable_local(), sample.local);
    Set(*move.mutable_velocity(), sample.velocity);
    move.set_angle(sample.angle);
    move.set_cameraangle(sample.cameraAngle);
    move.set_ground(sample.ground);
    move.set_jumpstate(sample.jumpState);
    move.set_period(sample.period);
    return request;
}

qwpb::ReqMove Requests::Teleport(const MoveSample& sample) {
    // Move leaves the type at its default; here it is set, and the rest of the sample goes along
    // unchanged.
    qwpb::ReqMove request = Move(sample);
    request.set_type(qwpb::MRT_Teleport);
    return request;
}

qwpb::ReqMove Requests::Act(std::string_view key) {
    qwpb::ReqMove request;
    request.set_type(qwpb::MRT_Action);
    request.mutable_actiondata()->set_key(std::string(key));
    return request;
}

qwpb::ReqMove Requests::SwitchItem(std::string_view item, std::string_view target, bool on) {
    qwpb::ReqMove request;
    // Item and target are filled alike both ways; the type alone tells on from off.
    request.set_type(on ? qwpb::MRT_ActivateItem : qwpb::MRT_DeactivateItem);
    request.mutable_item()->set_item(std::string(item));
    request.mutable_item()->set_target(std::string(target));
    return request;
}

qwpb::ReqVoice Requests::Voice(std::string_view packet, bool control, std::string_view partner,
                               std::string_view user) {
    qwpb::ReqVoice request;
    request.set_voice(std::string(packet));
    request.set_control(control);
    // The target type and its list go together. Without a partner the user is the one exception,
    // so that they don't hear themselves; with one, `user` isn't used at all.
    if (partner.empty()) {
        request.set_tt(qwpb::TT_Except);
        request.add_except(std::string(user));
    } else {
        request.set_tt(qwpb::TT_To);
        request.add_to(std::string(partner));
    }
    return request;
}

std::optional<qwpb::ReqChat> Requests::Chat(std::string_view typed) {
    // Trimmed first, so that a line of blanks and line breaks counts as empty and " hi " goes out
    // as "hi".
    std::string line = Text::Trim(typed);
    if (line.empty()) return {};
    qwpb::ReqChat request;
    request.set_msg(std::move(line));
    return request;
}
