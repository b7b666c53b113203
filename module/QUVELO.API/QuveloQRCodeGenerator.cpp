/*
 * Draws QR codes as textures and reads them from pictures, both with ZXing. GetUserCodeURL builds
 * a link to a profile, CreateQRCode draws it, and isInAppLikURL recognises it by the same start.
 * Images here begin at the bottom row and ZXing's at the top, so Encode and Detect each turn the
 * rows around.
 */
#include "module/QUVELO.API/QuveloQRCodeGenerator.h"

// The library asks for this: texts are UTF-8.
#define ZX_USE_UTF8 1
#include <ZXing/BitMatrix.h>
#include <ZXing/MultiFormatWriter.h>
#include <ZXing/ReadBarcode.h>

#include "engine/base/Log.h"
#include "engine/net/Url.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"

namespace {

using engine::PixelFormat;

// The top of the writer's scale from 0 to 8. More correction takes more points, so less text fits
// a given size.
constexpr int highestCorrection = 8;

// Put together at each call, because the host comes from the settings active at that time.
std::string LinkStart() { return QuveloRuntimeSettings::Active().webHost + "/qr?"; }

// Throws when the code doesn't fit the size exactly; CreateQRCode catches that and returns null.
engine::Image Encode(const std::string& text, int width, int height) {
    ZXing::MultiFormatWriter writer(ZXing::BarcodeFormat::QRCode);
    writer.setMargin(0).setEccLevel(highestCorrection).setEncoding(ZXing::CharacterSet::UTF8);
    ZXing::BitMatrix code = writer.encode(text, width, height);
    // It grows when the text needs more points.
    if (code.width() != width || code.height() != height)
        throw std::length_error("the text is too long for its size");
    engine::Image image(width, height);
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            // Turns the rows around: in an image of 10 by 10, the code's top left point goes to
            // byte (9 * 10 + 0) * 4 = 360, the start of the last row in memory.
            uint8_t* pixel = &image.pixels[size_t((height - 1 - y) * width + x) * 4];
            std::fill_n(pixel, 3, code.get(x, y) ? 0 : 255);
            pixel[3] = 255;
        }
    }
    return image;
}

ZXing::ImageFormat FormatOf(PixelFormat format) {
    // The fourth byte is skipped, so transparency has no influence on reading.
    if (format == PixelFormat::Rgba32) return ZXing::ImageFormat::RGBX;
    if (format == PixelFormat::Rgb24) return ZXing::ImageFormat::RGB;
    return format == PixelFormat::R8 ? ZXing::ImageFormat::Lum : ZXing::ImageFormat::None;
}

}  // namespace

engine::Shared<engine::Texture> QuveloQRCodeGenerator::CreateQRCode(const std::string& text,
                                                                    int width, int height) {
    try {
        auto texture = engine::Make<engine::Texture>(Encode(text, width, height));
        // Keeps the edges of the points sharp when the texture is scaled; blending would make them
        // grey.
        texture->filter = engine::Filter::Nearest;
        return texture;
    } catch (const std::exception& error) {
        engine::Log::Warning(std::string("no QR code: ") + error.what());
        return nullptr;
    }
}

engine::Shared<engine::Texture> QuveloQRCodeGenerator::CreateQRCodeWithInAppLink(
    std::string_view hashCode, int width, int height) {
    return CreateQRCode(GetUserCodeURL(hashCode), width, height);
}

std::string QuveloQRCodeGenerator::GetUserCodeURL(std::string_view userHashcode) {
    // The inner link has a "?" and slashes of its own; escaped, they can't be taken for parts of
    // the web address.
    return LinkStart() +
           engine::Url::Escape("quvelo://HOME/PROFILE/CARD?" + std::string(userHashcode));
}

bool QuveloQRCodeGenerator::isInAppLikURL(std::string_view url) {
    return !url.empty() && url.starts_with(LinkStart());
}

std::optional<std::string> QuveloQRCodeGenerator::Detect(const engine::ImageView& picture) {
    ZXing::ImageFormat format = FormatOf(picture.format);
    if (picture.pixels.empty() || format == ZXing::ImageFormat::None) return std::nullopt;
    // Memory starts at the bottom row; read backwards row by row, the code isn't mirrored.
    int row = picture.width * int(engine::BytesPerPixel(picture.format));
    // With 4 by 3 pixels of Rgb24 a row is 12 bytes: reading starts at byte 24 and goes on at 12
    // and 0. This relies on rows that follow each other without padding.
    const uint8_t* top = picture.pixels.data() + ptrdiff_t(row) * (picture.height - 1);
    ZXing::ImageView view(top, picture.width, picture.height, format, -row);
    ZXing::DecodeHints hints;
    hints.setFormats(ZXing::BarcodeFormat::QRCode);
    ZXing::Result found = ZXing::ReadBarcode(view, hints);
    if (!found.isValid()) return std::nullopt;
    return found.text();
}
