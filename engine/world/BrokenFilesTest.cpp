/*
 * Damages files of several asset formats at random and checks that reading and using them doesn't
 * bring the process down. Each damaged file goes through its format's reader and
 * AssetFormat::Make, and what still becomes an asset is put to work in a TestWorld by Use. The
 * short test makes its own small files and repeats the same damage on each run. The disabled one
 * takes a real file, damages it harder and goes on for a given time. Refusing a file and accepting
 * it both count as fine, so hardly anything is asserted.
 */
#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <iostream>
#include <random>

#include "engine/animation/ClipPlayer.h"
#include "engine/assets/Bundle.h"
#include "engine/audio/SoundSource.h"
#include "engine/base/Files.h"
#include "engine/base/Random.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/SkinnedModel.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Template.h"
#include "engine/testing/TestWorld.h"
#include "engine/video/VideoFile.h"

namespace engine {
namespace {

using Bytes = std::vector<uint8_t>;
using std::chrono_literals::operator""s;

// Answers each reference to another asset with an empty one, so an asset made here has to cope
// without its neighbours.
struct NoSource : AssetSource {
    Shared<Asset> Find(std::string_view, const std::type_info&) override { return {}; }
};

Bytes Written(const char* ending, const Asset& asset) {
    // The format is looked up by name, so "x" only gives the ending something to hang on. There
    // must be a writer for it, as the result isn't tested.
    return AssetFormat::Find(std::string("x") + ending)->write(asset);
}

// A square of two triangles with two bones and one shape, so that the file has each of these
// sections to be damaged.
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
    // The world is shared by all files, so whatever is made goes onto this one object, which is
    // destroyed below.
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
        // Aimed at the middle of the square that Flag makes, so that an intact mesh lies in its
        // way.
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
        // Placed under the object, so that it goes away together with it.
        Instantiate(*content, &object);
    }
    // Runs whole frames with the asset in use, so that it is also animated, played and laid out
    // and not merely loaded.
    world.Step();
    world.Step();
    Destroy(object);
    world.Step();
}

/// A few bytes changed at random, or the end missing.
Bytes Broken(Bytes file, SeededRandom& random) {
    // Range leaves out its upper end, so `i` starts at 0 to 3 and one to four bytes are written.
    // The file must not be empty.
    for (int i = random.Range(0, 4); i >= 0; --i)
        file[size_t(random.Range(0, int(file.size())))] = uint8_t(random.Range(0, 256));
    // One in four is also cut, to anything from nothing to one byte less than before.
    if (random.Range(0, 4) == 0) file.resize(size_t(random.Range(0, int(file.size()))));
    return file;
}

/// The same, or a number that is often too large, or a part of the file in another place.
Bytes BadlyBroken(Bytes file, SeededRandom& random) {
    // `room` keeps what is written inside the file: with 100 bytes and a room of 4 the last start
    // is 95.
    auto place = [&](size_t room) { return size_t(random.Range(0, int(file.size() - room))); };
    constexpr size_t width = 4;
    if (file.size() > 4 * width && random.Range(0, 2) == 0) {
        // Counts and offsets at the borders of signed and unsigned types, where a size computed
        // from them is likely to wrap or become negative.
        constexpr uint32_t numbers[] = {0, 1, 0xFFFF, 0x7FFFFFFF, 0x80000000, 0xFFFFFFFF};
        std::memcpy(&file[place(width)], &numbers[random.Range(0, 6)], width);
    }
    if (file.size() > 4 * width && random.Range(0, 4) == 0) {
        size_t from = place(width);
        auto count = size_t(random.Range(1, int(std::min<size_t>(file.size() - from, 64))));
        // A copy, because inserting a vector's own elements into it isn't allowed: it may move
        // them while it reads.
        Bytes part(file.begin() + ptrdiff_t(from), file.begin() + ptrdiff_t(from + count));
        file.insert(file.begin() + ptrdiff_t(place(1)), part.begin(), part.end());
    }
    return Broken(std::move(file), random);
}

