#include "module/app/regional-ugc-facecode/facecode/FaceOffer.h"

#include <algorithm>
#include <ranges>

#include "engine/base/Enum.h"
#include "engine/base/Log.h"
#include "engine/base/OfUser.h"
#include "engine/base/Text.h"
#include "module/QUVELO.API/QuveloServiceManager.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/QUVELO/photo/AvatarPicture.h"
#include "module/QUVELO/wardrobe/QuveloStickerImage.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/avatar/AvatarPhotos.h"
#include "module/app/avatar/LookSave.h"
#include "module/app/avatar/OwnLook.h"
#include "module/app/bridge/NativeProxyService.h"
#include "module/app/orders/AccountSync.h"
#include "module/app/orders/Payment.h"
#include "module/app/regional-ugc-facecode/facecode/FaceCodeController.h"
#include "module/app/regional-ugc-facecode/facecode/FaceCodeFormat.h"
#include "module/app/regional-vlog/service/RegionalService.h"

using namespace Quvelo::Services;
using Quvelo::QuveloMetadata;

namespace QuveloHesparo {

namespace {

using End = FaceSaving::End;

QuveloMetadata Own() { return OwnLook().value_or(QuveloMetadata::CreateDefault()); }

/// False when it couldn't be kept.
engine::RoutineOf<bool> KeepOldFace() {
    engine::Ref<Quvelo::QuveloContext> avatar(MainAvatar::MainContext());
    // Whoever comes by a link has never seen it: asleep it doesn't finish dressing.
    MainAvatar::MainContextHold awake;
    if (!co_await Quvelo::PictureReady(avatar)) co_return false;
    constexpr int size = 512;
    auto kept = co_await DovServiceManager::PostFacePublishRequest(
        "", " ", 0, avatar->Metadata, AvatarPhotos::Profile(*avatar, size));
    if (kept) FaceCodeController::Tell("facecode.my", *kept);
    co_return bool(kept);
}

engine::RoutineOf<Orders::End> Pay(std::vector<QuveloContent> missing, std::string faceCode) {
    Payment payment{.origin = "DOVHTML", .place = "facecode"};
    for (const QuveloContent& item : missing) {
        payment.items.push_back(
            {item.id,
             {{"itemCode", item.id}, {"category", engine::EnumName(item.property)}, {"qty", 1}},
             true});
    }
    auto paid = co_await Payment::Make(std::move(payment));
    if (paid.end == Orders::End::Refused)
        engine::Log::Error(paid.answer.Text() + " - " + paid.answer.ErrorMessage());
    if (paid.end != Orders::End::Come) co_return paid.end;
    for (const QuveloContent& item : missing) {
        if (!item.hasItem()) QuveloAccountUser::UpdateMyItem(item.id);
    }
    FaceCodeController::Tell("facecode.pay", faceCode);
    co_return Orders::End::Come;
}

/// In the wardrobe, or in the shell's.
bool IsDressing() {
    const auto* avatar = MainAvatar::MainContext();
    return avatar && avatar->editMode;
}

/// False when a newer look is the user's.
bool Keep(const FaceOffer& offer, QuveloMetadata look, const LookSave& save) {
    // Stickers show the old face.
    Quvelo::QuveloStickerImage::ClearCache();
    if (!save.Keep(std::move(look))) return false;
    OwnLookChanged().Raise([&offer](QuveloMetadata& own) { own = offer.On(own); });
    return true;
}

/// The shell has kept it after all: the user has stopped waiting, and wears the old one again.
engine::Routine TakeLate(FaceOffer offer, QuveloMetadata look, LookSave save,
                         engine::Answer<bool> stored) {
    const bool isStored = (co_await stored).ValueOr(false);
    if (!isStored || !Keep(offer, std::move(look), save)) co_return;
    auto* avatar = MainAvatar::MainContext();
    if (!IsDressing() && avatar) co_await avatar->WaitApplyMetadata(offer.On(avatar->Metadata));
    Toast::Show(Toast::Type::Success, Localization::Get("FACECODE_CHANGED"));
}

/// The shell keeps it as the user's. What it refuses isn't worn either.
engine::RoutineOf<bool> Wear(FaceOffer offer) {
    auto* avatar = MainAvatar::MainContext();
    if (!avatar) co_return false;
    MainAvatar::MainContextHold awake;
    const QuveloMetadata before = avatar->Metadata.Clone();
    co_await avatar->WaitApplyMetadata(offer.On(before));
    avatar = MainAvatar::MainContext();
    const std::string worn = avatar ? avatar->Metadata.ToJSON() : "";
    // What is only tried on, in a room, isn't the user's.
    QuveloMetadata look = offer.On(LookSave::Worn().value_or(before.Clone()));
    // An older look that is just being sent comes first.
    LookSave save;
    co_await save.Turn();
    engine::Promise<bool> stored;
    NativeProxyService::SaveMetadata(look.ToJSON(), [stored](bool isDone) { stored.Give(isDone); });
    constexpr double patience = 30;
    const engine::Answer<bool> answer = stored.Answer();
    const bool isStored = (co_await Within(patience, answer)).ValueOr(false);
    if (!answer.Ready()) {
        save.Pause();
        engine::Dispatcher::Start(TakeLate(offer, look.Clone(), save, answer), engine::TheUser());
    }
    avatar = MainAvatar::MainContext();
    if (isStored) {
        Keep(offer, std::move(look), save);
    } else if (avatar && avatar->Metadata.ToJSON() == worn) {
        // Whoever has left the page and changed it again keeps that.
        co_await avatar->WaitApplyMetadata(before);
    }
    co_return isStored;
}

End Refused(const engine::Result<bool>& answer, End reason) {
    return answer ? reason : End::Unanswered;
}

}  // namespace

// --- What it is ------------------------------------------------------------------------------------

engine::RoutineOf<engine::Result<FaceOffer>> FaceOffer::Load(std::string faceCode,
                                                             std::optional<FaceCodeData> face) {
    if (!face) {
        auto found = co_await DovServiceManager::GetFaceCodeInfoRequest(faceCode);
        if (!found) co_return found.Error();
        face = std::move(*found);
    }
    auto avatar = FaceCodeFormat::Parse(Own(), face->json);
    if (!avatar) co_return engine::Error{"this is no face", -1};
    // Whoever published it doesn't decide what others needn't pay for.
    std::vector<std::string> ids =
        engine::Text::Split(FaceCodeFormat::GetFaceItemJson(*avatar), ',');
    std::erase(ids, "");
    // Asked for alone: what a broken line leaves out would be worn without being paid.
    auto unknown = QuveloContents::GetNullContentIds(ids);
    std::erase_if(ids, QuveloContents::IsNullContent);
    auto items = co_await QuveloContentsExtention::FindContentAsync(std::move(ids));
    auto fetched = co_await QuveloContentsExtention::FindContentAsync(std::move(unknown));
    if (!items || !fetched) co_return engine::Error{"its things can't be looked up"};
    std::ranges::move(*fetched, std::back_inserter(*items));
    FaceOffer offer{.faceCode = std::move(faceCode),
                    .face = std::move(*face),
                    .avatar = std::move(*avatar),
                    .items = std::move(*items)};
    for (const QuveloContent& item : offer.items) offer.ticked.insert(item.id);
    co_return offer;
}

QuveloMetadata FaceOffer::On(const QuveloMetadata& look) const {
    QuveloMetadata worn = FaceCodeFormat::Parse(look, face.json).value_or(look.Clone());
    for (const QuveloContent& item : items) {
        if (!ticked.contains(item.id)) worn.SetContent(item.property, nullptr);
    }
    return worn;
}

std::vector<QuveloContent> FaceOffer::Missing() const {
    std::vector<QuveloContent> missing;
    for (const QuveloContent& item : items) {
        if (ticked.contains(item.id) && !item.hasItem()) missing.push_back(item);
    }
    return missing;
}

int FaceOffer::BuyCount() const {
    return int(std::ranges::count_if(Missing(),
                                     [](const QuveloContent& item) { return item.price != 0; }));
}

Credits FaceOffer::Price() const {
    Credits price;
    for (const QuveloContent& item : Missing())
        (item.isVokk ? price.vokk : price.coin) += int32_t(item.price);
    return price;
}

// --- Taking it -------------------------------------------------------------------------------------

engine::RoutineOf<End> FaceSaving::Save(FaceOffer offer) {
    const bool wasDressing = IsDressing();
    Loading::LoadingScope loading = Loading::Create();
    auto mayUse = co_await DovServiceManager::GetCheckFaceUseRequest();
    if (!mayUse || !*mayUse) co_return Refused(mayUse, End::UsedUp);
    if (isCreator) {
        auto mayKeep = co_await DovServiceManager::GetCheckFaceSaveRequest();
        if (!mayKeep || !*mayKeep) co_return Refused(mayKeep, End::Full);
    }
    Credits price = offer.Price();
    if (price.coin > Credits::Now().coin || price.vokk > Credits::Now().vokk) {
        // Coins or one of its things may have come from elsewhere.
        co_await AccountSync::Ask();
        price = offer.Price();
    }
    const bool mayBePaid =
        std::ranges::any_of(offer.Missing(), Orders::MayBePaid, &QuveloContent::id);
    if (!mayBePaid && price.coin > Credits::Now().coin) co_return End::NoCoins;
    if (!mayBePaid && price.vokk > Credits::Now().vokk) co_return End::NoVokks;

    loading.Dispose();
    Consent consent = co_await ask();
    if (!consent.agrees) co_return End::Cancelled;
    loading = Loading::Create();
    if (consent.keepsOldFace && !co_await KeepOldFace()) {
        loading.Dispose();
        if (!co_await askToGoOn()) co_return End::Cancelled;
        loading = Loading::Create();
    }

    std::vector<QuveloContent> missing = offer.Missing();
    const bool buys = offer.BuyCount() > 0;
    // The user has gone back.
    if (!loading.IsThere()) co_return End::Cancelled;
    if (!missing.empty()) {
        // It has a cover of its own, which doesn't stay for ever.
        loading.Dispose();
        Orders::End paid = co_await Pay(std::move(missing), offer.faceCode);
        if (paid == Orders::End::Refused) co_return End::Failed;
        // The user has been told why.
        if (paid != Orders::End::Come) co_return End::Cancelled;
        loading = Loading::Create();
    }
    // It may have taken long: what the user wears by now stays, and whoever is dressing right now isn't disturbed.
    if (IsDressing() && !wasDressing) co_return buys ? End::OnlyBought : End::Failed;
    if (!co_await Wear(offer)) co_return buys ? End::OnlyBought : End::Failed;
    // Nothing depends on whether its creator hears of it.
    auto told =
        DovServiceManager::GetSaveFaceCodeSuccessRequest(offer.face.creatorDdId, offer.face.faceId);
    FaceCodeController::Tell("facecode.save.success", offer.faceCode);
    co_return End::Saved;
}

}  // namespace QuveloHesparo
