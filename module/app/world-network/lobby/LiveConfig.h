#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Answer.h"

namespace VezeZurozu::Net {

/// What can be changed about the worlds, or the party game, without a new application. The service hands it
/// out; the last text is stored under the configuration's name. Main thread.
class LiveConfig {
public:
    struct GameServerCountry {
        /// "host:port,region@KR,JP"
        std::vector<std::string> en;
    };

    /// Its own name; "" when there is no configuration.
    std::string name;
    /// Lowest version of the application that may connect.
    std::string minVersion;
    std::string iOsAppUrl;
    std::string aosAppUrl;
    bool maintenance = false;
    std::string maintenanceMessage;
    /// "host:port,region"
    std::string gameServer;
    GameServerCountry gameServerCountry;
    std::string cdnUrl;
    /// The application's version when the text names none.
    std::string cdnVersion;
    std::string requestKeywordUrl;
    std::vector<std::string> hashTag;
    std::vector<std::string> globalHashTag;
    std::vector<std::string> subjects;
    std::vector<std::string> globalSubjects;
    /// User ids: those whom maintenance does not concern, reviewers, power users.
    std::vector<std::string> wl;
    std::vector<std::string> rvs;
    std::vector<std::string> pwu;

    /// The stored configuration of that name, read anew only when its text has changed. Copy what shall
    /// last.
    static const LiveConfig& current(std::string_view name);
    /// Takes the text, or the stored one when it is empty. What can't be read changes nothing.
    void Load(std::string_view name, std::string_view json = {});
    void Save(std::string_view name) const;
    static void Clear(std::string_view name);
    /// Gets and stores it: the one for this version of the application, else the one for all.
    static engine::Answer<> Request(std::string name);

    bool IsValid() const { return !name.empty(); }
    bool IsUnderMaintenance() const;
    bool IsReviewer() const;
    bool IsPowerUser() const;
    /// Where the newest application is to be had. Does nothing without an address of a store.
    void OpenStore() const;
    /// For the country that the phone is in. The first answer stays until the next `Load`.
    const std::string& gameServerByCountry();

private:
    std::string FindGameServer() const;

    std::string cachedCountryServer_;
};

}  // namespace VezeZurozu::Net
