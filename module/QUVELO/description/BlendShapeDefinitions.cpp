/*
 * Loads the body's blend shapes either from an unpacked copy in the cache or from the gzip-packed
 * file that ships with the application. Load drops the copy when the stored version differs, then
 * lets a job run LoadNow, which takes the copy only if its prefix equals the shipped file's and
 * each shape fits the mesh. Otherwise ReadShipped unpacks and parses the shipped file, and
 * WriteCache stores the result behind the same prefix for the next start. ReadCache and WriteCache
 * must agree on one layout, field by field.
 */
#include "module/QUVELO/description/BlendShapeDefinitions.h"

#include <zlib.h>

#include <algorithm>
#include <cstring>
#include <fstream>
#include <memory>
#include <stdexcept>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Preferences.h"
#include "engine/device/Device.h"
#include "engine/jobs/Jobs.h"
#include "module/QUVELO.Assets/QuveloAssetRequest.h"
#include "module/QUVELO.Assets/QuveloStreamingAssets.h"
#include "module/QUVELO/description/QVLFile.h"

namespace Quvelo {

using engine::Error;
using engine::Files;
using engine::Result;
using engine::Shape;
using Bytes = std::vector<uint8_t>;

namespace {

/// Both files begin with the same bytes, which tell them from those of other shapes.
constexpr size_t prefixSize = 32;
std::string PrefixOf(const std::string& file) {
    std::string prefix(prefixSize, 0);
    // A file that is missing or shorter than the prefix leaves zeros in the rest, without an
    // error.
    std::ifstream(file, std::ios::binary).read(prefix.data(), prefixSize);
    return prefix;
}

// Inflates a whole gzip stream, growing the output by 4 MiB a step and trimming what the step left
// unused. Input that ends early makes inflate return something other than Z_OK, which ends the
// loop. So does reaching 256 MiB with the stream unfinished. Both are errors, because only
// Z_STREAM_END counts as success.
Result<Bytes> Unpack(std::span<const uint8_t> packed) {
    constexpr size_t most = 256U << 20;
    z_stream stream{};
    // For zlib 15 is the largest window, and adding 16 makes it expect a gzip header.
    constexpr int gzip = 15 + 16;
    inflateInit2(&stream, gzip);
    stream.next_in = const_cast<uint8_t*>(packed.data());
    stream.avail_in = uInt(packed.size());
    Bytes bytes;
    int result = Z_OK;
    while (result == Z_OK && bytes.size() < most) {
        size_t done = bytes.size();
        bytes.resize(done + (4U << 20));
        stream.next_out = bytes.data() + done;
        stream.avail_out = uInt(bytes.size() - done);
        result = inflate(&stream, Z_NO_FLUSH);
        bytes.resize(bytes.size() - stream.avail_out);
    }
    inflateEnd(&stream);
    if (result != Z_STREAM_END) return Error{"the shapes can't be unpacked"};
    return bytes;
}

/// Numbers, and lists with their length in bytes before them.
class Records {
public:
    explicit Records(std::span<const uint8_t> file) : rest_(file) {}

