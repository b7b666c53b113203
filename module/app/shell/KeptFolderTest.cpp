/*
 * Checks that what was once stored on a phone can still be read. With KEPT set, Live acts as two
 * users and the stored folder is copied to kept/ under that name. Without it, each kept folder is
 * copied in turn into a restarted world, and ExpectAllIsThere looks for what Live leaves behind.
 * One set of expectations serves all folders, so an added one must hold for those recorded before
 * it too.
 */
#include <cstdlib>

#include "engine/base/Files.h"
#include "engine/base/OfUser.h"
#include "engine/base/Preferences.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.Common/settings/PreferenceUtils.h"
#include "module/app/camera/save/UnkeptFilms.h"
#include "module/app/master-data/RoomSetting.h"
#include "module/app/master-data/WorldSetting.h"
#include "module/app/media-editor/music/MyMusic.h"
#include "module/app/orders/Payment.h"
#include "module/app/orders/testing/Till.h"
#include "module/app/room-common/Extensions.h"

// Each folder in kept/ is what a version of its time left on a phone, and must be read for ever. Whoever changes a stored
// form adds one: KEPT=2027-01 ./test module.app.shell KeptFolder

namespace {

namespace fs = std::filesystem;
using End = Orders::End;
using VezeZurozu::Net::Utils;
using VezeZurozu::Net::World::RoomCreateSetting;
using VezeZurozu::Net::World::WorldSetting;

const fs::path all = "module/app/shell/kept";

class KeptFolder : public testing::Test {
protected:
    void SignIn(const std::string& user) {
        engine::EndUser();
        QuveloRuntimeSettings::Active().APIHost = "https://api.test";
        // The user id goes into the JSON as it is, so it must need no escaping. The account starts
        // with no items.
        QuveloAccountUser::Apply(R"({"hasItems":[],"user":{"isRegistered":true,"userId":")" + user +
                                 "\"}}");
    }
    /// Nothing when no answer has come.
    using Kind = Orders::Kind;
    std::optional<End> Buy(const std::string& id, Kind kind = Kind::Purchase) {
        std::optional<End> end;
        auto& room = world.Create("Room");
        engine::Dispatcher::Start(Pay(id, kind, end), room);
        world.Run(1);
        // The routine writes to end, a local of this call, so its room has to go before the
        // return: an answer that comes later must not find it.
        engine::DestroyNow(room);
        return end;
    }
    static engine::Routine Pay(std::string id, Kind kind, std::optional<End>& end) {
        Payment payment{.items = {{id, {{"itemCode", id}, {"qty", 1}}}}, .kind = kind};
        end = (co_await Payment::Make(std::move(payment))).end;
    }

