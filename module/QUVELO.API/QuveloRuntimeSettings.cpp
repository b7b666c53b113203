/*
 * Keeps the wanted mode and region together with the settings that were loaded for them. Callers
 * write their wish through the two references, and the next Active loads another asset only if the
 * wish differs from what the present one was looked up for. Initialize passes hosts, language and
 * user agent on to QuveloService, so the mode and region should be chosen before it runs. The
 * token is no part of any asset: it lies in the secret preferences and stays the same when the
 * mode changes.
 */
#include "module/QUVELO.API/QuveloRuntimeSettings.h"

#include "engine/assets/Resources.h"
#include "engine/base/Files.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Preferences.h"
#include "engine/base/Record.h"
#include "engine/device/Device.h"
#include "engine/scene/Component.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/QuveloServiceManager.h"

// These spellings are data: assets name their mode and region by them, and ResourceName puts the
// region's into the file name. Renaming one means renaming assets.
ENGINE_ENUM(QuveloRuntimeSettings::RuntimeServiceMode, REAL, RC, INHOUSE, REAL_DEBUG)
ENGINE_ENUM(QuveloRuntimeSettings::ServiceRegion, Global, China)
ENGINE_COMPONENT(QuveloRuntimeSettings, "QuveloRuntimeSettings", debugMode, testMode, customChannel,
                 region, runtimeMode, localizations, urlScheme, APIHost, frontGatewayProxyAPIHost,
                 worldAPIHost, worldWebHost, partyAPIHost, CDNHost, AssetHost, webHost,
                 supportWebHost, groupApiHost, groupUDHost, gameSystemApiHost, faceToAvatarHost,
                 qMultiplayHost, qMultiplayPort, qMultiplayInSecure, regionalHost, regionalUserHost,
                 regionalStoreHost, pelkHost, pelkPage, pelkPackage, cameraPage, cameraPackage,
                 regionalLogHost, faceCodeWord, regionalLogWord, creatorLoginDomains,
                 gameServerDomains, canInAppPurchase, wechatPaySupport, shortLinkAPIKey,
                 logServiceKey, logServiceHost)

namespace {

using Settings = QuveloRuntimeSettings;

struct State {
    Settings::RuntimeServiceMode mode = Settings::RuntimeServiceMode::INHOUSE;
    Settings::ServiceRegion region = Settings::ServiceRegion::Global;
    // Empty until the first Active. A switch puts another asset here, so callers shouldn't hold on
    // to the reference that Active gave them.
    engine::Shared<Settings> active;
    /// What the active one was looked up for.
    Settings::RuntimeServiceMode activeMode = mode;
    Settings::ServiceRegion activeRegion = region;
};
engine::Global<State> state;

const engine::HeldKey tokenKey("QUVELO.SERVICE.AUTHTOKEN");
// In the order of RuntimeServiceMode, whose value is the index; a new mode needs its name at the
// same place. REAL_DEBUG is 3 and gives "Real.China.Debug.Runtime" for China.
constexpr std::string_view names[] = {"Real.{0}", "RC.{0}", "Inhouse.{0}", "Real.{0}.Debug"};

std::string ResourceName() {
    return engine::Format(names[size_t(state->mode)], engine::EnumName(state->region)) + ".Runtime";
}

}  // namespace

QuveloRuntimeSettings::RuntimeServiceMode& QuveloRuntimeSettings::runtimeServiceMode() {
    return state->mode;
}
QuveloRuntimeSettings::ServiceRegion& QuveloRuntimeSettings::serviceRegion() {
    return state->region;
}

QuveloRuntimeSettings& QuveloRuntimeSettings::Active() {
    bool fits = state->mode == state->activeMode && state->region == state->activeRegion;
    if (state->active && fits) return *state->active;
    // Noted before the result is known, so a missing asset isn't looked for again until the mode
    // or region changes.
    state->activeMode = state->mode;
    state->activeRegion = state->region;
    state->active = engine::Resources::Load<QuveloRuntimeSettings>("settings/" + ResourceName());
    if (!state->active) {
        state->active = engine::Make<QuveloRuntimeSettings>();
        state->active->runtimeMode = state->mode;
        state->active->region = state->region;
    }
    return *state->active;
}

std::string QuveloRuntimeSettings::AuthToken() { return engine::Preferences::Secret(tokenKey); }
void QuveloRuntimeSettings::SetAuthToken(const std::string& token) {
    engine::Preferences::SetSecret(tokenKey, token);
}

SystemLanguage QuveloRuntimeSettings::DefaultLanguage() const {
    // The region comes before the device's language. Elsewhere both other kinds of Chinese become
    // ChineseSimplified, and a name that the enum lacks becomes Unknown.
    if (IsChina()) return SystemLanguage::Chinese;
    auto language = engine::ReadEnum<SystemLanguage>(engine::Device::Now().language);
    bool isChinese =
        language == SystemLanguage::Chinese || language == SystemLanguage::ChineseTraditional;
    return isChinese ? SystemLanguage::ChineseSimplified
                     : language.value_or(SystemLanguage::Unknown);
}

void QuveloRuntimeSettings::SetFrontGateway(const std::string& host) {
    frontGatewayProxyAPIHost = host;
    // An empty host clears both addresses; otherwise "/oapi" alone would be left and look like
    // one.
    QuveloService::hosts().API = host.empty() ? "" : host + "/oapi";
    QuveloService::hosts().Contents = host.empty() ? "" : host + "/capi";
}

void QuveloRuntimeSettings::Initialize() {
    // Replaces all hosts at once and leaves API and Contents empty, so SetFrontGateway has to
    // follow.
    QuveloService::hosts() = {
        .API = {}, .CDN = CDNHost, .Asset = AssetHost, .Web = webHost, .Contents = {}};
    SetFrontGateway(frontGatewayProxyAPIHost);
    // From here on QuveloService keeps this text, and a later change of the device's language has
    // no effect on it.
    QuveloService::SetLanguage(engine::EnumName(DefaultLanguage()));
    QuveloService::UserAgent() = Quvelo::Services::QuveloServiceManager::getUserAgent();
    engine::Log::Info("USER AGENT : " + QuveloService::UserAgent());
    InitializeChannel();
}

void QuveloRuntimeSettings::InitializeChannel() {
    auto path = engine::Resources::File("streaming/channel_info.txt");
    auto text = engine::Files::ReadText(path);
    // A missing or empty file leaves the channel that the asset names.
    if (text && !text->empty()) customChannel = *text;
}
