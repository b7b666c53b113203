#pragma once

#include <string>
#include <vector>

#include "module/QUVELO.GUI/screen/QuveloText.h"

/// A text of the worlds, by its `localizationKey`, unless it was given another one.
class QuveloWorldText : public QuveloText {
public:
    void UpdateText();
    void OnCreate() override;
};

/// Gives the text beside it an entry of the table with its placeholders filled, once.
class QuveloWorldTextSetter : public engine::Component {
public:
    std::string key;
    std::vector<std::string> param;
    void OnCreate() override;
};
