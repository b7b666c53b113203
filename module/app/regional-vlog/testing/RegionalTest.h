#pragma once

#include <optional>
#include <stdexcept>
#include <string>

#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/regional-vlog/testing/RegionalServer.h"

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
        world.http.Answer(
            QuveloRuntimeSettings::Active().regionalHost,
            [this](const engine::HttpRequest& request) { return service.Answer(request); });
    }

    /// The result, once it is there.
    template <typename T>
    engine::Result<T> Wait(engine::Answer<T> answer) {
        if (!world.RunUntil([&] { return answer.Ready(); }, 60)) return engine::Error{"never came"};
        return answer.Get();
    }
    template <typename T>
    T Wait(engine::RoutineOf<T> routine) {
        std::optional<T> value;
        engine::Dispatcher::Start(Keep(std::move(routine), &value));
        if (!world.RunUntil([&] { return value.has_value(); }, 60))
            throw std::logic_error("it never ended");
        return *value;
    }

    engine::TestWorld world;
    RegionalServer service;

private:
    template <typename T>
    static engine::Routine Keep(engine::RoutineOf<T> routine, std::optional<T>* value) {
        *value = co_await std::move(routine);
    }
};

}  // namespace QuveloHesparo
