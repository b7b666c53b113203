/*
 * Moves figures' vertices by shapes and bones on the processor and draws them from a buffer for
 * each figure. `OnGather` lists the figures that are seen; `MoveGathered` then updates their
 * poses, maps their buffers, lets jobs fill them and tells the screen frame how far points have
 * gone; `OnDraw` uses the result. `Skin` remembers what was sent, so an unchanged figure costs no
 * new vertices. `Vertex` and `Bake` share its pose but move vertices at once, into memory of their
 * own.
 */
#include "engine/graphics/SkinnedModel.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "engine/base/Record.h"
#include "engine/graphics/Prepared.h"
#include "engine/graphics/ScreenFrame.h"
#include "engine/graphics/Skinning.h"
#include "engine/jobs/Jobs.h"
#include "engine/scene/SceneObject.h"

ENGINE_COMPONENT(engine::SkinnedModel, "SkinnedModel", bones, root, shapeWeights)

namespace engine {

/// What a figure keeps from one picture to the next, to do nothing when nothing changed.
struct SkinnedModel::Skin {
    /// The mesh that all this was made for.
    uint32_t mesh = 0;
    uint32_t meshChanges = 0;

    // Which object stood for a bone, and its count of moves, when the matrix was made. While both
    // are the same, the matrix still holds.
    struct BonePlace {
        uint32_t id = 0;
        uint32_t moves = 0;
        bool operator==(const BonePlace&) const = default;
    };
    std::vector<BonePlace> places;
    std::vector<BoneMatrix> matrices;

    bool byOneBone = false;
    std::vector<float> weights;
    /// The mesh's vertices with the shapes; empty while no shape has a weight.
    std::vector<SkinVertex> shaped;

    /// Counts up with each change of the above.
    uint32_t pose = 1;
    // Differs from the first `pose`, so that the first `Begin` sends vertices.
    uint32_t sentPose = 0;
    /// The finest level that the sent vertices are enough for.
    size_t sentLevel = 0;
    // Already listed for moving, so a second view doesn't list it again.
    bool isGathered = false;
    GLuint buffer = 0;
    // In vertices, not bytes. 0 makes the next `Begin` ask for new memory.
    size_t room = 0;
    /// Around the sent vertices, where those are.
    PlaceBox box;

    /// As it was when it last told its looks, and how far its points had gone by then.
    struct Told {
        uint32_t pose = 0;
        std::vector<BoneMatrix> matrices;
        std::vector<float> weights;
        bool byOneBone = false;
        double way = 0;
    } told;

    GLuint vertexArray = 0;

    Skin() = default;
    Skin(const Skin&) = delete;
    Skin& operator=(const Skin&) = delete;
    ~Skin() { Forget(); }

