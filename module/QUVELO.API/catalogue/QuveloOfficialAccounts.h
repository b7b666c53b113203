#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/scene/Routine.h"

/// An account of the product itself.
struct QuveloOfficialAccount {
    std::string type;
    std::string badge;
    bool canReceiveGift = false;
    bool canReceiveMessage = false;
    bool canWriteFeedURL = false;
    std::string userId;
    std::string profileUrl;
    /// A deep link.
    std::string urlScheme;

    /// A key of the text tables.
    static constexpr const char* DefaultBadge = "$OFFICIAL_ACCOUNT_BADGE";
    static QuveloOfficialAccount Default();
    std::string Badge() const { return badge.empty() ? DefaultBadge : badge; }
};

enum class QuveloOfficialAccountType : uint8_t { OFFICIAL_QUVELO };

class QuveloOfficialAccounts {
public:
    static bool IsInitialized();
    /// By its type in any letter case; the default one for any other.
    static QuveloOfficialAccount Find(std::string_view type);
    static std::optional<QuveloOfficialAccount> GetAccount(QuveloOfficialAccountType type);

    /// From the catalogue, unless they are there.
    static engine::Routine Initialize();
    /// From the shell; those of the catalogue stand in for a list that it doesn't give.
    static void SetOfficialAccounts(std::string_view json);
};
