#pragma once

#include <string>

#include "engine/ui/Picture.h"

/// In the corner of a content's picture, `world/parts/Badge`: the badge that its seller gave it ("Sale"), or a dot for what
/// is only new.
class ContentBadge : public engine::Component {
public:
    engine::Ref<engine::SceneObject> dot;
    engine::Ref<engine::Picture> picture;

    /// As `QuveloContent::Badge` tells it; "" for none.
    void Show(const std::string& badge) const;
};
