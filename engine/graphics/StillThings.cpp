/*
 * Joins small models that share a material, a layer and a neighbourhood into one mesh, and takes
 * such a group apart once one of them changes. OnStart starts Join, which notes the state of each
 * candidate as a Thing, waits, and hands those that stayed the same to Joined. The originals are
 * hidden but kept. OnFrame compares them with the noted state through IsStill; Part removes the
 * joined object and shows the originals again, as it does for all groups in OnDisable.
 */
#include "engine/graphics/StillThings.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <tuple>

#include "engine/base/Record.h"
#include "engine/graphics/SkinnedModel.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Waits.h"

ENGINE_COMPONENT(engine::StillThings, "StillThings", patience)

namespace engine {

void Append(Geometry& all, const Geometry& from, const std::vector<uint32_t>& part,
            const Matrix4& place) {
    // From old index to new one. A vertex that several triangles share is added once, and one that
    // the part doesn't use is left out.
    std::vector<uint32_t> moved(from.positions.size(), UINT32_MAX);
    // The inverse transpose keeps normals upright on their surface even if the scale differs by
    // axis.
    glm::mat3 turn = glm::transpose(glm::inverse(glm::mat3(place)));
    auto take = [&](uint32_t vertex) {
        if (moved[vertex] != UINT32_MAX) return moved[vertex];
        // Fills in for lists that this mesh lacks, so that all lists stay as long as the
        // positions, whatever mix of meshes is joined.
        auto at = [vertex](const auto& list, auto otherwise) {
            return list.empty() ? otherwise : list[vertex];
        };
        all.positions.emplace_back(place * Vector4(from.positions[vertex], 1));
        all.normals.push_back(glm::normalize(turn * at(from.normals, Vector3(0, 1, 0))));
        all.uv.push_back(at(from.uv, Vector2()));
        all.colors.push_back(at(from.colors, Color32{255, 255, 255, 255}));
        return moved[vertex] = uint32_t(all.positions.size() - 1);
    };
    all.parts.resize(1);
    bool isMirrored = glm::determinant(glm::mat3(place)) < 0;
    for (size_t i = 0; i + 2 < part.size(); i += 3) {
        uint32_t corners[] = {take(part[i]), take(part[i + 1]), take(part[i + 2])};
        // Mirroring turns the triangles' winding around, and swapping two corners turns it back;
        // otherwise they would face the wrong way.
        if (isMirrored) std::swap(corners[1], corners[2]);
        all.parts[0].insert(all.parts[0].end(), std::begin(corners), std::end(corners));
    }
}

namespace {

/// Larger ones are worth a draw call of their own, and have coarser levels.
bool IsSmall(const Model& model) {
    constexpr size_t most = 1000;
    if (!model.Enabled() || !model.mesh || dynamic_cast<const SkinnedModel*>(&model)) return false;
    const Geometry& geometry = model.mesh->Read();
    return geometry.positions.size() <= most && geometry.parts.size() == 1 &&
           model.materials.size() == 1 && model.materials[0] &&
           model.materials[0]->Queue() < Queue::Transparent;
}

}  // namespace

StillThings::Thing::Thing(Model& model) : model(model), materials(model.materials) {
    model.Object().ToWorld();
    moves = model.Object().Moves();
    mesh = model.mesh.ToRef();
}

// Also false once the model is gone. ToWorld comes before Moves here as in the constructor, so
// that the two counts are comparable.
bool StillThings::Thing::IsStill() const {
    if (!model || !model->Enabled() || !model->Object().InScene()) return false;
    model->Object().ToWorld();
    return model->Object().Moves() == moves && model->materials == materials &&
           model->mesh.ToRef() == mesh;
}

void StillThings::OnStart() { Start(Join()); }

Routine StillThings::Join() {
    std::vector<Thing> things;
    for (Model* model : Object().GetAllBelow<Model>()) {
        if (IsSmall(*model)) things.emplace_back(*model);
    }
    co_await Seconds(patience);
    std::erase_if(things, [](const Thing& thing) { return !thing.IsStill(); });

    // What is seen together lies together.
    constexpr float side = 16;
    using Key = std::tuple<uint32_t, int, int, int>;
    std::map<Key, std::vector<Thing>> byPlace;
    for (Thing& thing : things) {
        Vector3 place = thing.model->Object().Position() / side;
        // Rounded down, not towards zero: x -8 and x 8 fall into cells -1 and 0, where a plain
        // cast would put both into 0. Height doesn't count.
        Key key{thing.materials[0].Id(), thing.model->Object().Layer(), int(std::floor(place.x)),
                int(std::floor(place.z))};
        byPlace[key].push_back(std::move(thing));
    }
    for (auto& [key, together] : byPlace) {
        constexpr size_t least = 4;
        // Asked again, since frames may have passed while earlier groups were joined. One changed
        // thing leaves its whole group unjoined.
        bool isStill = std::ranges::all_of(together, &Thing::IsStill);
        if (together.size() < least || !isStill) continue;
        groups_.push_back(Joined(std::move(together)));
        // One group a frame spreads the work of building meshes.
        co_await NextFrame{};
    }
}

StillThings::Group StillThings::Joined(std::vector<Thing> things) {
    Matrix4 home = Object().ToLocal();
    Geometry geometry;
    for (const Thing& thing : things) {
        const Geometry& from = thing.model->mesh->Read();
        // Through the world into this object's space, because the joined object becomes its child.
        Append(geometry, from, from.parts[0], home * thing.model->Object().ToWorld());
        Drawable& drawable = *thing.model;
        // Disabling the model instead would make IsStill false, and OnFrame would part the group.
        drawable.Hide();
    }
    auto& whole = SceneObject::Create("Still things", Object());
    whole.SetLayer(things[0].model->Object().Layer());
    whole.Add<Model>([&](Model& model) {
        model.mesh = Make<engine::Mesh>(std::move(geometry));
        // The first one's materials and layer serve for all: IsSmall admits a single material, and
        // Join groups by both.
        model.materials = things[0].materials;
    });
    return {std::move(things), whole};
}

void StillThings::Part(const Group& group) {
    if (group.whole) {
        group.whole->SetActive(false);
        Destroy(*group.whole);
    }
    for (const Thing& thing : group.things) {
        // A model that was disabled or left the scene must not reappear just because its group
        // ends.
        if (thing.model && thing.model->Enabled() && thing.model->Object().InScene())
            static_cast<Drawable&>(*thing.model).Show();
    }
}

void StillThings::OnFrame() {
    // The predicate runs exactly once for each group, so parting in it is not repeated. If one of
    // forty things moves, the other 39 are shown singly again too.
    std::erase_if(groups_, [](const Group& group) {
        if (std::ranges::all_of(group.things, &Thing::IsStill)) return false;
        Part(group);
        return true;
    });
}

void StillThings::OnDisable() {
    for (const Group& group : groups_) Part(group);
    // Forgets the groups, so that OnFrame can't part them a second time.
    groups_.clear();
}

}  // namespace engine
