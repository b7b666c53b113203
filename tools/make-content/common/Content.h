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

/// Where the content goes.
void SetTarget(std::filesystem::path folder);
const std::filesystem::path& Target();

/// Makes one part. What it wrote the last time and nobody writes any more is deleted, and one line names the files of
/// `content/` that take the place of its own. A part without makers only goes.
void MakePart(std::string_view part, std::span<void (*const)()> makers);
/// Those that have files there.
std::vector<std::string> MadeParts();

/// The place of a file that the part writes, for those who don't use the functions below.
std::filesystem::path NewFile(const std::string& path);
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
