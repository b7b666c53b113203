#include <gtest/gtest.h>

#include "engine/assets/Bundle.h"
#include "engine/base/Enum.h"
#include "engine/base/Files.h"
#include "engine/scene/Template.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/CacheableTextDownloadHandler.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.Assets/Apng.h"
#include "module/QUVELO.Assets/QuveloAssetRequest.h"
#include "module/QUVELO.Assets/QuveloFile.h"

namespace {

using AssetType = QuveloAssetRequest::AssetType;
using Result = engine::Result<QuveloAssetRequest::RequestResult>;
using Quvelo::APNG::APNGEncoder;

// A picture of the given size as a string, the form in which a canned answer takes its body.
std::string Png(int width, int height) {
    std::vector<uint8_t> file = engine::EncodePng(engine::Image(width, height));
    return {file.begin(), file.end()};
}

class AssetsTest : public testing::Test {
protected:
    // The world is a member and so already stands when the host is set here.
    AssetsTest() { QuveloService::hosts().Asset = "https://assets.test"; }
    // Answers arrive only while the world runs, so it is run until this one is ready.
    Result Wait(const QuveloAssetRequest::Answer& answer) {
        EXPECT_TRUE(world.RunUntil([&answer] { return answer.Ready(); }));
        return answer.Get();
    }
    Result Load(std::string_view path, AssetType type = AssetType::Texture) {
        return Wait(QuveloAssetRequest::Create(path, type));
    }
    engine::TestWorld world;
};

TEST(QuveloAssetPath, IsTakenApart) {
    struct Case {
        const char* text;
        const char* shown;
    };
    for (Case each : {
             // The first sign and the # sort a text: $ alone means the cache, but with a # it
             // belongs to a hosted bundle. A # with nothing after it turns a plain name into a
             // hosted asset, while a local path stays Local.
             Case{"", "[Unknown] #"},
             {"@a#b", "[Content] #a#b"},
             {"#a", "[StreamingAsset] #a"},
             {"#a#b", "[StreamingAssetBundleAsset] a#b"},
             {"/data/x.bundle#", "[Local] #/data/x.bundle"},
             {"/data/x.bundle#Hat", "[LocalAssetBundleAsset] /data/x.bundle#Hat"},
             {"C:\\x", "[Local] #C:\\x"},
             {"https://a/b?c=1", "[Remote] #https://a/b?c=1"},
             {"https://a/b#", "[Remote] https://a/b#"},
             {"https://a/b#Hat", "[RemoteAssetBundleAsset] https://a/b#Hat"},
             {"abc#", "[HostedAsset] abc#"},
             {"$a#b", "[HostedAssetBundleAsset] $a#b"},
             {"$a", "[Cache] #a"},
             {"icons/ok", "[Resource] #icons/ok"},
         }) {
        EXPECT_EQ(QuveloAssetPath(each.text).ToString(), each.shown);
    }
    // The key leaves out the parameters and turns the slash into an underscore. Parameter names
    // are found in any letter case, and the value "%41=2" is unescaped and ends at its second
    // equals sign, which leaves "A".
    QuveloAssetPath path("items/abc?bounds=0_0_1_1&x=%41=2#");
    EXPECT_EQ(path.CacheKey, "items_abc");
    EXPECT_EQ(path.Parameters.at("BOUNDS"), "0_0_1_1");
    EXPECT_EQ(path.Parameters.at("x"), "A");
    // Parameters don't count when paths are compared.
    EXPECT_EQ(path, QuveloAssetPath("items/abc#"));
    // As letter case doesn't matter, a and A are the same name given twice. A parameter without a
    // value is refused too.
    EXPECT_THROW(QuveloAssetPath("abc?a=1&A=2#"), std::invalid_argument);
    EXPECT_THROW(QuveloAssetPath("abc?flag#"), std::invalid_argument);
}

TEST_F(AssetsTest, APictureIsDownloadedOnceAndKept) {
    world.http.Answer("https://pictures.test/a.png", Png(100, 60));
    // Three requests for one address before any answer. Cancelling the second must not take the
    // download from the others, and the third gets the very same texture as the first.
    auto first = QuveloAssetRequest::Create("https://pictures.test/a.png");
    auto second = QuveloAssetRequest::Create("https://pictures.test/a.png");
    second.Cancel();
    auto third = QuveloAssetRequest::Create("https://pictures.test/a.png");
    auto texture = Wait(first)->Get<engine::Texture>();
    EXPECT_EQ(texture->Width(), 100);
    EXPECT_EQ(Wait(third)->asset, texture);
    EXPECT_EQ(world.http.Requests().size(), 1U);
    EXPECT_GT(QuveloAssetRequest::GetCacheSize(), 0);
    auto quarter = Load("https://pictures.test/a.png", AssetType::QuadTexture);
    // A quarter of each side: 60 / 4 = 15. It is made from what was kept, so the count of requests
    // stays at 1.
    EXPECT_EQ(quarter->Get<engine::Texture>()->Height(), 15);
    EXPECT_EQ(world.http.Requests().size(), 1U);
}

TEST_F(AssetsTest, PicturesFromTheNetworkTakeAsMuchMemoryAsAWallNeeds) {
    // 12,000,000 pixels against a limit of 2048 * 2048 = 4,194,304. Half of each side, 2000 by
    // 1500, is 3,000,000 and fits, so the width needn't fall below 2000.
    const std::vector<uint8_t> photo = engine::EncodeJpeg(engine::Image(4000, 3000));
    world.http.Answer("https://pictures.test/photo", std::string(photo.begin(), photo.end()));
    const auto shrunk = Load("https://pictures.test/photo")->Get<engine::Texture>();
    ASSERT_TRUE(shrunk);
    EXPECT_LE(shrunk->Width() * shrunk->Height(), 2048 * 2048);
    EXPECT_GE(shrunk->Width(), 2000);
    // A PNG above the limit isn't shrunk like the JPEG but yields no asset: 3000 * 3000 =
    // 9,000,000 pixels.
    world.http.Answer("https://pictures.test/badge", Png(3000, 3000));
    EXPECT_FALSE(*Load("https://pictures.test/badge"));
    // The number of pixels counts, not the longer side: 2532 is more than 2048, yet 1170 * 2532 =
    // 2,962,440 fits.
    world.http.Answer("https://pictures.test/screenshot", Png(1170, 2532));
    EXPECT_TRUE(*Load("https://pictures.test/screenshot"));
    // The user's own may be as large as a photo.
    const auto own = Wait(QuveloAssetRequest::Decode(photo, AssetType::Texture));
    EXPECT_EQ(own->Get<engine::Texture>()->Width(), 4000);
}

TEST_F(AssetsTest, AUsersFileMayHaveTheSignOfBundlesInItsName) {
    // By the rules for paths, "1.aac" would be an asset inside a bundle called "Hit ". The file
    // has to be read whole instead, which gives the 5 bytes of "sound".
    const std::string file = world.Folder() / "Hit #1.aac";
    ASSERT_TRUE(engine::Files::Write(file, std::string_view("sound")));
    auto loaded = Load(file, AssetType::Bytes);
    ASSERT_TRUE(loaded && loaded->bytes);
    EXPECT_EQ(loaded->bytes->size(), 5U);
}

TEST_F(AssetsTest, WhatIsNoPictureIsNotKept) {
    // The transfer succeeds here, so the result is no error but holds no texture. Had the page
    // been kept, the right picture given next would not be found.
    world.http.Answer("https://pictures.test/a.png", "<html>log in</html>");
    EXPECT_FALSE(*Load("https://pictures.test/a.png"));
    world.http.Answer("https://pictures.test/a.png", Png(4, 4));
    EXPECT_TRUE(*Load("https://pictures.test/a.png"));
    // Nor does a damaged file hide the right one.
    std::string key = CacheableTextDownloadHandler::GetCacheKey("https://pictures.test/a.png");
    QuveloAssetRequest::SaveCache(key, "broken");
    EXPECT_TRUE(*Load("https://pictures.test/a.png"));

    world.http.Answer(
        "https://pictures.test/none",
        {.status = 404, .failure = engine::HttpResponse::Failure::Status, .error = "HTTP 404"});
    EXPECT_EQ(Load("https://pictures.test/none").Error().text, "HTTP 404");
    // Where the path's constructor throws, a load answers with an error.
    EXPECT_FALSE(Load("abc?flag#"));
}

TEST_F(AssetsTest, TheCatalogueTellsWhereAThingIs) {
    engine::HttpResponse header{.status = 200};
    // The answer gives an id and an address: the picture is fetched from the address and kept
    // under the id.
    header.headers.Set("X-Asset-Id", "../../hat");
    header.headers.Set("X-Asset-Url", "https://cdn.test/hat.png");
    world.http.Answer("https://assets.test/assets/2019/id/7/header?platform=", header);
    world.http.Answer("https://cdn.test/hat.png", Png(4, 4));
    EXPECT_TRUE(*Load("@id/7"));
    // The space is escaped while the slash stays a separator.
    EXPECT_EQ(QuveloService::GetAssetURL("items/hat 1"),
              "https://assets.test/assets/items/hat%201?language=" + QuveloService::Language());
    // An id that climbs up with ".." gets no address at all.
    for (const char* id : {"..", "items/../../user"}) {
        EXPECT_EQ(QuveloService::GetAssetURL(id), "");
    }
    // The answer's id can't lead out of the cache.
    EXPECT_TRUE(QuveloAssetRequest::ContainsCache("../../hat"));
    // The climbing id is turned into a name directly inside the cache folder. For ".." alone there
    // is no path.
    EXPECT_EQ(QuveloAssetRequest::GetCachePath("../../hat")->parent_path(),
              QuveloAssetRequest::AssetCachePath());
    EXPECT_FALSE(QuveloAssetRequest::GetCachePath(".."));

    engine::HttpResponse missing{.status = 404, .error = "HTTP 404"};
    missing.failure = engine::HttpResponse::Failure::Status;
    world.http.Answer("https://assets.test/assets/2019/old/", missing);
    // The first load ends in an error. The second gives a result without an asset and sends no
    // request, so the absence was remembered.
    EXPECT_FALSE(Load("@old"));
    size_t asked = world.http.Requests().size();
    EXPECT_FALSE(*Load("@old"));
    EXPECT_EQ(world.http.Requests().size(), asked);
}

TEST_F(AssetsTest, BundlesGiveWhatTheyAreMadeFor) {
    engine::BundleWriter writer;
    std::string hat = R"({"name": "Hat"})";
    std::string other = R"({"name": "Other"})";
    auto bytes = [](const std::string& text) {
        return std::vector<uint8_t>(text.begin(), text.end());
    };
    writer.Add("hat.template", bytes(hat));
    writer.Add("other.template", bytes(other));
    std::vector<uint8_t> file = writer.Write("hats");
    // The address stands for those that begin with it, as the rest of the query isn't of interest
    // here.
    world.http.Answer("https://assets.test/assets/hats?", std::string(file.begin(), file.end()));
    auto name = [](const Result& result) { return result->Get<engine::Template>()->Root().name; };
    // With nothing after the # the bundle gives Hat, which was added first; a name after it picks
    // another one.
    EXPECT_EQ(name(Load("hats#", AssetType::ObjectTemplate)), "Hat");
    EXPECT_EQ(name(Load("hats#other", AssetType::ObjectTemplate)), "Other");
    // It stays when somebody has tried whether it is a picture.
    EXPECT_FALSE(*Load("hats#"));
    EXPECT_EQ(name(Load("hats#", AssetType::ObjectTemplate)), "Hat");
    EXPECT_EQ(world.http.Requests().size(), 1U);
    // The error lists what the bundle does contain, which helps to find a misspelt name.
    EXPECT_TRUE(
        Load("hats#none", AssetType::ObjectTemplate).Error().text.contains("other.template"));
    // A kept bundle that broke is brought anew.
    QuveloAssetRequest::SaveCache("hats", "broken");
    EXPECT_EQ(name(Load("hats#", AssetType::ObjectTemplate)), "Hat");
    EXPECT_EQ(world.http.Requests().size(), 2U);

    // The catalogue may tell of an address that is signed.
    const std::string address = "https://cdn.test/hats?sign=a%2Bb&once";
    engine::HttpResponse header{.status = 200};
    header.headers.Set("X-Asset-Id", "signed");
    header.headers.Set("X-Asset-Url", address);
    world.http.Answer("https://assets.test/assets/2019/signed/", header);
    world.http.Answer(address, std::string(file.begin(), file.end()));
    auto found = Load("@signed", AssetType::ObjectTemplate);
    EXPECT_TRUE(found && found->Get<engine::Template>());
    // The bundle is kept under the id from the answer, not under its address.
    EXPECT_TRUE(QuveloAssetRequest::ContainsCache("signed"));

    // The file may say what it is made for; what is cut short there doesn't count.
    writer.Add("third.template", bytes(hat));
    std::string plain;
    for (uint8_t byte : writer.Write("more")) plain += char(byte);
    // The appendix consists of META, 18 further bytes and a name that a zero byte ends. With that
    // zero "Other" is made; without it, or with META alone, the default "Hat" is.
    std::string head = "META" + std::string(18, 'x');
    const std::pair<const char*, std::string> files[] = {{"Other", head + "other.template" + '\0'},
                                                         {"Hat", head + "other.template"},
                                                         {"Hat", "META"}};
    std::vector<engine::Shared<engine::Bundle>> open;
    for (const auto& [made, appendix] : files) {
        // The three appendices are 37, 36 and 4 bytes long, so each file gets an id of its own and
        // none is served from another's cache.
        std::string id = "more" + std::to_string(appendix.size());
        world.http.Answer("https://assets.test/assets/" + id + "?", plain + appendix);
        // The others of the same content may be in use.
        open.push_back(*engine::Bundle::Open(bytes(plain + appendix)));
        EXPECT_EQ(name(Load(id + "#", AssetType::ObjectTemplate)), made) << appendix.size();
    }
}

TEST_F(AssetsTest, TenPicturesComeAtOnce) {
    world.http.Answer("https://pictures.test/", Png(2, 2));
    // Answers are held back so that the requests pile up and the limit shows: 12 are asked for and
    // 10 are sent.
    world.http.Hold();
    std::vector<QuveloAssetRequest::Answer> answers;
    for (int i = 0; i < 12; ++i) {
        answers.push_back(QuveloAssetRequest::Create("https://pictures.test/" + std::to_string(i)));
    }
    world.Run(0.1);
    EXPECT_EQ(world.http.Requests().size(), 10U);
    for (size_t i = 0; i < 12; ++i) {
        // The first ten requests are there already. The last two are sent only when earlier ones
        // are released, so each has to be waited for before its own release.
        world.RunUntil([&] { return world.http.Requests().size() > i; });
        world.http.Release(i);
    }
    for (const auto& answer : answers) EXPECT_TRUE(*Wait(answer));
}

TEST_F(AssetsTest, FilesStayInTheirCategory) {
    using enum QuveloFile::Type;
    std::vector<uint8_t> bytes{1, 2, 3};
    EXPECT_TRUE(QuveloFile::WriteAllBytes(Cache, "stickers", "a.png", bytes));
    EXPECT_TRUE(QuveloFile::WriteAllBytes(Cache, "stickers", "b.gif", bytes));
    // A name that leads out of the category is refused, and nothing is written.
    EXPECT_FALSE(QuveloFile::WriteAllBytes(Cache, "stickers", "../a.png", bytes));
    // The question mark stands for one letter, so the pattern takes a.png and leaves b.gif.
    EXPECT_EQ(QuveloFile::GetFiles(Cache, "stickers", "*.p?g").size(), 1U);
    // A category that was never written to gives an empty list rather than an error.
    EXPECT_TRUE(QuveloFile::GetFiles(Data, "never", "*").empty());
    EXPECT_EQ(QuveloFile::ReadAllBytes(Cache, "stickers", "a.png"), bytes);
    EXPECT_EQ(QuveloFile::CreateHashKey(""), "D41D8CD98F00B204E9800998ECF8427E");
}

TEST_F(AssetsTest, UnchangedTextsAreKept) {
    engine::HttpRequest request{.url = "https://api.test/contents"};
    CacheableTextDownloadHandler::SetTextCacheable(request);
    // Nothing is kept for this address yet, so there is no tag to send.
    EXPECT_FALSE(request.headers.Has("If-None-Match"));
    // The line break in the body shows that the text comes back unchanged from the cache.
    engine::HttpResponse response{.status = 200, .body = "{\"a\":\n1}"};
    response.headers.Set("ETag", "\"v1\"");
    EXPECT_EQ(CacheableTextDownloadHandler::Text(request.url, response), response.body);
    CacheableTextDownloadHandler::SetTextCacheable(request);
    EXPECT_EQ(request.headers.Get("If-None-Match"), "\"v1\"");
    // The 304 has no body of its own; the kept one takes its place.
    EXPECT_EQ(CacheableTextDownloadHandler::Text(request.url, {.status = 304}), response.body);
    EXPECT_EQ(CacheableTextDownloadHandler::GetCacheKey(request.url).size(), 45U);
}

TEST(Apng, FramesFollowEachOther) {
    std::vector<engine::Image> pictures(3, engine::Image(8, 8));
    std::vector<uint8_t> file = APNGEncoder::Encode(pictures, 10);
    std::string types;
    for (const auto& chunk : APNGEncoder::Chunk::ReadAll(file)) types += chunk.ChunkType + " ";
    // The first picture stays IDAT and the later ones become fdAT, each behind its own fcTL.
    EXPECT_EQ(types, "IHDR acTL fcTL IDAT fcTL fdAT fcTL fdAT IEND ");
    auto control = *APNGEncoder::Chunk::GetChunk("fcTL", file);
    // Five numbers of four bytes fill bytes 0 to 19, so the delay is in 20 and 21. At 10 frames
    // per second it is 100, which fits in the lower byte.
    EXPECT_EQ(control[21], 100);
    // The engine's decoder for still pictures has to accept the animated file as well.
    auto still = engine::DecodeImage(file);
    EXPECT_EQ(still->width, 8);
    // A chunk without data is found and empty, which differs from not being found.
    EXPECT_EQ(APNGEncoder::Chunk::GetChunk("IEND", file)->size(), 0U);
    // The last chunk takes 12 bytes, so cutting 20 also cuts 8 off the pixel chunk before it,
    // whose stated length then runs past the end.
    file.resize(file.size() - 20);
    EXPECT_THROW(APNGEncoder::Chunk::ReadAll(file), std::length_error);
    // Twenty zero bytes are long enough but fail on the signature, which is checked before any
    // chunk is read.
    EXPECT_THROW(APNGEncoder::Chunk::GetChunk("IEND", std::vector<uint8_t>(20)),
                 std::invalid_argument);
}

}  // namespace
