/*
 * Turns a shader's text into passes, render states and declared values, and builds GL programs
 * from them when they are first asked for. `Shader::Parse` lets a line reader fill a `Content` and
 * then derives flags from the code that was collected. Later `Content::ProgramFor` joins the
 * common code, the declared uniforms and the pass's own code, compiles and links them and looks up
 * where the uniforms are. Property names share one table for the whole process, so equal names
 * have equal numbers in every shader.
 */
#include "engine/graphics/Shader.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <array>
#include <charconv>
#include <fstream>
#include <map>
#include <optional>
#include <stdexcept>

#include "engine/assets/Resources.h"
#include "engine/base/Log.h"
#include "engine/base/Type.h"
#include "engine/graphics/ShaderContent.h"

ENGINE_TYPE(engine::Shader, "Shader")

namespace engine {

// --- Properties

namespace {

// `names` points at the keys inside `numbers`. A map's nodes stay where they are when others are
// added, so these pointers hold as long as nothing is erased.
struct Names {
    std::map<std::string, uint32_t, std::less<>> numbers;
    std::vector<const std::string*> names;
};

/// Never freed: properties are made before `main`.
Names& KnownNames() {
    static auto* names = new Names();
    return *names;
}

}  // namespace

Property::Property(std::string_view name) {
    Names& known = KnownNames();
    auto place = known.numbers.find(name);
    if (place == known.numbers.end()) {
        // The number is the count of names so far, which is also the index where the name goes in
        // `names`: the first gets 0, the second 1. Both have to grow together.
        place = known.numbers.emplace(name, uint32_t(known.names.size())).first;
        known.names.push_back(&place->first);
    }
    number_ = place->second;
}

const std::string& Property::Name() const { return *KnownNames().names[number_]; }

// --- Reading the file

namespace {

using gpu::PassState;

template <typename T>
struct Word {
    std::string_view word;
    T value;
};

constexpr Word<int> queues[] = {
    {"Background", Queue::Background},   {"Opaque", Queue::Opaque},   {"Cutout", Queue::Cutout},
    {"Transparent", Queue::Transparent}, {"Overlay", Queue::Overlay},
};
constexpr Word<gpu::ValueKind> kinds[] = {
    {"number", gpu::ValueKind::Number},
    {"color", gpu::ValueKind::Color},
    {"vector", gpu::ValueKind::Vector},
    {"texture", gpu::ValueKind::Texture},
};
constexpr Word<Color32 (*)()> plainTextures[] = {
    {"white", [] { return Color32(255, 255, 255); }},
    {"gray", [] { return Color32(128, 128, 128); }},
    {"black", [] { return Color32(0, 0, 0); }},
    {"clear", [] { return Color32(0, 0, 0, 0); }},
};
// Each row has the source and destination factors for the colour, then those for alpha. With "add"
// and "multiply" the alpha beneath stays as it was, being 0 times the new plus 1 times the old.
constexpr Word<PassState::Blending> blendings[] = {
    {"none", {}},
    {"alpha", {GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA}},
    {"premultiplied", {GL_ONE, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA}},
    {"add", {GL_SRC_ALPHA, GL_ONE, GL_ZERO, GL_ONE}},
    {"multiply", {GL_DST_COLOR, GL_ZERO, GL_ZERO, GL_ONE}},
    {"erase", {GL_ZERO, GL_ONE_MINUS_SRC_ALPHA, GL_ZERO, GL_ONE_MINUS_SRC_ALPHA}},
};
constexpr Word<GLenum> culls[] = {{"back", GL_BACK}, {"front", GL_FRONT}, {"none", GL_NONE}};
// Serves depth and stencil alike. "less" and "greater" let equal values pass, too.
constexpr Word<GLenum> tests[] = {{"always", GL_ALWAYS},
                                  {"less", GL_LEQUAL},
                                  {"equal", GL_EQUAL},
                                  {"greater", GL_GEQUAL},
                                  {"other", GL_NOTEQUAL}};
constexpr Word<GLenum> stencilSteps[] = {
    {"keep", GL_KEEP}, {"replace", GL_REPLACE}, {"up", GL_INCR}, {"down", GL_DECR}};
constexpr Word<bool> switches[] = {{"on", true}, {"off", false}};

/// Reads a shader file line by line; the first fault ends it.
class ShaderReader {
public:
    // Keeps a reference and a view, so both `content` and the text have to outlive the reader.
    ShaderReader(Shader::Content& content, std::string_view text)
        : content_(content), rest_(text) {}

