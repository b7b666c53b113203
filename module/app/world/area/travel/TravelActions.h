#pragma once

#include "module/app/world/script/ActionBase.h"

namespace QuveloWorld {

/// Takes the user to one of the places that a `TeleportParameter` or the children of the script's parameter tell, or back
/// to where he was last on a course.
class ActionTeleport : public ActionBase {
public:
    bool UseSavePoint = false;
    StringValue effectOut = std::string("FX_Spawn_Ride_Out");
    StringValue effectIn = std::string("FX_Spawn_Ride_In");

    void Do(const ActionRun& run) override;
};

/// The user begins anew.
class ActionRespawn : public ActionBase {
public:
    void Do(const ActionRun& run) override;
};

}  // namespace QuveloWorld
