/*
 * Keeps the geometry of a mesh and makes from it what drawing and skinning need. New geometry
 * passes through Accept, which checks it and raises a counter; Prepare and PrepareSkin compare
 * their own counts with it and rebuild only what is out of date. For the GPU, vertices are put in
 * a new order in which each level of detail needs only the first so many. ReadyMesh does this work
 * before there is a mesh to hold it, and GiveTo then hands the result over under the mesh's count.
 */
#include "engine/graphics/Mesh.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <span>
#include <stdexcept>
#include <utility>

#include "engine/base/Answer.h"
#include "engine/base/Type.h"
#include "engine/graphics/Prepared.h"

ENGINE_TYPE(engine::Mesh, "Mesh")

namespace engine {

namespace {

void Check(const Geometry& geometry) {
    size_t count = geometry.positions.size();
    // An empty list counts as absent and fits any number of vertices.
    for (size_t size : {geometry.normals.size(), geometry.tangents.size(), geometry.uv.size(),
                        geometry.colors.size(), geometry.weights.size()}) {
        if (size && size != count)
            throw std::invalid_argument("a mesh's lists have different lengths");
    }
    // Level 0 is `parts` itself, so the triangles seen from near and from afar go through the same
    // tests.
    for (size_t level = 0; level <= geometry.coarser.size(); ++level) {
        const Geometry::Parts& parts = geometry.PartsAt(level);
        if (parts.size() != geometry.parts.size())
            throw std::invalid_argument("a mesh has as many parts from afar");
        for (const auto& part : parts) {
            if (part.size() % 3)
                throw std::invalid_argument("a mesh's triangles have three vertices each");
            // The maximum of an empty list is undefined, hence the first test. With 4 positions
            // the highest vertex allowed is 3.
            if (!part.empty() && std::ranges::max(part) >= count) {
                throw std::invalid_argument("a mesh's triangle has a vertex that isn't there");
            }
        }
    }
    for (const BoneWeights& weights : geometry.weights) {
        // Looks at all four bones, even those with a weight of 0, so unused slots must name a bone
        // that exists as well.
        if (std::ranges::max(weights.bones) >= geometry.bindPoses.size()) {
            throw std::invalid_argument("a mesh's vertex is moved by a bone that isn't there");
        }
    }
}

// Brings the heaviest bone to the front, then divides by the sum: weights 0.2, 0.6, 0, 0 become
// 0.6, 0.2, 0, 0 and, with a sum of 0.8, end as 0.75, 0.25, 0, 0. Bones are swapped along with
// their weights.
void Normalize(std::vector<BoneWeights>& weights) {
    for (BoneWeights& by : weights) {
        size_t heaviest = size_t(std::ranges::max_element(by.weights) - by.weights.begin());
        std::swap(by.weights[0], by.weights[heaviest]);
        std::swap(by.bones[0], by.bones[heaviest]);
        float sum = by.weights[0] + by.weights[1] + by.weights[2] + by.weights[3];
        if (sum == 1) continue;
        // Written as a negation so that a sum that is not a number is caught too. The first bone
        // then gets everything, and setting the sum to 1 in the same step makes the division below
        // harmless.
        if (!(sum > 0)) by.weights = {sum = 1, 0, 0, 0};
        for (float& weight : by.weights) weight /= sum;
    }
}

}  // namespace

// Constructor and destructor are defined here because the header only declares Prepared, and
// unique_ptr needs the whole type to delete it.
Mesh::Mesh() = default;
Mesh::~Mesh() = default;

Mesh::Mesh(Geometry geometry) { Write(std::move(geometry)); }

Shared<Mesh> Mesh::Copy(bool withShapes) const {
    // The constructor runs the geometry through Write, so box and shapes are set only after it.
    auto copy = Make<Mesh>(geometry_);
    copy->name = name;
    copy->setBox_ = setBox_;
    if (withShapes) copy->shapes_ = shapes_;
    return copy;
}

void Mesh::Write(Geometry geometry) {
    // After the swap the parameter holds the old geometry, ready to be swapped back if Accept
    // throws.
    std::swap(geometry_, geometry);
    try {
        Accept();
    } catch (...) {
        std::swap(geometry_, geometry);
        throw;
    }
}

void Mesh::Accept() {
    // Comes first because it is the step that throws on bad lists: until then neither the box nor
    // the counter has changed, so Write has only the geometry to put back.
    Check(geometry_);
    Normalize(geometry_.weights);
    if (std::exchange(vertexCount_, geometry_.positions.size()) != vertexCount_) shapes_.clear();
    // Drops the box that was worked out; one given through SetBox stays.
    box_.reset();
    ++changes_;
}

// A set box wins over a worked-out one. The latter is made on the first call and kept until Accept
// drops it; a mesh without vertices gets a default Bounds.
const Bounds& Mesh::Box() const {
    if (setBox_) return *setBox_;
    if (box_) return *box_;
    if (geometry_.positions.empty()) return box_.emplace();
    // Starting from the first vertex rather than from zero keeps the origin out of the box when
    // the mesh lies away from it.
    Vector3 min = geometry_.positions[0];
    Vector3 max = min;
    for (const Vector3& position : geometry_.positions) {
        min = glm::min(min, position);
        max = glm::max(max, position);
    }
    return box_.emplace(Bounds::Of(min, max));
}

void Mesh::SetBox(std::optional<Bounds> box) { setBox_ = box; }

void Mesh::UpdateNormals() {
    std::vector<Vector3> normals(geometry_.positions.size());
    for (const auto& part : geometry_.parts) {
        for (size_t i = 0; i < part.size(); i += 3) {
            const Vector3& a = geometry_.positions[part[i]];
            // Not normalized, so its length is twice the triangle's area and larger triangles
            // count for more: one with right-angled sides of 2 and 2 adds a length of 4, one with
            // 1 and 1 adds 1.
            Vector3 face = glm::cross(geometry_.positions[part[i + 1]] - a,
                                      geometry_.positions[part[i + 2]] - a);
            for (size_t vertex = i; vertex < i + 3; ++vertex) normals[part[vertex]] += face;
        }
    }
    for (Vector3& normal : normals) {
        float length = glm::length(normal);
        // A vertex that no triangle uses, or whose triangles cancel out or have no area, has a sum
        // of zero and gets a direction straight up instead of a division by zero.
        normal = length > 0 ? normal / length : Vector3(0, 1, 0);
    }
    Write(&Geometry::normals, std::move(normals));
}

// Of several shapes with the same name, the first is found.
int Mesh::FindShape(std::string_view name) const {
    auto found = std::ranges::find(shapes_, name, [](const auto& shape) { return shape->name; });
    return found == shapes_.end() ? -1 : int(found - shapes_.begin());
}

void Mesh::AddShape(Shape shape) {
    size_t count = shape.indices.size();
    bool fits = shape.positions.size() == count &&
                (shape.normals.empty() || shape.normals.size() == count) &&
                (shape.tangents.empty() || shape.tangents.size() == count);
    // A shape that moves nothing is accepted; testing count first keeps the maximum from being
    // taken of an empty list.
    if (!fits || (count && std::ranges::max(shape.indices) >= geometry_.positions.size())) {
        throw std::invalid_argument("the shape " + shape.name + " doesn't fit its mesh");
    }
    shapes_.push_back(std::make_shared<const Shape>(std::move(shape)));
}

void Mesh::ShareShape(const Mesh& other, size_t index) {
    // The shape's vertices were checked against the other mesh, so they exist here too if this
    // mesh has at least as many. An index beyond the other's shapes throws from at().
    if (other.geometry_.positions.size() > geometry_.positions.size()) {
        throw std::invalid_argument("a shape of a larger mesh doesn't fit");
    }
    shapes_.push_back(other.shapes_.at(index));
}

void Mesh::ClearShapes() { shapes_.clear(); }

// --- On the GPU

namespace {

// Entry i of the result is list[order[i]]: from a, b, c the order 2, 0 picks c, a. An absent list
// stays absent, whatever the order.
template <typename T>
std::vector<T> InOrder(const std::vector<T>& list, const std::vector<uint32_t>& order) {
    std::vector<T> ordered;
    if (list.empty()) return ordered;
    ordered.reserve(order.size());
    for (uint32_t vertex : order) ordered.push_back(list[vertex]);
    return ordered;
}

/// Writes lists one after the other into a buffer.
class BufferRows {
public:
    // Makes a buffer only where the caller has none and stores its name there. glBufferData with
    // no data just reserves the size, which the lists given to Add must not exceed. The buffer has
    // to stay bound meanwhile, as Add writes to whatever the target holds.
    BufferRows(GLuint& buffer, GLenum target, size_t size) : target_(target) {
        if (!buffer) buffer = gpu::NewBuffer();
        glBindBuffer(target, buffer);
        glBufferData(target, GLsizeiptr(size), nullptr, GL_STATIC_DRAW);
        gpu::TakesLong();
    }
    template <typename T>
    size_t Add(const std::vector<T>& list) {
        size_t begin = written_;
        auto bytes = std::as_bytes(std::span(list));
        // So much a driver with a thread of its own takes at once, without being waited for.
        constexpr size_t most = 8000;
        // A list of 20000 bytes goes out as 8000, 8000 and 4000.
        for (; !bytes.empty(); bytes = bytes.subspan(std::min(most, bytes.size()))) {
            size_t count = std::min(most, bytes.size());
            glBufferSubData(target_, GLintptr(written_), GLsizeiptr(count), bytes.data());
            written_ += count;
        }
        return begin;
    }

private:
    GLenum target_;
    size_t written_ = 0;
};

// sizeof doesn't evaluate lists[0], so empty lists are fine and add 0.
template <typename... Lists>
size_t BytesOf(const Lists&... lists) {
    return (0 + ... + (lists.size() * sizeof(lists[0])));
}

}  // namespace

Mesh::Prepared& Mesh::Prepare() {
    if (!prepared_) prepared_ = std::make_unique<Prepared>();
    if (prepared_->changes == changes_) return *prepared_;

    gpu::Open();
    // The binding of an index buffer belongs to the vertex array in use, so without this Send
    // would change the indices of some other mesh's array.
    gpu::UseVertexArray(0);
    prepared_->PutInOrder(geometry_, changes_);
    prepared_->Send(geometry_);
    // The array's offsets and the vertices at rest belong to the old geometry. AtRest makes both
    // again where it finds none.
    gpu::DeleteVertexArray(prepared_->vertexArray);
    gpu::DeleteBuffer(prepared_->moving);
    prepared_->changes = changes_;
    return *prepared_;
}

void Mesh::Prepared::Send(const Geometry& geometry) {
    std::vector<uint32_t> places(geometry.positions.size());
    // The reverse of order: if order is 2, 0, then vertex 2 gets place 0 and vertex 0 gets place
    // 1. Triangles are sent with these places in place of the geometry's own numbers.
    for (uint32_t place = 0; place < order.size(); ++place) places[order[place]] = place;

    size_t size = 0;
    for (size_t level = 0; level <= geometry.coarser.size(); ++level) {
        for (const auto& part : geometry.PartsAt(level)) size += BytesOf(part);
    }
    // One buffer takes the indices of all levels; each part remembers how many it has and at which
    // byte they begin.
    BufferRows rows(indices, GL_ELEMENT_ARRAY_BUFFER, size);
    levels.clear();
    for (size_t level = 0; level <= geometry.coarser.size(); ++level) {
        std::vector<Part>& parts = levels.emplace_back();
        for (const auto& part : geometry.PartsAt(level))
            parts.push_back({GLsizei(part.size()), rows.Add(InOrder(places, part))});
    }
    auto uv = InOrder(geometry.uv, order);
    auto colors = InOrder(geometry.colors, order);
    auto tangents = InOrder(geometry.tangents, order);
    // NewVertexArray works out the same offsets from the order uv, colors, tangents, so the two
    // must change together.
    BufferRows stillRows(still, GL_ARRAY_BUFFER, BytesOf(uv, colors, tangents));
    stillRows.Add(uv);
    stillRows.Add(colors);
    stillRows.Add(tangents);
}

void Mesh::Prepared::PutInOrder(const Geometry& geometry, uint32_t geometryChanges) {
    if (std::exchange(orderChanges, geometryChanges) == geometryChanges) return;
    order.clear();
    needed.assign(geometry.coarser.size() + 1, 0);
    std::vector<bool> isKnown(geometry.positions.size());
    // Goes from the coarsest level to the finest, adding vertices not yet seen. If the coarse
    // level uses 5, 2, 7 and the fine one also 0 and 1, the order is 5, 2, 7, 0, 1 and needed is
    // 5, 3. Vertices without a triangle are left out and never sent.
    for (size_t level = needed.size(); level-- > 0;) {
        for (const auto& part : geometry.PartsAt(level)) {
            for (uint32_t vertex : part) {
                if (isKnown[vertex]) continue;
                isKnown[vertex] = true;
                order.push_back(vertex);
            }
        }
        needed[level] = uint32_t(order.size());
    }
}

void Mesh::Prepared::SendAtRest(const Geometry& geometry) {
    std::vector<SkinVertex> rest = SkinVerticesOf(geometry);
    std::vector<SentVertex> vertices;
    vertices.reserve(order.size());
    for (uint32_t vertex : order) vertices.push_back(Packed(rest[vertex]));
    BufferRows(moving, GL_ARRAY_BUFFER, BytesOf(vertices)).Add(vertices);
}

GLuint Mesh::Prepared::AtRest(const Geometry& geometry) {
    if (vertexArray) return vertexArray;
    gpu::UseVertexArray(0);
    // ReadyMesh may have sent these vertices already.
    if (!moving) SendAtRest(geometry);
    return vertexArray = NewVertexArray(moving, geometry);
}

Mesh::Prepared& Mesh::PrepareSkin() {
    if (!prepared_) prepared_ = std::make_unique<Prepared>();
    prepared_->PrepareSkin(geometry_, changes_);
    return *prepared_;
}

void Mesh::Prepared::PrepareSkin(const Geometry& geometry, uint32_t geometryChanges) {
    // This count is separate from those of the order and the buffers, so skinning data can be made
    // with or without them.
    if (std::exchange(skinChanges, geometryChanges) == geometryChanges) return;
    skin = SkinVerticesOf(geometry);
    reaches = ReachesOf(geometry);
    boxesByBone = BoxesByBone(geometry);
}

// The data was made under count 1, while a mesh built from geometry is already at 2, so the counts
// are set to the mesh's or the work would be done again. Only what exists is marked: without an
// index buffer, Prepare still has to send, but finds the order done. The mesh must hold the same
// geometry.
void Mesh::Prepared::Give(std::unique_ptr<Prepared> prepared, Mesh& mesh) {
    prepared->orderChanges = mesh.changes_;
    if (prepared->skinChanges) prepared->skinChanges = mesh.changes_;
    if (prepared->indices) prepared->changes = mesh.changes_;
    mesh.prepared_ = std::move(prepared);
}

ReadyMesh::ReadyMesh(const Geometry& geometry) : prepared_(std::make_unique<Mesh::Prepared>()) {
    Check(geometry);
    prepared_->PutInOrder(geometry, 1);
    bool isMoved = !geometry.weights.empty();
    if (isMoved) prepared_->PrepareSkin(geometry, 1);
    // Without GL the order and the skinning data are still made; Prepare sends the buffers later.
    if (!gpu::IsOpen()) return;
    gpu::WorkerContext context;
    prepared_->Send(geometry);
    // Moved vertices are not sent at rest ahead of time; AtRest does so if asked. No vertex array
    // is made here, because GL contexts share buffers but not vertex arrays.
    if (!isMoved) prepared_->SendAtRest(geometry);
}

// After GiveTo there is nothing left to post. The shared_ptr lets the lambda be copied, which a
// captured unique_ptr would not.
ReadyMesh::~ReadyMesh() {
    // Buffers end on the main thread.
    if (prepared_) Post([unused = std::shared_ptr(std::move(prepared_))] {});
}

// Good for one call, as it leaves prepared_ empty and Give reads through it.
void ReadyMesh::GiveTo(Mesh& mesh) { Mesh::Prepared::Give(std::move(prepared_), mesh); }

GLuint Mesh::Prepared::NewVertexArray(GLuint movingRows, const Geometry& geometry) const {
    constexpr GLsizei stride = sizeof(SentVertex);
    constexpr size_t behindPlace = 3 * sizeof(float);
    // Counts by order and not by positions, since only ordered vertices were sent. For 100
    // vertices with uv and colors, colors begin at byte 800 and tangents at 1200. A list that is
    // absent takes no room and gets 0 components below.
    size_t colors = geometry.uv.empty() ? 0 : order.size() * sizeof(Vector2);
    size_t tangents = colors + (geometry.colors.empty() ? 0 : order.size() * sizeof(Color32));
    return gpu::NewVertexArray(
        {
            {movingRows, gpu::AtPosition, 3, GL_FLOAT, stride, 0},
            {movingRows, gpu::AtNormal, 4, GL_INT_2_10_10_10_REV, stride, behindPlace},
            {still, gpu::AtUv, geometry.uv.empty() ? 0 : 2, GL_FLOAT, sizeof(Vector2), 0},
            {still, gpu::AtColor, geometry.colors.empty() ? 0 : 4, GL_UNSIGNED_BYTE,
             sizeof(Color32), colors},
            {still, gpu::AtTangent, geometry.tangents.empty() ? 0 : 4, GL_FLOAT, sizeof(Vector4),
             tangents},
        },
        indices);
}

Mesh::Prepared::~Prepared() {
    gpu::DeleteVertexArray(vertexArray);
    gpu::DeleteBuffer(indices);
    gpu::DeleteBuffer(moving);
    gpu::DeleteBuffer(still);
}

}  // namespace engine
