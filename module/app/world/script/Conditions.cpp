/*
 * Holds the conditions that maps can list: comparisons of numbers and texts, head counts in zones,
 * quest states, a worn thing and the service's region. They answer in Ask from the state at that
 * moment; where Ask gives nothing, ConditionBase repeats the last answer. Watch ties a condition
 * to what may change its answer and has Refresh ask again. The number comparisons listen from
 * OnEnable and OnReset instead, as they must know whether a change has come yet. ConditionalShow
 * is no condition and decides once, on creation.
 */
#include "module/app/world/script/Conditions.h"

#include <algorithm>

#include "engine/base/Enum.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/app/room-common/AvatarContainer.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world/quest/WorldQuestManager.h"

using namespace QuveloWorld;

ENGINE_COMPONENT(ConditionInteger, "QuveloWorld.ConditionInteger", compareOperator, integerValue1,
                 integerValue2)
ENGINE_COMPONENT(ConditionFloat, "QuveloWorld.ConditionFloat", compareOperator, floatValue1,
                 floatValue2)
ENGINE_COMPONENT(ConditionString, "QuveloWorld.ConditionString", stringValue1, stringValue2)
ENGINE_COMPONENT(ConditionUserCountOnArea, "QuveloWorld.ConditionUserCountOnArea", usersOnAreaName,
                 compareOperator, userCount)
ENGINE_ENUM(ConditionQuests::QuestState, OPEN, CLEAR, REWARD, COMPLETE, COMPLETE_OR_REWARD,
            CLEAR_OR_COMPLETE_OR_REWARD)
ENGINE_COMPONENT(ConditionQuests, "QuveloWorld.ConditionQuests", quests, questState)
ENGINE_ENUM(ConditionQuestJust::QuestState, CLEAR, REWARD, COMPLETE)
ENGINE_COMPONENT(ConditionQuestJust, "QuveloWorld.ConditionQuestJust", quest, questState)
ENGINE_COMPONENT(ConditionContent, "QuveloWorld.ConditionContent", contentId)
ENGINE_COMPONENT(ConditionRegion, "QuveloWorld.ConditionRegion", region)
ENGINE_COMPONENT(ConditionalShow, "QuveloWorld.ConditionalShow", ShowIf)

