/*
 * Writes generated assets below one target folder and builds the JSON that describes materials and
 * boned figures. SetTarget comes first, since paths are joined to the folder it stores. Whatever
 * is written ends in the text version of Write, which throws when the file can't be written.
 * SaveBundle reads its files back from the same folder, so they must be saved before it runs.
 */
#include "tools/make-content/Content.h"

#include <stdexcept>

#include "engine/assets/AssetFormat.h"
#include "engine/assets/Bundle.h"
#include "engine/base/Files.h"
#include "engine/graphics/Texture.h"
#include "tools/make-content/Coarser.h"

using engine::Json;
using engine::Vector3;

namespace {

std::filesystem::path target;

Json ToList(Vector3 v) { return std::move(Json::List().Add(v.x).Add(v.y).Add(v.z)); }

}  // namespace

void SetTarget(std::filesystem::path folder) { target = std::move(folder); }
const std::filesystem::path& Target() { return target; }

void Write(const std::string& path, std::string_view text) {
    if (!engine::Files::Write(target / path, text)) throw std::runtime_error("can't write " + path);
}
// Views the bytes as text without copying them. The length goes along, so zero bytes inside don't
// end the file early.
void Write(const std::string& path, std::span<const uint8_t> bytes) {
    Write(path, std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size()));
}
void Save(const std::string& path, const engine::Asset& asset) {
    const auto* mesh = dynamic_cast<const engine::Mesh*>(&asset);
    // Stays null unless the asset is a mesh with bone weights. The asset is const, so the coarser
    // levels go into a copy, and anything else is written as it came.
    engine::Shared<engine::Mesh> figure;
    if (mesh && !mesh->Read().weights.empty()) {
        figure = mesh->Copy();
        figure->Write(&engine::Geometry::coarser, CoarserLevelsOf(mesh->Read()));
    }
    Write(path, engine::AssetFormat::Find(path)->write(figure ? *figure : asset));
}

void SavePicture(const std::string& path, engine::Image image) {
    Save(path, *engine::Make<engine::Texture>(std::move(image)));
}

void SaveBundle(const std::string& path, const std::vector<std::string>& files) {
    engine::BundleWriter bundle;
    for (const std::string& file : files) {
        // A missing file throws here, before any part of the bundle is written.
        auto bytes = engine::Files::Read(target / file);
        if (!bytes) throw std::runtime_error("no " + file + " to pack");
        bundle.Add(file, std::span<const uint8_t>(*bytes));
    }
    Write(path, std::span<const uint8_t>(bundle.Write(path)));
}

void SaveMaterial(const std::string& path, const std::string& shader, float wrap, float rim,
                  const std::string& shade) {
    Json texture;
    texture.Set("texture", path);
    Json material;
    material.Set("shader", shader)
        .Set("_MainTex", std::move(texture))
        .Set("_Wrap", wrap)
        .Set("_Rim", rim)
        .Set("_Shade", shade);
    Write(path + ".material", material.WritePretty());
}

// Looks for children only behind the bone itself, so parents must come before their children in
// the list. A bone that isn't needed cuts off its whole branch, even if bones below it are needed.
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
        // Paths start at the child "skin", so ".." is the figure's own object, which stands for
        // bone 0. The order must be that of the bind poses.
        bones.Add(i == 0 ? std::string("..") : "../" + PathOf(int(i)));
    }
    Json materialList = Json::List();
    for (const std::string& material : materials) materialList.Add(material);
    Json model;
    model.Set("type", "SkinnedModel").Set("mesh", mesh).Set("materials", std::move(materialList));
    model.Set("bones", std::move(bones)).Set("root", "../body/hips");
    Json skin;
    skin.Set("name", "skin").Set("components", std::move(Json::List().Add(std::move(model))));
    Json tree = BoneTree(Skeleton(), std::vector<bool>(Skeleton().size(), true));
    Json figure;
    figure.Set("name", name);
    figure.Set("children", std::move(Json::List().Add(std::move(tree)).Add(std::move(skin))));
    return figure;
}

void Bind(engine::Geometry& geometry) {
    for (const Bone& bone : Skeleton()) {
        // Appends one pose per bone in the skeleton's order, so it should run once on a geometry
        // that has none yet.
        geometry.bindPoses.push_back(
            engine::Inverse(engine::Placement(bone.at, bone.turn, Vector3(1))));
    }
}
