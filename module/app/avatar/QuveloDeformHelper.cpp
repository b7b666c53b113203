/*
 * Takes an avatar's deformations off, puts them back and measures the body, in coroutines that
 * keep a sleeping avatar awake while they run. The helper copies the deformations when it is made;
 * its methods pass the context and copies of those items to free functions, which therefore don't
 * need the helper afterwards. New deformations are found as a content, loaded as bytes and parsed.
 * SaveMetadata and RestoreDeform share one preference key, through which the first items outlast
 * the process.
 */
#include "module/app/avatar/QuveloDeformHelper.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO.Assets/QuveloAssetRequest.h"
#include "module/QUVELO.Common/settings/NativePreference.h"

namespace VezeZurozu::Net {

using Quvelo::QuveloContext;
using Quvelo::QuveloDeformationSnapshot;
using Items = QuveloDeformHelper::Items;
using Context = engine::Ref<QuveloContext>;

namespace {

/// Wakes an avatar's object, and lets it sleep again in the end.
class Awake {
public:
    // object_ is declared before wasActive_ and so is set first, which reading the old state
    // depends on. That state has to be read before SetActive(true) changes it. Without a context
    // the whole guard does nothing.
    explicit Awake(const Context& context)
        : object_(context ? &context->Object() : nullptr),
          wasActive_(object_ && object_->Active()) {
        if (object_) object_->SetActive(true);
    }
    ~Awake() {
        if (object_ && object_->Active() != wasActive_) object_->SetActive(wasActive_);
    }
    Awake(const Awake&) = delete;

    bool HasWoken() const { return object_ && !wasActive_; }

private:
    engine::Ref<engine::SceneObject> object_;
    bool wasActive_;
};

engine::RoutineOf<std::optional<std::string>> LoadText(std::string path) {
    using Type = QuveloAssetRequest::AssetType;
    auto loaded = co_await QuveloAssetRequest::Create(path, Type::Bytes);
    if (!loaded || !loaded->bytes) co_return std::nullopt;
    co_return std::string(loaded->bytes->begin(), loaded->bytes->end());
}

/// None: they stay as they are.
engine::RoutineOf<std::optional<Items>> DeformationsOf(std::string contentId) {
    // No id gives an empty list, not none, and so Apply takes the deformations off.
    if (contentId.empty()) co_return Items();
    auto content = co_await QuveloContentsExtention::FindContentAsync(std::move(contentId));
    if (!content || content->path.empty()) co_return Items();
    auto text = co_await LoadText(content->path);
    // A content that exists but can't be loaded gives none, and Apply leaves the avatar as it was.
    if (!text) co_return std::nullopt;
    co_return Quvelo::QuveloMetadata::DeformationItem::Parse(*text);
}

engine::Routine Apply(Context context, std::string deformId) {
    Awake awake(context);
    if (awake.HasWoken()) co_await engine::NextFrame{};
    auto items = co_await DeformationsOf(std::move(deformId));
    // The avatar may be gone after the waits, so context is tested right before its use.
    if (context && items) context->Metadata.SetDeformations(std::move(*items));
}

engine::Routine Restore(Context context, Items items) {
    Awake awake(context);
    if (awake.HasWoken()) co_await engine::NextFrame{};
    if (context) context->Metadata.SetDeformations(std::move(items));
    // The guard is destroyed after this wait, so a woken avatar stays awake to the end of the
    // frame with its deformations back.
    co_await engine::EndOfFrame{};
}

engine::Routine Measure(Context context,
                        std::function<void(const QuveloDeformationSnapshot*)> onNext) {
    Awake awake(context);
    if (awake.HasWoken()) co_await engine::NextFrame{};
    if (!context || !context->IsInitialized()) co_return onNext(nullptr);
    // The description may have changed in this very frame.
    context->ForceUpdate();
    QuveloDeformationSnapshot snapshot(*context);
    onNext(&snapshot);
}

}  // namespace

QuveloDeformHelper::QuveloDeformHelper(QuveloContext& context)
    : context_(context), initialDeformations_(context.Metadata.Deformations) {}

void QuveloDeformHelper::SaveMetadata() const {
    NativePreference::SetString(SAVE_METADATA_KEY, DeformationsToJSON(initialDeformations_));
}

void QuveloDeformHelper::Clear() { NativePreference::DeleteKey(SAVE_METADATA_KEY); }

std::string QuveloDeformHelper::DeformationsToJSON(const Items& items) {
    engine::Json list = engine::Json::List();
    for (const auto& item : items) list.Add(engine::ToJson(item));
    return list.Write();
}

engine::Routine QuveloDeformHelper::ApplyDeform(std::string deformId) const {
    return Apply(context_, std::move(deformId));
}

engine::Routine QuveloDeformHelper::RestoreDeform(bool fromPreferences) const {
    // An empty list was saved as a list, not as an empty text, so it is restored as no
    // deformations instead of giving way to initialDeformations_.
    std::string saved = fromPreferences ? NativePreference::GetString(SAVE_METADATA_KEY) : "";
    return Restore(context_, saved.empty() ? initialDeformations_
                                           : Quvelo::QuveloMetadata::DeformationItem::Parse(saved));
}

engine::Routine QuveloDeformHelper::GetSomething(
    std::function<void(const QuveloDeformationSnapshot*)> onNext) const {
    return Measure(context_, std::move(onNext));
}

engine::RoutineOf<std::optional<float>> QuveloDeformHelper::GetHeight() const {
    // A lambda's captures live in the lambda, which is gone when GetHeight returns, while the
    // coroutine may go on. The context is therefore a parameter, which is kept in the coroutine
    // itself.
    auto measure = [](Context context) -> engine::RoutineOf<std::optional<float>> {
        std::optional<float> height;
        co_await Measure(context, [&height](const QuveloDeformationSnapshot* snapshot) {
            if (snapshot) height = snapshot->GetHeight();
        });
        co_return height;
    };
    return measure(context_);
}

engine::RoutineOf<std::optional<engine::HumanPose>> GetHumanPose(std::string poseName) {
    auto content = co_await QuveloContentsExtention::FindContentAsync(std::move(poseName));
    if (!content || content->thumbnail.empty()) co_return std::nullopt;
    // The pose lies at the content's thumbnail, not at its path as deformations do.
    auto text = co_await LoadText(content->thumbnail);
    if (!text) co_return std::nullopt;
    auto json = engine::Json::Parse(*text);
    co_await engine::EndOfFrame{};
    if (!json || !json->IsObject()) co_return std::nullopt;
    co_return engine::FromJson<engine::HumanPose>(*json);
}

}  // namespace VezeZurozu::Net
