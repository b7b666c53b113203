/*
 * Tests the thumbnails through their two entrances: Take, asked directly for several poses of the
 * user's avatar, and the extension that puts a picture on a graphic. Both compare what was drawn
 * with stored pictures. The tests also cover the order and spacing of the answers, when a kept
 * picture counts, and that hidden graphics wait.
 */
#include "module/app/avatar/AvatarThumbnail.h"

#include "engine/assets/Resources.h"
#include "engine/graphics/Model.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/testing/Pictures.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.Common/content/ObjectPool.h"
#include "module/app/avatar/StarterLook.h"
#include "module/app/studio/testing/AvatarTest.h"

namespace {

class AvatarThumbnailTest : public AvatarTest {
protected:
    static AvatarThumbnail Of(const std::string& pose) {
        return {.asset = pose, .look = AvatarThumbnail::UpperBody};
    }
    static engine::Image Read(engine::Texture& picture) {
        // The cast to a reference throws for a texture of another kind, which fails the test
        // instead of reading something wrong.
        return dynamic_cast<engine::RenderTarget&>(picture).Read();
    }
};

TEST_F(AvatarThumbnailTest, ShowsTheAvatarAloneOneAFrame) {
    MainAvatar::MainContextHold awake;
    Quvelo::QuveloContext& avatar = Avatar();
    // Something in its hand.
    auto& held = engine::SceneObject::Create("Held", *avatar.Bone("hand_L"));
    held.Add<ObjectData>();
    // Makes the held object something that can be drawn; the comparison with the stored picture
    // below would show it.
    held.Add<engine::Model>().mesh = engine::Resources::Load<engine::Mesh>("figures/figure");

    std::vector<std::pair<std::string, uint64_t>> came;
    auto take = [&](const std::string& pose) {
        auto answer = Of(pose).Take();
        // Records the frame of each answer, failed ones too, so that order and spacing can be
        // checked afterwards.
        answer.Then(held, [&came, pose](const engine::Result<AvatarThumbnail::Texture>& picture) {
            came.emplace_back(picture ? pose : "no " + pose, engine::Time::Frame());
        });
        return answer;
    };
    auto victory = take("#poses/pose_victory.json");
    take("#poses/wave.json");
    take("#poses/nothing.json");
    // All three are asked for in the same frame, so they are made in the order of asking, and the
    // missing file is answered with an error without holding up the rest.
    ASSERT_TRUE(world.RunUntil([&] { return came.size() == 3; }));
    EXPECT_EQ(came[1].first, "#poses/wave.json");
    EXPECT_EQ(came[2].first, "no #poses/nothing.json");
    EXPECT_GT(came[1].second, came[0].second);
    engine::ExpectPicture(Read(**victory.Get()), "module/app/avatar/pictures/Pose.png");

    // Until it looks different.
    EXPECT_TRUE(Of("#poses/wave.json").Take().Ready());
    // Other hair changes the description and with it the key, so the picture of the same pose no
    // longer counts.
    avatar.Metadata.Set(QuveloPropertyFlag::Hair, "@HAR_02");
    EXPECT_FALSE(Of("#poses/wave.json").Take().Ready());
}

TEST_F(AvatarThumbnailTest, DrawsExpressionsAndOtherPeople) {
    AvatarThumbnail laugh{.asset = "#expressions/laugh.json", .look = AvatarThumbnail::Expression};
    AvatarThumbnail friendly{.asset = "#poses/wave.json", .look = AvatarThumbnail::CloseUp};
    // With a description of its own this one is taken of the temporary person, while the laugh is
    // the user's avatar.
    friendly.description = StarterLook("somebody");
    friendly.description->Set(QuveloPropertyFlag::Hair, "@HAR_03");
    auto& object = world.Create("List");
    object.Add<engine::Canvas>().design = {0, 0};
    std::vector<engine::SceneObject*> cells;
    for (const auto& wish : {laugh, friendly}) {
        auto& cell = engine::SceneObject::Create("Cell", object);
        // The cells stand at 0 and 220, so 210 wide pictures leave a gap of 10.
        cell.Add<engine::Picture>().Rect().SetForm(
            {{0, 0}, {0, 0}, {0, 0}, {220 * float(cells.size()), 0}, {210, 210}});
        // Hidden before the wish is set: the wish must wait in the component.
        cell.SetActive(false);
        RenderableTextureDownloaderExtensions::SetRenderableTextureFromUrl(
            *cell.Get<engine::Picture>(), wish);
        cells.push_back(&cell);
    }
    world.Run(0.2);
    for (auto* cell : cells) {
        EXPECT_FALSE(cell->Get<engine::Picture>()->texture);
        // Enabling the cell is what starts its wish.
        cell->SetActive(true);
    }
    EXPECT_TRUE(world.RunUntil([&] {
        world.Settle();
        return std::ranges::all_of(cells, [](engine::SceneObject* cell) {
            return bool(cell->Get<engine::Picture>()->texture);
        });
    }));
    for (auto [cell, name] : {std::pair(cells[0], "Laugh"), std::pair(cells[1], "Friend")}) {
        engine::ExpectPicture(Read(*cell->Get<engine::Picture>()->texture),
                              "module/app/avatar/pictures/" + std::string(name) + ".png");
    }
    world.Run(0.2);
    // The temporary person belongs to the work and must be gone once no wish is left.
    EXPECT_FALSE(engine::Scenes::Find("Quvelo TEMP Context"));
}

}  // namespace
