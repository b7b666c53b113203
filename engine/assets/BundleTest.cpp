/*
 * Tests bundles in memory first, then the cache that brings them from a local server. `Pack` makes
 * the small bundle that most cases open, cut, damage or serve. The cache tests go through `Loads`,
 * which runs the world until a request is ready, and they count the server's calls or look at its
 * headers to tell a cached bundle from a downloaded one.
 */
#include "engine/assets/Bundle.h"

#include <gtest/gtest.h>
#include <zlib.h>

#include "engine/assets/BundleCache.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/graphics/Texture.h"
#include "engine/net/HttpListener.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

// The 5000 equal bytes shrink well, which is why the packed bundle can be expected to stay below
// 1000 bytes.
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
    // Ten zero bytes behind the end must not keep it from opening.
    bytes.resize(bytes.size() + 10);
    auto bundle = *Bundle::Open(bytes);
    // While a bundle is held, opening the same bytes gives that very bundle, not a second one.
    EXPECT_EQ(*Bundle::Open(bytes), bundle);
    EXPECT_EQ(bundle->Names(), (std::vector<std::string>{"avatar/Skin.png", "notes/long.txt"}));
    auto skin = bundle->Load<Texture>("skin");
    ASSERT_TRUE(skin);
    EXPECT_EQ(skin->Width(), 4);
    EXPECT_EQ(bundle->Load<Texture>("AVATAR/skin.png"), skin);
    EXPECT_FALSE(bundle->Load<Texture>("other"));
    EXPECT_EQ(bundle->Bytes("long.txt")->size(), 5000U);

    // An asset outlives the bundle it came from.
    bundle = nullptr;
    EXPECT_TRUE(skin);
    bundle = *Bundle::Open(bytes);
    auto again = bundle->LoadLater<Texture>("skin");
    world.Settle();
    // The answer still has its asset here, but a destroyed one reads as none.
    for (const Ref<Asset>& asset : bundle->Loaded()) DestroyNow(*asset);
    EXPECT_FALSE(*again.Get());
}

TEST(Bundle, NamesMeanTheFittingKindAndWholePathsComeFirst) {
    TestWorld world;
    Texture small(1, 1);
    Texture large(2, 2);
    BundleWriter writer;
    writer.Add("hat.data", std::vector<uint8_t>{'a'});
    writer.Add("old/hat.png", small);
    writer.Add("hat.png", large);
    auto bundle = *Bundle::Open(writer.Write("hats"));
    auto hat = bundle->Load<Texture>("hat");
    ASSERT_TRUE(hat);
    // Width 2 tells that "hat.png" won over "old/hat.png", though the latter was added earlier:
    // "hat" is the whole path of the first and only the last part of the second.
    EXPECT_EQ(hat->Width(), 2);
    EXPECT_EQ(bundle->Load<Texture>("hat.png"), hat);
    EXPECT_EQ(bundle->Load<Texture>("OLD/hat")->Width(), 1);
    // Bytes are the fitting kind for "hat.data", so the same name means another entry here.
    EXPECT_EQ(*bundle->Bytes("hat"), std::vector<uint8_t>{'a'});
}

TEST(Bundle, DamagedBytesAreRefusedWhereverTheyAreCut) {
    TestWorld world;
    std::vector<uint8_t> whole = Pack();
    // Each shorter length is tried, from no bytes at all to one byte less than the whole.
    for (size_t size = 0; size < whole.size(); ++size) {
        EXPECT_FALSE(Bundle::Open(std::vector(whole.begin(), whole.begin() + ptrdiff_t(size))))
            << size;
    }
    // Whatever a changed byte says, nothing is read outside of the bundle.
    for (size_t at = 8; at < std::min(whole.size(), size_t(160)); ++at) {
        std::vector<uint8_t> changed = whole;
        changed[at] ^= 0xFF;
        auto bundle = Bundle::Open(changed);
        // A changed byte may still leave a bundle that opens, so neither outcome is expected; the
        // read only has to stay within bounds.
        if (bundle) (void)(*bundle)->Bytes("long.txt");
    }
}

TEST(Bundle, SizesThatNothingUnpacksToAreRefused) {
    TestWorld world;
    BundleWriter writer;
    writer.Add("long.txt", std::vector<uint8_t>(5000, 'x'));
    std::vector<uint8_t> bytes = writer.Write("wear");
    // The unpacked size as eight bytes, the highest first: 5000 is 0x1388, so the last two are
    // 0x13 and 0x88.
    const uint8_t size[] = {0, 0, 0, 0, 0, 0, 5000 >> 8, 5000 & 0xFF};
    auto place = std::ranges::search(bytes, size).begin();
    ASSERT_NE(place, bytes.end());
    // The size now reads 0x20001388, which is 536875912 bytes, far more than the few packed bytes
    // can give.
    place[4] = 0x20;  // half a gigabyte
    EXPECT_FALSE(Bundle::Open(bytes));
}

/// A picture of a few bytes that claims to have so many pixels.
std::vector<uint8_t> Claiming(uint32_t side) {
    std::vector<uint8_t> file = EncodePng(Image(1, 1));
    // In a PNG the first chunk's type begins at 12, its data at 16 with width and height, and its
    // checksum at 29, after 4 bytes of type and 13 of data.
    constexpr size_t head = 12, size = 16, end = 29;
    const auto write = [&file](size_t at, uint32_t number) {
        // Highest byte first, as PNG wants it: 8000 is 0x1F40 and becomes 0, 0, 0x1F, 0x40.
        for (size_t i = 0; i < 4; i++) file[at + i] = uint8_t(number >> (24 - 8 * i));
    };
    write(size, side);
    write(size + 4, side);
    // The checksum covers type and data, 17 bytes. Without a new one the picture would be refused
    // as damaged before its size mattered.
    write(end, uint32_t(crc32(0, &file[head], end - head)));
    return file;
}

