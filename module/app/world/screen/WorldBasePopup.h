#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/base/Type.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.GUI/motion/QuveloUIAnimation.h"

namespace QuveloWorld {

/// Something open that the back key leads out of. Dialogs are asked first, then what was opened last.
class IBackKeyTaker {
public:
    virtual ~IBackKeyTaker() = default;
    /// False: the next one is asked.
    virtual bool OnBackKeyDown() = 0;

    /// To be called as it opens; popups do it by themselves.
    void CountAsOpened();
    /// Higher than that of all that opened before; 0: never.
    uint32_t Opened() const { return opened_; }

private:
    uint32_t opened_ = 0;
};

/// For the few popups that do more at a turn of the screen than `UprightLook`. The last two also come when it opens,
/// before it is seen.
class IPopupOrientationChanged {
public:
    virtual ~IPopupOrientationChanged() = default;
    virtual void OnPreLandscape() {}
    virtual void OnPrePortrait() {}
    virtual void OnPostLandscape(bool /*initialCall*/) {}
    virtual void OnPostPortrait(bool /*initialCall*/) {}
};

/// A screen, dialog or notice of a room. Its template has its class's name and stands in the room's folder of popups;
/// it is made when it opens and gone when it has closed.
class WorldBasePopup : public engine::Component, public IBackKeyTaker {
public:
    /// From the bottom to the top.
    enum class LAYER : int32_t { CONTENTS, MENU, POPUP, TOPMOST, ALL };

    /// Not open yet. Null, with an error in the log, when there is no such template; also without a room's screen.
    template <typename T>
    static T* Create(LAYER layer = LAYER::POPUP, bool portrait = false) {
        return dynamic_cast<T*>(Make(engine::ShortNameOf<T>(), typeid(T), layer, portrait));
    }
    /// By its class, with or without the namespace.
    static WorldBasePopup* CreateByName(std::string_view key, LAYER layer, bool portrait = false) {
        return Make(key, typeid(WorldBasePopup), layer, portrait);
    }
    /// The topmost open one, or null.
    template <typename T>
    static T* FindActive(LAYER layer = LAYER::ALL) {
        return dynamic_cast<T*>(
            Find(layer, [](WorldBasePopup& popup) { return dynamic_cast<T*>(&popup) != nullptr; }));
    }
    static WorldBasePopup* FindActive(std::string_view key, LAYER layer = LAYER::ALL);
    template <typename T>
    static void CloseActive(LAYER layer = LAYER::ALL) {
        if (T* popup = FindActive<T>(layer)) popup->Close();
    }
    static void CloseActive(std::string_view key, LAYER layer = LAYER::ALL);

    // --- Set in the template

    /// Unless set, the one on its object or on its child "Panel". Without one it shows and hides at once.
    engine::Ref<QuveloUIAnimation> uiAnimation;
    /// Destroyed when it has closed; else it waits, hidden, for its next opening.
    bool dynamic = true;
    /// Darkens all that lies below it.
    bool dims = true;
    bool takesBackKey = true;
    /// One at a time; closes when something takes the whole screen.
    bool isPanel = false;

private:
    struct Opening {
        bool lasts = true;
        bool isCanceled = false;
        bool isTakenAway = false;
    };

public:
    /// The end of one opening, to be awaited: true when the user has agreed. Readable when the popup is gone.
    class End {
    public:
        End() = default;
        bool Waiting() const { return opening_ && opening_->lasts; }
        bool isCanceled() const { return !opening_ || opening_->isCanceled || isTakenAway(); }
        /// The user has said neither yes nor no.
        bool isTakenAway() const { return opening_ && opening_->isTakenAway; }
        bool Take() const { return !isCanceled(); }

    private:
        friend class WorldBasePopup;
        explicit End(std::shared_ptr<Opening> opening) : opening_(std::move(opening)) {}
        std::shared_ptr<Opening> opening_;
    };

    /// Closes by itself after so many seconds, which counts as agreed. On an open one: the end that it has already.
    virtual End Open(float autoClose = 0);
    /// Turns an opening round. A question counts as agreed to.
    virtual void Close();
    /// Something else needs the screen: closes it, and nobody has agreed.
    virtual void TakeAway();
    bool isClosed() const { return state_ == State::Closed; }
    bool isCanceled() const { return opening_.value && opening_.value->isCanceled; }
    /// Open, and not closing already.
    bool IsOpen() const { return state_ == State::Opening || state_ == State::Open; }

    /// What its buttons call.
    virtual void OnConfirm() { Close(); }
    virtual void OnCancel();
    /// Cancels it; agrees when its buttons leave no other answer.
    bool OnBackKeyDown() override;

    /// For maps, which open popups by name with what they want to tell them. Ends with the popup.
    virtual engine::Routine InitAndOpen(std::string json, float autoClose);

protected:
    /// It can be used from here on.
    virtual void OnOpened() {}
    virtual void OnClosed() {}

private:
    enum class State : uint8_t { Closed, Opening, Open, Closing };
    /// Whoever waits for a popup that is destroyed goes on, and nobody has agreed.
    struct OwnedOpening {
        OwnedOpening() = default;
        OwnedOpening(const OwnedOpening&) = delete;
        ~OwnedOpening() { EndWith(true); }
        void EndWith(bool isCanceled) {
            if (!value || !value->lasts) return;
            value->lasts = false;
            value->isCanceled = value->isCanceled || isCanceled;
        }
        std::shared_ptr<Opening> value;
    };

    static WorldBasePopup* Make(std::string_view key, const std::type_info& type, LAYER layer,
                                bool portrait);
    static WorldBasePopup* Find(LAYER layer, const std::function<bool(WorldBasePopup&)>& test);
    void TellPlace();
    void SetUsable(bool isUsable);
    void FinishOpening();
    void FinishClosing();

    State state_ = State::Closed;
    OwnedOpening opening_;
    bool listens_ = false;
    engine::Connection autoClose_;
};

/// A popup that gives a choice: `std::optional<T> choice = co_await popup->Ask();`
template <typename T>
class WorldPopupOf : public WorldBasePopup {
public:
    class Choice {
    public:
        bool Waiting() const { return end_.Waiting(); }
        /// Nothing when it was closed without one.
        std::optional<T> Take() const {
            return end_.isCanceled() || !value_ ? std::nullopt : *value_;
        }

    private:
        friend class WorldPopupOf;
        End end_;
        std::shared_ptr<std::optional<T>> value_;
    };

    Choice Ask(float autoClose = 0) {
        if (!IsOpen()) value_ = std::make_shared<std::optional<T>>();
        Choice choice;
        choice.end_ = Open(autoClose);
        choice.value_ = value_;
        return choice;
    }

protected:
    /// Gives it and closes.
    void Choose(T value) {
        if (!IsOpen()) return;
        if (value_) *value_ = std::move(value);
        Close();
    }

private:
    std::shared_ptr<std::optional<T>> value_;
};

}  // namespace QuveloWorld