    // Nothing means that all was read. The loop stops right after a faulty line, so `number_`
    // still tells which it was; for an empty text it is 0.
    std::optional<Error> Read() {
        while (!rest_.empty() && fault_.empty()) {
            // On a last line without a newline `find` gives npos, which becomes the length of the
            // rest. The second `min` keeps the step over the newline within the text.
            size_t end = std::min(rest_.find('\n'), rest_.size());
            std::string_view line = rest_.substr(0, end);
            rest_.remove_prefix(std::min(end + 1, rest_.size()));
            ++number_;
            TakeLine(line);
        }
        if (fault_.empty() && content_.passes.empty()) fault_ = "there is no pass";
        if (fault_.empty()) return std::nullopt;
        return Error{content_.name + ", line " + std::to_string(number_) + ": " + fault_};
    }

private:
    // "pass", "vertex" and "fragment" are looked for even inside code, so no line of GLSL may have
    // one of them as its first word. Other lines go to the open code block; outside of one they
    // are declarations before the first pass and states after it.
    void TakeLine(std::string_view line) {
        words_ = line;
        std::string_view first = Next();
        if (first == "pass") return BeginPass();
        if (first == "vertex" || first == "fragment") {
            if (!Pass()) return;
            code_ = first == "vertex" ? &Pass()->vertex : &Pass()->fragment;
            *code_ += "#line " + std::to_string(number_ + 1) + "\n";
            return;
        }
        if (code_) {
            code_->append(line).append("\n");
            return;
        }
        // A `#` starts a comment only outside code. Inside, the line was taken above, so
        // directives such as `#define` reach the compiler.
        if (first.empty() || first.starts_with("#")) return;
        if (content_.passes.empty()) {
            TakeDeclaration(first);
        } else {
            TakeState(first);
        }
    }

    void BeginPass() {
        content_.passes.emplace_back();
        content_.passes.back().name = Next();
        // It points into a pass that the growing vector may just have moved, and states may follow
        // now instead of code.
        code_ = nullptr;
    }

    void TakeDeclaration(std::string_view first) {
        if (first == "queue") {
            std::string_view word = Next();
            // For a word like "Opaque" the number can't be read and the queue stays as it is, then
            // the table decides. "2450" is taken as it stands.
            auto read = std::from_chars(word.data(), word.data() + word.size(), content_.queue);
            if (read.ec != std::errc()) Choose(queues, word, content_.queue);
        } else if (first == "keywords") {
            for (std::string_view word = Next(); !word.empty(); word = Next()) {
                content_.keywords.emplace_back(word);
            }
            // A keyword's place in this list is its bit in a `uint64_t`, so no more would fit.
            if (content_.keywords.size() > 64) fault_ = "there are more than 64 keywords";
        } else {
            gpu::ValueKind kind{};
            if (Choose(kinds, first, kind)) TakeValue(kind);
        }
    }

    // Reads the rest of a line such as `color _Color #FFF`: the name, then the initial value. If
    // that is refused, nothing is added.
    void TakeValue(gpu::ValueKind kind) {
        gpu::ShaderValue value{Property(Next()), kind, {}, nullptr};
        if (kind == gpu::ValueKind::Texture) {
            Color32 (*color)() = nullptr;
            if (!Choose(plainTextures, Next(), color)) return;
            Image pixel(1, 1);
            Color32 plain = color();
            pixel.pixels = {plain.r, plain.g, plain.b, plain.a};
            value.texture = Make<Texture>(std::move(pixel));
        } else if (kind == gpu::ValueKind::Color) {
            std::string_view word = Next();
            std::optional<Color> color = Color::Parse(word);
            if (!color) return Refuse(word);
            value.initial = {color->r, color->g, color->b, color->a};
        } else {
            // Numbers that are left out stay 0: `vector _Some 1 2` gives (1, 2, 0, 0).
            for (int i = 0; i < 4; ++i) {
                std::string_view word = Next();
                if (word.empty()) break;
                auto read =
                    std::from_chars(word.data(), word.data() + word.size(), value.initial[i]);
                if (read.ec != std::errc()) return Refuse(word);
            }
        }
        content_.values.push_back(std::move(value));
    }

