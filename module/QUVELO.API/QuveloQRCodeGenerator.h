#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/graphics/Texture.h"

/// Makes and reads QR codes, above all those that lead to a user's profile card. Code outside of the module
/// calls it.
class QuveloQRCodeGenerator {
public:
    /// Black on white, without a margin. None, with a line in the log, for a text that doesn't fit.
    static engine::Shared<engine::Texture> CreateQRCode(const std::string& text, int width = 64,
                                                        int height = 64);
    static engine::Shared<engine::Texture> CreateQRCodeWithInAppLink(std::string_view hashCode,
                                                                     int width = 256,
                                                                     int height = 256);
    static std::string GetUserCodeURL(std::string_view userHashcode);
    static bool isInAppLikURL(std::string_view url);
    /// The text of the code that the picture shows, if any. Any thread.
    static std::optional<std::string> Detect(const engine::ImageView& picture);
};
