/*
 * Tests how messages are read, how pictures, booths and films are made from them, and how avatars
 * and cached assets are kept. The fixture holds a TestWorld whose shell and http give prepared
 * answers; Message builds a small request, Render steps the world until the answer is ready, and
 * Look compares the picture with a stored one. A held Rendering keeps its avatars lent, so some
 * tests drop it by assigning an engine::Error and then check what is left.
 */
#include "module/QUVELO.Renderer/QuveloRenderer.h"

#include <gtest/gtest.h>

#include "engine/assets/Resources.h"
#include "engine/graphics/Camera.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Scenes.h"
#include "engine/testing/Pictures.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.Renderer/QuveloBoothPlayer.h"
#include "module/QUVELO.Renderer/QuveloRendererCache.h"

namespace Quvelo {
namespace {

using Rendering = std::shared_ptr<QuveloRendering>;

TEST(QuveloRenderMessage, IsReadAsOthersWriteIt) {
    auto empty = QuveloRenderMessage::Parse("{}");
    ASSERT_TRUE(empty);
    EXPECT_EQ(empty->width, 512);
    // A message without an id gets one of 32 characters; the id "mine" further down is replaced as
    // well.
    EXPECT_EQ(empty->messageId.size(), 32U);
    // Three lists of bones, with one fault in each of the first two: a scale that is a number and
    // no vector is left out while its rotation stays, and the 5 becomes an empty list. It has to
    // stay in place, or the third list would move to the second avatar.
    auto message = QuveloRenderMessage::Parse(
        R"({"type":"raw","messageId":"mine","height":64,"renderData":"text","bones":
            [[{"name":"head","rotation":{"x":0,"y":30,"z":0},"scale":7}], 5,
             [{"relative":false,"scale":{"x":1,"y":2,"z":1}}]]})");
    ASSERT_TRUE(message) << message.Error().text;
    EXPECT_NE(message->messageId, "mine");
    EXPECT_EQ(message->height, 64);
    EXPECT_TRUE(message->renderData.IsText());
    ASSERT_EQ(message->bones.size(), 3U);
    EXPECT_EQ(message->bones[0][0].rotation, engine::Vector3(0, 30, 0));
    EXPECT_FALSE(message->bones[0][0].scale);
    EXPECT_TRUE(message->bones[0][0].relative);
    EXPECT_TRUE(message->bones[1].empty());
    EXPECT_EQ(message->bones[2][0].scale, engine::Vector3(1, 2, 1));
    EXPECT_FALSE(message->bones[2][0].relative);
    for (const char* broken : {"", "[", "7", "[]"})
        EXPECT_FALSE(QuveloRenderMessage::Parse(broken)) << broken;
    // One avatar is written here and MostAvatars more in the loop, so the crowd is one above the
    // limit.
    std::string crowd = R"({"characterMetadatas":[{})";
    for (size_t i = 0; i < QuveloRenderMessage::MostAvatars; ++i) crowd += ",{}";
    EXPECT_FALSE(QuveloRenderMessage::Parse(crowd + "]}"));
}

class QuveloRendererTest : public testing::Test {
protected:
    engine::Result<Rendering> Render(
        QuveloRenderMessage message,
        QuveloRenderer::FilmedBy filmedBy = QuveloRenderer::FilmedBy::ItsCamera) {
        auto answer = QuveloRenderer::Render(std::move(message), filmedBy);
        // Nothing goes on by itself in a test: the world has to be stepped, and Settle called each
        // time, for the answer to come. An answer that isn't ready in time fails the test here.
        EXPECT_TRUE(world.RunUntil(
            [&] {
                world.Settle();
                return answer.Ready();
            },
            30));
        return answer.Get();
    }
    static QuveloRenderMessage Message(std::string type, size_t avatars = 1) {
        QuveloRenderMessage message;
        message.type = std::move(type);
        message.width = message.height = 200;
        for (size_t i = 0; i < avatars; ++i)
            message.characterMetadatas.push_back(QuveloMetadata::CreateDefault());
        return message;
    }
    static void Look(const engine::Result<Rendering>& rendering, const std::string& name) {
        // ASSERT leaves only this function, not the test that called it; it has to stand before
        // the picture is taken from a rendering that may hold an error.
        ASSERT_TRUE(rendering) << rendering.Error().text;
        engine::ExpectPicture((*rendering)->Picture()->Read(),
                              "module/QUVELO.Renderer/pictures/" + name + ".png");
    }

