/*
 * Checks the shipped base model and the blend shape file against what other code takes for granted
 * about them. The model tests share a fixture that puts the figure into a world, and they look at
 * its bones by name, at the direction of its trunk bones and at the places of some numbered
 * corners. The last test needs no figure: it unpacks the beginning of the compressed shape file
 * and searches the raw bytes for names built from the enum.
 */
#include <gtest/gtest.h>
#include <zlib.h>

#include "engine/assets/Resources.h"
#include "engine/base/Enum.h"
#include "engine/base/Files.h"
#include "engine/graphics/SkinnedModel.h"
#include "engine/scene/Template.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.Assets/QuveloStreamingAssets.h"
#include "module/QUVELO/body/QuveloBlendShapes.h"

namespace {

using engine::SceneObject;
using engine::Vector3;

// The order of the members matters, as they are initialised from top to bottom: the world has to
// exist before the figure is made, and the figure before its skinned model is looked up. The test
// framework builds a new fixture for each test, so a change to the figure in one can't reach
// another.
struct BaseModel : testing::Test {
    engine::TestWorld world;
    SceneObject& figure =
        engine::Instantiate(*engine::Resources::Load<engine::Template>("quvelo/QuveloBaseModel"));
    engine::SkinnedModel& model = *figure.GetBelow<engine::SkinnedModel>();

