/*
 * Makes a starter avatar from nothing but the account's text, whose characters are summed up to
 * pick one person from a fixed table. Both public functions pick through PersonOf, so they agree
 * on the person without storing a choice. StarterLook begins with the default description and lays
 * the person's things over it, then for men a shared face and body, and the person's own forms
 * last.
 */
#include "module/app/avatar/StarterLook.h"

#include <algorithm>
#include <numeric>
#include <utility>
#include <vector>

namespace {

using enum QuveloPropertyFlag;
using Quvelo::QuveloMetadata;

// An empty content or colour means that the default description keeps its own. A content is
// written with '@' before its id, which IsInStarterLook relies on.
struct Worn {
    QuveloPropertyFlag flag;
    /// Empty for what everybody has.
    std::string_view content;
    std::string_view color;
};

using Forms = std::vector<std::pair<std::string_view, float>>;

/// Somebody of their own: what they wear, and the forms of their face.
struct Person {
    bool isMale;
    std::vector<Worn> things;
    Forms face;
};
// The order and the number of these people decide who gets whom, since PersonOf uses its remainder
// as an index. Moving, adding or removing one gives existing accounts another look. What a person
// doesn't list, such as the first one's top and bottom, stays as the default has it.
const Person people[] = {
    {false,
     {{Skin, "", "F5C4A6"},
      {Hair, "@HAR_00", "7A4E3C"},
      {Eyebrow, "", "6A4436"},
      {Eye, "", "6B4632"},
      {ClothesShoes, "@SHO_00", ""}},
     {}},
    {true,
     {{Skin, "", "E8B590"},
      {Hair, "@HAR_04", "3A2A26"},
      {Eyebrow, "@EYEBROW_01", "2E2426"},
      {Eye, "", "4F3A2F"},
      {Lips, "@LIP_01", "C4705F"},
      {ClothesTop, "@TOP_04", ""},
      {ClothesBottom, "@BTM_00", ""},
      {ClothesShoes, "@SHO_00", ""}},
     {}},
    {false,
     {{Skin, "", "6B432B"},
      {Hair, "@HAR_03", "2E2426"},
      {Eyebrow, "@EYEBROW_01", "241A18"},
      {Eye, "", "4A3020"},
      {Lips, "@LIP_00", "B8574F"},
      {ClothesTop, "@TOP_01", ""},
      {ClothesBottom, "@BTM_04", ""},
      {ClothesShoes, "@SHO_00", ""}},
     {{"cheekbonewide", 0.6F},
      {"lipupperthick", 0.8F},
      {"liplowerthick", 0.8F},
      {"nosewide", 0.5F}}},
    {true,
     {{Skin, "", "8D5A34"},
      {Hair, "@HAR_06", "1B1718"},
      {Eyebrow, "@EYEBROW_01", "1B1718"},
      {Eye, "", "3E2A20"},
      {Lips, "@LIP_01", "A35A4C"},
      {FaceHair, "@FACEHAIR_00", "1B1718"},
      {ClothesTop, "@TOP_06", ""},
      {ClothesBottom, "@BTM_04", ""},
      {ClothesShoes, "@SHO_00", ""}},
     {{"facelong", 0.4F}, {"nosewide", 0.4F}, {"liplowerthick", 0.5F}}},
    {false,
     {{Skin, "", "FAD9C6"},
      {Hair, "@HAR_07", "C77A4A"},
      {Eyebrow, "", "A86A48"},
      {Eye, "", "6F8A55"},
      {Freckles, "@FRECKLES_00", "B97A55"},
      {ClothesDress, "@DRS_01", ""},
      {ClothesShoes, "@SHO_02", ""}},
     {{"facelong", 0.4F}, {"noseshort", 0.6F}, {"mouthwide", 0.4F}, {"jawnarrow", 0.4F}}},
    {true,
     {{Skin, "", "F3C9AE"},
      {Hair, "@HAR_05", "B98A52"},
      {Eyebrow, "@EYEBROW_01", "8A6238"},
      {Eye, "", "5E7F9C"},
      {Lips, "@LIP_01", "C97C6E"},
      {ClothesTop, "@TOP_02", ""},
      {ClothesBottom, "@BTM_05", ""},
      {ClothesShoes, "@SHO_01", ""}},
     {{"noselong", 0.6F}, {"chinlong", 0.5F}, {"cheeknarrow", 0.4F}}},
    {false,
     {{Skin, "", "D9A273"},
      {Hair, "@HAR_01", "1F1A1C"},
      {Eyebrow, "", "2A2022"},
      {Eye, "", "3E2C24"},
      {ClothesTop, "@TOP_03", ""},
      {ClothesBottom, "@BTM_01", ""},
      {ClothesShoes, "@SHO_01", ""}},
     {{"eyeouterup", 0.7F}, {"facewide", 0.3F}, {"chinshort", 0.5F}, {"nosebridgedown", 0.6F}}},
    {true,
     {{Skin, "", "4A2E20"},
      {Hair, "@HAR_03", "1B1718"},
      {Eyebrow, "@EYEBROW_01", "1B1718"},
      {Eye, "", "3A261C"},
      {Lips, "@LIP_01", "94504A"},
      {ClothesTop, "@TOP_00", ""},
      {ClothesBottom, "@BTM_02", ""},
      {ClothesShoes, "@SHO_00", ""}},
     {{"cheekbonewide", 0.5F},
      {"nosewide", 0.6F},
      {"lipupperthick", 0.6F},
      {"liplowerthick", 0.7F}}}};

/// The face's forms and the body's bones that make a man of the figure.
const Forms manlyFace = {{"jawwide", 0.55F},     {"eyesmall", 0.4F},     {"eyebrowdown", 0.4F},
                         {"chinwide", 0.3F},     {"lipupperthin", 0.4F}, {"foreheadfoward", 0.3F},
                         {"mouthcornerup", 0.8F}};
// The upper arms move by the same 0.007 in opposite directions, so the figure stays symmetrical.
const QuveloMetadata::DeformationItem manlyBody[] = {
    {.name = "chestUpper_scale", .scaleY = 1.1F, .scaleZ = 1.05F},
    {.name = "chest_scale", .scaleY = 1.08F},
    {.name = "spine_scale", .scaleY = 1.08F},
    {.name = "pelvis_scale", .scaleY = 0.95F},
    {.name = "upperArm_L", .positionX = -0.007F},
    {.name = "upperArm_R", .positionX = 0.007F},
    {.name = "neck_scale", .scaleY = 1.22F, .scaleZ = 1.20F}};

// {Skin, "", "F5C4A6"} changes the colour alone, {ClothesShoes, "@SHO_00", ""} the content alone.
void Dress(QuveloMetadata& look, const std::vector<Worn>& things) {
    for (const Worn& thing : things) {
        if (!thing.content.empty()) look.Set(thing.flag, thing.content);
        if (!thing.color.empty()) look.SetColor(thing.flag, thing.color);
    }
}

// Sets values just for shapes that the description already lists. A form whose name isn't spelled
// exactly as there is dropped without a word.
void Form(QuveloMetadata& look, const Forms& forms) {
    for (auto& shape : look.BlendShapes) {
        for (const auto& [name, value] : forms) {
            if (shape.name == name) shape.value = value;
        }
    }
}

const Person& PersonOf(std::string_view account) {
    const auto sum = size_t(std::accumulate(account.begin(), account.end(), 0));
    // "ab" gives 97 + 98 = 195, and 195 % 8 = 3 picks the fourth person, as "ba" does; an empty
    // account gets the first. Bytes above 127 may count as negative, but eight divides 256, so the
    // remainder is the same whether char is signed or not. Another number of people could lose
    // that.
    return people[sum % std::size(people)];
}

}  // namespace

bool IsInStarterLook(std::string_view account, std::string_view content) {
    return std::ranges::any_of(PersonOf(account).things, [content](const Worn& thing) {
        // Looking for '@' first also keeps substr(1) from throwing on an empty content. "SHO_00"
        // matches "@SHO_00", but "@SHO_00" itself doesn't.
        return thing.content.starts_with('@') && thing.content.substr(1) == content;
    });
}

QuveloMetadata StarterLook(std::string_view account) {
    QuveloMetadata look = QuveloMetadata::CreateDefault();
    const Person& person = PersonOf(account);
    Dress(look, person.things);
    look.IsMale = person.isMale;
    if (person.isMale) {
        Form(look, manlyFace);
        look.SetDeformations({std::begin(manlyBody), std::end(manlyBody)});
    }
    // Comes after manlyFace so that a person's own value would win over the shared one. At present
    // no man's forms repeat a name from there.
    Form(look, person.face);
    return look;
}
