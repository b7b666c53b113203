/*
 * Decides whether something the user did counts for a quest, and which parameters to report for
 * it. Evaluate picks a way of counting by the quest's kind, and that way runs the quest's actions
 * through Check. Check finds the test for an action's type in a table; the test reads the event,
 * the local avatar's present state, or both. An empty optional means that a condition isn't met,
 * while an empty string is a valid report.
 */
#include "module/app/world/quest/QuestChecks.h"

#include <algorithm>
#include <functional>
#include <optional>

#include "engine/base/Text.h"
#include "engine/graphics/Camera.h"
#include "engine/scene/Layer.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/app/room-common/AvatarContainer.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world/area/TrackingObject.h"
#include "module/app/world/avatar/AvatarHands.h"
#include "module/app/world/camera/CheckVisibility.h"
#include "module/app/world/gesture/GestureLists.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/movement/QuveloStateController.h"
#include "module/app/world/room/IVehicles.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

namespace {

using engine::Text;
using Action = QuestRules::Action;
/// What to report; nothing when the condition isn't met.
using Met = std::optional<std::string>;

// Letter case doesn't matter: "Lamp" and "lamp" are the same.
bool IsSame(std::string_view a, std::string_view b) { return Text::Lower(a) == Text::Lower(b); }

// --- What the user's avatar is doing ----------------------------------------------------------------

/// "" unless it is a gesture of that kind.
std::string Gesture(std::string_view kind) {
    auto* state = WorldPlayerRegistry::Local<QuveloStateController>();
    bool is = state && state->currState() == QUVELO_STATE::ACTION &&
              state->currAction().starts_with(kind);
    return is ? state->currAction() : "";
}

/// Trying out what others sell doesn't count.
std::string OwnGesture(std::string_view kind) {
    std::string gesture = Gesture(kind);
    if (gesture.empty()) return gesture;
    auto content = QuveloContents::FindContent(gesture);
    // A gesture that the catalogue doesn't know counts; one that it does know has to pass the
    // ownership check.
    return !content || GestureLists::CheckHasItem(*content) ? gesture : "";
}

std::string VehicleName() {
    auto* vehicles = RoomController::Find<IVehicles>();
    // Without vehicles in the room, or without one for this account, the name is "", which
    // IfWished takes as not met.
    const auto* vehicle = vehicles ? vehicles->Of(Account::id()) : nullptr;
    return vehicle ? vehicle->name : "";
}

/// "" for empty hands.
std::string HeldThing() {
    auto* hands = WorldPlayerRegistry::Local<AvatarHands>();
    return hands ? hands->AttachObject() : "";
}

/// As the avatar looks now, without one as it came.
const Quvelo::QuveloMetadata& LookOf(const AvatarContainer& container) {
    return container.context() ? container.context()->Metadata : container.Metadata();
}

std::vector<std::string> Clothes() {
    std::vector<std::string> clothes;
    auto* container = WorldPlayerRegistry::Local<AvatarContainer>();
    if (!container) return clothes;
    for (QuveloPropertyFlag flag : QuveloPropertyFlags::Editable()) {
        if (QuveloPropertyFlags::Attribute(flag)->group != QuveloPropertyGroupFlag::Clothes)
            continue;
        std::string value = LookOf(*container).Get(flag);
        // The two marks are dropped so that the rest can be compared with the plain names in an
        // action's parameter: "shirt@1#" becomes "shirt1".
        std::erase_if(value, [](char letter) { return letter == '@' || letter == '#'; });
        if (!value.empty()) clothes.push_back(value);
    }
    return clothes;
}

// --- What is on a picture ---------------------------------------------------------------------------

using Tracked = std::vector<QuestTrackingObject*>;

// No value when the object has no avatar container; OfSex then leaves that person out.
std::optional<bool> IsMale(const engine::SceneObject& avatar) {
    auto* container = avatar.Get<AvatarContainer>();
    return container ? std::optional(LookOf(*container).IsMale) : std::nullopt;
}

/// The others whose avatar is a man or a woman as the user's is, or not.
Tracked OfSex(bool isSame) {
    Tracked others = AllOfKinds<QuestTrackingObject>({QuestTrackingObject::REMOTE});
    PlayerInfo* me = WorldPlayerRegistry::Local();
    auto mine = me && me->object ? IsMale(*me->object) : std::nullopt;
    std::erase_if(others, [&](const QuestTrackingObject* other) {
        auto theirs = IsMale(other->Object());
        // If either side is unknown, the other person drops out of both lists. Otherwise, with
        // isSame false and a male user, another man gives true != false and is removed, while a
        // woman gives false != false and stays.
        return !mine || !theirs || (*mine == *theirs) != isSame;
    });
    return others;
}

// Reads who or what has to be on the picture, such as "people" or "object:Lamp". No value means
// that the detail isn't understood or the user's hands don't fit it; an empty list means that it
// is understood but nobody fits now.
std::optional<Tracked> Wanted(const std::string& detail) {
    auto people = [] {
        return AllOfKinds<QuestTrackingObject>(
            {QuestTrackingObject::LOCAL, QuestTrackingObject::REMOTE});
    };
    auto parts = Text::Split(detail, ':');
    if (parts.size() == 1) {
        if (detail == "people") return people();
        if (detail == "othersex" || detail == "samesex") return OfSex(detail == "samesex");
        return std::nullopt;
    }
    if (parts[0] == "object") return AllOfKinds<QuestTrackingObject>({parts[1]});
    auto* mine = WorldPlayerRegistry::Local<AvatarHands>();
    // When the user holds something else, this falls through to the next check, which ends without
    // a value, so the picture doesn't count.
    if (parts[0] == "my_attachobject" && mine && IsSame(mine->SeenObject(), parts[1])) {
        return AllOfKinds<QuestTrackingObject>({QuestTrackingObject::LOCAL});
    }
    if (parts[0] != "people_attachobject") return std::nullopt;
    Tracked holders = people();
    // Everyone whose hands are empty, missing or hold another thing is dropped; the user stays in
    // when the thing fits.
    std::erase_if(holders, [&](const QuestTrackingObject* person) {
        auto* hands = person->Object().Get<AvatarHands>();
        return !hands || !IsSame(hands->AttachObject(), parts[1]);
    });
    return holders;
}

// The range is the object's own cameraDistance, so objects can differ in how near the camera must
// be. The inverted mask takes in all layers but the two named ones.
bool IsSeen(const QuestTrackingObject* object, engine::Vector3 eye) {
    CheckVisibility::Look look{.viewPortWidth = 0.75F,
                               .viewPortHeight = 0.78F,
                               .range = object->cameraDistance,
                               .layerMask = ~engine::Layer::Mask({"Water", "IgnoreRaycast"})};
    // The collider is tested first because the raycast needs one; an object without it doesn't
    // count as seen.
    return object->GetCollider() &&
           CheckVisibility::ComplexRaycast(eye, object->GetCollider(), look);
}

bool IsOnPicture(const Action& action) {
    auto count = Text::Read<int32_t>(action.parameter);
    auto wanted = Wanted(action.detail);
    engine::Camera* camera = engine::Camera::Main();
    // The cheap tests come before any raycast. With parameter "3" and two candidates the answer is
    // already no.
    if (!count || !wanted || !camera || int(wanted->size()) < *count) return false;
    engine::Vector3 eye = camera->Object().Position();
    int seen = 0;
    for (const QuestTrackingObject* object : *wanted) {
        // The count is compared first, so no more rays are cast once enough objects are seen. With
        // parameter "2" and five people in view, the search ends with the second one.
        if (seen < *count && IsSeen(object, eye)) ++seen;
    }
    return seen >= *count;
}

// --- The conditions ---------------------------------------------------------------------------------

Met If(bool isMet, const std::string& value) { return isMet ? Met(value) : std::nullopt; }
/// The wished value, or any when none is wished.
Met IfWished(const Action& action, const std::string& value) {
    // An empty value doesn't pass in either case. What is reported is the value as it came, not
    // the spelling in the action.
    return If(action.parameter.empty() ? !value.empty() : IsSame(value, action.parameter), value);
}

/// That it has happened is enough.
Met Happened(const Action& action, const QuestEvent& event) {
    return If(event.type == action.type, event.param);
}
/// With that value, or any when none is wished.
Met Value(const Action& action, const QuestEvent& event) {
    return event.type == action.type ? IfWished(action, event.param) : std::nullopt;
}
/// With exactly that value.
Met Named(const Action& action, const QuestEvent& event) {
    // Unlike Value, an empty parameter here is met by an empty event value alone, not by any
    // value.
    return If(event.type == action.type && IsSame(event.param, action.parameter), event.param);
}
/// With that number or a higher one.
Met AtLeast(const Action& action, const QuestEvent& event) {
    auto reached = Text::Read<int32_t>(event.param);
    auto wished = Text::Read<int32_t>(action.parameter);
    // Both texts must be numbers. A parameter "10" is met by "12", and "12" is reported; "9" is
    // refused, although it would come later as text.
    return If(event.type == action.type && reached && wished && *reached >= *wished, event.param);
}
/// "Lamp|on": the object and how it is now.
Met Switched(const Action& action, const QuestEvent& event) {
    auto parts = Text::Split(event.param, '|');
    // With detail "lamp" and parameter "ON", the event "Lamp|on" fits and is reported unchanged. A
    // param without exactly two parts fits nothing.
    return If(event.type == action.type && parts.size() == 2 && IsSame(parts[0], action.detail) &&
                  IsSame(parts[1], action.parameter),
              event.param);
}
/// "camera" counts for pictures of oneself, too.
Met Photographed(const Action& action, const QuestEvent& event) {
    bool isPicture =
        event.type == "cameraself" || (event.type == "camera" && action.type == "camera");
    // The event is tested first, so that rays are cast for pictures alone. An action "cameraself"
    // isn't met by an event "camera".
    return If(isPicture && IsOnPicture(action), event.param);
}
Met Lasted(const Action& action, const QuestEvent& event) {
    auto wished = Text::Read<int32_t>(action.parameter);
    // Seconds are -1 while nobody counts, which is below any wished time from 0 on. With parameter
    // "10" the condition is met from 10 seconds on.
    return If(wished && event.seconds >= *wished, event.param);
}
Met IsAtPlace(const Action& action, const QuestEvent&) {
    // LabelFor gives "" for a player who is elsewhere, so an empty parameter would match nearly
    // any place. The names are compared exactly, letter case included.
    bool is = !action.parameter.empty() &&
              std::ranges::any_of(engine::Scenes::All<ILabeledPlace>(), [&](ILabeledPlace* place) {
                  return place->LabelFor(Account::id()) == action.parameter;
              });
    return If(is, action.parameter);
}
Met Floats(const Action&, const QuestEvent& event) {
    auto* character = WorldPlayerRegistry::Local<CharacterMovementController>();
    return If(character && character->IsJumpingState(), event.param);
}
Met WearsOne(const Action& action, const QuestEvent& event) {
    auto clothes = Clothes();
    // The parameter is a list such as "a,b", and one worn piece is enough. Names are compared
    // exactly, so a space after the comma would become part of the name.
    return If(std::ranges::any_of(
                  Text::Split(action.parameter, ','),
                  [&](const std::string& one) { return std::ranges::count(clothes, one) > 0; }),
              event.param);
}
Met WearsAll(const Action& action, const QuestEvent& event) {
    auto clothes = Clothes();
    // With "a,b" and just "a" worn this fails, where WearsOne would pass.
    return If(std::ranges::all_of(
                  Text::Split(action.parameter, ','),
                  [&](const std::string& one) { return std::ranges::count(clothes, one) > 0; }),
              event.param);
}

struct Condition {
    std::string_view type;
    // A plain function pointer, so that the table can be constexpr. The lambdas below convert to
    // it because they capture nothing; their `auto&` parameters become the const references named
    // here.
    Met (*test)(const Action& action, const QuestEvent& event);
};
// The tests of the upper part compare the event's type with the action's. Those of the lower part
// don't, so they can hold together with an event of another type when a quest asks for several
// things at once. A type that isn't listed is never met.
constexpr Condition conditions[] = {
    {"simplefeed", Happened},
    {"editprofile", Happened},
    {"jumpstart", Happened},
    {"fishingsuccess", Happened},
    {"getselectedfish", Named},
    {"skijumptry", Happened},
    {"skijumpgetscore", AtLeast},
    {"opentreasurebox", Happened},
    {"chat", Happened},
    {"armwrestlingplay", Happened},
    {"armwrestlingwinstreak", AtLeast},
    {"camera", Photographed},
    {"cameraself", Photographed},
    {"checkobjectcondition", Switched},
    {"follow", Value},
    {"mannequinebuy", Value},
    {"mannequinetry", Value},
    {"useitem", Value},

    // What the avatar is doing, whatever has happened.
    {"actionobject", [](auto& action, auto&) { return IfWished(action, Gesture("QW_AC_")); }},
    {"usegesture", [](auto& action, auto&) { return IfWished(action, OwnGesture("ANI_")); }},
    {"usepose", [](auto& action, auto&) { return IfWished(action, OwnGesture("QW_POSE_")); }},
    {"useselfiegesture",
     [](auto& action, auto&) { return IfWished(action, OwnGesture("QW_SELFANI_")); }},
    {"attachobject", [](auto& action, auto&) { return IfWished(action, HeldThing()); }},
    {"vehicleobject", [](auto& action, auto&) { return IfWished(action, VehicleName()); }},
    {"goto", IsAtPlace},
    {"floating", Floats},
    {"checkduration", Lasted},
    {"checkwearparts_or", WearsOne},
    {"checkwearparts_and", WearsAll},
};

Met Check(const Action& action, const QuestEvent& event) {
    // The type must be spelled as in the table, for letter case counts here.
    const auto* condition = std::ranges::find(conditions, action.type, &Condition::type);
    return condition == std::end(conditions) ? std::nullopt : condition->test(action, event);
}

// --- How the actions of a quest count together ------------------------------------------------------

using Reports = std::vector<std::string>;

// Each action counts for itself: if two actions of the event's type are met, two parameters are
// reported.
Reports Each(const WorldQuest& quest, const QuestEvent& event) {
    Reports reports;
    for (const Action& action : quest.rules->actions) {
        if (!IsSame(action.type, event.type)) continue;
        if (Met met = Check(action, event)) reports.push_back(*met);
    }
    return reports;
}

Reports All(const WorldQuest& quest, const QuestEvent& event) {
    bool isMet = std::ranges::all_of(quest.rules->actions, [&](const Action& action) {
        return Check(action, event).has_value();
    });
    // The quest counts as a whole, so there is one report with an empty parameter. It differs from
    // the empty list, which means that nothing counts.
    return isMet ? Reports{""} : Reports();
}

// Without a parameter an action isn't tied to one value, so it can't be recognised as done here;
// Different compares the value met instead.
bool IsDone(const WorldQuest& quest, const Action& action) {
    return !action.parameter.empty() && quest.HasCounted(action.parameter);
}

/// Values that were counted don't count again.
Reports Different(const WorldQuest& quest, const QuestEvent& event) {
    Reports reports;
    for (const Action& action : quest.rules->actions) {
        if (IsDone(quest, action) || !IsSame(action.type, event.type)) continue;
        Met met = Check(action, event);
        // For an action without a parameter, a pose that was counted is refused the second time,
        // while another pose still counts.
        if (!met || (action.parameter.empty() && quest.HasCounted(*met))) continue;
        reports.push_back(*met);
    }
    return reports;
}

/// The next steps, as far as they are done.
Reports Steps(const WorldQuest& quest, const QuestEvent& event) {
    // A copy, because sorting must not reorder the quest's own rules. The detail is read as the
    // step's number, so "10" comes after "9"; steps without a number go last, and equal ones keep
    // their order.
    std::vector<Action> steps = quest.rules->actions;
    std::ranges::stable_sort(steps, {}, [](const Action& action) {
        return Text::Read<int32_t>(action.detail).value_or(INT_MAX);
    });
    Reports reports;
    for (const Action& action : steps) {
        if (IsDone(quest, action)) continue;
        Met met = Check(action, event);
        // A later step must not count before an earlier one. If step 1 is done and 2 and 3 are met
        // but 4 isn't, two reports go out; if 2 isn't met, there are none, whatever holds for 3.
        if (!met) break;
        reports.push_back(*met);
    }
    return reports;
}

}  // namespace

