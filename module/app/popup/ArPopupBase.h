#pragma once

#include <functional>
#include <string>

#include "engine/ui/Graphic.h"
#include "module/app/popup/Popup.h"

/// What the screens of camera, photo booth and media editor share, whatever result they give.
class ArPopup {
public:
    /// While a screen of the phone's that one of them opened is showing, none of them is on top. Phones drop its answer
    /// when they had to end it: whoever is back without one can go on soon, or as soon as he is heard to do something.
    static bool IsOnNativePopup();
    /// One opens. Its number is for its answer, as those of former ones may still come.
    static int OpenNativePopup();
    /// False when nobody waited for it any more.
    static bool CloseNativePopup(int number);
    /// Whether that one is showing.
    static bool IsOnNativePopup(int number);

    /// Fades to that opacity; calls back once, at its end.
    static void DoFade(engine::Graphic& graphic, float to, float duration,
                       std::function<void()> callback = {});
    /// Tells a place that moves sideways.
    static void GetTweeningPosition(float from, float to, float duration,
                                    std::function<void(engine::Vector2)> callback);
    /// Asks the user for a photo or video of the phone's.
    static void OpenFileChooser(int maxSize,
                                std::function<void(const std::string& path, bool)> callback,
                                const std::string& title = {}, bool image = true,
                                bool video = true);

protected:
    static bool IsTopOf(const Popup& popup);
    static bool IsLoading();
    static void AllowTouch(engine::Graphic* background, bool isAllowed);
    static void AwaitAnswer(const Popup& popup);
    static void ForgetNativePopup();
    static constexpr float dimmed = 0.3F;
};

template <typename T>
class ArPopupBase : public PopupBase<T>, public ArPopup {
public:
    /// Seconds in which the backdrop dims once the popup has opened.
    float fadeDuration = 0;
    engine::Ref<engine::Graphic> background;
    bool UseBackgroundRaycast = true;
    /// After it was closed by code, the back key or its buttons.
    engine::Event<> OnPopupClose;
    engine::Event<> OnPressedBack;

    bool IsTop() const { return IsTopOf(*this); }
    /// On top, and nothing is loading.
    bool IsTouchable() const { return IsTop() && !IsLoading(); }
    /// Whether a tap on the backdrop counts.
    ArPopupBase& Initialize(bool useBackgroundRaycast) {
        UseBackgroundRaycast = useBackgroundRaycast;
        AllowTouch(background.Get(), useBackgroundRaycast);
        return *this;
    }

    using PopupBase<T>::Close;
    void Close() override {
        PopupBase<T>::Close();
        OnPopupClose.Raise();
    }
    void OnPause(bool paused) override {
        if (!paused) AwaitAnswer(*this);
    }

protected:
    void OnOpened() override {
        ForgetNativePopup();
        if (background && fadeDuration > 0) DoFade(*background, dimmed, fadeDuration);
    }
    void OnBackKeyDown() override {
        if (!IsTouchable()) return;
        PopupBase<T>::OnBackKeyDown();
        OnPressedBack.Raise();
    }
};
