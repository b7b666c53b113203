#include "module/app/studio/preview/QuveloExtension.h"

#include "engine/base/Date.h"
#include "module/QUVELO.API/session/ProfileRequests.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO/wardrobe/QuveloStickerImage.h"

using VezeZurozu::Net::Debug;

namespace {

/// As descriptions have it: the ticks of a moment in UTC, marked as told by a local clock.
int64_t Stamp() {
    constexpr uint64_t isLocal = uint64_t(1) << 63;
    return int64_t(uint64_t(engine::Date::UtcNow().Ticks()) | isLocal);
}

void Take(const std::string& told, std::string& field) {
    if (!told.empty()) field = told;
}

}  // namespace

engine::RoutineOf<bool> QuveloExtension::SaveMetadata(Quvelo::QuveloMetadata metadata,
                                                      std::string json) {
    if (!QuveloUserInfo::IsActived()) co_return false;
    metadata.timestamp = Stamp();
    Quvelo::QuveloStickerImage::ClearCache();
    Debug::Log("Try Save Metadata");
    auto request = Quvelo::Services::QuveloServiceManager::SaveCharacterRequest(
        json.empty() ? metadata.ToJSON() : json, {}, false);
    co_await request;
    auto saved = request.isSuccess() ? request.Value() : nullptr;
    if (!saved) {
        Debug::LogError("fail save metadata");
        co_return false;
    }
    QuveloUserInfo& user = QuveloUserInfo::Instance();
    Take(saved->profilePic, user.profilePic);
    Take(saved->characterId, user.characterId);
    Take(saved->characterPic, user.characterPic);
    Take(saved->backgroundPic, user.backgroundPic);
    co_return true;
}
