/*
 * Runs the real load in a test world and changes the cached copy between runs to see whether it is
 * used or rebuilt. Each Load waits for the routine to finish, and the test then compares the
 * shapes, and the bytes of the copy, with those of the first run.
 */
#include "module/QUVELO/description/BlendShapeDefinitions.h"

#include <gtest/gtest.h>

#include "engine/base/Files.h"
#include "engine/device/Device.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.Assets/QuveloAssetRequest.h"

namespace {

using Quvelo::BlendShapeDefinitions;
using Bytes = std::vector<uint8_t>;

struct BlendShapeDefinitionsTest : testing::Test {
    engine::TestWorld world;
    BlendShapeDefinitions::Shapes shapes;

    static engine::Routine Bring(BlendShapeDefinitions::Shapes* shapes, bool* isDone) {
        // Indices in the packed file are 16 bits wide, so 65536 corners let each of them fit.
        constexpr size_t corners = 65536;
        auto loaded = co_await BlendShapeDefinitions::Load(corners);
        if (loaded) *shapes = std::move(*loaded);
        *isDone = true;
    }
    const BlendShapeDefinitions::Shapes& Load() {
        bool isDone = false;
        shapes.clear();
        engine::Dispatcher::Start(Bring(&shapes, &isDone));
        EXPECT_TRUE(world.RunUntil([&isDone] { return isDone; }, 60));
        return shapes;
    }
    static std::filesystem::path Copy() {
        return *QuveloAssetRequest::GetCachePath(BlendShapeDefinitions::CacheKey);
    }
};

TEST_F(BlendShapeDefinitionsTest, KeepsACopyThatIsMadeAnewWhenItIsDamagedOrOld) {
    BlendShapeDefinitions::Shapes first = Load();
    ASSERT_EQ(first.size(), 243U);
    Bytes good = *engine::Files::Read(Copy());

    auto isSame = [&first](const BlendShapeDefinitions::Shapes& again) {
        return std::ranges::equal(first, again, [](const auto& a, const auto& b) {
            return a.name == b.name && a.indices == b.indices && a.positions == b.positions &&
                   a.normals == b.normals && a.tangents == b.tangents;
        });
    };
    // What is in the copy counts: its first shape has another name.
    Bytes renamed = good;
    // Before it come 32 bytes of prefix, 4 for the empty length, 4 for the count and 4 for the
    // name's length.
    constexpr size_t firstName = 44;
    renamed[firstName] = 'Q';
    ASSERT_TRUE(engine::Files::Write(Copy(), renamed));
    EXPECT_EQ(Load()[0].name, "Q" + first[0].name.substr(1));

    Bytes cut(good.begin(), good.begin() + ptrdiff_t(good.size() / 2));
    Bytes wild = good;
    // Overwrites the shape count and the first name's length, which becomes 0x7F7F7F7F and runs
    // past the end of the file.
    std::fill_n(wild.begin() + 36, 64, uint8_t(0x7F));
    // Starts from the renamed copy, so a load that ignored the prefix would show the wrong name.
    Bytes ofOtherShapes = renamed;
    ofOtherShapes[0] ^= 1;
    for (const Bytes& damaged : {cut, wild, Bytes(), ofOtherShapes}) {
        ASSERT_TRUE(engine::Files::Write(Copy(), damaged));
        EXPECT_TRUE(isSame(Load()));
        EXPECT_EQ(*engine::Files::Read(Copy()), good);
    }
    // Readable and with the right prefix, so only the new version can make the load drop it.
    ASSERT_TRUE(engine::Files::Write(Copy(), renamed));
    engine::Device::Now().appVersion = "2.0.0";
    EXPECT_TRUE(isSame(Load()));
}

}  // namespace
