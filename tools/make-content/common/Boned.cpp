/*
 * Makes templates and rest poses for meshes that follow the figure's skeleton. BonedTemplate nests
 * the bones with BoneTree and puts a skinned model beside them, which refers to the bones by
 * paths. Bind adds the matching rest poses to a mesh. The model's list and the rest poses both
 * follow the order of the skeleton, and must keep doing so, since they are matched by position.
 */
#include "tools/make-content/common/Boned.h"

using engine::Json;
using engine::Vector3;

namespace {

Json ToList(Vector3 v) { return std::move(Json::List().Add(v.x).Add(v.y).Add(v.z)); }

}  // namespace

// The search for children begins behind the bone, so parents must come before their children. A
// bone that isn't needed is left out with all below it, even if some of those are needed. The bone
// it starts with isn't checked.
Json BoneTree(const std::vector<Bone>& bones, const std::vector<bool>& isNeeded, size_t number) {
    const Bone& bone = bones[number];
    Json json;
    json.Set("name", bone.name)
        .Set("at", ToList(bone.localAt))
        .Set("turn", ToList(engine::ToAngles(bone.localTurn)));
    Json children = Json::List();
    for (size_t i = number + 1; i < bones.size(); ++i) {
        if (isNeeded[i] && bones[i].parent == int(number))
            children.Add(BoneTree(bones, isNeeded, i));
    }
    if (children.Size() > 0) json.Set("children", std::move(children));
    return json;
}

Json BonedTemplate(const std::string& name, const std::string& mesh,
                   const std::vector<std::string>& materials) {
    Json bones = Json::List();
    for (size_t i = 0; i < Skeleton().size(); ++i) {
        // Paths start at the skin, a child of the figure. Bone 0 is the figure itself and
        // therefore "..".
        bones.Add(i == 0 ? std::string("..") : "../" + PathOf(int(i)));
    }
    Json materialList = Json::List();
    for (const std::string& material : materials) materialList.Add(material);
    Json model;
    model.Set("type", "SkinnedModel").Set("mesh", mesh).Set("materials", std::move(materialList));
    model.Set("bones", std::move(bones)).Set("root", "../body/hips");
    Json skin;
    skin.Set("name", "skin").Set("components", std::move(Json::List().Add(std::move(model))));
    // Starts at bone 1 by default, as the figure object below stands for bone 0.
    Json tree = BoneTree(Skeleton(), std::vector<bool>(Skeleton().size(), true));
    Json figure;
    figure.Set("name", name);
    figure.Set("children", std::move(Json::List().Add(std::move(tree)).Add(std::move(skin))));
    return figure;
}

// Inverts each bone's place in the whole figure, not the one relative to its parent. It appends,
// so a geometry should pass through here once.
void Bind(engine::Geometry& geometry) {
    for (const Bone& bone : Skeleton()) {
        geometry.bindPoses.push_back(
            engine::Inverse(engine::Placement(bone.at, bone.turn, Vector3(1))));
    }
}
