#pragma once

#include "engine/graphics/Model.h"

namespace KIVRA {

/// A square that lies on the floor around its object, a metre wide. Its uv go from 0 to 1.
class FlatShape : public engine::Model {
public:
    void OnCreate();
};

}  // namespace KIVRA
