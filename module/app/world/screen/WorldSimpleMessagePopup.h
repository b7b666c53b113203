#pragma once

#include <optional>
#include <string>

#include "engine/ui/Label.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// A message that maps show where they like.
class WorldSimpleMessagePopup : public WorldBasePopup, public IPopupOrientationChanged {
public:
    using Offset = std::optional<engine::Vector2>;
    engine::Ref<engine::Label> message;
    engine::Ref<engine::UiRect> panel;

    /// Without an offset it stays where the template has it.
    static WorldSimpleMessagePopup* Create(const std::string& text, Offset landscape,
                                           Offset portrait, LAYER layer = LAYER::POPUP);
    void Init(const std::string& text, Offset landscape, Offset portrait);
    /// {"message": "…", "offsetLandscape": {"x": 0, "y": 0}, "offsetPortrait": …}
    engine::Routine InitAndOpen(std::string json, float autoClose) override;

    void OnPostLandscape(bool) override { Place(landscape_); }
    void OnPostPortrait(bool) override { Place(portrait_); }

private:
    void Place(const Offset& offset) const {
        if (offset) panel->SetPosition(*offset);
    }
    Offset landscape_;
    Offset portrait_;
};

}  // namespace QuveloWorld
