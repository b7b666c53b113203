#pragma once

#include <memory>

#include "engine/scene/Routine.h"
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

    /// After an entry that has failed: tells why. True when the user wants to try it again.
    engine::RoutineOf<bool> AskAgain(engine::Ref<VezeZurozu::Net::NetworkErrorsBase> table,
                                     engine::RpcStatus status);

protected:
    /// Of a call that the user has wished for.
    void TellFailedCall(VezeZurozu::Net::NetworkErrorsBase& table, const engine::RpcStatus& status,
                        const std::string& rpc, const std::string& user);
    /// Null for one who isn't here.
    virtual const VezeZurozu::Net::RoomMember* Member(const std::string& userId) const = 0;
    /// The user can't block anybody else: offers the list.
    static VezeZurozu::Net::NetworkErrorsBase::HandlingParam ListIsFull();

private:
    engine::Routine ShowPopup(Popup popup);

    /// Held by each popup until what the user has chosen is done.
    std::shared_ptr<int> asking_ = std::make_shared<int>();
};

}  // namespace QuveloWorld
