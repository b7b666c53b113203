#include "module/QUVELO.Script/ScriptTweens.h"

#include <cmath>
#include <numbers>

#include "engine/base/Enum.h"
#include "engine/base/Json.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Material.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.Script/QuveloScriptContextComponent.h"
#include "module/QUVELO.Script/tweens/QuveloTweener.h"

ENGINE_ENUM(Quvelo::Utils::QuveloTweenEase, Unset, Linear, InSine, OutSine, InOutSine, InQuad,
            OutQuad, InOutQuad, InCubic, OutCubic, InOutCubic, InQuart, OutQuart, InOutQuart,
            InQuint, OutQuint, InOutQuint, InExpo, OutExpo, InOutExpo, InCirc, OutCirc, InOutCirc,
            InElastic, OutElastic, InOutElastic, InBack, OutBack, InOutBack, InBounce, OutBounce,
            InOutBounce, Flash, InFlash, OutFlash, InOutFlash, Default)
ENGINE_ENUM(Quvelo::Utils::QuveloRotateMode, Fast, FastBeyond360, WorldAxisAdd, LocalAxisAdd)

namespace QUVELO::Script {

using engine::Color;
using engine::Material;
using engine::Quaternion;
using engine::SceneObject;
using engine::ScriptClass;
using engine::ScriptObject;
using engine::ScriptValue;
using engine::Vector3;
using engine::Vector4;
using Quvelo::Utils::Eased;
using Quvelo::Utils::QuveloRotateMode;
using Quvelo::Utils::QuveloTweenEase;
using Quvelo::Utils::QuveloTweener;

namespace {

constexpr std::string_view axes = "XYZ";
constexpr size_t mostTweens = 10'000;

/// A script may leave the last arguments out.
template <typename T>
T Or(const ScriptValue& value, T other) {
    return value.Empty() ? other : value.As<T>();
}
QuveloRotateMode ModeIn(const ScriptValue& value) {
    return static_cast<QuveloRotateMode>(Or<int32_t>(value, 0));
}

ScriptValue Begin(engine::Tracked& target, float seconds, QuveloTweener::Step step,
                  const ScriptValue& ease = {}) {
    if (QuveloTweener::Count() >= mostTweens) throw std::length_error("there are too many tweens");
    auto& made = QuveloTweener::Begin(target, seconds, std::move(step));
    made.ease = static_cast<QuveloTweenEase>(
        Or<int32_t>(ease, static_cast<int32_t>(QuveloTweenEase::Default)));
    return ScriptObject{&tweener, made};
}

/// From what the value is at the beginning to `end`.
template <typename T>
QuveloTweener::Step To(T end, std::function<T()> get, std::function<void(T)> set) {
    return [=, start = std::optional<T>()](float share) mutable {
        if (!start) start = get();
        set(*start + (end - *start) * share);
    };
}
/// Adds up to `change`, whatever else moves the value meanwhile.
template <typename T>
QuveloTweener::Step By(T change, std::function<T()> get, std::function<void(T)> set,
                       bool snaps = false) {
    return [=, before = T{}](float share) mutable {
        const T now = snaps ? glm::round(change * share) : change * share;
        set(get() + (now - before));
        before = now;
    };
}

// --- Placement ---------------------------------------------------------------------------------------

/// A vector of an object's placement that tweens change.
struct Place {
    Vector3 (SceneObject::*get)() const;
    void (SceneObject::*set)(Vector3);
};
constexpr Place world{&SceneObject::Position, &SceneObject::SetPosition};
constexpr Place local{&SceneObject::LocalPosition, &SceneObject::SetLocalPosition};

QuveloTweener::Step MoveTo(SceneObject& self, Place place, Vector3 end, bool snaps) {
    return To<Vector3>(
        end, [&self, place] { return (self.*place.get)(); },
        [&self, place, snaps](Vector3 to) { (self.*place.set)(snaps ? glm::round(to) : to); });
}
/// Only that axis: others may move the rest.
QuveloTweener::Step MoveAxis(SceneObject& self, Place place, int axis, float end, bool snaps) {
    return To<float>(
        end, [&self, place, axis] { return (self.*place.get)()[axis]; },
        [&self, place, axis, snaps](float to) {
            Vector3 all = (self.*place.get)();
            all[axis] = snaps ? std::round(to) : to;
            (self.*place.set)(all);
        });
}
QuveloTweener::Step MoveBy(SceneObject& self, Place place, Vector3 way, bool snaps) {
    return By<Vector3>(
        way, [&self, place] { return (self.*place.get)(); },
        [&self, place](Vector3 to) { (self.*place.set)(to); }, snaps);
}

void AddMoves(ScriptClass& type) {
    type.Function("TweenMove",
                  [](SceneObject& self, Vector3 end, float seconds, ScriptValue snaps) {
                      return Begin(self, seconds, MoveTo(self, world, end, Or(snaps, false)));
                  })
        .Function(
            "TweenLocalMove",
            [](SceneObject& self, Vector3 end, float seconds, ScriptValue snaps, ScriptValue ease) {
                return Begin(self, seconds, MoveTo(self, local, end, Or(snaps, false)), ease);
            })
        .Function("TweenBlendableMoveBy",
                  [](SceneObject& self, Vector3 way, float seconds, ScriptValue snaps) {
                      return Begin(self, seconds, MoveBy(self, world, way, Or(snaps, false)));
                  })
        .Function("TweenBlendableLocalMoveBy",
                  [](SceneObject& self, Vector3 way, float seconds, ScriptValue snaps) {
                      return Begin(self, seconds, MoveBy(self, local, way, Or(snaps, false)));
                  });
    for (int axis = 0; axis < 3; axis++) {
        type.Function(std::string("TweenMove") + axes[size_t(axis)],
                      [axis](SceneObject& self, float end, float seconds, ScriptValue snaps) {
                          return Begin(self, seconds,
                                       MoveAxis(self, world, axis, end, Or(snaps, false)));
                      })
            .Function(std::string("TweenLocalMove") + axes[size_t(axis)],
                      [axis](SceneObject& self, float end, float seconds, ScriptValue snaps,
                             ScriptValue ease) {
                          return Begin(self, seconds,
                                       MoveAxis(self, local, axis, end, Or(snaps, false)), ease);
                      });
    }
}

/// Arcs of that height, one after the other, that carry the object to the end.
QuveloTweener::Step Jump(SceneObject& self, Vector3 end, float power, int jumps, bool snaps) {
    const auto halves = static_cast<float>(2 * std::max(jumps, 1));
    return [=, &self, start = std::optional<Vector3>()](float share) mutable {
        if (!start) start = self.Position();
        Vector3 now = *start + (end - *start) * share;
        if (snaps) now = glm::round(now);
        const float half = share * halves;
        const float up = std::fmod(half, 2.0F);
        now.y = start->y + power * Eased(QuveloTweenEase::OutQuad, up < 1 ? up : 2 - up) +
                (end.y - start->y) * Eased(QuveloTweenEase::OutQuad, share);
        self.SetPosition(now);
    };
}

void AddScales(ScriptClass& type) {
    const auto get = [](SceneObject& self) { return [&self] { return self.LocalScale(); }; };
    const auto set = [](SceneObject& self) {
        return [&self](Vector3 to) { self.SetLocalScale(to); };
    };
    type.Function("TweenScale",
                  [=](SceneObject& self, ScriptValue end, float seconds, ScriptValue ease) {
                      const auto* same = std::get_if<double>(&end.Get());
                      const Vector3 to = same ? Vector3(float(*same)) : end.As<Vector3>();
                      return Begin(self, seconds, To<Vector3>(to, get(self), set(self)), ease);
                  })
        .Function("TweenBlendableScaleBy", [=](SceneObject& self, Vector3 change, float seconds) {
            return Begin(self, seconds, By<Vector3>(change, get(self), set(self)));
        });
    for (int axis = 0; axis < 3; axis++) {
        type.Function(std::string("TweenScale") + axes[size_t(axis)],
                      [axis](SceneObject& self, float end, float seconds, ScriptValue ease) {
                          const auto write = [&self, axis](float to) {
                              Vector3 scale = self.LocalScale();
                              scale[axis] = to;
                              self.SetLocalScale(scale);
                          };
                          const auto read = [&self, axis] { return self.LocalScale()[axis]; };
                          return Begin(self, seconds, To<float>(end, read, write), ease);
                      });
    }
}

// --- Rotation ----------------------------------------------------------------------------------------

/// Turned so far: the short way there, or all the way around as the angles say.
Quaternion Turned(Vector3 angles, QuveloRotateMode mode, float share) {
    if (mode != QuveloRotateMode::Fast) return engine::FromAngles(angles * share);
    return glm::slerp(Quaternion(1, 0, 0, 0), engine::FromAngles(angles), share);
}

QuveloTweener::Step RotateTo(SceneObject& self, Vector3 angles, QuveloRotateMode mode) {
    struct Start {
        Quaternion rotation;
        Vector3 angles;
    };
    return [=, &self, start = std::optional<Start>()](float share) mutable {
        if (!start) start = Start{self.Rotation(), self.Angles()};
        switch (mode) {
            case QuveloRotateMode::FastBeyond360:
                self.SetRotation(
                    engine::FromAngles(start->angles + (angles - start->angles) * share));
                break;
            case QuveloRotateMode::WorldAxisAdd:
                self.SetRotation(engine::FromAngles(angles * share) * start->rotation);
                break;
            case QuveloRotateMode::LocalAxisAdd:
                self.SetRotation(start->rotation * engine::FromAngles(angles * share));
                break;
            default:
                self.SetRotation(glm::slerp(start->rotation, engine::FromAngles(angles), share));
        }
    };
}

/// Turns on from wherever the object is by now.
QuveloTweener::Step RotateBy(std::function<Quaternion(float)> turned,
                             std::function<Quaternion()> get, std::function<void(Quaternion)> set) {
    return [=, before = Quaternion(1, 0, 0, 0)](float share) mutable {
        const Quaternion now = turned(share);
        set(glm::normalize(now * engine::Inverse(before) * get()));
        before = now;
    };
}

/// Swings that die away. Without elasticity it never swings beyond where it came from.
Vector3 Punch(Vector3 angles, float swings, float elasticity, float share) {
    if (share >= 1) return {};
    const float left = 1 - share;
    const float swing = std::sin(share * swings * std::numbers::pi_v<float>) * left * left;
    return angles * (swing < 0 ? swing * elasticity : swing);
}

void AddRotations(ScriptClass& type) {
    const auto get = [](SceneObject& self) { return [&self] { return self.Rotation(); }; };
    const auto set = [](SceneObject& self) {
        return [&self](Quaternion to) { self.SetRotation(to); };
    };
    type.Function(
            "TweenRotate",
            [](SceneObject& self, Vector3 end, float seconds, ScriptValue mode, ScriptValue ease) {
                return Begin(self, seconds, RotateTo(self, end, ModeIn(mode)), ease);
            })
        .Function("TweenBlendableRotateBy",
                  [=](SceneObject& self, Vector3 angles, float seconds, ScriptValue mode) {
                      const auto turned = [angles, mode = ModeIn(mode)](float share) {
                          return Turned(angles, mode, share);
                      };
                      return Begin(self, seconds, RotateBy(turned, get(self), set(self)));
                  })
        .Function("TweenBlendableLocalRotateBy",
                  [](SceneObject& self, Vector3 angles, float seconds, ScriptValue mode) {
                      const auto turned = [angles, mode = ModeIn(mode)](float share) {
                          return Turned(angles, mode, share);
                      };
                      return Begin(self, seconds,
                                   RotateBy(
                                       turned, [&self] { return self.LocalRotation(); },
                                       [&self](Quaternion to) { self.SetLocalRotation(to); }));
                  })
        .Function("TweenBlendablePunchRotation",
                  [=](SceneObject& self, Vector3 angles, float seconds, ScriptValue vibrato,
                      ScriptValue elasticity) {
                      if (!(seconds > 0)) {
                          QuveloScriptContextComponent::Warn(
                              "a blendable punch rotation can't take 0 seconds: no tween");
                          return ScriptValue();
                      }
                      const float swings = std::max(2.0F, std::round(Or(vibrato, 10.0F) * seconds));
                      const auto turned = [=, back = Or(elasticity, 1.0F)](float share) {
                          return engine::FromAngles(Punch(angles, swings, back, share));
                      };
                      return Begin(self, seconds, RotateBy(turned, get(self), set(self)));
                  });
}

// --- Colours -----------------------------------------------------------------------------------------

Vector4 Numbers(Color color) { return {color.r, color.g, color.b, color.a}; }
Color ColorOf(Vector4 numbers) { return {numbers.x, numbers.y, numbers.z, numbers.w}; }

/// The last arguments of what is done to a material: a property's name, unless it is the main colour, and the time.
struct ColorPlace {
    engine::Property property = "_Color";
    float seconds = 0;
    bool isThere = true;

