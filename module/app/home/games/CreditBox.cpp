/*
 * Displays the user's two balances, at once or counting towards a new value. Boxes that aren't
 * manual watch Shown, which gives the real balances unless a CreditsHold covers them; manual ones
 * change when they are told to. last_ is the value a box has or is heading for, and animation_
 * tells a running tween whether it is still the current one.
 */
#include "module/app/home/games/CreditBox.h"

#include <map>

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.GUI/motion/QuveloTween.h"
#include "module/app/bridge/NativeProxyService.h"
#include "module/app/popup/Popup.h"

ENGINE_COMPONENT(CreditBox, "CreditBox", coinText, vokkText, badge, isManual)
ENGINE_CALLS(CreditBox, OpenInAppPurchasePage)

namespace {

// Ids only grow, so the last entry is the newest hold. With holds 1 and 2, the boxes show that of
// 2; if 2 ends they show that of 1, and if 1 ends first nothing changes.
struct Holds {
    std::map<int, Credits> shown;
    int last = 0;
};
engine::Global<Holds> holds;

Credits Shown() { return holds->shown.empty() ? Credits::Now() : holds->shown.rbegin()->second; }

int32_t Between(int32_t from, int32_t to, float progress) {
    // The end value is returned exactly. On the way the fraction is cut off: from 100 to 201 at
    // 0.5 gives 150. The difference is taken as a double so that it can't overflow.
    return progress >= 1 ? to : int32_t(from + (double(to) - from) * progress);
}

}  // namespace

Credits Credits::Now() {
    const QuveloUserInfo& user = QuveloUserInfo::Instance();
    return {user.coin, user.vokk};
}

CreditsHold::CreditsHold(Credits shown) : id_(++holds->last) { holds->shown[id_] = shown; }
CreditsHold::~CreditsHold() { holds->shown.erase(id_); }

void CreditBox::OnStart() {
    if (isManual) {
        // A value set before the start is kept.
        if (!last_) UpdateCredit(false);
        return;
    }
    engine::Watch(*this, Shown, [this](const Credits& now) {
        // An empty last_ differs from any balance, so the first one is drawn. During an animation
        // last_ already holds the target, so the watch doesn't cut it short.
        if (now != last_) UpdateCredit(false);
    });
    if (badge) {
        engine::Watch(
            *this,
            [] {
                const QuveloUserInfo& user = QuveloUserInfo::Instance();
                return user.hasRandomBoxes || user.is1stDayPackAvailable;
            },
            [this](bool waits) { badge->SetActive(waits); });
    }
    WatchFreshUser();
}

void CreditBox::WatchFreshUser() {
    const QuveloUserInfo& now = QuveloUserInfo::Instance();
    auto end = now.NewAccountReamingTime();
    // No timer is needed for a user who isn't fresh, or whose time is unknown or over.
    if (!now.isFreshUser || !end || *end <= engine::Date::UtcNow()) return;
    freshUser_ = engine::Every(*this, 1, [this, end = *end](float) {
        if (end > engine::Date::UtcNow()) return;
        QuveloUserInfo& user = QuveloUserInfo::Instance();
        // Clearing this lets the badge go out, unless random boxes are waiting.
        user.is1stDayPackAvailable = false;
        user.isFreshUser = false;
        freshUser_.End();
    });
}

void CreditBox::SetMenual(Credits from) {
    // A new number stops a tween that is still running, which would otherwise draw over this
    // value.
    ++animation_;
    last_ = from;
    Show(from);
}

void CreditBox::UpdateCredit(bool withAnimation, float duration) {
    Credits now = Shown();
    if (withAnimation) {
        // A box that has shown nothing yet starts from the current balances, so its numbers don't
        // move.
        PlayCreditUpdateAnimation(last_.value_or(now), now, duration);
    } else {
        SetMenual(now);
    }
}

void CreditBox::PlayCreditUpdateAnimation(Credits from, Credits to, float duration, float delay) {
    // This raises animation_, so it must come before the tween below captures the number.
    SetMenual(from);
    last_ = to;
    QuveloTween::Tween(
        [box = engine::Ref(*this), animation = animation_, from, to](float progress) {
            // Ends the drawing of a tween whose box is gone or that a later change has replaced.
            if (!box || animation != box->animation_) return;
            box->Show(
                {Between(from.coin, to.coin, progress), Between(from.vokk, to.vokk, progress)});
        },
        duration, delay, EaseType::easeInOutQuad);
}

void CreditBox::Show(Credits credits) {
    if (coinText) coinText->text = engine::Format("{0:###,###,##0}", credits.coin);
    if (vokkText) vokkText->text = engine::Format("{0:###,###,##0}", credits.vokk);
}

void CreditBox::OpenInAppPurchasePage() {
    std::string place = "home";
    if (Popup* popup = PopupExtensions::GetParentPopup(*this)) {
        const engine::Type* type = engine::Type::Find(typeid(*popup));
        // "home" stays if the popup's type isn't registered.
        if (type) place = type->ShortName();
    }
    NativeProxyService::OnOpenWithUrl("quvelo://home/credit?place=" + place, true);
}
