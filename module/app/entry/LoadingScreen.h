#pragma once

#include <string>

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.GUI/motion/QuveloTweens.h"

/// Covers everything while a world or a party is on its way, and shows how far it is.
class LoadingScreen : public engine::Component {
public:
    /// As wide as the gauge when it is full.
    engine::Ref<engine::UiRect> background;
    engine::Ref<engine::UiRect> gauge;
    engine::Ref<engine::Label> percentText;
    /// Shows while the content comes over the mobile network.
    engine::Ref<engine::SceneObject> lteWarningText;
    engine::Ref<QuveloTweenAlpha> alphaTween;
    /// 0 to 1.
    float progress = 0;

    void Open(float startProgress);
    /// At once, or fading out.
    void Close(bool useTween);

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override { watch_.End(); }

protected:
    virtual void OnClosed() {}

private:
    void Finish();
    void Show(float value) const;

    engine::Connection watch_;
};

namespace QuveloParty {
class GameLoadingController : public LoadingScreen {};
}  // namespace QuveloParty

namespace QuveloWorld {

/// With a picture of the user's avatar in some pose.
class WorldLoadingController : public LoadingScreen {
public:
    static constexpr int AVATAR_SIZE = 530;

    engine::Ref<engine::Picture> avatar;

    /// Ends when the picture shows. One that is kept can be shown again without being taken anew.
    engine::Routine Open(std::string poseName, bool useCache, float startProgress);
    static void ClearCaches();

protected:
    void OnClosed() override;

private:
    engine::Routine SetPose(std::string poseName, bool useCache);
};

}  // namespace QuveloWorld
