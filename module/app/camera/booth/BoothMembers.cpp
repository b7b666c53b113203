/*
 * Turns the shell's callback-style answers about booth members into routines that can be awaited.
 * Ask and Propose each hand the shell a callback that fulfils a promise, wait for it, and read the
 * JSON text into a list of characters. They differ in what a missing answer means: Ask gives none,
 * while Propose falls back to the user alone.
 */
#include "module/app/camera/booth/BoothMembers.h"

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.GUI/shapes/RoundedRectangle.h"
#include "module/app/bridge/NativeProxyRequests.h"
#include "module/app/bridge/NativeProxyScenes.h"

using Characters = BoothMembers::Characters;

QuveloPhotoBoothCharacter BoothMembers::Me() {
    const QuveloUserInfo& user = QuveloUserInfo::Instance();
    QuveloPhotoBoothCharacter me;
    me.userId = user.userId;
    me.profilePic = user.profilePic;
    me.characterId = user.characterId;
    me.name = user.name;
    me.isOfficialAccount = user.isOfficialAccount;
    return me;
}

void BoothMembers::Show(const Characters& members, engine::Label& count, RoundedRectangle& photo) {
    count.text = std::to_string(members.size());
    // An empty list and a first member without a photo both end up as an empty address, so both
    // hide the photo and load nothing.
    const std::string address = members.empty() ? "" : members.front().profilePic;
    photo.Object().SetActive(!address.empty());
    if (!address.empty()) TextureDownloaderExtensions::SetTextureFromUrl(photo, address);
}

engine::RoutineOf<std::optional<Characters>> BoothMembers::Ask(QuveloBoothContent booth,
                                                               Characters present,
                                                               Question question) {
    QuveloPhotoBoothCharacters chosen;
    chosen.characters = std::move(present);
    engine::Promise<std::string> asked;
    // The callback holds its own copy of the promise, so it can still be called after this routine
    // has moved on.
    auto hear = [asked](std::string answer) { asked.Give(std::move(answer)); };
    if (question == Question::NewBooth) {
        NativeProxyMemberSelector::OnSelectBoothContent(booth, &chosen, hear);
    } else {
        auto ui = question == Question::OnlyMine ? MemberSelectorUI::OnlyMyCharacter
                                                 : MemberSelectorUI::None;
        NativeProxyMemberSelector::OpenCharacterSelector(booth, ui, &chosen, hear);
    }
    auto answer = co_await asked.Answer();
    auto read = engine::Json::Parse(answer.ValueOr(""));
    // An empty or unreadable answer counts as cancelled, which callers can tell apart from a list
    // that was read.
    if (!read) co_return std::nullopt;
    co_return engine::FromJson<QuveloPhotoBoothCharacters>(*read).characters;
}

engine::RoutineOf<Characters> BoothMembers::Propose(int count) {
    constexpr double patience = 10;
    engine::Promise<std::string> asked;
    NativeProxyTemplate::GetDefaultSelectedMembers(
        count, [asked](std::string answer) { asked.Give(std::move(answer)); });
    auto answer = asked.Answer();
    double end = engine::Time::Real() + patience;
    // Waits for whichever comes first, the answer or the end of the patience. On a timeout the
    // text stays empty, parses to nothing and so leads to the same fallback as an empty proposal.
    co_await engine::Until([&] { return answer.Ready() || engine::Time::Real() > end; });
    std::string text = answer.Ready() ? answer.Get().ValueOr("") : "";
    engine::Json json = engine::Json::Parse(text).ValueOr({});
    if (json["characters"].Size() == 0) co_return Characters{Me()};
    co_return engine::FromJson<QuveloPhotoBoothCharacters>(json).characters;
}
