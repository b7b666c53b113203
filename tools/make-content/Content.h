#pragma once

#include <cstdint>
#include <filesystem>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Json.h"
#include "engine/base/Ref.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/Mesh.h"
#include "tools/make-content/Skeleton.h"

/// Where the content goes.
void SetTarget(std::filesystem::path folder);
const std::filesystem::path& Target();
void Write(const std::string& path, std::string_view text);
void Write(const std::string& path, std::span<const uint8_t> bytes);
/// By the path's ending.
void Save(const std::string& path, const engine::Asset& asset);
void SavePicture(const std::string& path, engine::Image image);

/// Packs files that were written before, the most important one first, for those who download them.
void SaveBundle(const std::string& path, const std::vector<std::string>& files);

/// A material with one texture beside it, `path`.png.
void SaveMaterial(const std::string& path, const std::string& shader, float wrap, float rim,
                  const std::string& shade = "#FFFFFF");

/// A bone and all below it that are needed, as a template's objects.
engine::Json BoneTree(const std::vector<Bone>& bones, const std::vector<bool>& isNeeded,
                      size_t number = 1);
/// The template of something with the figure's bones: those, and a model on the child "skin".
engine::Json BonedTemplate(const std::string& name, const std::string& mesh,
                           const std::vector<std::string>& materials);
/// Adds the rest pose of the figure's bones.
void Bind(engine::Geometry& geometry);
