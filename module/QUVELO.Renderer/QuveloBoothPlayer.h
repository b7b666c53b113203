#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/ui/Picture.h"
#include "module/QUVELO.Renderer/QuveloRenderer.h"
#include "module/QUVELO/description/QuveloCustomMetadataProvider.h"

namespace Quvelo {

/// Shows a booth in a picture of a scene. Those below differ in whom they put into it.
class QuveloBoothPlayerBase : public engine::Component {
public:
    /// A template, or a content of the catalogue.
    engine::Shared<engine::Asset> boothContent;
    /// Asked of the service when there is no content.
    std::string boothId;
    bool ignoreRootTransform = false;
    bool ignoreDeformations = false;
    /// Pixels across.
    int32_t size = 2048;
    /// What changes about the avatars, as JSON.
    std::string metadataOverride = R"([{"Properties":[],"BlendShapes":[]}])";
    engine::Ref<engine::Picture> preview;

    void OnStart() override;

protected:
    using Avatars = std::vector<QuveloMetadata>;
    virtual engine::RoutineOf<Avatars> LoadMetadatas() = 0;

private:
    engine::Routine OnRender();
    engine::RoutineOf<engine::Json> FindBooth();

    std::shared_ptr<QuveloRendering> rendering_;
};

class QuveloBoothPlayer : public QuveloBoothPlayerBase {
public:
    /// Of users.
    std::vector<std::string> characterHashCodes;

protected:
    engine::RoutineOf<Avatars> LoadMetadatas() override;
};

class QuveloCustomBoothPlayer : public QuveloBoothPlayerBase {
public:
    std::vector<engine::Shared<QuveloCustomMetadataProvider>> users;

protected:
    engine::RoutineOf<Avatars> LoadMetadatas() override;
};

}  // namespace Quvelo
