/*
 * Fills the parts that maps may contain with extreme numbers and checks that the world keeps
 * running and the player stays within reach. `Parts` gathers the types, `PartWith` writes a fresh
 * one as JSON with its numbers replaced, and `PlacePart` puts it into the scene as a map would.
 * The second test sends the numbers through the movement settings of an area instead, while the
 * player runs and jumps in it.
 */
#include "engine/base/Record.h"
#include "engine/base/Type.h"
#include "module/app/world/area/zone/MovementAreas.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/hub/MapParts.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/script/ActionBase.h"
#include "module/app/world/testing/MapTest.h"
#include "module/app/world/testing/PlayerShape.h"
#include "module/app/world/testing/ReadyMap.h"

namespace QuveloWorld {
namespace {

using engine::Json;

/// The same with another value wherever it has a number.
Json WithNumbers(const Json& json, double value) {
    if (json.IsNumber()) return value;
    if (json.IsList()) {
        Json list = Json::List();
        for (const Json& entry : json) list.Add(WithNumbers(entry, value));
        return list;
    }
    // Texts, booleans and the like stay as they are; only numbers are replaced, at whatever depth.
    if (!json.IsObject()) return json;
    Json object = Json::Object();
    for (const auto& [key, entry] : json.Members()) object.Set(key, WithNumbers(entry, value));
    return object;
}

/// A new one of that type as maps write it, with that number in all its fields.
Json PartWith(const engine::Type& type, double value) {
    auto made = std::unique_ptr<engine::Tracked>(type.MakeNew());
    // The cast to `void*` yields the start of the whole object, which is what fits the type's
    // info; the `Tracked` base may lie elsewhere in it.
    Json fields =
        engine::WriteFields(type.Info(), dynamic_cast<void*>(made.get()), engine::JsonStyle::Names);
    Json part = Json::Object();
    part.Set("type", std::string(type.Name()));
    for (const auto& [key, field] : fields.Members()) {
        // Fields that are written as empty are left out of the part's JSON.
        if (!field.Empty()) part.Set(key, WithNumbers(field, value));
    }
    return part;
}

class MapNumbersTest : public MapTest, public testing::WithParamInterface<double> {
protected:
    MapNumbersTest() {
        UseContainer<engine::Body, engine::Collider, PlainContainer, CharacterMovementController>();
        auto& eye = world.Create("Eye");
        eye.Add<engine::Camera>();
        eye.Add<ThirdPersonCamera>();
    }
    engine::SceneObject& ComeOnFoot() {
        PlayerInfo& me = Come("me");
        me.Get<engine::Body>()->frozen = engine::Body::Rotation;
        ShapeAsPlayer(*me.Get<engine::Collider>());
        return *me.object;
    }
    /// Round the user. Null for what can't even be read.
    engine::SceneObject* PlacePart(const engine::Type& type) {
        Json part = PartWith(type, GetParam());
        // An action is no component and can't stand on an object by itself, so it is wrapped in a
        // `DoAction`, in the list for a condition that holds.
        if (engine::IsA(type.Info(), typeid(ActionBase))) {
            part = Json::Object()
                       .Set("type", "QuveloWorld.DoAction")
                       .Set("ifTrue", Json::List().Add(std::move(part)));
        }
        // A trigger of radius 3 on the same object, so that parts which wait for somebody to be
        // inside have the user there.
        Json reach = Json::Object().Set("type", "Collider").Set("kind", "Sphere").Set("radius", 3);
        reach.Set("trigger", true);
        Json object = Json::Object().Set("name", std::string(type.ShortName()));
        object.Set("components", Json::List().Add(std::move(reach)).Add(std::move(part)));
        try {
            return &PlaceText(object.Write());
        } catch (const std::logic_error&) {
            return nullptr;
        }
    }
    static std::vector<const engine::Type*> Parts() {
        std::vector<const engine::Type*> parts;
        for (const engine::Type* type : engine::Type::All()) {
            // There is no thing yet, so null is passed and the type alone decides.
            bool isPart = engine::IsA(type->Info(), typeid(ActionBase)) ||
                          (engine::IsA(type->Info(), typeid(engine::Component)) &&
                           MayStandInMaps(type->Info(), nullptr));
            // Types that can't make an instance are dropped here, as `PartWith` needs one to write
            // its fields.
            auto made = std::unique_ptr<engine::Tracked>(isPart ? type->MakeNew() : nullptr);
            if (made) parts.push_back(type);
        }
        return parts;
    }
};

TEST_P(MapNumbersTest, StopNoFrameAndLoseNobody) {
    // Most parts want to be linked to others.
    world.Expect("was used that was never set");
    Begin();
    engine::SceneObject& user = ComeOnFoot();
    int placed = 0;
    for (const engine::Type* type : Parts()) {
        SCOPED_TRACE(type->Name());
        engine::SceneObject* part = PlacePart(*type);
        if (!part) continue;
        ++placed;
        // Half a second in five frames, then the part goes before the next one comes, so a failure
        // can be traced to the type named above.
        for (int i = 0; i < 5; ++i) world.Step(0.1);
        engine::DestroyNow(*part);
    }
    // Parts that can't be read are skipped silently; without this the test could pass with hardly
    // anything placed.
    EXPECT_GT(placed, 100);
    world.Run(5);
    engine::Vector3 at = user.Position();
    EXPECT_LT(std::max({std::abs(at.x), std::abs(at.y), std::abs(at.z)}), 20.0F);
}

/// Winds, jumps and paces are numbers as well.
TEST_P(MapNumbersTest, BringWhoeverRunsBackIntoTheMap) {
    scene.Add<ReadyMap>();
    auto& joystick = scene.Add<FakeMoveInput>();
    Begin();
    engine::SceneObject& user = ComeOnFoot();
    Json number = Json::Object().Set("useDefault", false).Set("value", GetParam());
    Json wind = Json::Object().Set("useDefault", false);
    // The wind has no sideways share, but blows with the tested number along y and z.
    wind.Set("value", Json::List().Add(0.0).Add(GetParam()).Add(GetParam()));
    Json setting = Json::Object().Set("type", "QuveloWorld.CharacterMovementParamOverrideSetting");
    for (const char* field : {"jumpForce", "acceleration", "dragInFall", "minimumMoveSpeed",
                              "durationRequiredToFall", "delayAfterLanding"}) {
        setting.Set(field, number);
    }
    setting.Set("environmentForce", wind);
    Json area = Json::Object().Set("type", "QuveloWorld.CharacterMovementParamOverrideArea");
    Json reach = Json::Object().Set("type", "Collider").Set("kind", "Sphere").Set("radius", 60);
    Json place = Json::Object().Set(
        "components",
        Json::List().Add(std::move(reach)).Add(std::move(area.Set("setting", setting))));
    auto& windy = PlaceText(place.Write());
    joystick.way = {0.3F, 0.9F};
    world.Run(0.3);
    user.Get<CharacterMovementController>()->TryJumpAction();
    float farthest = 0;
    // Ten seconds, measured after each tenth, so that a short trip far out is noticed even if the
    // user is back by the end.
    for (int i = 0; i < 100; ++i) {
        world.Run(0.1);
        farthest = std::max(farthest, glm::length(user.Position()));
    }
    EXPECT_LT(farthest, 250);
    joystick.way = {};
    // The area goes first; then there are six seconds to come down and stand on the ground at
    // height 0 under the usual movement.
    engine::DestroyNow(windy);
    world.Run(6);
    engine::Vector3 at = user.Position();
    EXPECT_LT(std::max(std::abs(at.x), std::abs(at.z)), 21);
    EXPECT_NEAR(at.y, 0, 0.1F);
}

// Both tests run once with each value. 1e38 still fits into a float, but its square doesn't and
// becomes infinite, which is how lengths and distances may break.
INSTANTIATE_TEST_SUITE_P(Values, MapNumbersTest, testing::Values(0, -1, 1e9, 1e38));

}  // namespace
}  // namespace QuveloWorld
