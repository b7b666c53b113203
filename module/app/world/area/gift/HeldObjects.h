#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/scene/Routine.h"
#include "module/QUVELO.API/catalogue/QuveloContent.h"
#include "module/app/world/avatar/AvatarHands.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// A thing for the hand that is bought.
class WorldAttachPaidObjectSetting : public WorldAttachObjectSetting {
public:
    /// Of its picture, for who buys it.
    std::string icon;
};

/// What players hold that they got in the map. The room decides; a thing's id is the name of its setting.
class HeldObjects : public PlayerFeature {
public:
    using Setting = engine::Shared<WorldAttachObjectSetting>;

    /// Players may hold that from here on; also those who have it already.
    static void Offer(const Setting& setting);

    /// The user takes it, and puts away what is in the way.
    void Take(const Setting& setting);
    /// One of them, by chance.
    void TakeOne(const std::vector<Setting>& settings);
    /// Sells the user one of them.
    void Sell(const QuveloContent& content, const std::vector<Setting>& settings);
    void PutAway();

    /// The user's hands hold something else, or nothing.
    static engine::Event<>& Changed();
    /// "" for nothing.
    static std::string Mine();

    void Init() override;
    void OnPlayer(PlayerInfo& player) override;
    void OnPlayerReset(PlayerInfo& player) override;

private:
    void Set(const std::string& user, const std::string& id);
    void Show(const std::string& user, const std::string& id);
    engine::Routine AskToPutAway();
    engine::Routine AskAndTake(Setting setting);
    /// Asks whether to put away an item or something bought that is in the way.
    engine::RoutineOf<bool> MayReplace();
    /// What is in its way goes. It is owed for that content until the room says that it is there.
    void TakeBought(const Setting& setting, const std::string& paid);
    void Ask(const Setting& setting);

    std::map<std::string, std::string> held_;
    /// What the user has bought, until the room says what is in his hands.
    std::string bought_;
    std::string paid_;
};

/// In the HUD: a button that puts away what the user holds, there while that is something.
class DetachButton : public engine::Component {
public:
    engine::Ref<engine::SceneObject> button;

    void OnCreate() override;
};

}  // namespace QuveloWorld
