/*
 * Checks the way of pictures from raw bytes to what is shown: GIFs built byte by byte are decoded,
 * downloads take the place of placeholders, pictures are cropped, and a PNG brings an eye's look
 * along in an extra chunk. The fixture's world supplies time, jobs and web answers, so a test has
 * to settle, step or run it before a result can arrive. Colours are written as digits both on the
 * way in and on the way out, which lets the GIF tests compare whole frames as short strings.
 */
#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.Assets/AnimatedTexture.h"
#include "module/QUVELO.Assets/QuveloAssetRequest.h"
#include "module/QUVELO.Assets/QuveloEye.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"

namespace {

using engine::Picture;
using Bytes = std::vector<uint8_t>;

/// Colours: black, red, green, blue.
class GifWriter {
public:
    GifWriter(int width, int height) {
        for (char letter : std::string("GIF89a")) file_.push_back(uint8_t(letter));
        Number(width);
        Number(height);
        // 0x81 announces a table of 2 << 1 = 4 colours. The background is index 0, which is black.
        file_.insert(file_.end(), {0x81, 0, 0});
        file_.insert(file_.end(), {0, 0, 0, 255, 0, 0, 0, 255, 0, 0, 0, 255});
    }
    GifWriter& Control(int disposal, int delay, int transparent = -1) {
        // Bit 0 says whether the transparent index counts: disposal 2 with the transparent index 0
        // gives 9. Without one the index is written as 0 and the bit stays clear.
        file_.insert(file_.end(), {0x21, 0xF9, 4, uint8_t(disposal << 2 | (transparent >= 0))});
        Number(delay);
        file_.insert(file_.end(), {uint8_t(std::max(transparent, 0)), 0});
        return *this;
    }
    GifWriter& Add(Bytes bytes) {
        file_.insert(file_.end(), bytes.begin(), bytes.end());
        return *this;
    }
    /// A digit for each pixel, from the top left.
    GifWriter& Draw(int left, int top, int width, int height, const std::string& pixels,
                    bool interlaced = false) {
        file_.push_back(0x2C);
        for (int number : {left, top, width, height}) Number(number);
        // The 2 is the smallest code size: 4 clears, 5 ends, and codes start out three bits wide.
        file_.insert(file_.end(), {uint8_t(interlaced ? 0x40 : 0), 2});
        // A clear code before every second pixel keeps all codes three bits wide.
        std::vector<int> codes;
        // After a clear the decoder's next free code is 6, and the second pixel makes it 7; codes
        // would widen only at 8.
        for (size_t i = 0; i < pixels.size(); ++i) {
            if (i % 2 == 0) codes.push_back(4);
            codes.push_back(pixels[i] - '0');
        }
        codes.push_back(5);
        Bytes data((codes.size() * 3 + 7) / 8);
        for (size_t bit = 0; bit < codes.size() * 3; ++bit) {
            data[bit / 8] |= uint8_t((codes[bit / 3] >> (bit % 3) & 1) << (bit % 8));
        }
        // All data goes into one block whose length is a single byte, so a test's picture must not
        // need more than 255 bytes of codes.
        file_.push_back(uint8_t(data.size()));
        Add(data);
        file_.push_back(0);
        return *this;
    }
    Bytes End() {
        file_.push_back(0x3B);
        return file_;
    }

private:
    void Number(int number) {
        file_.push_back(uint8_t(number));
        file_.push_back(uint8_t(number >> 8));
    }
    Bytes file_;
};

/// Back to digits, "-" where nothing is, from the top left.
std::string Show(const Bytes& rgba, int width) {
    std::string shown;
    // Starts at the last row because frames begin with the bottom one. Comparing before the
    // decrement still shows row 0 and then ends the loop, though the row is unsigned.
    for (size_t row = rgba.size() / 4 / size_t(width); row-- > 0;) {
        for (size_t x = 0; x < size_t(width); ++x) {
            const uint8_t* pixel = &rgba[(row * size_t(width) + x) * 4];
            shown += pixel[3] == 0 ? '-' : pixel[0] ? '1' : pixel[1] ? '2' : pixel[2] ? '3' : '0';
        }
    }
    return shown;
}

class PicturesTest : public testing::Test {
protected:
    std::vector<GifDecoder::Frame> Frames(const Bytes& file) {
        auto decoder = GifDecoder::Open(file);
        std::vector<GifDecoder::Frame> frames;
        EXPECT_TRUE(decoder) << decoder.Error().text;
        // LoadNext() begins the job for the following frame, so the world has to settle anew in
        // each round.
        while (decoder && !(*decoder)->IsCompleted()) {
            world.Settle();
            if (auto frame = (*decoder)->LoadNext()) frames.push_back(std::move(*frame));
        }
        return frames;
    }
    engine::TestWorld world;
};

// The first image stays, the second is taken back and the third is wiped to the background. In the
// third, index 0 is transparent, so the 1 below shows through. The last has no control block and
// is 5 wide at column 2 of 3, so just its first pixel is seen.
TEST_F(PicturesTest, FramesAreDrawnOverEachOther) {
    Bytes file = GifWriter(3, 2)
                     .Control(1, 10)
                     .Draw(0, 0, 3, 2, "111111")
                     .Control(3, 0)
                     .Draw(1, 0, 1, 1, "2")
                     .Control(2, 5, 0)
                     .Draw(0, 1, 2, 1, "03")
                     .Draw(2, 0, 5, 1, "20000")
                     .End();
    auto frames = Frames(file);
    ASSERT_EQ(frames.size(), 4U);
    EXPECT_EQ(Show(frames[0].rgba, 3), "111111");
    EXPECT_EQ(Show(frames[1].rgba, 3), "121111");
    EXPECT_EQ(frames[1].delaySec, 0.1F);
    // The second one went away again.
    EXPECT_EQ(Show(frames[2].rgba, 3), "111131");
    // Where the third one was is the background, which is black here.
    EXPECT_EQ(Show(frames[3].rgba, 3), "112001");

    frames = Frames(GifWriter(1, 10).Draw(0, 0, 1, 10, "0123012301", true).End());
    // Stream rows 0 to 9 are the rows 0, 8, 4, 2, 6, 1, 3, 5, 7, 9.
    EXPECT_EQ(Show(frames[0].rgba, 1), "0132230011");
}

TEST_F(PicturesTest, HostileGifsAreRefused) {
    Bytes good = GifWriter(2, 2).Draw(0, 0, 2, 2, "0123").End();
    EXPECT_TRUE(GifDecoder::Open(good));
    // Even the file that lacks just its last byte is refused, as the reader runs out while it
    // looks for 0x3B.
    for (size_t size = 0; size < good.size(); ++size) {
        EXPECT_FALSE(GifDecoder::Open(std::span(good).first(size)));
    }
    EXPECT_FALSE(GifDecoder::Open(GifWriter(65535, 65535).Draw(0, 0, 1, 1, "0").End()));
    EXPECT_FALSE(GifDecoder::Open(GifWriter(2, 2).Add({0x21, 0x77, 0}).End()));
    EXPECT_FALSE(GifDecoder::Open(GifWriter(2, 2).End()));
    Bytes old = good;
    old[4] = '8';
    EXPECT_TRUE(GifDecoder::Open(old).Error().text.contains("GIF87a"));
    // Pixels that end early or are nonsense.
    for (size_t i = 0; i < good.size(); ++i) {
        // Changes one byte at a time. Whether such a file opens is left open; the test asks only
        // that opening it and composing its first frame don't crash.
        Bytes broken = good;
        broken[i] ^= 0x5A;
        auto decoder = GifDecoder::Open(broken);
        world.Settle();
        if (decoder) (*decoder)->LoadNext();
    }
}

TEST_F(PicturesTest, ADownloadedGifMoves) {
    QuveloAssetRequest::customTextureLoader().emplace_back(AnimatedTexture::TextureLoader);
    Bytes file = GifWriter(1, 1)
                     .Control(1, 50)
                     .Draw(0, 0, 1, 1, "1")
                     .Control(1, 50)
                     .Draw(0, 0, 1, 1, "2")
                     .End();
    world.http.Answer("https://pictures.test/a.gif", std::string(file.begin(), file.end()));
    // Many keep nothing but the texture.
    engine::Shared<engine::Texture> texture;
    QuveloAssetRequest::Create("https://pictures.test/a.gif")
        .Then(engine::Always(),
              [&texture](const engine::Result<QuveloAssetRequest::RequestResult>& loaded) {
                  texture = loaded->Get<engine::Texture>();
              });
    ASSERT_TRUE(world.RunUntil([&texture] { return bool(texture); }));
    std::string story;
    for (int i = 0; i < 200; ++i) {
        world.Step();
        if (i < 50) world.Settle();
        std::string now = Show(texture->Content().pixels, 1);
        // Only changes are noted down, so the two frames give 1212 once the animation has started
        // over.
        if (story.empty() || story.back() != now[0]) story += now;
    }
    EXPECT_TRUE(story.contains("1212")) << story;

    // Also where a picture of another size is wanted.
    auto& badge = world.Create("Badge").Add<Picture>();
    auto shown =
        TextureDownloaderExtensions::SetTextureFromUrl(badge, "https://pictures.test/a.gif", 8, 8);
    ASSERT_TRUE(world.RunUntil([&shown] { return shown.Ready(); }));
    // The width of 1 reads the picture as one tall column; its first pixel is enough, as each
    // frame has a single colour.
    for (char frame : {'1', '2'}) {
        EXPECT_TRUE(world.RunUntil(
            [&] { return Show(badge.texture->Content().pixels, 1).starts_with(frame); }));
    }
}

TEST_F(PicturesTest, OnlyTheLatestPictureIsShown) {
    auto png = [](int width, int height) {
        Bytes bytes = engine::EncodePng(engine::Image(width, height));
        return std::string(bytes.begin(), bytes.end());
    };
    world.http.Answer("https://pictures.test/first", png(10, 10));
    world.http.Answer("https://pictures.test/second", png(400, 200));
    auto& picture = world.Create("Picture").Add<Picture>();
    using Extensions = TextureDownloaderExtensions;
    // With the answers held back, the second request can be answered before the first. The late
    // first picture, 10 wide, must not replace the second, which is cut to 100.
    world.http.Hold();
    Extensions::SetTextureFromUrl(picture, "https://pictures.test/first");
    EXPECT_EQ(picture.texture, Extensions::DefaultPlaceholder());
    auto shown = Extensions::SetTextureFromUrl(picture, "https://pictures.test/second", 100, 100);
    world.Step();
    ASSERT_EQ(world.http.Requests().size(), 2U);
    world.http.Release(1);
    EXPECT_TRUE(world.RunUntil([&shown] { return shown.Ready(); }));
    world.http.Release(0);
    world.Settle();
    world.Run(0.1);
    EXPECT_EQ(picture.texture->Width(), 100);

    engine::HttpResponse missing{.status = 500, .error = "HTTP 500"};
    missing.failure = engine::HttpResponse::Failure::Status;
    world.http.Answer("https://pictures.test/none", missing);
    auto red = Extensions::Placeholder({255, 0, 0});
    auto failed = Extensions::SetTextureFromUrl(picture, "https://pictures.test/none", red);
    world.Step();
    world.http.Release(2);
    EXPECT_TRUE(world.RunUntil([&failed] { return failed.Ready(); }));
    EXPECT_EQ(picture.texture, red);

    // While it is worn it doesn't blink; whoever drew over it gets it again.
    for (int i = 0; i < 2; ++i) {
        // Asking again for the picture that is worn must be done at once, without running the
        // world. Emptying the texture at the end plays someone drawing over it, so the second
        // round has to set it again.
        auto again = Extensions::SetTextureFromUrl(picture, "https://pictures.test/first");
        EXPECT_TRUE(world.RunUntil([&again] { return again.Ready(); }));
        EXPECT_EQ(picture.texture->Width(), 10);
        EXPECT_TRUE(Extensions::SetTextureFromUrl(picture, "https://pictures.test/first").Ready());
        EXPECT_EQ(picture.texture->Width(), 10);
        picture.texture = {};
    }
    EXPECT_NE(Extensions::Placeholder({255, 0, 0, 128}), red);
}

// Without a connection the request counts as done with the placeholder shown, yet the picture must
// still come later. Two pictures wait for the same address, and the one that was given another
// texture meanwhile has to keep it.
TEST_F(PicturesTest, APictureComesOnceItsServerIsBack) {
    using Extensions = TextureDownloaderExtensions;
    const std::string address = "https://pictures.test/face";
    engine::HttpResponse away{.error = "connection refused"};
    away.failure = engine::HttpResponse::Failure::Connection;
    world.http.Answer(address, away);
    auto red = Extensions::Placeholder({255, 0, 0});
    auto& seen = world.Create("Seen").Add<Picture>();
    auto& drawnOver = world.Create("Drawn over").Add<Picture>();
    for (Picture* each : {&seen, &drawnOver}) {
        auto shown = Extensions::SetTextureFromUrl(*each, address, red);
        ASSERT_TRUE(world.RunUntil([&shown] { return shown.Ready(); }));
    }
    auto other = drawnOver.texture = Extensions::Placeholder({0, 255, 0});

    world.Run(30);
    EXPECT_EQ(seen.texture, red);
    Bytes png = engine::EncodePng(engine::Image(10, 10));
    world.http.Answer(address, std::string(png.begin(), png.end()));
    EXPECT_TRUE(world.RunUntil([&seen] { return seen.texture->Width() == 10; }, 25));
    EXPECT_EQ(drawnOver.texture, other);

    // "There is none" is an answer.
    engine::HttpResponse missing{.status = 404, .error = "HTTP 404"};
    missing.failure = engine::HttpResponse::Failure::Status;
    world.http.Answer("https://pictures.test/none", missing);
    auto none = Extensions::SetTextureFromUrl(seen, "https://pictures.test/none", red);
    ASSERT_TRUE(world.RunUntil([&none] { return none.Ready(); }));
    // A 404 must not be asked for again, so the number of requests has to stay the same.
    size_t before = world.http.Requests().size();
    world.Run(30);
    EXPECT_EQ(world.http.Requests().size(), before);
}

TEST_F(PicturesTest, PicturesAreCutInTheMiddle) {
    engine::Image source(400, 200, engine::PixelFormat::R8);
    // Each pixel holds half its column. The middle square covers the columns 100 to 299, shrunk to
    // half, so the result runs from 50 to 149.
    for (size_t i = 0; i < source.pixels.size(); ++i) source.pixels[i] = uint8_t(i % 400 / 2);
    engine::Image cut = TextureDownloaderExtensions::ResampleAndCrop(source, 100, 100);
    EXPECT_EQ(cut.pixels[0], 50);
    EXPECT_EQ(cut.pixels[99], 149);
}

/// Any picture with this chunk before its end.
Bytes WithChunk(const Quvelo::APNG::APNGEncoder::Chunk& chunk) {
    Bytes png = engine::EncodePng(engine::Image(2, 2));
    // The last 12 bytes are the closing IEND chunk: length, name and checksum, with no data. It
    // has to stay at the end, so it is taken off and put back after the new chunk.
    Bytes end(png.end() - 12, png.end());
    png.resize(png.size() - 12);
    chunk.Write(png);
    png.insert(png.end(), end.begin(), end.end());
    return png;
}

TEST_F(PicturesTest, EyesBringTheirLookAlong) {
    QuveloEye made;
    made.values =
        *engine::Json::Parse(R"({"_IrisSize": 0.5, "_Color": {"r": 1, "g": 0, "b": 0, "a": 1}})");
    auto chunk = made.ToChunk();
    // The JSON is stored back to front, so its opening brace comes last.
    EXPECT_EQ(chunk.ChunkData.back(), '{');
    engine::Material usual("Lit");
    // A value that the eye doesn't set must come through from the usual material.
    usual.SetNumber("_Glow", 3);
    auto eye = QuveloEye::Create(WithChunk(chunk));
    ASSERT_TRUE(eye);
    auto material = eye->MakeMaterial(usual);
    EXPECT_EQ(material->Number("_IrisSize"), 0.5F);
    EXPECT_EQ(material->Color("_Color"), (engine::Color{1, 0, 0, 1}));
    EXPECT_EQ(material->Number("_Glow"), 3);
    EXPECT_EQ(material->Texture(), eye->texture);

    // Read backwards this is [3], valid JSON but no object. The other cases are a picture without
    // the chunk, bytes that are no picture, and nothing at all.
    std::string noObject = "]3[";
    for (const Bytes& other : {WithChunk({"qEYE", {noObject.begin(), noObject.end()}}),
                               engine::EncodePng(engine::Image(2, 2)), Bytes{1, 2, 3}, Bytes()}) {
        EXPECT_FALSE(QuveloEye::Create(other));
    }
}

}  // namespace
