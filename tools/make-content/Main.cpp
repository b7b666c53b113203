#include <cstdio>
#include <exception>

#include "engine/world/World.h"
#include "tools/make-content/Animals.h"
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
#include "tools/make-content/Motions.h"
#include "tools/make-content/Party.h"
#include "tools/make-content/Playground.h"
#include "tools/make-content/Playthings.h"
#include "tools/make-content/Poses.h"
#include "tools/make-content/Range.h"
#include "tools/make-content/RescueMap.h"
#include "tools/make-content/Room.h"
#include "tools/make-content/Sounds.h"
#include "tools/make-content/Things.h"
#include "tools/make-content/Vehicles.h"
#include "tools/make-content/WorldMotions.h"

/// make-content FOLDER: writes the generated content there, or only that part.
int main(int count, char** arguments) {
    std::string_view part = count == 3 ? arguments[2] : "";
    bool isPart = part == "playground" || part == "icons" || part == "vehicles" ||
                  part == "party" || part == "fishing" || part == "contests";
    if (count != 2 && !isPart) {
        std::puts(
            "make-content FOLDER [playground | icons | vehicles | party | fishing | contests]");
        return 2;
    }
    try {
        engine::World world;
        SetTarget(arguments[1]);
        if (part == "playground") {
            MakePlayground();
            MakeJumpMaps();
            MakePlaythings();
            MakeRescueMap();
            MakeClassRoom();
            MakeCinema();
            MakeSounds();
            return 0;
        }
        if (part == "icons") {
            MakeIcons();
            MakeItemPictures();
            MakeEffects();
            MakePoses();
            MakeThings();
            return 0;
        }
        if (part == "vehicles") return MakeVehicles(), MakeAnimals(), 0;
        if (part == "party") return MakePartyThings(), 0;
        if (part == "fishing") return MakeFishing(), 0;
        if (part == "contests") return MakeDuel(), MakeRange(), 0;
        MakeRoom();
        MakeFigure();
        SaveWorldMotions();
        SavePlayersThings();
        Save("popup/turn.clip", *Turn());
        MakeGlasses();
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
