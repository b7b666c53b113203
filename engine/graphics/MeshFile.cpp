#include "engine/graphics/MeshFile.h"

#include <cstring>
#include <stdexcept>
#include <string>
#include <type_traits>

namespace engine {

namespace {

// "MESH", then lists: a 32-bit count and the values as they lie in memory, little-endian.
constexpr char mark[] = {'M', 'E', 'S', 'H'};
static_assert(sizeof(Vector3) == 12 && sizeof(Color32) == 4 && sizeof(BoneWeights) == 24 &&
              sizeof(Matrix4) == 64);

/// Stored as it lies in memory. (GLM's types are, though the compiler can't tell.)
template <typename T>
constexpr bool isPlain = std::is_trivially_destructible_v<T>;

class Writer {
public:
    std::vector<uint8_t> bytes{mark, mark + sizeof mark};

    template <typename T>
    void operator()(const T& value) {
        static_assert(isPlain<T>);
        const auto* begin = reinterpret_cast<const uint8_t*>(&value);
        bytes.insert(bytes.end(), begin, begin + sizeof value);
    }
    template <typename T>
    void operator()(const std::vector<T>& list) {
        (*this)(uint32_t(list.size()));
        if constexpr (isPlain<T>) {
            const auto* begin = reinterpret_cast<const uint8_t*>(list.data());
            bytes.insert(bytes.end(), begin, begin + list.size() * sizeof(T));
        } else {
            for (const T& value : list) (*this)(value);
        }
    }
    void operator()(const std::string& text) {
        (*this)(std::vector<char>(text.begin(), text.end()));
    }
};

class Reader {
public:
    explicit Reader(std::span<const uint8_t> rest) : rest_(rest) {}

    template <typename T>
    void operator()(T& value) {
        static_assert(isPlain<T>);
        Take(&value, sizeof value);
    }
    template <typename T>
    void operator()(std::vector<T>& list) {
        uint32_t count = 0;
        (*this)(count);
        constexpr size_t least = isPlain<T> ? sizeof(T) : sizeof count;
        if (count > rest_.size() / least) throw std::length_error("the mesh file ends early");
        list.resize(count);
        if constexpr (isPlain<T>) {
            Take(list.data(), count * sizeof(T));
        } else {
            for (T& value : list) (*this)(value);
        }
    }
    void operator()(std::string& text) {
        std::vector<char> letters;
        (*this)(letters);
        text.assign(letters.begin(), letters.end());
    }

private:
    void Take(void* to, size_t count) {
        if (count > rest_.size()) throw std::length_error("the mesh file ends early");
        if (count) memcpy(to, rest_.data(), count);
        rest_ = rest_.subspan(count);
    }

    std::span<const uint8_t> rest_;
};

/// The order of everything, for both ways.
void Visit(auto& each, auto& geometry) {
    each(geometry.positions);
    each(geometry.normals);
    each(geometry.tangents);
    each(geometry.uv);
    each(geometry.colors);
    each(geometry.parts);
    each(geometry.weights);
    each(geometry.bindPoses);
}
void VisitShape(auto& each, auto& shape) {
    each(shape.name);
    each(shape.corners);
    each(shape.positions);
    each(shape.normals);
    each(shape.tangents);
}

}  // namespace

std::vector<uint8_t> WriteMesh(const Mesh& mesh) {
    Writer write;
    write(mesh.name);
    Visit(write, mesh.Read());
    write(uint32_t(mesh.ShapeCount()));
    for (size_t i = 0; i < mesh.ShapeCount(); ++i) VisitShape(write, mesh.ShapeAt(i));
    return std::move(write.bytes);
}

Result<MeshContent> ReadMesh(std::span<const uint8_t> file) {
    if (file.size() < sizeof mark || memcmp(file.data(), mark, sizeof mark) != 0) {
        return Error{"no mesh file"};
    }
    try {
        Reader read(file.subspan(sizeof mark));
        MeshContent content;
        read(content.name);
        Visit(read, content.geometry);
        uint32_t shapes = 0;
        read(shapes);
        for (uint32_t i = 0; i < shapes; ++i) VisitShape(read, content.shapes.emplace_back());
        return content;
    } catch (const std::length_error& error) {
        return Error{error.what()};
    }
}

Result<Shared<Mesh>> MakeMesh(MeshContent content) {
    try {
        auto mesh = Make<Mesh>(std::move(content.geometry));
        mesh->name = std::move(content.name);
        for (Shape& shape : content.shapes) mesh->AddShape(std::move(shape));
        return mesh;
    } catch (const std::invalid_argument& error) {
        return Error{error.what()};
    }
}

}  // namespace engine
