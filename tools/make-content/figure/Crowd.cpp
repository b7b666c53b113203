/*
 * Writes the files for figures that are seen from afar and for the things that come with players.
 * A far figure is the full one with fewer triangles and renumbered vertices, saved with coarser
 * levels and a template that names its bones. The shadow and the sticks are built here from
 * numbers alone, each as a mesh, with materials written beside them.
 */
#include "tools/make-content/figure/Crowd.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>

#include "module/QUVELO/wardrobe/QuveloCustomAvatarBuilder.h"
#include "tools/make-content/common/Boned.h"
#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/Surface.h"
#include "tools/make-content/figure/Coarser.h"

using engine::Geometry;
using engine::Json;
using engine::Vector2;
using engine::Vector3;

namespace {

/// Parts of so many triangles, and the vertices that they need.
Geometry Thinned(const Geometry& full, size_t most) {
    // The limit holds for each part, not for the sum. All vertex lists of the full figure must be
    // equally long, only colors may be empty.
    Geometry thin;
    thin.bindPoses = full.bindPoses;
    std::map<uint32_t, uint32_t> numbers;
    auto take = [&](uint32_t vertex) {
        // A new vertex gets the count so far as its number, so it has to be appended in this same
        // call. One that is known, also from another part, keeps its number and is shared.
        auto [found, isNew] = numbers.try_emplace(vertex, uint32_t(thin.positions.size()));
        if (isNew) {
            thin.positions.push_back(full.positions[vertex]);
            thin.normals.push_back(full.normals[vertex]);
            thin.uv.push_back(full.uv[vertex]);
            thin.weights.push_back(full.weights[vertex]);
            if (!full.colors.empty()) thin.colors.push_back(full.colors[vertex]);
        }
        return found->second;
    };
    // Made from the full figure, because Coarser answers with that figure's vertex numbers; only
    // take turns them into those of the thin one.
    const std::vector<Vector3> form = FormOf(full);
    for (const std::vector<uint32_t>& part : full.parts) {
        std::vector<uint32_t>& triangles = thin.parts.emplace_back();
        for (uint32_t vertex : Coarser(part, form, std::min(part.size(), most * 3)))
            triangles.push_back(take(vertex));
    }
    return thin;
}

/// Which bone is which, for whoever asks an avatar for its hand.
Json Human() {
    Json bones = Json::List();
    for (const char* name : Quvelo::QuveloCustomAvatarBuilder::BoneNames())
        bones.Add(PathOf(BoneNumber(name)));
    Json human;
    return human.Set("type", "engine.Humanoid").Set("bones", std::move(bones));
}

void SaveShadow() {
    constexpr int side = 64;
    engine::Image spot(side, side);
    for (int i = 0; i < side * side; ++i) {
        // The pixel's middle, from -1 to 1 across the picture: the first of 64 lies at 0.5 / 32 -
        // 1, about -0.98.
        Vector2 at =
            Vector2(float(i % side) + 0.5F, std::floor(float(i) / side) + 0.5F) / (side / 2.0F) -
            1.0F;
        // 1 in the middle and 0 from the circle's edge on, so that the corners stay clear.
        float dark = std::max(1 - glm::length(at), 0.0F);
        // Only alpha is written, along a curve that is flat at both ends: halfway out it is 110 *
        // 0.25 * 2 = 55.
        spot.pixels[size_t(i) * 4 + 3] = uint8_t(110 * dark * dark * (3 - 2 * dark));
    }
    SavePicture("figures/shadow.png", std::move(spot));
    Json look;
    Json texture;
    texture.Set("texture", "figures/shadow");
    look.Set("shader", "UnlitTransparent").Set("_MainTex", std::move(texture));
    Write("figures/shadow.material", look.Write());
    Geometry plate{
        .positions = {{-0.5F, 0, -0.5F}, {-0.5F, 0, 0.5F}, {0.5F, 0, 0.5F}, {0.5F, 0, -0.5F}},
        .normals = std::vector<Vector3>(4, {0, 1, 0}),
        .uv = {{0, 0}, {0, 1}, {1, 1}, {1, 0}},
        .parts = {{0, 1, 2, 0, 2, 3}}};
    Save("figures/shadow.mesh", engine::Mesh(plate));
}

/// A rod that goes on from the right arm and ends in a phone, which looks back.
void SaveStick(const std::string& name, float length) {
    Surface rod = Tube(std::array{Vector3(0, -0.04F, 0), Vector3(0, length, 0)}, 0.005F, false);
    Geometry stick{.positions = rod.points, .normals = rod.Normals(), .parts = {rod.triangles}};
    // The phone: six sides of a flat box.
    const Vector3 middle(0, length, 0);
    const Vector3 half(0.055F, 0.004F, 0.03F);
    // Across and up span the side that looks along out. As up comes from the cross product, it
    // flips with the sign, and the corners run the same way round as seen from outside on all six
    // sides.
    for (int axis = 0; axis < 3; ++axis) {
        for (float sign : {-1.0F, 1.0F}) {
            Vector3 out(0);
            Vector3 across(0);
            out[axis] = sign;
            across[(axis + 1) % 3] = 1;
            Vector3 up = glm::cross(across, out);
            // Taken before the corners are appended. Each side has four of its own, since normals
            // differ at the edges.
            auto first = uint32_t(stick.positions.size());
            for (Vector2 corner :
                 {Vector2(-1, -1), Vector2(-1, 1), Vector2(1, 1), Vector2(1, -1)}) {
                stick.positions.push_back(middle +
                                          half * (out + across * corner.x + up * corner.y));
                stick.normals.push_back(out);
            }
            for (uint32_t i : {0, 1, 2, 0, 2, 3}) stick.parts[0].push_back(first + i);
        }
    }
    // It hangs on the hand, whose own axes point elsewhere.
    const Vector3 arm = glm::normalize(Joint("hand_R") - Joint("lowerArm_R"));
    // Tilted upwards from the arm: for a level one by 0.3 in 1, about 17 degrees.
    const Vector3 along = glm::normalize(arm + Vector3(0, 0.3F, 0));
    // Needs an arm that doesn't point straight up or down, or there is no length to divide by.
    const Vector3 across = glm::normalize(glm::cross(arm, Vector3(0, 1, 0)));
    const glm::mat3 axes(across, along, glm::cross(across, along));
    const glm::mat3 turn =
        glm::mat3_cast(engine::Inverse(Skeleton()[size_t(BoneNumber("hand_R"))].turn)) * axes;
    // A pure rotation, so the same matrix serves points and normals.
    for (auto* vectors : {&stick.positions, &stick.normals}) {
        for (Vector3& each : *vectors) each = turn * each;
    }
    Save("figures/" + name + ".mesh", engine::Mesh(stick));
}

}  // namespace

void SaveFarFigures(const Geometry& figure, const std::vector<std::string>& materials) {
    for (const auto& [name, most] : {std::pair("far", 3400), std::pair("farther", 2000)}) {
        std::string path = std::string("figures/") + name;
        const Geometry thin = Thinned(figure, size_t(most));
        // The form is made anew from the thin figure: its vertices have other numbers than the
        // full one's.
        SaveBoned(path + ".mesh", engine::Mesh(thin), FormOf(thin));
        Json player;
        player.Set("type", "engine.MotionPlayer");
        Json avatar = BonedTemplate(name, path, materials);
        avatar.Set("components", std::move(Json::List().Add(std::move(player)).Add(Human())));
        Write(path + ".template", avatar.Write());
    }
}

void SavePlayersThings() {
    SaveShadow();
    Json look;
    look.Set("shader", "Lit").Set("_Color", "#3A3F4A").Set("_Wrap", 0.5F);
    Write("figures/stick.material", look.Write());
    SaveStick("SelfieStick_Shot", 0.22F);
    SaveStick("SelfieStick_Long", 0.34F);
}
