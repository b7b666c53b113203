#include "module/QUVELO.Script/ScriptRoom.h"

#include "module/QUVELO.Multiplay/Room.h"
#include "module/QUVELO.Script/QuveloScriptContextComponent.h"
#include "module/QUVELO.Script/ScriptClasses.h"

namespace QUVELO::Script {

using engine::ScriptClass;
using engine::ScriptFunction;
using engine::ScriptValue;
using Multiplay::ArraySchema;
using Multiplay::SchemaBase;
using Multiplay::SchemaValue;

namespace {

ScriptValue Seen(const SchemaValue& value) {
    return std::visit(
        []<typename T>(const T& content) -> ScriptValue {
            if constexpr (std::same_as<T, std::monostate>) {
                return {};
            } else if constexpr (std::same_as<T, engine::Shared<SchemaBase>>) {
                return ToScript(content.Get());
            } else {
                return content;
            }
        },
        value);
}

/// Until the world ends.
void Listen(ArraySchema::Handlers& event, const ScriptFunction& call) {
    event.Add(*QuveloScriptContextComponent::Instance(),
              [call](const SchemaValue& value, int32_t index) { call({Seen(value), index}); });
}

}  // namespace

namespace {

Multiplay::Room& Joined() {
    const auto& joined = QuveloScriptContextComponent::Instance()->room;
    if (!joined) throw std::logic_error("there is no room yet");
    return *joined;
}

/// Plain values only.
engine::Json ToJson(const ScriptValue& value) {
    return std::visit(
        []<typename T>(const T& content) -> engine::Json {
            if constexpr (std::same_as<T, bool> || std::same_as<T, double> ||
                          std::same_as<T, std::string>) {
                return content;
            } else {
                throw std::invalid_argument("a room takes numbers, texts, true and false");
            }
        },
        value.Get());
}

}  // namespace

const ScriptClass room("Room", [](ScriptClass& type) {
    type.Value("state", [] { return ToScript(&Joined().state.Root()); })
        .Value("me", [] { return Joined().player; })
        .Value("time", [] { return Joined().Time(); })
        .Function("Send",
                  [](std::string field, ScriptValue value) { Joined().Send(field, ToJson(value)); })
        .Function("Claim", [](std::string field, ScriptValue value) {
            Joined().Claim(field, ToJson(value));
        });
});

const ScriptClass schema("Schema", [](ScriptClass& type) {
    type.Function("Get", [](SchemaBase& self, std::string field) { return Seen(self.Get(field)); })
        .Function("OnChange", [](SchemaBase& self, ScriptFunction call) {
            self.onChange.Add(*QuveloScriptContextComponent::Instance(),
                              [call](const std::string& field, const SchemaValue& value,
                                     const SchemaValue& previous) {
                                  call({field, Seen(value), Seen(previous)});
                              });
        });
});

const ScriptClass arraySchema("ArraySchema", [](ScriptClass& type) {
    type.Value("count", [](ArraySchema& self) { return self.Count(); })
        .Function("Get",
                  [](ArraySchema& self, int32_t place) { return Seen(self.GetByIndex(place)); })
        .Function("OnAdd",
                  [](ArraySchema& self, ScriptFunction call) { Listen(self.OnAdd(), call); })
        .Function("OnChange",
                  [](ArraySchema& self, ScriptFunction call) { Listen(self.OnChange(), call); })
        .Function("OnRemove",
                  [](ArraySchema& self, ScriptFunction call) { Listen(self.OnRemove(), call); });
});

}  // namespace QUVELO::Script
