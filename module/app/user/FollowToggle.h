#pragma once

#include <memory>
#include <string>

#include "engine/scene/Routine.h"
#include "engine/ui/Button.h"

class QuveloUserInfo;
struct QuveloFollowUser;

/// Is on while the signed-in user follows another one, and changes that.
class FollowToggle : public engine::Toggle {
public:
    /// What the screen that holds it is called in the statistics; without both nothing is told there.
    std::string Place;
    std::string Type;
    /// Whom the request was for, who may not be the one shown by now, and the new state that the service has confirmed.
    engine::Event<const std::string&, bool> OnFollowListener;
    /// Raised before the other one when a blocked user was unblocked for it.
    engine::Event<const std::string&> OnUserUnblockListener;

    /// The records are kept up to date. Binding asks the service for nothing.
    void SetUser(std::shared_ptr<QuveloUserInfo> info);
    void SetUser(std::shared_ptr<QuveloFollowUser> user);
    void SetUser(const std::string& userId, bool isFollowing);
    const std::shared_ptr<QuveloFollowUser>& User() const { return bound_.user; }

    void OnCreate() override;

private:
    struct Bound {
        std::shared_ptr<QuveloFollowUser> user;
        std::shared_ptr<QuveloUserInfo> info;
        void Store(bool isFollowing) const;
    };
    /// They go on when the screen is left, or when its toggle shows another user by then.
    static engine::Routine OnToggleFollow(engine::Ref<FollowToggle> toggle, Bound bound, bool value,
                                          bool ignoreBlock);
    static engine::Routine OnUnBlockUser(std::string userId);
    static void AskToUnblock(engine::Ref<FollowToggle> toggle, Bound bound);
    static void Settle(const engine::Ref<FollowToggle>& toggle, const Bound& bound, bool value);
    void Tell(const std::string& userId, bool value, bool wasUnblocked);

    Bound bound_;
    /// For whom the service is being asked; "" for nobody.
    std::string asked_;
};
