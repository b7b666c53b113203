#pragma once

#include <map>

#include "engine/base/Json.h"
#include "module/app/home/games/LuckySpinItem.h"
#include "module/app/popup/Popup.h"

/// What the catalogue's document says of the wheel.
struct LuckySpinWheel {
    struct Slice {
        int32_t min = 0;
        int32_t max = 0;
        /// Amounts that don't count are multiples of it.
        int32_t correction = 0;
        engine::Color color;
        std::string iconPackage;
        std::string icon;
        int32_t shown = 0;
    };
    std::string title;
    std::string package;
    std::string titlePackage;
    std::string titlePicture;
    std::vector<Slice> slices;

    static LuckySpinWheel Read(const engine::Json& document);
    /// Gives each slice an amount, one of them the bonus; answers with its place.
    size_t Share(int32_t bonus);
};

/// The day's wheel. The service has decided the bonus before it turns. True when the user has got it.
class LuckySpinPopup : public PopupBase<bool> {
public:
    engine::Ref<engine::SceneObject> wheel;
    /// Turns to the bonus while the wheel around it spins.
    engine::Ref<engine::SceneObject> innerCircle;
    engine::Ref<engine::SceneObject> itemTemplate;
    engine::Ref<engine::SceneObject> startButton;
    engine::Ref<engine::Picture> titleImage;
    engine::Ref<engine::Label> titleText;

    void OnStartButtonClicked();
    void OnStart() override;

private:
    engine::Routine Prepare();
    engine::Routine ShowPictures();
    engine::RoutineOf<engine::Shared<engine::Texture>> Load(std::string package, std::string file);
    engine::Routine Spin();
    void Fail();

    LuckySpinWheel shown_;
    size_t target_ = 0;
    std::vector<engine::Ref<LuckySpinItem>> items_;
    std::map<std::string, engine::Shared<engine::Texture>> textures_;
};
