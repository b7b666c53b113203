/*
 * Checks the sharing of a room link with a fake room, a scripted web service and a recorded phone
 * shell. The settings allow two retries 1.5 seconds apart, and the tests move the clock past these
 * to count the requests. What reached the user is read from the shell's calls, the toast and the
 * clipboard.
 */
#include "module/app/world/hub/RoomLink.h"

#include "engine/assets/Resources.h"
#include "engine/device/Clipboard.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.Common/phone/NativeShare.h"
#include "module/app/world-network/connection/ServiceLayer.h"
#include "module/app/world/room/IWorldRoom.h"
#include "module/app/world/screen/WorldToast.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {
namespace {

// A room whose data the tests write directly. It always has data, and asking it to exit does
// nothing.
class SharedRoom : public WorldFeature, public IWorldRoom {
public:
    const qwcommonpb::RoomInfo* roomInfo() const override { return &room; }
    void ExitRoom(std::function<void()> /*next*/) override {}
    qwcommonpb::RoomInfo room;
};

class RoomLinkTest : public WorldTest {
protected:
    RoomLinkTest() {
        engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
        QuveloRuntimeSettings::Active().urlScheme = "app";
        // Reads the member at each call, so the text could still be changed before the settings
        // are fetched.
        ServiceLayer::Now().worldCatalogue = [this] { return *engine::Json::Parse(properties); };
        room.room.set_id("park");
        room.room.set_mapcode("map/Park");
        room.room.set_maptype(qwcommonpb::MapType_Enum_Official);
        // Comes last, so that the components start with the scheme, the settings and the room
        // already in place.
        Begin();
    }
    /// Each time something was handed to other applications.
    std::vector<std::string> Shared() {
        // The entries are all alike; it is their number that tells how often something was shared.
        std::vector<std::string> shared;
        for (const auto& entry : world.shell.Entries()) {
            if (entry.method == "startActivity") shared.push_back(entry.method);
        }
        return shared;
    }

    // Has no entry for the expiry of short links, which is why the first test expects no
    // "expiresAt" in the request.
    std::string properties =
        R"({"json": {"shareBaseURL": {"real": "https://share"}, "useShortLink": {"real": true},
        "shortLinkApi": {"real": "https://short/api"}, "shortLinkDomain": {"real": "s.link"},
        "shortLinkRetryCount": {"real": 2}, "shortLinkRetryInterval": {"real": 1.5}}})";
    SharedRoom& room = scene.Add<SharedRoom>();
    RoomLink& link = scene.Add<RoomLink>();
};

TEST_F(RoomLinkTest, AShortLinkIsTriedAgainAndThenGivenUp) {
    int asked = 0;
    world.http.Answer("https://short/api", [&](const engine::HttpRequest& request) {
        ++asked;
        auto body = *engine::Json::Parse(request.body);
        EXPECT_TRUE(std::string(body["originalURL"].Text()).starts_with("https://share/park/"));
        EXPECT_FALSE(body.Has("expiresAt"));
        // The status is fine but there is no short link in the body, so this has to count as a
        // failed attempt.
        return engine::HttpResponse{.status = 200, .body = R"({"error":"busy"})"};
    });
    link.ShareRoomLink();
    // Ignored, because the first call is still waiting. Otherwise two requests would be counted
    // after a second.
    link.ShareRoomLink();
    world.Run(1);
    EXPECT_EQ(asked, 1);
    // Now at 5 seconds. The retries came after about 1.5 and 3 seconds; a fourth request would
    // have come at about 4.5.
    world.Run(4);
    EXPECT_EQ(asked, 3);
    EXPECT_TRUE(WorldToast::IsActive());
    // The long link is not shared as a substitute.
    EXPECT_TRUE(Shared().empty());
}

TEST_F(RoomLinkTest, OnlyTheOwnerSharesASecretRoom) {
    world.http.Answer("https://short/api", R"({"shortURL":"https://s.link/1"})");
    room.room.set_type(qwcommonpb::Secret);
    room.room.set_owner("ann");
    link.ShareRoomLink();
    world.Run(0.5);
    EXPECT_TRUE(Shared().empty());
    // The room stays secret; with the user as its owner the same press now opens the share dialog.
    room.room.set_owner("me");
    link.ShareRoomLink();
    world.Run(0.5);
    EXPECT_EQ(Shared().size(), 1U);
    std::string copied;
    // Listens before the link is made, as the copying happens within the call.
    engine::Clipboard::Copied().Add(link, [&](const std::string& text) { copied = text; });
    link.GenerateInviteURL();
    EXPECT_EQ(copied, "app://worldload/invite?s=game.test:1&d=park&r=kr");
}

}  // namespace
}  // namespace QuveloWorld
