/*
 * Writes animation clips for things to play with, after having the ski hill written. A clip gets a
 * file, a name, a length in seconds, whether it loops, and its tracks; nothing is kept from one
 * call to the next. Those that loop end on the values they begin with, since they would jump at
 * the seam otherwise.
 */
#include "tools/make-content/playground/Playthings.h"

#include "tools/make-content/common/Clips.h"
#include "tools/make-content/common/MapParts.h"
#include "tools/make-content/playground/SkiHill.h"

using namespace mapparts;

void MakePlaythings() {
    MakeSkiHill();
    // What a coin was worth rises from the head.
    clips::Save("maps/PickUpNumber.clip", "number", 1.1F, false,
                {clips::Faded({{0, 0}, {0.12F, 1}, {0.7F, 1}, {1.1F, 0}}),
                 clips::Sized("Body", {{0, 0.4F}, {0.2F, 1.2F}, {0.32F, 1}, {1.1F, 1}}),
                 clips::Moved("Body", {}, clips::Soft({{0, 0}, {1.1F, 70}}), {})});
    // Words over the whole screen, for a start and a finish, where there is a time to read.
    for (auto [file, length] : {std::pair("maps/Shout.clip", 1.6F), {"maps/Finish.clip", 3.6F}}) {
        // Fading out takes the last 0.35 seconds whatever the length: it begins at 1.25 for the
        // length of 1.6 and at 3.25 for 3.6. A length below 0.71 would put this key before the one
        // at 0.36.
        float end = length - 0.35F;
        clips::Save(file, "shout", length, false,
                    {clips::Faded({{0, 0}, {0.1F, 1}, {end, 1}, {length, 0}}),
                     clips::Sized(
                         "Text", {{0, 0.3F}, {0.22F, 1.15F}, {0.36F, 1}, {end, 1}, {length, 1.3F}}),
                     clips::Turned("Text", {0, 0, 1}, {{0, -14}, {0.22F, 4}, {0.4F, 0}})});
    }
    clips::Save("maps/SkiReady.clip", "ready", 1.2F, true,
                {clips::Sized("Text", {{0, 0.9F}, {0.6F, 1.06F}, {1.2F, 0.9F}})});
    clips::Save("maps/SkiButton.clip", "beat", 0.5F, true,
                {clips::Sized("Disc", {{0, 1}, {0.25F, 1.1F}, {0.5F, 1}})});
    clips::Save("maps/SkiScore.clip", "score", 0.5F, false,
                {clips::Sized("", {{0, 0.2F}, {0.3F, 1.15F}, {0.5F, 1}})});
    // Somebody is about to say something.
    clips::Save("maps/Typing.clip", "typing", 1.2F, true,
                {clips::Sized("First", {{0, 1}, {0.2F, 1.4F}, {0.4F, 1}, {1.2F, 1}}),
                 clips::Sized("Second", {{0, 1}, {0.2F, 1}, {0.4F, 1.4F}, {0.6F, 1}, {1.2F, 1}}),
                 clips::Sized("Third", {{0, 1}, {0.4F, 1}, {0.6F, 1.4F}, {0.8F, 1}, {1.2F, 1}})});
    clips::Save("maps/MillTurns.clip", "turn", 5, false, {clips::Spun("Sails", {0, 0, 1}, 5)});
    clips::Save("maps/FlagCalm.clip", "calm", 3, true,
                {clips::Turned("Cloth", {0, 1, 0}, {{0, -12}, {1.5F, 12}, {3, -12}})});
    clips::Save("maps/FlagWild.clip", "wild", 0.8F, true,
                {clips::Turned("Cloth", {0, 1, 0}, {{0, -30}, {0.4F, 24}, {0.8F, -30}})});
    // Lean and lift share the times 0.3 and 1.2, so that the body goes up and comes back in one
    // movement; change them together.
    clips::Save("maps/CockCrows.clip", "crow", 1.6F, false,
                {clips::Turned("Body", {1, 0, 0}, {{0, 0}, {0.3F, 35}, {1.2F, 35}, {1.6F, 0}}),
                 clips::Moved("Body", {},
                              clips::Soft({{0, 0}, {0.3F, 0.12F}, {1.2F, 0.12F}, {1.6F, 0}}), {})});
    // Rests below for 1.5 seconds, rises by 2.4 in 3.5 seconds, rests above for 1.5 and sinks in
    // another 3.5.
    clips::Save(
        "maps/Lift.clip", "lift", 10, true,
        {clips::Moved("Plate", {},
                      clips::Soft({{0, 0}, {1.5F, 0}, {5, 2.4F}, {6.5F, 2.4F}, {10, 0}}), {})});
}
