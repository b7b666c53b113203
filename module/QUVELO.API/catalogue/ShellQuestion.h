#pragma once

// What the lookups in the shell's catalogue share. For .cpp files: it brings the field tables.

#include <string>
#include <vector>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/jobs/Jobs.h"
#include "engine/scene/Routine.h"
#include "engine/shell/ShellValue.h"
#include "module/host-bridge/NativeProxy.h"

/// Calls a method of the shell whose listener comes last and hears a text later. A shell that stays silent for a
/// minute has answered "".
engine::Answer<std::string> AskShell(const Plugins::NativeRenderer::NativeProxy& bridge,
                                     const std::string& method, const std::string& answer,
                                     std::vector<engine::ShellValue> values);

/// A new record for "" and, with an error in the log, for what can't be read. Any thread.
template <typename T>
T ReadRecord(std::string_view text) {
    if (text.empty()) return {};
    engine::Result<engine::Json> json = engine::Json::Parse(text);
    if (!json) engine::Log::Error(json.Error().text);
    return engine::FromJson<T>(json.ValueOr({}));
}
/// Large ones are read on a worker.
template <typename T>
engine::RoutineOf<T> ReadRecordLater(std::string text) {
    constexpr size_t large = 64 << 10;
    if (text.size() < large) co_return ReadRecord<T>(text);
    auto read = [text = std::move(text)] { return ReadRecord<T>(text); };
    co_return (co_await engine::Jobs::Run(std::move(read))).ValueOr({});
}

/// Starts it. A failure in it, like a shell without the method, is an error too.
template <typename T>
engine::Answer<T> AnswerOf(engine::RoutineOf<engine::Result<T>> work) {
    using Work = engine::RoutineOf<engine::Result<T>>;
    engine::Promise<T> promise;
    auto run = [](engine::Promise<T> to, Work running) -> engine::Routine {
        try {
            to.Give(co_await std::move(running));
        } catch (const std::exception& error) {
            engine::Log::Error(error.what());
            to.Give(engine::Error{error.what()});
        }
    };
    engine::Dispatcher::Start(run(promise, std::move(work)));
    return promise.Answer();
}
