#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Event.h"
#include "module/QUVELO.API/QuveloServiceRequest.h"

/// Who this device is to the service, and where the service's hosts are.
class QuveloService {
public:
    struct Hosts {
        std::string API;
        std::string CDN;
        std::string Asset;
        std::string Web;
        std::string Contents;
    };
    /// Set at start-up; the shell may set some of them anew.
    static Hosts& hosts();
    /// The names of these and of all others in the settings.
    static std::vector<std::string> OwnHosts();

    static std::string& UserAgent();
    static std::string Platform();
    /// The application's unless the shell gave another.
    static std::string Version();
    static void SetVersion(std::string version);
    /// Two to four numbers with points between. What can't be compared keeps nobody out.
    static bool IsNewerThanApp(std::string_view version);
    /// Its name, "English".
    static std::string Language();
    static void SetLanguage(std::string language);
    /// "en"; that too for languages that the service doesn't know.
    static std::string LanguageCode();
    /// The device id that the shell gave, sent with every request.
    static const std::string& DUID();
    static void SetDUID(std::string duid);

    struct SignedInUser {
        std::string userId;
        std::string characterId;
    };
    /// Empty until the session says who it is.
    static SignedInUser User();
    static void SetUser(std::function<SignedInUser()> user);

    static std::string ContentsURL();
    static std::string ContentsVersionURL();
    /// Empty for an id that leads out of the assets' folder; the same for what is known of it.
    static std::string GetAssetURL(std::string_view assetId);
    static std::string GetAssetInfoURL(std::string_view assetId);
    static std::string GetCDNURL(std::string_view path);
    static std::string GetCDNURLWithQueryString(std::string_view path);
    static std::string GetWebURL(std::string_view path);
    static std::string GetWebURLWithQueryString(std::string_view path);
    static std::string GetServiceURL(std::string_view path);
    static std::string GetServiceURLWithQueryString(std::string_view path);
    static std::string GetContentsURLWithQueryString(std::string_view path);
    /// The page where users ask for help.
    static std::string GetVOCURL(std::string_view userId, std::string_view topic = {});

    /// The catalogue's list of contents; only what has changed is downloaded.
    static QuveloServiceRequest<> GetContents();
    /// The description of another user's avatar, as the answer's text. It tells nobody who asks.
    static QuveloServiceRequest<> GetMetadataFromHash(std::string_view hash, bool resolve = true);
    static QuveloServiceRequest<> GetMetadataFromHash(std::string_view host, std::string_view hash,
                                                      bool resolve);

    /// An answer that says that the user isn't signed in (any more).
    struct Unauthorized {
        int status = 401;
        std::string text;
    };
    static engine::Event<const Unauthorized&>& NotAuthorized();
};
