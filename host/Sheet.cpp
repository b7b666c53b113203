/*
 * Lays out pictures in centred lines on a white sheet and saves it. MakeSheet reads and scales
 * them all first, since their joined length decides where lines break, and then copies their
 * pixels. Failed results of reading, decoding and writing become exceptions.
 */
#include "host/Sheet.h"

#include <algorithm>
#include <stdexcept>

#include "engine/base/Files.h"
#include "engine/graphics/Resize.h"

using engine::Image;

namespace {

Image ReadPicture(const std::filesystem::path& path) {
    auto bytes = engine::Files::Read(path);
    auto picture = bytes ? engine::DecodeImage(*bytes) : engine::Result<Image>(bytes.Error());
    if (!picture) throw std::runtime_error(picture.Error().text);
    return std::move(*picture);
}

}  // namespace

void MakeSheet(const std::filesystem::path& sheet,
               const std::vector<std::filesystem::path>& pictures, int rows, int height) {
    constexpr int gap = 12;
    std::vector<Image> all;
    int length = gap;
    for (const auto& picture : pictures) {
        const Image whole = ReadPicture(picture);
        all.push_back(engine::Resize(whole, whole.width * height / whole.height, height));
        length += all.back().width + gap;
    }
    // A row ends with the picture that reaches its share.
    std::vector<std::vector<const Image*>> lines(1);
    std::vector<int> widths{gap};
    for (const Image& picture : all) {
        // Four pictures 100 wide in 2 rows: length is 12 + 4 * 112 = 460, the share 230. Two
        // pictures bring the first line from 12 to 236, so the third opens the next. The last row
        // allowed takes all that is left.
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
        // A line's width counts the gaps at both its ends, so half the difference centres it.
        int left = (joined.width - widths[line]) / 2 + gap;
        // The first line gets the highest y: two rows of height 100 make a sheet 236 high, and
        // they start at 124 and 12.
        const int bottom = joined.height - int(line + 1) * (height + gap);
        for (const Image* picture : lines[line]) {
            const auto bytes = size_t(engine::BytesPerPixel(picture->format));
            for (int y = 0; y < height; ++y) {
                const uint8_t* from = &picture->pixels[size_t(y * picture->width) * bytes];
                uint8_t* to = &joined.pixels[size_t((bottom + y) * joined.width + left) * 3];
                for (int x = 0; x < picture->width; ++x, from += bytes, to += 3)
                    std::copy_n(from, 3, to);
            }
            left += picture->width + gap;
        }
    }
    auto written = engine::Files::Write(sheet, engine::EncodeJpeg(joined, 85));
    if (!written) throw std::runtime_error(written.Error().text);
}
