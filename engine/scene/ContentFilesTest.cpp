#include <gtest/gtest.h>

#include <filesystem>

#include "engine/assets/AssetFormat.h"
#include "engine/assets/Resources.h"
#include "engine/scene/DataAsset.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Template.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

/// What is wrong in a file is logged with its path, which fails the test.
TEST(ContentFiles, AllTemplatesScenesAndSettingsCanBeRead) {
    TestWorld world;
    int scenes = 0;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(Resources::Folder())) {
        const AssetFormat* format = AssetFormat::Find(entry.path().string());
        if (!format || (format->type != typeid(Template) && format->type != typeid(DataAsset)))
            continue;
        auto path = entry.path().lexically_relative(Resources::Folder()).replace_extension();
        EXPECT_TRUE(Resources::Load(path.string(), format->type)) << path;
        scenes += entry.path().extension() == ".scene";
    }
    EXPECT_EQ(size_t(scenes), Project::Now().scenes.size());
    for (const std::string& scene : Project::Now().scenes) {
        EXPECT_TRUE(Resources::Load<Template>(scene)) << scene;
    }
}

}  // namespace
}  // namespace engine
