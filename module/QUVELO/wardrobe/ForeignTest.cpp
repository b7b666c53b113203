/*
 * Checks both sides of the limits: what the editors make must come through unchanged, and
 * exaggerated descriptions, texts and addresses must end within bounds. The descriptions go in as
 * JSON, so parsing is tested along with the limits. Sizes are compared with a little room for
 * rounding.
 */
#include "module/QUVELO/wardrobe/Foreign.h"

#include <gtest/gtest.h>

#include "engine/base/Text.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO/description/QuveloMetadata.h"

namespace Quvelo {
namespace {

using Item = QuveloMetadata::DeformationItem;

TEST(Foreign, AnAvatarOfTheEditorsStaysAsItIs) {
    QuveloMetadata made;
    made.Name = "Mina";
    made.BlendShapes[3].value = 1;
    // Close to the limits, but within them. The growth is 1.1 * 1.3 * 1.15 = 1.64, below 1.7,
    // because both arms count as one; counted singly they would make 1.89. The head's 0.05 m is
    // just what trunk and head may move, and "chest_scale" is left out of the product.
    made.SetDeformations({{.name = "@", .scaleX = 1.1F, .scaleY = 1.1F, .scaleZ = 1.1F},
                          {.name = "head", .positionY = 0.05F, .rotationZ = 5, .scaleX = 1.3F},
                          {.name = "upperArm_L", .scaleY = 1.15F},
                          {.name = "upperArm_R", .scaleY = 1.15F},
                          {.name = "chest_scale", .scaleX = 0.8F}});
    // The expected text goes through `Parse` too, so that only a change made by `Foreign` can make
    // a difference.
    EXPECT_EQ(Foreign::Avatar(made.ToJSON())->ToJSON(),
              QuveloMetadata::Parse(made.ToJSON())->ToJSON());
}

TEST(Foreign, OthersStayOfUsualSizeWhateverTheySay) {
    const auto read = Foreign::Avatar(
        R"({"Name":"a very long name that goes on and on, over all the names of the others",
            "BlendShapes":[{"name":"mouthbig","value":1000},{"name":"facelong","value":-3}],
            "Properties":[{"name":"Hair","value":")" +
        std::string(2000, 'x') + R"("}],
            "Deformations":[{"name":"@","scaleX":60,"scaleY":60,"scaleZ":60,"positionY":1e30},
                {"name":"@","scaleX":60},{"name":"hips","scaleX":0,"scaleY":-4,"scaleZ":1e-20},
                {"name":"chest","scaleY":3},{"name":"neck","scaleY":3,"positionX":1},
                {"name":"head","scaleX":300,"scaleY":300,"scaleZ":300,"rotationX":1e39,
                 "positionY":-0.4}]})");
    ASSERT_TRUE(read);
    EXPECT_LE(engine::Text::Units(read->Name), 40U);
    EXPECT_EQ(read->Get(QuveloPropertyFlag::Hair), "");
    for (const auto& shape : read->BlendShapes) {
        EXPECT_GE(shape.value, 0) << shape.name;
        EXPECT_LE(shape.value, 1) << shape.name;
    }
    // "@" stands there twice, which leaves it, hips, chest, neck and head.
    EXPECT_EQ(read->Deformations.size(), 5U) << "each bone once";
    // One bone hangs on the other, so they multiply.
    float height = 1;
    float way = 0;
    float ofHead = 0;
    for (const Item& item : read->Deformations) {
        // The hips say 0, -4 and almost nothing. Each is first raised to 0.59, then the trunk's
        // limit brings it to 1 / 1.25 = 0.8.
        EXPECT_GT(item.scaleX, 0.2F) << item.name;
        // Only growth is multiplied: a bone that shrinks counts as 1 and can't hide the growth of
        // another.
        height *= std::max({item.scaleX, item.scaleY, item.scaleZ, 1.0F});
        // The bones keep their order, so at the neck the product holds the trunk alone, which may
        // reach 1.25.
        if (item.name == "neck") EXPECT_LT(height, 1.26F) << "without the head";
        way += std::abs(item.positionX) + std::abs(item.positionY) + std::abs(item.positionZ);
        if (item.name == "head") ofHead = item.positionY;
    }
    // Trunk and head might reach 1.25 * 1.7 = 2.1 by themselves; together they are brought down to
    // 1.7.
    EXPECT_LT(height, 1.71F);
    EXPECT_LT(way, 0.051F) << "these carry all the others";
    EXPECT_LT(ofHead, 0) << "each keeps its direction";

