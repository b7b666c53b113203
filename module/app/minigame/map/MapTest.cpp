/*
 * Compares pictures of the first map, and of the things and effects that can appear on it, with
 * stored ones. Each test builds its own world, sets the size of the screen, places a camera that
 * looks down at 45 degrees and then hands the rendered picture to ExpectPicture. Size, angles,
 * places and running time all shape the picture, so changing one of them calls for new stored
 * pictures.
 */
#include <gtest/gtest.h>

#include "engine/device/Screen.h"
#include "engine/graphics/Camera.h"
#include "engine/scene/Template.h"
#include "engine/testing/Pictures.h"
#include "engine/testing/TestWorld.h"
#include "module/app/minigame/flow/MsResourceMgr.h"

using namespace MiniGame;
using engine::Vector3;

TEST(ZombieMap, LooksLikeAPlaceToRunAboutIn) {
    engine::TestWorld world;
    engine::Screen::SetSize(300, 534);
    auto map = MsResourceMgr::Load<engine::Template>("Prefab/MAP_1");
    ASSERT_TRUE(map);
    Instantiate(*map);
    auto& eye = world.Create("Eye");
    auto& camera = eye.Add<engine::Camera>();
    camera.angle = 60;
    eye.SetAngles({45, 0, 0});
    world.Step();
    struct {
        const char* name;
        Vector3 place;
    } const views[] = {{"Fountain", {0, 0, -1}}, {"Maze", {-11, 0, 9}},
                       {"Graves", {12, 0, 10}},  {"Pumpkins", {-11, 0, -12}},
                       {"Market", {12, 0, -13}}, {"Wall", {0, 0, -18}},
                       {"Door", {18, 0, 2}}};
    for (const auto& view : views) {
        // At 45 degrees, 5 up and 5 back puts the place in the middle of the picture: the fountain
        // at (0, 0, -1) is seen from (0, 5, -6).
        eye.SetPosition(view.place + Vector3(0, 5, -5));
        engine::ExpectPicture(
            world.Picture(), "module/app/minigame/map/pictures/" + std::string(view.name) + ".png");
    }
}

TEST(ZombieMap, ThingsAndEffectsAreSeenFromAbove) {
    engine::TestWorld world;
    engine::Screen::SetSize(375, 500);
    Instantiate(*MsResourceMgr::Load<engine::Template>("Prefab/MAP_1"));
    auto& eye = world.Create("Eye");
    eye.Add<engine::Camera>().angle = 60;
    eye.SetAngles({45, 0, 0});
    // From a height of 4 the view meets the ground at z = -9, between the second and the third row
    // of things.
    eye.SetPosition({0, 4, -13});
    const char* const things[] = {"Item_Heal",       "Item_SpeedUp",     "Item_Cloaking",
                                  "Item_Invincible", "Item_Barrier",     "Item_ViewDisturb",
                                  "Item_SpeedCut",   "EFF_Gold_diaoluo", "Item_Barrier_obstacle",
                                  "Buff_Heal",       "Buff_SpeedUp",     "Buff_Cloaking",
                                  "Buff_Invincible", "Buff_SpeedCut",    "EFF_CSM_xiaoshi",
                                  "EFF_CSM_chuxian", "EFF_Gold_huode",   "EFF_CSM"};
    for (size_t i = 0; i < std::size(things); ++i) {
        auto thing = MsResourceMgr::Load<engine::Template>("FX/" + std::string(things[i]));
        ASSERT_TRUE(thing) << things[i];
        // Rows of four: thing 5 is in column 1 of row 1, at x = -0.55 and z = -9.8. The last four,
        // from 14 on, are raised by 1, so the order of the list matters.
        Instantiate(*thing).SetPosition(
            {(float(i % 4) - 1.5F) * 1.1F, i > 13 ? 1 : 0, -11.2F + 1.4F * float(i / 4)});
    }
    // Lets the effects get going; the picture shows them at this moment.
    world.Run(0.3);
    engine::ExpectPicture(world.Picture(), "module/app/minigame/map/pictures/Things.png");
}
