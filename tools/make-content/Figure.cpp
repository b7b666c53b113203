/*
 * Builds the dressed figure and writes its textures, materials, mesh, clips and template. Body and
 * garments each pass through the same steps: they get weights, are laid flat by a strip function,
 * are painted, and join the list of parts together with a material. At the end the parts become
 * one mesh, whose triangle lists stand in the same order as the materials. The template then ties
 * mesh, bones and clips together by their paths.
 */
#include "tools/make-content/Figure.h"

#include <array>
#include <stdexcept>

#include "engine/assets/AssetFormat.h"
#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "engine/graphics/Texture.h"
#include "tools/make-content/Body.h"
#include "tools/make-content/Clothes.h"
#include "tools/make-content/Face.h"
#include "tools/make-content/Motions.h"
#include "tools/make-content/Paint.h"
#include "tools/make-content/Skeleton.h"

using engine::Geometry;
using engine::Json;
using engine::Vector3;

namespace {

// Set at the start of MakeFigure, before anything is saved. The helpers here write relative to it.
std::filesystem::path target;

void Write(const std::string& path, std::string_view text) {
    if (!engine::Files::Write(target / path, text)) throw std::runtime_error("can't write " + path);
}
void Save(const std::string& path, const engine::Asset& asset) {
    std::vector<uint8_t> file = engine::AssetFormat::Find(path)->write(asset);
    Write(path, {reinterpret_cast<const char*>(file.data()), file.size()});
}

/// The bone that moves a point most says which strip it belongs to.
Strip BodyStrip(Vector3 p) {
    // Links beginnings of bone names to a strip between two joints. Unused places in parts are
    // null and skipped in the search.
    struct Row {
        std::array<const char*, 5> parts;
        const char* from;
        const char* to;
        float detail;
        Vector3 front = {0, 0, 1};
    };
    // The first match wins. The empty text in the last row fits any bone and so catches the trunk,
    // which is why that row must stay at the end.
    static const Row rows[] = {
        {{"head", "eye", "mouth", "nose", "jBone"}, "neck", "headUpper", 2.6F},
        {{"thumb"}, "thumbPro_L", "thumbDis_L", 1.2F},
        {{"index"}, "indexPro_L", "indexDis_L", 1.2F},
        {{"middle"}, "middlePro_L", "middleDis_L", 1.2F},
        {{"ring"}, "ringPro_L", "ringDis_L", 1.2F},
        {{"little"}, "littlePro_L", "littleDis_L", 1.2F},
        {{"hand"}, "hand_L", "middlePro_L", 1},
        {{"upperArm", "lowerArm"}, "upperArm_L", "hand_L", 0.7F},
        {{"upperLeg", "lowerLeg", "upperReg", "lowerReg"}, "upperLeg_L", "foot_L", 0.6F},
        {{"foot", "toes"}, "foot_L", "toes_L", 0.8F, {0, 1, 0}},
        {{""}, "hips", "neck", 0.7F},
    };
    // Numbers from 100 on keep clear of the body's rows, whose 11 entries use 0 to 21. Each kind
    // gets one strip per side.
    if (Inside inside = InsideAt(p); inside != Inside::Skin) {
        return {100 + int(inside) * 2 + int(p.x > 0), Joint("neck"), Joint("headUpper")};
    }
    engine::BoneWeights weights = WeightsAt(p);
    // Takes the first of the four bones, so it needs WeightsAt to list the strongest one there.
    std::string_view bone = Skeleton()[weights.bones[0]].name;
    if (bone.starts_with("iScale") || bone.starts_with("foreHead")) bone = "head";
    for (int i = 0; i < int(std::size(rows)); ++i) {
        const Row& row = rows[i];
        for (const char* part : row.parts) {
            if (!part || !bone.starts_with(part)) continue;
            Vector3 from = Joint(row.from);
            Vector3 to = Joint(row.to);
            // The rows name joints of the left side, where x is negative, and these are mirrored
            // for points on the right. Index fingers, row 2, become strips 4 and 5. Rows on the
            // middle axis, with x = 0, aren't split.
            bool right = p.x > 0 && from.x != 0;
            if (right) from.x = -from.x;
            if (right) to.x = -to.x;
            // Gives both ends of the head's axis the same depth, so that it stands upright.
            if (i == 0) from.z = to.z = -0.006F;
            return {i * 2 + int(right), from, to, row.front, row.detail};
        }
    }
    throw std::logic_error("no strip");
}

/// Cloth is cut into its trunk, arms and legs.
Strip ClothStrip(Vector3 p) {
    float side = p.x > 0 ? 1 : -1;
    bool right = p.x > 0;
    // Arms are strips 2 and 3, the trunk is 0, the legs are 4 and 5. Arms must be asked for first,
    // since the trunk's test would take them too.
    if (p.y > 0.53F && std::abs(p.x) > 0.098F) {
        Vector3 from = Joint("upperArm_L");
        Vector3 to = Joint("lowerArm_L");
        return {2 + int(right), {-from.x * side, from.y, from.z}, {-to.x * side, to.y, to.z}};
    }
    if (p.y > 0.50F) return {0, {0, 0.5F, 0}, {0, 0.8F, 0}};
    return {4 + int(right), {side * 0.056F, 0.0F, 0}, {side * 0.056F, 0.5F, 0}};
}
Strip HairStrip(Vector3) { return {0, {0, 0.8F, -0.006F}, {0, 1.0F, -0.006F}}; }

/// Leaves out what nobody sees under clothes.
void Cover(Surface& body, std::span<const Garment> garments) {
    std::vector<bool> hidden(body.points.size());
    for (size_t i = 0; i < hidden.size(); ++i) {
        for (const Garment& garment : garments)
            hidden[i] = hidden[i] || garment.covers(body.points[i]) < 0;
    }
    std::vector<uint32_t> left;
    for (size_t i = 0; i < body.triangles.size(); i += 3) {
        const uint32_t* corner = &body.triangles[i];
        // A triangle goes only if all three corners are covered. One that crosses a garment's
        // border stays, so no gap opens along it.
        if (hidden[corner[0]] && hidden[corner[1]] && hidden[corner[2]]) continue;
        left.insert(left.end(), corner, corner + 3);
    }
    // Only triangles are dropped. The points keep their places, which lets MakeFigure use the
    // whole body's normals for the covered one.
    body.triangles = std::move(left);
}

void SaveMaterial(const std::string& name, const std::string& shader, float wrap, float rim) {
    Json texture;
    texture.Set("texture", "figures/" + name);
    Json material;
    material.Set("shader", shader)
        .Set("_MainTex", std::move(texture))
        .Set("_Wrap", wrap)
        .Set("_Rim", rim);
    Write("figures/" + name + ".material", material.WritePretty());
}

Json ToList(Vector3 v) { return std::move(Json::List().Add(v.x).Add(v.y).Add(v.z)); }

Json BoneTree(int number) {
    const Bone& bone = Skeleton()[size_t(number)];
    Json json;
    json.Set("name", bone.name)
        .Set("at", ToList(bone.localAt))
        .Set("turn", ToList(engine::ToAngles(bone.localTurn)));
    Json children = Json::List();
    // Starts behind the bone itself, which relies on parents being listed before their children.
    for (int i = number + 1; i < int(Skeleton().size()); ++i) {
        if (Skeleton()[size_t(i)].parent == number) children.Add(BoneTree(i));
    }
    if (children.Size() > 0) json.Set("children", std::move(children));
    return json;
}

}  // namespace

