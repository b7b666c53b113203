/*
 * Loads an asset that somebody else has named, with one check before and one after. `IsAllowed`
 * judges the path, so that a refused one is never asked for. Templates are then searched by
 * `Checked` for components that don't belong to clothes; other types of assets are passed on as
 * they come.
 */
#include "module/QUVELO/wardrobe/ForeignAsset.h"

#include <algorithm>
#include <stdexcept>
#include <typeindex>

#include "engine/animation/ClipPlayer.h"
#include "engine/animation/MotionPlayer.h"
#include "engine/base/Type.h"
#include "engine/graphics/Model.h"
#include "engine/graphics/Particles.h"
#include "engine/graphics/SkinnedModel.h"
#include "engine/scene/Edits.h"
#include "engine/scene/Template.h"
#include "module/QUVELO/description/QuveloExtraValue.h"
#include "module/QUVELO/wardrobe/Foreign.h"

namespace Quvelo {

using AssetType = QuveloAssetRequest::AssetType;
using Result = engine::Result<QuveloAssetRequest::RequestResult>;

namespace {

bool IsAllowed(const std::string& text) {
    using enum QuveloAssetPathType;
    QuveloAssetPath path;
    try {
        path = QuveloAssetPath(text);
    } catch (const std::invalid_argument&) {
        return false;
    }
    // Must come before the folder check: "quvelo/../home" begins with the right folder and still
    // leaves it.
    if (path.Path.contains("..") || path.AssetBundle.contains("..")) return false;
    switch (path.Type) {
        case Local:
        case LocalAssetBundleAsset: return false;
        // The address may stand in either field, depending on how the text was read.
        case Remote: return Foreign::IsOurHost(path.Path.empty() ? path.AssetBundle : path.Path);
        case RemoteAssetBundleAsset: return Foreign::IsOurHost(path.AssetBundle);
        // The other folders hold screens, scenes, and much else that begins to work when it is there.
        case Resource: return path.Path.starts_with("quvelo/");
        default: return true;
    }
}

/// What a thing that is worn may be made of.
bool IsOfClothes(const engine::Component& component) {
    // The exact type counts: a class derived from one of these isn't found here.
    static const std::type_index types[] = {
        typeid(engine::SkinnedModel), typeid(engine::Model),     typeid(engine::MotionPlayer),
        typeid(engine::ClipPlayer),   typeid(engine::Particles), typeid(QuveloSpriteHolder)};
    return engine::Edits::IsNote(component) ||
           std::ranges::count(types, std::type_index(typeid(component))) > 0;
}

// Errors and results without a template are returned unchanged. In a template one foreign
// component anywhere in the tree is enough to refuse it all.
Result Checked(const Result& loaded) {
    auto content = loaded ? loaded->Get<engine::Template>() : nullptr;
    if (!content) return loaded;
    bool isClothes = true;
    content->Root().Walk([&isClothes](engine::SceneObject& object) {
        for (const auto& component : object.Components()) isClothes &= IsOfClothes(*component);
    });
    if (isClothes) return loaded;
    return engine::Error{content->Root().name + " is nothing to wear"};
}

}  // namespace

QuveloAssetRequest::Answer ForeignAsset::Load(const std::string& path, AssetType type) {
    // An error that is ready at once, so `AssetPrepareRequests` deals with it within the same
    // call.
    if (!IsAllowed(path)) return Result(engine::Error{"not allowed: " + path});
    auto answer = QuveloAssetRequest::Create(path, type);
    if (type != AssetType::ObjectTemplate) return answer;
    // What is in memory already stays an immediate answer and needs no frame in between.
    if (answer.Ready()) return Checked(answer.Get());
    engine::Promise<QuveloAssetRequest::RequestResult> promise;
    // The promise is captured by value, since this function has returned by the time the answer
    // comes.
    answer.Then(engine::Always(),
                [promise](const Result& loaded) { promise.Give(Checked(loaded)); });
    return promise.Answer();
}

}  // namespace Quvelo
