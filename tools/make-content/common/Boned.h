#pragma once

#include <string>
#include <vector>

#include "engine/base/Json.h"
#include "engine/graphics/Mesh.h"
#include "tools/make-content/common/Skeleton.h"

/// A bone and all below it that are needed, as a template's objects.
engine::Json BoneTree(const std::vector<Bone>& bones, const std::vector<bool>& isNeeded,
                      size_t number = 1);
/// The template of something with the figure's bones: those, and a model on the child "skin".
engine::Json BonedTemplate(const std::string& name, const std::string& mesh,
                           const std::vector<std::string>& materials);
/// Adds the rest pose of the figure's bones.
void Bind(engine::Geometry& geometry);
