/*
 * Gives V8 zeroed memory for array buffers from a fixed allowance, which shrinks with each
 * allocation and grows again when V8 frees one.
 */
#include <v8.h>

#include <cstdlib>

#include "engine/script/ScriptBuffers.h"

namespace engine {

namespace {

class Buffers final : public v8::ArrayBuffer::Allocator {
public:
    explicit Buffers(size_t bytes) : left_(bytes) {}

    void* Allocate(size_t length) override {
        if (length > left_) return nullptr;
        // Length 0 still gets one byte, so that a null pointer always means a refusal.
        void* memory = std::calloc(length ? length : 1, 1);
        if (memory) left_ -= length;
        return memory;
    }
    void* AllocateUninitialized(size_t length) override { return Allocate(length); }
    void Free(void* data, size_t length) override {
        std::free(data);
        left_ += length;
    }

private:
    size_t left_;
};

}  // namespace

std::shared_ptr<void> LimitedBuffers(size_t bytes) {
    return std::shared_ptr<v8::ArrayBuffer::Allocator>(new Buffers(bytes));
}

}  // namespace engine
