/*
 * Picks the variants of an NPC's ids that fit the running service, and tells from its dates
 * whether it is there now. The id getters hand four variants of one field to Choose, which reads
 * the active runtime settings at each call, and IsOpen puts both dates through HasCome. Nothing is
 * kept between calls, so an answer can change with the settings or the clock.
 */
#include "module/app/world/area/npc/WorldAnimatedNPCObjectSetting.h"

#include "engine/base/Date.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"

ENGINE_COMPONENT(QuveloWorld::WorldAnimatedNPCObjectSetting,
                 "QuveloWorld.WorldAnimatedNPCObjectSetting", characterId_global_dev,
                 characterId_dovdov_dev, characterId_global_real, characterId_dovdov_real,
                 ownerUserId_global_dev, ownerUserId_dovdov_dev, ownerUserId_global_real,
                 ownerUserId_dovdov_real, profileUserId_global_dev, profileUserId_global_real,
                 profileUserId_dovdov_dev, profileUserId_dovdov_real, idleAnimationKey,
                 actionAnimationKey, messages, isOnlyMessage, startDate, endDate, useCapture, bone,
                 cameraPosition, poseName)

namespace QuveloWorld {

namespace {

// Returns one of its own arguments by reference, so callers must pass strings that outlive the
// call, as members do. All four have one type, so the compiler won't notice a wrong order: the
// real one comes before the dev one.
const std::string& Choose(const std::string& global, const std::string& globalDev,
                          const std::string& china, const std::string& chinaDev) {
    const auto& settings = QuveloRuntimeSettings::Active();
    bool isDev = settings.runtimeMode == QuveloRuntimeSettings::RuntimeServiceMode::INHOUSE;
    if (settings.IsChina()) return isDev ? chinaDev : china;
    return isDev ? globalDev : global;
}

/// None for what is no date.
std::optional<bool> HasCome(const std::string& date) {
    auto moment = engine::Date::Read(date, "yyyy-MM-dd HH:mm:ss", engine::Date::Zone::Utc);
    if (!moment) return std::nullopt;
    // The text shows Korean time but is read as UTC, so the present moves ahead by the same nine
    // hours: 09:00:00 has come at 00:00:00 UTC of that day.
    constexpr int64_t ahead = 9 * 3600 * 1000;
    return engine::Time::UtcMs() + ahead >= moment->Ms();
}

}  // namespace

const std::string& WorldAnimatedNPCObjectSetting::characterId() const {
    return Choose(characterId_global_real, characterId_global_dev, characterId_dovdov_real,
                  characterId_dovdov_dev);
}
const std::string& WorldAnimatedNPCObjectSetting::ownerUserId() const {
    return Choose(ownerUserId_global_real, ownerUserId_global_dev, ownerUserId_dovdov_real,
                  ownerUserId_dovdov_dev);
}
const std::string& WorldAnimatedNPCObjectSetting::profileUserId() const {
    const std::string& profile = Choose(profileUserId_global_real, profileUserId_global_dev,
                                        profileUserId_dovdov_real, profileUserId_dovdov_dev);
    return profile.empty() ? ownerUserId() : profile;
}

bool WorldAnimatedNPCObjectSetting::IsOpen() const {
    // No date counts as a start that has come and an end that hasn't. The first moment of the
    // start is open, that of the end already closed.
    return HasCome(startDate).value_or(true) && !HasCome(endDate).value_or(false);
}

}  // namespace QuveloWorld