    // Searches the bones that the mesh is bound to, not the whole tree of objects, so an object of
    // the right name that the skin doesn't use counts as missing. Null means that no bone has the
    // name, which the first test turns into a failure.
    SceneObject* Bone(std::string_view name) {
        for (auto& bone : model.bones) {
            if (bone->name == name) return &*bone;
        }
        return nullptr;
    }
};

TEST_F(BaseModel, HasTheBonesThatFeaturesFindByName) {
    for (std::string name : {"body",
                             "hips",
                             "pelvis",
                             "spine",
                             "chest",
                             "chestUpper",
                             "neck",
                             "head",
                             "headUpper",
                             "foreHead",
                             "jaw",
                             "jBone",
                             "hairAll",
                             "nose",
                             "mouth",
                             "lip_?",
                             "iScale_?",
                             "eye_?",
                             "eLineIn_?",
                             "eLineOut_?",
                             "shoulder_?",
                             "upperArm_?",
                             "upperArmTwist_?",
                             "lowerArm_?",
                             "lowerArmTwist_?",
                             "hand_?",
                             "thumbPro_?",
                             "thumbInt_?",
                             "thumbDis_?",
                             "indexPro_?",
                             "indexInt_?",
                             "indexDis_?",
                             "middlePro_?",
                             "middleInt_?",
                             "middleDis_?",
                             "ringPro_?",
                             "ringInt_?",
                             "ringDis_?",
                             "littlePro_?",
                             "littleInt_?",
                             "littleDis_?",
                             "foot_?",
                             "toes_?",
                             "heel_?",
                             "upperLeg_L",
                             "upperReg_R",
                             "lowerLeg_L",
                             "lowerReg_R",
                             "upperLegTwist_L",
                             "upperRegTwist_R",
                             "lowerLegTwist_L",
                             "lowerRegTwist_R",
                             "upperLeg_L_scale",
                             "upperReg_R_scale",
                             "lowerLeg_L_scale",
                             "lowerReg_R_scale",
                             "upperLegTwist_L_scale",
                             "upperRegTwist_R_scale",
                             "lowerLegTwist_L_scale",
                             "lowerRegTwist_R_scale",
                             "hips_scale",
                             "pelvis_scale",
                             "spine_scale",
                             "chest_scale",
                             "chestUpper_scale",
                             "neck_scale",
                             "shoulder_?_scale",
                             "upperArm_?_scale",
                             "upperArmTwist_?_scale",
                             "lowerArm_?_scale",
                             "lowerArmTwist_?_scale"}) {
        // The question mark stands for the side: "eye_?" is tried as "eye_L" and then as "eye_R".
        // Its position is found once, before the loop, because the first round overwrites the
        // mark. Names without one are looked up twice with the same result.
        size_t side = name.find('?');
        for (char letter : {'L', 'R'}) {
            if (side != name.npos) name[side] = letter;
            EXPECT_TRUE(Bone(name)) << name;
        }
    }
}

TEST_F(BaseModel, IsDeformedAlongTheTrunkFromHipsToNeck) {
    for (const char* name : {"hips_scale", "pelvis_scale", "spine_scale", "chest_scale",
                             "chestUpper_scale", "neck_scale"}) {
        // The bone's own x axis as it points in the world. A y below -0.98 lets it lean about 11
        // degrees from straight down, so scaling such a bone along x stretches or shortens the
        // trunk.
        Vector3 along = Bone(name)->Rotation() * Vector3(1, 0, 0);
        EXPECT_LT(along.y, -0.98F) << name;
    }
}

TEST_F(BaseModel, HasLandmarksAtFixedCorners) {
    // A corner's number in the mesh and where it has to be. Renumbering the mesh's corners would
    // put other ones at these numbers, which the distances below would show.
    struct Landmark {
        size_t corner;
        Vector3 at;
    };
    // The first entry names its type so that the type of the list can be deduced from it. 923 and
    // 2511 mirror each other in x, as do 4883 and 7751; the two at the hands are compared with the
    // hand bones instead of fixed numbers.
    for (const Landmark& landmark : {Landmark{923, {0.107F, 0.905F, 0}},
                                     {1616, {0, 0.917F, 0.096F}},
                                     {1624, {0, 1.055F, 0}},
                                     {2511, {-0.107F, 0.905F, 0}},
                                     {4883, {0.058F, 0, 0.07F}},
                                     {5538, Bone("hand_R")->Position()},
                                     {7118, Bone("hand_L")->Position()},
                                     {7751, {-0.058F, 0, 0.07F}}}) {
        EXPECT_LT(glm::distance(model.Vertex(landmark.corner), landmark.at), 0.025F)
            << landmark.corner;
    }
}

TEST(BlendShapeFile, HasEveryShapeByName) {
    engine::TestWorld world;
    std::vector<uint8_t> file =
        *engine::Files::Read(QuveloStreamingAssets::GetAssetPath("QuveloBlendShape.dat"));
    // Keeps the subtraction of the 32 leading bytes below from wrapping around in a short file.
    ASSERT_GT(file.size(), 32U);
    std::string headers(20000, 0);
    z_stream stream{};
    // 15 is the largest window, and the added 16 makes zlib expect a gzip header.
    inflateInit2(&stream, 15 + 16);
    stream.next_in = file.data() + 32;
    stream.avail_in = uint32_t(file.size() - 32);
    stream.next_out = reinterpret_cast<uint8_t*>(headers.data());
    stream.avail_out = uint32_t(headers.size());
    // Z_OK rather than Z_STREAM_END is right here: the output is full after 20000 bytes while the
    // stream still goes on. The names therefore have to lie within these first bytes.
    ASSERT_EQ(inflate(&stream, Z_NO_FLUSH), Z_OK);
    inflateEnd(&stream);

    EXPECT_TRUE(headers.starts_with("QUVELO"));
    for (auto shape : engine::EnumValues<Quvelo::QuveloBlendShapes>()) {
        std::string name = engine::EnumName(shape);
        if (name == "Unknown") continue;
        // From the enum's TongueOut comes "quvelo.tongueOut", which has 16 characters, so the
        // search is for a byte of value 16 followed by that text. The length in front keeps a
        // longer name that merely begins the same way from passing for it.
        name[0] = char(std::tolower(name[0]));
        name = "quvelo." + name;
        EXPECT_NE(headers.find(char(name.size()) + name), headers.npos) << name;
    }
}

}  // namespace