void Try(const std::string& ending, const Bytes& file, TestWorld& world) {
    NoSource source;
    auto read = AssetFormat::Find("x" + ending)->read(file);
    // A failed read is passed on as it is, so Make sees it too. The ending must belong to a known
    // format, since Find's answer is used untested.
    auto made = AssetFormat::Make(read, source, "x");
    if (made) Use(*made, world);
}
/// Also what lies in it.
void TryBundle(const Bytes& file, TestWorld& world) {
    auto bundle = Bundle::Open(file);
    if (!bundle) return;
    for (const std::string& name : (*bundle)->Names()) {
        auto inside = (*bundle)->Bytes(name);
        std::string ending = std::filesystem::path(name).extension();
        // Skips names that no format claims, as Try relies on there being one.
        if (inside && AssetFormat::Find(name)) Try(ending, *inside, world);
    }
}
void TryVideo(const std::filesystem::path& path) {
    auto video = VideoFile::Open(path);
    // A few pictures are enough to get past the headers into the decoder; the loop ends sooner
    // when there are no more.
    for (int i = 0; video && i < 5 && (*video)->Next(true); ++i) {
    }
}

/// Not run by `./test`: tries a reader for as long as asked, beginning with a file that is fine. Bundles have no ending.
///   FILE=content/quvelo/HAT_00.mesh SECONDS=600 build/test/engine.world.test \
///       --gtest_also_run_disabled_tests --gtest_filter=*AsLongAsAsked
/// Whatever ends it, the file that did lies in the temporary folder as "broken", with the same ending.
TEST(BrokenFiles, DISABLED_AreTriedForAsLongAsAsked) {
    const char* name = std::getenv("FILE");
    const char* seconds = std::getenv("SECONDS");
    ASSERT_TRUE(name && seconds);
    auto whole = Files::Read(name);
    ASSERT_TRUE(whole);
    std::string ending = std::filesystem::path(name).extension();
    std::filesystem::path tried = std::filesystem::temp_directory_path() / ("broken" + ending);
    TestWorld world;
    // Seeded differently on each run, so a run can't be repeated. The file left on disk is what
    // reproduces a failure.
    SeededRandom random(std::random_device{}());
    auto now = [] { return std::chrono::steady_clock::now().time_since_epoch() / 1.0s; };
    double end = now() + std::atof(seconds);
    int count = 0;
    for (; now() < end; ++count) {
        // Starts from the whole file each time, so damage doesn't pile up until nothing is
        // readable.
        Bytes broken = BadlyBroken(*whole, random);
        // The stream is a temporary and closes at the end of this statement. The file is therefore
        // complete on disk before a reader gets it, even if that reader then crashes.
        std::ofstream(tried, std::ios::binary)
            .write(reinterpret_cast<const char*>(broken.data()), ptrdiff_t(broken.size()));
        double began = now();
        if (ending == ".mp4") {
            TryVideo(tried);
        } else if (ending.empty()) {
            TryBundle(broken, world);
        } else {
            Try(ending, broken, world);
        }
        constexpr double longest = 10;
        // Leaves the test at once, so the slow file isn't overwritten by the next.
        ASSERT_LT(now() - began, longest) << "one file took so long";
    }
    std::cout << count << " files\n";
}

TEST(BrokenFiles, AreRefusedOrDoNoHarm) {
    TestWorld world;
    Image picture(9, 7);
    // Varied bytes, wrapping at 256 (7 * 37 = 259 becomes 3), give the encoders more to store than
    // one flat colour.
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
    // A fixed seed makes failures repeatable. All files draw from it in turn, so adding or moving
    // one changes the damage done to those after it.
    SeededRandom random(7);
    for (const auto& [ending, file] : files) {
        SCOPED_TRACE(ending);
        for (int round = 0; round < 300; ++round) Try(ending, Broken(file, random), world);
    }
}

}  // namespace
}  // namespace engine
