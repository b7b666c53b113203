#pragma once

#include <string>

#include "module/app/popup/Popup.h"

class RoundedRectangle;
namespace engine {
class Label;
}

/// Shows how far something has come; its result is whether the user ended it.
class ProgressBox : public PopupBase<bool> {
public:
    engine::Ref<RoundedRectangle> round;
    engine::Ref<engine::Label> percentage;
    engine::Ref<engine::Label> titleText;
    engine::Ref<engine::Label> messageText;
    engine::Ref<engine::Label> warningText;

    ProgressBox& InitValue(const std::string& title, const std::string& message,
                           const std::string& warning);
    void UpdateProgress(float progress);
    void Cancel();
};
