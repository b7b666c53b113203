/*
 * Checks toasts for progress and invitations: how they run, end, load pictures and look. The
 * fixture builds on RecordingService, whose local server gives out the prepared answers and
 * records the requests. Animations follow the simulated time of world.Run, but the server answers
 * in real time, so tests that need it poll through Comes. The toasts stand on one canvas, and a
 * child count of zero shows that they are gone.
 */
#include <gtest/gtest.h>

#include "engine/assets/Resources.h"
#include "engine/testing/Pictures.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.API/RecordingService.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/popup/InviteToast.h"
#include "module/app/popup/ProgressToast.h"

namespace {

class ToastsTest : public RecordingService {
protected:
    ToastsTest() {
        canvas.Add<engine::Canvas>();
        TemplateFactory::templateTopCanvas() = canvas;
        auto english = engine::Resources::Load<Localization::LocalizationSet>("texts/English");
        Localization::Initialize(SystemLanguage::English, {&english, 1});
        std::vector<uint8_t> file = engine::EncodePng(engine::Image(8, 8));
        picture.body.assign(file.begin(), file.end());
        // Both paths give the same PNG of 8 x 8 pixels, so a texture with a width of 8 tells that
        // the download has arrived.
        answers["/face"] = answers["/badge"] = picture;
    }
    /// The server works in real time.
    bool Comes(const std::function<bool()>& test) {
        return world.RunUntil(
            [&test] {
                // Gives the server a moment between the steps, because simulated time alone would
                // use up the 1000 tries before it could answer.
                std::this_thread::sleep_for(std::chrono::microseconds(200));
                return test();
            },
            1000);
    }
    engine::HttpResponse picture{.status = 200};
    engine::SceneObject& canvas = world.Create("Toasts");
};

TEST_F(ToastsTest, ProgressRunsToItsEnd) {
    ProgressToast* toast = ProgressToast::Show("Saving", 1.1F);
    // The gauge starts only when the toast has appeared, for which 0.25 seconds are allowed. Of
    // its 1.1 - 0.1 = 1.0 seconds, 0.52 have then passed, which is about half.
    world.Run(0.25 + 0.52);
    EXPECT_NEAR(toast->timeGauge->filled, 0.5, 0.05);
    EXPECT_TRUE(toast->messageText->text.starts_with("Saving 5") ||
                toast->messageText->text.starts_with("Saving 4"))
        << toast->messageText->text;
    world.Run(1);
    EXPECT_EQ(canvas.ChildCount(), 0U);
    toast = ProgressToast::Show("Saving", 0);
    // Without a duration no timer runs, so the toast is still there after 3 seconds and can be
    // moved by hand.
    world.Run(3);
    toast->UpdateProgress(1.2F);
    EXPECT_EQ(toast->messageText->text, "Saving 100%");
    toast->ForceUpdateProgress(0.07F);
    EXPECT_EQ(toast->messageText->text, "Saving 07%");
}

TEST_F(ToastsTest, WhatEndsAtOnceLeavesNoToast) {
    ProgressToast::Show("Saving", 0)->Hide();
    InviteToast::ShowInvite("u1", "Mina invites you", 60)->HideToast(true);
    world.Run(0.5);
    EXPECT_EQ(canvas.ChildCount(), 0U);
}

TEST_F(ToastsTest, ProgressShowsTheUsersFaceUnlessGivenAPicture) {
    ProgressToast* toast = ProgressToast::Show("Saving", 0);
    // Set after the toast was shown, so this also proves that the toast follows a later change of
    // the user's picture.
    QuveloUserInfo::Instance().profilePic = server.Address() + "/face";
    EXPECT_TRUE(Comes([toast] { return toast->profileImage->texture->Width() == 8; }));
    auto thumb = engine::Make<engine::Texture>(engine::Image(3, 3));
    toast = ProgressToast::Show(thumb, "Saving");
    world.Run(0.1);
    EXPECT_EQ(toast->profileImage->texture, thumb);
}

// One way for an invitation to end, with the flags it must leave behind.
struct Ending {
    const char* how;
    std::function<void(ToastsTest&, InviteToast&)> act;
    bool isTimeouted;
    bool isCanceled;
    bool isForceHide;
};

TEST_F(ToastsTest, AnInvitationTellsHowItEnded) {
    const Ending endings[] = {
        {"yes", [](auto&, auto& toast) { toast.OnConfirm(); }, false, false, false},
        {"no, then yes too late",
         [](auto&, auto& toast) {
             toast.OnCancel();
             // The first answer counts: a yes that follows a no leaves the toast canceled.
             toast.OnConfirm();
         },
         false, true, false},
        {"taken back", [](auto&, auto& toast) { toast.HideToast(true); }, true, false, true},
        {"no answer", [this](auto&, auto&) { world.Run(9.3); }, true, false, false},
        {"swiped away", [this](auto&, auto&) { world.Drag({300, 1400}, {300, 1600}, 0.1); }, false,
         true, false},
    };
    for (const Ending& ending : endings) {
        SCOPED_TRACE(ending.how);
        InviteToast& toast = *InviteToast::ShowInvite("u1", "Mina invites you", 9.5F);
        world.Run(0.4);
        EXPECT_TRUE(toast.isOpen);
        // The gauge runs down from full: after 0.4 of 9.5 seconds, 9.1 are left.
        EXPECT_NEAR(toast.timeGauge->filled, 9.1 / 9.5, 0.01);
        ending.act(*this, toast);
        // Long enough for the ending to take effect, but short enough that the toast still exists
        // and its flags can be read. It is gone only after the next 0.5 seconds.
        world.Run(0.1);
        EXPECT_FALSE(toast.isOpen);
        EXPECT_EQ(toast.IsTimeouted(), ending.isTimeouted);
        EXPECT_EQ(toast.IsCanceled(), ending.isCanceled);
        EXPECT_EQ(toast.IsForceHide(), ending.isForceHide);
        world.Run(0.5);
        EXPECT_EQ(canvas.ChildCount(), 0U);
    }
}

TEST_F(ToastsTest, AnInvitationShowsWhoInvites) {
    std::string user =
        R"({"userId":"u1","officialAccount":true,"profilePic":")" + server.Address() + R"(/face"})";
    auto ask = [this](const std::string& users) -> InviteToast& {
        // Forgets the requests of the earlier toast, or the wait below would be over before this
        // one has asked.
        requests.clear();
        answers["/api/UsersInfoRequest"] = {
            .status = 200, .body = R"({"isSuccess":true,"users":[)" + users + "]}"};
        InviteToast& toast = *InviteToast::ShowInvite("u1", "Mina invites you", 60);
        EXPECT_TRUE(Comes([this] { return !requests.empty(); }));
        world.Settle();
        return toast;
    };
    InviteToast& known = ask(user);
    EXPECT_TRUE(Comes([&known] { return known.profileImage->texture->Width() == 8; }));
    EXPECT_TRUE(known.officialAccountImage->Object().Active());
    // The same user comes twice in this answer. The toast takes no details from it and keeps its
    // first texture and the hidden badge.
    InviteToast& unclear = ask(user + "," + user);
    world.Run(0.1);
    EXPECT_EQ(unclear.profileImage->texture->Width(), 1);
    EXPECT_FALSE(unclear.officialAccountImage->Object().Active());
}

TEST_F(ToastsTest, LookAsTheyShould) {
    auto* invite = InviteToast::ShowInvite("u1", "Mina wants to play Sky Race with you", 10);
    invite->SetTimeLimit(8);
    ProgressToast::Show("Uploading", 0)->ForceUpdateProgress(0.6F);
    auto* icon = ProgressToast::Show(engine::Resources::Load<engine::Texture>("icons/success"),
                                     {1, 1, 1, 1}, "Saved", 0);
    // Moves the second progress toast to a place of its own, so that the picture shows all three.
    engine::UiRect::Of(icon->Object()).SetPosition({0, 300});
    world.Run(0.5);
    engine::ExpectPicture(world.Picture(), "module/app/popup/pictures/Toasts.png");
}

}  // namespace
