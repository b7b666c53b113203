/*
 * Builds a pair of glasses from tubes and saves mesh, picture, material and template under one
 * path. Frame places two rims, two temples and a bridge around the face, and GoldAt later recovers
 * from a point alone which of those parts it lies on, so both must use the same curves.
 * MakeGlasses colours and weights the points in the figure's space, then moves them into the
 * head's.
 */
#include "tools/make-content/figure/Glasses.h"

#include <array>
#include <numbers>

#include "engine/base/Json.h"
#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/Skeleton.h"
#include "tools/make-content/figure/Body.h"
#include "tools/make-content/figure/Coarser.h"
#include "tools/make-content/figure/Paint.h"

using engine::Json;
using engine::Vector3;
using field::Smooth;

namespace {

/// What holds them; wearables look for these endings.
struct Anchor {
    const char* holder;
    const char* name;
    // In the figure's space; the head joint is subtracted before it is written.
    Vector3 at;
};
// The order gives the bone numbers that the weights use: 0 at the nose, 1 for negative x, 2 for
// positive x.
const Anchor anchors[] = {{"bridge", "glasses_center", {0, 0.917F, 0.096F}},
                          {"hookL", "glasses_leftear", {-0.107F, 0.905F, -0.006F}},
                          {"hookR", "glasses_rightear", {0.107F, 0.905F, -0.006F}}};

Surface Frame() {
    Surface frame;
    for (float side : {-1.0F, 1.0F}) {
        Vector3 eye = EyeCenter(side > 0);
        std::array<Vector3, 48> rim;
        for (size_t i = 0; i < rim.size(); ++i) {
            // Divided by the full count, as the ring is closed: a last point at a whole turn would
            // repeat the first.
            float turn = float(i) / rim.size() * 2 * std::numbers::pi_v<float>;
            // Positive is away from the nose on both sides, so the outer edge bends back on each.
            float x = 0.0305F * std::cos(turn);
            // Bent around the face.
            rim[i] = {eye.x + x * side, eye.y - 0.002F + 0.0275F * std::sin(turn),
                      0.1070F - 0.0040F * Smooth(-0.03F, 0.03F, x) - 3.0F * x * x};
        }
        frame.Add(Tube(rim, 0.0020F, true));
        std::array<Vector3, 16> temple;
        float outward = 0.0675F;
        for (size_t i = 0; i < temple.size(); ++i) {
            float back = float(i) / (temple.size() - 1);
            float z = 0.1000F - 0.125F * back;
            // Close along the head, then behind the ear.
            float y = eye.y + 0.006F - 0.030F * Smooth(0.78F, 1, back);
            while (z > 0.016F && HeadAt({outward, y, z}) < 0.0035F) outward += 0.0005F;
            temple[i] = {side * outward, y, z};
        }
        frame.Add(Tube(temple, 0.0015F, false));
    }
    std::array<Vector3, 9> bridge;
    for (size_t i = 0; i < bridge.size(); ++i) {
        float x = float(i) / (bridge.size() - 1) * 2 - 1;
        bridge[i] = {x * 0.0085F, 0.9235F - 0.003F * x * x, 0.1075F - 0.0015F * x * x};
    }
    frame.Add(Tube(bridge, 0.0016F, false));
    return frame;
}

/// Dark outside, golden inside and on top: one of both shows on any skin. From 0 for dark to 1.
float GoldAt(Vector3 p) {
    const Vector3 eye = EyeCenter(p.x > 0);
    const float around = std::hypot((p.x - eye.x) / 0.0305F, (p.y - eye.y + 0.002F) / 0.0275F);
    // On the rim's middle line this distance is 1. At 0.98 and less it is all gold, at 1.02 and
    // more all dark.
    if (p.z > 0.094F && std::abs(around - 1) < 0.10F) return Smooth(1.02F, 0.98F, around);
    if (p.z > 0.1F) return Smooth(0.9215F, 0.9235F, p.y);
    // Undoes the temple's z from Frame, to find the height of its middle there: z 0.0375 gives
    // 0.5.
    const float back = (0.1000F - p.z) / 0.125F;
    const float middle = eye.y + 0.006F - 0.030F * Smooth(0.78F, 1, back);
    return Smooth(-0.0005F, 0.0005F, p.y - middle);
}

}  // namespace

void MakeGlasses() {
    const std::string path = "quvelo/GLS_00";
    const Vector3 head = Joint("head");
    engine::Geometry glasses = Skinned(Frame());
    for (size_t i = 0; i < glasses.positions.size(); ++i) {
        Vector3& p = glasses.positions[i];
        // Must come before the head is subtracted, since GoldAt expects the figure's space.
        glasses.uv[i] = {glm::mix(0.2F, 0.8F, GoldAt(p)), 0.5F};
        // From z 0.09 back to 0 the hold passes from nose to ear; at 0.045 each has half.
        float ear = Smooth(0.09F, 0.0F, p.z);
        glasses.weights[i] = {{0, uint16_t(p.x < 0 ? 1 : 2), 0, 0}, {1 - ear, ear, 0, 0}};
        p -= head;
    }
    Json children = Json::List();
    Json bones = Json::List();
    for (const Anchor& anchor : anchors) {
        Vector3 at = anchor.at - head;
        // The hook has no offset of its own, so its rest place is its holder's.
        glasses.bindPoses.push_back(engine::Inverse(engine::Placement(at, {}, Vector3(1))));
        Json hook;
        hook.Set("name", anchor.name);
        Json holder;
        holder.Set("name", anchor.holder)
            .Set("at", std::move(Json::List().Add(at.x).Add(at.y).Add(at.z)))
            .Set("children", std::move(Json::List().Add(std::move(hook))));
        children.Add(std::move(holder));
        // The path starts at the skin, whose siblings the holders are.
        bones.Add("../" + std::string(anchor.holder) + "/" + anchor.name);
    }
    // Copied first, because the geometry is moved away in the next call.
    const std::vector<Vector3> form = glasses.positions;
    SaveBoned(path + ".mesh", *engine::Make<engine::Mesh>(std::move(glasses)), form);
    engine::Image image(4, 4);
    for (size_t i = 0; i < image.pixels.size(); i += 4) {
        const uint8_t colors[][4] = {{40, 22, 19, 255}, {226, 178, 92, 255}};
        // Columns 0 and 1 are dark, 2 and 3 golden. The uv of 0.2 and 0.8 fall in the outer
        // columns, away from the border.
        std::copy_n(colors[i / 4 % 4 / 2], 4, &image.pixels[i]);
    }
    SavePicture(path + ".png", std::move(image));
    SaveMaterial(path, "Lit", 0.5F, 0.4F);
    Json model;
    model.Set("type", "SkinnedModel").Set("mesh", path);
    model.Set("materials", std::move(Json::List().Add(path))).Set("bones", std::move(bones));
    Json skin;
    skin.Set("name", "skin").Set("components", std::move(Json::List().Add(std::move(model))));
    children.Add(std::move(skin));
    Json root;
    root.Set("name", "GLS_00").Set("children", std::move(children));
    Write(path + ".template", root.Write());
}
