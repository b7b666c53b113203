#pragma once

#include <string>
#include <vector>

#include "engine/scene/DataAsset.h"
#include "module/QUVELO.Common/text/Localization.h"

/// The mode, region, hosts and switches that the module runs with: one asset for each mode and region. The shell
/// may overwrite values of the active one. Hosts are addresses without a last "/".
class QuveloRuntimeSettings : public engine::DataAsset {
public:
    enum class RuntimeServiceMode : uint8_t { REAL, RC, INHOUSE, REAL_DEBUG };
    enum class ServiceRegion : uint8_t { Global, China };

    bool debugMode = false;
    bool testMode = false;
    /// Where the application was got, if its package tells.
    std::string customChannel;
    ServiceRegion region = ServiceRegion::Global;
    RuntimeServiceMode runtimeMode = RuntimeServiceMode::INHOUSE;
    std::vector<engine::Shared<Localization::LocalizationSet>> localizations;
    /// A second scheme of deep links, without "://"; may be empty.
    std::string urlScheme;

    std::string APIHost;
    std::string frontGatewayProxyAPIHost;
    std::string worldAPIHost;
    std::string worldWebHost;
    std::string partyAPIHost;
    std::string CDNHost;
    std::string AssetHost;
    std::string webHost;
    std::string supportWebHost;
    std::string groupApiHost;
    std::string groupUDHost;
    std::string gameSystemApiHost;
    std::string faceToAvatarHost;
    /// The gateway of user-made worlds.
    std::string qMultiplayHost;
    int32_t qMultiplayPort = 0;
    bool qMultiplayInSecure = false;

    /// The regional edition: templates of films and faces; those of users; their pictures and videos.
    std::string regionalHost;
    std::string regionalUserHost;
    std::string regionalStoreHost;
    /// The film application Pelk: its templates, the page where one gets it, what the phone calls it.
    std::string pelkHost;
    std::string pelkPage;
    std::string pelkPackage;
    /// The maker's camera application: the page where one gets it, what the phone calls it.
    std::string cameraPage;
    std::string cameraPackage;
    /// Where the regional edition's statistics go.
    std::string regionalLogHost;
    /// Words that these services know too; they sign requests and appear in no log.
    std::string faceCodeWord;
    std::string regionalLogWord;

    /// Below these the tools for building worlds may sign users in: "quvelo.example".
    std::vector<std::string> creatorLoginDomains;
    /// Every host below these is a game server of ours, whoever names it.
    std::vector<std::string> gameServerDomains;

    bool canInAppPurchase = false;
    bool wechatPaySupport = false;
    std::string shortLinkAPIKey;
    /// The log-collection service: the project's key and the address.
    std::string logServiceKey;
    std::string logServiceHost;

    /// What is asked for; the next `Active` is the asset for them.
    static RuntimeServiceMode& runtimeServiceMode();
    static ServiceRegion& serviceRegion();
    /// Without an asset for the mode and region, one without hosts.
    static QuveloRuntimeSettings& Active();

    /// The signed-in user's, from the shell; it survives a restart. "" when nobody is signed in.
    static std::string AuthToken();
    static void SetAuthToken(const std::string& token);
    static bool Authenticated() { return !AuthToken().empty(); }

    bool IsChina() const { return region == ServiceRegion::China; }
    /// What the service is asked in.
    SystemLanguage DefaultLanguage() const;

    /// Tells `QuveloService` its hosts and who this is; once, at the start.
    void Initialize();
    /// Also for all that is asked through it.
    void SetFrontGateway(const std::string& host);

private:
    void InitializeChannel();
};
