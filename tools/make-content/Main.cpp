#include <algorithm>
#include <cstdio>
#include <exception>
#include <string_view>
#include <vector>

#include "engine/world/World.h"
#include "tools/make-content/Animals.h"
#include "tools/make-content/AvatarStickers.h"
#include "tools/make-content/Booths.h"
#include "tools/make-content/Cinema.h"
#include "tools/make-content/ClassRoom.h"
#include "tools/make-content/Content.h"
#include "tools/make-content/Crowd.h"
#include "tools/make-content/Duel.h"
#include "tools/make-content/Effects.h"
#include "tools/make-content/Figure.h"
#include "tools/make-content/Fishing.h"
#include "tools/make-content/Glasses.h"
#include "tools/make-content/Icons.h"
#include "tools/make-content/ItemPictures.h"
#include "tools/make-content/JumpMaps.h"
#include "tools/make-content/Looks.h"
#include "tools/make-content/Motions.h"
#include "tools/make-content/Music.h"
#include "tools/make-content/Party.h"
#include "tools/make-content/Playground.h"
#include "tools/make-content/Playthings.h"
#include "tools/make-content/Poses.h"
#include "tools/make-content/Range.h"
#include "tools/make-content/RescueMap.h"
#include "tools/make-content/Room.h"
#include "tools/make-content/Sounds.h"
#include "tools/make-content/Stickers.h"
#include "tools/make-content/Things.h"
#include "tools/make-content/Vehicles.h"
#include "tools/make-content/WorldMotions.h"
#include "tools/make-content/ZombieMap.h"
#include "tools/make-content/ZombieMotions.h"
#include "tools/make-content/ZombiePictures.h"
#include "tools/make-content/ZombieThings.h"

namespace {

struct Part {
    std::string_view name;
    std::vector<void (*)()> makers;
};

void SaveTurn() { Save("popup/turn.clip", *Turn()); }

const std::vector<Part> parts = {
    {"figure", {MakeRoom, MakeFigure, SaveWorldMotions, SavePlayersThings, SaveTurn, MakeGlasses}},
    {"playground",
     {MakePlayground, MakeJumpMaps, MakePlaythings, MakeRescueMap, MakeClassRoom, MakeCinema,
      MakeSounds}},
    {"icons",
     {MakeIcons, MakeItemPictures, MakeEffects, MakePoses, MakeAvatarStickers, MakeThings}},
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
    std::string_view wanted = count == 3 ? arguments[2] : "";
    bool isKnown = wanted.empty() || std::ranges::find(parts, wanted, &Part::name) != parts.end();
    if (count < 2 || count > 3 || !isKnown) {
        std::puts("make-content FOLDER [PART]");
        for (const Part& part : parts) std::printf("  %s\n", part.name.data());
        return 2;
    }
    try {
        engine::World world;
        SetTarget(arguments[1]);
        for (const Part& part : parts) {
            if (!wanted.empty() && part.name != wanted) continue;
            for (auto make : part.makers) make();
        }
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
