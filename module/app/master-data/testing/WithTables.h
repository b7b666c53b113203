#pragma once

#include <gtest/gtest.h>

#include "engine/assets/Resources.h"
#include "module/app/master-data/Table.h"

namespace MasterData {

/// For tests: the built-in content's tables are there as long as this.
class WithTables {
public:
    explicit WithTables(const std::vector<std::string>& names) {
        for (const std::string& name : names) {
            tables_.push_back(
                engine::Resources::Load<AnyTable>(std::string(AnyTable::folder) + name));
            EXPECT_TRUE(tables_.back()) << "content/MasterData has no " << name;
        }
    }

private:
    std::vector<engine::Shared<AnyTable>> tables_;
};

}  // namespace MasterData
