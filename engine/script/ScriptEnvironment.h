#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/base/Answer.h"
#include "engine/script/ScriptClass.h"

namespace engine {

struct ScriptLimits {
    /// Of work, in one call from us.
    double seconds = 0.1;
    /// Bytes; those of buffers count apart, up to as many.
    size_t memory = 32 << 20;
};

/// Where scripts of others run: they see the language, `require` and what is registered here, nothing else.
/// Main thread only.
class ScriptEnvironment {
public:
    explicit ScriptEnvironment(ScriptLimits limits = {});
    ~ScriptEnvironment();
    ScriptEnvironment(const ScriptEnvironment&) = delete;
    ScriptEnvironment& operator=(const ScriptEnvironment&) = delete;

    /// Found by `require("engine")`, beside `Vector2`, `Vector3`, `Vector4` and `Quaternion`.
    void Register(const ScriptClass& type);
    /// Found by `require(name)`; runs when it is first asked for. The first of a name counts. `require("settle")` is a
    /// function that lets promises go on now; else they do so when a call is through.
    void AddModule(std::string name, std::string source);

    /// Its last value, or "ReferenceError: x is not defined (lift.js:3)". An error while a script runs.
    Result<ScriptValue> Run(std::string_view source, std::string_view name);
    /// The same with a function of this environment.
    Result<ScriptValue> Call(const ScriptFunction& function,
                             const std::vector<ScriptValue>& arguments = {});
    /// When it fails, the functions that it has given us do nothing, and what it has first required runs anew: so it can
    /// be tried again.
    Result<ScriptValue> Try(const ScriptFunction& function,
                            const std::vector<ScriptValue>& arguments = {});
    /// The code of an error: it was stopped, since it took too long.
    static constexpr int tooLong = 1;

    /// It ended because its scripts took more memory than they may, were stopped again and again, or couldn't be
    /// stopped: nothing runs any more.
    bool Ended() const;
    /// For the log.
    const std::string& WhyEnded() const;
    /// Some ends can't be cleaned up, and what those scripts held stays. False after some of them: then the process has
    /// to begin anew before others may run.
    static bool MayBegin();

    struct State;

private:
    std::shared_ptr<State> state_;
};

}  // namespace engine
