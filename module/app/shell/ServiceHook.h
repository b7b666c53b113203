#pragma once

/// Every answer of the service may tell the user's new balances, and that a quest was completed.
class ServiceHook {
public:
    static void Install();
};
