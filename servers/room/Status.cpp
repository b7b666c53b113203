/*
 * Turns calls about cameras, shops, shared pictures, glances and profiles into state of the member
 * that others can learn of. Busy states go through SetBusy and EndBusy, a shared picture is kept
 * in a note until its owner withdraws it, and the relayed calls become events, with looks and
 * profile messages also stored in the player info.
 */
#include "servers/room/Rooms.h"

namespace {

/// The shared picture.
struct Picture : std::string {};

/// While the call says so the member is busy with it.
template <typename Request, typename Response>
void Flag(Rooms& rooms, const ServiceCall<Request, Response>& call, qwpb::RoomPlayer_Busy busy,
          bool (Request::*isOn)() const) {
    // isOn is the getter of the request that tells on from off, so one handler serves calls of
    // different types. The answer carries nothing, and a default Response will do.
    rooms.On(call, [&rooms, busy, isOn](Rooms::Member& member, const Request& request) {
        (request.*isOn)() ? rooms.SetBusy(member, busy) : rooms.EndBusy(member, busy);
        return Response();
    });
}

const ServerFeature status([](Rooms& rooms) {
    rooms.On(QWorld::PictureMode,
             [&rooms](Rooms::Member& member, const qwpb::ReqPictureMode& request) {
                 constexpr auto normal = qwpb::RoomPlayer_Busy_B_PictureNormal;
                 constexpr auto selfie = qwpb::RoomPlayer_Busy_B_Selfie;
                 if (request.mode() == qwpb::Normal) {
                     rooms.SetBusy(member, normal);
                 } else if (request.mode() == qwpb::Selfie) {
                     rooms.SetBusy(member, selfie);
                 } else {
                     // The request doesn't say which of the two modes was on, so both are ended.
                     for (auto busy : {normal, selfie}) rooms.EndBusy(member, busy);
                 }
                 return qwpb::ResPictureMode();
             });
    Flag(rooms, QWorld::ShopBusy, qwpb::RoomPlayer_Busy_B_Shop, &qwpb::ReqShopBusy::enter);
    Flag(rooms, QWorld::Viverave, qwpb::RoomPlayer_Busy_B_Viverave, &qwpb::ReqViverave::start);

    rooms.On(QWorld::JwtViverAve, [](const Rooms::Member&, const qwpb::ReqJwtViverAve&) {
        qwpb::ResJwtViverAve response;
        response.set_token("visitor");
        return response;
    });

    rooms.Relay(QWorld::TakePicture, qwpb::ET_SelfieFlash);
    rooms.On(QWorld::SharePicture,
             [&rooms](Rooms::Member& member, const qwpb::ReqSharePicture& request) {
                 constexpr auto idle = qwpb::RoomPlayer_Busy_B_Idle;
                 constexpr auto shares = qwpb::RoomPlayer_Busy_B_SharePicture;
                 // Withdrawing empties the note, so ViewPicture has nothing to show from then on.
                 member.Note<Picture>().assign(request.share() ? request.picture() : "");
                 // The picture stays while its owner shops or talks in private.
                 member.atRest = request.share() ? shares : idle;
                 // Ends the opposite of the new rest state: sharing rests in shares and ends idle,
                 // withdrawing rests in idle and ends shares.
                 rooms.EndBusy(member, request.share() ? idle : shares);
                 return qwpb::ResSharePicture();
             });
    rooms.On(QWorld::ViewPicture,
             [&rooms](const Rooms::Member&, const qwpb::ReqViewPicture& request) {
                 qwpb::ResViewPicture response;
                 Rooms::Member* other = rooms.Find(request.accountid());
                 // An account that isn't found gives an empty answer, not an error.
                 if (other) response.set_picture(other->Note<Picture>());
                 return response;
             });
    // Assigns from the right: the request goes into the event, and from there into the player
    // info.
    rooms.Relay(QWorld::LookAt, qwpb::ET_LookAt, [](auto& member, auto& q, auto& e) {
        *member.player.mutable_lookat() = *e.mutable_lookat() = q;
    });
    rooms.Relay(QCommon::SetProfile, qwpb::ET_ChangeProfile, [](auto& member, auto& q, auto& e) {
        member.player.set_profilemessage(q.profilemessage());
        e.set_profilemessage(q.profilemessage());
    });
});

}  // namespace
