/*
 * Tries the avatar container in a small test world: wishes that overlap or are dropped, an avatar
 * built from a description, the change from one avatar to the next, and the lending of the user's
 * own. `SlowContainer` holds each avatar back until the test calls `arrive`, so that the order of
 * events is set by hand; `TestContainer` keeps the container's own loading. Answers and the part
 * beside the container write into the one list `told`, so its lines also show who heard first.
 */
#include "module/app/room-common/AvatarContainer.h"

#include <gtest/gtest.h>

#include "engine/assets/Resources.h"
#include "engine/base/Record.h"
#include "engine/base/Slow.h"
#include "engine/graphics/SkinnedModel.h"
#include "engine/testing/TestWorld.h"

using namespace VezeZurozu::Net;
using engine::SceneObject;
using Quvelo::QuveloContext;
using STATE = AvatarContainer::STATE;
using Lines = std::vector<std::string>;

namespace {

class TestContainer : public AvatarContainer {
protected:
    // Layer 3 differs from the 0 that the user's own avatar has before it is lent, so the tests
    // can tell both that the layer is set and that it is put back.
    Kind GetKind() const override { return {.models = {"", "far", "farther"}, .layer = 3}; }
};

/// The test brings the avatar.
class SlowContainer : public TestContainer {
public:
    // Each `Load` overwrites it, so a call finishes the newest load. Where a test calls it twice
    // in a row, the second call serves a load that the first one set off.
    std::function<void()> arrive;

protected:
    void Load(DETAIL detail, Complete complete) override {
        // The level becomes part of the name, so a line in `told` shows which wish built the
        // avatar: `LOW` gives "avatar 2".
        arrive = [this, detail, complete] {
            OnLoaded(&SceneObject::Create("avatar " + std::to_string(int(detail))), complete);
        };
    }
};

// Both methods read the avatar's name from the container, so the container must still hold the
// avatar when it says that it goes. `told` has to be set before the first avatar is bound.
class Part : public engine::Component, public AvatarPart {
public:
    Lines* told = nullptr;
    void OnAvatarBound(AvatarContainer& container) override {
        told->push_back("bound " + container.quvelo()->name);
    }
    void OnAvatarUnbound(AvatarContainer& container) override {
        told->push_back("unbound " + container.quvelo()->name);
    }
};

class AvatarContainerTest : public testing::Test {
protected:
    template <typename T>
    T& Container() {
        auto& container = player.Add<T>();
        player.Add<Part>([this](Part& part) { part.told = &told; });
        return container;
    }
    // The callback keeps the wish's name and adds what came: "first: avatar 0", or "first: none"
    // for null.
    AvatarContainer::Complete Answer(const std::string& name) {
        return [this, name](SceneObject* model) {
            told.push_back(name + ": " + (model ? model->name : "none"));
        };
    }
    // Empties the list as well, so each check sees only what was told since the one before.
    Lines Told() { return std::exchange(told, {}); }

