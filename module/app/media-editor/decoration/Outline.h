#pragma once

#include <vector>

#include "engine/graphics/Model.h"

/// A line around what its object shows while it is enabled: of several avatars that is the chosen one.
class Outline : public engine::Component, public engine::Drawable {
public:
    static void Show(engine::SceneObject& object, bool isShown);

    void OnEnable() override { Drawable::Show(); }
    void OnDisable() override { Hide(); }
    void OnGather(const engine::View& view, engine::DrawList& list) override;
    void OnDraw(uint32_t item) override;

private:
    std::vector<engine::Model*> Models() const;

    struct Part {
        engine::Model* model;
        size_t number;
    };
    /// Of the present picture.
    std::vector<Part> parts_;
    engine::Shared<engine::Material> line_ = engine::Make<engine::Material>("Outline");
};