    ColorPlace(const Material& material, const ScriptValue& first, const ScriptValue& second) {
        if (const auto* name = std::get_if<std::string>(&first.Get())) {
            // Such a name stays for ever.
            QuveloScriptContextComponent::Keep(nullptr, *name, name->size());
            property = engine::Property(*name);
        }
        seconds = (second.Empty() ? first : second).As<float>();
        // Properties have no numbers here.
        const auto* number = second.Empty() ? nullptr : std::get_if<double>(&first.Get());
        isThere = !number && material.Has(property);
        if (isThere) return;
        const std::string name =
            number ? "property " + engine::Json(*number).Write() : std::string(property.Name());
        QuveloScriptContextComponent::Warn("the material has no " + name + ": no tween");
    }
    auto Get(Material& material) const {
        return [&material, property = property] { return Numbers(material.Color(property)); };
    }
    auto Set(Material& material) const {
        return [&material, property = property](Vector4 to) {
            material.SetColor(property, ColorOf(to));
        };
    }
};

ScriptValue MoveOnCanvas(SceneObject& self, float end, float seconds, ScriptValue snaps) {
    if (!engine::UiRect::Find(self)) throw std::invalid_argument("it stands on no canvas");
    const auto set = [&self, isWhole = Or(snaps, false)](float to) {
        auto& rect = engine::UiRect::Of(self);
        rect.SetPosition({rect.Position().x, isWhole ? std::round(to) : to});
    };
    const auto get = [&self] { return engine::UiRect::Of(self).Position().y; };
    return Begin(self, seconds, To<float>(end, get, set));
}

}  // namespace

void AddTransformTweens(ScriptClass& type) {
    AddMoves(type);
    AddScales(type);
    AddRotations(type);
    type.Function("TweenKill",
                  [](SceneObject& self, ScriptValue complete) {
                      return QuveloTweener::Kill(self, Or(complete, false));
                  })
        .Function("TweenJump",
                  [](SceneObject& self, Vector3 end, float power, int32_t jumps, float seconds,
                     ScriptValue snaps) {
                      return Begin(self, seconds, Jump(self, end, power, jumps, Or(snaps, false)));
                  })
        .Function("TweenAnchorPosY", MoveOnCanvas);
}

void AddMaterialTweens(ScriptClass& type) {
    type.Function("TweenColor",
                  [](Material& self, Vector4 end, ScriptValue first, ScriptValue second) {
                      const ColorPlace at(self, first, second);
                      if (!at.isThere) return ScriptValue();
                      return Begin(self, at.seconds, To<Vector4>(end, at.Get(self), at.Set(self)));
                  })
        .Function("TweenBlendableColor",
                  [](Material& self, Vector4 end, ScriptValue first, ScriptValue second) {
                      const ColorPlace at(self, first, second);
                      if (!at.isThere) return ScriptValue();
                      const Vector4 change = end - at.Get(self)();
                      return Begin(self, at.seconds,
                                   By<Vector4>(change, at.Get(self), at.Set(self)));
                  })
        .Function("TweenFade",
                  [](Material& self, float end, ScriptValue first, ScriptValue second) {
                      const ColorPlace at(self, first, second);
                      if (!at.isThere) return ScriptValue();
                      const auto get = [read = at.Get(self)] { return read().w; };
                      const auto set = [read = at.Get(self), write = at.Set(self)](float alpha) {
                          Vector4 color = read();
                          color.w = alpha;
                          write(color);
                      };
                      return Begin(self, at.seconds, To<float>(end, get, set));
                  })
        .Function("TweenKill", [](Material& self, ScriptValue complete) {
            return QuveloTweener::Kill(self, Or(complete, false));
        });
}

void AddLightTweens(ScriptClass& type) {
    type.Function("TweenBlendableColor", [](engine::Light& self, Vector4 end, float seconds) {
        return Begin(self, seconds,
                     By<Vector4>(
                         end - Numbers(self.color), [&self] { return Numbers(self.color); },
                         [&self](Vector4 to) { self.color = ColorOf(to); }));
    });
}

const ScriptClass tweener("QuveloTweener", [](ScriptClass& type) {
    // Nothing happens to one that is over; chains go on all the same.
    const auto setting = [&type](std::string name, auto set) {
        type.Function(std::move(name), [set](engine::Ref<engine::Tracked> self, ScriptValue to) {
            if (auto* tween = dynamic_cast<QuveloTweener*>(self.Get())) set(*tween, to);
            return ScriptObject{&tweener, self};
        });
    };
    setting("OnComplete", [](QuveloTweener& tween, const ScriptValue& call) {
        tween.completed = call.As<engine::ScriptFunction>();
    });
    setting("SetEase", [](QuveloTweener& tween, const ScriptValue& ease) {
        tween.ease = static_cast<QuveloTweenEase>(ease.As<int32_t>());
    });
    setting("SetId", [](QuveloTweener& tween, const ScriptValue& id) {
        const auto* object = std::get_if<ScriptObject>(&id.Get());
        const auto* text = std::get_if<std::string>(&id.Get());
        if (text) QuveloScriptContextComponent::Keep(&tween, "id", text->size());
        tween.idObject = object ? object->object : nullptr;
        tween.id = text ? *text : "";
    });
});

const ScriptClass tweens("QuveloTween", [](ScriptClass& type) {
    type.Function("Kill", [](std::string id) { return QuveloTweener::Kill(id); });
});

const ScriptClass tweensOfCanvases("QuveloTweenModuleUI", [](ScriptClass& type) {
    type.Function("TweenAnchorPosY",
                  [](ScriptObject target, float end, float seconds, ScriptValue snaps) {
                      auto* object = dynamic_cast<SceneObject*>(target.object.Get());
                      if (!object) throw std::invalid_argument("a Transform is expected");
                      return MoveOnCanvas(*object, end, seconds, std::move(snaps));
                  });
});

namespace {
template <typename E>
void AddNames(ScriptClass& type) {
    for (const auto& member : engine::EnumTableOf<E>().members) {
        type.Value(std::string(member.name), [value = member.value] { return value; });
    }
}
}  // namespace

const ScriptClass tweenEase("QuveloTweenEase", AddNames<QuveloTweenEase>);
const ScriptClass rotateMode("QuveloRotateMode", AddNames<QuveloRotateMode>);

}  // namespace QUVELO::Script
