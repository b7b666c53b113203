#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/graphics/SkinnedModel.h"
#include "module/QUVELO/QuveloMetadata.h"

namespace Quvelo {

/// One thing that an avatar wears. It hangs on the body's own bones and follows its shapes.
class QuveloWearable {
public:
    using Bones = std::map<std::string, engine::Ref<engine::SceneObject>>;

    /// Puts a copy of the template on the body.
    QuveloWearable(const engine::Template& content, QuveloAssetRequest::RequestResult asset,
                   std::string description, engine::SkinnedModel& body, const Bones& bones);
    ~QuveloWearable();
    QuveloWearable(const QuveloWearable&) = delete;

    /// The value that it was made for.
    const std::string& Description() const { return description_; }
    void ChangeColor(engine::Color color);
    /// Its shapes take the weights of the body's.
    void FollowShapes(const engine::SkinnedModel& body);

private:
    void Bind(engine::SkinnedModel& model, const engine::SkinnedModel& body, const Bones& bones);

    struct Follower {
        engine::Ref<engine::SkinnedModel> model;
        size_t shape;
        size_t bodyShape;
    };
    std::string description_;
    /// Keeps what it was loaded from.
    QuveloAssetRequest::RequestResult asset_;
    engine::Ref<engine::SceneObject> owner_;
    /// Bones that the body hasn't; they hang on its bones.
    std::vector<engine::Ref<engine::SceneObject>> extra_;
    std::vector<Follower> followers_;
};

}  // namespace Quvelo
