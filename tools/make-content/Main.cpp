#include <cstdio>
#include <exception>

#include "engine/world/World.h"
#include "tools/make-content/Content.h"
#include "tools/make-content/Crowd.h"
#include "tools/make-content/Figure.h"
#include "tools/make-content/Glasses.h"
#include "tools/make-content/Icons.h"
#include "tools/make-content/Motions.h"
#include "tools/make-content/Playground.h"
#include "tools/make-content/Room.h"
#include "tools/make-content/Sounds.h"
#include "tools/make-content/WorldMotions.h"

/// make-content FOLDER: writes the generated content there; with "playground" only that map.
int main(int count, char** arguments) {
    bool onlyMap = count == 3 && std::string_view(arguments[2]) == "playground";
    if (count != 2 && !onlyMap) {
        std::puts("make-content FOLDER [playground]");
        return 2;
    }
    try {
        engine::World world;
        SetTarget(arguments[1]);
        if (onlyMap) return MakePlayground(), 0;
        MakeIcons();
        MakeRoom();
        MakeFigure();
        SaveWorldMotions();
        SavePlayersThings();
        Save("popup/turn.clip", *Turn());
        MakeGlasses();
        MakeSounds();
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
