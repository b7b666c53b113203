/*
 * Loads the templates listed under three home folders, so that one which cannot be read fails with
 * its path.
 */
#include "module/app/home/testing/HomeTest.h"

namespace {

TEST_F(HomeTest, AllItsTemplatesCanBeRead) {
    for (const char* folder : {"home/parts", "home/cards", "home/popup"}) {
        for (const std::string& path : engine::Resources::List(folder, typeid(engine::Template))) {
            EXPECT_TRUE(engine::Resources::Load<engine::Template>(path)) << path;
        }
    }
}

}  // namespace
