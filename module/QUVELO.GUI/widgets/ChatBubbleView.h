#pragma once

#include <string>

#include "engine/graphics/Texture.h"
#include "engine/scene/DataAsset.h"
#include "engine/ui/Label.h"

namespace VezeZurozu::Net {

/// What an avatar says, over its head. Rooms have views of their own.
class ChatBubbleView : public engine::Component {
public:
    engine::Ref<engine::Label> messageText;

    bool GetIsActive() const { return isActive_; }
    bool Visible() const { return visible_; }
    /// Seen while it is both visible and has something to say.
    void SetVisible(bool visible);

    virtual void SetMessage(const std::string& text);
    virtual void Show(const std::string& text);
    virtual void Hide();

private:
    bool isActive_ = false;
    bool visible_ = true;
};

}  // namespace VezeZurozu::Net
