/*
 * Turns a mesh into the bytes of a mesh file and back. Visit and VisitShape lay down the order of
 * the contents once, and run with a Packer to write or an Unpacker to read, so the two classes
 * must offer matching methods. ReadMesh yields plain content without building a Mesh; MakeMesh
 * then builds one, which is where lists are checked against each other. Broken lists and geometry
 * that doesn't fit are thrown inside and come out as an Error.
 */
#include "engine/graphics/MeshFile.h"

#include <meshoptimizer.h>

#include <algorithm>
#include <bit>
#include <cmath>
#include <stdexcept>
#include <string>

#include "engine/base/Binary.h"

namespace engine {

namespace {

// Lists are stored in whole steps, of which neighbours differ little, and packed by meshoptimizer. It unpacks them
// quicker than a disk reads them.

constexpr std::string_view mark = "MESH2";
/// Of places, in metres, and on textures.
constexpr float fine = 1 / 131072.0F;
/// Of directions.
constexpr float rough = 1 / 1024.0F;

/// As BoneWeights, the shares in steps.
struct StoredWeights {
    std::array<uint16_t, 4> bones;
    std::array<uint16_t, 4> shares;
};

/// The order of everything, for both ways.
void Visit(auto& each, auto& geometry) {
    // These lines are the file format: adding, dropping or moving one makes files written before
    // unreadable, so the mark has to change with them.
    each.Steps(geometry.positions, fine);
    each.Steps(geometry.normals, rough);
    each.Steps(geometry.tangents, rough);
    each.Steps(geometry.uv, fine);
    each.Packed(geometry.colors);
    each.Parts(geometry.parts);
    each.Weights(geometry.weights);
    each.Plain(geometry.bindPoses);
    each.Each(geometry.coarser, [&each](auto& parts) { each.Parts(parts); });
}
void VisitShape(auto& each, auto& shape) {
    each.Plain(shape.name);
    each.Packed(shape.indices);
    each.Steps(shape.positions, fine);
    each.Steps(shape.normals, rough);
    each.Steps(shape.tangents, rough);
}

// Sees a list of vectors as one row of floats, so 10 Vector3 give 30 numbers. This relies on the
// vectors holding nothing but floats, without gaps.
template <typename T>
std::span<float> Numbers(std::vector<T>& list) {
    return {reinterpret_cast<float*>(list.data()), list.size() * T::length()};
}

class Packer {
public:
    // Moves the bytes out, so it is the last call on a Packer.
    std::vector<uint8_t> Bytes() { return std::move(write_.bytes); }

    void Plain(const auto& value) { write_(value); }
    void Each(const auto& list, auto visit) {
        write_(uint32_t(list.size()));
        for (const auto& one : list) visit(one);
    }
    template <typename T>
    void Packed(const std::vector<T>& list) {
        write_(uint32_t(list.size()));
        if (list.empty()) return;
        // Room for the worst case first, then cut to what the encoder used. The encoder wants
        // elements whose size is a multiple of 4 bytes, which a new type for Packed has to keep
        // to.
        std::vector<uint8_t> packed(meshopt_encodeVertexBufferBound(list.size(), sizeof(T)));
        packed.resize(meshopt_encodeVertexBuffer(packed.data(), packed.size(), list.data(),
                                                 list.size(), sizeof(T)));
        write_(packed);
    }
    template <typename T>
    void Steps(const std::vector<T>& list, float step) {
        // Each float is replaced by the bits of a whole number of steps, so the list keeps its
        // type and size for Packed. With the fine step, 0.5 becomes 65536 and reads back as
        // exactly 0.5.
        std::vector<T> steps = list;
        for (float& number : Numbers(steps)) {
            // Just below the largest int32_t, because converting a float beyond it is undefined.
            // In fine steps this limits places to about 15258 metres either way.
            constexpr float most = 2e9F;
            auto whole = int32_t(std::clamp(std::round(number / step), -most, most));
            number = std::bit_cast<float>(whole);
        }
        Packed(steps);
    }
    void Weights(const std::vector<BoneWeights>& list) {
        std::vector<StoredWeights> stored(list.size());
        for (size_t i = 0; i < list.size(); ++i) {
            stored[i].bones = list[i].bones;
            // A weight of 0.75 becomes 768 steps. The mesh keeps weights between 0 and 1, so
            // shares reach 1024 at most and fit 16 bits.
            for (size_t k = 0; k < 4; ++k)
                stored[i].shares[k] = uint16_t(std::lround(list[i].weights[k] / rough));
        }
        Packed(stored);
    }
    void Parts(const Geometry::Parts& parts) {
        Each(parts, [this](const std::vector<uint32_t>& corners) {
            write_(uint32_t(corners.size()));
            if (corners.empty()) return;
            // Added as size_t, so the highest possible index doesn't wrap to 0.
            size_t vertices = std::ranges::max(corners) + size_t(1);
            std::vector<uint8_t> packed(meshopt_encodeIndexBufferBound(corners.size(), vertices));
            packed.resize(meshopt_encodeIndexBuffer(packed.data(), packed.size(), corners.data(),
                                                    corners.size()));
            write_(packed);
        });
    }

private:
    BinaryWriter write_{mark};
};

/// Throws std::length_error where something doesn't fit.
class Unpacker {
public:
    explicit Unpacker(std::span<const uint8_t> file) : read_(file, mark) {}

