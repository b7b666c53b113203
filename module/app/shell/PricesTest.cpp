#include <gtest/gtest.h>

#include "engine/assets/Resources.h"
#include "engine/base/Files.h"
#include "engine/scene/Template.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.GUI/screen/PriceTag.h"

namespace {

/// Wherever something is sold. The second tap of a double tap comes 0.3 seconds after whatever the first one has opened.
TEST(Prices, NobodyPaysAPriceByTheSecondTapOfADoubleTap) {
    engine::TestWorld world;
    auto& canvas = world.Create("Canvas");
    canvas.Add<engine::Canvas>();
    const std::string ending = ".template";
    std::string found;
    for (const std::string& file : engine::Resources::AllBelow("")) {
        auto text = engine::Files::ReadText(engine::Resources::File(file));
        if (!file.ends_with(ending) || !text.ValueOr("").contains("\"PriceTag\"")) continue;
        const std::string path = file.substr(0, file.size() - ending.size());
        SCOPED_TRACE(path);
        auto original = engine::Resources::Load<engine::Template>(path);
        ASSERT_TRUE(original);
        for (const PriceTag* tag : original->Root().GetAllBelow<PriceTag>(true)) {
            // Without the screen around it, which would ask a service what it sells.
            auto& copy = engine::Instantiate(*tag->Object().Parent(), &canvas);
            auto* shown = copy.GetBelow<PriceTag>(true);
            // Some are told only once they are known, and wait for that.
            auto* label = shown->Object().Get<engine::Label>();
            if (label && label->text.empty()) label->text = "300";
            shown->Object().SetActive(true);
            ASSERT_TRUE(shown->button);
            EXPECT_TRUE(shown->button->Object().IsUnder(copy) || &shown->button->Object() == &copy);
            world.Run(0.3);
            EXPECT_FALSE(shown->button->CanBeUsed());
            world.Run(0.3);
            EXPECT_TRUE(shown->button->CanBeUsed());
            DestroyNow(copy);
            found += path + " ";
        }
    }
    EXPECT_TRUE(found.contains("world/parts/Purchase")) << found;
}

}  // namespace
