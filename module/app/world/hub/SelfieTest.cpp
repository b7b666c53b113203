/*
 * Plays a whole visit to check where the chat bubble stands in the selfie view. For the phone
 * lying and upright, a line is said, and the bubble must lie within the safe area and below the
 * head.
 */
#include "engine/graphics/Camera.h"
#include "engine/testing/EveryPhone.h"
#include "module/app/room-common/OverHeads.h"
#include "module/app/world/capture/PictureMode.h"
#include "module/app/world/testing/Visit.h"

namespace QuveloWorld {
namespace {

TEST(Selfie, WhatOneSaysStandsBelowTheFace) {
    Visit visit;
    visit.TellOfRoom("playground");
    visit.Appear();
    ASSERT_TRUE(visit.Until([&] { return visit.IsInRoom(); }));
    visit.world.Run(1);
    auto* camera = VezeZurozu::Net::RoomController::Find<PictureMode>();
    camera->Enter();
    visit.world.Run(0.5);
    // Toggled only if needed, since the camera may already look at the user.
    if (camera->View() != PictureMode::VIEW::SELF) camera->ToggleView();
    for (bool isUpright : {false, true}) {
        visit.Turn(isUpright);
        // Said anew after each turn, so the bubble is there in both positions.
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_Chat);
        event.set_sender("me");
        event.set_chat("Can everybody see what I say here?");
        visit.Push(event);
        visit.world.Run(1);
        engine::KeepLook(visit.world, isUpright ? "Selfie, upright" : "Selfie, lying");
        auto* bubble = engine::Scenes::First<VezeZurozu::Net::ChatBubble>();
        ASSERT_TRUE(bubble);
        const engine::UiRect& panel = *engine::UiRect::Find(*bubble->panel);
        const engine::Camera& eye = *engine::Camera::Main();
        // From the panel's own coordinates to the world, and from there to the screen, where
        // bubble, head and safe area can be compared.
        auto pixel = [&](engine::Vector2 at) {
            return engine::Vector2(eye.ToScreen(bubble->panel->PointToWorld({at, 0})));
        };
        engine::Rect box = panel.Local();
        engine::Vector2 low = pixel({box.x, box.y});
        engine::Vector2 high = pixel({box.x + box.width, box.y + box.height});
        EXPECT_TRUE(engine::Screen::SafeArea().Contains(low));
        EXPECT_TRUE(engine::Screen::SafeArea().Contains(high));
        engine::SceneObject* head = visit.avatar->Bone("head");
        ASSERT_TRUE(head);
        // Screen y grows upwards, so the bubble's upper edge must have the smaller value.
        EXPECT_LT(high.y, eye.ToScreen(head->Position()).y);
    }
}

}  // namespace
}  // namespace QuveloWorld
