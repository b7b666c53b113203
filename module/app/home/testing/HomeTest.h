#pragma once

#include <gtest/gtest.h>

#include "engine/assets/Resources.h"
#include "engine/base/Files.h"
#include "engine/device/Screen.h"
#include "engine/scene/Template.h"
#include "engine/testing/EveryPhone.h"
#include "engine/testing/Pictures.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/app/home/cards/CardsController.h"
#include "module/app/popup/Popup.h"

/// A screen in English and a signed-in user who has 1,000 coins and 10 vokks.
class HomeTest : public testing::Test {
protected:
    HomeTest() {
        auto english = engine::Resources::Load<Localization::LocalizationSet>("texts/English");
        Localization::Initialize(SystemLanguage::English, {&english, 1});
        screen.Add<engine::Canvas>();
        TemplateFactory::templateCanvas() = TemplateFactory::templateTopCanvas() = screen;
        auto& ground = world.Create("Ground");
        ground.Add<engine::Canvas>().order = -1;
        ground.Add<engine::Picture>().color = engine::Color::Parse("#EEF1F8").value();
        Turn(true);
        QuveloRuntimeSettings::Active().APIHost = QuveloService::hosts().API = "https://api";
        QuveloAccountUser::Apply(R"({"user": {"userId": "u1", "coin": 1000, "vokk": 10}})");
        world.shell.Answer("canAttendance", false);
        // The catalogue's documents.
        world.http.Answer("https://api/v2/contents/version", "{}");
        world.http.Answer("https://api/properties/", "{}");
        // It says nothing of the account.
        world.http.Answer("https://api/AccountUser_v5", "{}");
        // "https://pictures/clothes/HAT_01.png" is that file of the content.
        world.http.Answer("https://pictures/", [](const engine::HttpRequest& request) {
            auto file = engine::Files::ReadText(engine::Resources::File(request.url.substr(17)));
            return engine::HttpResponse{.status = 200, .body = file.ValueOr("")};
        });
    }

    /// As the user would turn the phone. The application's canvas has 750 units at its shorter side, on tablets too.
    void Turn(bool isUpright) {
        QuveloScreen::SetOrientation(isUpright ? engine::Orientation::Portrait
                                               : engine::Orientation::LandscapeLeft);
        world.Step();
        QuveloScreen::SetSize({engine::Screen::Width(), engine::Screen::Height()});
        auto& canvas = *screen.Get<engine::Canvas>();
        canvas.design = isUpright ? engine::Vector2(750, 1334) : engine::Vector2(1334, 750);
        canvas.match = isUpright ? 0.F : 1.F;
    }

    QuveloUserInfo& User() { return QuveloUserInfo::Instance(); }

    /// From now on the service answers that request with success and this JSON object.
    void Answer(const std::string& request, std::string json) {
        json.insert(json.find('{') + 1,
                    json == "{}" ? R"("isSuccess": true)" : R"("isSuccess": true, )");
        world.http.Answer("https://api/" + request, json);
    }
    void Refuse(const std::string& request, const std::string& code) {
        world.http.Answer("https://api/" + request,
                          R"({"isSuccess": false, "errorCode": ")" + code + "\"}");
    }
    /// Each one is watched to its end.
    void ShowAdverts() {
        world.shell.Answer("onShow", [this](std::span<const engine::ShellValue> values) {
            ++adverts;
            values[1].To<std::shared_ptr<engine::ShellHandler>>()->FromShell("onShowCallback", {2});
            return engine::ShellValue();
        });
    }
    /// How often it was sent.
    size_t Sent(const std::string& request) {
        return size_t(std::ranges::count_if(world.http.Requests(), [&](const auto& sent) {
            return sent.url.starts_with("https://api/" + request);
        }));
    }

    /// A list of cards over the whole screen.
    CardsController& ShowCards(const std::string& cardsId) {
        auto original = engine::Resources::Load<engine::Template>("home/parts/Cards");
        auto& list = engine::Instantiate(*original, &screen, engine::Keep::Local,
                                         [&cardsId](engine::SceneObject& made) {
                                             made.Get<CardsController>()->cardsId = cardsId;
                                         });
        world.Run(0.1);
        return *list.Get<CardsController>();
    }

    template <typename T>
    T& Open() {
        T& popup = *PopupExtensions::OpenPopuphPage<T>();
        world.Run(0.5);
        return popup;
    }
    /// The last one that opened; fails the test when it is another one.
    template <typename T>
    T* Top() {
        auto* popup = dynamic_cast<T*>(Popup::ActivePopup());
        EXPECT_TRUE(popup);
        return popup;
    }
    static void Click(engine::SceneObject& object) {
        object.Get<engine::Button>()->clicked.Raise();
    }

    /// Upright and wide, against "pictures/Name.png" and "pictures/NameWide.png" in that folder of the home.
    void ExpectLook(const std::string& folder, const std::string& name) {
        for (bool isUpright : {true, false}) {
            Turn(isUpright);
            // What is still being loaded comes, however busy the machine is.
            for (int i = 0; i < 3; ++i) {
                world.Run(0.1);
                world.Settle();
            }
            engine::ExpectPicture(world.Picture(), "module/app/home/" + folder + "/pictures/" +
                                                       name + (isUpright ? ".png" : "Wide.png"));
        }
        Turn(true);
        engine::ExpectFitsEveryPhone(world, name, [this](bool isUpright) {
            Turn(isUpright);
            // Prices that have just come into view take no taps.
            world.Run(0.6);
        });
    }

    engine::TestWorld world;
    engine::SceneObject& screen = world.Create("Screen");
    int adverts = 0;
};