    /// As the two of them use their phone.
    void Live() {
        SignIn("ann");
        QuveloRuntimeSettings::SetAuthToken("ann's token");
        PreferenceUtils::SettingsWatermark().SetValue(true);
        WorldSetting::SetInviteSetting(WorldSetting::InviteMode::NO);
        RoomCreateSetting::Save({.ObservationIndex = RoomCreateSetting::DISALLOW_OBSERVER});
        Utils::SetFavoriteData("FAVORITE_GESTURES_KEY", Gestures());
        NativePreference::SetFloat("WORLD_ENTER_START_TIME", 1.5F);
        KeepTrack("Rain", 12.5);
        EXPECT_TRUE(engine::Files::Write(UnkeptFilms::NewFile(), "film"));
        EXPECT_EQ(Buy("ride", Kind::Fetched), End::Come);
        // The candle is owned before it is ordered, so that owning one later doesn't show that the
        // order came.
        till.owned["candle"] = 1;
        QuveloAccountUser::UpdateMyItem("candle");
        // The first one never arrives; the answer to the second one is lost.
        till.LoseLine(0, false);
        EXPECT_EQ(Buy("candle"), std::nullopt);
        till.LoseLine(1000);
        EXPECT_EQ(Buy("bubbles"), std::nullopt);
        // The second user comes last, which decides whose tracks are there before anyone signs in.
        SignIn("bob");
        WorldSetting::SetInviteSetting(WorldSetting::InviteMode::FOLLOWING);
        KeepTrack("Sea", 20);
    }
    void ExpectAllIsThere() {
        // The candle's count is still 1, as before its order, while bubbles are there now: the
        // first order never arrived, the second did.
        till.owned = {{"ride", 1}, {"candle", 1}, {"bubbles", 1}};
        till.paid = 0;
        EXPECT_EQ(QuveloRuntimeSettings::AuthToken(), "ann's token");
        // Who was there last, before an account comes.
        EXPECT_EQ(Tracks(), "Sea 20");
        SignIn("ann");
        EXPECT_TRUE(PreferenceUtils::SettingsWatermark().Value());
        EXPECT_EQ(WorldSetting::InviteSetting(), WorldSetting::InviteMode::NO);
        EXPECT_TRUE(RoomCreateSetting::HasSaved());
        EXPECT_EQ(RoomCreateSetting::Get().ObservationIndex, RoomCreateSetting::DISALLOW_OBSERVER);
        EXPECT_EQ(Utils::GetFavoriteData("FAVORITE_GESTURES_KEY"), Gestures());
        EXPECT_EQ(NativePreference::GetFloat("WORLD_ENTER_START_TIME"), 1.5F);
        EXPECT_EQ(Tracks(), "Rain 12.5");
        EXPECT_TRUE(UnkeptFilms::Last());

        EXPECT_TRUE(Orders::IsOwed("ride"));
        EXPECT_EQ(Buy("ride", Kind::Fetched), End::Come);
        EXPECT_EQ(Buy("bubbles"), End::Come);
        EXPECT_EQ(till.paid, 0) << "both are paid";
        EXPECT_TRUE(Orders::MayBePaid("candle"));
        // This tap only leads to settling the doubt about the old order and gets no answer; the
        // next one pays, and paid goes from 0 to 1.
        EXPECT_EQ(Buy("candle"), std::nullopt);
        EXPECT_TRUE(till.Until([] { return !Orders::MayBePaid("candle"); }));
        EXPECT_EQ(till.paid, 0) << "that order never arrived, and the tap made no other one";
        EXPECT_EQ(Buy("candle"), End::Come);
        EXPECT_EQ(till.paid, 1);

        SignIn("bob");
        // What ann left must not show for bob: his watermark is off, and he has no film and no
        // owed order.
        EXPECT_FALSE(PreferenceUtils::SettingsWatermark().Value());
        EXPECT_EQ(WorldSetting::InviteSetting(), WorldSetting::InviteMode::FOLLOWING);
        EXPECT_FALSE(UnkeptFilms::Last());
        EXPECT_FALSE(Orders::IsOwed("ride"));
        EXPECT_EQ(Tracks(), "Sea 20");
    }

    engine::TestWorld world;
    // Built on world, so it is declared after it: members are made in this order and destroyed in
    // reverse.
    Till till{world};

private:
    /// Long enough for a file of its own.
    static std::vector<std::string> Gestures() {
        std::vector<std::string> gestures;
        // The names have 13 to 15 characters each, 4390 in all.
        for (int i = 0; i < 300; ++i) gestures.push_back("ANI_GESTURE_" + std::to_string(i));
        return gestures;
    }
    static void KeepTrack(const std::string& name, double seconds) {
        const auto cut = engine::Files::In(engine::Folder::Cache) / "cut.aac";
        // A failed assertion leaves only this function, not the test.
        ASSERT_TRUE(engine::Files::Write(cut, "sound"));
        EXPECT_TRUE(MyMusic::Keep(name, cut, seconds, engine::Image(2, 2)));
    }
    static std::string Tracks() {
        std::string tracks;
        // Nothing separates the tracks: two would read "Rain 12.5Sea 20", so finding just "Sea 20"
        // also shows that there is no other one.
        for (const auto& track : MyMusic::All())
            tracks += track->title + " " + engine::Text::Of(float(track->Duration));
        return tracks;
    }
};

TEST_F(KeptFolder, IsReadByThisVersion) {
    if (const char* name = std::getenv("KEPT")) {
        Live();
        // Settings must be written and pending work done before the folder is copied, or the
        // record could lack some of it.
        engine::Preferences::Save();
        world.Settle();
        fs::remove_all(all / name);
        fs::create_directories(all / name);
        fs::copy(engine::Files::In(engine::Folder::Persistent), all / name,
                 fs::copy_options::recursive);
        return;
    }
    int count = 0;
    for (const auto& kept : fs::directory_iterator(all)) {
        SCOPED_TRACE(kept.path());
        ++count;
        // The former one's settings are written at its end.
        world.Restart();
        const fs::path folder = engine::Files::In(engine::Folder::Persistent);
        fs::remove_all(folder);
        // Signing in and buying change the files, so the test works on a copy and the kept folder
        // stays as it was.
        fs::copy(kept.path(), folder, fs::copy_options::recursive);
        ExpectAllIsThere();
    }
    // With no folder at all the loop would check nothing and still pass.
    EXPECT_GT(count, 0) << "from the checkout's folder";
}

}  // namespace
