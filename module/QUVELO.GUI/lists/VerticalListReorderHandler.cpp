/*
 * Tells a long press on a row's handle from a scroll, and lets the held row be moved within its
 * list. Drags scroll the list until OnFrame finds that the finger has held still and Lift puts a
 * copy of the row on the canvas. From then on OnDrag moves the copy, while Reorder moves the real
 * row, which stays in the list, flattened. A filled `clone_` marks this state, and Drop ends it.
 */
#include "module/QUVELO.GUI/lists/VerticalListReorderHandler.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/device/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Mask.h"

ENGINE_COMPONENT(VerticalListReorderHandler, "VerticalListReorderHandler", scrollView, dragOffset,
                 dragAlpha, shadow, OnReordered)

using engine::Vector2;
using engine::Vector3;

void VerticalListReorderHandler::OnPress(const engine::PointerEvent& event) {
    press_ = event;
    pointer_ = event.position.at;
    isPressed_ = isWaiting_ = true;
    since_ = engine::Time::Real();
    if (scrollView) scrollView->OnPress(event);
}

void VerticalListReorderHandler::OnFrame() {
    for (const engine::Touch& touch : engine::Input::Touches()) {
        if (touch.finger == press_.finger) pointer_ = touch.position;
    }
    if (clone_) {
        ScrollNearEdges();
    } else if (isPressed_ && isWaiting_ && engine::Time::Real() - since_ >= 0.3) {
        // Cleared before the test, so a finger that has strayed can't lift the row until it
        // presses anew.
        isWaiting_ = false;
        Vector2 moved = pointer_ - press_.position.at;
        // Compares the square of the distance: a move of (6, 2) gives 40 and still lifts, (6, 3)
        // gives 45 and doesn't.
        if (glm::dot(moved, moved) <= 40) Lift();
    }
}

/// Another finger's: only the last of two could put back how the list moves.
bool VerticalListReorderHandler::IsAnotherLifted() const {
    engine::SceneObject* list = Item().Parent();
    if (!list) return false;
    return std::ranges::any_of(list->Children(), [](const auto& row) {
        auto* handle = row->template GetBelow<VerticalListReorderHandler>();
        return handle && handle->clone_;
    });
}

void VerticalListReorderHandler::Lift() {
    engine::Log::Info("IS LONG PRESS!!");
    engine::Canvas* canvas = engine::Canvas::Above(Object());
    // The parent is tested before IsAnotherLifted is called, because Item() dereferences it.
    if (!canvas || !Object().Parent() || IsAnotherLifted()) return;
    if (scrollView) {
        // Ends the list's own drag, so that it doesn't follow the finger together with the copy.
        // Drop puts the kept movement back.
        scrollView->OnDragEnd(press_);
        movement_ = scrollView->movement;
        scrollView->movement = engine::ScrollView::Movement::Clamped;
    }
    // Keeps the row's x and its height above the finger: a row at 500 held at 480 gives 20, so
    // with the finger at 430 the copy stands at 450.
    offset_ = Item().Position() - Vector3(0, pointer_.y, 0);
    Vector2 size = engine::UiRect::Of(Item()).Size();
    engine::SceneObject& copy = engine::Instantiate(Item(), &canvas->Object());
    Vector2 pivot = engine::UiRect::Of(copy).Form().pivot;
    engine::UiRect::Of(copy).SetForm({{0, 1}, {0, 1}, pivot, {0, 0}, size});
    clone_ = copy;
    if (dragAlpha < 1) copy.GetOrAdd<engine::Fade>().alpha = dragAlpha;
    if (auto* handle = copy.GetBelow<VerticalListReorderHandler>()) {
        if (handle->shadow) handle->shadow->SetActive(true);
        // The copy brings a handle of its own, which must not answer the finger too.
        handle->SetEnabled(false);
    }
    // Flattened but still active: Reorder skips inactive children and has to meet this row to see
    // that it is in the right place already.
    Item().SetLocalScale({1, 0, 1});
    MoveClone();
    engine::LayoutGroup::RebuildNow(copy);
}

void VerticalListReorderHandler::MoveClone() {
    clone_->SetPosition(offset_ + Vector3(dragOffset, pointer_.y, 0));
}

void VerticalListReorderHandler::OnDragBegin(const engine::PointerEvent& event) {
    if (!clone_ && scrollView) scrollView->OnDragBegin(event);
}

void VerticalListReorderHandler::OnDragEnd(const engine::PointerEvent& event) {
    if (scrollView) scrollView->OnDragEnd(event);
    // Raised after a plain scroll as well, so it doesn't prove that the order has changed.
    OnReordered.Raise();
}

void VerticalListReorderHandler::OnDrag(const engine::PointerEvent& event) {
    pointer_ = event.position.at;
    if (clone_) {
        MoveClone();
        Reorder();
    } else if (scrollView) {
        scrollView->OnDrag(event);
    }
}

// Looks for the first active child that lies below the finger and gives the row its place. With
// rows at 300, 200 and 100, the last one lifted and the finger at 250, the row takes place 1; at
// 150 it finds itself and stays. Below all rows nothing changes. It returns right after the move,
// since the children it walks over have then shifted.
void VerticalListReorderHandler::Reorder() {
    engine::SceneObject* list = Item().Parent();
    if (!list) return;
    for (const auto& child : list->Children()) {
        if (!child->Active() || child->Position().y >= pointer_.y) continue;
        size_t place = child->Place();
        if (place == Item().Place()) return;
        Item().SetPlace(place);
        OnReordered.Raise();
        return;
    }
}

void VerticalListReorderHandler::ScrollNearEdges() {
    if (!scrollView) return;
    engine::Rect window = engine::UiRect::Of(scrollView->Object()).Local();
    if (window.height <= 0) return;
    Vector3 finger = scrollView->Object().PointToLocal({pointer_, 0});
    // Runs from -0.5 to 0.5 within the window, so the outer fifth at either end scrolls. In a
    // window 1000 high, a finger 900 above its lower edge gives 0.4 and a velocity of -200.
    float fromMiddle = (finger.y - window.y) / window.height - 0.5F;
    if (std::abs(fromMiddle) <= 0.3F) return;
    scrollView->velocity = {0, std::copysign(0.2F * window.height, -fromMiddle)};
}

void VerticalListReorderHandler::OnRelease(const engine::PointerEvent&) {
    isPressed_ = false;
    Drop();
}

// Called on release and on disabling, so it must bear being called with nothing lifted. The
// velocity is cleared lest the scrolling near an edge glides on.
void VerticalListReorderHandler::Drop() {
    if (!clone_) return;
    engine::Destroy(*clone_);
    clone_ = {};
    Item().SetLocalScale({1, 1, 1});
    if (!scrollView) return;
    scrollView->movement = movement_;
    scrollView->velocity = {};
}
