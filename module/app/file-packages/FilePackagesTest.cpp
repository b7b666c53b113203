#include <gtest/gtest.h>

#include "engine/base/Files.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Canvas.h"
#include "module/KIVRA/tracking/SenseTimeLib.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.Common/content/TemplateFactory.h"
#include "module/app/file-packages/QuveloFilePackageExtensions.h"
#include "module/app/file-packages/QuveloFilePackages.h"
#include "module/app/popup/MessageBox.h"

namespace {

using Packages = QuveloFilePackages;
using Lines = std::vector<std::string>;

class FilePackagesTest : public testing::Test {
protected:
    FilePackagesTest() {
        canvas.Add<engine::Canvas>();
        TemplateFactory::templateCanvas() = canvas;
        QuveloService::hosts().API = "https://api";
        QuveloService::hosts().Asset = "https://asset";
        Offer(R"("requires":[{"id":"a1","name":"a","size":3,"revision":1}],
                 "optionals":[{"id":"b1","name":"b","size":4,"revision":1},
                              {"id":"c1","name":"c","size":4,"revision":1}])");
        world.http.Answer("https://asset/assets/a1", "aaa");
        world.http.Answer("https://asset/assets/b1", "bbbb");
        world.http.Answer("https://asset/assets/c1", "cccc");
    }
    void Offer(const std::string& members) {
        world.http.Answer("https://api/filepackages/models", "{" + members + "}");
    }
    /// What was asked of the content meanwhile.
    Lines Ensure(Packages::Options options, std::optional<bool> agrees = {}) {
        size_t before = world.http.Requests().size();
        auto routine = engine::Dispatcher::Start(Packages::EnsureFilePackages("models", options));
        if (agrees) {
            world.Run(0.5);
            auto* box = dynamic_cast<MessageBox*>(Popup::ActivePopup());
            EXPECT_TRUE(box);
            if (box) *agrees ? box->OnOk() : box->OnCancel();
        }
        EXPECT_TRUE(world.RunUntil([&] {
            world.Settle();
            return routine.Done();
        }));
        Lines asked;
        for (size_t i = before; i < world.http.Requests().size(); ++i) {
            const std::string& url = world.http.Requests()[i].url;
            asked.push_back(url.substr(0, url.find('?')));
        }
        return asked;
    }
    static std::string Text(const char* name) {
        return engine::Files::ReadText(Packages::GetFilePath("models", name)).ValueOr("-");
    }

    static constexpr int64_t never = std::numeric_limits<int64_t>::max();
    const std::string list = "https://api/filepackages/models";
    const std::string assets = "https://asset/assets/";
    engine::TestWorld world;
    engine::SceneObject& canvas = world.Create("Canvas");
};

TEST_F(FilePackagesTest, FetchesOnlyWhatIsMissingOrOld) {
    EXPECT_EQ(Ensure({.minFileSizeForAsk = never, .files = {"b"}}),
              (Lines{list, assets + "a1", assets + "b1"}));
    EXPECT_EQ(Text("a") + Text("b") + Text("c"), "aaabbbb-");
    EXPECT_EQ(Ensure({.files = {"b"}}), Lines());
    EXPECT_EQ(Ensure({.ignoreLocalCache = true, .files = {"b"}}), Lines{list});
    engine::Files::Delete(Packages::GetFilePath("models", "a"));
    EXPECT_EQ(Ensure({.minFileSizeForAsk = never, .files = {"b"}}), Lines{assets + "a1"});
    Offer(R"("requires":[{"id":"a2","name":"a","size":2,"revision":2}])");
    world.http.Answer("https://asset/assets/a2", "AA");
    EXPECT_EQ(Ensure({.ignoreLocalCache = true, .minFileSizeForAsk = never}),
              (Lines{list, assets + "a2"}));
    EXPECT_EQ(Text("a"), "AA");
}

TEST_F(FilePackagesTest, LargeOnesNeedAYes) {
    EXPECT_EQ(Ensure({.minFileSizeForAsk = 10}, false), Lines{list});
    EXPECT_EQ(Text("a"), "-");
    EXPECT_EQ(Ensure({.minFileSizeForAsk = 10}, true).size(), 3U);
}

TEST_F(FilePackagesTest, AFileThatIsCutShortIsNotKept) {
    world.http.Answer("https://asset/assets/a1", "a");
    world.Expect("a has 1 bytes in place of 3");
    Ensure({.minFileSizeForAsk = never});
    EXPECT_EQ(Text("a") + Text("b"), "-bbbb");
    EXPECT_FALSE(Packages::ReadFilePackages("models")->GetDownLoadedFilePath("models", "a"));
}

TEST_F(FilePackagesTest, NamesNeverLeaveThePackage) {
    for (const char* name : {"", ".", "..", "../x", "a/b", "/etc/x", "metadata.json"}) {
        EXPECT_EQ(Packages::GetFilePath("models", name), "") << name;
    }
    for (const char* id : {"", ".", "..", "a/b"}) EXPECT_EQ(Packages::GetPackageDirectory(id), "");
    Offer(R"("requires":[{"id":"a1","name":"../../x","size":3}])");
    world.Expect("../../x");
    EXPECT_EQ(Ensure({.minFileSizeForAsk = never}), Lines{list});
}

TEST_F(FilePackagesTest, APictureThatCannotBeReadIsFetchedAnew) {
    std::vector<uint8_t> picture = engine::EncodePng(engine::Image(2, 2));
    std::string good(picture.begin(), picture.end());
    std::string bad(good.size(), 'x');
    int asked = 0;
    Offer(R"("requires":[{"id":"p","name":"p.png","revision":1,"size":)" +
          std::to_string(good.size()) + "}]");
    world.http.Answer("https://asset/assets/p", [&](const engine::HttpRequest&) {
        return engine::HttpResponse{.status = 200, .body = ++asked == 1 ? bad : good};
    });
    auto& shown = engine::SceneObject::Create("Picture", canvas).Add<RoundedRectangle>();
    int completed = 0;
    auto load = [&] {
        QuveloFilePackageExtensions::LoadTextureFilePackage(
            shown, "models", "p.png", [&] { ++completed; }, true);
    };
    load();
    ASSERT_TRUE(world.RunUntil([&] {
        world.Settle();
        return completed == 1;
    }));
    EXPECT_EQ(asked, 2);
    ASSERT_TRUE(shown.texture);
    shown.texture = nullptr;
    load();
    EXPECT_TRUE(shown.texture);
    EXPECT_EQ(completed, 1);
}

engine::Routine FetchModel(std::filesystem::path* into) {
    *into = co_await SenseTime::StModelFiles::Installed()("b");
}

TEST_F(FilePackagesTest, WhatRecognisesFacesGetsItsModels) {
    world.http.Answer("https://api/filepackages/SENSETIME",
                      R"({"optionals":[{"id":"b1","name":"b","size":4,"revision":1}]})");
    std::filesystem::path file;
    auto routine = engine::Dispatcher::Start(FetchModel(&file));
    EXPECT_TRUE(world.RunUntil([&] {
        world.Settle();
        return routine.Done();
    }));
    EXPECT_EQ(engine::Files::ReadText(file).ValueOr("-"), "bbbb");
}

}  // namespace
