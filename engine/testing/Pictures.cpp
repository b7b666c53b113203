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
    return {std::istreambuf_iterator<char>(file), {}};
}

/// The share of pixels that look different.
double Difference(const Image& a, const Image& b) {
    constexpr int visible = 20;
    int bytesA = BytesPerPixel(a.format);
    int bytesB = BytesPerPixel(b.format);
    size_t different = 0;
    size_t count = size_t(a.width) * a.height;
    for (size_t i = 0; i < count; ++i) {
        int most = 0;
        for (int channel = 0; channel < std::min(bytesA, bytesB); ++channel) {
            most = std::max(
                most, std::abs(a.pixels[i * bytesA + channel] - b.pixels[i * bytesB + channel]));
        }
        different += most > visible;
    }
    return double(different) / double(count);
}

}  // namespace

void ExpectPicture(const Image& picture, const std::string& file) {
    constexpr double allowed = 0.005;
    Result<Image> stored = DecodeImage(ReadFile(file));
    bool fits = stored && stored->width == picture.width && stored->height == picture.height;
    double difference = fits ? Difference(picture, *stored) : 1;
    if (difference <= allowed) return;

    std::filesystem::path drawn = "build/pictures/" + file;
    std::filesystem::create_directories(drawn.parent_path());
    std::vector<uint8_t> png = EncodePng(picture);
    std::ofstream(drawn, std::ios::binary)
        .write(reinterpret_cast<const char*>(png.data()), ptrdiff_t(png.size()));
    ADD_FAILURE() << "the picture differs from " << file << " in " << difference * 100
                  << " % of its pixels; see " << drawn.string();
}

}  // namespace engine
