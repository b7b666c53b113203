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

const ScriptClass room("Room", [](ScriptClass& type) {
    type.Value("state", [] {
        const auto& joined = QuveloScriptContextComponent::Instance()->room;
        return joined ? ToScript(&joined->state.Root()) : ScriptValue();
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
