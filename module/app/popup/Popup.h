#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/net/Url.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/content/TemplateFactory.h"
#include "module/QUVELO.GUI/lists/CollectionViewCell.h"
#include "module/QUVELO.GUI/motion/QuveloUIAnimation.h"
#include "module/app/popup/UnsavedWork.h"

/// A screen or dialog. It shows and hides with the animation on its own object, whose four events are those of
/// its life. The last one that was opened and isn't closing is the active one and takes the back key. A closing one
/// stops touches, but reacts to none.
class Popup : public engine::Component {
public:
    static int PopupCount();
    static Popup* ActivePopup();
    /// When the last open one has closed.
    static engine::Event<>& onLastPopupClosed();
    /// Closes all; calls back once, when every one has closed, also those that were closing before.
    static void CloseAll(std::function<void()> callback = {});
    /// Asks for each open one with unsaved work, the top one first. True: all may close.
    static engine::RoutineOf<bool> MayCloseAll();

    /// In its first frame.
    engine::Event<> OnStarted;
    /// Null without an animation: such a popup can't be opened.
    QuveloUIAnimation* RootAnimation();
    engine::Event<>* OnPopupOpening();
    engine::Event<>* OnPopupOpened();
    engine::Event<>* OnPopupClosing();
    engine::Event<>* OnPopupClosed();

    bool IsActive() const { return isActive_; }
    bool IsClosing() const { return isClosing_; }
    /// From where the user came, for the statistics.
    std::string Place;
    /// Screens that the shell opened report the back key to it.
    bool NativeProxyBackKeyDownDisable = true;

    virtual void TryOpen() {}
    /// The program's way; asks nothing.
    virtual void Close();
    /// People's way out, by X and back key: asks first while something isn't saved.
    void Leave();
    /// Closing now would lose work: what would be sent differs from what was sent or opened last.
    virtual bool HasUnsavedWork() const { return false; }
    /// What the question says of it, by its key.
    virtual std::string LossText() const { return UnsavedWork::changesLost; }
    /// Asks if it has; true: it may close.
    static engine::RoutineOf<bool> MayClose(engine::Ref<Popup> self);
    virtual void SetReferrerFromQueryString(const engine::Url& url);

    void OnStart() override;
    void OnDestroy() override;

protected:
    virtual void OnOpening();
    virtual void OnOpened() {}
    virtual void OnClosing();
    virtual void OnClosed();
    virtual void OnActive();
    virtual void OnDeactive();
    /// Leaves the active one, and ends all loading overlays.
    virtual void OnBackKeyDown();
    /// Nothing is in the way of leaving.
    virtual void OnLeave() { Close(); }
    void ConnectLife(std::function<void()> closed);
    /// The user was asked, and would rather lose what isn't saved.
    bool IsDropped() const { return isDropped_; }

private:
    void SetIsActive(bool isActive);
    static void UpdateActive();

    engine::Ref<QuveloUIAnimation> rootAnimation_;
    bool isActive_ = false;
    bool isClosing_ = false;
    bool isClosed_ = false;
    bool isAsking_ = false;
    bool isDropped_ = false;
};

/// A popup that gives a result: `co_await popup.Open()`, then read it.
template <typename T>
class PopupBase : public Popup {
public:
    struct WaitPopupResult {
        engine::Ref<PopupBase> popup;
        bool Waiting() const { return popup && !popup->isCompleted; }
    };

    /// The default value unless it was closed with one.
    T Result{};
    bool isCompleted = false;

    virtual WaitPopupResult Open() {
        if (!std::exchange(isInitialized_, true)) ConnectLife([this] { isCompleted = true; });
        if (RootAnimation()) RootAnimation()->Show();
        return Wait();
    }
    WaitPopupResult Wait() { return {*this}; }
    void TryOpen() override { Open(); }
    using Popup::Close;
    virtual void Close(T value) {
        Result = std::move(value);
        Close();
    }

private:
    bool isInitialized_ = false;
};

class PopupExtensions {
public:
    /// Makes and opens a screen. While it covers the caller, that one is hidden.
    template <typename T>
    static T* OpenPopuphPage(engine::SceneObject* self = nullptr, bool setActive = true,
                             std::string_view hint = {}) {
        T* page = TemplateFactory::Instantiate<T>(hint);
        if (!page) return nullptr;
        if (setActive && self && self->Active()) Cover(*page, *self);
        page->TryOpen();
        return page;
    }
    template <typename T>
    static T* OpenPopuphPage(const engine::Component& self, bool setActive = true,
                             std::string_view hint = {}) {
        return OpenPopuphPage<T>(&self.Object(), setActive, hint);
    }
    /// From a list's cell the page covers the popup that the list is in; the cell stays as it is.
    template <typename T>
    static T* OpenPopuphPage(const Quvelo::UI::CollectionViewCell& self, bool setActive = true,
                             std::string_view hint = {}) {
        Popup* parent = setActive ? GetParentPopup(self) : nullptr;
        return OpenPopuphPage<T>(parent ? &parent->Object() : &self.Object(), parent != nullptr,
                                 hint);
    }
    static Popup* GetParentPopup(const engine::Component& component);

private:
    static void Cover(Popup& page, engine::SceneObject& caller);
};
