#pragma once

#include <string>

#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Lets the user's avatar make gestures and take poses, which everybody sees.
class Gestures : public PlayerFeature {
public:
    /// At the next step of its movement; never while it walks.
    static void Play(const std::string& contentId);
    /// Only here, and it counts as nothing: what the user may not play. A message tells so as long as it lasts.
    void Preview(const std::string& contentId, const std::string& message);
    /// The same without a message. Answers once the avatar makes it; false for one who walks, or when nothing came.
    static engine::RoutineOf<bool> TryOut(std::string contentId, std::string key);
    /// Until the avatar does something else.
    static engine::Routine WhileTriedOut(std::string contentId);

    /// Kept for the next time.
    static bool IsRepeated();
    static void SetRepeated(bool isRepeated);

    void Init() override;
    void OnPlayer(PlayerInfo& player) override;

private:
    /// The user's gestures, for everybody.
    void Repeat(bool isRepeated) const;
    static engine::Routine ShowPreview(std::string contentId, std::string message);

    engine::RoutineHandle preview_;
};

}  // namespace QuveloWorld
