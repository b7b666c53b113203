/*
 * Reduces a picture to at most 255 opaque colours by median cut and records which of them stands
 * for each coarse colour. Pixels with an alpha of 128 or more are counted into 32768 cells, five
 * bits a channel. One box of all used cells is then split, the heaviest box first, until there are
 * 255 or each holds a single cell. A box's colour is the mean of its pixels. Boxes are views into
 * one vector, which mustn't be resized while they live.
 */
#include "engine/video/Palette.h"

#include <algorithm>
#include <vector>

namespace engine {

namespace {

/// What the pixels of one cell have in common.
struct Cell {
    uint16_t place;
    uint32_t count;
    std::array<uint64_t, 3> sums;

    // Axis 0 is red in bits 10 to 14, axis 2 is blue in the lowest five.
    int Along(int axis) const { return place >> (10 - 5 * axis) & 31; }
};

/// Cells that get one colour.
struct Box {
    std::span<Cell> cells;
    int axis = 0;
    // Pixels times the longest side, so 100 pixels spread over 3 steps weigh 300. It is 0 for a
    // single cell, which can't be split.
    uint64_t weight = 0;

    explicit Box(std::span<Cell> cells) : cells(cells) {
        int longest = 0;
        for (int each = 0; each < 3; ++each) {
            auto [least, most] = std::ranges::minmax(
                cells, {}, [each](const Cell& cell) { return cell.Along(each); });
            int side = most.Along(each) - least.Along(each);
            if (side > longest) axis = each;
            longest = std::max(longest, side);
        }
        for (const Cell& cell : cells) weight += uint64_t(cell.count) * uint64_t(longest);
    }
    /// In two halves with about as many pixels.
    std::pair<Box, Box> Split() const {
        std::ranges::sort(cells, {}, [this](const Cell& cell) { return cell.Along(axis); });
        uint64_t all = 0;
        for (const Cell& cell : cells) all += cell.count;
        size_t middle = 1;
        // Needs two cells and leaves at least one in each half. Counts of 3, 3, 3, 3 are cut after
        // the second, 8, 1, 1 after the first.
        for (uint64_t count = cells[0].count; middle + 1 < cells.size(); ++middle) {
            count += cells[middle].count;
            if (count * 2 > all) break;
        }
        return {Box(cells.first(middle)), Box(cells.subspan(middle))};
    }
    uint32_t Color() const {
        uint64_t count = 0;
        std::array<uint64_t, 3> sums{};
        for (const Cell& cell : cells) {
            count += cell.count;
            for (size_t i = 0; i < 3; ++i) sums[i] += cell.sums[i];
        }
        return 0xFF000000 |
               uint32_t(sums[0] / count << 16 | sums[1] / count << 8 | sums[2] / count);
    }
};

}  // namespace

Palette::Palette(const Image& picture) {
    colors.fill(0xFF000000);
    colors[transparent] = 0;
    std::vector<Cell> all(places.size());
    for (size_t i = 0; i + 3 < picture.pixels.size(); i += 4) {
        const uint8_t* pixel = &picture.pixels[i];
        if (pixel[3] < 128) continue;
        Cell& cell = all[CellOf(pixel)];
        ++cell.count;
        for (size_t k = 0; k < 3; ++k) cell.sums[k] += pixel[k];
    }
    // Before the empty cells go, since the index no longer tells the place afterwards.
    for (size_t i = 0; i < all.size(); ++i) all[i].place = uint16_t(i);
    std::erase_if(all, [](const Cell& cell) { return cell.count == 0; });
    if (all.empty()) return;

    std::vector<Box> boxes{Box(all)};
    while (boxes.size() < transparent) {
        auto largest = std::ranges::max_element(boxes, {}, &Box::weight);
        if (largest->weight == 0) break;
        auto [first, second] = largest->Split();
        *largest = first;
        // Comes last, because growing the vector makes `largest` invalid.
        boxes.push_back(second);
    }
    for (size_t i = 0; i < boxes.size(); ++i) {
        colors[i] = boxes[i].Color();
        for (const Cell& cell : boxes[i].cells) places[cell.place] = uint8_t(i);
    }
}

}  // namespace engine
