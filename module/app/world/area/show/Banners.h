#pragma once

#include <string>
#include <vector>

#include "engine/graphics/Model.h"
#include "engine/scene/Routine.h"
#include "engine/video/VideoPlayer.h"
#include "module/QUVELO.Assets/QuveloAssetRequest.h"

namespace QuveloWorld {

/// Shows the videos that the service has set for a banner, one after the other. Each is downloaded once.
class WorldVideoBannerObject : public engine::Component {
public:
    std::string bannerKey;
    /// The model beside it shows the picture.
    engine::Ref<engine::VideoPlayer> target;

    void OnStart() override;
    void OnEnable() override;

private:
    engine::Routine Show();
    /// Ends when it has played; false when it can't.
    engine::RoutineOf<bool> PlayOnce(std::string id);
    engine::RoutineOf<bool> Prepare(std::filesystem::path video);

    std::vector<std::string> ids_;
};

/// Shows the pictures that the service has set for a banner, in turn.
class WorldImageBannerObject : public engine::Component {
public:
    std::string bannerKey;
    engine::Ref<engine::Model> target;

    void OnStart() override;
    void OnDestroy() override;

private:
    engine::Routine Show(std::vector<std::string> paths, float seconds);

    engine::RoutineHandle loading_;
    QuveloAssetRequest::RequestResult picture_;
    /// What the map shows there itself.
    engine::Shared<engine::Texture> before_;
};

}  // namespace QuveloWorld
