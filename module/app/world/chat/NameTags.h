#pragma once

#include <map>
#include <string>

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/app/room-common/Hovering.h"
#include "module/app/world/hub/WorldFeature.h"

namespace QuveloWorld {

/// Somebody's name over the head, and below it the nickname that others gave.
class NameTag : public Hovering {
public:
    engine::Ref<engine::SceneObject> panel;
    engine::Ref<engine::Label> name;
    engine::Ref<engine::Label> nick;
    engine::Ref<engine::Picture> badge;
    engine::Ref<engine::Label> rank;

    void Show(const PlayerInfo& player);
    /// Tells whom the user follows or blocks.
    void ShowColor(const std::string& user);
    void SetNickName(const std::string& text);
    /// 0 for none; the first three are medals.
    void SetRank(int place);
    /// Design units; 0 while it isn't seen.
    float Height() const;
};

/// Something that stands on a name tag, or on the head while there is none.
class AboveName : public Hovering {
public:
    engine::Ref<engine::SceneObject> panel;
    engine::Ref<NameTag> tag;

    void OnLateFrame() override;
};

/// Names of all who play. Who only watches has none.
class NameTags : public PlayerFeature {
public:
    void Init() override;
    void OnPlayer(PlayerInfo& player) override;
    void OnPlayerReset(PlayerInfo& player) override;

    /// Null for one who has none.
    NameTag* Get(const std::string& user) const;
    void ResetRanks();

private:
    std::map<std::string, engine::Ref<NameTag>> tags_;
};

}  // namespace QuveloWorld
