#pragma once

#include <deque>
#include <string>
#include <string_view>

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// `COORDI` is about outfits.
enum class TOAST_PRESET : int32_t { NORMAL, ERROR, COORDI };

/// Short messages at the top of the screen, one after the other: `WorldToast::Show(TOAST_PRESET::NORMAL, "QW_…", name)`.
class WorldToast : public WorldBasePopup {
public:
    struct Toast {
        std::string message;
        /// Seconds to come and to go, and to stay between.
        float show = 0.3F;
        float delay = 2;
        /// Which of `icons`; -1: none.
        int icon = -1;
        /// Nothing: as in the template.
        engine::Color iconColor;
        engine::Color textColor;
    };

    engine::Ref<QuveloUIAnimation> tweenAnimation;
    engine::Ref<engine::Label> message;
    engine::Ref<engine::Picture> icon;
    std::vector<engine::Shared<engine::Texture>> icons;

    /// A text of the worlds by its key, with what fills its placeholders.
    template <typename... Args>
    static void Show(TOAST_PRESET preset, std::string_view key, const Args&... parameters) {
        Queue(UsualType(), LAYER::TOPMOST,
              Look(preset, MasterData::WorldLocalization::Get(key, parameters...)));
    }
    /// A T where none is showing yet.
    template <typename T, typename... Args>
    static void Show(TOAST_PRESET preset, std::string_view key, const Args&... parameters) {
        Queue(engine::ShortNameOf<T>(), LAYER::TOPMOST,
              Look(preset, MasterData::WorldLocalization::Get(key, parameters...)));
    }
    static bool IsActive() { return FindActive<WorldToast>(LAYER::TOPMOST) != nullptr; }

    /// Behind those that wait, unless one of them says the same.
    void Add(Toast toast);

protected:
    /// Some games have toasts of their own.
    static std::string_view UsualType();
    static Toast Look(TOAST_PRESET preset, std::string text);
    static void Queue(std::string_view type, LAYER layer, Toast toast);
    void OnOpened() override { Start(Play()); }
    /// The chat log has it: without a place now it isn't shown.
    virtual bool IsFleeting() const { return false; }

private:
    engine::Routine Play();
    void Present(const Toast& toast);

    std::deque<Toast> queue_;
};

/// Toasts in the look of their games.
class JumpGameToast : public WorldToast {};
class JumpGameNoTimerToast : public WorldToast {};
class AnimalRescueToast : public WorldToast {};

/// Messages that the world itself has. Their texts are shown as they are.
class WorldNotice : public WorldToast {
public:
    static void Show(std::string text, float show = 0.3F, float delay = 2);

protected:
    bool IsFleeting() const override { return true; }
};

}  // namespace QuveloWorld
