#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/Json.h"
#include "engine/scene/Routine.h"
#include "module/QUVELO.API/QuveloServiceRequest.h"

/// All that the user pays, uses up or gets, and that may happen only once. Whoever doesn't know whether it has happened
/// asks before it is made again. What isn't known to have ended is kept for this user, also when the application ends:
/// the next order for the same thing looks first.
class Orders {
public:
    enum class End : uint8_t {
        Come,
        /// Nothing has happened: the user may try again.
        Refused,
        /// An earlier one for the same thing is still open, or nobody is left to hear: there is nothing to do now.
        Unknown
    };
    using Things = std::vector<std::string>;

    struct One {
        /// What is wanted: for each thing what there is now, by which `look` tells later whether it has come.
        engine::Json things = engine::Json::Object();
        int count = 1;
        /// Sends it, for those that haven't come already; Unknown when no answer came.
        std::function<engine::RoutineOf<End>(Things)> make;
        /// Those that have come since; nothing when nobody answers. Without it none have.
        std::function<engine::RoutineOf<std::optional<Things>>(engine::Json)> look;

        /// The screen is covered, for 20 seconds at most; of what `insists` until an answer is lost.
        bool covers = true;
        /// What has come is owed until `Arrived`: until then the next order brings it, and isn't made.
        bool isFetched = false;
        /// What hasn't come is ordered again by itself, until there is an answer.
        bool insists = false;
        /// False: `look` tells nothing any more once the application has ended.
        bool isKept = true;
    };

    /// Goes on when nobody waits any more. The user is told when it takes long.
    static engine::RoutineOf<End> Make(One order);

    static End EndOf(const QuveloServiceRequestBase& answer);

    /// It is owed, or nobody knows.
    static bool MayBePaid(const std::string& thing);
    /// It is paid, and hasn't arrived.
    static bool IsOwed(const std::string& thing);
    static void Arrived(const std::string& thing);
    /// It has been earned otherwise than by an order.
    static void Owe(const std::string& thing);
};
