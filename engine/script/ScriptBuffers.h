#pragma once

#include <cstddef>
#include <memory>

namespace v8 {
class Isolate;
}

namespace engine {

/// What a script's buffers may take, in bytes. V8's classes have no type information, so this is compiled without too.
std::shared_ptr<void> LimitedBuffers(size_t bytes);

}  // namespace engine
