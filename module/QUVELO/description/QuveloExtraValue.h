#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "engine/base/Answer.h"
#include "engine/base/Math.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/Component.h"

/// Keeps the pixels that hold a wearable's extra values.
class QuveloSpriteHolder : public engine::Component {
public:
    engine::Shared<engine::Texture> sprite;
};

/// Numbers and a text that a wearable carries for the avatar's code. They lie in the pixels of a small texture, as a
/// record stream (MS-NRBF) of one object.
class QuveloExtraValue {
public:
    struct SerializedValue {
        std::vector<int32_t> IntValues;
        std::vector<int32_t> SecondIntValues;
        std::vector<float> FloatValues;
        std::vector<float> SecondFloatValues;
        std::vector<engine::Vector3> Vector3Values;
        std::vector<engine::Vector3> SecondVector3Values;
        std::string StringValue;

        friend bool operator==(const SerializedValue&, const SerializedValue&) = default;
    };
    SerializedValue Value;

    /// Adds a holder to the object, switched off.
    QuveloSpriteHolder& ReplaceToSpriteHolder(engine::SceneObject& object) const;
    /// The value stays when there is no sprite.
    engine::Result<> LoadFromSpriteHolder(const QuveloSpriteHolder* holder);

    static engine::Image EncodeToSprite(std::span<const uint8_t> payload);
};

class QuveloExtraValueParser {
public:
    /// Of a sprite's pixels.
    static engine::Result<QuveloExtraValue::SerializedValue> Parse(std::span<const uint8_t> bytes);
};
