/*
 * Builds the party games' sounds from lists of voices worked out in code. Each group function
 * makes the sounds of one game, or in Common the shared ones, and passes them to Save, which puts
 * the folder in front of the name and calls SaveVoices. Background tunes take a detour through
 * SaveMusic, which turns a tempo and a transposition into 64 steps of voices and then ends in the
 * same Save. MakePartySounds runs the groups one after another; they share no state here.
 */
#include <string>
#include <vector>

#include "tools/make-content/common/Voices.h"
#include "tools/make-content/party/Party.h"

namespace {

// The name may bring its own subfolder: "UFO/game_1_shutter" becomes
// "PartyGame/UFO/game_1_shutter". `length` is given apart from the voices and is not derived from
// them, so it has to be kept in step by hand when a voice is moved or made longer.
void Save(const std::string& name, double length, const std::vector<Voice>& voices) {
    SaveVoices("PartyGame/" + name, length, voices);
}

/// Two bars a chord: a bouncing bass, offbeats, and a tune on top in the second half.
void SaveMusic(const std::string& name, double beat, int shift) {
    // One bass note for each chord. `shift` moves these and the tune by the same amount, so one
    // pattern serves every game in another key.
    const int roots[] = {shift - 21, shift - 16, shift - 19, shift - 14};
    // The third of each chord, so the one chord with a 3 is minor and the others are major.
    constexpr int thirds[] = {4, 4, 3, 4};
    // One note for each step of the second half. It needs exactly 32 entries, as it is read at
    // step - 32 for the steps 32 to 63.
    constexpr int tune[] = {3, 7, 10, 7,  12, 10, 7, 3, 8,  12, 15, 12, 10, 7,  5, 7,
                            3, 3, 6,  10, 12, 10, 6, 3, 10, 14, 17, 14, 12, 10, 7, 5};
    std::vector<Voice> voices;
    for (int step = 0; step < 64; ++step) {
        // Eight steps make two bars of four. The four chords pass twice in 64 steps: step 37 gives
        // 37 / 8 = 4 and 4 % 4 = 0, the first chord again.
        int chord = step / 8 % 4;
        double at = step * beat;
        if (step % 4 == 0) {
            voices.push_back({at, Pitch(roots[chord]), Pitch(roots[chord]), 0.34, 0.3F});
            voices.push_back({at, 110, 50, 0.12, 0.28F});
        }
        if (step % 4 == 2) voices.push_back({at, 900, 700, 0.07, 0.1F, 0.9F});
        if (step % 2 == 1) {
            // Root, third and fifth, an octave above the bass: 19 is 12 + 7. They sound on the odd
            // steps, between the bass on 0 and the short hiss on 2 of each bar.
            for (int tone : {12, 12 + thirds[chord], 19})
                voices.push_back(
                    {at, Pitch(roots[chord] + tone), Pitch(roots[chord] + tone), 0.16, 0.06F});
        }
        if (step >= 32) {
            double pitch = Pitch(shift + tune[step - 32]);
            voices.push_back({at, pitch, pitch, 0.3, 0.09F});
        }
    }
    // The length follows the tempo, so the lobby's beat of 0.26 gives 64 * 0.26 = 16.64 seconds.
    Save(name, 64 * beat, voices);
}

void Common() {
    Save("game_common_tip", 0.5, Notes({10, 15}, 0.1, 0.35, 0.3F));
    Save("game_common_ready", 0.45, Notes({3}, 0, 0.4, 0.4F));
    Save("game_common_start", 0.8, Notes({15, 19, 22}, 0.01, 0.7, 0.22F));
    Save("game_common_finish", 1.1,
         {{0, 1900, 2300, 0.22, 0.3F, 0.1F}, {0.24, 2300, 1800, 0.7, 0.34F, 0.12F}});
    Save("game_common_alarm", 0.18, Notes({22}, 0, 0.15, 0.3F));
    Save("game_common_ranking", 1.2, Notes({3, 7, 10, 15, 19}, 0.09, 0.6, 0.25F));
    // One long, noisy voice carries the cheering, and the loop lays short claps over it. The last
    // clap starts at 0.2 + 25 * 0.11 = 2.95, well before the bed of 3.6 is over.
    std::vector<Voice> crowd{{0, 400, 300, 3.6, 0.22F, 0.96F, 0.5}};
    for (int i = 0; i < 26; ++i) crowd.push_back({0.2 + i * 0.11, 1500, 900, 0.05, 0.16F, 0.8F});
    Save("game_common_acclamation", 4, crowd);
    Save("lobby_1", 0.5, {{0, 300, 900, 0.25, 0.3F}, {0.14, 900, 1500, 0.25, 0.2F}});
    Save("lobby_2", 3.2, Notes({-9, -5, -2, 3, 7, 10, 15, 10, 15, 19, 22}, 0.18, 1.1, 0.16F));
    Save("lobby_3", 0.9, Notes({7, 11, 14}, 0.12, 0.5, 0.25F));
    Save("lobby_4", 0.14, Notes({12}, 0, 0.12, 0.35F));
    Save("lobby_getcoin", 0.6, Notes({22, 27}, 0.07, 0.45, 0.25F));
    SaveMusic("lobby_bgm", 0.26, 0);
}

void CrushMineral() {
    SaveMusic("CrushMineral/game_4_bgm", 0.19, 2);
    Save("CrushMineral/game_4_intro", 2.4, Notes({-9, -2, 3, -2, 3, 7, 3, 7, 10}, 0.2, 0.5, 0.22F));
    Save("CrushMineral/game_4_alarm", 0.6,
         {{0, 330, 300, 0.25, 0.35F, 0.1F}, {0.28, 260, 230, 0.3, 0.35F, 0.1F}});
    Save("CrushMineral/game_4_crush", 0.25,
         {{0, 900, 300, 0.2, 0.4F, 0.7F}, {0, 1400, 1000, 0.08, 0.2F}});
    Save("CrushMineral/game_4_fire", 0.16, {{0, 1900, 500, 0.14, 0.2F}});
    std::vector<Voice> thuds;
    // Six equal thuds 0.08 apart, the first after a pause of 0.28 and the last at 0.68, which
    // leaves it room within the length of 1.
    for (int i = 0; i < 6; ++i) thuds.push_back({0.28 + 0.08 * i, 130, 50, 0.14, 0.45F, 0.25F});
    Save("CrushMineral/game_4_blockdrop", 1, thuds);
}

void Ufo() {
    SaveMusic("UFO/game_1_ambient", 0.3, -5);
    Save("UFO/game_1_beginning", 1.6, Notes({3, 7, 10, 14, 15}, 0.16, 0.7, 0.2F));
    Save("UFO/game_1_shutter", 0.16,
         {{0, 2600, 1200, 0.04, 0.4F, 0.6F}, {0.08, 1800, 900, 0.05, 0.4F, 0.6F}});
    std::vector<Voice> hum;
    // Even voices slide from 520 to 680 and odd ones back from 680 to 520, so the hum wavers
    // without a jump. A new one starts every 0.16 while each lasts 0.3, and so they overlap.
    for (int i = 0; i < 10; ++i)
        hum.push_back(
            {0.16 * i, 520.0 + 160 * (i % 2), 680.0 - 160 * (i % 2), 0.3, 0.16F, 0, 0.06});
    Save("UFO/game_1_flying", 2, hum);
}

void SpotLight() {
    SaveMusic("SpotLight/game_5_bgm", 0.17, -2);
    Save("SpotLight/game_5_intro", 2.4,
         {{0, 1500, 260, 2.2, 0.2F, 0, 0.1}, {0, 900, 200, 2.2, 0.16F, 0.9F, 0.6}});
    Save("SpotLight/game_5_shot", 0.12, {{0, 1500, 500, 0.1, 0.22F, 0.25F}});
}

void Obstacle() {
    SaveMusic("Obstacle/game_6_bgm", 0.18, 5);
    Save("Obstacle/game_6_slide", 1,
         {{0, 90, 150, 0.95, 0.3F, 0.4F, 0.5}, {0, 300, 700, 0.95, 0.12F, 0.9F, 0.7}});
    Save("Obstacle/game_6_bound", 0.4,
         {{0, 160, 50, 0.3, 0.5F, 0.3F}, {0.02, 700, 400, 0.2, 0.3F, 0.9F}});
    Save("Obstacle/game_6_collision", 0.5,
         {{0, 240, 70, 0.3, 0.5F, 0.2F}, {0.05, 900, 300, 0.35, 0.2F}});
    Save("Obstacle/game_6_jump", 0.22, {{0, 420, 900, 0.2, 0.28F}});
    Save("Obstacle/game_6_sit", 0.22, {{0, 620, 260, 0.2, 0.28F}});
}

void VisiterAlien() {
    Save("VisiterAlien/game_7_Bus", 2.6,
         {{0, 95, 120, 2.5, 0.3F, 0.25F, 0.5},
          {0.3, 392, 392, 0.2, 0.18F},
          {0.55, 494, 494, 0.35, 0.18F}});
    std::vector<Voice> babble;
    // The loop below reads one tone for each of its 8 turns, so both counts belong together. Odd
    // syllables rise by 5 and even ones fall by 4: the first goes from 12 to 8, the second from 19
    // to 24.
    constexpr int tones[] = {12, 19, 15, 22, 17, 12, 20, 15};
    for (int i = 0; i < 8; ++i)
        babble.push_back(
            {0.22 * i, Pitch(tones[i]), Pitch(tones[i] + (i % 2 ? 5 : -4)), 0.2, 0.16F});
    Save("VisiterAlien/game_7_Alien", 2, babble);
    Save("VisiterAlien/game_7_Alien2", 1.2,
         {{0, 700, 1300, 0.3, 0.22F}, {0.35, 1300, 500, 0.7, 0.22F}});
    Save("VisiterAlien/game_7_Touch", 0.14, {{0, Pitch(15), Pitch(22), 0.12, 0.3F}});
}

void StopWatch() {
    SaveMusic("StopWatch/game_2_ambient", 0.26, 3);
    std::vector<Voice> crowd{{0, 300, 260, 2.8, 0.16F, 0.96F, 0.6}};
    // The start runs through 7, 11 and 15 and then again, and each voice slides up by 5, as from 7
    // to 12.
    for (int i = 0; i < 6; ++i)
        crowd.push_back({0.3 + i * 0.32, Pitch(7 + i % 3 * 4), Pitch(12 + i % 3 * 4), 0.25, 0.1F});
    Save("StopWatch/game_2_crowd", 3, crowd);
    std::vector<Voice> ticks;
    // High and low ticks take turns. The pitches are written as doubles because braces refuse an
    // int that is known only at run time. Eight ticks 0.25 apart fill the length of 2 exactly, so
    // the beat stays even if the sound is repeated.
    for (int i = 0; i < 8; ++i)
        ticks.push_back({0.25 * i, i % 2 ? 1700.0 : 2200.0, 1200, 0.04, 0.3F, 0.3F});
    Save("StopWatch/game_2_watchticking", 2, ticks);
    Save("StopWatch/game_2_watchstop", 0.3,
         {{0, 2400, 1200, 0.05, 0.4F, 0.4F}, {0.06, Pitch(22), Pitch(22), 0.22, 0.22F}});
    Save("StopWatch/game_2_watchopen", 0.5,
         {{0, 500, 1400, 0.3, 0.2F, 0.5F}, {0.25, Pitch(19), Pitch(19), 0.25, 0.2F}});
}

void ThrowRing() {
    SaveMusic("ThrowRing/game_3_bgm", 0.22, 7);
    Save("ThrowRing/game_3_choose", 0.5, Notes({10, 14, 17}, 0.08, 0.3, 0.22F));
    Save("ThrowRing/game_3_selected", 0.35, Notes({17, 22}, 0.07, 0.25, 0.26F));
    Save("ThrowRing/game_3_throw", 0.5, {{0, 350, 1100, 0.45, 0.22F, 0.5F, 0.1}});
    Save("ThrowRing/game_3_collision", 0.5,
         {{0, 1800, 700, 0.12, 0.35F, 0.6F}, {0.08, 1300, 400, 0.3, 0.25F, 0.7F}});
    Save("ThrowRing/game_3_goal", 0.8, Notes({15, 19, 22, 27}, 0.08, 0.45, 0.22F));
}

}  // namespace

void MakePartySounds() {
    Common();
    CrushMineral();
    Ufo();
    SpotLight();
    Obstacle();
    VisiterAlien();
    StopWatch();
    ThrowRing();
}
