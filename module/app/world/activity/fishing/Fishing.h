#pragma once

#include <string>

#include "module/app/world/activity/Activity.h"

namespace QuveloWorld {

class FishingUser;

/// At places by the water players cast a line, wait for a bite, fight with the fish and show what they have caught.
class Fishing : public Activity {
public:
    void OnClickFishingObject(const std::string& spot);
    /// Casts, or takes the line back.
    void OnClickCastFishing();

    /// Null while the user isn't at it.
    FishingUser* User() const;
    // What the user's steps lead to.
    void StartGame();
    void EndGame(bool isLanded);
    void EndShow();

    void Init() override;
    void OnPlayer(PlayerInfo& player) override;
    void OnAvatar(PlayerInfo& player) override;

protected:
    void SendLeave() override;
    const char* LeaveQuestion() const override { return "QW_Popup_Fishing_Exit"; }

private:
    void OnSetFishingObject(const std::string& user, const std::string& spot,
                            const std::string& rod);
    void OnReadyFishing(const std::string& user, const qwpb::DESetFishing& told);
    void OnStartFishing(const std::string& user, const qwpb::DEStartFishingGame& told);
    void OnShowFishingResult(const std::string& user, const qwpb::DEEndFishingGame& told);
    engine::Routine OfferBait();

    bool isAsking_ = false;
};

}  // namespace QuveloWorld
