/*
 * Builds the rest pose of a fixed figure from two constant tables and answers questions about it
 * by name or number. Build turns the rows into bones, parents before children, and works out both
 * the world and the local placement of each. Skeleton keeps that result for the rest of the run,
 * and BoneNumber and PathOf read from it. A bone's number is its index in that list, so reordering
 * the rows renumbers bones.
 */
#include "tools/make-content/common/Skeleton.h"

#include <stdexcept>
#include <unordered_map>

using engine::FromTo;
using engine::Inverse;
using engine::Quaternion;
using engine::Vector3;

namespace {

/// Where joints stand; the left side is at -x. What isn't told here lies at its parent.
struct Place {
    const char* name;
    const char* parent;
    // In the world. An exact zero counts as untold, and the bone then takes its parent's world
    // place.
    Vector3 at;
};

/// Both sides are written once: "_L" also makes "_R", mirrored. The right leg's names are spelt as features
/// know them.
const Place places[] = {
    {"body", "", {0, 0, 0}},
    {"hips", "body", {0, 0.5318578F, 0.004101729F}},
    {"spine", "hips", {0, 0.592F, 0.004F}},
    {"chest", "spine", {0, 0.652F, 0.000F}},
    {"chestUpper", "chest", {0, 0.710F, -0.006F}},
    {"neck", "chestUpper", {0, 0.778F, -0.008F}},
    {"head", "neck", {0, 0.842F, 0.002F}},
    {"iScale_L", "head", {}},
    {"eye_L", "iScale_L", {}},
    {"eLineIn_L", "iScale_L", {}},
    {"eLineOut_L", "iScale_L", {}},
    {"iScale_R", "head", {}},
    {"eye_R", "iScale_R", {}},
    {"eLineIn_R", "iScale_R", {}},
    {"eLineOut_R", "iScale_R", {}},
    {"jaw", "head", {0, 0.868F, 0.012F}},
    {"headUpper", "head", {0, 0.930F, 0}},
    {"hairAll", "headUpper", {0, 0.955F, 0}},
    {"foreHead", "headUpper", {0, 0.985F, 0.05F}},
    {"jBone", "jaw", {0, 0.858F, 0.030F}},
    {"mouth", "head", {}},
    {"lip_R", "mouth", {}},
    {"lip_L", "mouth", {}},
    {"nose", "head", {0, 0.893F, 0.094F}},
    {"neck_scale", "neck", {0, 0.778F, -0.008F}},
    {"shoulder_L", "chestUpper", {-0.022F, 0.752F, -0.004F}},
    {"upperArm_L", "shoulder_L", {-0.084F, 0.752F, -0.006F}},
    {"upperArmTwist_L", "upperArm_L", {-0.120F, 0.704F, -0.006F}},
    {"lowerArm_L", "upperArm_L", {-0.156F, 0.656F, -0.006F}},
    {"lowerArmTwist_L", "lowerArm_L", {-0.188F, 0.612F, 0.000F}},
    {"hand_L", "lowerArm_L", {-0.220F, 0.568F, 0.006F}},
    {"thumbPro_L", "hand_L", {-0.222F, 0.556F, 0.020F}},
    {"thumbInt_L", "thumbPro_L", {-0.227F, 0.541F, 0.030F}},
    {"thumbDis_L", "thumbInt_L", {-0.232F, 0.529F, 0.036F}},
    {"indexPro_L", "hand_L", {-0.2430F, 0.5320F, 0.0255F}},
    {"indexInt_L", "indexPro_L", {-0.2540F, 0.5160F, 0.0283F}},
    {"indexDis_L", "indexInt_L", {-0.2610F, 0.5050F, 0.0296F}},
    {"middlePro_L", "hand_L", {-0.2460F, 0.5300F, 0.0095F}},
    {"middleInt_L", "middlePro_L", {-0.2580F, 0.5130F, 0.0097F}},
    {"middleDis_L", "middleInt_L", {-0.2660F, 0.5010F, 0.0099F}},
    {"ringPro_L", "hand_L", {-0.2450F, 0.5310F, -0.0062F}},
    {"ringInt_L", "ringPro_L", {-0.2560F, 0.5150F, -0.0083F}},
    {"ringDis_L", "ringInt_L", {-0.2630F, 0.5040F, -0.0092F}},
    {"littlePro_L", "hand_L", {-0.2410F, 0.5350F, -0.0205F}},
    {"littleInt_L", "littlePro_L", {-0.2500F, 0.5220F, -0.0247F}},
    {"littleDis_L", "littleInt_L", {-0.2560F, 0.5130F, -0.0265F}},
    {"lowerArmTwist_L_scale", "lowerArmTwist_L", {}},
    {"lowerArm_L_scale", "lowerArm_L", {}},
    {"upperArmTwist_L_scale", "upperArmTwist_L", {}},
    {"upperArm_L_scale", "upperArm_L", {}},
    {"shoulder_L_scale", "shoulder_L", {}},
    {"chestUpper_scale", "chestUpper", {}},
    {"chest_scale", "chest", {}},
    {"spine_scale", "spine", {}},
    {"pelvis", "hips", {}},
    {"upperLeg_L", "pelvis", {-0.046F, 0.500F, 0.002F}},
    {"upperLegTwist_L", "upperLeg_L", {-0.049F, 0.396F, 0.003F}},
    {"lowerLeg_L", "upperLeg_L", {-0.052F, 0.292F, 0.004F}},
    {"lowerLegTwist_L", "lowerLeg_L", {-0.054F, 0.180F, -0.004F}},
    {"foot_L", "lowerLeg_L", {-0.056F, 0.068F, -0.012F}},
    {"toes_L", "foot_L", {-0.060F, 0.018F, 0.052F}},
    {"heel_L", "foot_L", {-0.056F, 0.010F, -0.036F}},
    {"lowerLegTwist_L_scale", "lowerLegTwist_L", {}},
    {"lowerLeg_L_scale", "lowerLeg_L", {}},
    {"upperLegTwist_L_scale", "upperLegTwist_L", {}},
    {"upperLeg_L_scale", "upperLeg_L", {}},
    {"pelvis_scale", "pelvis", {}},
    {"hips_scale", "hips", {}},
};

/// Given from their parent: the face from the head's own upright frame, and the pelvis, whose deformations count
/// along the trunk.
struct GivenPlace {
    const char* name;
    Vector3 localAt;
    // The right eye's rows start from a half turn about x, which flips y and z for what hangs
    // below. That is why eye_R has z 0.02744 where eye_L has -0.02744: both end up equally deep in
    // the head.
    Quaternion localTurn;
};
// A row here wins over the place in the table above. The trunk's -x leans about 6.8 degrees from
// the vertical towards +z, and the turn for pelvis takes just that lean away, so its own -x points
// straight up. Without its row pelvis_scale would not share that turn.
const GivenPlace givenPlaces[] = {
    {"pelvis", {}, {0.9982197F, 0, -0.05964404F, 0}},
    {"pelvis_scale", {}, {1, 0, 0, 0}},
    {"iScale_L", {-0.0374933F, 0.078622F, 0.0866821F}, {1, 0, 0, 0}},
    {"eye_L", {0, 0, -0.02744F}, {1, 0, 0, 0}},
    {"eLineIn_L", {0, 0, -0.02744F}, {1, 0, 0, 0}},
    {"eLineOut_L", {0, 0, -0.02744F}, {1, 0, 0, 0}},
    {"iScale_R", {0.0374933F, 0.078622F, 0.0866821F}, {0, 1, 0, 0}},
    {"eye_R", {0, 0, 0.02744F}, {0, 1, 0, 0}},
    {"eLineIn_R", {0, 0, 0.02744F}, {0, 1, 0, 0}},
    {"eLineOut_R", {0, 0, 0.02744F}, {0, 1, 0, 0}},
    {"mouth", {0, 0.009299691F, 0.09617231F}, {1, 0, 0, 0}},
    {"lip_L",
     {-0.027785F, 0.001621F, -0.007251F},
     {0.9693039F, 0.08552281F, -0.2252381F, -0.04902641F}},
    {"lip_R",
     {0.027785F, 0.001621F, -0.007251F},
     {0.9693039F, 0.08552281F, 0.2252381F, 0.04902641F}},
};

// The root gets number 0 and parent -1; then each row adds one bone, or two if it belongs to an
// arm or a leg. 31 rows used once, 26 arm rows and 11 leg rows used twice, and the root make 31 +
// 52 + 22 + 1 = 106.
std::vector<Bone> Build() {
    std::vector<Bone> bones;
    bones.push_back({"", -1, {}, {}, {}, {}});
    // Searches just the bones made so far, so a row that stands above its parent's row throws. The
    // empty parent of "body" finds the root.
    auto number = [&bones](std::string_view name) {
        for (size_t i = 0; i < bones.size(); ++i) {
            if (bones[i].name == name) return int(i);
        }
        throw std::logic_error("no bone " + std::string(name));
    };
    // The trunk's bones look along their own -x; the head's stands upright again.
    const Quaternion trunk = Quaternion(0.705848F, 0.04217462F, 0.04217479F, -0.705848F);
    auto add = [&](const Place& place, bool right) {
        std::string name = right ? OnTheRight(place.name) : place.name;
        int parent = number(right ? OnTheRight(place.parent) : place.parent);
        // Points into the growing list, so it must not be used after the push_back below, which
        // may move the bones.
        const Bone& above = bones[size_t(parent)];
        Bone bone{name, parent, place.at, {}, {}, {}};
        // upperArm_L at x -0.084 gives upperArm_R at 0.084.
        if (right) bone.at.x = -bone.at.x;
        const GivenPlace* given = nullptr;
        for (const GivenPlace& each : givenPlaces) {
            if (name == each.name) given = &each;
        }
        if (given) {
            bone.localAt = given->localAt;
            bone.localTurn = given->localTurn;
            // Here the world placement follows from the local one; the other branch goes the
            // opposite way. With the head unturned, iScale_L gets y 0.842 + 0.078622 = 0.920622.
            bone.turn = above.turn * bone.localTurn;
            bone.at = above.at + above.turn * bone.localAt;
        } else {
            if (place.at == Vector3()) bone.at = above.at;
            bool isTrunk = name == "hips" || name == "spine" || name.starts_with("chest") ||
                           name.starts_with("neck");
            // The _scale bones of chest and neck match by how their names begin, those of hips and
            // spine by the whole name, so each shares its parent's turn.
            if (isTrunk || name == "hips_scale" || name == "spine_scale") bone.turn = trunk;
            // A bone without the trunk's turn, such as shoulder_L under chestUpper, gets a local
            // turn that undoes its parent's.
            bone.localTurn = Inverse(above.turn) * bone.turn;
            bone.localAt = Inverse(above.turn) * (bone.at - above.at);
        }
        bones.push_back(bone);
    };
    // The order of the table: arms and legs left first, each side whole.
    size_t i = 0;
    const size_t count = std::size(places);
    while (i < count) {
        std::string name = places[i].name;
        // The face's "_L" rows must not start a run: their right sides stand in the table as rows
        // of their own.
        bool sided = name.find("_L") != name.npos && name.find("shoulder_L") == 0;
        bool leg = name == "upperLeg_L";
        if (!sided && !leg) {
            add(places[i++], false);
            continue;
        }
        // The arm's run ends at chestUpper_scale and the leg's at pelvis_scale. A row without "_L"
        // put inside a run would cut it short, and rows after it could lose their right side.
        size_t end = i;
        while (end < count && std::string(places[end].name).find("_L") != std::string::npos) ++end;
        for (size_t k = i; k < end; ++k) add(places[k], false);
        // By now a right bone's parent is either a middle bone or one added earlier in this same
        // pass.
        for (size_t k = i; k < end; ++k) add(places[k], true);
        i = end;
    }
    return bones;
}

}  // namespace