namespace QuveloWorld {

using engine::Format;
using VezeZurozu::Net::RoomController;

// --- Numbers and texts -----------------------------------------------------------------------------

template <typename Variable, typename T>
void ConditionNumber<Variable, T>::OnEnable() {
    ConditionBase::OnEnable();
    Listen();
}
template <typename Variable, typename T>
void ConditionNumber<Variable, T>::OnReset() {
    // The variables have forgotten their listeners.
    Listen();
    // Comes last, when hasChanged_ is false again: an answer asked for in here is initialValue
    // where useInitialValue is set.
    ConditionBase::OnReset();
}

template <typename Variable, typename T>
void ConditionNumber<Variable, T>::Listen() {
    // Drops the listeners added before, so that enabling and resetting don't make one change count
    // twice.
    listening_.Restart();
    hasChanged_ = false;
    // hasChanged_ is set before Refresh, else Ask would still answer with initialValue.
    auto changed = [this] {
        hasChanged_ = true;
        Refresh();
    };
    if (Left()) Left()->OnChanged.Add(listening_, [changed](const T&) { changed(); });
    Right().Watch(listening_, changed);
}

template <typename Variable, typename T>
std::optional<bool> ConditionNumber<Variable, T>::Ask() {
    // Stands before the test for the left side, so initialValue is given even where no variable is
    // set.
    if (useInitialValue && !hasChanged_) return initialValue;
    if (!Left()) return {};
    // With a variable at 7, GREATER_THAN_OR_EQUAL_TO and a constant 5, the order is "greater" and
    // the answer true. The cast gives both sides the one type that CompareTo asks for.
    return ActionSystemCommon::CompareTo(T(Left()->value()), Right().Get(), compareOperator);
}

template <typename Variable, typename T>
std::string ConditionNumber<Variable, T>::debugString() {
    if (!Left()) return "null";
    return Format("{0}({1}) {2} {3}", Left()->name, Left()->value(),
                  engine::EnumName(compareOperator), Right().Get());
}

// The members are defined here and not in the header, so a comparison of another number type needs
// its own line.
template class ConditionNumber<IntVariable, int32_t>;
template class ConditionNumber<FloatVariable, float>;

std::optional<bool> ConditionString::Ask() {
    if (!stringValue1) return {};
    return stringValue1->value() == stringValue2.Get();
}
void ConditionString::Watch(const engine::Tracked& watch) {
    // Without the left text Ask has no answer, so changes of the right one needn't be heard
    // either.
    if (!stringValue1) return;
    stringValue1->OnChanged.Add(watch, [this](const std::string&) { Refresh(); });
    stringValue2.Watch(watch, [this] { Refresh(); });
}
std::string ConditionString::debugString() {
    if (!stringValue1) return "null";
    return Format("{0}({1}) Equals {2}", stringValue1->name, stringValue1->value(),
                  stringValue2.Get());
}

// --- Players in a zone -----------------------------------------------------------------------------

std::optional<bool> ConditionUserCountOnArea::Ask() {
    // The zone is looked up by name and then kept. While there is none, each Ask tries again, so a
    // zone that appears later is still found.
    if (!area_ && !usersOnAreaName.empty()) area_ = WorldTriggerArea::Find(usersOnAreaName);
    if (!area_) {
        ActionSystemCommon::LogWarning("UserCountOnArea({0}): UpdateValue() - {1} is not found!",
                                       name, usersOnAreaName);
        return {};
    }
    return ActionSystemCommon::CompareTo(int32_t(area_->Users().size()), userCount.Get(),
                                         compareOperator);
}
void ConditionUserCountOnArea::Watch(const engine::Tracked& watch) {
    // The event is common to all zones, hence the test of the name. area_ can't serve for it, as
    // it may still be empty.
    WorldTriggerArea::OnUsersChange().Add(watch, [this](const WorldTriggerArea& area) {
        if (area.Object().name == usersOnAreaName) Refresh();
    });
    userCount.Watch(watch, [this] { Refresh(); });
}
std::string ConditionUserCountOnArea::debugString() {
    return Format("{0} {1} {2}", usersOnAreaName.empty() ? "null" : usersOnAreaName,
                  engine::EnumName(compareOperator), userCount.Get());
}

// --- Quests ----------------------------------------------------------------------------------------

namespace {

// The manager must be there already: without one nothing is added, and the caller hears no quest
// news through this watch.
void HearOfQuests(const engine::Tracked& watch, const std::function<void()>& changed) {
    auto* manager = RoomController::Find<WorldQuestManager>();
    if (!manager) return;
    manager->OnRefresh.Add(watch, [changed](const std::string&, const std::string&) { changed(); });
}

}  // namespace

std::optional<bool> ConditionQuests::Ask() {
    auto* manager = RoomController::Find<WorldQuestManager>();
    // False and not "unknown": without a manager the last answer doesn't stand, unlike in
    // ConditionQuestJust.
    if (!manager) return false;
    // The manager is asked with the enumerator's own name, so COMPLETE_OR_REWARD becomes
    // "complete_or_reward". Renaming an enumerator changes the question.
    auto fitting = manager->GetQuestIDs(engine::Text::Lower(engine::EnumName(questState)));
    // With quests "a" and "b" and fitting ones "a" and "c" the answer is false, as "b" is absent.
    // An empty list of quests is true as soon as any quest of the map fits.
    return !fitting.empty() && std::ranges::all_of(quests, [&](const std::string& quest) {
        return std::ranges::count(fitting, quest) > 0;
    });
}
void ConditionQuests::Watch(const engine::Tracked& watch) {
    HearOfQuests(watch, [this] { Refresh(); });
}
std::string ConditionQuests::debugString() {
    if (quests.empty()) return "empty(" + name + ")";
    return Format("({0} is(are) {1})", engine::Text::Join(quests, ","),
                  engine::EnumName(questState));
}

std::optional<bool> ConditionQuestJust::Ask() {
    auto* manager = RoomController::Find<WorldQuestManager>();
    if (!manager || quest.empty()) return {};
    const auto& latest = manager->LatestNews();
    // Upper and lower case don't matter here, so news of "clear" fits CLEAR; the quest's own name
    // must match exactly.
    return latest.quest == quest &&
           engine::Text::Equal(latest.what, engine::EnumName(questState), engine::LetterCase::Any);
}
void ConditionQuestJust::Watch(const engine::Tracked& watch) {
    HearOfQuests(watch, [this] { Refresh(); });
}
std::string ConditionQuestJust::debugString() {
    if (quest.empty()) return "empty(" + name + ")";
    return Format("({0} is just {1})", quest, engine::EnumName(questState));
}

// --- What the user wears ---------------------------------------------------------------------------

void ConditionContent::OnAwake() {
    // The flag is set before the lookup starts, because the callback's Refresh comes back here
    // through Ask. An empty contentId leaves it unset.
    if (contentId.empty() || std::exchange(isLookedUp_, true)) return;
    QuveloContentsExtention::FindContentAsync(contentId).Then(
        *this, [this](const engine::Result<QuveloContent>& found) {
            // A failed lookup also ends as None. It isn't tried again, and Ask has no answer from
            // then on.
            property_ = found ? found->property : QuveloPropertyFlag::None;
            Refresh();
        });
}
std::optional<bool> ConditionContent::Ask() {
    // Starts the lookup for a condition that no script has awoken; later calls return at once.
    OnAwake();
    auto* avatar = WorldPlayerRegistry::Local<VezeZurozu::Net::AvatarContainer>();
    if (!avatar || property_.value_or(QuveloPropertyFlag::None) == QuveloPropertyFlag::None) {
        return {};
    }
    // The context's metadata goes first; the avatar's own serves only while it has no context.
    const auto& description = avatar->context() ? avatar->context()->Metadata : avatar->Metadata();
    // Finding contentId anywhere in the text is enough, whatever the case: "Hat_A" is found in
    // "hat_a,red".
    return engine::Text::Lower(description.Get(*property_))
        .contains(engine::Text::Lower(contentId));
}
// Reading value() over and over changes only now_, not the value told to listeners, so Refresh can
// still report the difference.
void ConditionContent::Watch(const engine::Tracked& watch) {
    // Avatars change in many ways, and are others after a change of mode.
    engine::Watch(watch, [this] { return value(); }, [this](bool) { Refresh(); });
}
std::string ConditionContent::debugString() {
    return contentId.empty() ? "empty(" + name + ")" : "(I have " + contentId + ")";
}

// --- The service's region --------------------------------------------------------------------------

std::optional<bool> ConditionRegion::Ask() {
    // Read anew each time but not watched: a change of region shows at the next question, and
    // listeners aren't told of it.
    return QuveloRuntimeSettings::Active().region == region;
}
std::string ConditionRegion::debugString() {
    return "(Region is " + engine::EnumName(region) + ")";
}

void ConditionalShow::OnCreate() {
    Object().SetActive(QuveloRuntimeSettings::Active().region == ShowIf);
}

}  // namespace QuveloWorld