void MakeFigure(const std::filesystem::path& folder) {
    target = folder;
    std::vector<Garment> garments{Hair(), Top(), Bottom(), Shoes()};
    Surface whole = MakeBodySurface();
    // Lashes, mouth and lids come from the whole body, because Cover cuts further edges that
    // aren't openings of the face.
    Geometry lashes = Lashes(whole);
    Geometry mouth = MouthInside(whole);
    Geometry lids = LidEdges(whole);
    Surface seen = whole;
    Cover(seen, garments);

    std::vector<Geometry> parts;
    std::vector<std::string> materials;
    auto add = [&](Geometry geometry, const std::string& name, const engine::Image& image,
                   float wrap, float rim) {
        Save("figures/" + name + ".png", *engine::Make<engine::Texture>(image));
        SaveMaterial(name, "Lit", wrap, rim);
        parts.push_back(std::move(geometry));
        materials.push_back("figures/" + name);
    };
    Geometry skin = Skinned(seen);
    // Normals as if nothing was left out.
    skin.normals = whole.Normals();
    // Mouth and lids join the skin before it is laid flat, so all three share one texture and one
    // material.
    Geometry body = Merged(std::array{std::move(skin), std::move(mouth), std::move(lids)});
    LayFlat(body, BodyStrip);
    // Needs the layout that LayFlat has just made, to know which point of the body each pixel
    // shows.
    engine::Image skinImage = Painted(body, 1024, SkinAt);
    add(std::move(body), "skin", skinImage, 0.6F, 0.12F);
    add(Eyes(), "eyes", EyeTexture(), 1, 0);
    engine::Image dark(4, 4);
    for (size_t i = 0; i < dark.pixels.size(); i += 4) {
        const uint8_t color[] = {52, 32, 32, 255};
        std::copy_n(color, 4, &dark.pixels[i]);
    }
    add(std::move(lashes), "lashes", dark, 1, 0);
    for (const Garment& garment : garments) {
        Geometry geometry = Skinned(garment.surface);
        bool isHair = garment.name == "hair";
        if (isHair) {
            // Replaces the weights from Skinned: the hair follows a single bone as a whole.
            for (auto& each : geometry.weights)
                each = {{uint16_t(BoneNumber("hairAll")), 0, 0, 0}, {1, 0, 0, 0}};
        }
        LayFlat(geometry, isHair ? HairStrip : ClothStrip);
        engine::Image image = Painted(geometry, garment.textureSize, garment.paint);
        add(std::move(geometry), garment.name, image, 0.5F, 0.15F);
    }

    Geometry all = Merged(parts);
    // Each keeps its own material.
    all.parts.clear();
    uint32_t first = 0;
    // Moves each part's corners behind the points of the parts before it: after a part with 100
    // points, corner 5 becomes 105. This needs Merged to line up points in the same order, and one
    // triangle list per part.
    for (const Geometry& part : parts) {
        std::vector<uint32_t> triangles = part.parts[0];
        for (uint32_t& corner : triangles) corner += first;
        first += uint32_t(part.positions.size());
        all.parts.push_back(std::move(triangles));
    }
    Json bones = Json::List();
    // Bind poses and bone paths are filled in one loop, because both are looked up by the bone
    // numbers in the weights.
    for (size_t i = 0; i < Skeleton().size(); ++i) {
        const Bone& bone = Skeleton()[i];
        all.bindPoses.push_back(engine::Inverse(engine::Placement(bone.at, bone.turn, Vector3(1))));
        bones.Add(i == 0 ? std::string("..") : "../" + PathOf(int(i)));
    }
    auto mesh = engine::Make<engine::Mesh>(std::move(all));
    mesh->name = "figure";
    Save("figures/figure.mesh", *mesh);

    Json clips = Json::List();
    // A clip's name is also its file name, so two clips of the same name would overwrite each
    // other.
    for (const auto& clip : Motions()) {
        Save("figures/" + clip->name + ".clip", *clip);
        clips.Add("figures/" + clip->name);
    }
    Json materialList = Json::List();
    for (const std::string& material : materials) materialList.Add(material);
    Json model;
    model.Set("type", "SkinnedModel")
        .Set("mesh", "figures/figure")
        .Set("materials", std::move(materialList));
    model.Set("bones", std::move(bones)).Set("root", "../body/hips");
    Json skinObject;
    skinObject.Set("name", "skin").Set("components", std::move(Json::List().Add(std::move(model))));
    Json player;
    player.Set("type", "ClipPlayer").Set("clips", std::move(clips));
    Json figure;
    figure.Set("name", "figure").Set("components", std::move(Json::List().Add(std::move(player))));
    // Starts at bone 1, as the figure's own object takes the place of bone 0. That fits the path
    // ".." given to it above.
    figure.Set("children", std::move(Json::List().Add(BoneTree(1)).Add(std::move(skinObject))));
    Write("figures/figure.template", figure.Write());
}
