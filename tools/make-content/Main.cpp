/*
 * Runs the makers of generated content, which one table groups into named parts, and writes the
 * results to the folder given on the command line. main checks its arguments against that table,
 * creates the engine's World, sets the target folder and then hands each wanted part with its
 * makers to MakePart. Makers take no arguments, so the folder reaches them through the state that
 * SetTarget leaves behind; that call has to come before the first maker. A last pass takes the
 * names from MadeParts that the table does not hold.
 */
#include <algorithm>
#include <cstdio>
#include <exception>
#include <string_view>
#include <vector>

#include "engine/world/World.h"
#include "tools/make-content/booths/Booths.h"
#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/Motions.h"
#include "tools/make-content/contests/Duel.h"
#include "tools/make-content/contests/Range.h"
#include "tools/make-content/figure/Crowd.h"
#include "tools/make-content/figure/Figure.h"
#include "tools/make-content/figure/Glasses.h"
#include "tools/make-content/figure/Room.h"
#include "tools/make-content/figure/WorldMotions.h"
#include "tools/make-content/fishing/Fishing.h"
#include "tools/make-content/icons/AvatarStickers.h"
#include "tools/make-content/icons/Effects.h"
#include "tools/make-content/icons/GuidePictures.h"
#include "tools/make-content/icons/Icons.h"
#include "tools/make-content/icons/ItemPictures.h"
#include "tools/make-content/icons/Poses.h"
#include "tools/make-content/icons/Things.h"
#include "tools/make-content/looks/Looks.h"
#include "tools/make-content/music/Music.h"
#include "tools/make-content/party/Party.h"
#include "tools/make-content/playground/Cinema.h"
#include "tools/make-content/playground/ClassRoom.h"
#include "tools/make-content/playground/JumpMaps.h"
#include "tools/make-content/playground/Playground.h"
#include "tools/make-content/playground/Playthings.h"
#include "tools/make-content/playground/RescueMap.h"
#include "tools/make-content/playground/Sounds.h"
#include "tools/make-content/stickers/Stickers.h"
#include "tools/make-content/vehicles/Animals.h"
#include "tools/make-content/vehicles/Vehicles.h"
#include "tools/make-content/zombies/ZombieMap.h"
#include "tools/make-content/zombies/ZombieMotions.h"
#include "tools/make-content/zombies/ZombiePictures.h"
#include "tools/make-content/zombies/ZombieThings.h"

namespace {

struct Part {
    std::string_view name;
    // A maker gets nothing and returns nothing; an exception that leaves it ends the whole run in
    // main's catch.
    std::vector<void (*)()> makers;
};

// Save needs a path and a clip, so this wraps both into the argument-free form that the table
// takes.
void SaveTurn() { Save("popup/turn.clip", *Turn()); }

const std::vector<Part> parts = {
    {"figure", {MakeRoom, MakeFigure, SaveWorldMotions, SavePlayersThings, SaveTurn, MakeGlasses}},
    {"playground",
     {MakePlayground, MakeJumpMaps, MakePlaythings, MakeRescueMap, MakeClassRoom, MakeCinema,
      MakeSounds}},
    {"icons",
     {MakeIcons, MakeItemPictures, MakeGuidePictures, MakeEffects, MakePoses, MakeAvatarStickers,
      MakeThings}},
    {"vehicles", {MakeVehicles, MakeAnimals}},
    {"party", {MakePartyThings}},
    {"fishing", {MakeFishing}},
    {"contests", {MakeDuel, MakeRange}},
    {"booths", {MakeBooths}},
    {"looks", {MakeLooks}},
    {"music", {MakeMusic}},
    {"stickers", {MakeStickers}},
    {"zombies", {MakeZombieMap, MakeZombieThings, MakeZombiePictures, MakeZombieMotions}},
};

}  // namespace

/// make-content FOLDER [PART]: writes the generated content there, or only that part.
int main(int count, char** arguments) {
    // An empty PART counts like none at all: both select every part.
    std::string_view wanted = count == 3 ? arguments[2] : "";
    bool isKnown = wanted.empty() || std::ranges::find(parts, wanted, &Part::name) != parts.end();
    if (count < 2 || count > 3 || !isKnown) {
        std::puts("make-content FOLDER [PART]");
        // printf reads up to a terminating zero, which a string_view does not promise; it works
        // because the names in the table are literals.
        for (const Part& part : parts) std::printf("  %s\n", part.name.data());
        return 2;
    }
    try {
        // Lives until the end of the try block, so the makers run while it exists, and it is gone
        // before an error is printed.
        engine::World world;
        SetTarget(arguments[1]);
        for (const Part& part : parts) {
            if (wanted.empty() || part.name == wanted) MakePart(part.name, part.makers);
        }
        // This pass also runs when a single part was wanted. The list of makers is empty because
        // the table has none for such a name.
        for (const std::string& made : MadeParts()) {
            if (std::ranges::find(parts, made, &Part::name) == parts.end()) MakePart(made, {});
        }
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
