/*
 * Fills a question or a notice from a Content and hides whatever has an empty key. Ask goes the
 * whole way from Create through SetContent to Open and returns the End to wait for, while a caller
 * of Create has to open the popup itself.
 */
#include "module/app/world/screen/WorldSystemPopup.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"

ENGINE_COMPONENT(QuveloWorld::WorldSystemPopup, "QuveloWorld.WorldSystemPopup", title, message,
                 confirm, cancel)

namespace QuveloWorld {

WorldSystemPopup* WorldSystemPopup::Create(const Content& content, LAYER layer) {
    auto* popup = WorldBasePopup::Create<WorldSystemPopup>(layer);
    if (!popup) return nullptr;
    popup->SetContent(content);
    if (content.isCurrent) {
        // The callback holds a bare pointer, so the watch must not outlive the popup, which is why
        // the popup is its owner.
        engine::Watch(*popup, content.isCurrent, [popup](bool isCurrent) {
            if (!isCurrent) popup->OnCancel();
        });
    }
    return popup;
}

void WorldSystemPopup::SetContent(const Content& content) {
    auto show = [](engine::Label& label, const std::string& key, engine::SceneObject& shown) {
        label.text = key.empty() ? "" : MasterData::WorldLocalization::Get(key);
        shown.SetActive(!key.empty());
    };
    show(*title, content.title, title->Object());
    // Here and for the buttons the label's parent is switched, so that its background goes too;
    // the title has only itself to hide.
    show(*message, content.text, *message->Object().Parent());
    show(*cancel, content.cancel, *cancel->Object().Parent());
    // The key is never empty here, so the confirming button always shows.
    show(*confirm, content.confirm.empty() ? "QW_COMMON_CONFIRM_OK" : content.confirm,
         *confirm->Object().Parent());
}

WorldBasePopup::End WorldSystemPopup::Ask(const Content& content, float autoClose) {
    WorldSystemPopup* popup = Create(content);
    return popup ? popup->Open(autoClose) : End();
}

void WorldSystemPopup::ApplyChoosePopupLookAndFeel() {
    engine::SceneObject& refusing = *cancel->Object().Parent();
    engine::SceneObject& agreeing = *confirm->Object().Parent();
    auto* plain = refusing.Get<engine::Picture>();
    const auto* main = agreeing.Get<engine::Picture>();
    // Both pictures are needed to copy the colours; the label's colour and the order change in any
    // case.
    if (plain && main) {
        plain->color = main->color;
        plain->bottomColor = main->bottomColor;
    }
    cancel->color = confirm->color;
    agreeing.SetPlace(0);
}

}  // namespace QuveloWorld
