/*
 * Checks two binary formats by writing values, reading them back and comparing. For QVLFile that
 * covers the exact header bytes, reading without corner data, values the format can't hold and
 * files cut at each length. For QuveloExtraValue it covers the way into a sprite and back, the
 * sprite's size and streams cut short.
 */
#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"
#include "module/QUVELO/description/QVLFile.h"
#include "module/QUVELO/description/QuveloExtraValue.h"

namespace {

using BlockType = QVLFile::BlockType;
using Bytes = std::vector<uint8_t>;

// An unknown type lies between the known ones, to show that reading steps over it to the next
// block.
QVLFile ExampleBlocks() {
    QVLFile file{.Version = 3};
    engine::Shape shape{.name = "a",
                        .indices = {7, 9},
                        .positions = {{1, 2, 3}, {4, 5, 6}},
                        .normals = {{0, 1, 0}, {1, 0, 0}},
                        .tangents = {{0, 0, 1}, {0, 0, 2}}};
    file.Blocks = {{.type = BlockType::BlendShape, .name = "a", .shape = shape},
                   {.type = BlockType::FloatProperty, .name = "k", .number = 1},
                   {.type = BlockType(7)},
                   {.type = BlockType::StringProperty, .name = "t", .text = "text"}};
    return file;
}

TEST(QVLFile, ReadsWhatItWrote) {
    // Six letters, two bytes of version and four of block count, low byte first.
    EXPECT_EQ(*QVLFile{.Version = 3}.Write(),
              (Bytes{'Q', 'U', 'V', 'E', 'L', 'O', 3, 0, 0, 0, 0, 0}));
    Bytes bytes = *ExampleBlocks().Write();
    auto file = QVLFile::Read(bytes);
    ASSERT_TRUE(file);
    ASSERT_EQ(file->Blocks.size(), 4);
    const engine::Shape& shape = file->Blocks[0].shape;
    EXPECT_EQ(shape.indices, (std::vector<uint32_t>{7, 9}));
    EXPECT_EQ(shape.positions[1], (engine::Vector3{4, 5, 6}));
    EXPECT_EQ(shape.tangents[1], (engine::Vector3{0, 0, 2}));
    EXPECT_EQ(file->Blocks[1].number, 1);
    EXPECT_EQ(file->Blocks[3].text, "text");

    auto headers = QVLFile::Read(bytes, false);
    ASSERT_TRUE(headers);
    EXPECT_TRUE(headers->Blocks[0].shape.indices.empty());
    // Two corners of 38 bytes each.
    EXPECT_EQ(headers->Blocks[0].dataLength, 76);
}

TEST(QVLFile, RefusesWhatTheFormatCannotHold) {
    QVLFile file{.Blocks = {{.type = BlockType::FloatProperty, .name = std::string(256, 'x')}}};
    EXPECT_FALSE(file.Write());
    // Only the index is at fault: 70000 needs more than 16 bits, while missing positions would be
    // written as zeros.
    file.Blocks = {{.type = BlockType::BlendShape, .shape = {.indices = {70000}}}};
    EXPECT_FALSE(file.Write());
}

TEST(QVLFile, CutFilesAreErrors) {
    Bytes whole = *ExampleBlocks().Write();
    // Corner data comes last in the file, so even a file one byte short fails, in the check of the
    // shape's data range.
    for (size_t length = 0; length < whole.size(); ++length) {
        // In a buffer of its own, so that reading beyond it is noticed.
        EXPECT_FALSE(QVLFile::Read(Bytes(whole.begin(), whole.begin() + int64_t(length))));
    }
}

struct ExtraValue : testing::Test {
    engine::TestWorld world;
    QuveloExtraValue full{{.IntValues = {1, 2, 3},
                           .SecondFloatValues = {0.5F},
                           .Vector3Values = {{1, 2, 3}, {4, 5, 6}},
                           .SecondVector3Values = {{7, 8, 9}},
                           .StringValue = std::string(200, 'x')}};
};

TEST_F(ExtraValue, ComesBackFromItsSprite) {
    for (const QuveloExtraValue& value : {full, QuveloExtraValue()}) {
        auto& holder = value.ReplaceToSpriteHolder(world.Create("Hat"));
        EXPECT_FALSE(holder.Enabled());
        // Holds a value beforehand, so that an empty one read from the sprite must replace it.
        QuveloExtraValue read{{.IntValues = {5}}};
        EXPECT_TRUE(read.LoadFromSpriteHolder(&holder));
        EXPECT_EQ(read.Value, value.Value);
    }
}

TEST_F(ExtraValue, SpritesAreAsSmallAsTheyCanBe) {
    engine::Image sprite = QuveloExtraValue::EncodeToSprite(Bytes(61, 1));
    EXPECT_EQ(sprite.width, 8);
    EXPECT_EQ(sprite.height, 3);
    // Four bytes of length come first, so the 61 bytes of data take places 4 to 64 and padding
    // begins at 65.
    EXPECT_EQ(sprite.pixels[0], 61);
    EXPECT_EQ(sprite.pixels[64], 1);
    EXPECT_EQ(sprite.pixels[65], 0);
}

TEST_F(ExtraValue, BrokenStreamsAreErrors) {
    auto pixels = full.ReplaceToSpriteHolder(world.Create("Hat")).sprite->Pixels();
    // The length of the stream without the sprite's padding, since a cut within the padding would
    // lose nothing.
    size_t length = 4 + size_t(pixels[0]) + 256 * size_t(pixels[1]);
    for (size_t cut = 0; cut < length; ++cut) {
        EXPECT_FALSE(QuveloExtraValueParser::Parse(Bytes(pixels.begin(), pixels.begin() + cut)));
    }
}

}  // namespace
