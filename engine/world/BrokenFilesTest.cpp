#include <gtest/gtest.h>

#include "engine/animation/ClipPlayer.h"
#include "engine/assets/AssetFormat.h"
#include "engine/audio/SoundSource.h"
#include "engine/base/Files.h"
#include "engine/base/Random.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/SkinnedModel.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Template.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

using Bytes = std::vector<uint8_t>;

struct NoSource : AssetSource {
    Shared<Asset> Find(std::string_view, const std::type_info&) override { return {}; }
};

Bytes Written(const char* ending, const Asset& asset) {
    return AssetFormat::Find(std::string("x") + ending)->write(asset);
}

Shared<Mesh> Flag() {
    Geometry geometry;
    geometry.positions = {{0, 0, 0}, {0, 1, 0}, {1, 1, 0}, {1, 0, 0}};
    geometry.normals = std::vector<Vector3>(4, {0, 0, -1});
    geometry.uv = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
    geometry.parts = {{0, 1, 2, 0, 2, 3}};
    geometry.weights = std::vector<BoneWeights>(4, {{0, 1, 0, 0}, {0.5F, 0.5F, 0, 0}});
    geometry.bindPoses = {Matrix4(1), Matrix4(1)};
    auto mesh = Make<Mesh>(std::move(geometry));
    mesh->AddShape({"wave", {1, 2}, {{0, 0, 1}, {0, 0, 2}}, {}, {}});
    return mesh;
}

Shared<Clip> Swing() {
    auto clip = Make<Clip>();
    clip->tracks = {{"", TrackKind::Position, "", {Curve{{{0, 0, 1, 1}, {1, 1, 1, 1}}}}},
                    {"", TrackKind::Shape, "wave", {Curve{{{0, 0, 0, 0}, {1, 100, 0, 0}}}}}};
    clip->events = {{0.5F, "OnStep", "left"}};
    return clip;
}

/// Uses what a broken file became, as features do.
void Use(const Shared<Asset>& asset, TestWorld& world) {
    SceneObject& object = world.Create("User");
    if (auto* mesh = dynamic_cast<Mesh*>(asset.Get())) {
        object.Add<SkinnedModel>([mesh](SkinnedModel& model) {
            model.mesh = Shared<Mesh>(mesh);
            model.materials = {Make<Material>("Unlit")};
            model.shapeWeights = {50};
        });
        object.Add<Collider>([mesh](Collider& collider) {
            collider.kind = Collider::Kind::Mesh;
            collider.mesh = Shared<Mesh>(mesh);
        });
        Mesh baked;
        object.Get<SkinnedModel>()->Bake(baked);
        Physics::Ray({{0.5F, 0.5F, -5}, {0, 0, 1}});
    } else if (auto* clip = dynamic_cast<Clip*>(asset.Get())) {
        object.Add<ClipPlayer>([clip](ClipPlayer& player) {
            player.clips = {Shared<Clip>(clip)};
            player.playsAtOnce = true;
        });
    } else if (auto* sound = dynamic_cast<SoundClip*>(asset.Get())) {
        object.Add<SoundSource>([sound](SoundSource& source) {
            source.clip = Shared<SoundClip>(sound);
            source.playsAtOnce = source.loops = true;
        });
    } else if (auto* content = dynamic_cast<Template*>(asset.Get())) {
        Instantiate(*content, &object);
    }
    world.Step();
    world.Step();
    Destroy(object);
    world.Step();
}

/// A few bytes changed at random, or the end missing. More rounds find more.
TEST(BrokenFiles, AreRefusedOrDoNoHarm) {
    TestWorld world;
    Image picture(9, 7);
    for (size_t i = 0; i < picture.pixels.size(); ++i) picture.pixels[i] = uint8_t(i * 37);
    std::vector<float> tone(800);
    for (size_t i = 0; i < tone.size(); ++i) tone[i] = std::sin(float(i) * 0.1F);
    std::string row = R"({"name": "Row", "rect": {"fill": [1, 2, 3, 4]}, "active": true,
        "components": [{"type": "Picture", "color": "#FFFFFF", "radius": 24}, {"type": "Particles"}],
        "children": [{"name": "Text", "components": [{"type": "Label", "text": "a", "size": 30}]}]})";
    const std::pair<const char*, Bytes> files[] = {
        {".png", EncodePng(picture)},
        {".jpg", EncodeJpeg(picture)},
        {".mesh", Written(".mesh", *Flag())},
        {".clip", Written(".clip", *Swing())},
        {".wav", Written(".wav", SoundClip(tone, 1, 8000))},
        {".template", Bytes(row.begin(), row.end())},
    };
    SeededRandom random(7);
    NoSource source;
    for (const auto& [ending, file] : files) {
        SCOPED_TRACE(ending);
        for (int round = 0; round < 300; ++round) {
            Bytes broken = file;
            for (int i = random.Range(0, 4); i >= 0; --i)
                broken[size_t(random.Range(0, int(broken.size())))] = uint8_t(random.Range(0, 256));
            if (random.Range(0, 4) == 0) broken.resize(size_t(random.Range(0, int(broken.size()))));
            auto read = AssetFormat::Find(std::string("x") + ending)->read(broken);
            auto made = AssetFormat::Make(read, source, "x");
            if (made) Use(*made, world);
        }
    }
}

}  // namespace
}  // namespace engine
