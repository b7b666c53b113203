#include "servers/room/Rooms.h"

namespace {

/// The shared picture.
struct Picture : std::string {};

/// While the call says so the member is busy with it.
template <typename Request, typename Response>
void Flag(Rooms& rooms, const ServiceCall<Request, Response>& call, qwpb::RoomPlayer_Busy busy,
          bool (Request::*isOn)() const) {
    rooms.On(call, [&rooms, busy, isOn](Rooms::Member& member, const Request& request) {
        rooms.SetBusy(member, (request.*isOn)() ? busy : qwpb::RoomPlayer_Busy_B_Idle);
        return Response();
    });
}

const ServerFeature status([](Rooms& rooms) {
    rooms.On(QWorld::PictureMode,
             [&rooms](Rooms::Member& member, const qwpb::ReqPictureMode& request) {
                 auto busy = qwpb::RoomPlayer_Busy_B_Idle;
                 if (request.mode() == qwpb::Normal) busy = qwpb::RoomPlayer_Busy_B_PictureNormal;
                 if (request.mode() == qwpb::Selfie) busy = qwpb::RoomPlayer_Busy_B_Selfie;
                 rooms.SetBusy(member, busy);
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
                 member.Note<Picture>().assign(request.share() ? request.picture() : "");
                 rooms.SetBusy(member, request.share() ? qwpb::RoomPlayer_Busy_B_SharePicture
                                                       : qwpb::RoomPlayer_Busy_B_Idle);
                 return qwpb::ResSharePicture();
             });
    rooms.On(QWorld::ViewPicture,
             [&rooms](const Rooms::Member&, const qwpb::ReqViewPicture& request) {
                 qwpb::ResViewPicture response;
                 Rooms::Member* other = rooms.Find(request.accountid());
                 if (other) response.set_picture(other->Note<Picture>());
                 return response;
             });
    rooms.Relay(QWorld::LookAt, qwpb::ET_LookAt, [](auto& member, auto& q, auto& e) {
        *member.player.mutable_lookat() = *e.mutable_lookat() = q;
    });
    rooms.Relay(QCommon::SetProfile, qwpb::ET_ChangeProfile, [](auto& member, auto& q, auto& e) {
        member.player.set_profilemessage(q.profilemessage());
        e.set_profilemessage(q.profilemessage());
    });
});

}  // namespace
