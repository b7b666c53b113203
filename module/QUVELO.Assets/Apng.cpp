/*
 * Writes pictures as a PNG or an animated PNG, and takes such files apart into chunks. Encode has
 * the engine pack each picture as a still PNG, pulls out the packed pixels with ReadAll, and
 * writes them into one file between chunks that control the animation. Walk is the one reader
 * beneath GetChunk and ReadAll, so both refuse broken files in the same way.
 */
#include "module/QUVELO.Assets/Apng.h"

#include <zlib.h>

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace Quvelo::APNG {

namespace {

using Bytes = std::vector<uint8_t>;
using Chunk = APNGEncoder::Chunk;

// Highest byte first, as PNG wants it: 1000 in two bytes becomes 3 and 232. Higher bytes that
// don't fit in size are dropped, so the caller has to limit the number.
void Add(Bytes& bytes, uint32_t number, int size = 4) {
    for (int shift = (size - 1) * 8; shift >= 0; shift -= 8) {
        bytes.push_back(uint8_t(number >> shift));
    }
}

// Reads four bytes without checking, so the caller has to make sure they are there.
uint32_t Number(std::span<const uint8_t> bytes) {
    return uint32_t(bytes[0]) << 24 | uint32_t(bytes[1]) << 16 | uint32_t(bytes[2]) << 8 | bytes[3];
}

/// Calls for every chunk until the answer is true.
template <typename Visit>
void Walk(std::span<const uint8_t> png, Visit visit) {
    if (png.size() < 8 || !std::ranges::equal(png.first(8), APNGEncoder::Signature)) {
        throw std::invalid_argument("signature incorrect.");
    }
    for (png = png.subspan(8); !png.empty();) {
        // A chunk takes 12 bytes besides its data: length, type and checksum, four each. The size
        // is tested before 12 is subtracted, as the unsigned difference would wrap around for a
        // shorter rest.
        uint32_t length = png.size() < 12 ? 0 : Number(png);
        if (png.size() < 12 || length > png.size() - 12) throw std::length_error("End reached.");
        std::string_view type(reinterpret_cast<const char*>(&png[4]), 4);
        if (visit(type, png.subspan(8, length))) return;
        png = png.subspan(size_t(length) + 12);
    }
}

Chunk Frame(uint32_t number, uint32_t width, uint32_t height, double framesPerSecond) {
    Chunk chunk{"fcTL", {}};
    // In thousandths of a second: 10 frames per second give 100. A rate of zero or less gives no
    // delay, and very slow rates stop at 65535, the most that two bytes hold.
    double delay = framesPerSecond > 0 ? std::round(1000 / framesPerSecond) : 0;
    for (uint32_t value : {number, width, height, 0U, 0U}) Add(chunk.ChunkData, value);
    Add(chunk.ChunkData, uint32_t(std::min(delay, 65535.0)), 2);
    Add(chunk.ChunkData, 1000, 2);
    // Two single-byte fields set to 0: the picture is left standing afterwards, and the next one
    // replaces its pixels instead of being blended over them.
    Add(chunk.ChunkData, 0, 2);
    return chunk;
}

}  // namespace

void Chunk::Write(Bytes& file) const {
    Add(file, uint32_t(ChunkData.size()));
    // The checksum covers the type and the data but not the length, so it starts here. The file
    // may already hold earlier chunks.
    size_t begin = file.size();
    file.insert(file.end(), ChunkType.begin(), ChunkType.end());
    file.insert(file.end(), ChunkData.begin(), ChunkData.end());
    Add(file, uint32_t(crc32(0, &file[begin], uInt(file.size() - begin))));
}

std::optional<Bytes> Chunk::GetChunk(std::string_view chunkType, std::span<const uint8_t> png) {
    std::optional<Bytes> found;
    // An empty file or a type of another length finds nothing and doesn't throw.
    if (png.empty() || chunkType.size() != 4) return found;
    Walk(png, [&](std::string_view type, std::span<const uint8_t> data) {
        if (type == chunkType) found.emplace(data.begin(), data.end());
        // Stops at the first match, so damage behind it goes unnoticed, while ReadAll goes to the
        // end and throws.
        return found.has_value();
    });
    return found;
}

std::vector<Chunk> Chunk::ReadAll(std::span<const uint8_t> png) {
    std::vector<Chunk> all;
    Walk(png, [&all](std::string_view type, std::span<const uint8_t> data) {
        all.push_back({std::string(type), Bytes(data.begin(), data.end())});
        return false;
    });
    return all;
}

Bytes APNGEncoder::Encode(const std::vector<engine::Image>& pictures, double framesPerSecond) {
    if (pictures.empty()) return {};
    Bytes file(Signature.begin(), Signature.end());
    auto width = uint32_t(pictures[0].width);
    auto height = uint32_t(pictures[0].height);
    // Control and pixel chunks share one sequence without gaps. For three pictures the fcTL chunks
    // get 0, 1 and 3, and the fdAT chunks 2 and 4.
    uint32_t number = 0;
    for (size_t i = 0; i < pictures.size(); ++i) {
        Chunk pixels{"IDAT", {}};
        for (Chunk& chunk : Chunk::ReadAll(engine::EncodePng(pictures[i]))) {
            // One header serves all pictures, which is why they must agree in size and format.
            if (chunk.ChunkType == "IHDR" && i == 0) chunk.Write(file);
            if (chunk.ChunkType != "IDAT") continue;
            // An encoder may split the pixels over several IDAT chunks. Joined into one, they need
            // only one sequence number as fdAT.
            pixels.ChunkData.insert(pixels.ChunkData.end(), chunk.ChunkData.begin(),
                                    chunk.ChunkData.end());
        }
        // A single picture stays an ordinary still PNG without control chunks.
        if (pictures.size() > 1) {
            if (i == 0) {
                Chunk control{"acTL", {}};
                Add(control.ChunkData, uint32_t(pictures.size()));
                Add(control.ChunkData, 0);
                control.Write(file);
            }
            Frame(number++, width, height, framesPerSecond).Write(file);
            // The first picture remains IDAT, so a reader that knows nothing of animation shows
            // it. The later ones carry their number in front of the pixels.
            if (i > 0) {
                Bytes numbered;
                Add(numbered, number++);
                pixels.ChunkType = "fdAT";
                pixels.ChunkData.insert(pixels.ChunkData.begin(), numbered.begin(), numbered.end());
            }
        }
        pixels.Write(file);
    }
    Chunk{"IEND", {}}.Write(file);
    return file;
}

}  // namespace Quvelo::APNG
