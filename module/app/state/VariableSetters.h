#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/scene/Routine.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/app/state/SharedVariable.h"

namespace VezeZurozu::Net {

/// Shows a variable without code: its present value when it first appears, then each change until its end,
/// also while it is disabled or hidden.
template <typename Variable, typename T>
class VariableSetter : public engine::Component {
public:
    static constexpr int Order = -1;
    engine::Shared<Variable> value;

    void OnEnable() override {
        if (follows_ || !value || !HasTarget()) return;
        follows_ = true;
        if constexpr (std::derived_from<Variable, BoolVariable>) value->Register();
        // Who heard of it before, such as a script of the map, may have set another one since.
        value->OnChanged.Add(*this, [this](const T& /*told*/) { UpdateValue(value->value()); });
        UpdateValue(value->value());
    }
    void OnDestroy() override {
        if constexpr (std::derived_from<Variable, BoolVariable>) {
            if (follows_ && value) value->Unregister();
        }
    }

    virtual void UpdateValue(const T& newValue) = 0;

protected:
    virtual bool HasTarget() = 0;

private:
    bool follows_ = false;
};

// --- Those that hand the value to whatever a template ties to "target"

template <typename Variable, typename T>
class EventVariableSetter : public VariableSetter<Variable, T> {
public:
    engine::Event<T> target;
    void UpdateValue(const T& newValue) override { target.Raise(newValue); }

protected:
    bool HasTarget() override { return !target.Empty(); }
};

/// Of every kind of bool, also of conditions.
class BoolVariableSetter : public EventVariableSetter<BoolVariable, bool> {
public:
    bool invert = false;
    void UpdateValue(const bool& newValue) override { target.Raise(newValue != invert); }
};
class MultiBoolVariableSetter : public BoolVariableSetter {};
class IntVariableSetter : public EventVariableSetter<IntVariable, int32_t> {};
class FloatVariableSetter : public EventVariableSetter<FloatVariable, float> {};
class StringVariableSetter : public EventVariableSetter<StringVariable, std::string> {};
class Vector2VariableSetter : public EventVariableSetter<Vector2Variable, engine::Vector2> {};

// --- Those that change a graphic: the one they name, else that of their own object

template <typename Variable, typename T, typename Kind>
class GraphicVariableSetter : public VariableSetter<Variable, T> {
public:
    engine::Ref<Kind> target;

protected:
    bool HasTarget() override {
        if (!target) target = this->Object().template Get<Kind>();
        return bool(target);
    }
};
template <typename Kind>
using StringGraphicSetter = GraphicVariableSetter<StringVariable, std::string, Kind>;

class BoolVariableColorSetter : public GraphicVariableSetter<BoolVariable, bool, engine::Graphic> {
public:
    engine::Color colorIfTrue;
    engine::Color colorIfFalse;
    void UpdateValue(const bool& newValue) override;
};

/// What isn't in the list changes nothing.
class StringVariableColorSetter : public StringGraphicSetter<engine::Graphic> {
public:
    struct COLOR {
        std::string name;
        engine::Color color;
    };
    std::vector<COLOR> colors;
    void UpdateValue(const std::string& newValue) override;
};

class StringVariableSpriteSetter : public StringGraphicSetter<engine::Picture> {
public:
    struct SPRITE {
        std::string name;
        engine::Shared<engine::Texture> sprite;
    };
    std::vector<SPRITE> sprites;
    void UpdateValue(const std::string& newValue) override;
};

class StringVariableEllipsisTextSetter : public StringGraphicSetter<engine::Label> {
public:
    /// At the end of a text that is cut to the label's width; without it none is.
    std::string ellipsis;
    void UpdateValue(const std::string& newValue) override;
};

/// The picture at an address.
class StringVariableTextureUrlSetter : public StringGraphicSetter<engine::Graphic> {
public:
    /// Hides its own object while there is no address.
    bool deactiveOnNullOrEmpty = false;
    void UpdateValue(const std::string& newValue) override;

protected:
    virtual void Show(const std::string& newValue);
};

}  // namespace VezeZurozu::Net

namespace QuveloWorld {

/// The same; what is no address names somebody who stands in the map.
class StringVariableThumbnailSetter : public VezeZurozu::Net::StringVariableTextureUrlSetter {
public:
    /// Puts the picture of the map's person with that key onto the graphic. The people of maps install it.
    using LoadThumbnail =
        std::function<engine::Routine(std::string key, engine::Ref<engine::Graphic> target)>;
    static LoadThumbnail& loadThumbnail();
    void UpdateValue(const std::string& newValue) override;

protected:
    void Show(const std::string& newValue) override;

private:
    engine::RoutineHandle coming_;
};

}  // namespace QuveloWorld
