/*
 * Reads the camera tuning for the server stage in use from the content catalogue. Load takes the
 * stage from the end of the world server's host name and falls back to the catalogue's "real"
 * block, then to the defaults in the structs.
 */
#include "module/app/world/camera/WorldCameraProperties.h"

#include "engine/base/Json.h"
#include "engine/base/Record.h"
#include "module/QUVELO.API/catalogue/QuveloContentVersions.h"
#include "module/app/world-network/connection/ServiceLayer.h"

ENGINE_RECORD(QuveloWorld::CameraValues, heightBone, rightOffset, defaultDistance, smoothFollow,
              xMouseSensitivity, yMouseSensitivity, yAngleMinLimit, yAngleMaxLimit)
ENGINE_RECORD(QuveloWorld::CameraViews, maxDistance, maxDistanceSelfie, additionalDistance,
              additionalDistanceSelfie, initialAngleY, selfieStickAngleY, first, third, selfie)
ENGINE_RECORD(QuveloWorld::WorldCameraProperties, landscape, portrait)

QuveloWorld::WorldCameraProperties QuveloWorld::WorldCameraProperties::Load() {
    const engine::Json& stages = QuveloContentVersions::WorldCameraRequest().Document()["json"];
    std::string host = VezeZurozu::Net::ServiceLayer::Now().worldAPIHost();
    const engine::Json* chosen = &stages["real"];
    for (const char* stage : {"inhouse", "rc"}) {
        // A host that ends in "rc" gets the "rc" block, but only if the catalogue has one;
        // otherwise "real" stays chosen.
        if (host.ends_with(stage) && stages.Has(stage)) chosen = &stages[stage];
    }
    // Both ways of holding the phone must be there. With one missing, the defaults serve for both,
    // so catalogue values and defaults for a whole view never mix.
    bool isWhole = (*chosen)["landscape"].IsObject() && (*chosen)["portrait"].IsObject();
    return isWhole ? engine::FromJson<WorldCameraProperties>(*chosen) : WorldCameraProperties();
}
