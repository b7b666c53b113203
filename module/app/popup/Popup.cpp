/*
 * Keeps the list of open popups and decides which one is active, driven by the four events of each
 * popup's own animation. ConnectLife ties those events to OnOpening, OnClosing and the like; these
 * update the shared lists and have UpdateActive choose the top one anew. Close merely starts the
 * hide animation, and the rest follows when its events are raised. Leave and the back key go
 * through MayClose first if work is unsaved, while Close and CloseAll ask nothing.
 */
#include "module/app/popup/Popup.h"

#include <algorithm>
#include <vector>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/device/Input.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Mask.h"
#include "module/QUVELO.Common/text/HttpUtility.h"
#include "module/QUVELO.GUI/screen/Loading.h"

ENGINE_RECORD(Popup, OnStarted, NativeProxyBackKeyDownDisable)
ENGINE_CALLS(Popup, Close, Leave)

using engine::Log;
using engine::Ref;

namespace {

struct State {
    // In order of opening, the top one last. A popup that is hiding normally stays in here until
    // it has closed.
    std::vector<Ref<Popup>> opened;
    /// Their hide is under way.
    std::vector<Ref<Popup>> hiding;
    Ref<Popup> active;
    engine::Event<> lastClosed;
};
engine::Global<State> state;

void Remove(std::vector<Ref<Popup>>& list, const Popup& popup) {
    std::erase_if(list, [&popup](const Ref<Popup>& each) { return !each || each.Get() == &popup; });
}
void Add(std::vector<Ref<Popup>>& list, Popup& popup) {
    // One that is listed already moves to the end, so opening it again puts it on top.
    Remove(list, popup);
    list.emplace_back(popup);
}

}  // namespace

// --- All of them -----------------------------------------------------------------------------------

int Popup::PopupCount() { return int(state->opened.size()); }
Popup* Popup::ActivePopup() { return state->active.Get(); }
engine::Event<>& Popup::onLastPopupClosed() { return state->lastClosed; }

void Popup::CloseAll(std::function<void()> callback) {
    Log::Info("Popup.CloseAll() - Start");
    std::vector<Ref<Popup>> all = state->opened;
    for (const Ref<Popup>& popup : state->hiding) {
        if (std::ranges::find(all, popup) == all.end()) all.push_back(popup);
    }
    std::erase_if(all, [](const Ref<Popup>& popup) { return !popup; });
    if (all.empty()) {
        if (callback) callback();
        return;
    }
    Loading::HideAllLoading();
    // Emptied before anything closes, so that UpdateActive finds no top and no popup below becomes
    // active in between.
    state->opened.clear();
    // The count is shared because the listeners may run after this function has returned: with
    // three popups, the third to close calls back.
    auto left = std::make_shared<size_t>(all.size());
    for (const Ref<Popup>& popup : all) {
        engine::Event<>* closed = callback ? popup->OnPopupClosed() : nullptr;
        if (closed) {
            closed->Add(engine::Always(), [left, callback] {
                if (*left > 0 && --*left == 0) callback();
            });
        }
    }
    std::vector<Ref<Popup>> covered;
    for (const Ref<Popup>& popup : all) {
        if (!popup) continue;
        // A hidden one is destroyed below instead of closed, and OnDestroy then raises its closed
        // event.
        if (popup->IsActive() || popup->Active()) {
            popup->Close();
        } else {
            covered.push_back(popup);
        }
    }
    for (const Ref<Popup>& popup : covered) {
        if (!popup) continue;
        // What covered it shows it again as it closes.
        popup->Object().SetActive(false);
        Destroy(popup->Object());
    }
    Log::Info("Popup.CloseAll() - End");
}

engine::RoutineOf<bool> Popup::MayCloseAll() {
    // Works on a reversed copy, as popups may open or close while a question waits.
    for (const Ref<Popup>& popup : std::vector(state->opened.rbegin(), state->opened.rend())) {
        if (popup && !popup->IsClosing() && !co_await MayClose(popup)) co_return false;
    }
    co_return true;
}

engine::RoutineOf<bool> Popup::MayClose(Ref<Popup> self) {
    auto isUnsaved = [self] { return self && !self->IsClosing() && self->HasUnsavedWork(); };
    // No answer means asking again while the work is still unsaved. If the popup went away or was
    // saved meanwhile, the loop ends and the result is true.
    while (isUnsaved()) {
        self->isAsking_ = true;
        self->isDropped_ = false;
        const auto isSure = co_await UnsavedWork::MayDrop(self->LossText(), isUnsaved);
        if (self) {
            self->isAsking_ = false;
            self->isDropped_ = isSure.value_or(false);
        }
        if (isSure) co_return *isSure;
    }
    co_return true;
}

void Popup::UpdateActive() {
    Ref<Popup> top;
    for (const Ref<Popup>& popup : state->opened) {
        bool isHiding = std::ranges::find(state->hiding, popup) != state->hiding.end();
        // The last one that isn't hiding wins: of A, B and C with C hiding, it is B.
        if (popup && !isHiding) top = popup;
    }
    // The old one goes first: OnActive of the new one overwrites state->active, and the old one
    // would then stay active.
    if (state->active && state->active != top) state->active->SetIsActive(false);
    if (top) top->SetIsActive(true);
}

