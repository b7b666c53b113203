/*
 * Prepares poses by type of message. An entry's routine checks and loads what the message wants
 * before the avatars are dressed, and answers with a function that the renderer later calls for
 * each avatar with its number. By then the routine has ended, so that function holds its data
 * itself.
 */
#include "module/QUVELO.Renderer/Poses.h"

#include <algorithm>
#include <vector>

#include "engine/animation/Clip.h"
#include "engine/base/Record.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO.Assets/QuveloAssetRequest.h"
#include "module/QUVELO/wardrobe/QuveloCustomAvatarBuilder.h"

namespace Quvelo {

using engine::Error;
using engine::Json;
using Pose = PoseType::Pose;
using Prepared = engine::RoutineOf<engine::Result<Pose>>;
using AssetRequest = QuveloAssetRequest;

namespace {

constexpr auto noList = "The poses is not array.";

/// Where the catalogue says that a content lies.
std::string Resolved(std::string_view path) {
    // The catalogue is searched without the '@'. An unknown content, or one with an empty path,
    // leaves the text as it came, '@' included.
    auto content = path.starts_with('@') ? QuveloContents::FindContent(path.substr(1)) : nullptr;
    return std::string(content && !content->path.empty() ? content->path : path);
}

/// Each avatar at a moment of a clip of its own. One whose clip can't be had stands at rest.
Prepared Clips(Json wishes, size_t /*avatars*/) {
    if (!wishes.IsList()) co_return Error{noList};
    struct Moment {
        AssetRequest::RequestResult asset;
        float time = 0;
    };
    // One for each wish, left empty where the wish is no object, so that a wish, its moment and
    // its avatar keep the same number.
    std::vector<std::optional<AssetRequest::Answer>> requests;
    // Shared, so that copies of the pose use one list, and the loaded clips stay held as long as a
    // copy is left.
    auto moments = std::make_shared<std::vector<Moment>>();
    for (const Json& wish : wishes) {
        moments->push_back({.time = wish["time"].AsFloat()});
        auto& request = requests.emplace_back();
        if (wish.IsObject())
            request = AssetRequest::Create(Resolved(wish["path"].Text()),
                                           AssetRequest::AssetType::Animation);
    }
    for (size_t i = 0; i < requests.size(); ++i) {
        if (!requests[i]) continue;
        auto loaded = co_await *requests[i];
        // A failure isn't passed on: the asset stays empty, and the pose then finds no clip to
        // sample.
        if (loaded) (*moments)[i].asset = *loaded;
    }
    co_return Pose([moments](QuveloContext& avatar, size_t number) {
        // Fewer wishes than avatars are allowed: with two wishes, avatar 2 stays at rest.
        if (number >= moments->size()) return;
        const Moment& moment = (*moments)[number];
        if (auto clip = moment.asset.Get<engine::Clip>())
            clip->Sample(avatar.Animator()->Object(), moment.time);
    });
}

Prepared HumanPoses(Json wishes, size_t avatars) {
    if (!wishes.IsList()) co_return Error{noList};
    std::vector<engine::HumanPose> poses;
    for (const Json& pose : wishes) poses.push_back(engine::FromJson<engine::HumanPose>(pose));
    // Must be equal, as the pose below takes its entry unchecked. The renderer keeps to the number
    // it gave: it stops when one of the users' avatars can't be had.
    if (poses.size() != avatars) co_return Error{"The number of metadata and poses do not match."};
    co_return Pose(
        [poses](QuveloContext& avatar, size_t number) { avatar.SetPose(poses[number]); });
}

Prepared AtRest(Json /*nothing*/, size_t /*avatars*/) {
    co_return Pose([](QuveloContext&, size_t) {});
}

/// Large heads show at a glance that a picture came from here.
Prepared LargeHeads(Json /*nothing*/, size_t /*avatars*/) {
    co_return Pose([](QuveloContext& avatar, size_t) {
        auto* human = QuveloCustomAvatarBuilder::Humanoid(avatar);
        auto* head = human ? human->Bone(engine::HumanBone::Head) : nullptr;
        // Sets the scale rather than multiplying it. An avatar without a humanoid or a head stays
        // as it is.
        if (head) head->SetLocalScale(engine::Vector3(2));
    });
}

const PoseType types[] = {
    {"clip", Clips},
    {"humanpose", HumanPoses},
    {"raw", AtRest},
    {"test", LargeHeads},
};

}  // namespace

const PoseType* PoseType::Find(std::string_view name) {
    // Compares the text itself, with case. Booths aren't in the table; the renderer knows their
    // two types on its own.
    const auto* found = std::ranges::find(types, name, &PoseType::name);
    return found == std::end(types) ? nullptr : found;
}

}  // namespace Quvelo
