/*
 * Sets up a simulated world for tests of the regional services: a registered user is written into
 * the shared user info, and requests to the regional host are answered by a server object in the
 * same process. A test starts an Answer or a routine and hands it to Wait, which runs the world
 * until the result is there. Tests that show popups call OpenScreen first.
 */
#pragma once

#include <optional>
#include <stdexcept>
#include <string>

#include "engine/assets/Resources.h"
#include "engine/device/Screen.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Canvas.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/content/TemplateFactory.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/FitDesign.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "servers/regional/RegionalServer.h"

namespace QuveloHesparo {

/// The user "me", a creator, before the services of `RegionalServer`.
class RegionalTest : public testing::Test {
protected:
    explicit RegionalTest(engine::WorldOptions options = {}) : world(std::move(options)) {
        auto& user = QuveloUserInfo::Instance();
        user.userId = "me";
        user.hashCode = "me-code";
        user.name = "Me";
        user.isRegistered = true;
        // The host is read once, here: a test that changes the setting later isn't answered under
        // the new one.
        world.http.Answer(
            QuveloRuntimeSettings::Active().regionalHost,
            [this](const engine::HttpRequest& request) { return service.Answer(request); });
    }

    /// The result, once it is there.
    template <typename T>
    engine::Result<T> Wait(engine::Answer<T> answer) {
        // What never comes is an error like any other here, while the Wait for routines has no
        // place for one and throws.
        if (!world.RunUntil([&] { return answer.Ready(); }, 60)) return engine::Error{"never came"};
        return answer.Get();
    }
    template <typename T>
    T Wait(engine::RoutineOf<T> routine) {
        // Filled by Keep when the routine has ended. The optional tells "not yet" from a result
        // that is false or empty.
        std::optional<T> value;
        engine::Dispatcher::Start(Keep(std::move(routine), &value));
        if (!world.RunUntil([&] { return value.has_value(); }, 60))
            throw std::logic_error("it never ended");
        return *value;
    }

    /// By the shell, through the listener that comes last.
    void AnswerLater(const std::string& question, const std::string& method,
                     const std::string& answer) {
        world.shell.Answer(question, [=](std::span<const engine::ShellValue> values) {
            // The listener is called within the question itself, before that returns, and has to
            // be the last value.
            values.back().To<std::shared_ptr<engine::ShellHandler>>()->FromShell(method, {answer});
            return engine::ShellValue();
        });
    }

    /// Popups open on it, in English, as on an upright phone.
    engine::SceneObject& OpenScreen() {
        auto english = engine::Resources::Load<Localization::LocalizationSet>("texts/English");
        Localization::Initialize(SystemLanguage::English, {&english, 1});
        engine::SceneObject& screen = world.Create("Screen");
        auto& canvas = screen.Add<engine::Canvas>();
        TemplateFactory::templateCanvas() = TemplateFactory::templateTopCanvas() = screen;
        QuveloScreen::SetOrientation(engine::Orientation::Portrait);
        // The step lies between setting the orientation and reading the screen's size, and
        // FitDesign comes after the size is set.
        world.Step();
        QuveloScreen::SetSize({engine::Screen::Width(), engine::Screen::Height()});
        FitDesign(canvas, true);
        return screen;
    }

    engine::TestWorld world;
    RegionalServer service;

private:
    // A static function with parameters, since these live in the routine's frame; the captures of
    // a lambda would end with the lambda.
    template <typename T>
    static engine::Routine Keep(engine::RoutineOf<T> routine, std::optional<T>* value) {
        *value = co_await std::move(routine);
    }
};

}  // namespace QuveloHesparo
