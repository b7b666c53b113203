/*
 * Makes popups from templates and leads each through `Closed`, `Opening`, `Open` and `Closing`.
 * `Open()` and `Close()` start the animation, and its events call `FinishOpening()` and
 * `FinishClosing()`, which ignore a call that no longer fits the state. The answer lies in an
 * `Opening` shared with each `End`, so it outlives the popup. An opening counts as agreed to
 * unless it was canceled, taken away or destroyed before it ended.
 */
#include "module/app/world/screen/WorldBasePopup.h"

#include <algorithm>

#include "engine/assets/Resources.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/scene/Template.h"
#include "engine/ui/Mask.h"
#include "module/QUVELO.GUI/screen/UprightLook.h"
#include "module/app/world/screen/PopupWidgets.h"
#include "module/app/world/screen/WorldPopupUIController.h"

ENGINE_ENUM(QuveloWorld::WorldBasePopup::LAYER, CONTENTS, MENU, POPUP, TOPMOST, ALL)
ENGINE_RECORD(QuveloWorld::WorldBasePopup, uiAnimation, dynamic, dims, takesBackKey, isPanel)
ENGINE_CALLS(QuveloWorld::WorldBasePopup, OnConfirm, OnCancel, Close)

namespace QuveloWorld {

using engine::Shared;
using engine::Template;

namespace {

engine::Global<uint32_t> openings;

/// Maps name popups with their namespace.
std::string_view ShortName(std::string_view key) { return key.substr(key.rfind('.') + 1); }

}  // namespace

// Counted up first, so the first one gets 1 and 0 stays free for "never".
void IBackKeyTaker::CountAsOpened() { opened_ = ++*openings; }

// --- Finding them ----------------------------------------------------------------------------------

WorldBasePopup* WorldBasePopup::Make(std::string_view key, const std::type_info& type, LAYER layer,
                                     bool portrait) {
    auto* controller = WorldPopupUIController::Instance();
    engine::SceneObject* parent = controller ? controller->GetLayer(layer) : nullptr;
    if (!parent) return nullptr;
    // "QuveloWorld.Foo" becomes "Foo", or "FooPortrait"; a key without a dot stays whole.
    std::string name = std::string(ShortName(key)) + (portrait ? "Portrait" : "");
    Shared<Template> made;
    // The key may come from a map: it names a popup, and no other place.
    if (name.find('/') == name.npos) {
        // The controller's folder comes first, so a template there wins over one of the same name
        // in the common folder.
        for (const std::string& folder : {controller->folder, std::string("world/popup")}) {
            if (!made) made = engine::Resources::Load<Template>(folder + "/" + name);
        }
    }
    auto* original = made ? made->Root().Get<WorldBasePopup>() : nullptr;
    // Tested on the template, so that nothing has to be removed again when the class is wrong.
    if (!original || !engine::IsA(typeid(*original), type)) {
        engine::Log::Error("No registered popup: " + std::string(key));
        return nullptr;
    }
    // Hidden, so that it can be filled before anything of it begins.
    auto& object = engine::Instantiate(*made, parent, engine::Keep::Local,
                                       [](engine::SceneObject& copy) { copy.SetActive(false); });
    return object.Get<WorldBasePopup>();
}

WorldBasePopup* WorldBasePopup::Find(LAYER layer,
                                     const std::function<bool(WorldBasePopup&)>& test) {
    auto* controller = WorldPopupUIController::Instance();
    return controller ? controller->Find(layer, test) : nullptr;
}

WorldBasePopup* WorldBasePopup::FindActive(std::string_view key, LAYER layer) {
    return Find(layer, [name = ShortName(key)](WorldBasePopup& popup) {
        const engine::Type* type = engine::Type::Find(typeid(popup));
        // The class counts, not the template: a `Foo` made from "FooPortrait" is found as "Foo".
        return type && type->ShortName() == name;
    });
}

void WorldBasePopup::CloseActive(std::string_view key, LAYER layer) {
    if (WorldBasePopup* popup = FindActive(key, layer)) popup->Close();
}

// --- Opening ---------------------------------------------------------------------------------------

WorldBasePopup::End WorldBasePopup::Open(float autoClose) {
    if (IsOpen()) return End(opening_.value);
    // Opened again while it still closes, it never reaches the end of `FinishClosing()` for the
    // earlier opening. Whoever awaits that one is released here.
    opening_.EndWith(false);
    opening_.value = std::make_shared<Opening>();
    // Before the state changes: `Close()` does nothing on a popup that is not open, so this one
    // cannot close itself.
    if (isPanel) WorldPopupUIController::ClosePanels();
    state_ = State::Opening;
    CountAsOpened();
    Object().SetActive(true);
    if (engine::SceneObject* layer = Object().Parent()) Object().SetPlace(layer->ChildCount() - 1);
    SetUsable(false);
    TellPlace();
    if (autoClose > 0) autoClose_ = engine::After(*this, autoClose, [this] { Close(); });

    if (!uiAnimation) uiAnimation = Object().Get<QuveloUIAnimation>();
    engine::SceneObject* panel = uiAnimation ? nullptr : Object().Child("Panel");
    if (panel) uiAnimation = panel->Get<QuveloUIAnimation>();
    if (!uiAnimation) {
        engine::After(*this, 0, [this] { FinishOpening(); });
        return End(opening_.value);
    }
    // A popup that is kept opens many times, but must be connected once, or each end would be told
    // repeatedly.
    if (!std::exchange(listens_, true)) {
        uiAnimation->OnCompleteEvent.Add(*this, [this] { FinishOpening(); });
        uiAnimation->OnReverseCompleteEvent.Add(*this, [this] { FinishClosing(); });
    }
    uiAnimation->Show();
    return End(opening_.value);
}

void WorldBasePopup::TellPlace() {
    auto* listener = dynamic_cast<IPopupOrientationChanged*>(this);
    if (!listener) return;
    if (UprightLook::IsUpright(Object())) {
        listener->OnPostPortrait(true);
    } else {
        listener->OnPostLandscape(true);
    }
}

void WorldBasePopup::SetUsable(bool isUsable) {
    Object().GetOrAdd<engine::Fade>().interactable = isUsable;
}

void WorldBasePopup::FinishOpening() {
    // It may have been closed before the animation or the timer was through; then it must not
    // become usable again.
    if (state_ != State::Opening) return;
    state_ = State::Open;
    SetUsable(true);
    OnOpened();
}

// --- Closing ---------------------------------------------------------------------------------------

void WorldBasePopup::Close() {
    if (!IsOpen()) return;
    state_ = State::Closing;
    // Else the timer of this opening could close a later one.
    autoClose_.End();
    SetUsable(false);
    if (uiAnimation) {
        uiAnimation->Hide();
    } else {
        FinishClosing();
    }
}

void WorldBasePopup::TakeAway() {
    if (!IsOpen()) return;
    // Marked before closing, as without an animation `Close()` ends the opening at once.
    opening_.value->isTakenAway = true;
    Close();
}

void WorldBasePopup::FinishClosing() {
    // Opened again while it was hiding: the late event must not take it away.
    if (state_ != State::Closing) return;
    state_ = State::Closed;
    // Before `Destroy()`, as the destructor of `opening_` would count it as canceled. A
    // cancellation noted earlier stays.
    opening_.EndWith(false);
    if (dynamic) {
        Destroy(Object());
    } else {
        Object().SetActive(false);
    }
    OnClosed();
}

void WorldBasePopup::OnCancel() {
    if (!IsOpen()) return;
    // Noted first, for the same reason as in `TakeAway()`.
    opening_.value->isCanceled = true;
    Close();
}

bool WorldBasePopup::OnBackKeyDown() {
    if (!takesBackKey || !IsOpen()) return false;
    std::vector<PopupButton*> buttons = Object().GetAllBelow<PopupButton>();
    // `all_of` is true for an empty list, so a popup without buttons needs the first test to be
    // canceled rather than agreed to.
    bool onlyAgrees = !buttons.empty() && std::ranges::all_of(buttons, &PopupButton::confirms);
    if (onlyAgrees) {
        OnConfirm();
    } else {
        OnCancel();
    }
    return true;
}

engine::Routine WorldBasePopup::InitAndOpen(std::string /*json*/, float autoClose) {
    // The text is not used here, and the answer is dropped; a popup that needs either overrides
    // this.
    co_await Open(autoClose);
}

}  // namespace QuveloWorld
