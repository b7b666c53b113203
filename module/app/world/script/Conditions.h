#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO/description/QuveloMetadata.h"
#include "module/app/world/area/WorldTriggerArea.h"
#include "module/app/world/script/ConditionBase.h"

namespace QuveloWorld {

/// Compares two numbers. With `useInitialValue` it answers `initialValue` until one of them changes.
template <typename Variable, typename T>
class ConditionNumber : public ConditionBase {
public:
    using COMPARE_OP = ActionSystemCommon::COMPARE_OP;
    COMPARE_OP compareOperator = COMPARE_OP::EQUAL;

    std::string debugString() override;
    void OnEnable() override;
    void OnReset() override;

protected:
    std::optional<bool> Ask() override;
    virtual const engine::Shared<Variable>& Left() const = 0;
    virtual const ActionSystemCommon::Value<Variable, T>& Right() const = 0;

private:
    void Listen();

    engine::Scope listening_;
    bool hasChanged_ = false;
};

class ConditionInteger : public ConditionNumber<IntVariable, int32_t> {
public:
    engine::Shared<IntVariable> integerValue1;
    IntValue integerValue2;

protected:
    const engine::Shared<IntVariable>& Left() const override { return integerValue1; }
    const IntValue& Right() const override { return integerValue2; }
};

class ConditionFloat : public ConditionNumber<FloatVariable, float> {
public:
    engine::Shared<FloatVariable> floatValue1;
    FloatValue floatValue2;

protected:
    const engine::Shared<FloatVariable>& Left() const override { return floatValue1; }
    const FloatValue& Right() const override { return floatValue2; }
};

/// Two texts are the same, letter for letter.
class ConditionString : public ConditionBase {
public:
    engine::Shared<StringVariable> stringValue1;
    StringValue stringValue2;

    std::string debugString() override;

protected:
    std::optional<bool> Ask() override;
    void Watch(const engine::Tracked& watch) override;
};

/// How many players are in a zone, which is named by its object.
class ConditionUserCountOnArea : public ConditionBase {
public:
    std::string usersOnAreaName;
    ActionSystemCommon::COMPARE_OP compareOperator = ActionSystemCommon::COMPARE_OP::EQUAL;
    IntValue userCount;

    std::string debugString() override;

protected:
    std::optional<bool> Ask() override;
    void Watch(const engine::Tracked& watch) override;

private:
    engine::Ref<WorldTriggerArea> area_;
};

/// All these quests of the map stand like that.
class ConditionQuests : public ConditionBase {
public:
    enum class QuestState : int32_t {
        OPEN,
        CLEAR,
        REWARD,
        COMPLETE,
        COMPLETE_OR_REWARD,
        CLEAR_OR_COMPLETE_OR_REWARD
    };
    std::vector<std::string> quests;
    QuestState questState = QuestState::CLEAR_OR_COMPLETE_OR_REWARD;

    std::string debugString() override;

protected:
    std::optional<bool> Ask() override;
    void Watch(const engine::Tracked& watch) override;
};

/// True from the moment in which that happens to the quest until there is other news of quests.
class ConditionQuestJust : public ConditionBase {
public:
    enum class QuestState : int32_t { CLEAR, REWARD, COMPLETE };
    std::string quest;
    QuestState questState = QuestState::CLEAR;

    std::string debugString() override;

protected:
    std::optional<bool> Ask() override;
    void Watch(const engine::Tracked& watch) override;
};

/// The user's avatar wears that.
class ConditionContent : public ConditionBase {
public:
    std::string contentId;

    std::string debugString() override;
    void OnAwake() override;

protected:
    std::optional<bool> Ask() override;
    void Watch(const engine::Tracked& watch) override;

private:
    /// What kind of thing it is; `None` for an unknown one, empty until the catalogue has said so.
    std::optional<QuveloPropertyFlag> property_;
    bool isLookedUp_ = false;
};

class ConditionRegion : public ConditionBase {
public:
    using ServiceRegion = QuveloRuntimeSettings::ServiceRegion;
    ServiceRegion region = ServiceRegion::Global;

    std::string debugString() override;

protected:
    std::optional<bool> Ask() override;
};

/// Its object is there in one region only.
class ConditionalShow : public engine::Component {
public:
    ConditionRegion::ServiceRegion ShowIf = ConditionRegion::ServiceRegion::Global;

    void OnCreate() override;
};

}  // namespace QuveloWorld
