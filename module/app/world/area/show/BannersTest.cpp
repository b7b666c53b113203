/*
 * Runs banner components against a fake service. `Publish` stores a banner list as the answer to
 * the contents request and waits until `WorldContents` has loaded it; only then does a test add a
 * component, which finds its banner by key. One test follows pictures on a material, the other a
 * video from its download to its playing. Both move the world on with `Until`, since the results
 * come some time after the call.
 */
#include "module/app/world/area/show/Banners.h"

#include "engine/assets/Resources.h"
#include "engine/base/Files.h"
#include "module/QUVELO.API/RecordingService.h"
#include "module/QUVELO.Assets/QuveloFile.h"
#include "module/app/master-data/WorldContents.h"

namespace QuveloWorld {
namespace {

using VezeZurozu::Net::WorldContents;

class BannersTest : public RecordingService {
protected:
    // Sleeps 200 microseconds of real time before each check, so that work on other threads gets
    // on between the world's steps.
    bool Until(const std::function<bool()>& test, double seconds = 1000) {
        return world.RunUntil(
            [&test] {
                std::this_thread::sleep_for(std::chrono::microseconds(200));
                return test();
            },
            seconds);
    }
    // The key under which `answers` holds a reply. The order of the parameters counts, as the
    // whole string is the key; `Publish` adds one more at its end.
    std::string Target(const std::string& path) const {
        return path + "?platform=" + QuveloService::Platform() +
               "&version=" + QuveloService::Version() + "&language=English";
    }
    void Publish(const std::string& banners) {
        answers[Target("/service/world/contents") + "&link=true"] = {
            .status = 200, .body = R"({"background": [], "banner": [)" + banners + "]}"};
        auto loading = engine::Dispatcher::Start(WorldContents::Load());
        ASSERT_TRUE(Until([&] { return loading.Done(); }));
    }
    engine::Model& AddScreen() {
        return world.Create("Screen").Add<engine::Model>([](engine::Model& model) {
            model.materials = {engine::Make<engine::Material>("Unlit")};
        });
    }
    static std::string Shown(engine::Model& model) {
        auto picture = model.Common().Texture();
        return picture ? picture->name : "";
    }
};

TEST_F(BannersTest, PicturesFollowEachOtherAndTheMapsOwnComesBack) {
    Publish(
        R"({"displayName": "posters", "mediaType": true, "value": 5, "media": ["icons/star", "", "icons/fish"]},
               {"displayName": "film", "media": ["film"]})");
    engine::Model& screen = AddScreen();
    // One pixel wide, so that a width above 1 proves that a picture of the banner has taken its
    // place.
    auto own = engine::Make<engine::Texture>(1, 1);
    screen.Own().SetTexture("_MainTex", own);
    auto& banner = screen.Object().Add<WorldImageBannerObject>([&](auto& added) {
        added.bannerKey = "posters";
        added.target = screen;
    });
    auto isSized = [&] { return screen.Common().Texture()->Width() > 1; };
    ASSERT_TRUE(Until(isSized));
    auto first = screen.Common().Texture();
    // Textures are compared as objects, not by name: another one must come, then the very first
    // again, which closes the round despite the empty entry between the two names.
    ASSERT_TRUE(Until([&] { return screen.Common().Texture() != first; }, 20));
    ASSERT_TRUE(Until([&] { return screen.Common().Texture() == first; }, 20));
    DestroyNow(banner);
    EXPECT_EQ(screen.Common().Texture(), own);
}

TEST_F(BannersTest, AVideoIsKeptOnlyWhenItCanBePlayedAndFailuresLeavePauses) {
    // The answers below show what becomes of a `#`: "log#in" is asked for as `login` and "#film"
    // as `film`.
    Publish(R"({"displayName": "film", "media": ["../#evil", "a/b", "log#in", "#film"]})");
    std::string film = *engine::Files::ReadText(engine::Resources::File("maps/Film.mp4"));
    // Status 200 alone isn't enough. This body is no video, so nothing may be left in the cache
    // under its name.
    answers[Target("/cdn/assets/login")] = {.status = 200, .body = "<html>please sign in</html>"};
    QuveloService::hosts().CDN = server.Address() + "/cdn";
    auto& object = world.Create("Screen");
    object.Add<engine::Model>(
        [](engine::Model& model) { model.materials = {engine::Make<engine::Material>("Unlit")}; });
    auto& player = object.Add<engine::VideoPlayer>();
    object.Add<WorldVideoBannerObject>([&](auto& added) {
        added.bannerKey = "film";
        added.target = player;
    });
    auto has = [](const char* file) {
        return QuveloFile::Exist(QuveloFile::Type::Cache, "qw_banner", file);
    };
    // Both fail; then nobody asks for a while.
    ASSERT_TRUE(Until([&] { return requests.size() >= 3; }));
    // Three so far: the contents, `login` and `film`.
    size_t asked = requests.size();
    world.Run(5);
    EXPECT_EQ(requests.size(), asked);
    EXPECT_FALSE(has("login.mp4"));
    EXPECT_FALSE(object.Get<engine::Model>()->Enabled()) << "a white screen";
    // Nothing is started anew here. The component has to ask again by itself after its pause.
    answers[Target("/cdn/assets/film")] = {.status = 200, .body = film};
    ASSERT_TRUE(Until([&] { return player.Playing(); }));
    EXPECT_TRUE(has("film.mp4"));
    EXPECT_TRUE(object.Get<engine::Model>()->Common().Texture());
    EXPECT_TRUE(object.Get<engine::Model>()->Enabled());
    // Hiding the object stops the film, and showing it again must set it going without another
    // call.
    for (bool isShown : {false, true}) {
        object.SetActive(isShown);
        EXPECT_EQ(player.Playing(), isShown);
    }
}

}  // namespace
}  // namespace QuveloWorld
