#pragma once

namespace QuveloWorld {

/// What people do at places of the map, as others may end it.
class IActivity {
public:
    virtual ~IActivity() = default;
    virtual bool HasUser() const = 0;
    /// Where the user is asked first.
    virtual void AskToLeave() = 0;

    /// What the user plays; null for nothing. One at a time.
    static IActivity* OfUser();
};

}  // namespace QuveloWorld
