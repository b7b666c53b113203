/*
 * Saves a small JPEG of the screen when it has visibly changed. The comparison is with the last
 * picture saved, not the last frame seen, so slow changes add up until they count.
 */
#include "host/FilmStrip.h"

#include <cstdlib>
#include <stdexcept>

#include "engine/base/Files.h"
#include "engine/base/Format.h"
#include "engine/base/Time.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/graphics/Resize.h"

namespace {

/// Breathing and blinking are no news.
bool IsAlike(const engine::Image& a, const engine::Image& b) {
    if (a.width != b.width || a.height != b.height) return false;
    constexpr size_t step = 7;
    constexpr int much = 24;
    constexpr size_t share = 100;
    size_t others = 0;
    for (size_t i = 0; i < a.pixels.size(); i += step)
        others += std::abs(int(a.pixels[i]) - int(b.pixels[i])) > much;
    // Only every 7th byte was looked at, so the count is scaled up before it is held against a
    // hundredth of all bytes. Of 210,000 bytes 299 samples may differ, 300 are too many.
    return others * step * share < a.pixels.size();
}

}  // namespace

FilmStrip::FilmStrip(std::filesystem::path folder) : folder_(std::move(folder)) {}

void FilmStrip::EndFrame() {
    const engine::Image screen = engine::RenderTarget::Screen().Read();
    if (screen.pixels.empty()) return;
    constexpr int side = 240;
    engine::Image small = engine::ResizeToSide(screen, side);
    if (IsAlike(small, last_)) return;
    const std::string name = engine::Format("{0:000000}.jpg", int64_t(engine::Time::Frame()));
    auto written = engine::Files::Write(folder_ / name, engine::EncodeJpeg(small, 85));
    if (!written) throw std::runtime_error(written.Error().text);
    last_ = std::move(small);
}
