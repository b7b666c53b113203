#pragma once

#include "module/QUVELO.Common/content/ObjectPool.h"
#include "module/QUVELO/context/QuveloContext.h"

namespace VezeZurozu::Net {

/// Avatars for places with many of them. One that nobody needs any more is dressed anew for the next. They wear no
/// rooms.
class QuveloPool : public ObjectPoolBase {
public:
    enum class Mode : int32_t {
        /// Given out when it is dressed. After five seconds it begins anew; after ten it is given out as it is,
        /// and once more when it is dressed.
        RETRY_TIMEOUT,
        /// Given out almost at once; it dresses before everybody's eyes.
        WAIT_ASYNC
    };
    struct Options {
        Mode mode = Mode::RETRY_TIMEOUT;
        engine::SceneObject* parent = nullptr;
        Option eHard = Option::CHECK_LIMIT;
        Option eSoft = Option::DESTROY;
        Quvelo::QuveloContext::TextureQuality textureQuality =
            Quvelo::QuveloContext::TextureQuality::Normal;
        bool useBodyMaskTexture = false;
    };
    /// Null when it ended meanwhile.
    using OnAvatar = std::function<void(Quvelo::QuveloContext* avatar)>;

    static QuveloPool& instance();
    void Get(const Quvelo::QuveloMetadata& metadata, OnAvatar onLoaded, const Options& options);

    void OnCreate() override;

protected:
    engine::Answer<engine::Ref<engine::SceneObject>> Make(const std::string& key) override;
    void Park(ObjectData& data) override;

private:
    using Avatar = engine::Ref<Quvelo::QuveloContext>;
    engine::Routine RetryTimeout(Avatar avatar, OnAvatar onLoaded);
    engine::Routine WaitAsync(Avatar avatar, OnAvatar onLoaded);
    engine::Routine Reset(Avatar avatar);
    /// One task for each avatar; a new one ends the old.
    void Run(const Avatar& avatar, engine::Routine task);

    std::map<Avatar, engine::RoutineHandle> tasks_;
};

}  // namespace VezeZurozu::Net
