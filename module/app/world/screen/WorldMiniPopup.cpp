/*
 * Builds a question from its Content, runs its countdown and notes how it ended. Create fills the
 * labels and keeps the content, OnOpened sets the deadline, and OnFrame drains the gauge and
 * cancels when the time is up. Confirm and cancel first ask the content's own callbacks, if there
 * are any.
 */
#include "module/app/world/screen/WorldMiniPopup.h"

#include "engine/base/Record.h"
#include "module/app/room-common/Extensions.h"

ENGINE_COMPONENT(QuveloWorld::WorldMiniPopup, "QuveloWorld.WorldMiniPopup", face, badge, message,
                 confirm, cancel, gauge)

namespace QuveloWorld {

WorldMiniPopup* WorldMiniPopup::Create(Content content, LAYER layer) {
    auto* popup = WorldBasePopup::Create<WorldMiniPopup>(layer);
    if (!popup) return nullptr;
    popup->message->text = content.text;
    for (auto [label, text] : {std::pair(popup->confirm.Get(), &content.confirm),
                               std::pair(popup->cancel.Get(), &content.cancel)}) {
        label->text = *text;
        label->Object().Parent()->SetActive(!text->empty());
    }
    popup->gauge->Object().SetActive(content.timeout > 0);
    // Moved only now, because the lines above still read from it.
    popup->content_ = std::move(content);
    return popup;
}

void WorldMiniPopup::ShowFace(const std::string& thumbnail) {
    VezeZurozu::Net::Extensions::ShowPictureOf(*face, thumbnail);
}

void WorldMiniPopup::OnOpened() {
    if (content_.timeout > 0) endsAt_ = engine::Time::Real() + double(content_.timeout);
}

void WorldMiniPopup::OnFrame() {
    if (endsAt_ == 0 || !IsOpen()) return;
    auto left = float(endsAt_ - engine::Time::Real());
    gauge->filled = engine::Clamp01(left / content_.timeout);
    if (left > 0) return;
    // Cleared before cancelling, so that the time runs out just once, even if onOverrideCancel
    // keeps the popup open.
    endsAt_ = 0;
    isTimeouted_ = true;
    OnCancel();
}

void WorldMiniPopup::OnConfirm() {
    if (content_.onOverrideConfirm && !content_.onOverrideConfirm()) return;
    // Noted before the base class acts; it stays false if the callback has already closed the
    // popup.
    isConfirmed_ = IsOpen();
    WorldBasePopup::OnConfirm();
}
void WorldMiniPopup::OnCancel() {
    if (!content_.onOverrideCancel || content_.onOverrideCancel()) WorldBasePopup::OnCancel();
}

}  // namespace QuveloWorld