    void Forget() {
        gpu::DeleteVertexArray(vertexArray);
        gpu::DeleteBuffer(buffer);
        room = 0;
    }
    void Update(SkinnedModel& model);
    /// Hands out the work of moving the vertices, if anything changed.
    void Begin(SkinnedModel& model);
    void UpdateMesh(engine::Mesh& newMesh);
    void UpdateBones(const SkinnedModel& model);
    void UpdateShapes(engine::Mesh& mesh, const std::vector<float>& wanted);
    /// How far its points have gone since it was first asked, at most.
    double Way(engine::Mesh& of);
    void TellLooks(SkinnedModel& model);
    std::span<const SkinVertex> Vertices(const engine::Mesh::Prepared& prepared) const {
        return shaped.empty() ? prepared.skin : shaped;
    }
};

namespace {

BoneMatrix ToBoneMatrix(const Matrix4& matrix) {
    BoneMatrix bone;
    for (int i = 0; i < 4; ++i)
        bone.columns[i] = {matrix[i].x, matrix[i].y, matrix[i].z, matrix[i].w};
    return bone;
}

Matrix4 ToMatrix(const BoneMatrix& bone) {
    Matrix4 matrix;
    for (int i = 0; i < 4; ++i)
        matrix[i] = {bone.columns[i].x, bone.columns[i].y, bone.columns[i].z, bone.columns[i].w};
    return matrix;
}

Vector3 ToVector(Float4 value) { return {value.x, value.y, value.z}; }

}  // namespace

// The mesh comes first: a new one clears the places and weights, so that the steps after it work
// everything out anew.
void SkinnedModel::Skin::Update(SkinnedModel& model) {
    UpdateMesh(*model.mesh);
    UpdateBones(model);
    UpdateShapes(*model.mesh, model.shapeWeights);
    if (std::exchange(byOneBone, model.byOneBone) != model.byOneBone) ++pose;
}

void SkinnedModel::Skin::UpdateMesh(engine::Mesh& newMesh) {
    // The count of changes alone wouldn't do, as two meshes may have the same.
    if (std::pair(mesh, meshChanges) == std::pair(newMesh.Id(), newMesh.Changes())) return;
    mesh = newMesh.Id();
    meshChanges = newMesh.Changes();
    newMesh.PrepareSkin();
    places.clear();
    weights.clear();
    shaped.clear();
    Forget();
    ++pose;
}

void SkinnedModel::Skin::UpdateBones(const SkinnedModel& model) {
    const std::vector<Matrix4>& bindPoses = model.mesh->Read().bindPoses;
    places.resize(bindPoses.size());
    matrices.resize(bindPoses.size());
    bool moved = false;
    for (size_t i = 0; i < bindPoses.size(); ++i) {
        const SceneObject* bone = i < model.bones.size() ? model.bones[i].Get() : nullptr;
        // A bone that is missing or gone is replaced by the figure's own object, so its vertices
        // stay with the figure.
        if (!bone) bone = &model.Object();
        const Matrix4& world = bone->ToWorld();
        BonePlace place{bone->Id(), bone->Moves()};
        if (places[i] == place) continue;
        places[i] = place;
        // The bind pose leads from the mesh to the bone, and `world` from there into the world, so
        // vertices moved by bones come out in world coordinates.
        matrices[i] = ToBoneMatrix(world * bindPoses[i]);
        moved = true;
    }
    if (moved) ++pose;
}

// Changes `shaped` in place: it sets back the vertices that the old weights had touched, then adds
// the shapes with their new weights. Weights that `wanted` doesn't have count as 0.
void SkinnedModel::Skin::UpdateShapes(engine::Mesh& mesh, const std::vector<float>& wanted) {
    weights.resize(mesh.ShapeCount());
    auto weightOf = [&](size_t shape) { return shape < wanted.size() ? wanted[shape] : 0.0F; };
    bool changed = false;
    bool any = false;
    for (size_t i = 0; i < weights.size(); ++i) {
        changed |= weights[i] != weightOf(i);
        any |= weightOf(i) != 0;
    }
    if (!changed) return;
    ++pose;
    const std::vector<SkinVertex>& rest = mesh.PrepareSkin().skin;
    if (!any) {
        shaped.clear();
    } else if (shaped.empty()) {
        shaped = rest;
    }
    // Without a shape to apply, the mesh's own vertices serve, and the weights are remembered as
    // 0.
    if (shaped.empty()) {
        std::ranges::fill(weights, 0.0F);
        return;
    }
    // Still goes by the old weights, so a shape that falls from 50 to 0 is taken out here and not
    // added below. Everything is set back before anything is added, because shapes may share
    // vertices and a later reset would undo an earlier shape.
    for (size_t i = 0; i < weights.size(); ++i) {
        if (weights[i] == 0) continue;
        for (uint32_t vertex : mesh.ShapeAt(i).indices) shaped[vertex] = rest[vertex];
    }
    for (size_t i = 0; i < weights.size(); ++i) {
        weights[i] = weightOf(i);
        // Weights are percentages: 50 adds half of the shape.
        if (weights[i] != 0) AddShape(shaped, mesh.ShapeAt(i), weights[i] / 100);
    }
}

SkinnedModel::SkinnedModel() : skin_(std::make_unique<Skin>()) {}
SkinnedModel::~SkinnedModel() = default;

float SkinnedModel::ShapeWeight(size_t shape) const {
    return shape < shapeWeights.size() ? shapeWeights[shape] : 0;
}

// Takes effect with the next `Update`, which compares the weights with those it applied last.
void SkinnedModel::SetShapeWeight(size_t shape, float weight) {
    if (!mesh || shape >= mesh->ShapeCount()) {
        throw std::out_of_range(Object().Path() + " has no shape " + std::to_string(shape));
    }
    if (shape >= shapeWeights.size()) shapeWeights.resize(mesh->ShapeCount());
    shapeWeights[shape] = weight;
}

// Works from the current pose, whether or not the figure was drawn, and moves just this one
// vertex. Without bone weights the result is still in the object's own space and is placed in the
// world at the end.
Vector3 SkinnedModel::Vertex(size_t vertex) {
    if (!mesh || vertex >= mesh->Read().positions.size()) {
        throw std::out_of_range(Object().Path() + " has no vertex " + std::to_string(vertex));
    }
    skin_->Update(*this);
    const std::vector<BoneWeights>& weights = mesh->Read().weights;
    SkinVertex moved;
    MoveVertices(skin_->Vertices(mesh->PrepareSkin()).subspan(vertex, 1),
                 weights.empty() ? std::span(weights) : std::span(weights).subspan(vertex, 1),
                 skin_->matrices, &moved, byOneBone);
    return weights.empty() ? Object().PointToWorld(ToVector(moved.position))
                           : ToVector(moved.position);
}

void SkinnedModel::Bake(engine::Mesh& into) {
    if (!mesh) throw std::logic_error(Object().Path() + " has no mesh to bake");
    skin_->Update(*this);
    const Geometry& geometry = mesh->Read();
    std::vector<SkinVertex> moved(geometry.positions.size());
    MoveVertices(skin_->Vertices(mesh->PrepareSkin()), geometry.weights, skin_->matrices,
                 moved.data(), byOneBone);

    // Vertices moved by bones are in the world. This takes them back by position and rotation but
    // not by scale, so a figure of scale 2 gives a mesh twice as large, to be shown at scale 1.
    // Without bones they never left the object's space.
    Matrix4 back(1);
    if (!geometry.weights.empty()) {
        back = Inverse(Placement(Object().Position(), Object().Rotation(), Vector3(1)));
    }
    Geometry baked;
    baked.uv = geometry.uv;
    baked.colors = geometry.colors;
    baked.parts = geometry.parts;
    for (const SkinVertex& vertex : moved) {
        baked.positions.emplace_back(back * Vector4(ToVector(vertex.position), 1));
        // The 0 keeps the position out of a direction. A normal without length stays as it is, as
        // dividing by 0 would spoil it.
        Vector3 normal(back * Vector4(ToVector(vertex.normal), 0));
        float length = glm::length(normal);
        baked.normals.push_back(length > 0 ? normal / length : normal);
    }
    into.Write(std::move(baked));
}

// Puts a sphere around what each bone reaches and joins them, without moving a vertex. So it can
// be asked before the pose is updated, as `OnGather` does.
Bounds SkinnedModel::Box() const {
    if (!mesh || mesh->Read().weights.empty()) return Model::Box();
    const std::vector<BoneReach>& reaches = mesh->PrepareSkin().reaches;
    Vector3 min(1e30F);
    Vector3 max(-1e30F);
    for (size_t i = 0; i < reaches.size(); ++i) {
        if (reaches[i].radius < 0) continue;
        const SceneObject* bone = i < bones.size() ? bones[i].Get() : nullptr;
        const Matrix4& world = (bone ? *bone : Object()).ToWorld();
        Vector3 center(world * Vector4(reaches[i].center, 1));
        // The squared lengths of the three axes; the greatest counts, so that the sphere is large
        // enough. Scales of 1, 3 and 2 give 1, 9 and 4, and a radius 3 times as large.
        float scale = std::max({glm::dot(world[0], world[0]), glm::dot(world[1], world[1]),
                                glm::dot(world[2], world[2])});
        float radius = reaches[i].radius * std::sqrt(scale);
        min = glm::min(min, center - radius);
        max = glm::max(max, center + radius);
    }
    // `min` is still above `max` when no bone counted.
    return min.x > max.x ? Model::Box() : Bounds::Of(min, max);
}

// --- Drawing

namespace {

/// A run of one figure's vertices: what a worker takes at a time.
struct Work {
    std::span<const uint32_t> which;
    std::span<const SkinVertex> vertices;
    std::span<const BoneWeights> weights;
    std::span<const BoneMatrix> bones;
    SentVertex* moved;
    bool byOneBone;
    // Each run has a box of its own, so workers share nothing that they write; they are joined
    // into `boxOfAll` afterwards.
    PlaceBox box;
    PlaceBox* boxOfAll;
};

struct Gathered {
    std::vector<Ref<SkinnedModel>> models;
    std::vector<Work> works;
    std::vector<GLuint> buffers;
};
// `OnGather` fills the models, `Skin::Begin` the works and buffers. `MoveGathered` leaves them
// empty for the next frame.
Global<Gathered> gathered;

}  // namespace

void SkinnedModel::OnGather(const View& view, DrawList& list) {
    // `Gather` has to run for every view. The mark is set only if it succeeds, and lets the figure
    // into the list once, however many views see it.
    if (!Gather(view, list, Box()) || std::exchange(skin_->isGathered, true)) return;
    gathered->models.emplace_back(*this);
}

namespace {

// The buffers are mapped since `Begin`. They are unmapped only after the workers are done, and
// before drawing, since GL refuses to draw from a mapped buffer.
void MoveVerticesOfAll() {
    if (gathered->buffers.empty()) return;
    Jobs::Each(gathered->works.size(), [works = gathered->works.data()](size_t i) {
        Work& work = works[i];
        work.box = MoveSomeVertices(work.which, work.vertices, work.weights, work.bones, work.moved,
                                    work.byOneBone);
    });
    for (const Work& work : gathered->works) work.boxOfAll->Add(work.box);
    for (GLuint buffer : gathered->buffers) {
        glBindBuffer(GL_ARRAY_BUFFER, buffer);
        glUnmapBuffer(GL_ARRAY_BUFFER);
    }
    gathered->works.clear();
    gathered->buffers.clear();
}

}  // namespace

// Belongs between gathering and drawing. The work of all figures is collected before any of it
// starts, so that the jobs can share it out among them.
void SkinnedModel::MoveGathered() {
    // Their buffers have to be waited for.
    if (!gathered->models.empty()) gpu::HandOver();
    for (const Ref<SkinnedModel>& model : gathered->models) {
        if (model) model->skin_->Begin(*model);
    }
    MoveVerticesOfAll();
    // Has to come after the moving, which fills the boxes that are told here. Figures that didn't
    // change tell their looks as well.
    if (gpu::ScreenFrame::Now().Asks()) {
        for (const Ref<SkinnedModel>& model : gathered->models) {
            if (model && model->mesh) model->skin_->TellLooks(*model);
        }
    }
    gathered->models.clear();
}

void SkinnedModel::Skin::Begin(SkinnedModel& model) {
    isGathered = false;
    if (!model.mesh) return;
    Update(model);
    // A smaller level is finer. Vertices sent for level 0 also do for level 2, but going from 2 to
    // 0 sends them again even in the same pose.
    if (sentPose == pose && sentLevel <= model.level_) return;
    sentPose = pose;
    sentLevel = model.level_;

    const Geometry& geometry = model.mesh->Read();
    engine::Mesh::Prepared& prepared = model.mesh->Prepare();
    std::span<const SkinVertex> rest = Vertices(prepared);
    // The vertices that a level needs stand at the front of `order`, and `needed` tells how many
    // they are.
    auto which = std::span(prepared.order).first(prepared.needed[sentLevel]);
    if (which.empty()) return;
    if (!buffer) {
        gpu::UseVertexArray(0);
        buffer = gpu::NewBuffer();
        vertexArray = prepared.NewVertexArray(buffer, geometry);
    }
    glBindBuffer(GL_ARRAY_BUFFER, buffer);
    auto bytes = GLsizeiptr(which.size() * sizeof(SentVertex));
    // The same count as last time maps the old memory again; another count asks for new memory.
    if (std::exchange(room, which.size()) != which.size()) {
        glBufferData(GL_ARRAY_BUFFER, bytes, nullptr, GL_STREAM_DRAW);
        gpu::TakesLong();
        gpu::HandOver();
    }
    // The workers write straight into the driver's memory.
    auto* moved = static_cast<SentVertex*>(glMapBufferRange(
        GL_ARRAY_BUFFER, 0, bytes, GL_MAP_WRITE_BIT | GL_MAP_INVALIDATE_BUFFER_BIT));
    if (!moved) throw std::runtime_error("no memory for a figure's vertices");
    gathered->buffers.push_back(buffer);

    // 6000 vertices make runs of 2560, 2560 and 880.
    constexpr size_t atATime = 2560;
    box = {};
    for (size_t at = 0; at < which.size(); at += atATime) {
        // These are views into the mesh and this skin, so neither may change before
        // `MoveVerticesOfAll` is through.
        gathered->works.push_back({which.subspan(at, std::min(atATime, which.size() - at)),
                                   rest,
                                   geometry.weights,
                                   matrices,
                                   moved + at,
                                   byOneBone,
                                   {},
                                   &box});
    }
}

// Adds up the most that a point can have moved with each change of pose. The sum doesn't shrink,
// so a figure that moves away and comes back still counts as changed.
double SkinnedModel::Skin::Way(engine::Mesh& of) {
    if (std::exchange(told.pose, pose) == pose) return told.way;
    float byBones = 0;
    float byShapes = 0;
    bool isOther = told.matrices.size() != matrices.size() ||
                   told.weights.size() != weights.size() || told.byOneBone != byOneBone;
    const std::vector<Bounds>& boxes = of.PrepareSkin().boxesByBone;
    // Bones count by the greatest way, since a vertex blended between them goes no farther than
    // the one that moves it most. Shapes are added up below, as several may push the same vertex.
    for (size_t i = 0; !isOther && i < matrices.size(); ++i) {
        Matrix4 before = ToMatrix(told.matrices[i]);
        Matrix4 now = ToMatrix(matrices[i]);
        if (before == now || boxes[i] == Bounds()) continue;
        // Never nothing: what has moved looks another way.
        byBones = std::max({byBones, 1e-6F, FarthestWay(before, now, boxes[i])});
    }
    for (size_t i = 0; !isOther && i < weights.size(); ++i) {
        // From 20 to 70 is a change of 0.5; with a farthest offset of 0.1 that adds 0.05.
        float change = std::abs(weights[i] - told.weights[i]) / 100;
        if (change == 0) continue;
        float farthest = 0;
        for (const Vector3& by : of.ShapeAt(i).positions)
            farthest = std::max(farthest, glm::length(by));
        byShapes += change * farthest;
    }
    told.matrices = matrices;
    told.weights = weights;
    told.byOneBone = byOneBone;
    // When the counts or the blending differ, the poses can't be compared, and a whole metre is
    // added instead.
    return told.way += isOther ? 1 : byBones + byShapes;
}

void SkinnedModel::Skin::TellLooks(SkinnedModel& model) {
    Bounds around = box.ToBounds();
    // Without bones the sent vertices, and so their box, are in the object's own space.
    if (model.mesh->Read().weights.empty()) around = BoxAt(around, model.Object().ToWorld());
    gpu::ScreenFrame::Now().Move(model.Id(), around, Way(*model.mesh));
}

// Takes the vertices that `MoveGathered` has put into the buffer for this frame.
void SkinnedModel::OnDraw(uint32_t part) {
    static const Matrix4 inTheWorld(1);
    const Matrix4& own = Object().ToWorld();
    bool moved = !mesh->Read().weights.empty();
    // Vertices moved by bones are drawn with the identity, which doesn't show that the object is
    // mirrored. A negative determinant tells it, and it is passed on separately.
    bool mirrored = moved && glm::determinant(glm::mat3(own)) < 0;
    gpu::Run(skin_->vertexArray, mesh->Prepare().levels[level_][part],
             {*materials[part], -1, moved ? inTheWorld : own, Object().Layer(), nullptr, mirrored});
}

}  // namespace engine
