/*
 * Checks how annotations and property declarations are read, what a script asset is called, and
 * how script values are stored as text. Annotations are compared in the short form that Parse
 * writes. Stored values are read and written once more, and both texts must agree.
 */
#include <gtest/gtest.h>

#include "engine/script/ScriptValue.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.Script/JavascriptAsset.h"
#include "module/QUVELO.Script/QuveloScriptSerializer.h"

namespace QUVELO::Script {
namespace {

// Writes each annotation as the number of its type, its raw type and its value: "// @Name lift"
// becomes "1Name=lift|".
std::string Parse(std::string_view script) {
    std::string all;
    for (const Annotation& one : Annotation::ParseAnnotations(script)) {
        all += std::to_string(int(one.type)) + one.rawType + "=" + one.rawValue + "|";
    }
    return all;
}

TEST(Annotation, AreReadFromTheCommentsBeforeTheScript) {
    // "@author" is no known type and stays as 0, while "@NAME" counts as 1 despite its capitals.
    // "late" stands behind the first word of the script, and a comment that never closes says
    // nothing. The byte order mark in front of "@Description" is skipped like a blank.
    const std::pair<const char*, const char*> cases[] = {
        {"// @Name lift-2 goes up\n// @author me\nlet x; // @Name late",
         "1Name=lift-2|0author=me|"},
        {"// @NAME a @Name b\r\n\n/* @Property int x;\n @Import y\n*/ /",
         "1NAME=a|2Property=int x;|3Import=y|"},
        {"// @Name -lift\n/* @Name never closed", ""},
        {"\xEF\xBB\xBF// @Description {height} m\n//@ Name x", "4Description={height} m|"},
        {"// @Name", ""},
    };
    for (const auto& [script, expected] : cases) EXPECT_EQ(Parse(script), expected) << script;
    // The 1 << 20 "@" make one long word without a value, hence no pair. The comment right behind
    // them must still be read.
    const std::string hostile = "/*" + std::string(1 << 20, '@') + "*/// @Name end";
    EXPECT_EQ(Parse(hostile), "1Name=end|");
}

TEST(Annotation, APropertyAlwaysHasANameAndAType) {
    const struct {
        const char* text;
        const char* name;
        const char* rawType;
        const std::type_info& type;
        bool isArray;
    } cases[] = {
        {"int count", "count", "int", typeid(int32_t), false},
        {"Vector3[]  way; // along", "way", "Vector3[]", typeid(engine::Vector3), true},
        {" speed ", "speed", "object", typeid(engine::ScriptValue), false},
        {"Unheard thing", "thing", "Unheard", typeid(engine::ScriptValue), false},
        {"Object any", "any", "Object", typeid(engine::Tracked), false},
    };
    // "Vector3[]" keeps its brackets in the raw type, but the type is that of one element.
    // "Unheard" stays as written, too, though its type falls back to ScriptValue.
    for (const auto& [text, name, rawType, type, isArray] : cases) {
        const PropertyAnnotation property(text);
        EXPECT_EQ(property.variableName, name);
        EXPECT_EQ(property.variableRawType, rawType);
        EXPECT_EQ(*property.variableType, type) << text;
        EXPECT_EQ(property.isArray, isArray) << text;
    }
}

TEST(JavascriptAsset, IsCalledByItsAnnotationThenItsFileThenItself) {
    engine::TestWorld world;
    JavascriptAsset script;
    script.name = "asset";
    EXPECT_EQ(script.Id(), "asset");
    script.source = "// @Name lift";
    EXPECT_EQ(script.Id(), "asset") << "it stays until the script is read again";
    script.OnEnable();
    EXPECT_EQ(script.Id(), "lift");
    // With the annotation gone, the file name has to win over "asset", which the script still
    // bears.
    script.source.clear();
    script.fileName = "file";
    script.OnEnable();
    EXPECT_EQ(script.Id(), "file");
}

TEST(QuveloScriptSerializer, StoresPlainValuesAndNothingElse) {
    engine::TestWorld world;
    using engine::ScriptValue;
    const ScriptValue values[] = {1.5,
                                  true,
                                  "a \"b\"",
                                  engine::Vector3(1, 2, 3.5),
                                  engine::Vector2(1, 2),
                                  engine::Quaternion(1, 0, 0, 0)};
    for (const ScriptValue& value : values) {
        const std::string text = QuveloScriptSerializer::Serialize(value);
        EXPECT_EQ(QuveloScriptSerializer::Serialize(QuveloScriptSerializer::Deserialize(text)),
                  text);
        // Two empty texts would agree as well, so the comparison above doesn't show that anything
        // was stored.
        EXPECT_FALSE(text.empty());
    }
    EXPECT_EQ(QuveloScriptSerializer::Serialize(1.5), R"({"type":"double","value":"1.5"})");
    const auto read = [](const char* text) { return QuveloScriptSerializer::Deserialize(text); };
    // An empty number counts as 0, whereas "many" at the end is no number and leaves the value
    // empty.
    EXPECT_EQ(read(R"({"type": "int", "value": ""})").As<int>(), 0);
    // The parts come in the order r, g, b, a. Those not given, here g and b, are 0.
    EXPECT_EQ(read(R"({"type": "Color", "value": "{\"r\":1,\"a\":0.5}"})").As<engine::Vector4>(),
              engine::Vector4(1, 0, 0, 0.5));
    // The type is a component of the engine, not a plain value, so nothing is made of it.
    EXPECT_TRUE(read(R"({"type": "engine.SoundSource", "value": "{}"})").Empty());
    EXPECT_TRUE(read("").Empty());
    world.Expect("Can't serialize type int");
    EXPECT_TRUE(read(R"({"type": "int", "value": "many"})").Empty());
}

}  // namespace
}  // namespace QUVELO::Script
