#pragma once

#include <string>

#include "module/app/world/area/WorldConditionObjectArea.h"

namespace QuveloWorld {

/// What a `WorldMessageObjectArea` has told the user, for whoever subscribes.
struct MessageObjectSuccess;
struct MessageObjectFail {
    std::string error;
};

/// Tells something to who taps it.
class WorldMessageObjectArea : public WorldConditionObjectArea {
public:
    enum class Style : int32_t { POPUP, POPUP_QUVELOFUL, TOAST };
    Style style = Style::POPUP;

    // Keys of texts

    std::string toastMessage;
    std::string popupTitle;
    std::string popupMessage;
    /// "OK" unless set.
    std::string popupOkButton;
    /// Opened for who agrees, as `OpenMapLink` allows.
    std::string popupOkButtonURL;
    std::string popupCancelButton;
    std::string invalidPasswordMsg;
    std::string invalidAttachMsg;

    /// The name of one of the service's messages for worlds.
    std::string popupKey;
    /// Hidden when there is no such message. Without it, what this object belongs to is.
    engine::Ref<engine::SceneObject> rootObjectToHide;

    ICON_TYPE Icon() const override { return ICON_TYPE::ACTION; }
    void OnStart() override;

protected:
    engine::Routine Operate() override;

private:
    const std::string& Text() const;
    engine::Routine ShowPopup();
    engine::Routine ShowMessageBox();
};

struct MessageObjectSuccess {
    WorldMessageObjectArea::Style style{};
    std::string title;
    std::string message;
    std::string ok;
    std::string cancel;
};

}  // namespace QuveloWorld
