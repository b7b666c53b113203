#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/Json.h"
#include "engine/scene/Routine.h"
#include "module/QUVELO.API/QuveloServiceRequest.h"

/// All that the user pays, uses up or gets, and that may happen only once. An order ends by proof only: until then it is
/// looked for, and a tap on the same thing waits for its end. docs/home.md has the proofs, and what the user reads.
class Orders {
public:
    enum class Kind : uint8_t {
        /// Costs coins or vokks. The screen is covered, for 20 seconds at most.
        Purchase,
        /// The same, and owed until `Arrived`: until then the next order brings it, and nothing is paid.
        Fetched,
        /// Uses up something that the user has.
        Use,
        /// The service gives it once, however often it is asked: so it is asked until there is an answer.
        Prize
    };
    enum class End : uint8_t {
        Come,
        /// By the service, whose reason the caller tells.
        Refused,
        /// Nothing has happened, and the user has been told so.
        NotCome,
        /// Nobody knows yet, and the user has been told so: there is nothing to do now.
        Open
    };
    /// What one call has told.
    enum class Word : uint8_t {
        Yes,
        No,
        /// It was given before.
        Given,
        /// Nobody knows what has become of it.
        Silence,
        /// It never left the phone.
        Unsent
    };
    using Things = std::vector<std::string>;
    /// Of things that are looked for.
    struct Found {
        /// No: it will never be told. Unsent: nobody could be asked.
        Word word = Word::Silence;
        Things come = {};
    };

    struct One {
        Kind kind = Kind::Purchase;
        /// What is wanted: for each thing what there is now, by which `look` tells later whether it has come.
        engine::Json things = engine::Json::Object();
        /// Tells that anew before it is sent; nothing when nobody answers. What it leaves out is there, and isn't ordered.
        /// Without it `things` says so. Prizes need neither this nor `look`.
        std::function<engine::RoutineOf<std::optional<engine::Json>>(Things)> before = {};
        int count = 1;
        /// Sends it, for those that haven't come already.
        std::function<engine::RoutineOf<Word>(Things)> make = {};
        /// Those that have come since.
        std::function<engine::RoutineOf<Found>(engine::Json)> look = {};
        /// Of a prize: it was asked for before the application began, and nobody knows what came of it.
        bool wasAsked = false;
    };

    /// What was sent goes on when nobody waits any more: then the user is told of the end. A payment that wasn't ends, also
    /// when its cover is taken away.
    static engine::RoutineOf<End> Make(One order);
    /// Looks for what was paid when the application ended, and tells the user who has signed in.
    static void Resume();

    static Word WordOf(const QuveloServiceRequestBase& answer);
    /// Of a look: only who isn't signed in any more will never be told.
    static Word WordOfLook(const QuveloServiceRequestBase& answer);

    /// It is owed, under way, or nobody knows.
    static bool MayBePaid(const std::string& thing);
    /// What there was before is another one by now, for whoever looks for it.
    static void Amend(const std::string& thing,
                      const std::function<void(engine::Json& before)>& amend);
    /// It is paid, and hasn't arrived.
    static bool IsOwed(const std::string& thing);
    static void Arrived(const std::string& thing);
    /// It has been earned otherwise than by an order.
    static void Owe(const std::string& thing);
    /// What is owed is asked for now; true when it was before.
    static bool Ask(const std::string& thing);
    /// The service refuses what is owed. That may be for the moment only: it stays owed until the second time, for a day.
    static void Doubt(const std::string& thing);
};
