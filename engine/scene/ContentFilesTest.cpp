/*
 * Loads each template, scene and data asset found in the content folder under its path without the
 * ending, then compares the project's list of scenes with the scene files that were counted on the
 * way.
 */
#include <gtest/gtest.h>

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
    for (const std::string& file : Resources::AllBelow("")) {
        const AssetFormat* format = AssetFormat::Find(file);
        if (!format || (format->type != typeid(Template) && format->type != typeid(DataAsset)))
            continue;
        std::string path = file.substr(0, file.size() - format->ending.size());
        EXPECT_TRUE(Resources::Load(path, format->type)) << path;
        scenes += format->ending == ".scene";
    }
    // Equal numbers show that no scene file is left out of the project's list; the loop below
    // finds a listed one that has no file.
    EXPECT_EQ(size_t(scenes), Project::Now().scenes.size());
    for (const std::string& scene : Project::Now().scenes) {
        EXPECT_TRUE(Resources::Load<Template>(scene)) << scene;
    }
}

}  // namespace
}  // namespace engine
