#pragma once

#include <string>
#include <vector>

#include "engine/video/VideoPlayer.h"
#include "module/QUVELO.GUI/shapes/RoundedRectangle.h"
#include "module/QUVELO.GUI/widgets/SwipeablePage.h"
#include "module/app/regional-vlog/maker/VLogController.h"

namespace engine {
class Label;
class Picture;
}  // namespace engine

namespace QuveloHesparo {

/// A template as a film that plays: who made it, how long it is, how many clips it has.
class PreviewVideoTemplete : public SwipeablePageView<VLogController::Template> {
public:
    engine::Ref<engine::VideoPlayer> videoPlayer;
    engine::Ref<engine::Picture> videoImage;
    engine::Ref<engine::SceneObject> pauseIcon;
    engine::Ref<engine::Label> uploaderNameTex;
    engine::Ref<engine::Label> templeteNameTex;
    engine::Ref<engine::Label> templeteInfoTex;
    /// Its whole object is there only for others whom the user doesn't follow yet.
    engine::Ref<engine::Label> followText;
    /// Not for guides, which are watched only.
    engine::Ref<engine::SceneObject> makeBut;

    void RefreshView() override;
    void OnActive() override;
    void OnDeactive() override;
    void OnCreate() override;

    // --- Its buttons

    /// Goes on, or stands still.
    void OnVideo();
    void AddFollow();
    void Make();

private:
    /// Whoever follows whom is asked once for each user.
    void AskCreator();
    void ShowCreator(const std::string& name, bool isFollowing);
    void LoadVideoClip();
    engine::Routine WaitForVideo();
    void VideoPrepared(const std::string& error);
    void FitFilm();
    void ShowInfo();
    void SetPlaying(bool isPlaying);
    std::string UserId() const;

    engine::Latest<QuveloUserInfo> creator_;
    engine::RoutineHandle waiting_;
    bool hasFailed_ = false;
};

/// A page for each template of a tag.
class VlogPreviewPager : public SwipeablePage<VLogController::Template> {
public:
    void InitData(std::vector<VLogController::Template> templates, int current);

protected:
    bool IsValidIndex(int index) override {
        return index >= 0 && size_t(index) < templates_.size();
    }
    VLogController::Template GetData(int index) override {
        return IsValidIndex(index) ? templates_[size_t(index)] : nullptr;
    }
    /// By its speed: nobody wants to cross half the screen.
    bool IsFlick(float way, double seconds) const override {
        return way > 60 && way > 800 * seconds;
    }

private:
    std::vector<VLogController::Template> templates_;
};

/// Templates over the whole screen, one after the other.
class VlogPreviewController : public PopupBase<bool> {
public:
    engine::Ref<VlogPreviewPager> pager;

    void Show(std::vector<VLogController::Template> templates, int current);

protected:
    void OnClosing() override;
};

}  // namespace QuveloHesparo
