/*
 * Ties a script to an object of the scene. OnStart begins the script in the running world; from
 * then on the events for showing, hiding, overlaps and the end are passed to the context, while
 * before that Context() gives null and they do nothing. The other half turns what the scene has
 * set, JSON or references, into values of the kind that the script's annotations declare. The
 * context asks for these through Property each time it tries to begin the script.
 */
#include "module/QUVELO.Script/QuveloScriptInstance.h"

#include "engine/base/Pattern.h"
#include "engine/base/Record.h"
#include "engine/physics/Collider.h"
#include "module/QUVELO.Script/QuveloScriptContextComponent.h"
#include "module/QUVELO.Script/QuveloScriptSerializer.h"
#include "module/QUVELO.Script/ScriptClasses.h"

ENGINE_RECORD(QUVELO::Script::QuveloScriptProperty, name, value, object, objects)
ENGINE_COMPONENT(QUVELO::Script::QuveloScriptInstance, "QUVELO.Script.QuveloScriptInstance", script,
                 properties)

namespace QUVELO::Script {

using engine::Json;
using engine::ScriptValue;

namespace {

/// A vector as templates write it, [1, 2, 3]; a colour also as "#FF0000".
template <typename T>
ScriptValue ReadVector(const Json& json) {
    // Starts with zeros, and the shorter side ends the loop: for a Vector3, [1, 2] gives (1, 2,
    // 0), and a fourth number is ignored.
    T read{};
    for (size_t i = 0; i < std::min(json.Size(), size_t(T::length())); i++)
        read[int(i)] = json[i].AsFloat();
    return read;
}

ScriptValue ReadPlain(const Json& json, const std::type_info& type) {
    if (json.Empty()) return {};
    // An object is a stored script value that names its own type, so it goes before the declared
    // one.
    if (json.IsObject()) return QuveloScriptSerializer::Deserialize(json.Write());
    if (type == typeid(bool)) return json.AsBool();
    if (type == typeid(int32_t)) return json.AsInt();
    // Scripts count in doubles: by way of a float, 0.1 would reach them as 0.10000000149.
    if (type == typeid(float)) return json.AsDouble();
    if (type == typeid(std::string)) return json.AsText();
    if (type == typeid(engine::Vector2)) return ReadVector<engine::Vector2>(json);
    if (type == typeid(engine::Vector3)) return ReadVector<engine::Vector3>(json);
    if (type == typeid(engine::Vector4)) return ReadVector<engine::Vector4>(json);
    if (type == typeid(engine::Color)) {
        // Tried as a text first; what isn't a colour's text is read as a list of numbers.
        const auto color = engine::Color::Parse(json.Text());
        return color ? engine::Vector4(color->r, color->g, color->b, color->a)
                     : ReadVector<engine::Vector4>(json);
    }
    // For types not listed above the JSON's own kind decides. A list ends as nothing here.
    if (json.IsText()) return json.Text();
    if (json.IsNumber()) return json.AsDouble();
    return json.Kind() == engine::JsonKind::Bool ? ScriptValue(json.AsBool()) : ScriptValue();
}

/// The object itself, or its component of that type.
ScriptValue ReadObject(engine::SceneObject* object, const PropertyAnnotation& declared) {
    if (!object) return {};
    // Scripts have two classes for what is one type here.
    if (declared.variableRawType == (declared.isArray ? "SceneObject[]" : "SceneObject"))
        return ToSceneObject(*object);
    const std::type_info& type = *declared.variableType;
    for (engine::Component* component : object->Components()) {
        // Every component is a Tracked, so that type would match the first one at hand. It stands
        // for no special type, and the object itself is given.
        if (type != typeid(engine::Tracked) && engine::IsA(typeid(*component), type))
            return ToScript(component);
    }
    return ToScript(object);
}

}  // namespace

std::string QuveloScriptInstance::Name() const {
    if (!script) return {};
    const Annotation* name = script->Find(AnnotationTypes::Name);
    // Falls back to the asset's name without a look at fileName, unlike the script's Id().
    return name ? name->rawValue : script->name;
}

std::string QuveloScriptInstance::Description() const {
    const Annotation* description = script ? script->Find(AnnotationTypes::Description) : nullptr;
    if (!description) return {};
    static const engine::Pattern placeholder("\\{(\\w+)\\}");
    const std::string& raw = description->rawValue;
    std::string text;
    size_t from = 0;
    // "Jumps {height} m" becomes "Jumps 3 m" when height is "3", and "Jumps - m" when it isn't
    // set. The search goes on behind the placeholder in the raw text, so braces within a value are
    // left as they are.
    while (const auto match = placeholder.Find(raw, from)) {
        text += raw.substr(from, match->Start() - from);
        from = match->End();
        const auto named =
            std::ranges::find(properties, match->Group(1), &QuveloScriptProperty::name);
        const std::string value = named == properties.end() ? "" : named->value.AsText();
        text += value.empty() ? "-" : value;
    }
    return text + raw.substr(from);
}

ScriptValue QuveloScriptInstance::Property(std::string_view name) const {
    const auto set = std::ranges::find(properties, name, &QuveloScriptProperty::name);
    if (set == properties.end() || !script) return {};
    // Without an annotation it is taken as it is written.
    PropertyAnnotation declared{"object " + std::string(name)};
    for (const Annotation& annotation : script->annotations) {
        if (annotation.type != AnnotationTypes::Property) continue;
        PropertyAnnotation other(annotation.rawValue);
        // No break: when two annotations name the same property, the last one counts.
        if (other.variableName == name) declared = other;
    }
    const std::type_info& type = *declared.variableType;
    if (!declared.isArray) {
        // Asks for the id, not the object: a reference that was set but whose object is gone gives
        // nothing, instead of falling back to the value.
        return set->object.Id() ? ReadObject(set->object.Get(), declared)
                                : ReadPlain(set->value, type);
    }
    ScriptValue::List all;
    // An object that is gone keeps its place as nothing, so the others keep their index. Plain
    // values follow behind the objects.
    for (const auto& object : set->objects) all.push_back(ReadObject(object.Get(), declared));
    for (const Json& value : set->value) all.push_back(ReadPlain(value, type));
    return all;
}

void QuveloScriptInstance::OnStart() {
    auto* context = QuveloScriptContextComponent::Instance();
    if (!context || !script) return;
    // Set before Begin, because start() may already hide or destroy this object, and the context
    // has to hear of it.
    begun_ = true;
    context->Begin(*this);
}

QuveloScriptContextComponent* QuveloScriptInstance::Context() const {
    return begun_ ? QuveloScriptContextComponent::Instance() : nullptr;
}

void QuveloScriptInstance::OnEnable() {
    if (auto* context = Context()) context->SetAwake(*this, true);
}
void QuveloScriptInstance::OnDisable() {
    if (auto* context = Context()) context->SetAwake(*this, false);
}
void QuveloScriptInstance::OnDestroy() {
    if (auto* context = Context()) context->End(*this);
}
void QuveloScriptInstance::OnOverlapBegin(engine::Collider& other) {
    // The runtime skips a method that the class doesn't have, so a script without enter() doesn't
    // fail here.
    if (auto* context = Context()) context->Tell(*this, "enter", ToScript(&other));
}
void QuveloScriptInstance::OnOverlapEnd(engine::Collider& other) {
    if (auto* context = Context()) context->Tell(*this, "leave", ToScript(&other));
}

}  // namespace QUVELO::Script
