#include "engine/assets/Bundle.h"

#include <gtest/gtest.h>

#include "engine/assets/BundleCache.h"
#include "engine/base/Files.h"
#include "engine/graphics/Texture.h"
#include "engine/net/HttpListener.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

std::vector<uint8_t> Pack() {
    Texture skin(4, 2);
    skin.Pixels()[0] = 200;
    BundleWriter writer;
    writer.Add("avatar/Skin.png", skin);
    writer.Add("notes/long.txt", std::vector<uint8_t>(5000, 'x'));
    return writer.Write("wear");
}

TEST(Bundle, HoldsAssetsByPathAndByName) {
    TestWorld world;
    std::vector<uint8_t> bytes = Pack();
    EXPECT_LT(bytes.size(), 1000U);
    bytes.resize(bytes.size() + 10);
    auto bundle = *Bundle::Open(bytes);
    bytes.resize(bytes.size() - 10);
    EXPECT_EQ(*Bundle::Open(bytes), bundle);
    EXPECT_EQ(bundle->Names(), (std::vector<std::string>{"avatar/Skin.png", "notes/long.txt"}));
    auto skin = bundle->Load<Texture>("skin");
    ASSERT_TRUE(skin);
    EXPECT_EQ(skin->Width(), 4);
    EXPECT_EQ(bundle->Load<Texture>("AVATAR/skin.png"), skin);
    EXPECT_FALSE(bundle->Load<Texture>("other"));
    EXPECT_EQ(bundle->Bytes("long.txt")->size(), 5000U);

    bundle = nullptr;
    EXPECT_TRUE(skin);
    bundle = *Bundle::Open(bytes);
    auto again = bundle->LoadLater<Texture>("skin");
    world.Settle();
    for (const Ref<Asset>& asset : bundle->Loaded()) DestroyNow(*asset);
    EXPECT_FALSE(*again.Get());
}

TEST(Bundle, DamagedBytesAreRefusedWhereverTheyAreCut) {
    TestWorld world;
    std::vector<uint8_t> whole = Pack();
    for (size_t size = 0; size < whole.size(); ++size) {
        EXPECT_FALSE(Bundle::Open(std::vector(whole.begin(), whole.begin() + ptrdiff_t(size))))
            << size;
    }
    // Whatever a changed byte says, nothing is read outside of the bundle.
    for (size_t at = 8; at < std::min(whole.size(), size_t(160)); ++at) {
        std::vector<uint8_t> changed = whole;
        changed[at] ^= 0xFF;
        auto bundle = Bundle::Open(changed);
        if (bundle) (void)(*bundle)->Bytes("long.txt");
    }
}

TEST(BundleCache, KeepsVersionsApartAndLoadsEachOnce) {
    TestWorld world;
    world.http.UseNetwork();
    int asked = 0;
    HttpListener server([&](const HttpListener::Request&, const HttpListener::Respond& respond) {
        ++asked;
        std::vector<uint8_t> bytes = Pack();
        HttpResponse response;
        response.body.assign(bytes.begin(), bytes.end());
        respond(response);
    });
    Hash128 hash = *Hash128::Parse("0123456789abcdef0123456789ABCDEF");
    EXPECT_EQ(hash.Text(), "0123456789abcdef0123456789abcdef");
    auto load = [&](const std::string& name, std::optional<uint32_t> crc) {
        BundleRequest request(server.Address(), name, hash, crc);
        world.RunUntil(
            [&] {
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
                return request.Bundle().Ready();
            },
            100);
        EXPECT_EQ(request.Progress(), 1);
        return bool(request.Bundle().Get());
    };
    EXPECT_FALSE(load("../../wear", 1));
    EXPECT_FALSE(BundleCache::Has("../../wear", hash));
    EXPECT_TRUE(load("../../wear", {}));
    EXPECT_TRUE(load("../../wear", {}));
    EXPECT_EQ(asked, 2);
    auto path = BundleCache::PathOf("../../wear", hash).lexically_normal().string();
    EXPECT_TRUE(path.starts_with(Files::In(Folder::Cache).string()));

    ASSERT_TRUE(Files::Write(BundleCache::PathOf("../../wear", hash), "damaged"));
    EXPECT_FALSE(load("../../wear", {}));
    EXPECT_TRUE(load("../../wear", {}));
    BundleCache::ClearAllBut("../../wear", Hash128{1, 2});
    EXPECT_FALSE(BundleCache::Has("../../wear", hash));
}

}  // namespace
}  // namespace engine
