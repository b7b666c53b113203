#pragma once

#include <map>
#include <optional>
#include <string>

#include "module/QUVELO.API/catalogue/QuveloContent.h"
#include "module/app/world/area/seat/ActionPlace.h"
#include "module/app/world/camera/CameraView.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Who sits, lies or swings where. A tap asks the room, and what the room tells everybody seats the avatar.
class ActionObjects : public PlayerFeature {
public:
    /// A place of the map is there, under the id by which the room knows it. Until its end.
    static void Add(const std::string& id, ActionPlace& place);
    static void Remove(const std::string& id);
    static ActionPlace* FindPlace(std::string_view id);

    /// The user sits down there; "": gets up.
    void Use(const std::string& id);
    /// The same where one must have bought what one does there. Else the user tries it out and is asked to buy it.
    void UseBought(const std::string& id, const QuveloContent& content);
    static bool IsBought(const QuveloContent& content);
    /// "" for one who sits nowhere.
    std::string PlaceOf(std::string_view user) const;

    void Init() override;
    void OnPlayer(PlayerInfo& player) override;
    void OnPlayerReset(PlayerInfo& player) override;
    void OnFrame() override;

private:
    void Set(const std::string& user, const std::string& id);
    void SitDown(PlayerInfo& player, ActionPlace& place);
    void GetUp(const std::string& user, ActionPlace& place);
    engine::Routine TryOut(std::string id, QuveloContent content);
    void HideThoseAtTried() const;
    /// Those whose place has come later than they.
    void Seat(const std::string& id, ActionPlace& place);

    std::map<std::string, std::string, std::less<>> places_;
    /// Where the user tries out what one does there; "" for nowhere.
    std::string tried_;
    engine::RoutineHandle trial_;
    /// When the user has asked to get up, in real time.
    std::optional<double> askedToGetUp_;
    /// Through the user's eyes, where the place wants it.
    engine::Ref<CameraView> view_;
};

}  // namespace QuveloWorld