    void Plain(auto& value) { read_(value); }
    void Each(auto& list, auto visit) {
        // The list grows with each element read, so a broken count doesn't reserve memory ahead.
        for (uint32_t left = Count(); left > 0; --left) visit(list.emplace_back());
    }
    template <typename T>
    void Packed(std::vector<T>& list) {
        // Nothing is packed closer.
        constexpr size_t most = 64;
        const size_t count = Count();
        if (count == 0) return;
        read_(packed_);
        // Tested before resize, so a broken count can't ask for far more memory than the file
        // could fill: 1000 elements of 12 bytes need at least 187 packed bytes.
        if (count * sizeof(T) / most > packed_.size()) Refuse();
        list.resize(count);
        if (meshopt_decodeVertexBuffer(list.data(), count, sizeof(T), packed_.data(),
                                       packed_.size()) != 0)
            Refuse();
    }
    template <typename T>
    void Steps(std::vector<T>& list, float step) {
        Packed(list);
        for (float& number : Numbers(list)) number = float(std::bit_cast<int32_t>(number)) * step;
    }
    void Weights(std::vector<BoneWeights>& list) {
        std::vector<StoredWeights> stored;
        Packed(stored);
        list.resize(stored.size());
        for (size_t i = 0; i < list.size(); ++i) {
            list[i].bones = stored[i].bones;
            // Rounding can move the sum off 1: three weights of a third are stored as 341 each and
            // add up to 1023 / 1024. The Mesh built later normalizes them again.
            for (size_t k = 0; k < 4; ++k) list[i].weights[k] = float(stored[i].shares[k]) * rough;
        }
    }
    void Parts(Geometry::Parts& parts) {
        Each(parts, [this](std::vector<uint32_t>& corners) {
            const size_t count = Count();
            if (count == 0) return;
            read_(packed_);
            // Each triangle takes a byte at least.
            if (count % 3 != 0 || count / 3 > packed_.size()) Refuse();
            corners.resize(count);
            if (meshopt_decodeIndexBuffer(corners.data(), count, packed_.data(), packed_.size()) !=
                0)
                Refuse();
        });
    }

private:
    uint32_t Count() {
        uint32_t count = 0;
        read_(count);
        return count;
    }
    // ReadMesh catches just this type of exception, so a new check in Unpacker should end here
    // too.
    [[noreturn]] static void Refuse() { throw std::length_error("a list is broken"); }

    BinaryReader read_;
    std::vector<uint8_t> packed_;
};

}  // namespace

std::vector<uint8_t> WriteMesh(const Mesh& mesh) {
    Packer write;
    write.Plain(mesh.name);
    Visit(write, mesh.Read());
    // Written by hand in the layout of Each, a count and then the elements, because the mesh gives
    // out its shapes one at a time. ReadMesh reads them back with Each.
    write.Plain(uint32_t(mesh.ShapeCount()));
    for (size_t i = 0; i < mesh.ShapeCount(); ++i) VisitShape(write, mesh.ShapeAt(i));
    return write.Bytes();
}

Result<MeshContent> ReadMesh(std::span<const uint8_t> file) {
    // Tested ahead of the Unpacker, so a file of another kind gets its own message.
    if (!BinaryReader::HasMark(file, mark)) return Error{"no mesh file"};
    try {
        Unpacker read(file);
        MeshContent content;
        read.Plain(content.name);
        Visit(read, content.geometry);
        read.Each(content.shapes, [&read](Shape& shape) { VisitShape(read, shape); });
        return content;
    } catch (const std::length_error& error) {
        return Error{error.what()};
    }
}

Result<Shared<Mesh>> MakeMesh(MeshContent content) {
    try {
        auto mesh = Make<Mesh>(std::move(content.geometry));
        mesh->name = std::move(content.name);
        // Shapes come after the geometry, because AddShape checks them against the mesh's
        // vertices.
        for (Shape& shape : content.shapes) mesh->AddShape(std::move(shape));
        return mesh;
    } catch (const std::invalid_argument& error) {
        return Error{error.what()};
    }
}

}  // namespace engine
