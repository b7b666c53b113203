#pragma once

#include <vector>

#include "engine/graphics/Model.h"

namespace engine {

/// Adds a part of a mesh to a geometry of one part, moved to another place.
void Append(Geometry& all, const Geometry& from, const std::vector<uint32_t>& part,
            const Matrix4& place);

/// On the root of a map: small things below it that stand still are drawn together, by material and place. Each is its
/// own again as soon as one of those that it was joined with moves, hides or looks otherwise.
class StillThings : public Component {
public:
    /// Beginning so many seconds after the last one moved; who moves in that time is left alone.
    float patience = 2;

    void OnStart() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    /// A part of a model, as it was.
    struct Thing {
        Ref<Model> model;
        uint32_t moves = 0;
        std::vector<Shared<Material>> materials;
        Ref<engine::Mesh> mesh;

        explicit Thing(Model& model);
        bool IsStill() const;
    };
    struct Group {
        std::vector<Thing> things;
        Ref<SceneObject> whole;
    };
    Routine Join();
    Group Joined(std::vector<Thing> things);
    static void Part(const Group& group);

    std::vector<Group> groups_;
};

}  // namespace engine
