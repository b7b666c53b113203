/*
 * Compares a drawn picture with a stored one and tolerates edges that are smoothed a little
 * differently. `ExpectPicture` reads and decodes the file, `Difference` counts the pixels that
 * `Fits` rejects, and if there are too many, the drawn picture is written below build/pictures and
 * the test fails.
 */
#include "engine/testing/Pictures.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <vector>

namespace engine {

namespace {

std::vector<uint8_t> ReadFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    // A file that isn't there gives no bytes, which then fail to decode.
    return {std::istreambuf_iterator<char>(file), {}};
}

/// Whether the pixel's colour lies between those around its place in the other picture: each version of the driver
/// smooths edges in its own way.
bool Fits(const Image& picture, const Image& other, int x, int y) {
    constexpr int visible = 20;
    auto at = [](const Image& image, int column, int row, int channel) {
        size_t pixel = size_t(row) * image.width + column;
        return int(image.pixels[pixel * BytesPerPixel(image.format) + channel]);
    };
    // If only one picture has an alpha channel, it isn't compared.
    int channels = std::min(BytesPerPixel(picture.format), BytesPerPixel(other.format));
    for (int channel = 0; channel < channels; ++channel) {
        int value = at(picture, x, y, channel);
        int least = at(other, x, y, channel);
        int most = least;
        // Most of the work ends here; the neighbours are read only where the same place differs by
        // more than 20.
        if (std::abs(value - least) <= visible) continue;
        for (int row = std::max(y - 1, 0); row < std::min(y + 2, other.height); ++row) {
            for (int column = std::max(x - 1, 0); column < std::min(x + 2, other.width); ++column) {
                least = std::min(least, at(other, column, row, channel));
                most = std::max(most, at(other, column, row, channel));
            }
        }
        // On a plain 100, values from 80 to 120 fit. Beside an edge between 0 and 255, every value
        // does.
        if (value < least - visible || value > most + visible) return false;
    }
    return true;
}

/// The share of pixels that look different.
double Difference(const Image& a, const Image& b) {
    size_t different = 0;
    for (int y = 0; y < a.height; ++y) {
        // Asks both ways: a lone white dot leaves its place in the plain picture fitting, as black
        // is among the dot's neighbours, but the dot itself finds no white there. A pixel counts
        // once even if both fail.
        for (int x = 0; x < a.width; ++x) different += !Fits(a, b, x, y) || !Fits(b, a, x, y);
    }
    return double(different) / (double(a.width) * a.height);
}

}  // namespace

void ExpectPicture(const Image& picture, const std::string& file) {
    // Of a picture of 1000 by 1000 pixels, 3000 may differ.
    constexpr double allowed = 0.003;
    Result<Image> stored = DecodeImage(ReadFile(file));
    // `Difference` reads both pictures at the same places, so their sizes have to agree first;
    // otherwise all of it counts as different.
    const bool fits = stored && stored->width == picture.width && stored->height == picture.height;
    double difference = fits ? Difference(picture, *stored) : 1;
    if (difference <= allowed) return;

    // Relative to the working directory. The stored picture is never overwritten: whoever accepts
    // the new one has to copy it.
    std::filesystem::path drawn = "build/pictures/" + file;
    std::filesystem::create_directories(drawn.parent_path());
    std::vector<uint8_t> png = EncodePng(picture);
    std::ofstream(drawn, std::ios::binary)
        .write(reinterpret_cast<const char*>(png.data()), ptrdiff_t(png.size()));
    if (!stored) {
        ADD_FAILURE() << "there is no " << file << " yet: look at " << drawn.string()
                      << ", and keep it there";
        return;
    }
    ADD_FAILURE() << "the picture differs from " << file << " in " << difference * 100
                  << " % of its pixels; see " << drawn.string();
}

}  // namespace engine
