/*
 * Describes to scripts the parts of the engine they work with. Each class lists its values and
 * functions, and the table `rows` near the end ties classes to C++ types. ToScript and
 * GetComponent search that table from the top, so the order of rows decides as which class an
 * object appears. Objects travel as a pair of class and tracked object; on the way back ObjectIn
 * and Seen check what they were given and throw when it is of another type. What makes objects,
 * loads assets or keeps texts goes through the world's context, so it needs a world that runs.
 */
#include "module/QUVELO.Script/ScriptClasses.h"

#include "engine/animation/ClipPlayer.h"
#include "engine/animation/MotionPlayer.h"
#include "engine/audio/SoundSource.h"
#include "engine/base/Random.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Model.h"
#include "engine/graphics/Texture.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.Multiplay/Schema.h"
#include "module/QUVELO.Script/QuveloScriptContextComponent.h"
#include "module/QUVELO.Script/QuveloScriptInstance.h"
#include "module/QUVELO.Script/ScriptRoom.h"
#include "module/QUVELO.Script/ScriptTweens.h"
#include "module/QUVELO.Script/tweens/QuveloTweener.h"

namespace QUVELO::Script {

using engine::SceneObject;
using engine::ScriptClass;
using engine::ScriptFunction;
using engine::ScriptObject;
using engine::ScriptValue;
using engine::Tracked;
using engine::Vector2;
using engine::Vector3;
using engine::Vector4;

namespace {

// --- What classes have in common ---------------------------------------------------------------------

/// Colours are vectors for scripts.
template <typename T>
struct Seen {
    static T To(const T& value) { return value; }
    static T From(const T& value) { return value; }
    using Type = T;
};
template <>
struct Seen<engine::Color> {
    // Part by part, r to x up to a to w, without a change of range. From is the exact reverse, so
    // a colour that is read and set again stays the same.
    static Vector4 To(engine::Color color) { return {color.r, color.g, color.b, color.a}; }
    static engine::Color From(Vector4 value) { return {value.x, value.y, value.z, value.w}; }
    using Type = Vector4;
};
template <std::derived_from<engine::Asset> T>
struct Seen<engine::Shared<T>> {
    static ScriptValue To(const engine::Shared<T>& asset) { return ToScript(asset.Get()); }
    static engine::Shared<T> From(const ScriptValue& value) {
        // Nothing empties the field, so a script can take a texture or a clip away.
        if (value.Empty()) return {};
        // An asset that is gone by now gives null here and ends in the same exception as one of
        // another type.
        auto* asset = dynamic_cast<T*>(value.As<ScriptObject>().object.Get());
        if (!asset) throw std::invalid_argument("an asset of another type is expected");
        return engine::Shared<T>(asset);
    }
    using Type = ScriptValue;
};

/// A field that scripts read and write. The class is named when a base has the field.
template <typename Owner, typename Base, typename T>
void Field(ScriptClass& type, std::string name, T Base::* field) {
    using Form = Seen<T>;
    // Form::Type is what the setter takes: a float for a speed, a Vector4 for a colour, any value
    // for an asset, whose type is then checked in From.
    type.Value(
        name, [field](Owner& self) { return Form::To(self.*field); },
        [field, name](Owner& self, typename Form::Type to) {
            // Only texts are counted, as a script could make them as long as it likes. This comes
            // before the assignment: when Keep throws, the field still has its former text.
            if constexpr (std::same_as<T, std::string>)
                QuveloScriptContextComponent::Keep(&self, name, to.size());
            self.*field = Form::From(to);
        });
}

/// None for nothing.
SceneObject* ObjectIn(const ScriptValue& value) {
    if (value.Empty()) return nullptr;
    // An object that is gone gives null and so ends in the exception below, unlike nothing, which
    // is a valid answer.
    Tracked* given = value.As<ScriptObject>().object.Get();
    // A component stands for the object it sits on, so functions that want an object take either.
    if (auto* component = dynamic_cast<engine::Component*>(given)) return &component->Object();
    auto* object = dynamic_cast<SceneObject*>(given);
    if (!object) throw std::invalid_argument("an object of the scene is expected");
    return object;
}

// Must not be called without a world: the pointer isn't checked. Script calls come from the
// environment that this component owns.
QuveloScriptContextComponent& Context() { return *QuveloScriptContextComponent::Instance(); }

/// Scripts see what lies below the world's object, not that object, nor what else the scene has.
bool IsInWorld(const SceneObject* object) {
    const SceneObject& world = Context().Object();
    return object && object != &world && object->IsUnder(world);
}

template <typename T>
void ComponentMembers(ScriptClass& type) {
    // The object comes as a Transform, since that is the class the table has for a SceneObject.
    // Its own "object" leads on to the SceneObject class.
    type.Value("object", [](T& self) { return ToScript(&self.Object()); })
        .Value(
            "enabled", [](T& self) { return self.Enabled(); },
            [](T& self, bool to) { self.SetEnabled(to); })
        .Function("TweenKill", [](T& self, ScriptValue complete) {
            // The argument may be nothing, which counts as false; As<bool> is asked only when
            // there is a value.
            return Quvelo::Utils::QuveloTweener::Kill(self,
                                                      !complete.Empty() && complete.As<bool>());
        });
}
template <typename T>
void GraphicMembers(ScriptClass& type) {
    ComponentMembers<T>(type);
    Field<T>(type, "color", &T::color);
    Field<T>(type, "touchable", &T::touchable);
}
template <typename T>
void AssetMembers(ScriptClass& type) {
    // Without a setter: scripts read the name of an asset but can't change it.
    type.Value("name", [](T& self) { return self.name; });
}

// Declared ahead because SceneObject offers it, while the table that it searches can only follow
// after all the classes.
ScriptValue ComponentOf(SceneObject& object, const std::string& name);

// --- Things of a scene -------------------------------------------------------------------------------

const ScriptClass anyObject("Object", [](ScriptClass& type) {
    type.Function("Destroy", [](ScriptValue what) {
        // Takes a component too, and then destroys the whole object it sits on. Nothing is
        // ignored.
        if (SceneObject* object = ObjectIn(what)) Destroy(*object);
    });
});
const ScriptClass anyComponent("Component", ComponentMembers<engine::Component>);
// Has only what all components have: one script can switch another on and off, but doesn't see its
// properties or its source through this class.
const ScriptClass scripted("QuveloScriptInstance", ComponentMembers<engine::Component>);

// The second class for the one C++ type. Its row has no test, so ToScript doesn't pick it; it is
// given out by ToSceneObject alone.
const ScriptClass sceneObject("SceneObject", [](ScriptClass& type) {
    // Name and tag are texts, so setting them counts against the world's limit, each in a place of
    // its own.
    Field<SceneObject>(type, "name", &SceneObject::name);
    Field<SceneObject>(type, "tag", &SceneObject::tag);
    type.Value(
            "active", [](SceneObject& self) { return self.Active(); },
            [](SceneObject& self, bool to) { self.SetActive(to); })
        .Function("GetComponent", ComponentOf)
        .Function("Instantiate", [](ScriptObject original, ScriptValue parent) {
            // The class that the script names isn't enough: the object itself is tested, and one
            // that is gone fails as well.
            auto* form = dynamic_cast<engine::Template*>(original.object.Get());
            if (!form) throw std::invalid_argument("a template is expected");
            // Create checks the template and the number of objects, and throws to the script when
            // either doesn't fit. Without a parent the new object lands right below the world's
            // own.
            return ToScript(&Context().Create(*form, ObjectIn(parent)));
        });
});

const ScriptClass transform("Transform", [](ScriptClass& type) {
    // The way from the Transform to the SceneObject class of the same object; ToScript would give
    // the Transform again.
    type.Value("object", [](SceneObject& self) { return ToSceneObject(self); })
        .Value(
            "position", [](SceneObject& self) { return self.Position(); },
            [](SceneObject& self, Vector3 to) { self.SetPosition(to); })
        .Value(
            "rotation", [](SceneObject& self) { return self.Rotation(); },
            [](SceneObject& self, engine::Quaternion to) { self.SetRotation(to); })
        .Value(
            "localPosition", [](SceneObject& self) { return self.LocalPosition(); },
            [](SceneObject& self, Vector3 to) { self.SetLocalPosition(to); })
        .Value(
            "localRotation", [](SceneObject& self) { return self.LocalRotation(); },
            [](SceneObject& self, engine::Quaternion to) { self.SetLocalRotation(to); })
        .Value(
            "localAngles", [](SceneObject& self) { return self.LocalAngles(); },
            [](SceneObject& self, Vector3 to) { self.SetLocalAngles(to); })
        .Value(
            "localScale", [](SceneObject& self) { return self.LocalScale(); },
            [](SceneObject& self, Vector3 to) { self.SetLocalScale(to); })
        .Value("forward", [](SceneObject& self) { return self.Forward(); })
        .Value(
            "parent",
            [](SceneObject& self) {
                SceneObject* parent = self.Parent();
                // For an object at the top of the world the parent is the world's own object,
                // which scripts don't see: they get nothing.
                return IsInWorld(parent) ? ToScript(parent) : ScriptValue();
            },
            [](SceneObject& self, ScriptValue to) {
                SceneObject* parent = ObjectIn(to);
                // The reverse of the getter: nothing as a parent puts the object at the top of the
                // world, not out of it. So a parent that was read can be set again, even for an
                // object at the top.
                self.SetParent(parent ? parent : &Context().Object());
            })
        .Value("childCount", [](SceneObject& self) { return self.ChildCount(); })
        .Function("GetChild",
                  [](SceneObject& self, size_t index) {
                      // Names the class itself instead of searching the table, since a child is
                      // always a SceneObject.
                      return ScriptObject{&transform, self.Child(index)};
                  })
        .Function("Find",
                  [](SceneObject& self, std::string path) {
                      // Checked like the parent: whatever the path leads to, an object that isn't
                      // below the world's own comes back as nothing.
                      SceneObject* found = self.Child(path);
                      return IsInWorld(found) ? ToScript(found) : ScriptValue();
                  })
        .Function("LookAt", [](SceneObject& self, Vector3 point) { self.LookAt(point); });
    AddTransformTweens(type);
});

// --- Motion, sound, bodies ---------------------------------------------------------------------------

const ScriptClass animator("Animator", [](ScriptClass& type) {
    using engine::MotionPlayer;
    ComponentMembers<MotionPlayer>(type);
    Field<MotionPlayer>(type, "speed", &MotionPlayer::speed);
    // Tells the author of a wrong name instead of failing: the call does nothing, and the script
    // goes on. The functions below hold a copy of this, because they are called long after this
    // set-up has returned.
    const auto has = [](const MotionPlayer& self, const std::string& parameter) {
        if (self.HasParameter(parameter)) return true;
        QuveloScriptContextComponent::Warn("the animator has no parameter " + parameter);
        return false;
    };
    type.Function("Play", [](MotionPlayer& self, std::string state) { return self.Play(state); })
        .Function("GetNumber",
                  [](MotionPlayer& self, std::string parameter) { return self.Number(parameter); })
        .Function("SetNumber",
                  [has](MotionPlayer& self, std::string parameter, float value) {
                      if (has(self, parameter)) self.SetNumber(parameter, value);
                  })
        .Function("Trigger", [has](MotionPlayer& self, std::string parameter) {
            if (has(self, parameter)) self.Trigger(parameter);
        });
});

const ScriptClass animation("Animation", [](ScriptClass& type) {
    using engine::ClipPlayer;
    ComponentMembers<ClipPlayer>(type);
    Field<ClipPlayer>(type, "speed", &ClipPlayer::speed);
    type.Value("playing", [](ClipPlayer& self) { return self.Playing(); })
        .Function("Play",
                  [](ClipPlayer& self, ScriptValue clip) {
                      // A call without a clip passes the empty name on.
                      return self.Play(clip.Empty() ? "" : clip.As<std::string>());
                  })
        .Function("Stop", [](ClipPlayer& self) { self.Stop(); });
});

const ScriptClass sound("AudioSource", [](ScriptClass& type) {
    using engine::SoundSource;
    ComponentMembers<SoundSource>(type);
    // Assets go through their own Seen: the script reads an AudioClip, setting another kind of
    // asset throws, and nothing clears the field.
    Field<SoundSource>(type, "clip", &SoundSource::clip);
    Field<SoundSource>(type, "volume", &SoundSource::volume);
    Field<SoundSource>(type, "pitch", &SoundSource::pitch);
    Field<SoundSource>(type, "loops", &SoundSource::loops);
    type.Value("playing", [](SoundSource& self) { return self.Playing(); })
        .Function("Play", [](SoundSource& self) { self.Play(); })
        .Function("Pause", [](SoundSource& self) { self.Pause(); })
        .Function("Stop", [](SoundSource& self) { self.Stop(); });
});

const ScriptClass collider("Collider", [](ScriptClass& type) {
    using engine::Collider;
    ComponentMembers<Collider>(type);
    Field<Collider>(type, "trigger", &Collider::trigger);
    // ToScript takes null, so a collider without a body gives nothing.
    type.Value("body", [](Collider& self) { return ToScript(self.Body()); });
});

const ScriptClass body("Body", [](ScriptClass& type) {
    using engine::Body;
    // Velocity below is a pair of methods instead of a field, and so is given by hand; the plain
    // fields go through Field.
    ComponentMembers<Body>(type);
    Field<Body>(type, "gravity", &Body::gravity);
    Field<Body>(type, "kinematic", &Body::kinematic);
    Field<Body>(type, "mass", &Body::mass);
    Field<Body>(type, "drag", &Body::drag);
    type.Value(
            "velocity", [](Body& self) { return self.Velocity(); },
            [](Body& self, Vector3 to) { self.SetVelocity(to); })
        .Function("Push", [](Body& self, Vector3 change) { self.Push(change); });
});

// --- Screens and looks -------------------------------------------------------------------------------

const ScriptClass picture("Image", [](ScriptClass& type) {
    // Brings the common members and the colour, which scripts see as a Vector4.
    GraphicMembers<engine::Picture>(type);
    Field<engine::Picture>(type, "texture", &engine::Picture::texture);
    Field<engine::Picture>(type, "filled", &engine::Picture::filled);
});

const ScriptClass label("Text", [](ScriptClass& type) {
    GraphicMembers<engine::Label>(type);
    // Each new text replaces the count of the last one. A label that shows a new number of five
    // digits in each frame takes 105 bytes all the time, not more and more.
    Field<engine::Label>(type, "text", &engine::Label::text);
    Field<engine::Label>(type, "size", &engine::Label::size);
});

const ScriptClass button("Button", [](ScriptClass& type) {
    using engine::Button;
    ComponentMembers<Button>(type);
    Field<Button>(type, "interactable", &Button::interactable);
    type.Function("OnClick",
                  [](Button& self, ScriptFunction call) { self.clicked.Add(self, call); });
});

const ScriptClass toggle("Toggle", [](ScriptClass& type) {
    using engine::Toggle;
    ComponentMembers<Toggle>(type);
    Field<Toggle>(type, "interactable", &Toggle::interactable);
    type.Value(
            "isOn", [](Toggle& self) { return self.isOn; },
            [](Toggle& self, bool to) { self.SetOn(to); })
        .Function("OnChange", [](Toggle& self, ScriptFunction call) {
            // The event hands over a bool, while a script function takes a list of arguments, so
            // this puts the one into the other.
            self.changed.Add(self, [call](bool isOn) { call({isOn}); });
        });
});

const ScriptClass canvas("Canvas", [](ScriptClass& type) {
    ComponentMembers<engine::Canvas>(type);
    // Only to read: no setter is given.
    type.Value("size", [](engine::Canvas& self) { return self.Size(); });
});

const ScriptClass light("Light", [](ScriptClass& type) {
    ComponentMembers<engine::Light>(type);
    Field<engine::Light>(type, "color", &engine::Light::color);
    Field<engine::Light>(type, "intensity", &engine::Light::intensity);
    Field<engine::Light>(type, "range", &engine::Light::range);
    // The tweens for this class are added to the same list of members, so scripts call them on the
    // light itself.
    AddLightTweens(type);
});

const ScriptClass model("Model", [](ScriptClass& type) {
    ComponentMembers<engine::Model>(type);
    type.Value("material", [](engine::Model& self) { return ToScript(&self.Own()); });
});

const ScriptClass material("Material", [](ScriptClass& type) {
    using engine::Material;
    // Field needs a data member, but a material has methods for its colour, so Seen is used by
    // hand for both ways.
    type.Value(
        "color", [](Material& self) { return Seen<engine::Color>::To(self.Color()); },
        [](Material& self, Vector4 to) { self.SetColor("_Color", Seen<engine::Color>::From(to)); });
    AddMaterialTweens(type);
});

// --- Content, numbers, chance ------------------------------------------------------------------------

const ScriptClass clip("AnimationClip", AssetMembers<engine::Clip>);
const ScriptClass soundClip("AudioClip", [](ScriptClass& type) {
    AssetMembers<engine::SoundClip>(type);
    // Length is worked out by the clip itself and has no setter.
    type.Value("length", [](engine::SoundClip& self) { return self.Length(); });
});
const ScriptClass texture("Texture", [](ScriptClass& type) {
    AssetMembers<engine::Texture>(type);
    type.Value("width", [](engine::Texture& self) { return self.Width(); })
        .Value("height", [](engine::Texture& self) { return self.Height(); });
});
// A script gets one from Resources.Load, and uses it as the first argument of Instantiate.
const ScriptClass form("Template", AssetMembers<engine::Template>);
// Shows the name only; the scripts and the scene within aren't members for scripts.
const ScriptClass package("QuveloScriptPackage", AssetMembers<QuveloScriptPackage>);

const ScriptClass resources("Resources", [](ScriptClass& type) {
    type.Function("Load", [](std::string path, std::string kind) {
        // The whole list of what can be loaded. A kind that isn't in it, a script for instance,
        // throws below without a look at any file.
        static const std::pair<std::string_view, const std::type_info&> kinds[] = {
            {"Template", typeid(engine::Template)},   {"Texture", typeid(engine::Texture)},
            {"AudioClip", typeid(engine::SoundClip)}, {"AnimationClip", typeid(engine::Clip)},
            {"Material", typeid(engine::Material)},
        };
        for (const auto& [name, type] : kinds) {
            // The context checks the path and throws when it would leave the package's folder. A
            // file that isn't there gives null, which becomes nothing for the script.
            if (name == kind) return ToScript(Context().Load(path, type));
        }
        throw std::invalid_argument("scripts can't load a \"" + kind + "\"");
    });
});

const ScriptClass maths("Maths", [](ScriptClass& type) {
    // Functions whose types are clear are passed as they are; the lambdas fix the types of the
    // arguments and of how many there are.
    type.Function("Clamp01", engine::Clamp01)
        .Function("Lerp", [](float a, float b, float share) { return engine::Blend(a, b, share); })
        .Function("DeltaAngle", engine::DeltaAngle)
        .Function("Distance", [](Vector3 a, Vector3 b) { return glm::distance(a, b); })
        .Function("FromAngles", engine::FromAngles)
        .Function("LookRotation", [](Vector3 way) { return engine::LookRotation(way); });
});

const ScriptClass chance("Random", [](ScriptClass& type) {
    // Both are functions of the class, not of an object, so there is no self among their
    // arguments.
    type.Function("Unit", [] { return engine::Random::Unit(); })
        .Function("Range", [](float from, float to) { return engine::Random::Range(from, to); });
});

// --- The table ---------------------------------------------------------------------------------------

struct Row {
    // A reference, not a copy: the address of the class goes into each ScriptObject, and has to be
    // the same one that was registered. So the classes must live as long as the table.
    const ScriptClass& type;
    /// Null for what scripts never hold.
    bool (*fits)(Tracked& object) = nullptr;
};
// Builds the row for a C++ type. The lambda captures nothing and so fits the plain pointer. The
// cast also accepts types derived from T, which is why order matters: a QuveloScriptInstance
// passes its own test and that of Component, and gets its own class only because that row comes
// first.
template <typename T>
Row Of(const ScriptClass& type) {
    return {type, [](Tracked& object) { return dynamic_cast<T*>(&object) != nullptr; }};
}

/// The special ones before their bases.
const Row rows[] = {
    Of<engine::MotionPlayer>(animator),
    Of<engine::ClipPlayer>(animation),
    Of<engine::SoundSource>(sound),
    Of<engine::Collider>(collider),
    Of<engine::Body>(body),
    Of<engine::Picture>(picture),
    Of<engine::Label>(label),
    Of<engine::Button>(button),
    Of<engine::Toggle>(toggle),
    Of<engine::Canvas>(canvas),
    Of<engine::Light>(light),
    Of<engine::Model>(model),
    Of<engine::Clip>(clip),
    Of<engine::SoundClip>(soundClip),
    Of<engine::Texture>(texture),
    Of<engine::Material>(material),
    Of<engine::Template>(form),
    Of<QuveloScriptPackage>(package),
    Of<Multiplay::ArraySchema>(arraySchema),
    Of<Multiplay::SchemaBase>(schema),
    Of<SceneObject>(transform),
    Of<QuveloScriptInstance>(scripted),
    Of<engine::Component>(anyComponent),
    {sceneObject},
    {anyObject},
    {resources},
    {maths},
    {chance},
    {tweener},
    {tweens},
    {tweensOfCanvases},
    {tweenEase},
    {rotateMode},
    {room},
};

ScriptValue ComponentOf(SceneObject& object, const std::string& name) {
    for (const Row& row : rows) {
        // Rows without a test, such as Maths, have no object to be found, even when the name is
        // right.
        if (!row.fits || row.type.Name() != name) continue;
        // The object itself is tried before its components, which lets "Transform" work although
        // no component has that type.
        if (row.fits(object)) return ScriptObject{&row.type, object};
        for (engine::Component* component : object.Components()) {
            // Gives the class that was asked for, not the most special one: "Component" yields the
            // first component of the object, with just the common members.
            if (row.fits(*component)) return ScriptObject{&row.type, component};
        }
    }
    // An unknown name gives nothing, like a component that the object doesn't have; neither
    // throws.
    return {};
}

}  // namespace

std::vector<const ScriptClass*> AllScriptClasses() {
    std::vector<const ScriptClass*> all;
    // Includes the rows without a test: they stand in the table so that this list is complete. A
    // new class that has no row here wouldn't be registered.
    for (const Row& row : rows) all.push_back(&row.type);
    return all;
}

void RegisterScriptClasses(engine::ScriptEnvironment& environment) {
    // Called once for each environment, before the scripts' modules are added to it.
    for (const ScriptClass* type : AllScriptClasses()) environment.Register(*type);
}

ScriptValue ToScript(Tracked* object) {
    if (!object) return {};
    for (const Row& row : rows) {
        // The first row that fits wins, so a special type has to stand above its base. The test
        // sees what the object really is, not the type of the pointer it came by.
        if (row.fits && row.fits(*object)) return ScriptObject{&row.type, object};
    }
    // An object whose type has no row, a JavascriptAsset for instance, is nothing to scripts
    // instead of an error.
    return {};
}

// Goes past the table, where a SceneObject would be found as a Transform.
ScriptValue ToSceneObject(SceneObject& object) { return ScriptObject{&sceneObject, object}; }

}  // namespace QUVELO::Script
