#pragma once

#include "module/app/world-network/errors/NetworkErrorsBase.h"

namespace VezeZurozu::Net {
struct RoomMember;
}

namespace QuveloWorld {

/// How a room tells what went wrong, by toasts and popups, and how it calls people. Rooms' features for errors derive
/// from it.
class ErrorScreen : public VezeZurozu::Net::NetworkErrorsBase::IHandlers {
public:
    std::string GetUserName(const std::string& userId, bool shorten, int maxLength) override;
    void OnToast(std::string_view type, const std::string& key,
                 const std::vector<engine::FormatValue>& parameters) override;
    void OnSystemPopup(Popup popup) override;

protected:
    /// Null for one who isn't here.
    virtual const VezeZurozu::Net::RoomMember* Member(const std::string& userId) const = 0;
    /// The user can't block anybody else: offers the list.
    static VezeZurozu::Net::NetworkErrorsBase::HandlingParam ListIsFull();
};

}  // namespace QuveloWorld
