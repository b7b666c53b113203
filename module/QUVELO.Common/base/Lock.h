#pragma once

#include <functional>

#include "engine/scene/Waits.h"

namespace VezeZurozu::Net {

/// A busy flag that frees itself after a while: screens use it to ignore repeated taps.
class Lock {
public:
    /// False when it is locked. With a time-out above 0 it is then locked for so many seconds.
    bool Get(float timeout) {
        if (locked_) return false;
        if (!(timeout > 0)) return true;
        locked_ = true;
        timer_ = engine::After(scope_, timeout, [this] { locked_ = false; });
        return true;
    }
    void Dispose() {
        timer_.End();
        locked_ = false;
    }
    explicit operator bool() const { return locked_; }

private:
    engine::Scope scope_;
    engine::Connection timer_;
    bool locked_ = false;
};

/// Runs one action at the start of a block and another at its end. Disposed by hand, it runs the end
/// action then, each time.
class Scope {
public:
    Scope(std::function<void()> begin, std::function<void()> end, bool autoStart = true)
        : onBegin(std::move(begin)), onEnd(std::move(end)) {
        if (autoStart) Begin();
    }
    Scope(const Scope&) = delete;
    Scope& operator=(const Scope&) = delete;
    ~Scope() {
        if (!disposed_) Dispose();
    }
    void Begin() const {
        if (onBegin) onBegin();
    }
    void Dispose() {
        disposed_ = true;
        if (onEnd) onEnd();
    }

    std::function<void()> onBegin;
    std::function<void()> onEnd;

private:
    bool disposed_ = false;
};

}  // namespace VezeZurozu::Net
