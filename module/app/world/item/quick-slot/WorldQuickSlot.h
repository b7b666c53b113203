#pragma once

#include <string>

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/app/world/item/Shortcut.h"

namespace QuveloWorld {

/// Shows a shortcut: pale while it can't be used.
class WorldQuickSlot : public engine::Component {
public:
    engine::Ref<engine::Picture> thumbnail;
    engine::Ref<engine::SceneObject> countGroup;
    engine::Ref<engine::Label> countText;
    /// Seen while the editor has it chosen.
    engine::Ref<engine::SceneObject> border;

    /// Tapped, and held.
    engine::Event<> clicked;
    engine::Event<> held;

    const Shortcut& Data() const { return data_; }
    /// Also when what it holds exists no more.
    bool IsEmpty() const { return data_.IsEmpty() || isGone_; }
    void SetData(const Shortcut& data);
    void SetSelected(bool isSelected) const { border->SetActive(isSelected); }
    /// Tells statistics about it, too.
    void Use(size_t slotNo) const;

    // Of the button and the gesture that stand there.
    void OnClick();
    void OnPressed();
    void OnStart() override;

private:
    void ShowPicture();
    engine::Routine ShowPose(std::string id);
    void SendLog(size_t slotNo, const char* type) const;

    Shortcut data_;
    engine::RoutineHandle search_;
    engine::Latest<engine::Shared<engine::Texture>> picture_;
    bool wasHeld_ = false;
    bool isGone_ = false;
};

}  // namespace QuveloWorld