TEST(Bundle, StrangersPicturesFillNoMemory) {
    TestWorld world;
    BundleWriter writer;
    writer.Add("huge.png", Claiming(8000));
    for (int i = 0; i < 5; i++)
        writer.Add("large" + std::to_string(i) + ".png", Claiming(uint32_t(4000 + i)));
    auto bundle = *Bundle::Open(writer.Write("map"));
    bundle->mayHold = [](const std::type_info&, const Tracked*) { return true; };
    std::string said;
    Log::Listen(Always(), [&said](const LogLine& line) { said = line.text; });
    world.Expect("png");
    const auto isTooLarge = [&](const std::string& name) {
        EXPECT_FALSE(bundle->Load<Texture>(name));
        // `said` is the last line logged and is not emptied between calls, so a load that fails
        // for another reason has to log its own line to replace an earlier "too large".
        return said.contains("too large");
    };
    EXPECT_TRUE(isTooLarge("huge"));
    // These fail as well, having no pixels to fill such a size, but not for being too large. The
    // four claim 64048014 pixels together, slightly more than the 64000000 of "huge", so a single
    // picture has a tighter limit than the sum.
    for (int i = 0; i < 4; i++) EXPECT_FALSE(isTooLarge("large" + std::to_string(i))) << said;
    EXPECT_TRUE(isTooLarge("large4")) << "together they are";
    // Asking for "large2" again adds nothing to the sum; otherwise it would be refused like
    // "large4".
    EXPECT_FALSE(isTooLarge("large2")) << "each counts once";
}

bool Loads(TestWorld& world, const BundleRequest& request) {
    world.RunUntil([&] { return request.Bundle().Ready(); }, 100);
    // Holds for failed requests too: ready means full progress.
    EXPECT_EQ(request.Progress(), 1);
    return bool(request.Bundle().Get());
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
    // Upper and lower case give the same text, thus the same file in the cache.
    EXPECT_EQ(hash.Text(), "0123456789abcdef0123456789abcdef");
    auto load = [&](const std::string& name, std::optional<uint32_t> crc) {
        return Loads(world, BundleRequest(server.Address(), name, hash, crc));
    };
    // The checksum 1 doesn't match, so the download fails and leaves no entry.
    EXPECT_FALSE(load("../../wear", 1));
    EXPECT_FALSE(BundleCache::Has("../../wear", hash));
    EXPECT_TRUE(load("../../wear", {}));
    EXPECT_TRUE(load("../../wear", {}));
    // One call for the refused download and one for the next; the third load came from the disk.
    EXPECT_EQ(asked, 2);
    auto path = BundleCache::PathOf("../../wear", hash).lexically_normal().string();
    // Only after normalizing would a ".." in the name show as a path outside of the cache.
    EXPECT_TRUE(path.starts_with(Files::In(Folder::Cache).string()));

    ASSERT_TRUE(Files::Write(BundleCache::PathOf("../../wear", hash), "damaged"));
    // The damaged file is found, fails to open and is deleted, so the load after it downloads
    // again.
    EXPECT_FALSE(load("../../wear", {}));
    EXPECT_TRUE(load("../../wear", {}));
    BundleCache::ClearAllBut("../../wear", Hash128{1, 2});
    EXPECT_FALSE(BundleCache::Has("../../wear", hash));
}

TEST(BundleCache, AKillHalfWayLeavesNoEntryAndTheRestIsLoadedLater) {
    TestWorld world;
    std::vector<uint8_t> whole = Pack();
    std::string text(whole.begin(), whole.end());
    size_t half = text.size() / 2;
    Hash128 hash{1, 2};
    auto path = BundleCache::PathOf("wear", hash).string();
    // The first half lies beside the final path, as an interrupted download leaves it.
    ASSERT_TRUE(Files::Write(path + ".part", text.substr(0, half)));
    world.Restart();
    world.http.UseNetwork();
    EXPECT_FALSE(BundleCache::Has("wear", hash));
    // Must spare the half file of this same hash; the range asked for below shows that it did.
    BundleCache::ClearAllBut("wear", hash);

    std::string range;
    HttpListener server(
        [&](const HttpListener::Request& request, const HttpListener::Respond& respond) {
            range = request.headers.Get("Range");
            HttpResponse response;
            // 206 means a part: with a range the server sends only the second half, without one
            // the whole.
            response.status = range.empty() ? 200 : 206;
            response.body = range.empty() ? text : text.substr(half);
            respond(response);
        });
    BundleRequest request(server.Address(), "wear", hash);
    EXPECT_TRUE(Loads(world, request));
    // The half that was on the disk counts as received, too.
    EXPECT_EQ(request.Received(), int64_t(text.size()));
    // With 300 bytes this would be "bytes=150-": from the first missing byte to the end.
    EXPECT_EQ(range, "bytes=" + std::to_string(half) + "-");
    EXPECT_TRUE(BundleCache::Has("wear", hash));
}

}  // namespace
}  // namespace engine
