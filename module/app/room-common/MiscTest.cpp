/*
 * Checks the shared helpers against a test world with a simulated clock and prepared HTTP answers.
 * The account test counts callbacks and requests, the table tests walk through chosen cases, and
 * the effect tests let time pass in measured steps around the moment an effect should end. The
 * last test loads real effect templates and checks their lengths against what
 * `GetParticleDuration` reports.
 */
#include "module/app/room-common/Misc.h"

#include "engine/animation/ClipPlayer.h"
#include "engine/assets/Resources.h"
#include "engine/graphics/Particles.h"
#include "engine/scene/Template.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.Common/content/ContentTest.h"
#include "module/QUVELO.Common/content/ObjectPool.h"

namespace {

using namespace VezeZurozu::Net;
using Settings = QuveloRuntimeSettings;

// Two rounds: the first asks while nothing is known, the second when the account is already
// cached.
TEST(Misc, TheOfficialAccountIsLookedUpOnceForAll) {
    engine::TestWorld world;
    Settings::Active().APIHost = "https://api.test";
    world.http.Answer("https://api.test",
                      R"({"isSuccess":true,"users":[{"userId":"o","name":"Official"}]})");
    std::vector<std::string> told;
    auto ask = [&told] {
        Misc::GetOfficialAccount([&told](const Misc::Account& account) {
            told.push_back(account ? account->name : "nobody");
        });
    };
    // All three ask before the world runs, so the second and third find the lookup under way and
    // wait for it: three callbacks, one request.
    for (int i = 0; i < 3; ++i) ask();
    world.Run(0.1);
    EXPECT_EQ(told, std::vector<std::string>(3, "Official"));
    EXPECT_EQ(world.http.Requests().size(), 1U);
    // Known, and looked up again: nobody waits for that.
    for (int i = 0; i < 2; ++i) ask();
    // Both were told from the cache without any time passing, 3 + 2 = 5. The lookup they set off
    // tells each of them again, which makes 7.
    EXPECT_EQ(told.size(), 5U);
    world.Run(0.1);
    EXPECT_EQ(told.size(), 7U);
}

// Each row lets one more rule decide: the mode beats the region, the region beats the language,
// then a listed language, and last one that isn't in the table. The link code follows the language
// alone, so it stays "kr" in the first two rows.
TEST(Misc, TheSupportCodeFollowsModeRegionAndLanguage) {
    engine::TestWorld world;
    Settings& settings = Settings::Active();
    struct Case {
        Settings::RuntimeServiceMode mode;
        Settings::ServiceRegion region;
        const char* language;
        const char* support;
        const char* code;
    };
    using enum Settings::RuntimeServiceMode;
    using enum Settings::ServiceRegion;
    for (const Case& each : {Case{INHOUSE, China, "Korean", "5c3ef2a8f7ae1c87f0bbf224", "kr"},
                             Case{REAL, China, "Korean", "5daf9922a3fc6506eb207234", "kr"},
                             Case{REAL, Global, "Korean", "5d75af3c3f02311115c77f6b", "kr"},
                             Case{REAL, Global, "Vietnamese", "5daf100074231e4aaca42198", "en"}}) {
        settings.runtimeMode = each.mode;
        settings.region = each.region;
        QuveloService::SetLanguage(each.language);
        EXPECT_EQ(Misc::GetOfficialAccountSupportCode(), each.support);
        EXPECT_EQ(Misc::LanguageCode(), each.code);
    }
}

TEST(Misc, AnUnknownKindOfReportHasANameToo) {
    // 4 is the first value past the table and -1 lies below it; both must get the fallback instead
    // of reading outside the array.
    constexpr std::pair<int, const char*> cases[] = {{0, "일반대화"}, {1, "1:1대화"},
                                                     {2, "맵신고"},   {3, "방공지"},
                                                     {4, "미지정"},   {-1, "미지정"}};
    for (auto [type, name] : cases)
        EXPECT_EQ(Misc::GetReportTypeString(qwpb::ReportType(type)), name);
}

TEST(Misc, AnEffectMayHaveAnEmptyPlaceForAClip) {
    engine::TestWorld world;
    auto& effect = world.Create("effect");
    // Resizing leaves one null clip, which has to be skipped, so that the particles' 2 seconds
    // decide.
    effect.Add<engine::ClipPlayer>().clips.resize(1);
    effect.Add<engine::Particles>().duration = 2;
    EXPECT_EQ(Misc::GetParticleDuration(&effect), 2);
}

// Gives the content fixture a suite name of its own.
class EffectTest : public ContentTest {};

TEST_F(EffectTest, AnEffectGoesBackWhenItIsOver) {
    engine::BundleWriter sparks;
    sparks.Add("sparks.template",
               Text(R"({"name": "Sparks", "components": [{"type": "Particles", "duration": 2}]})"));
    Add("effects", sparks, "sparks.template", "sparks", "");
    Begin();
    engine::SceneObject* made = nullptr;
    // Fetched and returned once beforehand, so that loading the bundle doesn't count in the times
    // measured below.
    ObjectPool::Get("sparks", [&made](engine::SceneObject* object) { made = object; });
    ASSERT_TRUE(world.RunUntil([&made] { return made; }));
    ObjectPool::Return(made);
    auto& parent = world.Create("Parent");
    std::vector<std::string> told;
    // Shown after the delay of 0.5 seconds and over 2 seconds later, at about 2.5. The check after
    // 2 seconds therefore finds it under its parent, and the one after 3 finds it gone.
    engine::Dispatcher::Start(Misc::PlayEffect(
        "sparks", &parent, 0.5F, true,
        [&](engine::SceneObject& effect) { told.push_back("shown " + effect.name); },
        [&] { told.push_back("over"); }));
    world.Run(2);
    EXPECT_EQ(told, std::vector<std::string>{"shown sparks"});
    EXPECT_EQ(parent.ChildCount(), 1U);
    world.Run(1);
    EXPECT_EQ(told.back(), "over");
    EXPECT_EQ(parent.ChildCount(), 0U);
    // It went back to the pool, where the key is still known.
    EXPECT_TRUE(ObjectPool::Exist("sparks"));
}

TEST(Effects, AreThereAndEndBeforeTheyAreTakenAway) {
    engine::TestWorld world;
    for (const char* key : {"FX_Spawn_In", "FX_Spawn_Out", "FX_Spawn_Ride_In", "FX_Spawn_Ride_Out",
                            "FX_Jump_Landing", "FX_SelfieFlash", "FX_Hit", "FX_GC_Hit_C",
                            "Item/FX_SuperJump", "Jump/FX_JumpGame_Landing"}) {
        auto effect = engine::Resources::Load<engine::Template>(key);
        ASSERT_TRUE(effect) << key;
        auto& shown = engine::Instantiate(*effect);
        auto parts = shown.GetAllBelow<engine::Particles>();
        // A moment for the particles to start, since the first check wants at least one part
        // alive.
        world.Run(0.1);
        EXPECT_TRUE(std::ranges::any_of(parts, &engine::Particles::Alive)) << key;
        // Uses the same minimum of a second as `PlayEffect`. With the 0.1 already run, a 2-second
        // effect is checked at 2.05, just after it would be taken away; any part still alive then
        // would be cut off in view.
        world.Run(std::max(1.0F, Misc::GetParticleDuration(&shown)) - 0.05);
        EXPECT_TRUE(std::ranges::none_of(parts, &engine::Particles::Alive)) << key;
        engine::Destroy(shown);
    }
}

}  // namespace
