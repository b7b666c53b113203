#pragma once

#include "module/app/orders/Orders.h"

/// What the service says that the user has: things with their dates, unlocked ones and balances, all at once. From then on
/// it is known here, too.
class AccountSync {
public:
    static engine::RoutineOf<Orders::Word> Ask();
    /// For whoever opens a shop or a game: nobody waits for it. Comes by itself when a price is read.
    static void Refresh();
    /// Something was paid or given: what is being asked at the moment is outdated.
    static void Outdate();

    // --- For orders of things: how many there are, and until when

    static engine::Json Now(const std::string& id);
    static engine::RoutineOf<std::optional<engine::Json>> ThingsOf(Orders::Things ids);
    /// As many more as were ordered, or for longer.
    static engine::RoutineOf<Orders::Found> MoreOf(engine::Json before);
    /// One of them was used up: of what is ordered meanwhile it hides nothing.
    static void Used(const std::string& id);
    /// Of locked things: those that an advert has opened.
    static engine::RoutineOf<Orders::Found> UnlockedOf(engine::Json before);

    // --- For those that are known by what they cost and bring

    static engine::RoutineOf<std::optional<engine::Json>> CreditsOf(Orders::Things names);
    /// Whether the balances have changed by just that, since then or between two looks: something else may have changed
    /// them, too.
    static std::function<engine::RoutineOf<Orders::Found>(engine::Json)> ChangedBy(int32_t coins,
                                                                                   int32_t vokks);
};
