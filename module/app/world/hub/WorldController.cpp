#include "module/app/world/hub/WorldController.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(QuveloWorld::WorldController, "QuveloWorld.WorldController")

std::span<const std::string_view> QuveloWorld::WorldController::FeatureOrder() const {
    static constexpr std::string_view order[] = {
        "Errors",
        // Who is here, and what the room keeps for them.
        "SharedObjectRegistry", "Players", "RoomUsers", "Settings",
        // What everybody has.
        "WorldInputController", "NameTags", "StateIcons", "ChatBubbles", "ObjectIcons",
        // What players have with them.
        "Vehicles", "HeldObjects", "Decorations", "Items", "ActionObjects", "Mannequins",
        "FunActions",
        // What they do.
        "Duels", "Fishing", "SkiJump", "Shooting", "AnimalRescue", "JumpGame", "JumpTower",
        "JumpPractice", "Treasure", "Stopwatch",
        // All others, then the room itself, which is entered when everybody listens.
        "*", "RoomMap", "RoomNews", "RoomEntry"};
    return order;
}
