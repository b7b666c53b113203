/*
 * Builds the ski hill, then saves six short clips that fade, scale, turn or shift parts of what
 * pops up or moves in maps. Tracks are lists of pairs, a second and a value. A track may end
 * before its clip does, as the turn of the shouted words does at 0.4 of 1.6 seconds.
 */
#include "tools/make-content/Playthings.h"

#include "tools/make-content/MapParts.h"
#include "tools/make-content/SkiHill.h"

using namespace mapparts;

void MakePlaythings() {
    MakeSkiHill();
    // What a coin was worth rises from the head.
    SaveClip("maps/PickUpNumber.clip", "number", 1.1F, false,
             {Faded({{0, 0}, {0.12F, 1}, {0.7F, 1}, {1.1F, 0}}),
              Sized("Body", {{0, 0.4F}, {0.2F, 1.2F}, {0.32F, 1}, {1.1F, 1}}),
              Moved("Body", {}, Line({{0, 0}, {1.1F, 70}}), {})});
    // Words over the whole screen, for a start and a finish.
    SaveClip("maps/Shout.clip", "shout", 1.6F, false,
             {Faded({{0, 0}, {0.1F, 1}, {1.25F, 1}, {1.6F, 0}}),
              Sized("Text", {{0, 0.3F}, {0.22F, 1.15F}, {0.36F, 1}, {1.25F, 1}, {1.6F, 1.3F}}),
              Turned("Text", {0, 0, 1}, {{0, -14}, {0.22F, 4}, {0.4F, 0}})});
    // The first and last values are equal, so the pulse has no jump when it starts over.
    SaveClip("maps/SkiReady.clip", "ready", 1.2F, true,
             {Faded({{0, 0.5F}, {0.6F, 1}, {1.2F, 0.5F}}),
              Sized("Text", {{0, 0.94F}, {0.6F, 1.04F}, {1.2F, 0.94F}})});
    SaveClip("maps/SkiButton.clip", "beat", 0.5F, true,
             {Sized("Disc", {{0, 1}, {0.25F, 1.1F}, {0.5F, 1}})});
    SaveClip("maps/SkiScore.clip", "score", 0.5F, false,
             {Sized("", {{0, 0.2F}, {0.3F, 1.15F}, {0.5F, 1}})});
    // Rests for 1.5 seconds, rises by 2.4 in 3.5 seconds, rests again for 1.5 and takes 3.5 back
    // down.
    SaveClip("maps/Lift.clip", "lift", 10, true,
             {Moved("Plate", {}, Line({{0, 0}, {1.5F, 0}, {5, 2.4F}, {6.5F, 2.4F}, {10, 0}}), {})});
}