    void TakeState(std::string_view first) {
        // There is a pass here, as `TakeLine` takes lines for states only once one has begun.
        PassState& state = Pass()->state;
        if (first == "blend") {
            Choose(blendings, Next(), state.blending);
        } else if (first == "cull") {
            Choose(culls, Next(), state.cull);
        } else if (first == "depth") {
            // The order of words counts: the test first, then whether depth is written, as in
            // `depth less on`. A missing word reads as "", which no table has, and so is a fault.
            Choose(tests, Next(), state.depthTest);
            Choose(switches, Next(), state.depthWrite);
        } else if (first == "color") {
            Choose(switches, Next(), state.colorWrite);
        } else if (first == "stencil") {
            Choose(tests, Next(), state.stencilTest);
            Choose(stencilSteps, Next(), state.stencilPass);
        } else {
            Refuse(first);
        }
    }

    // A word that isn't in the table leaves `value` untouched and sets the fault that ends the
    // reading.
    template <typename T, size_t N>
    bool Choose(const Word<T> (&table)[N], std::string_view word, T& value) {
        auto found = std::ranges::find(table, word, &Word<T>::word);
        if (found == std::end(table)) {
            Refuse(word);
            return false;
        }
        value = found->value;
        return true;
    }

    void Refuse(std::string_view word) {
        fault_ = "\"" + std::string(word) + "\" is not known here";
    }

    // Gives "" once the line has no more words. "\r" counts as blank, so lines that end in "\r\n"
    // give the same words.
    std::string_view Next() {
        constexpr std::string_view blanks = " \t\r";
        words_.remove_prefix(std::min(words_.find_first_not_of(blanks), words_.size()));
        std::string_view word = words_.substr(0, words_.find_first_of(blanks));
        words_.remove_prefix(word.size());
        return word;
    }

    gpu::Pass* Pass() {
        if (!content_.passes.empty()) return &content_.passes.back();
        fault_ = "a pass must begin first";
        return nullptr;
    }

