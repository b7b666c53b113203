/*
 * Carries the stored user settings to the camera and the server. Each change of a setting runs
 * both ways out, and `sentInvite_` keeps the invite choice from being sent again when something
 * else was changed. Room info empties that memory, so the choice is sent anew.
 */
#include "module/app/world/hud/Settings.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/app/master-data/WorldSetting.h"
#include "module/app/room-common/AskSurely.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/capture/PictureMode.h"
#include "module/app/world/hud/WorldSettingPopup.h"
#include "module/app/world/screen/WorldButtonBind.h"

ENGINE_COMPONENT(QuveloWorld::Settings, "QuveloWorld.Settings")

namespace QuveloWorld {

using World::WorldSetting;

void Settings::Init() {
    WorldButtonBind::Pressed("Settings").Add(*this, WorldSettingPopup::Toggle);
    WorldSetting::Changed().Add(*this, [this] {
        ApplySettingView();
        SendInviteSetting();
    });
    auto* room = Channel<World::RoomInfoEvent>();
    if (!room) return;
    room->handler.Add(*this, [this](const qwcommonpb::RoomInfo*) {
        sentInvite_.reset();
        SendInviteSetting();
    });
}

void Settings::OnPlayer(PlayerInfo& player) {
    if (player.IsLocal()) ApplySettingView();
}

void Settings::ApplySettingView() const {
    // It comes back by itself after a look at the user's face.
    auto* pictures = Find<PictureMode>();
    // While the picture mode shows the user himself, the camera's mode is left alone.
    if (pictures && pictures->IsOn() && pictures->View() == PictureMode::VIEW::SELF) return;
    auto* camera = ThirdPersonCamera::instance();
    if (camera) camera->ChangeCameraMode(VIEW_MODE(WorldSetting::ViewModeSetting()));
}

void Settings::SendInviteSetting() {
    // An empty `sentInvite_` equals no setting, so the first call gets past this line.
    if (sentInvite_ == int32_t(WorldSetting::InviteSetting())) return;
    auto send = [this] {
        using Answer = VezeZurozu::Net::Sent<qwpb::ResSetOption>;
        auto* server = Static<World::RpcManager>::Instance();
        if (!server) return Answer();
        // Noted before the answer comes, so that another change meanwhile doesn't send the same
        // value twice. The callback given to `AskSurely` empties it, and a later call can send
        // again. Without a server nothing is noted.
        sentInvite_ = int32_t(WorldSetting::InviteSetting());
        qwpb::UserOption option;
        option.set_key("WorldPush");
        option.mutable_value()->set_selector(qwcommonpb::VS_I32);
        option.mutable_value()->set_i32value(*sentInvite_);
        return Answer(server->SetOption({option}));
    };
    VezeZurozu::Net::AskSurely(*this, send, nullptr,
                               [this](const auto&, const auto&) { sentInvite_.reset(); });
}

}  // namespace QuveloWorld
