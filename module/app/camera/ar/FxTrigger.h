#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/graphics/Model.h"
#include "engine/scene/Routine.h"

namespace Quvelo {
class QuveloBooth;
}

/// While the thing that carries it is shown, an avatar of its booth looks as if it were made of the same stuff.
class FxTrigger : public engine::Component {
public:
    /// How a material's name begins that leaves the avatar its own pictures.
    static constexpr std::string_view KeepMainTexPrefix = "keepTex_";

    struct FX {
        /// Of the thing, in the booth.
        std::string goName;
        int32_t slotNumber = 0;
    };
    /// One after the other, as soon as their things are there.
    static engine::Routine Load(std::vector<FX> effects, engine::Ref<Quvelo::QuveloBooth> booth);

    void OnEnable() override;
    void OnDisable() override;

private:
    bool Initialize(int slotNumber);

    struct Dressed {
        engine::Ref<engine::Model> model;
        std::vector<engine::Shared<engine::Material>> own;
    };
    int slot_ = -1;
    std::vector<Dressed> dressed_;
};