    engine::TestWorld world;
};

TEST_F(QuveloRendererTest, AvatarsStandAsTheMessageSays) {
    auto two = Message("humanpose", 2);
    two.characterMetadatas[0].Set(QuveloPropertyFlag::ClothesDress, "@DRS_00");
    two.metadataOverrides.push_back({.Properties = {{.name = "Hair", .value = "@HAR_02"}}});
    // One pose for each avatar, though both are empty: another number of them is an error, as
    // WhatCantBeDrawnIsAnError shows.
    two.renderData = *engine::Json::Parse("[{},{}]");
    // The outer list goes by avatar, in the order of characterMetadatas: -0.3 and 0.3 set the two
    // apart, and the head turned by 25 belongs to the second alone.
    two.bones = {{{.position = engine::Vector3(-0.3F, 0, 0)}},
                 {{.position = engine::Vector3(0.3F, 0, 0)},
                  {.name = "head", .rotation = engine::Vector3(0, 0, 25)}}};
    Look(Render(std::move(two)), "Two");

    auto clip = Message("clip");
    // The pose names its clip as "@ANI_WAVE"; this answer tells which path stands behind that id.
    world.shell.Answer("findContentJson", R"({"id":"ANI_WAVE","path":"figures/wave"})");
    clip.renderData = *engine::Json::Parse(R"([{"path":"@ANI_WAVE","time":0.7}])");
    Look(Render(std::move(clip)), "Clip");
    Look(Render(Message("test")), "LargeHead");
    // What one picture did to an avatar is gone on the next.
    Look(Render(Message("raw")), "Rest");
}

TEST_F(QuveloRendererTest, AvatarsAreLentAndEndAfterAWhile) {
    auto first = Render(Message("raw", 2));
    ASSERT_TRUE(first);
    auto second = Render(Message("raw"));
    // Both renderings are still held, so their 2 + 1 avatars are out and none is free.
    EXPECT_EQ(QuveloRenderingLayer::Shared().FreeCount(), 0U);
    // Dropping both renderings ends their leases, which brings the three avatars back; the third
    // rendering then takes one of them and leaves 2.
    first = second = engine::Error{};
    EXPECT_EQ(QuveloRenderingLayer::Shared().FreeCount(), 3U);
    auto third = Render(Message("raw"));
    EXPECT_EQ(QuveloRenderingLayer::Shared().FreeCount(), 2U);
    // The log counts time and frames from the rendering's own start, so even the third one in this
    // world begins at 0.000 and frame 0.
    EXPECT_NE((*third)->ToString().find("\n0.000#0 - Start Prepre"), std::string::npos);
    third = engine::Error{};
    // Longer than the 10 that a Lease's destructor waits before it ends the layer; the next call
    // of Shared makes a new, empty one.
    world.Run(11);
    EXPECT_EQ(QuveloRenderingLayer::Shared().FreeCount(), 0U);
}

TEST_F(QuveloRendererTest, OneThatIsStillDressingIsntLentAgain) {
    auto answer = QuveloRenderer::Render(Message("raw"));
    // Cancelled before the world has made a step, so the avatar is still loading: GiveBack
    // destroys it and the free list stays empty.
    answer.Cancel();
    EXPECT_EQ(QuveloRenderingLayer::Shared().FreeCount(), 0U);
}

/// As a content tells it.
engine::Json Booth(const std::string& id, const std::string& more = "") {
    // The text in more is put behind the content object and so has to begin with a comma.
    // Booth("X", ",\"time\":1") gives {"content":{"path":"booths/X"},"time":1}.
    return *engine::Json::Parse(R"({"content":{"path":"booths/)" + id + "\"}" + more + "}");
}

TEST_F(QuveloRendererTest, AvatarsTakeThePlacesOfABooth) {
    auto friends = Message("photobooth", 2);
    friends.width = 320;
    friends.characterMetadatas[0].Set(QuveloPropertyFlag::ClothesDress, "@DRS_00");
    friends.characterMetadatas[1].Set(QuveloPropertyFlag::ClothesTop, "@TOP_01");
    for (auto& each : friends.characterMetadatas) each.Set(QuveloPropertyFlag::Hair, "@HAR_02");
    friends.renderData = Booth("PHOTOBOOTH_FRIENDS", R"(,"maxUserCount":3,"time":0.4)");
    Look(Render(std::move(friends)), "Friends");
    // For one alone all places are filled.
    auto alone = Message("photobooth");
    alone.renderData = Booth("PHOTOBOOTH_FRIENDS");
    alone.characterMetadatas[0].Set(QuveloPropertyFlag::Hair, "@HAR_05");
    Look(Render(std::move(alone)), "Alone");
}

