#pragma once

#include <map>
#include <string>
#include <string_view>

#include "engine/base/Key.h"
#include "module/QUVELO.API/QuveloServiceRequest.h"
#include "module/QUVELO.Common/text/Localization.h"

/// Every request that the module sends to the service. What they share is here; each family of requests has a
/// header of its own, which opens this namespace again (see CatalogueRequest.h).
namespace Quvelo::Services::QuveloServiceManager {

/// "android.quvelo_global/1.0.0 (android; U; …)"; the same until the end.
const std::string& getUserAgent();
/// Two letters, mostly.
std::string getLanguageCode(SystemLanguage language);
/// In small letters: "android".
std::string GetPlatform();
/// Where the worlds' region is kept.
inline const engine::HeldKey RegionKey{"WORLD_REGION"};
/// Under which path a developer's world service runs.
inline const engine::HeldKey DeveloperPath{"WORLD_DEV_WEB_API_PORT"};
/// The worlds' region; "" unless somebody chose one.
std::string region();
/// Of the phone's country: "EU", "EA" for East Asia.
std::string_view GetContinent();

/// Sends it for its effect: nobody reads the answer.
void SendAsync(const QuveloServiceRequestBase& request);
/// Shows why a request failed; the map has texts for the service's codes.
void ShowErrorCodeToast(const QuveloServiceRequestBase& request,
                        const std::map<std::string, std::string>& errorCodes);

}  // namespace Quvelo::Services::QuveloServiceManager
