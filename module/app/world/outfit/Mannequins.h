#pragma once

#include <map>
#include <string>

#include "module/app/world/outfit/Outfit.h"
#include "module/app/world/outfit/WorldMannequinController.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Who stands before which mannequin. The user tries its clothes on there, and the room sees it.
class Mannequins : public PlayerFeature {
public:
    /// A tap on one of its points; "": the user goes away.
    void Use(const std::string& objectId);
    /// It is there from now on. Some may have come to it before.
    void OnMannequin(const std::string& path);

    void Init() override;
    void OnPlayer(PlayerInfo& player) override;
    void OnPlayerReset(PlayerInfo& player) override;
    void OnFrame() override;

private:
    void Set(const std::string& user, const std::string& objectId);
    static void Stand(PlayerInfo& player, WorldMannequinObjectArea& area, const std::string& id);
    static void Go(PlayerInfo& player, const WorldMannequinObjectArea* area);
    engine::Routine Visit(engine::Ref<WorldMannequinObjectArea> area);
    void TryOn(QuveloPropertyFlag category, const std::string& content);
    void TakeBack();
    void Decorate(QuveloPropertyFlag category, const std::string& content);

    std::map<std::string, std::string, std::less<>> places_;
    engine::Ref<WorldMannequinController> panel_;
    /// What the user had tried on before, where this visit has changed it.
    std::map<QuveloPropertyFlag, std::string> before_;
    /// Where the user wants to be, and what to have on: what the room was asked for last.
    std::string wish_;
    std::map<QuveloPropertyFlag, std::string> wishes_;
    bool isLeaving_ = false;
};

}  // namespace QuveloWorld