    size_t Length() {
        int32_t length = 0;
        std::memcpy(&length, Take(sizeof length).data(), sizeof length);
        // Cast to size_t, -1 would become a huge length.
        if (length < 0) throw std::length_error("a negative length");
        return size_t(length);
    }
    std::span<const uint8_t> Take(size_t count) {
        if (count > rest_.size()) throw std::length_error("the file ends too early");
        std::span<const uint8_t> taken = rest_.first(count);
        rest_ = rest_.subspan(count);
        return taken;
    }
    template <typename List>
    void Read(List& list) {
        std::span<const uint8_t> bytes = Take(Length());
        // Take has already checked the length against the file, so a damaged one can't ask for a
        // huge allocation here. Bytes that don't fill an element are dropped: 10 bytes give a list
        // of uint32_t two elements, and the next record still starts after all 10.
        list.resize(bytes.size() / sizeof(list[0]));
        bytes = bytes.first(list.size() * sizeof(list[0]));
        std::ranges::copy(bytes, reinterpret_cast<uint8_t*>(list.data()));
    }

private:
    std::span<const uint8_t> rest_;
};

void Write(Bytes& file, const void* data, size_t size) {
    const auto* begin = static_cast<const uint8_t*>(data);
    file.insert(file.end(), begin, begin + size);
}
void WriteNumber(Bytes& file, size_t number) {
    auto value = int32_t(number);
    Write(file, &value, sizeof value);
}
template <typename List>
void WriteList(Bytes& file, const List& list) {
    size_t size = list.size() * sizeof(list[0]);
    WriteNumber(file, size);
    Write(file, list.data(), size);
}

// The parallel lists need one entry per index, and each index must name a corner of the mesh: with
// 100 corners, 99 fits and 100 doesn't. A shape without corners fits.
bool Fits(const Shape& shape, size_t cornerCount) {
    size_t count = shape.indices.size();
    auto isInside = [cornerCount](uint32_t corner) { return corner < cornerCount; };
    return shape.positions.size() == count && shape.normals.size() == count &&
           shape.tangents.size() == count && std::ranges::all_of(shape.indices, isInside);
}

}  // namespace

struct BlendShapeDefinitions::Loaded {
    Result<Shapes> shapes = Error{};
    // Set only when a fresh copy was written, which tells Load to store the version.
    bool isNew = false;
};

Result<BlendShapeDefinitions::Shapes> BlendShapeDefinitions::ReadCache(
    std::span<const uint8_t> file) {
    try {
        Records records(file);
        records.Take(prefixSize);
        // WriteCache puts a length of 0 here, so nothing is skipped in its files.
        records.Take(records.Length());
        Shapes shapes;
        // The count isn't used to reserve memory; one that is too high runs into the end of the
        // file and becomes an error.
        for (size_t left = records.Length(); left > 0; --left) {
            Shape& shape = shapes.emplace_back();
            records.Read(shape.name);
            records.Read(shape.indices);
            records.Read(shape.positions);
            records.Read(shape.normals);
            records.Read(shape.tangents);
        }
        return shapes;
    } catch (const std::length_error& error) {
        return Error{error.what()};
    }
}

Bytes BlendShapeDefinitions::WriteCache(std::span<const uint8_t> prefix, const Shapes& shapes) {
    Bytes file(prefix.begin(), prefix.end());
    WriteNumber(file, 0);
    WriteNumber(file, shapes.size());
    for (const Shape& shape : shapes) {
        WriteList(file, shape.name);
        WriteList(file, shape.indices);
        WriteList(file, shape.positions);
        WriteList(file, shape.normals);
        WriteList(file, shape.tangents);
    }
    return file;
}

Result<BlendShapeDefinitions::Shapes> BlendShapeDefinitions::ReadShipped(
    std::span<const uint8_t> file) {
    if (file.size() <= prefixSize) return Error{"the shapes are cut short"};
    auto blocks = Unpack(file.subspan(prefixSize));
    if (!blocks) return blocks.Error();
    auto read = QVLFile::Read(*blocks);
    if (!read) return read.Error();
    Shapes shapes;
    for (QVLFile::Block& block : read->Blocks) {
        if (block.type == QVLFile::BlockType::BlendShape) shapes.push_back(std::move(block.shape));
    }
    return shapes;
}

BlendShapeDefinitions::Loaded BlendShapeDefinitions::LoadNow(const std::string& cached,
                                                             const std::string& shipped,
                                                             size_t cornerCount) {
    auto fit = [cornerCount](const Result<Shapes>& shapes) {
        return shapes && std::ranges::all_of(*shapes, [cornerCount](const Shape& shape) {
                   return Fits(shape, cornerCount);
               });
    };
    auto file = Files::Read(cached);
    if (file && PrefixOf(cached) == PrefixOf(shipped)) {
        auto shapes = ReadCache(*file);
        if (fit(shapes)) return {std::move(shapes)};
    }
    // Deleted before the shipped file is read, so that a failure further down leaves no unusable
    // copy behind.
    Files::Delete(cached);
    engine::Log::Warning("InitializeBlendShapesDefinition without cache");
    file = Files::Read(shipped);
    if (!file) return {file.Error()};
    Loaded loaded{ReadShipped(*file), true};
    if (!loaded.shapes) return loaded;
    if (!fit(loaded.shapes)) return {Error{"the shapes belong to another body"}};
    auto kept =
        Files::Write(cached, WriteCache(std::span(*file).first(prefixSize), *loaded.shapes));
    // A copy that couldn't be written is no error for the caller: the shapes are still returned,
    // but the version isn't stored.
    loaded.isNew = bool(kept);
    return loaded;
}

engine::RoutineOf<Result<BlendShapeDefinitions::Shapes>> BlendShapeDefinitions::Load(
    size_t cornerCount) {
    const std::string version = engine::Device::Now().appVersion;
    const std::string cached = QuveloAssetRequest::GetCachePath(CacheKey)->string();
    if (engine::Preferences::Text(VersionKey, version) != version) Files::Delete(cached);
    // File work and unpacking run in the job, on paths captured by value; preferences are read
    // before it and set after it.
    auto loaded = co_await engine::Jobs::Run(
        [cached, shipped = QuveloStreamingAssets::GetAssetPath("QuveloBlendShape.dat"),
         cornerCount] { return std::make_shared<Loaded>(LoadNow(cached, shipped, cornerCount)); });
    if (!loaded) co_return loaded.Error();
    if ((*loaded)->isNew) engine::Preferences::SetText(VersionKey, version);
    co_return std::move((*loaded)->shapes);
}

}  // namespace Quvelo
