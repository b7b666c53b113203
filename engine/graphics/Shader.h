#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Answer.h"
#include "engine/base/Ref.h"

namespace engine {

/// The name of a material's value, turned into a number once: keep it in a constant.
class Property {
public:
    Property(std::string_view name);
    Property(const char* name) : Property(std::string_view(name)) {}

    uint32_t Number() const { return number_; }
    const std::string& Name() const;

    bool operator==(const Property&) const = default;

private:
    uint32_t number_;
};

/// The order in which a camera draws; any number between them will do. Before Transparent the nearest
/// comes first, from there on the farthest.
struct Queue {
    static constexpr int Background = 1000;
    static constexpr int Opaque = 2000;
    static constexpr int Cutout = 2450;
    static constexpr int Transparent = 3000;
    static constexpr int Overlay = 4000;
};

/// How things look: passes with their blending, and the values that materials set. One text file each,
/// content/shaders/<name>.shader; content/shaders/README.md tells what stands in it.
class Shader : public Asset {
public:
    /// The same one for the same name; none for an unknown name, or a file that can't be read (logged).
    static Shared<Shader> Find(std::string_view name);
    static Result<Shared<Shader>> Parse(std::string name, std::string_view text);
    ~Shader() override;

    int Queue() const;
    size_t PassCount() const;
    /// -1: there is no pass of that name.
    int Pass(std::string_view name) const;
    bool HasValue(Property property) const;

    /// For drawing code.
    struct Content;
    Content& Inside() const { return *content_; }

private:
    explicit Shader(std::unique_ptr<Content> content);

    std::unique_ptr<Content> content_;
};

}  // namespace engine
