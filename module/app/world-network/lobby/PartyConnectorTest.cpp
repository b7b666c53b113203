#include "module/app/world-network/lobby/PartyConnector.h"

#include "engine/base/Preferences.h"
#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/app/world-network/connection/ServiceLayer.h"
#include "module/app/world-network/lobby/AppSetting.h"

using namespace VezeZurozu::Net;
using Party::Connector;

namespace {

TEST(PartyConnector, InvitationsAndRoomsOutliveTheScene) {
    engine::TestWorld world;
    EXPECT_FALSE(Connector::TakeInvitationData());
    Connector::SetInvitationData("host:1", "room");
    world.Restart();
    auto invitation = Connector::TakeInvitationData();
    ASSERT_TRUE(invitation);
    EXPECT_EQ(invitation->server + " " + invitation->division, "host:1 room");
    EXPECT_FALSE(Connector::TakeInvitationData());
    Connector::SetInvitationData("host:1", "room");
    Connector::SetInvitationData("host:1", "");
    EXPECT_FALSE(Connector::TakeInvitationData());

    EXPECT_FALSE(Connector::reservedRoomInfo());
    Connector::SetReservedRoomInfo(
        Party::GameRoomInfo{Party::ENTER_ROOM_TYPE::CREATE_SECRET_ROOM, "host:1", "room"});
    EXPECT_EQ(engine::Preferences::Text("QuveloParty.Connector.MAP_INFO"),
              R"({"type":2,"address":"host:1","division":"room"})");
    EXPECT_EQ(Connector::reservedRoomInfo()->type, Party::ENTER_ROOM_TYPE::CREATE_SECRET_ROOM);
    Connector::SetReservedRoomInfo(std::nullopt);
    EXPECT_FALSE(Connector::reservedRoomInfo());
}

TEST(PartyConnector, TheUsersRegionCountsBeforeTheServers) {
    engine::TestWorld world;
    auto connector = engine::Make<Connector>();
    EXPECT_FALSE(connector->isGlobal());
    connector->serverSetting = engine::Make<ServerSetting>();
    connector->serverSetting->IsGlobal = true;
    EXPECT_TRUE(connector->isGlobal());
    engine::Preferences::SetInt("QuveloParty.Connector.REGION", 0);
    EXPECT_FALSE(connector->isGlobal());
}

TEST(PartyConnector, GuestsAreAskedOnceToSignUp) {
    engine::TestWorld world;
    EXPECT_TRUE(Connector::NeedShowRegistrationPopup());
    EXPECT_FALSE(Connector::NeedShowRegistrationPopup());
    Connector::ReserveRegistration();
    ServiceLayer::Now().isLoggedIn = [] { return true; };
    EXPECT_FALSE(Connector::NeedShowRegistrationPopup());
}

TEST(AppSetting, PutsBackWhatWasSavedLast) {
    engine::TestWorld world;
    int rate = engine::Screen::FrameRate();
    AppSetting::ApplyCurrent();
    world.Step();
    EXPECT_EQ(engine::Screen::FrameRate(), rate);

    engine::Vector2 size = QuveloScreen::Size();
    engine::Rect area{1, 2, 30, 40};
    QuveloScreen::SetInternalSafeArea(area);
    AppSetting::SaveCurrent();
    engine::Screen::SetFrameRate(30);
    engine::Screen::SetSamples(1);
    engine::Device::Now().runInBackground = true;
    QuveloScreen::SetSize({100, 200});
    QuveloScreen::SetInternalSafeArea({});
    world.Step();
    AppSetting::ApplyCurrent();
    EXPECT_EQ(QuveloScreen::InternalSafeArea(), area);
    world.Step();
    EXPECT_EQ(engine::Screen::FrameRate(), rate);
    EXPECT_EQ(engine::Screen::Samples(), 4);
    EXPECT_FALSE(engine::Device::Now().runInBackground);
    EXPECT_EQ(QuveloScreen::Size(), size);
}

}  // namespace
