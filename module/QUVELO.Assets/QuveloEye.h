#pragma once

#include <cstdint>
#include <span>

#include "engine/base/Json.h"
#include "engine/graphics/Material.h"
#include "module/QUVELO.Assets/Apng.h"

/// How an eye with a lens looks: the picture of its iris, and values for the eye's shader, which travel with it in the
/// same PNG.
class QuveloEye : public engine::Asset {
public:
    engine::Shared<engine::Texture> texture;
    /// By the names that the shader gives them: numbers, and colours as {r, g, b, a}.
    engine::Json values;

    /// None for a picture that is no eye.
    static engine::Shared<QuveloEye> Create(std::span<const uint8_t> png);
    /// A copy of the usual eye's material with this look.
    engine::Shared<engine::Material> MakeMaterial(const engine::Material& usual) const;

    /// To stand in the picture's file. Values that are missing are written as 0.
    Quvelo::APNG::APNGEncoder::Chunk ToChunk() const;
};
