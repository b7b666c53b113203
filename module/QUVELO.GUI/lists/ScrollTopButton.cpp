/*
 * Shows a button while the reader scrolls back up, and runs the list, with a list around it if
 * there is one, to the top. Each followed list reports its movement to one handler, which decides
 * from the shift of its content and from the lists' positions whether the button is active. The
 * direction is kept per list, the distance is shared by both.
 */
#include "module/QUVELO.GUI/lists/ScrollTopButton.h"

#include <cmath>

#include "engine/base/Record.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.GUI/lists/ScrollViews.h"
#include "module/QUVELO.GUI/motion/QuveloTween.h"

ENGINE_COMPONENT(ScrollTopButton, "ScrollTopButton", scrollView, OnScrollTopCompleteEvent)
ENGINE_CALLS(ScrollTopButton, ScrollToTop)

void ScrollTopButton::OnStart() {
    if (!scrollView) scrollView = Object().GetAbove<engine::ScrollView>();
    if (!scrollView) return;
    Object().SetActive(false);
    list_.view = scrollView;
    if (auto* nested = dynamic_cast<PriorityScrollView*>(scrollView.Get())) {
        parent_.view = nested->ParentScrollView();
    }
    if (parent_.view) Follow(parent_);
    Follow(list_);
}

void ScrollTopButton::Follow(Followed& list) {
    // Starting values, so that the first shift is measured from here and not from 0.
    if (list.view->content) list.place = list.view->content->Position().y;
    list.position = list.view->Position().y;
    list.view->moved.Add(*this, [this, &list](engine::Vector2) { OnScrolled(list); });
}

bool ScrollTopButton::Fits() const {
    return engine::UiRect::Find(scrollView->Object())->Height() >= scrollView->content->Height();
}

void ScrollTopButton::OnScrolled(Followed& list) {
    if (!scrollView || !scrollView->content || !list.view || !list.view->content) return;
    bool isNested = parent_.view && &list == &list_;
    // Returns before place is updated, so the next movement that counts includes this one.
    if (isNested && std::abs(parent_.view->velocity.y) > 0.1F) return;
    float place = list.view->content->Position().y;
    float moved = place - std::exchange(list.place, place);
    list.position = list.view->Position().y;
    if (Fits()) {
        if (&list == &parent_) list.position = 1;
        Object().SetActive(false);
        return;
    }
    // A positive shift goes further down the list and starts the count over. Shifts between -1 and
    // 1 add to the distance but leave the direction alone.
    accumulated_ += moved;
    if (moved > 1) {
        list.isMovingUp = false;
        accumulated_ = 0;
    } else if (moved < -1) {
        list.isMovingUp = true;
    }
    // With two lists, only both at the top or both at the end count as an end: 1 and 0 average
    // 0.5.
    float position = parent_.view ? (list_.position + parent_.position) / 2 : list_.position;
    bool isAtAnEnd = double(position) < 0.0001 || double(position) > 0.9999;
    Object().SetActive(list.isMovingUp && accumulated_ < -10 && !isAtAnEnd);
}

void ScrollTopButton::ScrollToTop() {
    if (!scrollView) return;
    RunToTop(list_, 0, !parent_.view);
    // Starts 0.125 s after the inner list and so arrives last, at 0.375 s, which is why this run
    // raises the event.
    if (parent_.view) RunToTop(parent_, 0.125F, true);
}

void ScrollTopButton::RunToTop(const Followed& list, float delay, bool isLast) {
    engine::Ref<ScrollTopButton> self(*this);
    auto step = [self, view = list.view, from = list.view->Position(),
                 isLast](float progress) mutable {
        if (!self || !view) return;
        view->SetPosition({from.x, from.y + (1 - from.y) * progress});
        // Clears isLast, so a further step at 1 can't raise the event again.
        if (progress >= 1 && std::exchange(isLast, false)) self->OnScrollTopCompleteEvent.Raise();
    };
    QuveloTween::Tween(step, 0.25F, delay, EaseType::easeInOutQuad);
}
