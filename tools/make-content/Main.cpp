#include <cstdio>
#include <exception>

#include "engine/world/World.h"
#include "tools/make-content/Content.h"
#include "tools/make-content/Figure.h"
#include "tools/make-content/Glasses.h"
#include "tools/make-content/Icons.h"
#include "tools/make-content/Motions.h"
#include "tools/make-content/Room.h"
#include "tools/make-content/Sounds.h"

/// make-content FOLDER: writes the generated content there.
int main(int count, char** arguments) {
    if (count != 2) {
        std::puts("make-content FOLDER");
        return 2;
    }
    try {
        engine::World world;
        SetTarget(arguments[1]);
        MakeIcons();
        MakeRoom();
        MakeFigure();
        Save("popup/turn.clip", *Turn());
        MakeGlasses();
        MakeSounds();
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