    // A megabyte of name is over the 256 KB allowed for the whole text, so there is no avatar at
    // all.
    EXPECT_FALSE(Foreign::Avatar("{\"Name\":\"" + std::string(1 << 20, 'x') + "\"}"));
    std::string many = R"({"Deformations":[{"name":"0"})";
    // 2000 bones fit into the allowed length, so here it is the number of bones that is cut.
    for (int i = 1; i < 2000; i++) many += ",{\"name\":\"" + std::to_string(i) + "\"}";
    EXPECT_LE(Foreign::Avatar(many + "]}")->Deformations.size(), 128U);
}

TEST(Foreign, TextsAreAsLongAsTheEditorsAllow) {
    // A name has one line: break and tab become blanks, and the one at the end stays.
    EXPECT_EQ(Foreign::Cut("Mi\nna\t", Foreign::Name), "Mi na ");
    EXPECT_EQ(Foreign::Cut("line\nline", Foreign::Notice), "line\nline");
    EXPECT_EQ(Foreign::Cut("123456789", Foreign::NickName), "1234567");
    // Five digits and one emoji of two units make seven. The second emoji would need nine.
    EXPECT_EQ(Foreign::Cut("12345😀😀", Foreign::NickName), "12345😀") << "an emoji stays whole";
    EXPECT_EQ(Foreign::Cut("\u202Enimda\u2028", Foreign::Name), "nimda ")
        << "nobody turns the line";
    EXPECT_EQ(Foreign::Cut(" \u200B\n\u3164 ", Foreign::Notice), "") << "nothing is seen";
    // Of the five marks on one letter the first three stay, and the letter after them isn't lost.
    EXPECT_EQ(Foreign::Cut("Ng\u0323\u0302\u0301\u0300\u0300a", Foreign::Name),
              "Ng\u0323\u0302\u0301a");
    std::string thai = "\u0E01", tower = "\u0E01";
    // The first five marks go to the expected text and the other 25 to the tower, which must be
    // cut down to the same five.
    for (int i = 0; i < 30; i++) (i < 5 ? thai : tower) += "\u0E49";
    EXPECT_EQ(Foreign::Cut(tower, Foreign::Name), thai) << "in any script";
    // A real syllable with six signs on one letter, which must not be taken for a tower.
    EXPECT_EQ(Foreign::Cut("\u1019\u103C\u103D\u103E\u102D\u102F\u1037", Foreign::Name),
              "\u1019\u103C\u103D\u103E\u102D\u102F\u1037");
}

TEST(Foreign, PicturesStandOnOurHosts) {
    engine::TestWorld world;
    // The folder plays no part in the comparison: "/a.png" lies outside "/files" and is still
    // ours.
    QuveloService::hosts().CDN = "https://cdn.test/files";
    // The refused ones come close on purpose: another scheme, a longer host that begins like ours,
    // and our host's name as the user part before "@", where the real host is "evil".
    const std::pair<const char*, bool> cases[] = {
        {"https://cdn.test/a.png", true},
        {"$OFFICIAL_ACCOUNT_BADGE", true},
        {"http://cdn.test/a.png", false},
        {"https://cdn.test.evil/a.png", false},
        {"https://evil/a.png", false},
        {"https://cdn.test@evil/a.png", false},
        {"/etc/passwd", false},
        {"file:///etc/passwd", false},
        {"", false},
    };
    for (const auto& [address, isOurs] : cases)
        EXPECT_EQ(Foreign::Picture(address), isOurs ? address : "") << address;
}

}  // namespace
}  // namespace Quvelo
