/*
 * Turns a choice of booth, members and outfits into a rendered booth for a film. Render runs the
 * steps in order: Describe finds an avatar for each place, Dress puts the outfits on, the renderer
 * builds the booth, and its light and sound are then adjusted. The first step that fails ends the
 * chain and its error is the answer. VlogChoice also answers questions about itself, such as
 * whether it moves or looks like another.
 */
#include "module/app/regional-vlog/film/VlogBoothRenderer.h"

#include <algorithm>

#include "engine/audio/SoundSource.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Light.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO.API/catalogue/ShellQuestion.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO/photo/AvatarPicture.h"
#include "module/app/avatar/OwnLook.h"
#include "module/app/studio/shop/ShopControllerBase.h"

namespace QuveloHesparo {

namespace {

using Character = QuveloPhotoBoothCharacter;
using Quvelo::QuveloMetadata;

/// One for each place.
engine::RoutineOf<engine::Result<std::vector<QuveloMetadata>>> Describe(VlogChoice choice) {
    auto looks = co_await LooksOf(choice.characters);
    if (!looks) co_return engine::Error{"nobody knows the members"};
    // With no looks at all, the user's own avatar stands in, or the default one if there is none.
    if (looks->empty()) looks->push_back(OwnLook().value_or(QuveloMetadata::CreateDefault()));
    std::vector<QuveloMetadata> avatars;
    // The looks repeat until the places are full: two looks in a booth for four give first,
    // second, first, second. A count of 0 still makes one place. Each place has a clone, so the
    // same member can be dressed differently in two of them.
    for (int32_t place = 0; place < std::max(choice.booth->maxUserCount, 1); ++place)
        avatars.push_back((*looks)[size_t(place) % looks->size()].Clone());
    co_return avatars;
}

// Both parameters are taken by value because the coroutine can be suspended while it looks up
// items, and a reference might outlive what it refers to.
engine::RoutineOf<engine::Result<std::vector<QuveloMetadata>>> Dress(
    std::vector<QuveloMetadata> avatars, std::map<int32_t, QuveloCharacterCoordiModel> outfits) {
    for (const auto& [place, outfit] : outfits) {
        // Outfits for places that the booth doesn't have are skipped. A negative place becomes a
        // huge number in the cast and is skipped too.
        if (size_t(place) >= avatars.size()) continue;
        std::vector<QuveloContent> items;
        // An outfit without items needs no lookup, but its colours are still applied below.
        if (!outfit.coordi.items.empty()) {
            auto found = co_await QuveloContentsExtention::FindContentAsync(outfit.coordi.items);
            if (!found) co_return found.Error();
            items = std::move(*found);
        }
        QuveloMetadata& avatar = avatars[size_t(place)];
        avatar = VlogBoothRenderer::ModifyMetadata(avatar, outfit.coordi, items);
    }
    co_return avatars;
}

engine::RoutineOf<engine::Result<std::shared_ptr<Quvelo::QuveloRendering>>> Render(
    VlogChoice choice) {
    if (!choice.booth) co_return engine::Error{"there is no such booth"};
    auto avatars = co_await Describe(choice);
    if (!avatars) co_return avatars.Error();
    auto dressed = co_await Dress(std::move(*avatars), choice.outfits);
    if (!dressed) co_return dressed.Error();
    constexpr int width = 1024;
    Quvelo::QuveloRenderMessage message;
    message.type = choice.HasMotion() ? "videobooth" : "photobooth";
    message.renderData = engine::ToJson(*choice.booth);
    message.characterMetadatas = std::move(*dressed);
    message.ignoreRootTransform = choice.booth->ignoreRootTransform;
    message.width = width;
    auto made = co_await Quvelo::QuveloRenderer::Render(std::move(message));
    if (!made) co_return made.Error();
    // Another booth, whose light it may have now, can be gone tomorrow.
    auto* camera = (*made)->Booth()->MainCamera();
    // Only a booth without any light of its own gets a sun, and only if it has a camera to give it
    // to.
    if (camera && (*made)->Stage()->GetAllBelow<engine::Light>(true).empty())
        Quvelo::AddSun(*camera);
    // The film has its own music.
    for (auto* sound : (*made)->Stage()->GetAllBelow<engine::SoundSource>(true)) {
        // Stop deals with a sound that is already playing, the flag with one that has yet to
        // start.
        sound->playsAtOnce = false;
        sound->Stop();
    }
    co_return *made;
}

}  // namespace

// --- A choice --------------------------------------------------------------------------------------

bool VlogChoice::HasMotion() const {
    using enum QuveloBoothConstants::BoothType;
    return booth && (booth->BoothType() == VIDEO || booth->BoothType() == RANDOM);
}

const Character* VlogChoice::At(int32_t place) const {
    // Wraps round in the same way as Describe: with three characters, place 4 is the one at index
    // 1.
    return characters.empty() ? nullptr : &characters[size_t(place) % characters.size()];
}

// Outfits are compared by place and coordiSlotId alone, not by their items or colours. The order
// of the characters counts, since it decides who stands where. A choice without a booth is like no
// other, not even another without one.
bool VlogChoice::LooksLike(const VlogChoice& other) const {
    auto isSame = [](const auto& a, const auto& b) {
        return a.first == b.first && a.second.coordiSlotId == b.second.coordiSlotId;
    };
    return booth && other.booth && booth->id == other.booth->id && characters == other.characters &&
           std::ranges::equal(outfits, other.outfits, isSame);
}

// --- The renderer ----------------------------------------------------------------------------------

engine::Answer<std::shared_ptr<Quvelo::QuveloRendering>> VlogBoothRenderer::RenderBooth(
    VlogChoice choice) {
    return AnswerOf(Render(std::move(choice)));
}

bool VlogBoothRenderer::HasOwnAvatar(const std::vector<Character>& characters) {
    const std::string& me = QuveloUserInfo::Instance().userId;
    // No characters counts as the own avatar, in line with the fallback in Describe. Ids match
    // whatever the case of their letters.
    return characters.empty() || std::ranges::any_of(characters, [&me](const Character& each) {
               return engine::Text::Equal(each.userId, me, engine::LetterCase::Any);
           });
}

QuveloMetadata VlogBoothRenderer::ModifyMetadata(const QuveloMetadata& avatar,
                                                 const QuveloCharacterCoordiDetail& outfit,
                                                 const std::vector<QuveloContent>& items) {
    QuveloMetadata dressed = avatar.Clone();
    // An outfit with items replaces the clothes as a whole: every cloth property goes back to its
    // default first, or a piece that the outfit lacks would remain from the avatar's old clothes.
    // The avatar passed in isn't changed, as the work is done on a clone.
    if (!outfit.items.empty()) {
        for (QuveloPropertyFlag flag : ShopControllerBase::ClothProperties())
            dressed.Set(flag, QuveloMetadata::Default().Get(flag));
        for (const QuveloContent& item : items) dressed.SetContent(item);
    }
    for (const auto& [property, digits] : outfit.colors) {
        QuveloPropertyFlag flag = QuveloPropertyFlags::Parse(property);
        auto color = engine::Color::Parse("#" + digits);
        // An unknown property or an unreadable colour is left out by itself; the other colours
        // still apply. The digits come without the "#", so "ff8800" is parsed as "#ff8800".
        if (flag != QuveloPropertyFlag::None && color) dressed.SetColor(flag, *color);
    }
    return dressed;
}

}  // namespace QuveloHesparo
