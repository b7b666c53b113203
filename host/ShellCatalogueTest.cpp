/*
 * Checks the catalogue file from both ends: that the module's own lookups, sent through the shell,
 * get the expected entries, and that the paths in it lead to resources. Both tests read it by a
 * relative path, so they must run from the folder that holds host.
 */
#include "host/ShellCatalogue.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <set>

#include "engine/assets/Resources.h"
#include "engine/base/Files.h"
#include "engine/scene/Template.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/catalogue/QuveloBoothContents.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"

namespace {

TEST(ShellCatalogue, AnswersTheModulesLookups) {
    engine::TestWorld world;
    ShellCatalogue catalogue(world.shell, "host/catalogue.json");
    auto hair = QuveloContentsExtention::SearchContentsAsync("hair", true);
    // The third id doesn't exist, so two entries are expected.
    auto two = QuveloContentsExtention::FindContentAsync({"TOP_00", "LIP_00", "nothing"});
    auto booths = QuveloBoothsExtension::FindContentsAsync();
    // Answers come from another thread, so the world must settle repeatedly; the bound ends the
    // loop if one never comes.
    for (int i = 0; i < 10'000 && !(hair.Ready() && two.Ready() && booths.Ready()); ++i) {
        world.Settle();
    }
    EXPECT_EQ(hair.Get()->size(), 10U);
    EXPECT_EQ(hair.Get()->at(0).property, QuveloPropertyFlag::Hair);
    EXPECT_EQ(two.Get()->size(), 2U);
    EXPECT_EQ(booths.Get()->size(), 7U);
    for (const auto& booth : *booths.Get())
        EXPECT_TRUE(engine::Resources::Load<engine::Template>(booth.content->path)) << booth.id;
}

TEST(ShellCatalogue, ListsOnlyWhatIsThere) {
    engine::TestWorld world;
    std::set<std::string> there;
    for (const std::string& file : engine::Resources::AllBelow(""))
        there.insert(std::filesystem::path(file).replace_extension().string());
    auto text = engine::Files::ReadText("host/catalogue.json");
    QuveloContents catalogue = QuveloContents::Parse(*text);
    // Without this, an empty catalogue would pass the loop below.
    EXPECT_GT(catalogue.contents.size(), 30U);
    for (const QuveloContent& content : catalogue.contents) {
        // Things of worlds are found by their id.
        if (content.path.empty()) continue;
        std::string path = content.path;
        if (path.starts_with('@')) path.replace(0, 1, "quvelo/");
        // #a/b.x is looked for as streaming/a/b, since the names in the set have lost their
        // extensions.
        if (path.starts_with('#')) {
            path = (std::filesystem::path("streaming") / path.substr(1)).replace_extension();
        }
        EXPECT_TRUE(there.contains(path)) << content.path;
    }
}

}  // namespace