Reports QuestChecks::Evaluate(const WorldQuest& quest, const QuestEvent& event) {
    // An event of a type that the quest doesn't have ends here, before any test looks at the
    // avatar or casts rays.
    if (!quest.HasType(event.type)) return {};
    switch (quest.kind) {
        case WorldQuest::Kind::All: return All(quest, event);
        case WorldQuest::Kind::Different: return Different(quest, event);
        case WorldQuest::Kind::Steps: return Steps(quest, event);
        default: return Each(quest, event);
    }
}

std::vector<std::string> QuestChecks::OthersOnPicture() {
    std::vector<std::string> seen;
    engine::Camera* camera = engine::Camera::Main();
    if (!camera) return seen;
    // Just remote avatars are asked for, so the user is left out. The names of their objects serve
    // as the accounts.
    for (auto* other : AllOfKinds<QuestTrackingObject>({QuestTrackingObject::REMOTE})) {
        if (IsSeen(other, camera->Object().Position())) seen.push_back(other->Object().name);
    }
    return seen;
}

bool QuestChecks::HoldsBesidesDuration(const WorldQuest& quest) {
    return std::ranges::all_of(quest.rules->actions, [](const Action& action) {
        // The event is made up from the action itself, so that a test doesn't fail for another
        // type and the avatar's present state can decide. Its seconds stay at -1, with which
        // "checkduration" would fail, so that action is passed over.
        return IsSame(action.type, "checkduration") ||
               Check(action, {action.type, action.parameter}).has_value();
    });
}

}  // namespace QuveloWorld
