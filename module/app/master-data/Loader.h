#pragma once

#include <string>
#include <vector>

#include "engine/base/Answer.h"

namespace MasterData {

/// Brings tables by name and holds them for those who need them. Main thread.
class Loader {
public:
    using Names = std::vector<std::string>;

    /// Answers with the names that failed; at once when all are there already. Who loads a table releases it again.
    static engine::Answer<Names> Load(Names names);
    static void Release(const Names& names);

    /// These go with the room.
    static void Stash(const Names& names);
    static void Unstash();
};

}  // namespace MasterData
