/*
 * Shows and hides views, with or without an animation. Show and Hide flip `isShown_` first and
 * then start the animation, whose end events lead to OnComplete or OnReverseComplete; without an
 * animation these are called directly. Touch is allowed on completion and taken away as soon as
 * hiding starts.
 */
#include "module/app/party/screen/GameBaseView.h"

#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Mask.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.Common/base/Debug.h"

ENGINE_COMPONENT(QuveloParty::GameBaseView, "QuveloParty.GameBaseView", uiAnimation)
ENGINE_COMPONENT(QuveloParty::GameActivateView, "QuveloParty.GameActivateView")
ENGINE_COMPONENT(QuveloParty::PassingAnimation, "QuveloParty.PassingAnimation", before, after)

namespace QuveloParty {

using VezeZurozu::Net::Debug;

void GameBaseView::OnCreate() {
    if (!uiAnimation) uiAnimation = Object().Get<QuveloUIAnimation>();
    if (uiAnimation) {
        uiAnimation->OnCompleteEvent.Add(*this, [this] {
            // An end event that comes after the direction has changed is ignored, so a view on its
            // way out can't be touched again.
            if (isShown_) OnComplete();
        });
        uiAnimation->OnReverseCompleteEvent.Add(*this, [this] {
            if (!isShown_) OnReverseComplete();
        });
    }
    if (isShown_) return;
    // What shows it may have been quicker than its first frame.
    if (uiAnimation) {
        uiAnimation->Clear(true);
    } else {
        OnReverseComplete();
    }
}

void GameBaseView::Show() {
    if (std::exchange(isShown_, true)) return;
    Debug::Log(Object().name + " Show");
    Object().SetActive(true);
    OnShow();
    if (uiAnimation) return uiAnimation->Show();
    OnComplete();
}

void GameBaseView::Hide() {
    if (!std::exchange(isShown_, false)) return;
    Debug::Log(Object().name + " Hide");
    SetUsable(false);
    if (uiAnimation) return uiAnimation->Hide();
    OnReverseComplete();
}

void GameBaseView::OnComplete() {
    SetUsable(true);
    if (!uiAnimation) Object().GetOrAdd<engine::Fade>().alpha = 1;
}

void GameBaseView::OnReverseComplete() {
    SetUsable(false);
    if (!uiAnimation) Object().GetOrAdd<engine::Fade>().alpha = 0;
}

void GameBaseView::SetUsable(bool isUsable) {
    Object().GetOrAdd<engine::Fade>().interactable = isUsable;
}

void PassingAnimation::OnBegin(bool isReverse) {
    away_ = isReverse ? after : before;
    QuveloDissolveAnimation::OnBegin(isReverse);
}

void PassingAnimation::OnUpdate(float value) {
    QuveloDissolveAnimation::OnUpdate(value);
    engine::UiRect& rect = engine::UiRect::Of(Object());
    if (!place_) place_ = rect.Position();
    // At value 0.25 the object is three quarters of `away_` from its place, and at 1 it is there.
    // The place is read once, before the first move; read later, it would contain an earlier
    // shift.
    rect.SetPosition(*place_ + away_ * (1 - value));
}

void GameActivateView::OnReverseComplete() {
    GameBaseView::OnReverseComplete();
    Object().SetActive(false);
}

}  // namespace QuveloParty