TEST_F(QuveloRendererTest, ABoothGoesOnWithoutOneOfItsOwnPeople) {
    // The booth asks for this person by hash code and gets an object with nothing in it. The place
    // at index 2 must be filled all the same, although the message brings one avatar only.
    world.http.Answer("/user/gone", "{}");
    auto message = Message("photobooth");
    message.renderData = Booth("PHOTOBOOTH_FRIENDS", R"(,"defaultCharacterHashCodes":["gone"])");
    auto made = Render(std::move(message));
    ASSERT_TRUE(made) << made.Error().text;
    EXPECT_TRUE((*made)->Booth()->Avatar(2));
}

TEST_F(QuveloRendererTest, AVideoBoothPlaysOn) {
    auto message = Message("videobooth", 2);
    message.renderData = Booth("VIDEOBOOTH_TOGETHER");
    auto made = Render(std::move(message));
    ASSERT_TRUE(made) << made.Error().text;
    QuveloBooth& booth = *(*made)->Booth();
    // The message asks for 200 by 200, but the height of this picture isn't taken from it.
    EXPECT_EQ((*made)->Picture()->Height(), 355);
    // A wanted length is rounded up to whole rounds of the booth: 2.5 rounds become 3.
    EXPECT_EQ(booth.GetDuration(booth.Duration() * 2.5F), booth.Duration() * 3);
    auto hand = [&] { return booth.Avatar(0)->Bone("hand_R")->Position(); };
    engine::Vector3 before = hand();
    world.Run(0.3);
    EXPECT_GT(glm::distance(hand(), before), 0.02F);
    // ShowAt puts the booth at a moment and holds it there: the hand is back where it began and is
    // still there after another 0.3.
    booth.ShowAt(0);
    EXPECT_LT(glm::distance(hand(), before), 0.01F);
    world.Run(0.3);
    EXPECT_LT(glm::distance(hand(), before), 0.01F);
    // This Ref doesn't keep the avatar. It is still there after the step because the avatar was
    // lent and goes back to the layer, while the booth and its base end.
    engine::Ref<QuveloContext> avatar(*booth.Avatar(0));
    made = engine::Error{};
    world.Step();
    EXPECT_TRUE(avatar);
    EXPECT_FALSE(engine::Scenes::Find("BOOTH_BASE"));
}

TEST_F(QuveloRendererTest, FilmsGoOnWithStandInsAndPhotosDont) {
    QuveloService::hosts().Asset = "https://assets.test";
    // Content from this host fails as a broken connection, so the hair set below can't be loaded.
    world.http.Answer("https://assets.test",
                      {.failure = engine::HttpResponse::Failure::Connection, .error = "cut"});
    for (const char* type : {"videobooth", "photobooth"}) {
        auto message = Message(type);
        message.renderData = Booth("PHOTOBOOTH_01");
        message.characterMetadatas[0].Set(QuveloPropertyFlag::Hair, "@SOMEBODYS");
        auto answer = QuveloRenderer::Render(std::move(message));
        auto isReady = [&] {
            world.Settle();
            return answer.Ready();
        };
        // The film becomes ready without the hair, the photo is still waiting when the 15 are
        // over. The std::string makes this a comparison of text and not of pointers.
        EXPECT_EQ(world.RunUntil(isReady, 15), type == std::string("videobooth"));
    }
}

TEST_F(QuveloRendererTest, OthersFilmABoothWhereTheyPutIt) {
    auto message = Message("videobooth", 2);
    message.renderData = Booth("VIDEOBOOTH_TOGETHER");
    auto made = Render(std::move(message), QuveloRenderer::FilmedBy::Others);
    ASSERT_TRUE(made) << made.Error().text;
    // With FilmedBy::Others the booth is built without a picture, so the test has to place the
    // stage and bring its own camera.
    EXPECT_FALSE((*made)->Picture());
    auto& floor = world.Create("Floor");
    floor.SetPosition({3, 0, 5});
    (*made)->Stage()->SetParent(&floor, engine::Keep::Local);
    (*made)->Stage()->SetLocalPosition({});
    world.Run(0.1);
    // Starts in front of the booth, 0.3 beside the middle of the floor, and goes towards -z. A hit
    // inside the QuveloBooth proves that the colliders moved along with the stage.
    auto hit = engine::Physics::Ray({{3.3F, 0.5F, 9}, {0, 0, -1}});
    ASSERT_TRUE(hit);
    EXPECT_TRUE(hit->collider->Object().GetAbove<QuveloBooth>());
    auto& camera = world.Create("Eye").Add<engine::Camera>();
    camera.Object().SetPosition({3, 0.55F, 6.3F});
    camera.Object().SetRotation(engine::LookRotation({0, 0, -1}));
    camera.background = {0.9F, 0.93F, 0.98F, 1};
    camera.target = engine::Make<engine::RenderTarget>(200, 200);
    camera.DrawNow();
    engine::ExpectPicture(camera.target->Read(), "module/QUVELO.Renderer/pictures/Others.png");
    // Gone with whoever held it, wherever it stands.
    made = engine::Error{};
    // Objects may end only with the next step, so the floor's children are counted after it.
    world.Step();
    EXPECT_EQ(floor.ChildCount(), 0U);
}

