/*
 * Answers what avatars look like: the user's own from memory, and those of a group partly from the
 * service. The avatar on show comes before the character in the user's data, so changes that
 * aren't saved yet count. LooksOf asks the service for the members other than the user and then
 * joins both sources in the order it was given.
 */
#include "module/app/avatar/OwnLook.h"

#include <algorithm>

#include "module/QUVELO.API/session/ProfileRequests.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.API/session/UserModels.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/app/application/MainAvatar.h"

using Quvelo::QuveloMetadata;

namespace {
engine::Global<engine::Event<const LookChange&>> changed;
}  // namespace

std::optional<QuveloMetadata> OwnLook() {
    if (const auto* avatar = MainAvatar::MainContext()) return avatar->Metadata.Clone();
    const auto& known = QuveloUserInfo::Instance().character;
    return known ? std::optional(known->Clone()) : std::nullopt;
}

engine::Event<const LookChange&>& OwnLookChanged() { return *changed; }

engine::RoutineOf<std::optional<std::vector<QuveloMetadata>>> LooksOf(
    std::vector<QuveloPhotoBoothCharacter> members) {
    const std::optional<QuveloMetadata> own = OwnLook();
    const std::string ownId = QuveloUserInfo::Instance().characterId;
    // Without a known look of their own, the user is requested like everybody else.
    auto isOwn = [&](const auto& member) { return own && member.characterId == ownId; };

    std::vector<QuveloPhotoBoothCharacter> others;
    std::ranges::remove_copy_if(members, std::back_inserter(others), isOwn);
    std::vector<QuveloMetadata> found;
    if (!others.empty()) {
        auto answer = co_await Quvelo::Services::QuveloServiceManager::CharactersMetadataRequest(
            std::move(others));
        auto read = answer.isSuccess() ? answer.Value() : nullptr;
        // An empty list has to end here as well, since lookOf below takes a remainder by its size.
        if (!read || read->characters.empty()) {
            Toast::Show(Toast::Type::Error, Localization::Get("CHARACTER_IMPORT_FAILED"));
            co_return std::nullopt;
        }
        found = read->characters;
    }
    // The service leaves out whom it doesn't know: somebody else stands there, and all others in their own places.
    size_t next = 0;
    // With members A, B, C and found A, C, B is missing and gets found[0], A's look. The next
    // missing one would get found[1], then found[0] again; members who are found don't move the
    // counter.
    auto lookOf = [&](const auto& member) {
        auto known = std::ranges::find(found, member.characterId, &QuveloMetadata::characterId);
        return known != found.end() ? known->Clone() : found[next++ % found.size()].Clone();
    };
    std::vector<QuveloMetadata> looks;
    for (const auto& member : members)
        looks.push_back(isOwn(member) ? own->Clone() : lookOf(member));
    co_return looks;
}
