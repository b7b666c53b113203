#include "host/Sheet.h"

#include <algorithm>
#include <array>
#include <stdexcept>

#include "engine/base/Files.h"
#include "engine/graphics/Image.h"

using engine::Image;

namespace {

Image ReadPicture(const std::filesystem::path& path) {
    auto bytes = engine::Files::Read(path);
    auto picture = bytes ? engine::DecodeImage(*bytes) : engine::Result<Image>(bytes.Error());
    if (!picture) throw std::runtime_error(picture.Error().text);
    return std::move(*picture);
}

/// Smaller, each pixel the mean of those that it stands for.
Image Shrunk(const Image& from, int height) {
    const int bytes = engine::BytesPerPixel(from.format);
    Image to(from.width * height / from.height, height, engine::PixelFormat::Rgb24);
    for (int y = 0; y < to.height; ++y) {
        for (int x = 0; x < to.width; ++x) {
            std::array<int, 3> sum{};
            int count = 0;
            const int bottom = y * from.height / to.height;
            const int top = std::max(bottom + 1, (y + 1) * from.height / to.height);
            const int left = x * from.width / to.width;
            const int right = std::max(left + 1, (x + 1) * from.width / to.width);
            for (int row = bottom; row < top; ++row) {
                for (int column = left; column < right; ++column, ++count) {
                    const uint8_t* pixel =
                        &from.pixels[(size_t(row) * size_t(from.width) + size_t(column)) *
                                     size_t(bytes)];
                    for (size_t i = 0; i < sum.size(); ++i) sum[i] += pixel[i];
                }
            }
            uint8_t* pixel = &to.pixels[(size_t(y) * size_t(to.width) + size_t(x)) * 3];
            for (size_t i = 0; i < sum.size(); ++i) pixel[i] = uint8_t(sum[i] / count);
        }
    }
    return to;
}

}  // namespace

void MakeSheet(const std::filesystem::path& sheet,
               const std::vector<std::filesystem::path>& pictures, int rows, int height) {
    constexpr int gap = 12;
    std::vector<Image> all;
    int length = gap;
    for (const auto& picture : pictures) {
        all.push_back(Shrunk(ReadPicture(picture), height));
        length += all.back().width + gap;
    }
    // A row ends with the picture that reaches its share.
    std::vector<std::vector<const Image*>> lines(1);
    std::vector<int> widths{gap};
    for (const Image& picture : all) {
        if (widths.back() >= length / rows && int(lines.size()) < rows) {
            lines.emplace_back();
            widths.push_back(gap);
        }
        lines.back().push_back(&picture);
        widths.back() += picture.width + gap;
    }
    Image joined(*std::ranges::max_element(widths), int(lines.size()) * (height + gap) + gap,
                 engine::PixelFormat::Rgb24);
    std::ranges::fill(joined.pixels, 255);
    for (size_t line = 0; line < lines.size(); ++line) {
        int left = (joined.width - widths[line]) / 2 + gap;
        const int bottom = joined.height - int(line + 1) * (height + gap);
        for (const Image* picture : lines[line]) {
            for (int y = 0; y < height; ++y) {
                std::copy_n(
                    &picture->pixels[size_t(y) * size_t(picture->width) * 3],
                    size_t(picture->width) * 3,
                    &joined.pixels[(size_t(bottom + y) * size_t(joined.width) + size_t(left)) * 3]);
            }
            left += picture->width + gap;
        }
    }
    auto written = engine::Files::Write(sheet, engine::EncodeJpeg(joined, 85));
    if (!written) throw std::runtime_error(written.Error().text);
}
