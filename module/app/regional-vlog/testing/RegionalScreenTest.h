#pragma once

#include <filesystem>

#include "engine/base/Files.h"
#include "engine/testing/Pictures.h"
#include "module/app/popup/Popup.h"
#include "module/app/regional-vlog/testing/RegionalTest.h"

namespace QuveloHesparo {

/// The same on a phone in English, whose user looks like somebody and has all videos of the templates.
class RegionalScreenTest : public RegionalTest {
protected:
    RegionalScreenTest() {
        OpenScreen();
        // Videos don't come through the test's network.
        for (const char* kept : {"quvelo/assets/vlog", "quvelo/vlog/template"}) {
            auto folder = engine::Files::In(engine::Folder::Cache) / kept;
            std::filesystem::create_directories(folder);
            for (const auto& file : std::filesystem::directory_iterator("servers/regional/store"))
                if (file.path().extension() == ".mp4")
                    std::filesystem::copy_file(file.path(), folder / file.path().filename());
        }
        auto& me =
            QuveloUserInfo::Instance().character.emplace(Quvelo::QuveloMetadata::CreateDefault());
        me.Set(QuveloPropertyFlag::Hair, "@HAR_07");
        me.Set(QuveloPropertyFlag::ClothesShoes, "@SHO_00");
        QuveloRuntimeSettings::Active().APIHost = "https://api";
    }

    /// Also for what workers and the network do.
    void Wait() {
        for (int i = 0; i < 6; ++i) {
            world.Run(0.2);
            world.Settle();
        }
    }
    using RegionalTest::Wait;
    void Until(const std::function<bool()>& test) {
        EXPECT_TRUE(world.RunUntil(
            [&] {
                world.Settle();
                return test();
            },
            60));
    }
    /// The shell, through the listener that comes last.
    void AnswerLater(const std::string& question, const std::string& method,
                     const std::string& answer) {
        world.shell.Answer(question, [=](std::span<const engine::ShellValue> values) {
            values.back().To<std::shared_ptr<engine::ShellHandler>>()->FromShell(method, {answer});
            return engine::ShellValue();
        });
    }
    template <typename T>
    static T* Top() {
        return dynamic_cast<T*>(Popup::ActivePopup());
    }
};

}  // namespace QuveloHesparo
