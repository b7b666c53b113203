#pragma once

#include "engine/graphics/Image.h"

/// What Image.cpp chooses from, one .cpp for each file format.
namespace engine::detail {

Result<Image> PeekPng(std::span<const uint8_t> file);
Result<Image> DecodePng(std::span<const uint8_t> file, const DecodeOptions& options);
Result<Image> PeekJpeg(std::span<const uint8_t> file);
Result<Image> DecodeJpeg(std::span<const uint8_t> file, const DecodeOptions& options);

}  // namespace engine::detail
