/*
 * Reads what the comments at a script's beginning say of it, and takes a property's declaration
 * apart into name and type. ParseAnnotations finds the comments, AddPairs and NextPair split them
 * into "@Type value", and Annotation::Create sorts or drops each pair. A Reader carries the
 * position and moves only forward. Texts become UTF-32 first, so that one element is one code
 * point; the Reader's views point into that copy, which must outlive them.
 */
#include "module/QUVELO.Script/Annotation.h"

#include "engine/animation/ClipPlayer.h"
#include "engine/animation/MotionPlayer.h"
#include "engine/audio/SoundSource.h"
#include "engine/base/Log.h"
#include "engine/base/Pattern.h"
#include "engine/base/Text.h"
#include "engine/base/Type.h"
#include "engine/scene/SceneObject.h"
#include "engine/script/ScriptValue.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.Script/JavascriptAsset.h"

namespace QUVELO::Script {

using engine::Text;

namespace {

// In the order of AnnotationTypes, as Create casts the index to it: "Import" stands at 3 because
// AnnotationTypes::Import is 3.
constexpr std::string_view typeNames[] = {"Unknown", "Name", "Property", "Import", "Description"};

// These four end a line in JavaScript, so a "//" comment ends here where it ends for the script
// itself.
bool IsLineEnd(char32_t c) { return c == '\n' || c == '\r' || c == 0x2028 || c == 0x2029; }
// Line ends are blanks, too, and so is the byte order mark 0xFEFF. Otherwise it would pass for the
// first word of the script, and no annotation behind it would be found.
bool IsBlank(char32_t c) {
    return c == ' ' || (c >= '\t' && c <= '\r') || c == 0x85 || c == 0xA0 || c == 0x1680 ||
           (c >= 0x2000 && c <= 0x200B) || c == 0x2028 || c == 0x2029 || c == 0x202F ||
           c == 0x205F || c == 0x3000 || c == 0xFEFF;
}

/// Goes through a text once, however long it is and whatever it says.
struct Reader {
    std::u32string_view text;
    size_t at = 0;

