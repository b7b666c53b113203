#pragma once

#include <string>
#include <vector>

#include "engine/scene/Routine.h"
#include "engine/scene/Template.h"
#include "module/QUVELO.Assets/QuveloAssetRequest.h"
#include "module/QUVELO/description/QuveloMetadata.h"

namespace Quvelo {

/// What a message says about its booth, and how many avatars that wants.
class BoothStage {
public:
    /// The booth's content itself, or its id; with an id beside a `time` the content is asked of the service.
    engine::RoutineOf<engine::Result<>> Load(engine::Json renderData);

    /// The booth's content, whoever told it.
    const engine::Json& Description() const { return description_; }
    const engine::Shared<engine::Template>& Template() const { return template_; }
    const QuveloAssetRequest::RequestResult& Content() const { return content_; }
    /// Width through height.
    float AspectRatio() const { return aspectRatio_; }

    /// Only a booth for fewer people than it has places fills all of them.
    size_t MissingAvatars(size_t brought) const;
    /// The first ones of those that the booth names.
    std::vector<std::string> DefaultAvatars(size_t count) const;
    /// Repeats them where places are to be filled, and leaves out who finds none.
    void Fill(std::vector<QuveloMetadata>& avatars) const;

private:
    engine::Json description_;
    QuveloAssetRequest::RequestResult content_;
    engine::Shared<engine::Template> template_;
    std::vector<std::string> defaults_;
    float aspectRatio_ = 1;
    size_t places_ = 0;
    bool fillsAll_ = false;
};

}  // namespace Quvelo
