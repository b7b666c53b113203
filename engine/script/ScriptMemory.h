#pragma once

#include <cstddef>
#include <memory>

namespace v8 {
class Platform;
}

namespace engine {

/// What V8 takes of the machine's memory, besides what a script's own limits count. Main thread only. V8's classes have
/// no type information, so this is compiled without too.
class ScriptMemory {
public:
    /// For a script's buffers, that many bytes.
    static std::shared_ptr<void> Buffers(size_t bytes);
    /// The same platform, but its memory is counted, and whoever is about to end the process calls `onFatal` before.
    static v8::Platform& Counted(v8::Platform& platform, void (*onFatal)());

    /// While it lives, V8 gets no more until somebody has `most` bytes, whose `own` ones are counted on.
    class Limit {
    public:
        Limit(size_t& own, size_t most);
        ~Limit();
        Limit(const Limit&) = delete;

    private:
        size_t& taken_;
        const size_t before_;
        const size_t outer_;
    };
};

}  // namespace engine
