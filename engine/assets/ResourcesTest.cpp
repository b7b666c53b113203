/*
 * Tests how assets are found, shared and read, using small content folders written below a
 * TestWorld. The first two tests call WriteContent, which lays down a picture, a material that
 * shows it and a broken picture, and points Resources at them. The third builds its own folder and
 * moves the program into it, as it compares relative paths in content and build/content. Its
 * pictures differ in size, so a width tells which file was read.
 */
#include "engine/assets/Resources.h"

#include <filesystem>
#include <fstream>
#include <thread>

#include "engine/base/Files.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"
#include "engine/jobs/Jobs.h"
#include "engine/testing/TestWorld.h"

namespace engine {

namespace {

/// A folder of content with a red picture and a material that shows it.
void WriteContent(const std::filesystem::path& folder) {
    // The folder is set first because the material below loads its picture through Resources.
    Resources::SetFolder(folder);
    std::filesystem::create_directories(folder / "things");
    // The source path is relative to the current folder, so this has to run while the program is
    // still in its usual one.
    std::filesystem::copy("content/shaders", folder / "shaders",
                          std::filesystem::copy_options::recursive);
    auto write = [&](const char* name, const std::vector<uint8_t>& bytes) {
        std::ofstream(folder / name, std::ios::binary)
            .write(reinterpret_cast<const char*>(bytes.data()), ptrdiff_t(bytes.size()));
    };
    Image red(2, 2, PixelFormat::Rgb24);
    // A pixel takes three bytes, red first, so every third byte becomes 255 and the others keep
    // their value.
    for (size_t i = 0; i < red.pixels.size(); i += 3) red.pixels[i] = 255;
    write("things/red.png", EncodePng(red));

    Material material("Lit");
    material.SetTexture("_MainTex", Resources::Load<Texture>("things/red"));
    material.SetTextureScale("_MainTex", {2, 3});
    material.SetColor("_Color", {1, 1, 1, 0.2F});
    material.SetNumber("_Wrap", 0.25F);
    material.SetKeyword("CUTOUT");
    // The name x.material only picks the format; the bytes go to cloth.material.
    write("things/cloth.material", AssetFormat::Find("x.material")->write(material));
    // Three bytes are too few to be a PNG, so reading this one must fail.
    write("things/broken.png", {1, 2, 3});
}

/// The program runs in another folder.
class InFolder {
public:
    explicit InFolder(const std::filesystem::path& folder) {
        std::filesystem::current_path(folder);
    }
    ~InFolder() { std::filesystem::current_path(before_); }
    InFolder(const InFolder&) = delete;

private:
    // Members are initialized before the constructor's body runs, so this still holds the old
    // folder.
    std::filesystem::path before_ = std::filesystem::current_path();
};

}  // namespace

TEST(Resources, GiveTheSameAssetWhileItIsHeldAndNoneForWhatIsMissing) {
    TestWorld world;
    WriteContent(world.Folder() / "content");
    Shared<Texture> red = Resources::Load<Texture>("things/red");
    ASSERT_TRUE(red);
    EXPECT_EQ(red->name, "red");
    EXPECT_EQ(Resources::PathOf(*red), "things/red");
    EXPECT_EQ(Resources::Load<Texture>("things/red"), red);
    // The number is kept in place of the asset: once the last holder lets go, loading again must
    // make a new texture with another number.
    uint32_t id = red.Id();
    red = nullptr;
    EXPECT_NE(Resources::Load<Texture>("things/red").Id(), id);

    EXPECT_FALSE(Resources::Load<Texture>("things/blue"));
    EXPECT_FALSE(Resources::Load<Material>("things/red"));
    // Common file systems take names of up to 255 bytes, so the lookup itself fails here, not just
    // the search for a file.
    EXPECT_FALSE(Resources::Load<Material>(std::string(300, 'x')));
    // This leads back to a picture that exists, and is refused all the same because it leaves the
    // folder on its way.
    EXPECT_FALSE(Resources::Load<Texture>("../content/things/red"));
    // Two pictures lie in the folder, red and broken, and both count below; the material is no
    // texture.
    world.Expect("broken.png");
    EXPECT_EQ(Resources::LoadAll<Texture>("things").size(), 2U);
}

TEST(Resources, ArriveLaterWithWhatTheyName) {
    TestWorld world;
    WriteContent(world.Folder() / "content");
    // Another kind of the same name.
    ASSERT_TRUE(
        Files::Write(world.Folder() / "content/things/red.material", R"({"shader": "Lit"})"));
    Answer<Shared<Material>> answer = Resources::LoadLater<Material>("things/cloth");
    EXPECT_FALSE(answer.Ready());
    while (!Jobs::Idle()) std::this_thread::yield();
    // The main thread reads nothing more.
    ASSERT_TRUE(Files::Write(world.Folder() / "content/things/red.png", "changed meanwhile"));
    // The answer is complete only after this, though the workers were done before. The picture was
    // overwritten in between, so the 255 below can only come from what they had read.
    world.Settle();
    Shared<Material> cloth = *answer.Get();
    ASSERT_TRUE(cloth);
    EXPECT_EQ(cloth->name, "cloth");
    EXPECT_EQ(cloth->Texture()->Content().pixels[0], 255);
    EXPECT_EQ(cloth->TextureScale(), Vector2(2, 3));
    EXPECT_NEAR(cloth->Color().a, 0.2, 0.01);
    EXPECT_FLOAT_EQ(cloth->Number("_Wrap"), 0.25F);
    EXPECT_TRUE(cloth->Keyword("CUTOUT"));
}

TEST(Resources, MeanWhatIsWrittenBeforeWhatIsMade) {
    TestWorld world;
    std::filesystem::create_directories(world.Folder() / "content");
    std::filesystem::copy("content/shaders", world.Folder() / "content/shaders",
                          std::filesystem::copy_options::recursive);
    // Declared after the world, so the old folder is restored before the world goes. The shaders
    // are copied above, while their relative path still holds.
    const InFolder here(world.Folder());
    const Image written(1, 1, PixelFormat::Rgb24);
    const Image made(2, 2, PixelFormat::Rgb24);
    ASSERT_TRUE(Files::Write("content/things/hat.jpg", EncodeJpeg(written)));
    ASSERT_TRUE(Files::Write("content/things/cap.png", EncodePng(written)));
    // All three names get a made picture 2 wide, but only the shoe has no written one.
    for (const char* name : {"hat", "cap", "shoe"})
        ASSERT_TRUE(
            Files::Write("build/content/things/" + std::string(name) + ".png", EncodePng(made)));
    ASSERT_TRUE(Files::Write("build/content/things/cloth.material",
                             R"({"shader": "Lit", "_MainTex": {"texture": "things/hat"}})"));

    // The written hat is a JPEG and the made one a PNG: the written one wins even with another
    // ending.
    Shared<Texture> hat = Resources::Load<Texture>("things/hat");
    EXPECT_EQ(hat->Width(), 1);
    EXPECT_EQ(Resources::Load<Texture>("things/cap")->Width(), 1);
    const Shared<Texture> shoe = Resources::Load<Texture>("things/shoe");
    EXPECT_EQ(shoe->Width(), 2);
    EXPECT_EQ(Resources::PathOf(*shoe), "things/shoe");

    // The hat is still held when the material is asked for and let go before it arrives; the
    // material must show the written one nevertheless.
    Answer<Shared<Material>> answer = Resources::LoadLater<Material>("things/cloth");
    // Workers had no need to read it.
    hat = nullptr;
    while (!Jobs::Idle()) std::this_thread::yield();
    world.Settle();
    EXPECT_EQ((*answer.Get())->Texture()->Width(), 1);

    // Names come without endings and once each, although the hat has two files and the cap lies in
    // both folders.
    EXPECT_EQ(Resources::List("things", typeid(Texture)),
              (std::vector<std::string>{"things/cap", "things/hat", "things/shoe"}));
    // With endings, hat.jpg and hat.png are two entries, while cap.png from both folders stays
    // one.
    EXPECT_EQ(Resources::AllBelow("things"),
              (std::vector<std::string>{"things/cap.png", "things/cloth.material", "things/hat.jpg",
                                        "things/hat.png", "things/shoe.png"}));
    EXPECT_EQ(Resources::File("things/cap.png"), "content/things/cap.png");
    EXPECT_EQ(Resources::File("things/shoe.png"), "build/content/things/shoe.png");
    EXPECT_EQ(Resources::File("../secret.png"), "");

    // With the folder set to content, build/content is no longer searched, and the shoe lies only
    // there.
    Resources::SetFolder("content");
    EXPECT_FALSE(Resources::Load<Texture>("things/shoe"));
}

}  // namespace engine
