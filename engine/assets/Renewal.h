#pragma once

#include <string>

namespace engine {

/// For people who edit the content while it is used. Main thread.
class Renewal {
public:
    /// The file whose asset is being made; "" outside.
    static std::string FileInHand();
    /// Whoever loads such files from now on gets what stands there then, also while somebody holds what was there.
    static void Forget(std::string_view ending);
};

}  // namespace engine