// Works on its own copy. upperLeg_L becomes upperReg_R, and lowerLegTwist_L_scale becomes
// lowerRegTwist_R_scale.
std::string OnTheRight(std::string name) {
    size_t side = name.find("_L");
    if (side == name.npos) return name;
    name[side + 1] = 'R';
    // "upperReg_R": so the right legs are called everywhere.
    if (size_t leg = name.find("Leg"); leg != name.npos) name[leg] = 'R';
    return name;
}

// Built at the first call and unchanged until the program ends, so references and views into it
// stay valid.
const std::vector<Bone>& Skeleton() {
    static const std::vector<Bone> bones = Build();
    return bones;
}

// Throws for an unknown name; the empty name gives the root's 0.
int BoneNumber(std::string_view name) {
    // The keys are views into the names that Skeleton holds. Filling the map builds that list
    // first, so the list is also destroyed after the map.
    static const std::unordered_map<std::string_view, int> numbers = [] {
        std::unordered_map<std::string_view, int> made;
        for (size_t i = 0; i < Skeleton().size(); ++i) made.emplace(Skeleton()[i].name, int(i));
        return made;
    }();
    auto found = numbers.find(name);
    if (found == numbers.end()) throw std::logic_error("no bone " + std::string(name));
    return found->second;
}

// Climbs the parent numbers and puts each name in front. It stops before number 0, the nameless
// root, so no path starts with a slash: hips gives "body/hips", and the root itself gives an empty
// path. The number must be an index into the list passed.
std::string PathOf(int bone, const std::vector<Bone>& bones) {
    std::string path = bones[size_t(bone)].name;
    for (int above = bones[size_t(bone)].parent; above > 0; above = bones[size_t(above)].parent)
        path = bones[size_t(above)].name + "/" + path;
    return path;
}