void Popup::SetIsActive(bool isActive) {
    if (std::exchange(isActive_, isActive) == isActive) return;
    if (isActive) {
        OnActive();
    } else {
        OnDeactive();
    }
}

// --- One of them -----------------------------------------------------------------------------------

QuveloUIAnimation* Popup::RootAnimation() {
    if (!rootAnimation_) rootAnimation_ = Object().Get<QuveloUIAnimation>();
    return rootAnimation_.Get();
}

engine::Event<>* Popup::OnPopupOpening() {
    return RootAnimation() ? &rootAnimation_->OnStartEvent : nullptr;
}
engine::Event<>* Popup::OnPopupOpened() {
    return RootAnimation() ? &rootAnimation_->OnCompleteEvent : nullptr;
}
engine::Event<>* Popup::OnPopupClosing() {
    return RootAnimation() ? &rootAnimation_->OnReverseStartEvent : nullptr;
}
engine::Event<>* Popup::OnPopupClosed() {
    return RootAnimation() ? &rootAnimation_->OnReverseCompleteEvent : nullptr;
}

void Popup::ConnectLife(std::function<void()> closed) {
    if (!RootAnimation()) return;
    OnPopupOpening()->Add(*this, [this] { OnOpening(); });
    OnPopupOpened()->Add(*this, [this] { OnOpened(); });
    OnPopupClosing()->Add(*this, [this] { OnClosing(); });
    OnPopupClosed()->Add(*this, [this, closed = std::move(closed)] {
        // Runs before OnClosed, so a PopupBase is completed before the listeners of
        // onLastPopupClosed hear of it.
        closed();
        OnClosed();
    });
}

void Popup::Close() {
    Log::Info("PopupBase.Close() - " + Object().name);
    if (RootAnimation()) rootAnimation_->Hide();
}

void Popup::Leave() {
    if (IsClosing() || isAsking_) return;
    if (!HasUnsavedWork()) return OnLeave();
    // The popup comes as a parameter because the routine keeps its parameters; a capture would be
    // gone with the lambda when Leave returns. It is tested again after the question, as it may
    // have closed by then.
    auto ask = [](Ref<Popup> self) -> engine::Routine {
        if (co_await MayClose(self) && self && !self->IsClosing()) self->OnLeave();
    };
    engine::Dispatcher::Start(ask(*this), *this);
}

void Popup::SetReferrerFromQueryString(const engine::Url& url) {
    HttpUtility::QueryStrings values = HttpUtility::GetQueryStrings(url);
    if (auto found = values.find("PLACE"); found != values.end()) Place = found->second;
}

void Popup::OnStart() {
    OnStarted.Raise();
    engine::Watch(
        *this, engine::Input::BackKey,
        [this](bool isDown) {
            if (isDown) OnBackKeyDown();
        },
        engine::First::Skip);
}

void Popup::OnDestroy() {
    // Raises what the animation didn't get to, so that whoever waits for the end of a destroyed
    // popup isn't left waiting.
    if (!isClosing_ && OnPopupClosing()) OnPopupClosing()->Raise();
    if (!isClosed_ && OnPopupClosed()) OnPopupClosed()->Raise();
    if (!isClosed_) {
        Log::Warning("POPUP ON FORCE DESTORY : " + Object().name + " " + Object().Path());
    }
    Remove(state->opened, *this);
    Remove(state->hiding, *this);
}

void Popup::OnOpening() {
    Object().GetOrAdd<engine::Fade>().interactable = true;
    Remove(state->hiding, *this);
    Add(state->opened, *this);
    UpdateActive();
}

void Popup::OnClosing() {
    isClosing_ = true;
    // A second tap on the same place must not choose again, nor reach what lies below.
    if (auto* fade = Object().Get<engine::Fade>()) fade->interactable = false;
    // It stays in opened as well, so PopupCount still includes it, but the one below becomes
    // active at once.
    Add(state->hiding, *this);
    UpdateActive();
}

void Popup::OnClosed() {
    isClosed_ = true;
    Remove(state->opened, *this);
    Remove(state->hiding, *this);
    if (state->opened.empty()) state->lastClosed.Raise();
    Log::Info("ON CLOSING " + Object().name);
    UpdateActive();
}

void Popup::OnActive() { state->active = *this; }
void Popup::OnDeactive() {
    if (state->active.Get() == this) state->active = nullptr;
}

void Popup::OnBackKeyDown() {
    // Taking the key comes last, so only the visible active popup uses it up.
    if (!isActive_ || !Active() || !engine::Input::TakeBackKey()) return;
    Loading::HideAllLoading();
    Leave();
}

// --- Pages -----------------------------------------------------------------------------------------

void PopupExtensions::Cover(Popup& page, engine::SceneObject& caller) {
    if (!page.RootAnimation()) return;
    // The caller disappears only once the page has opened and returns as the page starts to close,
    // so it can be seen behind both animations.
    page.OnPopupOpened()->Add(caller, [&caller] { caller.SetActive(false); });
    page.OnPopupClosing()->Add(caller, [&caller] { caller.SetActive(true); });
}

Popup* PopupExtensions::GetParentPopup(const engine::Component& component) {
    return component.Object().GetAbove<Popup>();
}
