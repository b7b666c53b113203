/*
 * Opens the screen of templates through links and plays a user against prepared answers, then
 * checks what shows, what was requested and what statistics heard. Open builds the scene, Page
 * reaches the template in the preview, and Asked and Told look back at requests and events.
 * Several tests refuse or hold an answer, act, and then let it through, so the order of these
 * steps is the test itself. A check that follows an action without a Wait between them is about
 * what happens at once.
 */
#include <gtest/gtest.h>

#include "engine/base/Files.h"
#include "engine/device/Device.h"
#include "engine/testing/EveryPhone.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/shapes/RoundedRectangleButton.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/regional-vlog/maker/DovdovController.h"
#include "module/app/regional-vlog/maker/VLogFiles.h"
#include "module/app/regional-vlog/maker/VlogPreviewController.h"
#include "module/app/regional-vlog/maker/VlogTemplatePager.h"
#include "module/app/regional-vlog/pelk/PelkImportController.h"
#include "module/app/regional-vlog/result/VlogResultController.h"
#include "module/app/regional-vlog/service/VLogServer.h"
#include "module/app/regional-vlog/testing/RegionalScreenTest.h"

namespace QuveloHesparo {

namespace {

class MakerTest : public RegionalScreenTest {
protected:
    MakerTest() {
        world.http.Answer("https://api/UserVisitRequest_v2",
                          R"({"isSuccess": true, "userId": "mia", "name": "Mia"})");
        world.http.Answer("https://api/FollowRequest_v2", R"({"isSuccess": true})");
    }
    /// As a link opens it.
    VLogController& Open(const std::string& link) {
        world.Create("Dovdov").Add<DovdovController>().OnOpenWithUrl(*engine::Url::Parse(link),
                                                                     false);
        Wait();
        return *VLogController::Instance();
    }
    /// For all who are put into it, the user alone.
    void AnswerWithOneBooth() {
        AnswerLater(
            "onFindBoothContentsJson", "onFindBoothContentsJson",
            R"({"contents":[{"id":"VIDEOBOOTH_DANCE","type":"video","title":"Dance","maxUserCount":1,)"
            R"("content":{"id":"VIDEOBOOTH_DANCE","path":"booths/VIDEOBOOTH_DANCE"}}]})");
        AnswerLater("getDefaultSelectedMembers", "onDefaultSelectedMembersCallback",
                    R"({"characters":[]})");
    }
    // Counts over the whole list of requests, so an expected 1 after a second visit means that
    // nothing further was asked. The text may be any piece of the address: with "tag=HOT" it looks
    // at one tag, with a bare route at all of them.
    size_t Asked(const std::string& route) const {
        return size_t(std::ranges::count_if(world.http.Requests(), [&](const auto& request) {
            return request.url.contains(route);
        }));
    }
    /// The values that statistics heard with that event.
    std::vector<std::string> Told(const std::string& event, const char* value) const {
        std::vector<std::string> told;
        for (const engine::Json& each : service.events)
            if (each["e"].Text() == event) told.push_back(each["args"][value].AsText());
        return told;
    }
    static VlogPreviewController* Preview() { return Top<VlogPreviewController>(); }
    // Needs a preview, since the pointer is followed unasked. The active page is looked up at each
    // call, because after a swipe it is another one.
    static PreviewVideoTemplete& Page() {
        return dynamic_cast<PreviewVideoTemplete&>(*Preview()->pager->ActivePage());
    }
};

TEST_F(MakerTest, TemplatesStandInColumnsBelowTheirTags) {
    VLogController& maker = Open("quvelo://dovdov?module=VLog");
    EXPECT_EQ(maker.Tags().size(), 4);
    engine::ExpectReadable("Templates");
    engine::ExpectPicture(world.Picture(), "module/app/regional-vlog/maker/pictures/Templates.png");
    // Lists are asked for once, the neighbour's too.
    EXPECT_EQ(Asked("getList/v2?tag=HOT"), 1);
    EXPECT_EQ(Asked("getList/v2?tag=DANCE"), 1);
    maker.tagBar->SetSelectedIndex(1);
    Wait();
    maker.tagBar->SetSelectedIndex(0);
    Wait();
    EXPECT_EQ(Asked("getList/v2?tag=HOT"), 1);
    EXPECT_EQ(maker.templateView->CurrentPageIndex(), 0);
}

TEST_F(MakerTest, AFailedListSaysSoAndIsAskedForAgain) {
    // This refuses the lists but not the tags. So the screen stands, and it is the single page
    // that says so and offers to ask again.
    service.Refuse("v2");
    Open("quvelo://dovdov");
    auto& first =
        dynamic_cast<VlogTemplatePage&>(*VLogController::Instance()->templateView->ActivePage());
    service.Allow("v2");
    ASSERT_TRUE(first.nothing->again->InScene());
    first.nothing->OnClickAgain();
    Wait();
    EXPECT_EQ(first.list->ListVideo().size(), 3);
    EXPECT_FALSE(first.nothing->Object().Active());

    // The other way to ask again, without the button: the user leaves the tab and comes back. Tab
    // 2 has to be first, since a tap on tab 0 would choose what is already chosen and OnSelectTag
    // would return.
    service.Refuse("v2");
    VLogController& maker = Open("quvelo://dovdov");
    service.Allow("v2");
    for (size_t tag : {2, 0}) {
        engine::SceneObject& tab =
            maker.tagBar->Object().GetAllBelow<KeywordCollectionViewCell>()[tag]->Object();
        world.Touch(engine::Vector2(tab.Position()) + engine::UiRect::Of(tab).Local().Center());
        Wait();
    }
    auto& page = dynamic_cast<VlogTemplatePage&>(*maker.templateView->ActivePage());
    EXPECT_EQ(page.list->ListVideo().size(), 3);
}

TEST_F(MakerTest, WhatWasPublishedIsOnTheNextPageToo) {
    VLogController& maker = Open("quvelo://dovdov");
    maker.OpenUGC();
    Wait();
    auto* editor = Top<PopupBase<bool>>();
    ASSERT_TRUE(editor);
    engine::Json published = service.templates[0];
    // The neighbour's list was asked for when the screen opened, before this template was added,
    // so a kept answer would lack it. Closing the editor has to drop the kept lists.
    service.templates.Add(published.Set("templateId", "9"));
    editor->Close(true);
    Wait();
    maker.templateView->NextPage();
    Wait();
    auto& page = dynamic_cast<VlogTemplatePage&>(*maker.templateView->ActivePage());
    EXPECT_EQ(*page.Data(), "DANCE");
    EXPECT_EQ(page.list->ListVideo().size(), 3);
}

TEST_F(MakerTest, ALinkLeadsToATemplate) {
    // The key is written in other letters than the "tagName" that TagOf looks for, and must be
    // found all the same. The tag's own letter case doesn't count either.
    Open("quvelo://dovdov?TAGNAME=friends&templatedId=2");
    ASSERT_TRUE(Preview());
    EXPECT_EQ((*Page().Data())->baseName, "Two of us");
    EXPECT_EQ(VLogController::Instance()->tagBar->SelectedIndex(), 2);
    // To no other on the way.
    EXPECT_EQ(Told("vlog.tab.select", "place"), (std::vector<std::string>{"Friends"}));
    // The first page's list would be asked for if that page were loaded before the link's tag is
    // chosen. Load forces a reload for tag 0 alone.
    EXPECT_EQ(Asked("tag=HOT"), 0);
    EXPECT_EQ(Told("vlog.template.swipe", "templateId"), (std::vector<std::string>{"2"}));
    Page().OnVideo();
    // A fixed position, so that the picture compared below shows the same moment in every run.
    Page().videoPlayer->Seek(1);
    Wait();
    engine::ExpectReadable("Preview");
    engine::ExpectPicture(world.Picture(), "module/app/regional-vlog/maker/pictures/Preview.png");
}

TEST_F(MakerTest, BannersLeadToTagsAndKeepNobodyWaiting) {
    QuveloRuntimeSettings::serviceRegion() = QuveloRuntimeSettings::ServiceRegion::China;
    world.http.Answer(VLogServer::ServerAPI() + "getBannerList",
                      R"({"result": [{"image": "sea.jpg", "urlLink": "dovdov?tagName=dance"}]})");
    // From here on an answer waits until it is released by its index in the list of requests. The
    // tags are let through first: the bar has to work while the banners are still on their way.
    world.http.Hold();
    VLogController& maker = Open("quvelo://dovdov");
    auto release = [this](const char* route) {
        const auto& asked = world.http.Requests();
        auto found = std::ranges::find_if(
            asked, [route](const auto& request) { return request.url.contains(route); });
        // A failed ASSERT leaves just this lambda, which is enough to keep the end of the list
        // from being used as an index.
        ASSERT_NE(found, asked.end()) << route;
        world.http.Release(size_t(found - asked.begin()));
        Wait();
    };
    release("getTags");
    EXPECT_EQ(maker.tagBar->SelectedIndex(), 0);
    release("getBannerList");
    maker.bannerPanel->GetAllBelow<RoundedRectangleButton>()[0]->OnClicked.Raise();
    EXPECT_EQ(maker.tagBar->SelectedIndex(), 1);
}

TEST_F(MakerTest, NobodyIsHeldByAServiceThatIsDown) {
    for (const char* route : {"getTags", "isCreator"}) service.Refuse(route);
    VLogController& maker = Open("quvelo://dovdov");
    for (const char* route : {"getTags", "isCreator"}) service.Allow(route);
    auto& page = dynamic_cast<VlogTemplatePage&>(*maker.templateView->ActivePage());
    EXPECT_FALSE(page.waiting->InScene());
    ASSERT_TRUE(page.nothing->again->InScene());
    // The button leads to Ask, which starts everything anew and not the tags alone. That is why
    // this one click also has to bring the button for creators, whose check was refused as well.
    page.nothing->OnClickAgain();
    // Checked before any Wait: Load tells the page that it waits before its own first co_await, so
    // the sign is there as soon as the click returns.
    EXPECT_TRUE(page.waiting->InScene());
    Wait();
    EXPECT_FALSE(page.waiting->InScene() || page.nothing->Object().Active());
    EXPECT_EQ(maker.Tags().size(), 4);
    EXPECT_TRUE(maker.ugcBtn->Active());
}

TEST_F(MakerTest, ATemplateOpensFromTheListThatShowsIt) {
    // The template's own tag is "another", though it comes in the list of the first tab. Looked up
    // by its own tag it would belong to a list that isn't among the tabs; it has to open from the
    // list where it was touched.
    world.http.Answer(
        VLogServer::ServerAPI() + "getList/v2",
        R"({"result": [{"templateId": "7", "tag": "another", "previewUrl": "sea.mp4"}]})");
    VLogController& maker = Open("quvelo://dovdov");
    maker.templateView->ActivePage()->Object().GetAllBelow<VlogCollectionViewCell>()[0]->OnClick(
        {});
    Wait();
    ASSERT_TRUE(Preview());
    EXPECT_EQ((*Page().Data())->baseId, "7");
}

TEST_F(MakerTest, AVideoThatIsntThereIsToldOnceAndAskedForAgain) {
    auto folder = engine::Files::In(engine::Folder::Cache) / "quvelo/assets/vlog";
    // There is one hiding place. The first file must be moved back before a second is hidden, as
    // the rename would put one video in the place of the other.
    auto hide = [&folder](const char* name) {
        std::filesystem::rename(folder / name, folder / "hidden.mp4");
    };
    // Videos don't come through the test's network: where they would be, there is nothing.
    std::string nowhere = world.Folder().string();
    QuveloRuntimeSettings::Active().regionalStoreHost = nowhere;
    world.http.Answer(nowhere, [this](const auto& request) { return service.Answer(request); });
    hide("friends.mp4");
    Open("quvelo://dovdov?tagName=HOT&templatedId=1");
    ASSERT_TRUE(Preview());
    // The neighbour's is nobody's trouble yet, and comes by itself later.
    std::filesystem::rename(folder / "hidden.mp4", folder / "friends.mp4");
    engine::Vector2 middle(float(engine::Screen::Width()) / 2, float(engine::Screen::Height()) / 2);
    world.Drag(middle, middle + engine::Vector2(0, 250));
    Until([] { return (*Page().Data())->baseId == "2" && Page().videoPlayer->Playing(); });

    hide("stage.mp4");
    Preview()->Close();
    Wait();
    VLogController::Instance()->ShowPreviewUI("HOT", "1");
    Until([] { return Top<MessageBox>() != nullptr; });
    // Time goes on after the box has come, so that a further failure could show itself. While a
    // box is up, isShowErrorMsg has to keep another from opening.
    world.Run(10);
    world.Settle();
    EXPECT_EQ(Popup::PopupCount(), 3);  // the list, the preview, one box
}

TEST_F(MakerTest, WhoIsFollowedIsFollowedOnEachPage) {
    VLogController& maker = Open("quvelo://dovdov?tagName=HOT&templatedId=1");
    ASSERT_TRUE(Preview());
    engine::SceneObject& button = *Page().followText->Object().Parent();
    EXPECT_TRUE(button.Active());
    Page().AddFollow();
    Wait();
    EXPECT_EQ(Page().followText->text, "Following");
    // GetCreator gives the kept answer here, which AddFollow has replaced with a copy that says
    // isFollowing. So following adds no request to the count below.
    EXPECT_TRUE(RegionalTest::Wait(maker.GetCreator("mia"))->isFollowing);
    EXPECT_EQ(Asked("UserVisitRequest_v2"), 2);  // the neighbour's maker
    // One's own template has no button.
    maker.ShowPreviewUI("HOT", "3");
    Wait();
    EXPECT_EQ(Page().uploaderNameTex->text, "@Me");
    EXPECT_FALSE(Page().followText->Object().Parent()->Active());
}

TEST_F(MakerTest, WhoIsFollowedIsFollowedOnTheNextPage) {
    world.http.Answer(
        VLogServer::ServerAPI() + "getList/v2",
        R"({"result": [{"templateId": "7", "uperCode": "mia", "previewUrl": "sea.mp4"},)"
        R"({"templateId": "8", "uperCode": "mia", "previewUrl": "stage.mp4"}]})");
    Open("quvelo://dovdov?tagName=HOT&templatedId=7");
    ASSERT_TRUE(Preview());
    Page().AddFollow();
    Wait();
    // Both templates have the same uperCode. Who was followed on the first page needs no button on
    // the second, even if that page was prepared before.
    Preview()->pager->NextPage();
    Wait();
    EXPECT_EQ((*Page().Data())->baseId, "8");
    EXPECT_FALSE(Page().followText->Object().Parent()->Active());
}

TEST_F(MakerTest, APreviewWithoutItsMakerStillPlays) {
    // An answer without success becomes an error in AskCreator. The name then falls back to a
    // general one, while the length, the clips and the video must not depend on it.
    world.http.Answer("https://api/UserVisitRequest_v2", R"({"isSuccess": false})");
    Open("quvelo://dovdov?tagName=HOT&templatedId=1");
    ASSERT_TRUE(Preview());
    EXPECT_EQ(Page().uploaderNameTex->text, "@QUVELO");
    EXPECT_EQ(Page().templeteInfoTex->text, "3 s · Clips: 2");
    EXPECT_TRUE(Page().videoPlayer->Prepared());
}

TEST_F(MakerTest, UsesAreShortAndRounded) {
    // 9999 stays whole, while 12345 / 1000 = 12.345 is shown as 12.3K. Chinese counts in 万, ten
    // thousands, so the same number is 1.2345 and becomes 1.2万. 1250000 lies midway between 1.2M
    // and 1.3M, and the lower is expected. The tag "guide", in any letter case, turns uses into
    // views.
    struct {
        int32_t uses;
        const char* tag;
        const char* text;
    } const cases[] = {{9999, "", "9999 uses"},
                       {12345, "", "12.3K uses"},
                       {1250000, "", "1.2M uses"},
                       {87, "guide", "87 views"},
                       {15000, "Guide", "15.0K views"},
                       {87, "guide", "学习次数 87"},
                       {15000, "Guide", "学习次数 1.5万"},
                       {12345, "", "使用次数 1.2万"}};
    for (const auto& test : cases) {
        // The language is told from the expected text, so the table needs no column for it.
        bool isChinese = std::string(test.text).contains("次数");
        Localization::Initialize(
            isChinese ? SystemLanguage::ChineseSimplified : SystemLanguage::English,
            QuveloRuntimeSettings::Active().localizations);
        VLogContent content;
        content.baseTag = test.tag;
        content.useAmount = test.uses;
        EXPECT_EQ(VlogCollectionViewCell::UseText(content), test.text);
    }
}

TEST_F(MakerTest, NamesOfFilesLeadToNoOtherPlace) {
    auto secret = engine::Files::In(engine::Folder::Persistent) / "secret";
    // The file has to be there: otherwise Bring might fail merely for want of it, and the test
    // would say nothing about names.
    EXPECT_TRUE(engine::Files::Write(secret, "mine"));
    for (const char* name : {"../../../../../persistent/secret", "", "/etc/passwd"}) {
        EXPECT_FALSE(RegionalTest::Wait(VLogFiles::Bring(VLogFiles::Kind::Thumbnail, name)));
        // A result that starts with http is a web address and no path on the device, so no local
        // file was picked for that name.
        EXPECT_TRUE(VLogFiles::Find(VLogFiles::Kind::Preview, name).starts_with("http")) << name;
    }
    // An ordinary name still has to work, or refusing every name would pass as well.
    auto brought = RegionalTest::Wait(VLogFiles::Bring(VLogFiles::Kind::Thumbnail, "stage.jpg"));
    ASSERT_TRUE(brought) << brought.Error().text;
    EXPECT_TRUE(engine::Files::Exists(*brought));
}

TEST_F(MakerTest, OfTooManyBackgroundsTheOldestGo) {
    using Kind = VLogFiles::Kind;
    auto used = RegionalTest::Wait(VLogFiles::Bring(Kind::Template, "stage.jpg"));
    ASSERT_TRUE(used) << used.Error().text;
    const std::filesystem::path folder = used->parent_path();
    std::vector files{*used, folder / "old.mp4", folder / "older.mp4", folder / "new.mp4"};
    for (size_t i = 0; i < files.size(); ++i) {
        if (i > 0) EXPECT_TRUE(engine::Files::Write(files[i], "x"));
        std::filesystem::resize_file(files[i], uintmax_t(60) << 20);
        // The ages are 100, 10, 20 and 1 hours, and each file has 60 MiB, 240 together. Just
        // older.mp4, 20 hours old, may go, which leaves 180. The first is older still but stays,
        // being the one that Bring has handed out.
        auto age = std::chrono::hours(i == 0 ? 100 : i == 3 ? 1 : int(i) * 10);
        // Set last, because writing and resizing a file change its time.
        std::filesystem::last_write_time(files[i],
                                         std::filesystem::file_time_type::clock::now() - age);
    }
    VLogFiles::AutoClearCache();
    world.Settle();
    for (const auto& file : files)
        EXPECT_EQ(engine::Files::Exists(file), file.filename() != "older.mp4") << file;
}

TEST_F(MakerTest, OnlyWebPagesAndOurOwnLinksOpen) {
    size_t before = world.shell.Calls().size();
    for (const char* url : {"file:///etc/passwd", "intent://x", "javascript:alert(1)", "x"})
        VLogController::OpenLink(url);
    EXPECT_EQ(world.shell.Calls().size(), before);
    VLogController::OpenLink("https://quvelo.example/contest");
    EXPECT_TRUE(world.shell.Calls().back().contains("https://quvelo.example/contest"));
}

TEST_F(MakerTest, ATemplateBecomesTheUsersFilm) {
    AnswerWithOneBooth();
    Open("quvelo://dovdov?tagName=HOT&templatedId=1");
    ASSERT_TRUE(Preview());
    Page().Make();
    // Pressed twice on purpose: MakeTemplate starts nothing while making_ still runs, so there is
    // one film, and its use is counted once below.
    Page().Make();
    VlogResultController* result = nullptr;
    auto isMade = [&] {
        world.Settle();
        result = dynamic_cast<VlogResultController*>(Popup::ActivePopup());
        return result && result->Film().IsPlaying();
    };
    ASSERT_TRUE(world.RunUntil(isMade, 60));
    // A slot whose booth isn't there any more is left out.
    EXPECT_EQ(result->Film().Items(FilmStage::Layer::Clips).size(), 1);
    EXPECT_EQ(Asked("addUse?templateId=1"), 1);
}

TEST_F(MakerTest, WhoGoesBackMeanwhileGetsNoFilm) {
    AnswerWithOneBooth();
    Open("quvelo://dovdov?tagName=HOT&templatedId=1");
    ASSERT_TRUE(Preview());
    world.http.Hold();
    // The index of the first request that Make will cause; those before it have been answered. The
    // loop below reads the size anew in each round, because an answer that is let through may
    // bring a further request.
    size_t next = world.http.Requests().size();
    Page().Make();
    Wait();
    world.Back();
    Wait();
    EXPECT_FALSE(Preview());
    while (next < world.http.Requests().size()) world.http.Release(next++);
    Wait();
    EXPECT_FALSE(Top<VlogResultController>());
}

TEST_F(MakerTest, PelksTemplatesAreWatchedThenFilled) {
    AnswerLater("onFindBoothContentsJson", "onFindBoothContentsJson", R"({"contents":[]})");
    auto folder = world.Folder() / "template/7";
    std::filesystem::create_directories(folder);
    std::filesystem::copy_file("servers/regional/store/friends.mp4", folder / "friends.mp4");
    // The prefix becomes the test's own folder, so that template 7 finds the video that was copied
    // to template/7 there.
    service.pelk.Set("cdnPrefix", world.Folder().string() + "/");
    Open("quvelo://dovdov?tagName=pelk&templatedId=7");
    ASSERT_TRUE(Preview());
    EXPECT_EQ(Page().uploaderNameTex->text, "@Pelk");
    EXPECT_EQ(Page().templeteInfoTex->text, "6 s · Clips: 2");
    EXPECT_FALSE(Page().followText->Object().Parent()->Active());
    engine::VideoPlayer& video = *Page().videoPlayer;
    EXPECT_TRUE(video.Playing());
    Page().Make();
    // Checked before the Wait: the video has to stop with the press itself, not when the next page
    // has come.
    EXPECT_FALSE(video.Playing());
    Wait();
    auto* page = Top<PelkImportController>();
    ASSERT_TRUE(page);
    EXPECT_EQ(page->pelkContent.baseId, "7");
}

TEST_F(MakerTest, ATemplateWithoutBoothsSaysSo) {
    // The answer comes but holds no booth, so this isn't a failure of the network. The user must
    // be left on the preview, with no loading over it.
    AnswerLater("onFindBoothContentsJson", "onFindBoothContentsJson", R"({"contents":[]})");
    Open("quvelo://dovdov?tagName=HOT&templatedId=1");
    Page().Make();
    Wait();
    EXPECT_TRUE(Preview());
    EXPECT_FALSE(Loading::HasLoading());
}

}  // namespace

}  // namespace QuveloHesparo
