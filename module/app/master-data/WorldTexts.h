#pragma once

#include <map>
#include <string>
#include <vector>

#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/master-data/Table.h"

namespace MasterData {

/// The table "WorldLocalization": a row for each text, a column for each language. Keeps the texts in the
/// application's language, and in English where those are missing.
class WorldTexts : public AnyTable, public IWorldTexts {
public:
    /// "key", "English", "Korean" and so on.
    std::vector<std::map<std::string, std::string>> rows;

    void OnEnable() override;
    const std::string* Find(std::string_view key) const override;

private:
    std::map<std::string, std::string, std::less<>> texts_;
};

}  // namespace MasterData
