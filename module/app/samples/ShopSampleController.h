#pragma once

#include "engine/ui/Picture.h"
#include "module/app/samples/SamplePage.h"

/// Moves and shapes the user's avatar as the shop does, and takes its pictures.
class ShopSampleController : public SamplePage {
public:
    engine::Ref<engine::Picture> profileImage;
    engine::Ref<engine::Picture> backgroundImage;
    /// In a photo booth.
    engine::Ref<engine::Picture> characterImage;
    /// How much of the room is there.
    engine::Ref<engine::Slider> slider;

    void OnStart() override;
    void OnDestroy() override;

protected:
    void AddButtons() override;

private:
    void ApplyDeform(std::string contentId);
    engine::Routine CaptureImages();

    bool capturing_ = false;
};
