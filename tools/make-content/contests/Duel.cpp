/*
 * Draws rosettes and ribbons in three colourings, writes the clips that move them, and mixes the
 * sounds for countdown, win and loss. Pictures start as functions of a point, which are stacked in
 * layers and drawn; clips and sounds are lists of keys and voices. The three steps pass nothing to
 * each other. Yet the countdown's clip and its sound belong together: both last five beats, and
 * each has its own constant for the beat.
 */
#include "tools/make-content/contests/Duel.h"

#include "tools/make-content/common/Clips.h"
#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/Drawing.h"
#include "tools/make-content/common/Voices.h"

using engine::Color;
using engine::Vector2;
using namespace drawing;

namespace {

// The result of parsing is used unchecked, so the text must be a valid colour.
Color Hex(const char* text) { return *Color::Parse(text); }

// --- Pictures --------------------------------------------------------------------------------------

float Frill(Vector2 p) {
    // The edge swings between 0.82 and 0.94 from the middle. The count must be whole, else the
    // outline gets a kink where atan2 jumps from pi to -pi.
    constexpr float petals = 16;
    return glm::length(p) - 0.88F - 0.06F * std::cos(std::atan2(p.y, p.x) * petals);
}
float Plate(Vector2 p) { return Disc(p, {}, 0.66F); }
float Seam(Vector2 p) { return Ring(p, {}, 0.74F, 0.025F); }

/// In the middle of a square, three times as wide as it is high; its ends lie behind it.
float Ribbon(Vector2 p) { return Box(p, {}, {0.72F, 0.20F}, 0.05F); }
float RibbonEnds(Vector2 p) {
    // Mirrored, so that one polygon makes both ends. It starts at 0.58, short of the ribbon's
    // 0.72, so that no gap shows between them.
    p.x = std::abs(p.x);
    return Polygon(
        p, {{0.58F, -0.28F}, {0.96F, -0.28F}, {0.84F, -0.10F}, {0.96F, 0.08F}, {0.58F, 0.08F}},
        0.02F);
}

void SavePictures() {
    struct Side {
        const char* name;
        Color light;
        Color dark;
        Color deep;
    };
    const Side sides[] = {{"1", Hex("#7FB4FF"), Hex("#4C7BF0"), Hex("#2F55C0")},
                          {"2", Hex("#FF9C8E"), Hex("#F2587A"), Hex("#BE3560")},
                          {"0", Hex("#C9CCD8"), Hex("#9497A8"), Hex("#6F7284")}};
    constexpr int size = 224;
    for (const Side& side : sides) {
        // From back to front: the frill is the largest and would cover the others if it came last.
        const Layer frill[] = {{Frill, side.light, side.dark},
                               {Seam, Hex("#FFFFFFB0"), Hex("#FFFFFFB0")},
                               {Plate, Hex("#FFFDF6"), Hex("#FFEFD6")}};
        const Layer ribbon[] = {{RibbonEnds, side.deep, side.deep},
                                {Ribbon, side.light, side.dark}};
        SavePicture(std::string("Game/frill_") + side.name + ".png", Draw(size, frill));
        SavePicture(std::string("Game/ribbon_") + side.name + ".png", Draw(size * 2, ribbon));
    }
}

// --- Motions ---------------------------------------------------------------------------------------

void SaveMotions() {
    using clips::Sized;
    // A better one turns up, the number counts, the wins are over.
    clips::Save("Game/Game_Panel_WIN.clip", "Game_Panel_WIN", 0.9F, false,
                {Sized("Panel", {{0, 0}, {0.35F, 1.3F}, {0.5F, 0.94F}, {0.65F, 1.04F}, {0.8F, 1}}),
                 clips::Turned("Panel/Frill", {0, 0, 1}, {{0, -160}, {0.7F, 0}})});
    clips::Save("Game/Game_Panel_Count.clip", "Game_Panel_Count", 0.6F, false,
                {Sized("Panel/Number", {{0, 1}, {0.15F, 1.7F}, {0.35F, 0.9F}, {0.5F, 1}}),
                 Sized("Panel/Frill", {{0, 1}, {0.2F, 1.12F}, {0.45F, 1}})});
    // The gray is shown until 100, far past the clip's end, so that it doesn't vanish again.
    clips::Save("Game/Game_Panel_Grayscale.clip", "Game_Panel_Grayscale", 0.5F, false,
                {clips::Shown("Panel/Gray", 0.02F, 100),
                 Sized("Panel", {{0, 1}, {0.1F, 1.06F}, {0.5F, 0.85F}})});
    // The rocking dies out by 1.4, before the panel begins to shrink at 2.1.
    clips::Save("Game/Game_Panel_LOSE.clip", "Game_Panel_LOSE", 2.4F, false,
                {Sized("Panel", {{0, 0.6F}, {0.2F, 1.1F}, {0.35F, 1}, {2.1F, 1}, {2.4F, 0}}),
                 clips::Turned("Panel", {0, 0, 1},
                               {{0, 0}, {0.5F, -9}, {0.8F, 7}, {1.1F, -4}, {1.4F, 0}})});

    // One number for each beat.
    constexpr float beat = 0.95F;
    std::vector<engine::ClipTrack> count;
    const char* numbers[] = {"Ready", "3", "2", "1", "Start"};
    for (int i = 0; i < 5; ++i) {
        float from = float(i) * beat;
        // A number goes when its beat ends and the next comes 0.01 later, so two never show at
        // once: "3" is there from 0.96 to 1.9.
        count.push_back(clips::Shown(numbers[i], from + 0.01F, from + beat));
        count.push_back(Sized(numbers[i], {{from, 0.4F},
                                           {from + 0.16F, 1.2F},
                                           {from + 0.28F, 1},
                                           {from + 0.8F, 1},
                                           {from + beat, 0.7F}}));
    }
    clips::Save("Game/Count.clip", "Count", 5 * beat, false, std::move(count));
    clips::Save("Game/Tapped.clip", "Tapped", 0.35F, false,
                {clips::Faded({{0, 1}, {0.35F, 0}}), Sized("Ring", {{0, 0.3F}, {0.35F, 1.2F}}),
                 Sized("Star", {{0, 0.6F}, {0.12F, 1.1F}, {0.35F, 0.2F}})});
    clips::Save("Game/Guide.clip", "Guide", 0.4F, true,
                {Sized("Hand", {{0, 1}, {0.12F, 0.8F}, {0.4F, 1}}),
                 Sized("Text", {{0, 1}, {0.2F, 1.06F}, {0.4F, 1}})});
}

void SaveSounds() {
    // Must equal the beat in `SaveMotions`, or the tones drift away from the numbers.
    constexpr double beat = 0.95;
    std::vector<Voice> count;
    // Beat 0 is silent, as "Ready" stands there; "3", "2" and "1" get the same tone.
    for (int i = 1; i <= 3; ++i) count.push_back({i * beat, Pitch(3), Pitch(3), 0.25, 0.35F});
    // "Start" sounds twelve half tones higher, at twice the frequency.
    count.push_back({4 * beat, Pitch(15), Pitch(15), 0.8, 0.35F});
    SaveVoices("Game/count", 5 * beat, count);
    std::vector<Voice> win = Notes({3, 7, 10, 15, 10, 15}, 0.11, 0.5, 0.3F);
    // With noise at 1 nothing is left of the tone, so the two frequencies aren't heard; only the
    // slow swell and the fading shape it.
    win.push_back({0.4, 900, 1400, 1.2, 0.12F, 1, 0.3});
    SaveVoices("Game/win", 1.7, win);
    SaveVoices("Game/lose", 1.3,
               {{0, Pitch(3), Pitch(1), 0.4, 0.3F},
                {0.35, Pitch(-1), Pitch(-3), 0.4, 0.3F},
                {0.7, Pitch(-5), Pitch(-12), 0.6, 0.3F}});
}

}  // namespace

void MakeDuel() {
    SavePictures();
    SaveMotions();
    SaveSounds();
}