    Shader::Content& content_;
    std::string_view rest_;
    std::string_view words_;
    // Where lines of code go: a string inside the last pass, or null outside code.
    std::string* code_ = nullptr;
    std::string fault_;
    int number_ = 0;
};

}  // namespace

// The GLSL isn't compiled here. A fault in it comes up when `ProgramFor` builds the pass, so a
// shader that was parsed may still fail to draw.
Result<Shared<Shader>> Shader::Parse(std::string name, std::string_view text) {
    auto content = std::make_unique<Content>();
    content->name = name;
    content->text = text;
    if (auto fault = ShaderReader(*content, text).Read()) return *fault;
    content->premultiplied = content->Bits({"PREMULTIPLIED"});
    for (gpu::Pass& pass : content->passes) {
        // Both flags come from searching the pass's own text, without the common code. A longer
        // word with "time" in it counts as well.
        pass.isLit = pass.fragment.contains("LightOn(");
        content->readsTime |= (pass.vertex + pass.fragment).contains("time");
    }
    Shared<Shader> shader(new Shader(std::move(content)));
    shader->name = std::move(name);
    return shader;
}

Shader::Shader(std::unique_ptr<Content> content) : content_(std::move(content)) {}

// The GL context has to be there still. A program that couldn't be built has the name 0, which GL
// passes over.
Shader::~Shader() {
    for (const gpu::Pass& pass : content_->passes) {
        for (const auto& program : pass.programs) glDeleteProgram(program->name);
    }
}

int Shader::Queue() const { return content_->queue; }

size_t Shader::PassCount() const { return content_->passes.size(); }

int Shader::Pass(std::string_view name) const {
    auto found = std::ranges::find(content_->passes, name, &gpu::Pass::name);
    return found == content_->passes.end() ? -1 : int(found - content_->passes.begin());
}

bool Shader::HasValue(Property property) const { return content_->Find(property) != nullptr; }

const gpu::ShaderValue* Shader::Content::Find(Property property) const {
    auto found = std::ranges::find(values, property, &gpu::ShaderValue::property);
    return found == values.end() ? nullptr : &*found;
}

// Bit i is the shader's keyword i, so the same list gives other bits for another shader. With the
// keywords GLOW and PREMULTIPLIED, {"PREMULTIPLIED"} gives 2. Names that the shader doesn't have
// are passed over.
uint64_t Shader::Content::Bits(const std::vector<std::string>& on) const {
    uint64_t bits = 0;
    for (size_t i = 0; i < keywords.size(); ++i) {
        if (std::ranges::count(on, keywords[i]) > 0) bits |= uint64_t(1) << i;
    }
    return bits;
}

Shared<Shader> Shader::Find(std::string_view name) {
    auto shader = Resources::Load<Shader>("shaders/" + std::string(name));
    // Both copies of the name become the one that was asked for, without the folder; the content's
    // stands in messages about building.
    if (shader) shader->name = shader->content_->name = name;
    return shader;
}

// --- Building programs

const std::string& gpu::CommonCode(GLenum stage) {
    // Read and split at the first call, then kept until the process ends. The file has a part for
    // both stages, then one after a line "vertex" and one after a line "fragment", in this order.
    // If this throws, the next call tries again.
    static const auto* codes = [] {
        std::ifstream file(Resources::File("shaders/Common.glsl"));
        std::string text(std::istreambuf_iterator<char>(file), {});
        size_t vertex = text.find("\nvertex\n");
        size_t fragment = text.find("\nfragment\n");
        // A missing "vertex" gives npos, the greatest number there is, so the first comparison
        // catches it; the second catches a missing "fragment".
        if (vertex >= fragment || fragment == text.npos) {
            throw std::runtime_error("content/shaders/Common.glsl is missing or broken");
        }
        // Drops the first line. The 8 and 10 below are the lengths of the two separators with
        // their newlines.
        size_t begin = text.find('\n');
        std::string both = text.substr(begin, vertex - begin) + "\n";
        return new std::array{both + text.substr(vertex + 8, fragment - vertex - 8) + "\n",
                              both + text.substr(fragment + 10)};
    }();
    return (*codes)[stage == GL_VERTEX_SHADER ? 0 : 1];
}

namespace {

// Doesn't ask for the result, as that would wait for the compiler. Deleting an attached shader
// only marks it, so the returned name can still be asked for its log until the program is deleted.
GLuint Compile(GLuint program, GLenum stage, const std::string& code) {
    GLuint shader = glCreateShader(stage);
    const char* text = code.c_str();
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    glAttachShader(program, shader);
    glDeleteShader(shader);
    return shader;
}

/// "" when all went well. Asked once for all, as each answer has to be waited for.
std::string Link(GLuint program, std::array<GLuint, 2> shaders) {
    glLinkProgram(program);
    gpu::TakesLong();
    gpu::HandOver();
    GLint isFine = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &isFine);
    if (isFine) return {};
    std::array<char, 1024> text{};
    // A shader that didn't compile is the cause of the failed link, so its log comes first. The
    // program's own log is for when both compiled.
    for (GLuint shader : shaders) {
        glGetShaderiv(shader, GL_COMPILE_STATUS, &isFine);
        if (isFine) continue;
        glGetShaderInfoLog(shader, GLsizei(text.size()), nullptr, text.data());
        return text.data();
    }
    glGetProgramInfoLog(program, GLsizei(text.size()), nullptr, text.data());
    return text.data();
}

// `types` is indexed by `ValueKind` and has to keep the order of that enum. A texture `_MainTex`
// becomes two uniforms, the sampler and `_MainTexWindow`.
std::string Declarations(const Shader::Content& content, uint64_t keywords) {
    constexpr std::string_view types[] = {"float", "vec4", "vec4", "sampler2D"};
    std::string code;
    for (size_t i = 0; i < content.keywords.size(); ++i) {
        if (keywords >> i & 1) code += "#define " + content.keywords[i] + " 1\n";
    }
    for (const gpu::ShaderValue& value : content.values) {
        const std::string& name = value.property.Name();
        code.append("uniform ").append(types[size_t(value.kind)]).append(" " + name + ";\n");
        if (value.kind == gpu::ValueKind::Texture) code += "uniform vec4 " + name + "Window;\n";
    }
    return code;
}

void FindPlaces(const Shader::Content& content, gpu::Program& program) {
    // `glUniform1i` below writes to the program in use.
    gpu::UseProgram(program.name);
    program.placement = glGetUniformLocation(program.name, "placement");
    program.lights = glGetUniformLocation(program.name, "lights");
    GLuint unit = 0;
    for (const gpu::ShaderValue& value : content.values) {
        const std::string& name = value.property.Name();
        GLint location = glGetUniformLocation(program.name, name.c_str());
        // Linking drops uniforms that nothing reads. They get no place and use up no texture unit.
        if (location < 0) continue;
        // Points into `content.values`, which therefore must not change once a program was built.
        gpu::Program::Place place{&value, location, -1, 0};
        if (value.kind == gpu::ValueKind::Texture) {
            place.window = glGetUniformLocation(program.name, (name + "Window").c_str());
            place.unit = unit;
            glUniform1i(location, GLint(unit++));
        }
        program.places.push_back(place);
    }
    GLuint block = glGetUniformBlockIndex(program.name, "View");
    if (block != GL_INVALID_INDEX) glUniformBlockBinding(program.name, block, 0);
}

}  // namespace

