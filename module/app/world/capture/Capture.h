#pragma once

#include <filesystem>
#include <functional>
#include <string>

#include "engine/base/Answer.h"
#include "module/app/world/capture/ICapture.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

class WorldModeMenuPopup;

/// Shows what was taken of the world, and the pictures that users show to the room.
class Capture : public PlayerFeature, public ICapture {
public:
    void ShowResult(engine::Shared<engine::Texture> picture, ContentType type) override;
    void CaptureScreen(ContentType type) override { Start(TakeScreen(type)); }
    bool IsOpen() const override;
    /// Of the screen, if it shows something that is worth it.
    void TakeOccasion();
    /// On its way into its file, which goes with the screen that shows it.
    void ShowFilm(engine::Answer<std::filesystem::path> film, ContentType type) const;

    // --- One picture that everybody in the room can look at

    bool IsSharing() const { return isSharing_; }
    /// `done` with whether it worked. What went wrong is told to the user.
    void Share(std::string png, std::function<void(bool)> done);
    void StopSharing(std::function<void()> then = {});
    /// What somebody else shows, or the user's own.
    void ShowShared(const std::string& user);

    /// While the result of an activity is seen: offers to take a picture of it.
    void ShowSimpleFeedButton(bool isShown) const;

    void Init() override;
    /// The room has forgotten the picture.
    void OnPlayerReset(PlayerInfo& player) override {
        if (player.IsLocal()) SetSharing(false);
    }

private:
    engine::Routine TakeScreen(ContentType type);
    engine::Routine ShowShared(std::string user, std::string file);
    void SetSharing(bool isSharing);
    void OfferToStop();

    bool isSharing_ = false;
    /// Leads out of it. Activities have such a one, too.
    engine::Ref<WorldModeMenuPopup> strip_;
};

}  // namespace QuveloWorld