TEST_F(QuveloRendererTest, ASceneShowsABoothInAPicture) {
    auto& shown = world.Create("Shown").Add<engine::Picture>();
    auto play = [&](engine::Shared<engine::Asset> content) {
        // Cleared first, or the picture of the play before would end the waiting at once and hide
        // that this one made none.
        shown.texture = nullptr;
        // The fields are set in the callback that is handed to Add, together with the component's
        // creation, and not afterwards.
        auto& player = world.Create("Player").Add<QuveloCustomBoothPlayer>([&](auto& added) {
            added.boothContent = std::move(content);
            added.users = {engine::Make<QuveloCustomMetadataProvider>()};
            added.size = 60;
            added.preview = shown;
        });
        world.RunUntil(
            [&] {
                world.Settle();
                return bool(shown.texture);
            },
            10);
        engine::Destroy(player.Object());
        world.Step();
    };
    play(engine::Resources::Load<engine::Template>("booths/PHOTOBOOTH_01"));
    ASSERT_TRUE(shown.texture);
    // The size of 60 comes out as a height of 80, so it isn't the height that it sets.
    EXPECT_EQ(shown.texture->Height(), 80);
    world.Expect("Invalid Content");
    // A texture is an asset but no booth template; the wait inside play then runs out and nothing
    // is shown.
    play(engine::Make<engine::Texture>(1, 1));
    EXPECT_FALSE(shown.texture);
}

TEST_F(QuveloRendererTest, WhatCantBeDrawnIsAnError) {
    auto small = Message("raw");
    small.width = 0;
    auto ids = Message("raw");
    ids.characterIds = {"7"};
    auto poses = Message("humanpose", 2);
    poses.renderData = *engine::Json::Parse("[{}]");
    auto strangers = Message("raw", 0);
    strangers.characterHashCodes = {"nobody"};
    world.http.Answer("/user/nobody", "{}");
    auto noPath = Message("photobooth");
    noPath.renderData = *engine::Json::Parse(R"({"content":{}})");
    auto noBooth = Message("photobooth");
    noBooth.renderData = *engine::Json::Parse(R"({"time":1})");
    // Each message has one fault, and the error text is compared word for word. "Raw" differs from
    // the known type by its capital alone, poses has two avatars for one pose, and noPath has a
    // content that lacks its path.
    const std::pair<QuveloRenderMessage, const char*> cases[] = {
        {Message("Raw"), "Invalid Render Message"},
        {small, "Invalid capture Size"},
        {ids, "avatars have no ids here"},
        {Message("clip"), "The poses is not array."},
        {poses, "The number of metadata and poses do not match."},
        {Message("raw", 0), "metadata is empty."},
        {Message("photobooth"), "The renderData is invalid."},
        {noBooth, "The renderData is invalid."},
        {noPath, "invalid photobooth content"},
        {strangers, "a user's avatar can't be had"},
        {Message("raw", 65), "too many avatars"},
    };
    for (const auto& [message, fault] : cases) EXPECT_EQ(Render(message).Error().text, fault);
}

TEST(QuveloRendererCache, KeepsWhatWasUsedLast) {
    QuveloRendererCache cache(2);
    auto set = [&](const char* name) {
        // The bytes are empty but there, since Set doesn't keep a result that tests as false.
        cache.Set(QuveloAssetPath(name), {.bytes = std::make_shared<std::vector<uint8_t>>()});
    };
    auto has = [&](const char* name) { return cache.Get(QuveloAssetPath(name)).has_value(); };
    set("@A");
    set("@B");
    // The lookup itself moves "@A" to the front, so "@B" is the one that goes when "@C" arrives.
    EXPECT_TRUE(has("@A"));
    set("@C");
    EXPECT_FALSE(has("@B"));
    EXPECT_TRUE(has("@A") && has("@C"));
    // Four lookups so far, of which "@B" missed: "@A" twice and "@C" once make 3.
    EXPECT_EQ(cache.lookups[QuveloAssetPathType::Content].hit, 3);
    // A lower capacity takes effect with the next Set: "#D" drives out both entries. At 0, "#E"
    // drives out "#D" and isn't stored itself.
    cache.capacity = 1;
    set("#D");
    EXPECT_EQ(cache.Size(), 1U);
    EXPECT_TRUE(has("#D"));
    cache.capacity = 0;
    set("#E");
    EXPECT_EQ(cache.Size(), 0U);
}

}  // namespace
}  // namespace Quvelo
