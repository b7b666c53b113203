/*
 * Makes what the zombie game needs besides its map: four animation clips, two rings for the ground
 * and three sounds. Each motion is a function from the share of the clip to a pose, which Bake
 * turns into a clip. The zombie poses start from a common way of standing, walking or running and
 * lay Reaching over it, so a change there shows in all of them.
 */
#include "tools/make-content/zombies/ZombieMotions.h"

#include <string>

#include "engine/base/Json.h"
#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/Drawing.h"
#include "tools/make-content/common/Motions.h"
#include "tools/make-content/common/Pose.h"
#include "tools/make-content/common/Voices.h"

using engine::Json;
using engine::Vector3;

namespace {

/// Both arms reach ahead, one higher than the other, and the head hangs to a side.
Pose Reaching(Pose pose, float t, float reach = 1) {
    for (char side : {'L', 'R'}) {
        // Mirrors the sideways angle, and sets the arms at different heights: -76 for the left and
        // -64 for the right, before the sway.
        float sign = side == 'L' ? 1.F : -1.F;
        float sway = 5 * Wave(t, 1, side == 'L' ? 0 : 0.4F);
        auto blend = [&](const char* bone, Vector3 to) {
            Vector3& turn = pose.turns[bone + std::string(1, side)];
            // Goes from the pose's own angle to the wanted one. At 0 the arm stays as it was and
            // at 1 the old angle is gone: from 10 to -70 with a reach of 0.5 gives -30.
            turn += (to - turn) * reach;
        };
        blend("upperArm_", {-70 - 6 * sign + sway, 0, sign * 30});
        blend("lowerArm_", {-14, 0, 0});
        blend("hand_", {26, 0, 0});
        pose.Fingers(side, 24);
    }
    // Added and not replaced, unlike the arms, so that the spine and head keep the movement of the
    // pose beneath.
    pose.turns["spine"] += Vector3(8, 0, 0) * reach;
    pose.turns["head"] += Vector3(-4, 0, 13 + 4 * Wave(t)) * reach;
    return pose;
}

Pose Lurking(float t) {
    Pose pose = Reaching(Standing(t), t);
    pose.turns["hips"] += Vector3(0, 5 * Wave(t), 2 * Wave(t));
    return pose;
}
Pose Staggering(float t) {
    Pose pose = Reaching(WalkingFast(t), t);
    pose.turns["chest"] += Vector3(0, 0, 7 * Wave(t));
    return pose;
}
Pose Chasing(float t) {
    Pose pose = Reaching(RunningFast(t), t);
    pose.turns["chest"] += Vector3(0, 0, 6 * Wave(t));
    return pose;
}

/// Bitten: it shakes, sinks down, and gets up as another.
Pose Turning(float t) {
    // Held still at one moment of standing, so that only the keys below move the body.
    Pose pose = Standing(0);
    // Down from 0.08 to 0.3 of the clip, kept there until 0.62 and upright again at 0.9. Crouch
    // and the bending of spine and head share it and so stay together.
    float down = Keyed(t, {{0.08F, 0}, {0.3F, 1}, {0.62F, 1}, {0.9F, 0}});
    Crouch(pose, 62 * down);
    float shake = Keyed(t, {{0, 1}, {0.3F, 0.4F}, {0.7F, 0}});
    // Spine and head shake at different rates, 16 and 13, so that they don't swing as one. The
    // shaking has died away at 0.7, before the body is up.
    pose.turns["spine"] += Vector3(34 * down, 0, 6 * shake * Wave(t, 16));
    pose.turns["head"] += Vector3(24 * down, 10 * shake * Wave(t, 13), 0);
    // The arms begin to rise at 0.6, while it is still down, and reach out fully at 0.92, so the
    // clip ends in the bearing of a zombie.
    return Reaching(pose, t, Keyed(t, {{0.6F, 0}, {0.92F, 1}}));
}

float Plate(engine::Vector2 p) { return drawing::Disc(p, {0, 0}, 0.9F); }
float ThinRing(engine::Vector2 p) { return drawing::Ring(p, {0, 0}, 0.9F, 0.03F); }
float ThickRing(engine::Vector2 p) { return drawing::Ring(p, {0, 0}, 0.9F, 0.07F); }

/// For a plate on the ground.
void SaveRing(const char* name, const char* color, float (*edge)(engine::Vector2)) {
    std::string path = "minigame/Map/" + std::string(name);
    constexpr int side = 256;
    // Read without a check, so the text has to be a valid colour.
    engine::Color line = *engine::Color::Parse(color);
    engine::Color ground = line;
    // The plate has a quarter of the line's alpha: D0, which is 208, becomes 52. The line lies
    // over it as the later layer.
    ground.a *= 0.25F;
    const drawing::Layer layers[] = {{Plate, ground, ground}, {edge, line, line}};
    SavePicture(path + ".png", drawing::Draw(side, layers));
    Json texture = Json::Object();
    // The picture is named without its ending here, though it is saved with .png.
    texture.Set("texture", path);
    Json look = Json::Object();
    look.Set("shader", "UnlitTransparent").Set("_MainTex", std::move(texture));
    Write(path + ".material", look.Write());
}

void SaveSounds() {
    SaveVoices("minigame/Sounds/steps", 0.5,
               {{0, 150, 70, 0.07, 0.3F, 0.6F}, {0.25, 135, 62, 0.07, 0.26F, 0.6F}});
    SaveVoices("minigame/Sounds/zombie", 2.6,
               {{0, 92, 74, 1.1, 0.3F, 0.16F, 0.3},
                {0, 139, 110, 1, 0.14F, 0.1F, 0.3},
                {1.4, 84, 98, 0.9, 0.26F, 0.2F, 0.25}});
    SaveVoices("minigame/Sounds/bitten", 1.3,
               {{0, 520, 190, 0.5, 0.3F, 0.1F},
                {0.08, 700, 230, 0.4, 0.16F, 0.05F},
                {0.4, 120, 70, 0.8, 0.34F, 0.3F, 0.1}});
}

}  // namespace

void MakeZombieMotions() {
    static const Motion motions[] = {
        {"zombie/idle_zombie", 3, Lurking, {0, 40}},
        {"zombie/stride_zombie", 0.74F, Staggering, {0, 50}},
        {"zombie/sprint_zombie", 0.42F, Chasing, {0, 80}},
        {"PlayerDie", 3, Turning, {0, 60, 0, 40}, false},
    };
    // A folder in the name carries over, so the first one lands in
    // minigame/Animation/zombie/idle_zombie.clip.
    for (const Motion& motion : motions)
        Save(std::string("minigame/Animation/") + motion.name + ".clip", *Bake(motion));
    SaveRing("Reach", "#9BE564D0", ThinRing);
    SaveRing("Me", "#FFFFFFE0", ThickRing);
    SaveSounds();
}
