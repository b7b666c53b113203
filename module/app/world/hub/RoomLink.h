#pragma once

#include <string>

#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Lets the user tell others of this room by a link.
class RoomLink : public WorldFeature {
public:
    /// Not out of a secret room of somebody else. One link at a time.
    void ShareRoomLink();
    /// Into the clipboard, without a word.
    void GenerateInviteURL() const;

    void Init() override;

private:
    engine::Routine ShortenAndShare();
    /// "" when that can't be had.
    static engine::RoutineOf<std::string> Shorten(std::string url);
    std::string GetShareURL(bool isReviewer) const;

    engine::RoutineHandle sharing_;
};

}  // namespace QuveloWorld
