/*
 * Takes an outfit from the moment it is chosen until it is saved. The two click handlers each run
 * a popup, and the outfit that comes out goes through Keep into KeepOn. There Freeze first has the
 * room put it on the user for good, and SaveAndTell then stores it with the service. That order is
 * needed because Save doesn't look at the chosen outfit: it copies what the user's own
 * AvatarClothes hold by then, which is the new look only once the room has confirmed it.
 */
#include "module/app/world/outfit/Outfits.h"

#include <algorithm>

#include "engine/base/Enum.h"
#include "engine/base/OfUser.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/catalogue/NativeProxyContents.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/entry/LoadingScreen.h"
#include "module/app/room-common/AskSurely.h"
#include "module/app/studio/preview/QuveloExtension.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/area/MapStatistics.h"
#include "module/app/world/avatar/AvatarClothes.h"
#include "module/app/world/avatar/Decorations.h"
#include "module/app/world/outfit/WorldCoordiCollectionPopup.h"
#include "module/app/world/outfit/WorldCoordiPopup.h"
#include "module/app/world/people/LookAt.h"
#include "module/app/world/people/WorldUserProfilePopup.h"
#include "module/app/world/room/IMapLoader.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::Outfits, "QuveloWorld.Outfits")

namespace QuveloWorld {

using Flag = QuveloPropertyFlag;
using LAYER = WorldBasePopup::LAYER;
using World::DecorationObjectEvent;

namespace {

/// A piece that comes without a colour takes the one that is there.
bool HasItsColor(const Quvelo::QuveloMetadata& worn, const Outfit::Piece& piece) {
    // A piece's second part is an id, with the colour behind a '#' if it has one. The colour is
    // parsed with its '#'. One that can't be parsed counts as matching, or Freeze would wait for a
    // colour that can never show up.
    size_t mark = piece.second.find('#');
    if (mark == std::string::npos) return true;
    auto color = engine::Color::Parse(piece.second.substr(mark));
    return !color || worn.GetColor(piece.first) == *color;
}

/// Whether the user wears that and owns it, as the room sees it.
bool IsOwn(const Outfit::Piece& piece) {
    auto* clothes = WorldPlayerRegistry::Local<AvatarClothes>();
    // "shirt#ff0000" is looked up as "@shirt", the form in which the room keeps a worn id. An
    // empty id stays empty, so a piece that takes something off is done once nothing is worn
    // there.
    std::string id = piece.second.substr(0, piece.second.find('#'));
    return clothes && clothes->Own() && HasItsColor(*clothes->Own(), piece) &&
           clothes->Own()->Get(piece.first) == (id.empty() ? id : "@" + id);
}

/// What the user only tries on there, as the room sees it; "" for nothing.
std::string TriedOn(Flag category) {
    auto* decorations = RoomController::Find<Decorations>();
    if (!decorations) return {};
    for (const auto& each : decorations->Of(Account::id())) {
        // Where item and freeze are the same, the piece is already kept and not just tried on.
        if (each.category == category && each.item != each.freeze) return each.item;
    }
    return {};
}

/// What the user tries on in the room where the outfit will be: it stays over it.
std::vector<Outfit::Piece> TriedOnOver(const Outfit& outfit) {
    std::vector<Outfit::Piece> over;
    for (const auto& [category, content] : outfit.pieces) {
        std::string tried = TriedOn(category);
        if (!tried.empty()) over.emplace_back(category, tried);
    }
    return over;
}

/// A dress takes the place of both others by itself, and the reverse.
bool GivesWay(Flag category, const Outfit& outfit) {
    // With a top chosen, a worn dress gives way and needs no removal of its own. With a dress
    // chosen, the same goes for a worn top or bottom.
    if (category == Flag::ClothesDress)
        return outfit.Has(Flag::ClothesTop) || outfit.Has(Flag::ClothesBottom);
    bool isPart = category == Flag::ClothesTop || category == Flag::ClothesBottom;
    return isPart && outfit.Has(Flag::ClothesDress);
}

/// The user wears nothing besides.
void TakeOffTheRest(Outfit& outfit) {
    auto* clothes = WorldPlayerRegistry::Local<AvatarClothes>();
    if (!clothes || !clothes->Own()) return;
    // The loop adds to outfit.pieces, so the tests need the list as it was. Otherwise the empty
    // piece just added for a worn top would make Has(ClothesTop) true, and a worn dress would seem
    // to give way to it and stay on.
    const Outfit chosen = outfit;
    for (const auto& property : clothes->Own()->Properties) {
        Flag category = QuveloPropertyFlags::Parse(property.name);
        bool isCloth =
            property.name.starts_with("Clothes") || property.name.starts_with("Accessory");
        bool stays = property.value.empty() || chosen.Has(category) || GivesWay(category, chosen);
        // A piece with an empty id takes off what is worn in that category. Properties that are
        // neither clothes nor accessories are left as they are.
        if (isCloth && !stays) outfit.pieces.emplace_back(category, "");
    }
}

/// The description with what the service needs to take back what has run out; "" when the shell doesn't tell.
engine::RoutineOf<std::string> AddRestoreProperties(std::string json) {
    constexpr int attempts = 3;
    auto loading = Loading::Create("GetRestoreMetadata");
    // Three calls at most, with a second's pause before the second and the third. The answer may
    // also be the word "null" in any case, which counts as no answer.
    for (int attempt = 0; attempt < attempts; ++attempt) {
        if (attempt > 0) co_await engine::Seconds(1);
        std::string told =
            (co_await NativeProxyContents::GetMetaWithRestoreProperties(json)).ValueOr("");
        bool isNull = engine::Text::Equal(told, "null", engine::LetterCase::Any);
        if (!told.empty() && !isNull) co_return told;
    }
    co_return "";
}

// False when the user's clothes aren't there or the restore description can't be had. In both
// cases nothing is sent to the service.
engine::RoutineOf<bool> Save(bool hasFixedTerms) {
    auto* clothes = WorldPlayerRegistry::Local<AvatarClothes>();
    if (!clothes || !clothes->Own()) co_return false;
    // The room may be left while they load.
    Quvelo::QuveloMetadata own = clothes->Own()->Clone();
    LookSave save;
    save.Wear(own);
    if (auto* avatar = MainAvatar::MainContext()) co_await avatar->WaitContentLoading();
    std::string json;
    // Only an outfit with fixed-term pieces needs the longer description. For others json stays
    // empty. It is made from own before own is moved away below.
    if (hasFixedTerms) {
        json = co_await AddRestoreProperties(own.ToJSON());
        if (json.empty()) co_return false;
    }
    bool isSaved =
        co_await QuveloExtension::SaveMetadata(std::move(own), std::move(json), std::move(save));
    // The next room's loading screen shows the user as he is now.
    if (isSaved) WorldLoadingController::ClearCaches();
    co_return isSaved;
}

/// Wherever the user is by now.
void TellFailure() {
    constexpr const char* text = "COMMON_FAIL_SAVE_TEMPORAL";
    // WorldToast is given the key, while Toast needs the text already looked up.
    if (RoomController::Present()) return WorldToast::Show(TOAST_PRESET::ERROR, text);
    Toast::Show(Toast::Type::Error, Localization::Get(text));
}

/// The user wears it already. The line may break right now, and the room be left before it is back.
engine::Routine SaveAndTell(Outfit outfit) {
    if (!co_await Save(outfit.hasFixedTerms)) co_return TellFailure();
    WorldToast::Show(TOAST_PRESET::NORMAL,
                     outfit.hasPurchase ? "SHOP_MSG_COMPLETE" : "QW_TOAST_MSG_SAVE");
}

}  // namespace

bool Outfit::Has(QuveloPropertyFlag category) const {
    // A piece with an empty id counts too: taking something off also settles its category.
    return std::ranges::find(pieces, category, &Piece::first) != pieces.end();
}

// --- Choosing --------------------------------------------------------------------------------------

bool Outfits::IsCoordiMode() {
    return WorldBasePopup::FindActive<WorldCoordiPopup>() ||
           WorldBasePopup::FindActive<WorldCoordiCollectionPopup>();
}

// "buy" is sent as "quveloworld.coordi.buy", with the map's type added in lower case. Without a
// map loader the type isn't known and nothing is sent.
void Outfits::Tell(const std::string& what, engine::Json data) {
    auto* map = RoomController::Find<IWorldMap>();
    auto* loader = map ? map->mapLoader() : nullptr;
    if (!loader) return;
    data.Set("maptype", engine::Text::Lower(qwcommonpb::MapType_Enum_Name(loader->mapType())));
    SendMapStatistics("quveloworld.coordi." + what, std::move(data));
}

void Outfits::OnClickCooriView(const std::string& user) {
    if (!Account::IsMe(user) && !IsCoordiMode()) Start(TryOn(user));
}

// The other player's clothes are read before the first wait and not after it, since that player
// may leave while the popup is open. Show stands right behind Create because the popup's loading
// needs the ids it stores.
engine::Routine Outfits::TryOn(std::string user) {
    auto* clothes = WorldPlayerRegistry::Get<AvatarClothes>(user);
    auto* popup = clothes ? WorldBasePopup::Create<WorldCoordiPopup>(LAYER::MENU) : nullptr;
    if (!popup) co_return;
    popup->Show(clothes->GetCoordiContentKeyList());
    WorldBasePopup::CloseActive<WorldUserProfilePopup>();
    if (auto* look = Find<LookAt>()) look->LookAtSelectedUser("");
    std::optional<Outfit> outfit = co_await popup->Ask();
    // Only the user has seen these pieces so far, hence false: the room still has to be told what
    // they are. Without an outfit everything stays as it was.
    if (outfit) Keep(*outfit, false);
}

void Outfits::OnClickCooriCollection() {
    if (!IsCoordiMode()) Start(ChooseSaved());
}

engine::Routine Outfits::ChooseSaved() {
    auto* popup = WorldBasePopup::Create<WorldCoordiCollectionPopup>(LAYER::MENU);
    if (!popup) co_return;
    std::optional<Outfit> outfit = co_await popup->Ask();
    if (!outfit) co_return;
    // A saved outfit is a whole look, so whatever it doesn't name comes off. Pieces from another
    // player are put on over the rest, and TryOn leaves this step out.
    TakeOffTheRest(*outfit);
    Keep(*outfit, false);
}

// --- Keeping ---------------------------------------------------------------------------------------

engine::Routine Outfits::KeepOn(Outfit outfit, bool isShown) {
    if (outfit.pieces.empty()) co_return;
    auto loading = Loading::Create();
    // Has to be noted before Freeze, which sends new decorations for the same categories. With
    // isShown the outfit is itself what is being tried on, so there is nothing to put back over
    // it.
    const auto over = isShown ? std::vector<Outfit::Piece>() : TriedOnOver(outfit);
    bool isDone = co_await Freeze(outfit, isShown);
    // Goes out whether or not the freeze worked, so that a failure doesn't cost the user what was
    // being tried on.
    for (const auto& [category, item] : over) {
        DecorationObjectEvent::SendDecorate(engine::EnumName(category), item, true)
            .Then(*this, {}, OnRpcException());
    }
    if (!isDone) co_return WorldToast::Show(TOAST_PRESET::ERROR, "COMMON_FAIL_SAVE_TEMPORAL");
    // Tied to the user and not to this feature, as saving may go on after the room is left.
    engine::Dispatcher::Start(SaveAndTell(outfit), engine::TheUser());
}

/// True once the room has told everybody. What is lost on the way is sent once more.
engine::RoutineOf<bool> Outfits::Freeze(Outfit outfit, bool isShown) {
    constexpr double patience = 5;
    constexpr int attempts = 2;
    // Whoever tried on what they wear anyway would go on only trying it.
    auto isKept = [isShown](const Outfit::Piece& piece) {
        return IsOwn(piece) && (!isShown || TriedOn(piece.first).empty());
    };
    auto isOwn = [isKept, pieces = outfit.pieces] { return std::ranges::all_of(pieces, isKept); };
    for (int attempt = 0; attempt < attempts && !isOwn(); ++attempt) {
        // Each attempt has its own list, shared with its callbacks. A late failure from the first
        // attempt then can't end the second, and the list is still there if the reply comes after
        // this routine has ended.
        auto failures = std::make_shared<std::vector<engine::RpcStatus>>();
        auto fail = [failures](const engine::RpcStatus& status, const auto&) {
            Debug::LogWarning("Failed To Freeze Coordi");
            failures->push_back(status);
        };
        for (const Outfit::Piece& piece : outfit.pieces) {
            std::string name(engine::EnumName(piece.first));
            // The second attempt sends only what hasn't arrived yet.
            if (isKept(piece)) continue;
            if (isShown) {
                // The room knows the item already, so the category's name is enough.
                DecorationObjectEvent::SendFreeze(name).Then(*this, {}, fail);
            } else {
                DecorationObjectEvent::SendDecorateAndFreeze(name, piece.second)
                    .Then(*this, {}, fail);
            }
        }
        // Ends at the first failure, when all pieces are kept, or after 5 seconds, so two attempts
        // take about 10 seconds at most.
        co_await engine::While([isOwn, failures, until = engine::Time::Real() + patience] {
            return failures->empty() && !isOwn() && engine::Time::Real() < until;
        });
        // A failure that isn't a loss on the way would only come again, so it ends here. After a
        // plain timeout the list is empty, which passes this test and leads to the next attempt.
        if (!std::ranges::all_of(*failures, IsLost)) co_return false;
    }
    co_return isOwn();
}

}  // namespace QuveloWorld
