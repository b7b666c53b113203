/*
 * Turns a sewn garment into the files of a wearable: a mesh, a template, and a picture of the
 * covered body corners if it covers any part. SaveWearable() first works out the form for
 * SaveBoned(), then cuts the skeleton down to the bones that hold the garment, adds the body's
 * shapes and writes everything out. The body's corners are shared state: SetBody() has to come
 * before garments that cover something, or their lists stay empty.
 */
#include "tools/make-content/figure/Wearable.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "engine/scene/SceneObject.h"
#include "module/QUVELO/description/QuveloExtraValue.h"
#include "tools/make-content/common/Boned.h"
#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/Skeleton.h"
#include "tools/make-content/figure/Coarser.h"
#include "tools/make-content/figure/Shapes.h"

using engine::Json;
using engine::Vector3;

namespace {

std::vector<Bone> WithLoose(const std::vector<LooseBone>& loose) {
    std::vector<Bone> bones = Skeleton();
    for (const LooseBone& each : loose) {
        // Searches the loose bones added so far as well, so they can form chains if a parent is
        // listed before its children. The parent's name has to exist.
        auto above = std::ranges::find(bones, each.parent, &Bone::name);
        // The offset as seen from the parent, with its turn taken out.
        Vector3 gap = engine::Inverse(above->turn) * (each.at - above->at);
        // Index and turn are taken before push_back, which can move the bones and leave the
        // iterator dangling.
        int parent = int(above - bones.begin());
        engine::Quaternion turn = above->turn;
        bones.push_back({each.name, parent, each.at, turn, gap, {}});
    }
    return bones;
}

std::vector<Vector3> body;

/// Numbers that travel with a wearable, in the pixels of a small picture.
Json Holder(const std::string& name, const Field& covers) {
    QuveloExtraValue extra;
    // Stores indices of body corners, so they hold only for a body with the same corners in the
    // same order.
    for (size_t i = 0; i < body.size(); ++i) {
        if (covers(body[i]) < 0) extra.Value.IntValues.push_back(int32_t(i));
    }
    engine::SceneObject& object = engine::SceneObject::Create(name);
    Save("quvelo/" + name + "_extra.png", *extra.ReplaceToSpriteHolder(object).sprite);
    engine::DestroyNow(object);
    Json holder;
    holder.Set("type", "QuveloSpriteHolder").Set("sprite", "quvelo/" + name + "_extra");
    return holder;
}

/// Bent, sleeves lie close to the forearm. There their form counts as if it were larger: also from afar they stay round
/// enough to cover it.
std::vector<Vector3> WithLargeSleeves(std::vector<Vector3> form,
                                      const std::vector<Vector3>& atRest) {
    constexpr float reach = 0.08F;
    const Vector3 middle = glm::mix(Joint("lowerArm_L"), Joint("hand_L"), 0.4F);
    for (size_t i = 0; i < form.size(); ++i) {
        const Vector3& p = atRest[i];
        // The joint is mirrored to the side of the point, so one middle serves both arms.
        const Vector3 away = p - Vector3(std::copysign(middle.x, p.x), middle.y, middle.z);
        // The push fades with distance: a point 0.04 away moves about 0.031 further out, one 0.16
        // away only about 0.003.
        form[i] += away * std::exp(-glm::dot(away, away) / (reach * reach));
    }
    return form;
}

}  // namespace

void SetBody(std::vector<Vector3> corners) { body = std::move(corners); }

void SaveWearable(Garment garment, const std::string& material) {
    const std::string& name = garment.name;
    engine::Geometry& geometry = garment.geometry;
    const std::vector<Bone> bones = WithLoose(garment.loose);
    // Around large faces, a hat's lining would seem as close as its outside, and take its place.
    const bool isHat = std::ranges::any_of(
        garment.marks, [](const auto& mark) { return mark.name == "COVERS_hair"; });
    const std::vector<Vector3> form =
        isHat ? geometry.positions
              : WithLargeSleeves(FormOf(geometry, garment.shapes), geometry.positions);
    // Bones are renumbered in two passes, as their places are known only after all weights were
    // seen. With no bind poses yet, the used bones 3, 7 and 12 become 0, 1 and 2.
    std::vector<bool> isNeeded(bones.size());
    std::map<uint16_t, uint16_t> places;
    for (engine::BoneWeights& weights : geometry.weights) {
        for (size_t i = 0; i < 4; ++i) {
            uint16_t& bone = weights.bones[i];
            if (weights.weights[i] < 0.001F) weights.weights[i] = 0;
            if (weights.weights[i] > 0) places.try_emplace(bone, 0);
            // Marks an unused slot, so that the second pass does not look up a bone that has no
            // place.
            if (weights.weights[i] == 0) bone = 0xFFFF;
        }
    }
    Json paths = Json::List();
    for (auto& [bone, place] : places) {
        // Bind poses and paths grow together, since a bone's place is its index in both.
        place = uint16_t(geometry.bindPoses.size());
        geometry.bindPoses.push_back(
            engine::Inverse(engine::Placement(bones[bone].at, bones[bone].turn, Vector3(1))));
        // The model sits on "skin", beside the bone tree, so its paths first go up to the root.
        paths.Add("../" + PathOf(bone, bones));
        // Bones above a used one are kept too, even without weights, as the path leads through
        // them.
        for (int above = bone; above > 0; above = bones[size_t(above)].parent)
            isNeeded[size_t(above)] = true;
    }
    for (engine::BoneWeights& weights : geometry.weights) {
        for (uint16_t& bone : weights.bones) bone = bone == 0xFFFF ? 0 : places.at(bone);
    }
    const std::vector<Tissue> cloth(geometry.positions.size(), Tissue::Skin);
    // Needs the geometry, so it has to run before that is moved into the mesh.
    std::vector<engine::Shape> shapes = BodyShapes(geometry, cloth, ShapeSet::Figure);
    auto mesh = engine::Make<engine::Mesh>(std::move(geometry));
    for (engine::Shape& shape : shapes) {
        if (!shape.indices.empty()) mesh->AddShape(std::move(shape));
    }
    for (engine::Shape& shape : garment.shapes) mesh->AddShape(std::move(shape));
    SaveBoned("quvelo/" + name + ".mesh", *mesh, form);

    Json model;
    model.Set("type", "SkinnedModel").Set("mesh", "quvelo/" + name);
    model.Set("materials", std::move(Json::List().Add(material))).Set("bones", std::move(paths));
    Json skin;
    skin.Set("name", "skin").Set("components", std::move(Json::List().Add(std::move(model))));
    Json root;
    root.Set("name", name);
    // Garments without such a field get no holder and no picture.
    if (garment.covers)
        root.Set("components", std::move(Json::List().Add(Holder(name, garment.covers))));
    Json children = Json::List().Add(BoneTree(bones, isNeeded)).Add(std::move(skin));
    for (const auto& [mark, at] : garment.marks) {
        Json object;
        object.Set("name", mark).Set("at", std::move(Json::List().Add(at.x).Add(at.y).Add(at.z)));
        children.Add(std::move(object));
    }
    root.Set("children", std::move(children));
    Write("quvelo/" + name + ".template", root.Write());
}
