#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "module/app/world-protocol/Quests.h"
#include "module/app/world-protocol/common.pb.h"

namespace QuveloWorld {

/// One of the user's quests: how far it is, and what the tables say about it. It never changes; progress brings another
/// one in its place.
struct WorldQuest {
    static constexpr std::string_view Daily = "daily";
    /// How its actions count together.
    enum class Kind : uint8_t { Each, All, Different, Steps };

    qwcommonpb::Quest record;
    /// `Daily`, or the achievements' category.
    std::string category;
    std::string group;
    Kind kind = Kind::Each;
    /// Null for a quest that our tables lack.
    std::shared_ptr<const QuestRules> rules;

    static std::shared_ptr<const WorldQuest> Make(const qwcommonpb::Quest& record,
                                                  const std::string& category,
                                                  const std::string& group);
    /// The same quest as the server tells it now.
    std::shared_ptr<const WorldQuest> With(const qwcommonpb::Quest& told) const;

    const std::string& Id() const { return record.questid(); }
    bool IsClear() const { return ::IsClear(record, rules.get()); }
    bool HasReward() const { return IsClear() && !record.reward(); }
    bool HasType(std::string_view type) const { return ::HasType(rules.get(), type); }
    /// Already counted, when each value counts once.
    bool HasCounted(const std::string& parameter) const;
    /// It can be done in the map that is there.
    bool IsHere() const;
};
using QuestPtr = std::shared_ptr<const WorldQuest>;
using QuestList = std::vector<QuestPtr>;

/// Null for an unknown one.
QuestPtr FindQuest(const QuestList& quests, std::string_view id);

}  // namespace QuveloWorld
