/*
 * Shows short messages one after the other from a queue that each toast popup keeps for itself.
 * Queue gives a message to the toast that is active on the layer, or else creates one of the
 * wanted type, adds the message and opens it. Opening starts Play, which works through the queue,
 * including what is added meanwhile, and closes the popup once nothing is left.
 */
#include "module/app/world/screen/WorldToast.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/Waits.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/screen/UpperEdge.h"

ENGINE_ENUM(QuveloWorld::TOAST_PRESET, NORMAL, ERROR, COORDI)
ENGINE_COMPONENT(QuveloWorld::WorldToast, "QuveloWorld.WorldToast", tweenAnimation, message, icon,
                 icons)
ENGINE_COMPONENT(QuveloWorld::JumpGameToast, "QuveloWorld.JumpGameToast")
ENGINE_COMPONENT(QuveloWorld::JumpGameNoTimerToast, "QuveloWorld.JumpGameNoTimerToast")
ENGINE_COMPONENT(QuveloWorld::AnimalRescueToast, "QuveloWorld.AnimalRescueToast")
ENGINE_COMPONENT(QuveloWorld::WorldNotice, "QuveloWorld.WorldNotice")

namespace QuveloWorld {

namespace {
constexpr engine::Color nothing{};
constexpr engine::Color red{1, 0.263F, 0.361F, 1};
constexpr engine::Color green{0.549F, 0.788F, 0, 1};
constexpr engine::Color ink{0.259F, 0.278F, 0.31F, 1};
constexpr engine::Color white{1, 1, 1, 1};
}  // namespace

std::string_view WorldToast::UsualType() {
    // Asked first, so the jump game's toast wins if both flags are set.
    if (WorldFlags::Is(isJumpGame)) return "JumpGameNoTimerToast";
    return WorldFlags::Is(isAnimalRescue) ? "AnimalRescueToast" : "WorldToast";
}

WorldToast::Toast WorldToast::Look(TOAST_PRESET preset, std::string text) {
    bool isError = preset == TOAST_PRESET::ERROR;
    return {.message = std::move(text),
            .icon = preset == TOAST_PRESET::COORDI ? 1 : 0,
            .iconColor = isError ? red : green,
            .textColor = WorldFlags::Is(isJumpGame) ? white
                         : isError                  ? red
                                                    : ink};
}

void WorldToast::Add(Toast toast) {
    constexpr size_t mostWaiting = 3;
    // Only waiting messages are compared. The one on show has left the queue, so its text can be
    // queued once more.
    if (std::ranges::count(queue_, toast.message, &Toast::message) > 0) return;
    // Strangers may send as many as they like: the newest count.
    if (queue_.size() >= mostWaiting) queue_.pop_front();
    queue_.push_back(std::move(toast));
}

void WorldToast::Queue(std::string_view type, LAYER layer, Toast toast) {
    if (toast.message.empty()) return;
    // Any active toast on the layer takes the message, whatever its class, so the type matters
    // only when none is there.
    if (auto* showing = FindActive<WorldToast>(layer)) return showing->Add(std::move(toast));
    auto* made = dynamic_cast<WorldToast*>(CreateByName(type, layer));
    if (!made) return;
    // Has to come before Open, since Play closes the popup when it finds the queue empty.
    made->Add(std::move(toast));
    made->Open();
}

engine::Routine WorldToast::Play() {
    auto isStill = [this] { return !tweenAnimation->isPlaying(); };
    auto hasPlace = [this] { return UpperEdge::HasPlaceFor(tweenAnimation->Object()); };
    while (!queue_.empty()) {
        Toast toast = std::move(queue_.front());
        queue_.pop_front();
        tweenAnimation->Object().SetActive(false);
        co_await engine::Until(UpperEdge::IsSeen);
        // Once the upper edge is seen, a fleeting message without a place is dropped, while others
        // wait below until there is one.
        if (IsFleeting() && !hasPlace()) continue;
        co_await engine::Until(hasPlace);
        tweenAnimation->Object().SetActive(true);
        Present(toast);
        tweenAnimation->duration = toast.show;
        tweenAnimation->Show();
        co_await engine::Until(isStill);
        // The stay is counted from the end of the opening animation: with the defaults, 0.3
        // seconds to come and then 2 to stay.
        double end = engine::Time::Now() + double(toast.delay);
        // Ends early when the place is lost. If that happens after 1.5 of 2 seconds, a message
        // that isn't fleeting returns to the front of the queue and later gets its full 2 seconds
        // again.
        co_await engine::Until([&] { return engine::Time::Now() >= end || !hasPlace(); });
        // It comes again.
        if (engine::Time::Now() < end && !IsFleeting()) queue_.push_front(toast);
        tweenAnimation->Hide();
        co_await engine::Until(isStill);
    }
    Close();
}

void WorldToast::Present(const Toast& toast) {
    message->text = toast.message;
    // The default colour means no wish, so the label keeps the colour it has.
    if (toast.textColor != nothing) message->color = toast.textColor;
    if (!icon) return;
    bool hasIcon = toast.icon >= 0 && !icons.empty();
    icon->Object().SetActive(hasIcon);
    // A number past the end falls back to the first icon: COORDI asks for 1 and gets icon 0 where
    // the template has just one.
    if (hasIcon) icon->texture = icons[size_t(toast.icon) < icons.size() ? size_t(toast.icon) : 0];
    if (toast.iconColor != nothing) icon->color = toast.iconColor;
}

void WorldNotice::Show(std::string text, float show, float delay) {
    // A negative delay counts as no stay at all.
    Queue("WorldNotice", LAYER::MENU,
          {.message = std::move(text), .show = show, .delay = std::max(delay, 0.0F)});
}

}  // namespace QuveloWorld