    engine::TestWorld world;
    SceneObject& player = world.Create("ann");
    Lines told;
};

TEST_F(AvatarContainerTest, TheNewestWishIsCarriedOutAfterTheRunningOneAndAllAreAnswered) {
    auto& container = Container<SlowContainer>();
    // Three wishes before anything arrives: the first is running, the second waits, and the third
    // takes over the second's place but keeps its callback.
    container.Create(Answer("first"), DETAIL::HIGH);
    container.Create(Answer("second"), DETAIL::INTERMEDIATE);
    container.Create(Answer("third"), DETAIL::LOW);
    EXPECT_EQ(container.state(), STATE::LOADING);
    // The level is that of the newest wish, though the first one is still being built.
    EXPECT_EQ(container.detail(), DETAIL::LOW);
    container.arrive();
    EXPECT_EQ(Told(), (Lines{"bound avatar 0", "first: avatar 0"}));
    container.arrive();
    // The second wished for `INTERMEDIATE`, yet gets the third's avatar 2. Nothing is built for a
    // level that was overtaken.
    EXPECT_EQ(Told(),
              (Lines{"unbound avatar 0", "bound avatar 2", "second: avatar 2", "third: avatar 2"}));
    EXPECT_EQ(container.state(), STATE::LOADED);
    // Without an avatar there is nothing to load, so the answer comes within the call and no
    // `arrive` is needed.
    container.Create(Answer("fourth"), DETAIL::NONE);
    EXPECT_EQ(Told(), (Lines{"unbound avatar 2", "fourth: none"}));
    EXPECT_FALSE(container.quvelo());
}

TEST_F(AvatarContainerTest, AnAvatarThatComesAfterUnloadingIsNotTaken) {
    auto& container = Container<SlowContainer>();
    container.Create(Answer("first"), DETAIL::HIGH);
    container.Unload();
    // The one who waits is answered at once, though the load itself still runs.
    EXPECT_EQ(Told(), (Lines{"first: none"}));
    container.Create(Answer("second"), DETAIL::LOW);
    // This is the avatar of the dropped wish. It is bound to nobody, and the container goes on
    // loading for the second one.
    container.arrive();
    EXPECT_EQ(container.state(), STATE::LOADING);
    container.arrive();
    EXPECT_EQ(Told(), (Lines{"bound avatar 2", "second: avatar 2"}));
    // One step later the avatar that nobody took is gone from the scene.
    world.Step();
    EXPECT_FALSE(engine::Scenes::Find("avatar 0"));
}

TEST_F(AvatarContainerTest, AnAvatarIsBuiltFromItsDescriptionAndGoesBackToItsPool) {
    auto& container = Container<TestContainer>();
    auto description = Quvelo::QuveloMetadata::CreateDefault();
    description.Set(QuveloPropertyFlag::Hair, "@HAR_02");
    container.Inject(description);
    container.Create(Answer("built"), DETAIL::HIGH);
    // Two lines are due: the part's "bound" and the answer.
    ASSERT_TRUE(world.RunUntil([this] { return told.size() == 2; }, 10));
    ASSERT_TRUE(container.context());
    // A `Ref` notices when its object is destroyed, so the check after `Delete` proves that the
    // avatar was kept.
    engine::Ref<SceneObject> avatar = container.quvelo();
    EXPECT_EQ(avatar->Parent(), &player);
    EXPECT_EQ(avatar->Layer(), 3);
    EXPECT_TRUE(container.context()->GetWearable(QuveloPropertyFlag::Hair));
    EXPECT_NEAR(container.HoverPoint().y, 1.06, 0.03);
    EXPECT_TRUE(container.GetBoneTransform(engine::HumanBone::LeftHand));

    container.Delete();
    EXPECT_TRUE(avatar);
    // One that is still being made when its player leaves isn't lost either.
    SceneObject& next = world.Create("bob");
    // This one has no part beside it, so its answer is all that it adds to `told`.
    auto& second = next.Add<TestContainer>();
    second.Inject(description);
    second.Create(Answer("late"), DETAIL::HIGH);
    second.Delete();
    world.Run(2);
    EXPECT_EQ(told.back(), "late: none");
    EXPECT_FALSE(avatar->Active());
}

TEST_F(AvatarContainerTest, WhoIsSeenIsSeenUntilTheNextAvatarIsDressed) {
    auto& container = Container<TestContainer>();
    // Away from the origin, so that an avatar counts as seen only if it was really brought to the
    // player.
    player.SetPosition({3, 0, 4});
    auto description = Quvelo::QuveloMetadata::CreateDefault();
    auto wear = [&](const std::string& hair) {
        description.Set(QuveloPropertyFlag::Hair, hair);
        container.Inject(description);
        container.Create([](SceneObject*) {}, DETAIL::HIGH);
    };
    // Joins the hair of all visible avatars at the player's place. Two at once would give both
    // names in one string, none gives "".
    auto seen = [&] {
        std::string all;
        for (auto* avatar : engine::Scenes::All<QuveloContext>()) {
            const bool isHere = avatar->Object().Position() == player.Position();
            if (isHere && avatar->Renderer() && avatar->Renderer()->Enabled())
                all += avatar->Metadata.Get(QuveloPropertyFlag::Hair);
        }
        return all;
    };
    wear("@HAR_02");
    ASSERT_TRUE(world.RunUntil([&] { return seen() == "@HAR_02"; }, 10));

    engine::Slow::Set(engine::Slow::Kind::Content, 0.5);
    wear("@HAR_07");
    Lines pictures{seen()};
    // Notes a picture only when it changes. A gap between the avatars would add "" and an overlap
    // a joined string, so exactly two entries prove a clean change.
    world.RunUntil(
        [&] {
            if (pictures.back() != seen()) pictures.push_back(seen());
            return pictures.back() == "@HAR_07";
        },
        60);
    EXPECT_EQ(pictures, (Lines{"@HAR_02", "@HAR_07"}));

    // Who leaves meanwhile takes both along.
    wear("@HAR_02");
    // 0.4 is less than the 0.5 set for content above, so the next avatar is still dressing when
    // the player leaves.
    world.Run(0.4);
    container.Delete();
    world.Run(2);
    EXPECT_EQ(seen(), "");
    // `seen` looks only at the player's place; this also finds an avatar left active elsewhere.
    for (auto* avatar : engine::Scenes::All<QuveloContext>())
        EXPECT_FALSE(avatar->Object().Active());
}

TEST_F(AvatarContainerTest, TheUsersOwnIsPutBackAsItWas) {
    SceneObject& application = world.Create("Application");
    auto& own = QuveloContext::Create(&application);
    // Hidden, moved and with a graph of its own: each differs from what lending sets, so the
    // checks at the end can tell that it was put back.
    own.SetVisible(false);
    own.Object().SetLocalPosition({1, 2, 3});
    ASSERT_TRUE(world.RunUntil([&own] { return !own.IsContentLoading(); }));
    auto graph = engine::Resources::Load<engine::MotionGraph>("QuveloAnimatorControllerBase");
    own.Animator()->graph = graph;

    auto& container = Container<TestContainer>();
    container.BindQuvelo(own);
    EXPECT_EQ(container.state(), STATE::BINDED);
    EXPECT_EQ(own.Object().Parent(), &player);
    EXPECT_EQ(own.Object().Position(), player.Position());
    EXPECT_TRUE(own.IsVisible());
    // Another place takes it over.
    auto& other = world.Create("other").Add<TestContainer>();
    // The first container still has the avatar. It must let go before the second notes what to put
    // back, else the avatar would return to the first player and not to the application.
    other.BindQuvelo(own);
    EXPECT_EQ(container.state(), STATE::NONE);
    // Changed while it is lent; the return has to bring the speed back to 1.
    own.Animator()->speed = 2;

    other.Delete();
    EXPECT_EQ(own.Object().Parent(), &application);
    EXPECT_EQ(own.Object().LocalPosition(), engine::Vector3(1, 2, 3));
    EXPECT_EQ(own.Object().Layer(), 0);
    EXPECT_EQ(own.Animator()->graph, graph);
    EXPECT_EQ(own.Animator()->speed, 1);
    EXPECT_FALSE(own.IsVisible());
}

}  // namespace

ENGINE_TYPE(TestContainer, "TestContainer")
ENGINE_TYPE(SlowContainer, "SlowContainer")
ENGINE_TYPE(Part, "Part")
