/*
 * Checks that shader texts are read and built, and how materials behave when their shader or a
 * picture lacks something. One test builds the real files of the content folder, so it fails when
 * any of them has a fault in its GLSL; the others use short texts and single materials. Where a
 * logged message belongs to the test, `world.Expect` names it before the step that causes it.
 */
#include "engine/graphics/Shader.h"

#include <filesystem>

#include "engine/assets/Resources.h"
#include "engine/base/Files.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/ShaderContent.h"
#include "engine/testing/TestWorld.h"

namespace engine {

TEST(Shader, EveryOneOfTheContentCanBeBuilt) {
    TestWorld world;
    std::filesystem::path folder = "content/shaders";
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        if (entry.path().extension() != ".shader") continue;
        std::string name = entry.path().lexically_relative(folder).replace_extension().string();
        Shared<Shader> shader = Shader::Find(name);
        ASSERT_TRUE(shader) << name;
        size_t keywords = shader->Inside().keywords.size();
        for (gpu::Pass& pass : shader->Inside().passes) {
            // Each keyword is tried alone and, in the last round, none: two keywords give the bits
            // 1, 2 and 0. Combinations aren't tried.
            for (size_t i = 0; i <= keywords; ++i) {
                uint64_t on = i < keywords ? uint64_t(1) << i : 0;
                for (bool onlySun : {false, true})
                    EXPECT_NE(shader->Inside().ProgramFor(pass, on, onlySun).name, 0U) << name;
            }
        }
    }
}

TEST(Shader, FaultsAreToldWithTheirLine) {
    TestWorld world;
    auto fault = [](std::string_view text) { return Shader::Parse("Test", text).Error().text; };
    EXPECT_EQ(fault("queue Opaque\ncolour _Color #FFF\n"),
              "Test, line 2: \"colour\" is not known here");
    EXPECT_EQ(fault("pass\nblend often\n"), "Test, line 2: \"often\" is not known here");
    EXPECT_EQ(fault("fragment\n"), "Test, line 1: a pass must begin first");
    EXPECT_EQ(fault(""), "Test, line 0: there is no pass");
    EXPECT_FALSE(Shader::Find("No/Such"));

    // Parsing succeeds, since GLSL is compiled only when something is drawn; the blit below brings
    // out the fault.
    auto broken = Shader::Parse("Broken", "pass\nfragment\nvoid main() { pixel = nothing; }\n");
    ASSERT_TRUE(broken);
    Material material(*broken);
    RenderTarget target(2, 2);
    world.Expect("shader Broken");
    Draw::Blit(target, target, &material);
}

TEST(Material, KeepsWhatItsShaderDoesntKnowAndReadsTheShadersOwnValues) {
    TestWorld world;
    Material material("Lit");
    EXPECT_FLOAT_EQ(material.Number("_Wrap"), 0.4F);
    material.SetNumber("_Fill", 0.5F);
    material.SetKeyword("GLOW");
    material.SetTextureScale("_MainTex", {2, 3});
    Shared<Material> copy = material.Copy();
    copy->SetNumber("_Fill", 1);
    // The copy's own keyword and texture scale outlast the change of shader, while `_Wrap`, which
    // came from "Lit", is gone with it.
    copy->SetShader(Shader::Find("Unlit"));
    EXPECT_FLOAT_EQ(material.Number("_Fill"), 0.5F);
    EXPECT_FALSE(copy->Has("_Wrap"));
    EXPECT_TRUE(copy->Keyword("GLOW"));
    EXPECT_EQ(copy->TextureScale(), Vector2(2, 3));
}

TEST(Material, NamesThePictureThatIsMissing) {
    TestWorld world;
    std::filesystem::create_directories(world.Folder() / "content");
    // "Lit" has to be found in the new content folder, too.
    std::filesystem::copy("content/shaders", world.Folder() / "content/shaders",
                          std::filesystem::copy_options::recursive);
    Resources::SetFolder(world.Folder() / "content");
    ASSERT_TRUE(Files::Write(world.Folder() / "content/red.material",
                             R"({"shader": "Lit", "_MainTex": {"texture": "gone"}})"));
    world.Expect("there is no picture \"gone\" for the material \"red\"");
    // The missing picture is logged, but the material still loads.
    EXPECT_TRUE(Resources::Load<Material>("red"));
}

}  // namespace engine
