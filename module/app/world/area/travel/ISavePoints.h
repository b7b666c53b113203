#pragma once

#include <string>

namespace QuveloWorld {

/// The feature that keeps where the user was last on a course.
class ISavePoints {
public:
    virtual ~ISavePoints() = default;
    /// Asks with that text first, a key; "" for the usual one.
    virtual void OnTeleportToSavePoint(const std::string& question) = 0;
    /// There at once, with these effects at both ends.
    virtual void TeleportToSavePoint(const std::string& effectOut, const std::string& effectIn) = 0;
};

}  // namespace QuveloWorld