// Looks for a program with the same keywords and lights before it builds one. One that failed
// stays in the list with the name 0, so it is neither built nor logged again, and the caller has
// to expect that 0.
gpu::Program& Shader::Content::ProgramFor(gpu::Pass& pass, uint64_t wanted, bool onlySun) {
    // The code of an unlit pass doesn't depend on the lights, so both requests share one program.
    onlySun = onlySun && pass.isLit;
    for (const auto& program : pass.programs) {
        if (program->keywords == wanted && program->onlySun == onlySun) return *program;
    }
    // Programs are held by pointer, so this reference stays good when the list grows later.
    gpu::Program& program = *pass.programs.emplace_back(std::make_unique<gpu::Program>());
    program.keywords = wanted;
    program.onlySun = onlySun;
    gpu::Open();
    gpu::HandOver();
    program.name = glCreateProgram();
    // Where drivers have it, shaders may choose the samples that they draw.
    std::string begin =
        "#version 300 es\n#extension GL_OES_sample_variables : enable\nprecision highp "
        "float;\nprecision highp int;\n";
    if (onlySun) begin += "#define ONLY_SUN 1\n";
    std::string declared = Declarations(*this, wanted);
    // The order matters: `#version` has to come first, and names are declared before the pass's
    // code uses them. Directives in the common code see ONLY_SUN but not the keywords, which are
    // defined after it.
    auto code = [&](GLenum stage, const std::string& own) {
        return begin + gpu::CommonCode(stage) + declared + own;
    };
    constexpr const char* plainVertex = "void main() { PlaceVertex(); }\n";
    GLuint vertex =
        Compile(program.name, GL_VERTEX_SHADER,
                code(GL_VERTEX_SHADER, pass.vertex.empty() ? plainVertex : pass.vertex));
    GLuint fragment =
        Compile(program.name, GL_FRAGMENT_SHADER, code(GL_FRAGMENT_SHADER, pass.fragment));
    std::string fault = Link(program.name, {vertex, fragment});
    if (fault.empty()) {
        FindPlaces(*this, program);
    } else {
        Log::Error("shader " + name + ": " + fault);
        glDeleteProgram(std::exchange(program.name, 0));
    }
    return program;
}

}  // namespace engine
