#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <variant>
#include <vector>

#include "engine/base/Event.h"
#include "engine/base/Ref.h"

// What the players of a room share: a tree that its server changes.

namespace QUVELO::Multiplay {

class SchemaBase;

/// Empty, or a plain value, or a part of the tree.
using SchemaValue =
    std::variant<std::monostate, bool, double, std::string, engine::Shared<SchemaBase>>;

inline bool IsEmpty(const SchemaValue& value) { return value.index() == 0; }
/// Null for plain values.
SchemaBase* ChildIn(const SchemaValue& value);

/// A part of the tree, with named fields.
class SchemaBase : public engine::Asset {
public:
    /// Under which the server names it.
    int32_t refId = 0;
    /// A field's name, its value, and the one before.
    engine::Event<const std::string&, const SchemaValue&, const SchemaValue&> onChange;
    /// It was taken out of the tree.
    engine::Event<> onRemove;

    /// Empty for an unknown one.
    const SchemaValue& Get(const std::string& field) const;
    void Set(const std::string& field, SchemaValue value) { fields_[field] = std::move(value); }

    using Fields = std::map<std::string, SchemaValue>;
    const Fields& All() const { return fields_; }
    /// Calls for each part right below.
    virtual void ForChildren(const std::function<void(SchemaBase&)>& call) const;

private:
    Fields fields_;
};

/// A list of the tree. An entry that was deleted keeps its place, empty, and counts. Reads go by place, writes by
/// index: the two differ once entries have come out of order.
class ArraySchema : public SchemaBase {
public:
    using Handlers = engine::Event<const SchemaValue&, int32_t>;
    struct Listeners {
        Handlers add, change, remove;
    };

    /// Called with an entry and its index, after the whole change set.
    Handlers& OnAdd() const { return listeners_->add; }
    Handlers& OnChange() const { return listeners_->change; }
    Handlers& OnRemove() const { return listeners_->remove; }

    int32_t Count() const { return static_cast<int32_t>(items_->values.size()); }
    /// Empty for a place that it hasn't.
    const SchemaValue& GetByIndex(int32_t place) const;
    bool ContainsKey(int32_t index) const { return items_->places.contains(index); }
    std::vector<int32_t> Indexes() const;
    /// Of that index, wherever it stands.
    const SchemaValue& At(int32_t index) const;
    /// Tells nobody.
    void SetByIndex(int32_t index, SchemaValue value);
    void DeleteByIndex(int32_t index);
    /// Tells nobody.
    void Clear();

    /// Another one with the same entries and listeners: what is written to one is seen by both.
    engine::Shared<ArraySchema> Clone() const;
    /// The same address for all that share them.
    const void* Entries() const { return items_.get(); }
    /// Those of the former one take the place of its own.
    void SetEventHandlers(const ArraySchema& former) { listeners_ = former.listeners_; }

    void ForChildren(const std::function<void(SchemaBase&)>& call) const override;

private:
    struct Items {
        std::vector<SchemaValue> values;
        /// Where the value of an index stands.
        std::unordered_map<int32_t, size_t> places;
    };
    std::shared_ptr<Items> items_ = std::make_shared<Items>();
    std::shared_ptr<Listeners> listeners_ = std::make_shared<Listeners>();
};

}  // namespace QUVELO::Multiplay