    bool AtEnd() const { return at >= text.size(); }
    std::u32string_view While(auto test) {
        const size_t start = at;
        while (!AtEnd() && test(text[at])) at++;
        return text.substr(start, at - start);
    }
    std::u32string_view Blanks() { return While(IsBlank); }
    std::u32string_view Word() {
        return While([](char32_t c) { return !IsBlank(c); });
    }
};

/// The next "@Type value" of a comment.
std::optional<std::pair<std::string, std::string>> NextPair(Reader& comment) {
    while (!comment.AtEnd()) {
        comment.While([](char32_t c) { return c != '@'; });
        comment.at++;
        // When no "@" was left, the line above has stepped one past the end. Word would then ask
        // substr for a start beyond the size, which throws.
        if (comment.AtEnd()) break;
        const auto type = comment.Word();
        // This crosses line ends, so in a block comment the value may also stand on the line after
        // its type.
        comment.Blanks();
        if (type.empty()) continue;
        const auto value = comment.While([](char32_t c) { return c != '\n' && c != '\r'; });
        if (!value.empty()) return std::pair(Text::From32(type), Text::From32(value));
    }
    return {};
}

void AddPairs(std::u32string_view text, bool isBlock, std::vector<Annotation>& all) {
    Reader comment{text};
    while (auto pair = NextPair(comment)) {
        if (auto made = Annotation::Create(std::move(pair->first), std::move(pair->second)))
            all.push_back(std::move(*made));
        // The value has already taken the rest of a line comment, so there is no second pair to
        // look for.
        if (!isBlock) return;
    }
}

// Case counts: "object" takes any value, "Object" is an engine::Tracked. The keywords go before
// the engine's own types of the same name. An unknown word gives a warning and ScriptValue, so the
// caller gets a type whatever it asks for.
const std::type_info& TypeCalled(std::string_view word) {
    static const std::pair<std::string_view, const std::type_info&> keywords[] = {
        {"bool", typeid(bool)},
        {"int", typeid(int32_t)},
        {"float", typeid(float)},
        {"string", typeid(std::string)},
        {"object", typeid(engine::ScriptValue)},
        {"Color", typeid(engine::Color)},
        {"Vector2", typeid(engine::Vector2)},
        {"Vector3", typeid(engine::Vector3)},
        {"Vector4", typeid(engine::Vector4)},
        {"Object", typeid(engine::Tracked)},
        {"Transform", typeid(engine::SceneObject)},
        {"SceneObject", typeid(engine::SceneObject)},
        {"JavascriptAsset", typeid(JavascriptAsset)},
        // What scripts call otherwise than the engine does.
        {"Text", typeid(engine::Label)},
        {"Image", typeid(engine::Picture)},
        {"Animator", typeid(engine::MotionPlayer)},
        {"Animation", typeid(engine::ClipPlayer)},
        {"AudioSource", typeid(engine::SoundSource)},
    };
    for (const auto& [keyword, type] : keywords) {
        if (keyword == word) return type;
    }
    const engine::Type* found = engine::Type::Find(word);
    if (found) return found->Info();
    engine::Log::Warning("scripts know no type \"" + std::string(word) + "\"");
    return typeid(engine::ScriptValue);
}

}  // namespace

// The type is compared in any case, and an unknown one is kept as Unknown. A name is cut to its
// first word: "lift-2 goes up" becomes "lift-2", while "-lift" has no word character in front and
// gives none.
std::optional<Annotation> Annotation::Create(std::string rawType, std::string value) {
    Annotation made{.rawType = std::move(rawType), .rawValue = std::move(value)};
    for (size_t i = 0; i < std::size(typeNames); i++) {
        if (Text::Equal(made.rawType, typeNames[i], engine::LetterCase::Any))
            made.type = static_cast<AnnotationTypes>(i);
    }
    if (made.type == AnnotationTypes::Name) {
        static const engine::Pattern name("^\\w[-\\w]*");
        const auto match = name.Find(Text::Trim(made.rawValue));
        if (!match) return {};
        made.rawValue = match->Text();
    }
    return made;
}

std::vector<Annotation> Annotation::ParseAnnotations(std::string_view script) {
    const std::u32string text = Text::To32(script);
    std::vector<Annotation> all;
    Reader reader{text};
    for (;;) {
        reader.Blanks();
        const auto mark = reader.text.substr(reader.at, 2);
        reader.at += mark.size();
        if (mark == U"//") {
            AddPairs(reader.While([](char32_t c) { return !IsLineEnd(c); }), false, all);
        } else if (mark == U"/*") {
            const size_t end = reader.text.find(U"*/", reader.at);
            if (end == std::u32string_view::npos) return all;
            AddPairs(reader.text.substr(reader.at, end - reader.at), true, all);
            reader.at = end + 2;
        } else {
            return all;
        }
    }
}

PropertyAnnotation::PropertyAnnotation(std::string_view declaration) {
    const std::u32string text = Text::To32(declaration);
    Reader reader{text};
    reader.Blanks();
    std::u32string_view type = reader.Word();
    reader.Blanks();
    // A name can't begin with ";", as it would come out empty below. Such a word takes the place
    // of the type and the next one is tried: "a ;b c" gives the type ";b" and the name "c".
    while (!reader.AtEnd() && reader.text[reader.at] == ';') {
        type = reader.Word();
        reader.Blanks();
    }
    if (reader.AtEnd()) {
        variableName = Text::Trim(declaration);
        variableRawType = "object";
    } else {
        variableName =
            Text::From32(reader.While([](char32_t c) { return !IsBlank(c) && c != ';'; }));
        variableRawType = Text::From32(type);
    }
    isArray = variableRawType.ends_with("[]");
    // For the lookup "float[]" loses its last two characters and is found as float;
    // variableRawType keeps them.
    variableType = &TypeCalled(
        std::string_view(variableRawType).substr(0, variableRawType.size() - (isArray ? 2 : 0)));
}

}  // namespace QUVELO::Script
