/*
 * Prepares an avatar without clothes, bags and jewellery whose object stands high above the scene.
 * LoadMetadata takes the description from OwnLook in application mode; otherwise FindCharacter
 * cuts it out of the text of the service's answer. Undress then empties or replaces the listed
 * properties, and the description is returned a frame after the object has been moved.
 */
#include "module/app/avatar/QuveloMojiLoader.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/QUVELO/wardrobe/Foreign.h"
#include "module/app/avatar/OwnLook.h"

ENGINE_COMPONENT(Quvelo::QuveloMojiLoader, "Quvelo.QuveloMojiLoader", hashKey, quveloAppMode)

namespace Quvelo {

namespace {

using enum QuveloPropertyFlag;

struct Taken {
    QuveloPropertyFlag place;
    /// In its stead.
    const char* value = "";
};
// A description writes '@' before the content's id, while LoadMetadata asks FindContentAsync for
// the id without it; both texts have to name the same content.
constexpr const char* unseen = "@TRANSPARENT_1";
constexpr Taken takenOff[] = {
    {ClothesDress, unseen}, {ClothesTop},   {ClothesBottom},     {ClothesShoes, unseen},
    {ClothesSocks, unseen}, {ClothesGlove}, {AccessoryBracelet}, {AccessoryNecklace},
    {AccessoryRing},        {NailArt},      {AccessoryBag},      {AccessoryWing},
    {ClothesExtra}};

void Undress(QuveloMetadata& description) {
    for (const Taken& taken : takenOff) description.Set(taken.place, taken.value);
    description.ResetRoom();
    description.IgnoreDeformations();
}

}  // namespace

std::optional<QuveloMetadata> QuveloMojiLoader::FindCharacter(std::string_view text) {
    constexpr std::string_view key = "\"character\"";
    std::optional<QuveloMetadata> found;
    size_t at = text.find(key);
    if (at == text.npos) return found;
    int depth = 0;
    size_t begin = at;
    bool isInText = false;
    for (at += key.size(); at < text.size(); ++at) {
        char letter = text[at];
        if (isInText) {
            // What users write may hold any bracket.
            if (letter == '\\') ++at;
            // After a backslash `at` already stands on the escaped character, which the loop then
            // skips, so an escaped quote doesn't end the text.
            if (letter == '"') isInText = false;
        } else if (letter == '"') {
            isInText = true;
        } else if (letter == '{') {
            if (depth++ == 0) begin = at;
        } else if (letter == '}' && --depth == 0) {
            // In "character":{"name":"}"} the brace inside the quotes is skipped and the last one
            // brings depth from 1 to 0, so the whole object is read. An object that can't be read
            // leaves an earlier find in place.
            auto read = Foreign::Avatar(text.substr(begin, at + 1 - begin));
            if (read) found = std::move(read);
        }
    }
    return found;
}

QuveloCharacterLoaderBase::Loading QuveloMojiLoader::LoadMetadata() {
    std::optional<QuveloMetadata> description;
    if (quveloAppMode) {
        description = OwnLook();
        if (!description)
            Toast::Show(Toast::Type::Error, Localization::Get("CHARACTER_IMPORT_FAILED"));
    } else {
        auto request = co_await QuveloService::GetMetadataFromHash(hashKey);
        // A text without a readable character gives a default-constructed description, so this
        // mode goes on where the other one ends with nothing.
        description = FindCharacter(request.Text()).value_or(QuveloMetadata());
    }
    // So that it is there when the avatar asks for it.
    std::ignore = co_await QuveloContentsExtention::FindContentAsync("TRANSPARENT_1");
    if (!description) co_return std::nullopt;
    Undress(*description);
    Object().SetLocalPosition({0, 100, 0});
    co_await engine::NextFrame{};
    co_return description;
}

}  // namespace Quvelo
