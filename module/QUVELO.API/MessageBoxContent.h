/*
 * Holds the texts, pictures and options of one message box, along with the inherited dates between
 * which it is valid. Its two checks share one test for texts and differ in the number of pictures.
 */
#pragma once

#include <string>
#include <vector>

#include "module/QUVELO.API/FilterableContent.h"

/// What a message box shows; also the form of the service's notices.
class MessageBoxContent : public FilterableContent {
public:
    std::string id;
    std::string title;
    std::string name;
    std::string description;
    std::string okButton;
    std::string okButtonURL;
    std::string cancelButton;
    std::string linkButton;
    std::string linkButtonURL;
    bool linkButtonOnImage = false;
    /// Addresses.
    std::vector<std::string> images;
    bool isFullScreen = false;
    bool isVideo = false;
    int imageWidth = 620;
    int imageHeight = 400;
    std::string imageBackground;
    bool showCloseButton = false;
    std::string dontShowAgainKey;
    bool showOncePerSession = false;
    bool transparentBackground = false;

    // A name or an address alone doesn't count as a text.
    bool IsEmpty() const { return HasNoTexts() && images.empty(); }
    // Two pictures without texts are neither empty nor image only.
    bool IsImageOnly() const { return HasNoTexts() && images.size() == 1; }

private:
    bool HasNoTexts() const;
};
