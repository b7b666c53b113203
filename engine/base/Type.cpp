/*
 * Keeps a table of named types and answers questions about them by name or by type_info. Each
 * `Type` enters itself on construction, which the macros do before main. The first query for a
 * class walks its bases through the C++ ABI's type information and caches the parts and fields it
 * finds, with offsets from the whole object. That cache isn't made anew, so types and their fields
 * have to be registered before the first query that reaches them.
 */
#include "engine/base/Type.h"

#include <cxxabi.h>

#include <algorithm>
#include <memory>
#include <mutex>
#include <stdexcept>
#include <typeindex>
#include <unordered_map>

namespace engine {

namespace {

/// A type together with where it begins in the whole object.
struct Part {
    const Type* type;
    size_t offset;
};

/// What the whole type can do, its bases included.
struct Reach {
    // Bases stand before what derives from them; `FindOperation` relies on this when it walks
    // backwards.
    std::vector<Part> parts;
    std::vector<Field> fields;
    std::unordered_map<std::string_view, size_t> fieldByName;
};

/// Filled before main and read by any thread; never freed.
struct Table {
    // The keys here and in `byShortName` are views into `Type::name_`, so a registered `Type` must
    // neither move nor die.
    std::unordered_map<std::string_view, const Type*> byName;
    std::unordered_map<std::string_view, std::vector<const Type*>> byShortName;
    std::unordered_map<std::type_index, const Type*> byInfo;
    std::vector<const Type*> all;

    // Guards `reaches` alone. Callers go on reading a `Reach` after the lock is released, so a
    // finished one must not change.
    std::mutex lock;
    std::unordered_map<std::type_index, std::unique_ptr<Reach>> reaches;
};

Table& TheTable() {
    // Made at first use, since static initialisers in several .cpp files register types in no
    // fixed order.
    static auto* table = new Table();
    return *table;
}

/// The public bases, as declared. Virtual ones have no fixed place and are left out.
template <typename Visit>
void EachBase(const std::type_info& info, Visit visit) {
    // This kind of class has a single, public, non-virtual base at offset 0. A class without bases
    // matches neither cast, so nothing is visited.
    if (auto* single = dynamic_cast<const abi::__si_class_type_info*>(&info)) {
        visit(*single->__base_type, size_t(0));
    } else if (auto* several = dynamic_cast<const abi::__vmi_class_type_info*>(&info)) {
        for (unsigned i = 0; i < several->__base_count; ++i) {
            const auto& base = several->__base_info[i];
            if (base.__is_virtual_p() || !base.__is_public_p()) continue;
            visit(*base.__base_type, size_t(base.__offset()));
        }
    }
}

// Depth first, with offsets added up: a base at 16 within a part at 8 gives 24. An unregistered
// class adds no part, but its bases are still searched.
void FindParts(const std::type_info& info, size_t offset, std::vector<Part>& parts) {
    EachBase(info,
             [&](const std::type_info& base, size_t at) { FindParts(base, offset + at, parts); });
    if (const Type* type = Type::Find(info)) parts.push_back({type, offset});
}

const Reach& ReachOf(const std::type_info& info) {
    Table& table = TheTable();
    std::lock_guard guard(table.lock);
    auto& reach = table.reaches[info];
    if (reach) return *reach;
    reach = std::make_unique<Reach>();
    // Runs under the lock, which isn't recursive; `Type::Find` must therefore not take it.
    FindParts(info, 0, reach->parts);
    for (const Part& part : reach->parts) {
        // A copy, so that shifting the offset leaves the type's own list as it is.
        for (Field field : part.type->Fields()) {
            field.offset += part.offset;
            // A later field of the same name takes over the entry, so the derived one is found by
            // name, while `fields` lists both.
            reach->fieldByName[field.name] = reach->fields.size();
            reach->fields.push_back(field);
        }
    }
    return *reach;
}

struct FoundOperation {
    const Operation* operation = nullptr;
    size_t offset = 0;
};

/// The most derived one counts.
FoundOperation FindOperation(const std::type_info& info, std::string_view name) {
    const auto& parts = ReachOf(info).parts;
    for (auto part = parts.rbegin(); part != parts.rend(); ++part) {
        // Read afresh at each call, so operations added after the parts were cached are found too.
        for (const Operation& operation : part->type->Operations()) {
            if (operation.name == name) return {&operation, part->offset};
        }
    }
    return {};
}

std::string Dotted(std::string_view name) {
    std::string dotted(name);
    for (size_t at; (at = dotted.find("::")) != std::string::npos;) dotted.replace(at, 2, ".");
    return dotted;
}

}  // namespace

Type::Type(std::string_view name, const std::type_info& info, std::vector<Field> fields,
           Tracked* (*make)())
    : name_(Dotted(name)), info_(info), fields_(std::move(fields)), make_(make) {
    Table& table = TheTable();
    // `name_` is already built here, so the key can view it. A duplicate name throws, which ends
    // the program when it happens in a static initialiser.
    if (!table.byName.emplace(name_, this).second) {
        throw std::logic_error("two types are called " + name_);
    }
    table.byShortName[ShortName()].push_back(this);
    table.byInfo.emplace(info, this);
    table.all.push_back(this);
}

std::string_view Type::ShortName() const {
    std::string_view name = name_;
    // Without a separator, npos + 1 wraps to 0 and the whole name is returned. "Zoo.Pond+Duck"
    // gives "Duck".
    return name.substr(name.find_last_of(".+") + 1);
}

const Type* Type::Find(std::string_view name) {
    Table& table = TheTable();
    // A full name goes before a short one.
    if (auto found = table.byName.find(name); found != table.byName.end()) return found->second;
    auto found = table.byShortName.find(name);
    return found != table.byShortName.end() && found->second.size() == 1 ? found->second[0]
                                                                         : nullptr;
}

const Type* Type::Find(const std::type_info& info) {
    auto found = TheTable().byInfo.find(info);
    return found == TheTable().byInfo.end() ? nullptr : found->second;
}

std::vector<const Type*> Type::All() { return TheTable().all; }

// Asks the compiler's type information alone, so neither type needs to be registered.
bool IsA(const std::type_info& type, const std::type_info& base) {
    bool found = type == base;
    EachBase(type, [&](const std::type_info& above, size_t) { found = found || IsA(above, base); });
    return found;
}

std::span<const Field> FieldsOf(const std::type_info& info) { return ReachOf(info).fields; }

const Field* FindField(const std::type_info& info, std::string_view name) {
    const Reach& reach = ReachOf(info);
    auto found = reach.fieldByName.find(name);
    return found == reach.fieldByName.end() ? nullptr : &reach.fields[found->second];
}

bool CallOperation(const std::type_info& info, void* wholeObject, std::string_view name,
                   const std::any& value) {
    auto [operation, offset] = FindOperation(info, name);
    if (!operation) return false;
    // The operation expects its own part of the object, so `wholeObject` must be the start of an
    // object of exactly the type `info`.
    operation->call(static_cast<char*>(wholeObject) + offset, value);
    return true;
}

bool HasOperation(const std::type_info& info, std::string_view name) {
    return FindOperation(info, name).operation != nullptr;
}

}  // namespace engine
