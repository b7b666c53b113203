/*
 * Turns the JSON of templates, scenes and data assets into object trees and assets, brings living
 * objects in line with an edited file, and copies finished trees into scenes. Builder makes the
 * whole tree first, then the file's own data assets through OwnData, then reads keys and fields,
 * and checks the components last. Mistakes are gathered as text instead of thrown, and a single
 * one means that no template or asset comes out. Changer reuses Builder's reading for just those
 * values that differ between two states of a file; there the mistakes tell what couldn't be taken
 * over. `object_` is shared by nearly every step and must point to the object being read.
 */
#include "engine/scene/Template.h"

#include <algorithm>
#include <map>
#include <memory>
#include <set>

#include "engine/assets/AssetFormat.h"
#include "engine/assets/Resources.h"
#include "engine/assets/TypeFilter.h"
#include "engine/base/Record.h"
#include "engine/scene/DataAsset.h"
#include "engine/scene/Edits.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Life.h"

namespace engine {

namespace detail {

/// Ties an event of one component to an operation of another; being a component, it is copied with them.
class EventLink : public Component {
public:
    Ref<Component> source;
    std::string event;
    Ref<Component> target;
    std::string operation;

    void OnCreate() override {
        Component& from = *source;
        // Files may also write the link itself, in place of "on".
        const Field* field = FindField(typeid(from), event);
        if (!field) throw std::invalid_argument("\"" + event + "\" is no event");
        // `dynamic_cast<void*>` gives the start of the whole object, which belongs to the type
        // that `typeid` names. A plain Component pointer may point elsewhere when a class has
        // several bases.
        field->kind->Listen(
            field->In(dynamic_cast<void*>(&from)), *this, [this](const std::any& value) {
                // The target may end before the source does; its events then go nowhere.
                if (!target) return;
                Component& to = *target;
                CallOperation(typeid(to), dynamic_cast<void*>(&to), operation, value);
            });
    }
};

}  // namespace detail

}  // namespace engine

// Copying takes listed fields along, so all four stand here. As `source` and `target` are
// references within the tree, those of a copy lead to the copied components.
ENGINE_COMPONENT(engine::detail::EventLink, "engine.EventLink", source, event, target, operation)

namespace engine {

using detail::Life;

namespace {

// Made on first use and never deleted, so that TemplateKey objects in other files can register
// while statics are still being set up, in whatever order. The keys are views: their text has to
// live as long as the program, as literals do.
std::map<std::string_view, TemplateKey::Read>& Keys() {
    static auto* keys = new std::map<std::string_view, TemplateKey::Read>();
    return *keys;
}

/// The name of a component's type or of one of its bases, short or whole.
bool IsCalled(const std::type_info& info, std::string_view name) {
    const Type* type = Type::Find(name);
    return type && IsA(info, type->Info());
}

Component* FindComponent(const SceneObject& object, std::string_view name) {
    for (Component* component : object.Components()) {
        if (IsCalled(typeid(*component), name)) return component;
    }
    return nullptr;
}

/// How many data assets one of another file needs, itself among them, by its id; only of those that need others.
Global<std::map<uint32_t, size_t>> usesOf;

/// The data assets that a file holds itself: by name under `data`, each made once, and those that are
/// written where one is linked.
class OwnData {
public:
    OwnData(const Json& entries, AssetSource& source, FieldReader& reader)
        : entries_(entries), source_(source), reader_(reader) {}

    // Makes those that nobody links to as well, so that their mistakes come out too. One that
    // another has already pulled in is found, not made again.
    void MakeAll() {
        if (!entries_.Empty() && !entries_.IsObject()) Mistake("\"data\" must name its assets");
        for (auto [name, json] : entries_.Members()) Find(name, typeid(DataAsset));
    }
    /// Its own before those of the content.
    Shared<Asset> Find(std::string_view name, const std::type_info& type) {
        if (!entries_.Has(name)) {
            Shared<Asset> other = source_.Find(name, type);
            auto uses = usesOf->find(other.Id());
            // An asset without an entry in `usesOf` needs no others and counts as 1; `ReadData`
            // enters the bigger ones.
            CountUses(uses == usesOf->end() ? 1 : uses->second);
            return other;
        }
        // The entry stands before the asset is made, and that is how circles are noticed. If a
        // links b and b links a, the inner search for a finds an entry with `made` still false and
        // reports it instead of going round for ever. `named` stays valid meanwhile, as a map's
        // elements don't move when others are added.
        auto [found, isNew] = named_.try_emplace(std::string(name));
        Named& named = found->second;
        if (isNew) {
            // The difference is what this asset cost with all it needs. If it links two simple
            // ones, that is 3, and each further link to it adds 3 without making anything.
            size_t before = uses_;
            named.asset = Make(entries_[name], found->first);
            named.uses = uses_ - before;
            named.made = true;
        } else if (!named.made) {
            Mistake("\"" + found->first + "\" contains itself");
        } else {
            CountUses(named.uses);
        }
        return named.asset;
    }
    /// None when something is wrong with it; it gets no hooks then.
    Shared<Asset> Make(const Json& json, std::string_view name = {});
    size_t Uses() const { return uses_; }

private:
    struct Named {
        bool made = false;
        /// Itself and all it needs.
        size_t uses = 0;
        Shared<Asset> asset;
    };
    /// Reads the fields of one, which links to no scene object.
    class Reader : public FieldReader {
    public:
        Reader(OwnData& file, std::string name) : file_(file), name_(std::move(name)) {
            shortForms = true;
        }
        Shared<Asset> FindAsset(std::string_view path, const std::type_info& type) override {
            return file_.Find(path, type);
        }
        Shared<Asset> MakeAsset(const Json& json) override { return file_.Make(json); }
        void Mistake(std::string_view what) override {
            // Marks just this asset as unfit. The text goes on to the reader of the whole file, so
            // the file fails even where the asset around this one could be finished.
            isFit = false;
            file_.Mistake(name_ + ": " + std::string(what));
        }
        bool isFit = true;

    private:
        OwnData& file_;
        std::string name_;
    };
    void Mistake(const std::string& what) { reader_.Mistake(what); }
    /// Whoever goes through what assets need comes to a shared one again and again: a few lines that double each
    /// other would keep it busy for ever.
    void CountUses(size_t count) {
        // If each asset links the one before it twice, they count 1, 3, 7 and so on, and the
        // twentieth already 1,048,575. Once the limit is passed nothing is added any more, so the
        // mistake is told once and the sum can't overflow.
        constexpr size_t most = 1'000'000;
        if (uses_ > most) return;
        uses_ += count;
        if (uses_ > most) Mistake("data assets need each other too often");
    }

    const Json& entries_;
    AssetSource& source_;
    FieldReader& reader_;
    std::map<std::string, Named, std::less<>> named_;
    int depth_ = 0;
    size_t uses_ = 0;
};

Shared<Asset> OwnData::Make(const Json& json, std::string_view name) {
    constexpr int deepest = 200;  // as for JSON
    CountUses(1);
    std::string_view typeName = json["type"].Text();
    const Type* type = Type::Find(typeName);
    // A class that the filter refuses is treated like an unknown one and gets the same message.
    if (type && !TypeFilter::Passes(type->Info())) type = nullptr;
    auto made = std::unique_ptr<Tracked>(type ? type->MakeNew() : nullptr);
    auto* data = dynamic_cast<DataAsset*>(made.get());
    if (!data || depth_ >= deepest) {
        Mistake(data ? "data assets need each other too deeply"
                     : "no data asset is called \"" + std::string(typeName) + "\"");
        return nullptr;
    }
    Json fields = json;
    fields.Remove("type");
    data->name = name.empty() ? type->ShortName() : name;
    // Where the class lists a field "name" of its own, the value belongs to that field and is read
    // with the others. Otherwise it names the asset and has to leave `fields`.
    if (json.Has("name") && !FindField(typeid(*data), "name")) {
        data->name = json["name"].Text();
        fields.Remove("name");
    }
    Reader reader(*this, data->name);
    // Assets written inside this one are made during `ReadFields`, through the Reader and back
    // into `Make`; so the depth counts how many are open at once.
    ++depth_;
    ReadFields(typeid(*data), dynamic_cast<void*>(data), fields, reader);
    --depth_;
    // `made` still owns the asset here and deletes it on return, before any hook. Past this line
    // ownership goes to `held`. Nested assets have had their `OnEnable` by then, as they were
    // finished during the reading.
    if (!reader.isFit) return nullptr;
    made.release();
    Shared<Asset> held(data);
    data->OnEnable();
    return held;
}

/// Of an object with all below it.
struct TreeSize {
    // A single object gives 1 and 1; a root with two children gives 3 objects and 2 levels.
    explicit TreeSize(const SceneObject& root) {
        for (size_t i = 0; i < root.ChildCount(); ++i) {
            TreeSize below(root.Child(i));
            objects += below.objects;
            levels = std::max(levels, below.levels + 1);
        }
    }
    size_t objects = 1;
    size_t levels = 1;
};

/// Builds the tree first and reads the fields then, so that links find what comes later in the file.
class Builder : public FieldReader {
public:
    // `file` is kept by reference, and so are its parts in `work_`; it has to outlive the
    // building.
    Builder(const Json& file, AssetSource& source)
        : file_(file), source_(source), data_(file["data"], source, *this) {
        shortForms = true;
    }

    SceneObject& Build() {
        SceneObject& root = MakeObject(file_, nullptr);
        // `MakeObject` leaves `object_` at the object it made last. Mistakes in the data assets
        // are to be told under the root's path.
        object_ = &root;
        data_.MakeAll();
        // `work_` holds parents before their children. By now each object has its name and its
        // components, which links to later parts of the file rely on.
        for (const Work& work : work_) Read(work);
        // Also those that came with other templates.
        root.Walk([this](SceneObject& object) {
            object_ = &object;
            for (const Component* component : object.Components()) Check(*component);
        });
        return root;
    }
    const std::string& Mistakes() const { return mistakes_; }

    // "Menu#Label" is the component called Label on the object Menu, where the name alone decides.
    // Without a mark, `type` decides: the object itself or its first fitting component. Paths
    // start at `object_`; null is left to the caller to report.
    Tracked* FindLink(std::string_view text, const std::type_info& type) override {
        size_t mark = text.find('#');
        SceneObject* object = object_->Child(text.substr(0, mark));
        Tracked* found = nullptr;
        if (object && mark != text.npos) {
            found = FindComponent(*object, text.substr(mark + 1));
        } else if (object && type == typeid(SceneObject)) {
            found = object;
        } else if (object) {
            for (Component* component : object->Components()) {
                if (!found && IsA(typeid(*component), type)) found = component;
            }
        }
        return found;
    }
    Shared<Asset> FindAsset(std::string_view path, const std::type_info& type) override {
        return data_.Find(path, type);
    }
    Shared<Asset> MakeAsset(const Json& json) override { return data_.Make(json); }
    void Mistake(std::string_view what) override {
        mistakes_ += (mistakes_.empty() ? "" : "\n") + object_->Path() + ": " + std::string(what);
    }

protected:
    /// An object's own part of the file, read once the whole tree stands.
    struct Work {
        SceneObject& object;
        const Json& json;
        // In step with the file's "components": an unknown class leaves a null here, so that the
        // entries after it keep their index.
        std::vector<Component*> components;
    };

    SceneObject& MakeObject(const Json& json, SceneObject* parent) {
        SceneObject* object = nullptr;
        std::string_view from = json["from"].Text();
        // `base` takes hold of the template before the temporary from `Find` goes. An asset of
        // another kind becomes null and is reported like a missing one.
        auto base = Shared<Template>(dynamic_cast<Template*>(
            from.empty() ? nullptr : source_.Find(from, typeid(Template)).Get()));
        bool fits = !base || Fits(TreeSize(base->Root()));
        if (base && fits) {
            object = &Life::Copy(base->Root(), parent, Life::ShelfScene());
            detail::NoteOuter(*object, json);
        } else {
            // A missing or too large template still gives an empty object, so that the rest of the
            // file is read and its mistakes are told in the same go.
            object = &Life::MakeOnShelf("", parent);
        }
        // The name comes before `object_` is used for mistakes, as their text contains the path.
        if (json.Has("name")) object->name = json["name"].Text();
        object_ = object;
        if (!from.empty() && !base) Mistake("there is no template \"" + std::string(from) + "\"");
        if (!fits) Mistake("\"" + std::string(from) + "\" makes it too large or too deep");
        Work work{*object, json, {}};
        for (const Json& component : json["components"])
            work.components.push_back(MakeComponent(component));
        // Ahead of the children, so that a parent's keys are read before theirs.
        work_.push_back(work);
        ++level_;
        for (const Json& child : json["children"]) MakeObject(child, object);
        --level_;
        return *object;
    }
    /// A few files that hold each other several times would fill the memory.
    bool Fits(const TreeSize& added) {
        constexpr size_t most = 500'000;
        constexpr size_t deepest = 1000;
        // A template of 3 levels placed at level 998 would reach 1001 and is refused. `objects_`
        // counts what comes out of other templates, where one short line can bring thousands;
        // objects written out in this file aren't added.
        if (objects_ + added.objects > most || level_ + added.levels > deepest) return false;
        objects_ += added.objects;
        return true;
    }

    void Check(const Component& component) {
        if (TypeFilter::Passes(typeid(component), &component)) return;
        if (Edits::IsNote(component)) return;
        // The ending appears when the class as such would pass and it is its present values that
        // are refused.
        Mistake("may not hold a " + std::string(Type::Find(typeid(component))->Name()) +
                (TypeFilter::Passes(typeid(component)) ? " that is set like this" : ""));
    }

    Component* MakeComponent(const Json& json) {
        std::string_view name = json["type"].Text();
        Component* component = Life::AddBare(*object_, name);
        if (!component) Mistake("no component is called \"" + std::string(name) + "\"");
        return component;
    }

    void Read(const Work& work) {
        object_ = &work.object;
        for (auto [key, value] : work.json.Members()) ReadKey(key, value);
        size_t index = 0;
        for (const Json& json : work.json["components"]) {
            Component* component = work.components[index++];
            if (!component) continue;
            if (json.Has("enabled")) component->SetEnabled(json["enabled"].AsBool());
            // Works on a copy, as "type" and "enabled" are dealt with apart and aren't fields to
            // be read.
            Json fields = json;
            fields.Remove("type");
            fields.Remove("enabled");
            ReadFields(typeid(*component), dynamic_cast<void*>(component), fields, *this);
        }
    }

    void ReadKey(std::string_view key, const Json& value) {
        SceneObject& object = *object_;
        if (key == "active") {
            object.SetActive(value.AsBool());
        } else if (key == "layer") {
            object.SetLayer(value.IsText() ? Layer::Number(value.Text()) : int(value.AsInt()));
        } else if (key == "tag") {
            object.tag = value.Text();
        } else if (key == "at") {
            object.SetLocalPosition(ReadVector(value, object.LocalPosition()));
        } else if (key == "turn") {
            object.SetLocalAngles(ReadVector(value, object.LocalAngles()));
        } else if (key == "scale") {
            // A single number stands for all three axes: 2 becomes (2, 2, 2).
            object.SetLocalScale(value.IsNumber() ? Vector3(ReadVector(value, 1.0F))
                                                  : ReadVector(value, object.LocalScale()));
        } else if (key == "set") {
            for (auto [field, to] : value.Members()) Set(field, to);
        } else if (key == "on") {
            for (auto [event, call] : value.Members()) Tie(event, call);
        } else if (auto found = Keys().find(key); found != Keys().end()) {
            found->second(object, value, *this);
        } else if (key != "name" && key != "from" && key != "components" && key != "children" &&
                   (key != "data" || object.Parent())) {
            // The four names excluded above were dealt with while the tree was made. "data" is
            // accepted at the root alone, since that is where `data_` takes it from.
            Mistake("no key is called \"" + std::string(key) + "\"");
        }
    }

    template <typename Vector>
    Vector ReadVector(const Json& json, Vector vector) {
        if (!KindOf<Vector>().Read(&vector, json, *this)) Mistake("not a vector: " + json.Write());
        return vector;
    }

    struct Member {
        Component* component = nullptr;
        std::string_view name;
    };
    /// "Label.text" of this object, "Text#Label.text" of another.
    Member FindMember(std::string_view text) {
        // In "Text#Label.text" the mark is at 4 and the last dot at 10, which gives the component
        // Label and the member text. Taking the last dot lets class names contain dots themselves.
        // In "../Text#Label" the last dot lies before the mark, so no member is named.
        size_t dot = text.rfind('.');
        size_t mark = text.find('#');
        if (dot == text.npos || (mark != text.npos && dot < mark)) return {};
        SceneObject* object = mark == text.npos ? object_ : object_->Child(text.substr(0, mark));
        size_t begin = mark == text.npos ? 0 : mark + 1;
        if (!object) return {};
        return {FindComponent(*object, text.substr(begin, dot - begin)), text.substr(dot + 1)};
    }

    void Set(std::string_view field, const Json& value) {
        Member member = FindMember(field);
        if (!member.component) return Mistake("\"" + std::string(field) + "\" leads to nothing");
        // Wrapped into an object with one member, so that the value goes the same way as fields
        // written at the component.
        ReadFields(typeid(*member.component), dynamic_cast<void*>(member.component),
                   Json::Object().Set(member.name, value), *this);
    }

    // `call` holds the target and the operation, as in ["Menu#Panel", "Open"]. A target without a
    // mark means the first component there. Both ends are checked now, so that a wrong name is
    // told with the file and not when the event is raised.
    void Tie(std::string_view event, const Json& call) {
        Member source = FindMember(event);
        Tracked* target = FindLink(call[0].Text(), typeid(Component));
        auto* receiver = dynamic_cast<Component*>(target);
        std::string operation(call[1].Text());
        const Field* field =
            source.component ? FindField(typeid(*source.component), source.name) : nullptr;
        if (!field) return Mistake("\"" + std::string(event) + "\" is no event");
        if (!receiver || !HasOperation(typeid(*receiver), operation)) {
            return Mistake("\"" + std::string(event) + "\" can't call " + call.Write());
        }
        // The link sits on the object that has the "on", whichever object the source is on. Its
        // fields are filled before its `OnCreate`, which needs them to begin listening.
        auto& link = static_cast<detail::EventLink&>(
            Life::AddBare(*object_, detail::ClassOf<detail::EventLink>()));
        link.source = source.component;
        link.event = source.name;
        link.target = receiver;
        link.operation = operation;
    }

    const Json& file_;
    AssetSource& source_;
    OwnData data_;
    // The object being read: links start from it, and mistakes name it.
    SceneObject* object_ = nullptr;
    std::vector<Work> work_;
    size_t objects_ = 0;
    size_t level_ = 0;
    std::string mistakes_;
};

/// Brings living objects in line with a file that was edited.
class Changer : public Builder {
public:
    using Builder::Builder;

    /// Reads only what is written otherwise than before, into an object that may live.
    void Change(SceneObject& object, const Json& before, const Json& now) {
        object_ = &object;
        for (auto [key, value] : now.Members()) {
            if (key == "components" || key == "children" || key == "data") continue;
            const Json& old = before[key];
            if (Same(value, old)) continue;
            if (key == "name" || key == "from" || key == "on") {
                Mistake("another \"" + std::string(key) + "\" shows once it is opened anew");
            } else if (key == "set") {
                ReadKey(key, Changed(value, old));
            } else {
                // Remembered so that `KeepOuter` can put back what a surrounding template says
                // about the same key.
                changed_.emplace(key);
                ReadKey(key, value);
            }
        }
        TellGone(before, now);
        if (now.Has("from")) detail::NoteOuter(object, now);
        ChangeComponents(before["components"], now["components"], now.Has("from"));
        // Comes last because it goes into the children and moves `object_` on to them, while the
        // steps above still need it at this object.
        ChangeChildren(before["children"], now["children"]);
    }
    /// What a template around this one says counts more than the changes.
    void KeepOuter(SceneObject& object, const Json& outer) {
        object_ = &object;
        for (auto [key, value] : outer.Members()) {
            if (key != "set" && changed_.contains(key)) ReadKey(key, value);
        }
        for (auto [field, value] : outer["set"].Members()) {
            // The outer text says "Label.text" where the component's own entry says "text", so the
            // last part is compared. A chance match with another component's field merely writes
            // the outer value once more.
            if (changed_.contains(field.substr(field.rfind('.') + 1))) Set(field, value);
        }
    }

private:
    static bool Same(const Json& one, const Json& other) { return one.Write() == other.Write(); }
    /// The members that are new or have another value.
    Json Changed(const Json& now, const Json& before) {
        Json changed = Json::Object();
        for (auto [key, value] : now.Members()) {
            if (Same(value, before[key])) continue;
            changed.Set(key, value);
            changed_.emplace(key.substr(key.rfind('.') + 1));
        }
        TellGone(before, now);
        return changed;
    }
    /// Nobody knows any more what there was without it.
    void TellGone(const Json& before, const Json& now) {
        for (auto [key, value] : before.Members()) {
            if (!now.Has(key))
                Mistake("without \"" + std::string(key) + "\" it shows once it is opened anew");
        }
    }

    void ChangeComponents(const Json& before, const Json& now, bool hasBase) {
        SceneObject& object = *object_;
        // Entries that have the same place and the same type in both states are still brought up
        // to date.
        if (before.Size() != now.Size()) Mistake("other components show once it is opened anew");
        for (size_t i = 0; i < now.Size(); ++i) {
            if (now[i]["type"].Text() != before[i]["type"].Text()) continue;
            Json fields = Changed(now[i], before[i]);
            Component* component = fields.Size() > 0 ? FindOwn(object, now, i, hasBase) : nullptr;
            if (!component) continue;
            if (fields.Has("enabled")) component->SetEnabled(fields["enabled"].AsBool());
            fields.Remove("enabled");
            ReadFields(typeid(*component), dynamic_cast<void*>(component), fields, *this);
        }
    }
    /// The living component that a file's entry has become.
    static Component* FindOwn(const SceneObject& object, const Json& entries, size_t index,
                              bool hasBase) {
        const Type* type = Type::Find(entries[index]["type"].Text());
        std::vector<Component*> alike;
        for (Component* component : object.Components()) {
            if (type && typeid(*component) == type->Info()) alike.push_back(component);
        }
        // Counts the entries of this type before the wanted one. If the base brings two Labels and
        // the file writes one, there are three alike and `count` is 1; `place` goes from 0 to 2,
        // the third. When fewer are left than expected, the result may be null.
        size_t place = 0;
        size_t count = 0;
        for (size_t i = 0; i < entries.Size(); ++i) {
            if (Type::Find(entries[i]["type"].Text()) != type) continue;
            if (i < index) ++place;
            ++count;
        }
        // Those of the template that it is made from come first.
        if (hasBase && alike.size() > count) place += alike.size() - count;
        return place < alike.size() ? alike[place] : nullptr;
    }

    /// Children know each other by name, and those of the same name by their order.
    using ChildKey = std::pair<std::string, size_t>;
    std::vector<ChildKey> KeysOf(const Json& children) {
        std::map<std::string, size_t> seen;
        std::vector<ChildKey> keys;
        for (const Json& child : children) {
            std::string name = child["name"].AsText();
            // Such a child keeps the name of its template's root, as in `MakeObject`, so it has to
            // be known by that here too.
            if (!child.Has("name") && child.Has("from")) {
                Shared<Asset> base = source_.Find(child["from"].Text(), typeid(Template));
                if (auto* made = dynamic_cast<Template*>(base.Get())) name = made->Root().name;
            }
            keys.emplace_back(name, seen[name]++);
        }
        return keys;
    }
    static SceneObject* FindChild(const SceneObject& object, ChildKey key) {
        for (size_t i = 0; i < object.ChildCount(); ++i) {
            // `key` is a copy whose number counts down with each child of that name. For ("Coin",
            // 1) the first Coin takes it to 0 and the second is returned.
            if (object.Child(i).name == key.first && key.second-- == 0) return &object.Child(i);
        }
        return nullptr;
    }
    void ChangeChildren(const Json& before, const Json& now) {
        SceneObject& object = *object_;
        std::vector<ChildKey> old = KeysOf(before);
        std::vector<ChildKey> keys = KeysOf(now);
        if (old != keys) Mistake("other children show once it is opened anew");
        for (size_t i = 0; i < keys.size(); ++i) {
            // Looks the child up by key, not by index, so those in both states are updated even if
            // others were added, removed or put elsewhere.
            auto found = std::ranges::find(old, keys[i]);
            SceneObject* child = found == old.end() ? nullptr : FindChild(object, keys[i]);
            if (child) Change(*child, before[size_t(found - old.begin())], now[i]);
        }
    }

    /// Keys and fields that `Change` has read.
    std::set<std::string, std::less<>> changed_;
};

/// Collects the mistakes of a data asset's file.
class Mistakes : public FieldReader {
public:
    void Mistake(std::string_view what) override {
        text += (text.empty() ? "" : "\n") + std::string(what);
    }
    std::string text;
};

Result<Shared<Template>> BuildTemplate(const Json& json, AssetSource& source) {
    Builder builder(json, source);
    // The template takes over the tree even when there were mistakes. On the way out with an Error
    // it is dropped, and its destructor ends the half-finished tree.
    auto made = Make<Template>(builder.Build());
    if (!builder.Mistakes().empty()) return Error{builder.Mistakes()};
    return made;
}

Result<AssetFormat::Finish> ReadTemplate(std::span<const uint8_t> file) {
    auto json = Json::Parse({reinterpret_cast<const char*>(file.data()), file.size()});
    if (!json) return json.Error();
    // Parsing needs no source and is done before; building waits until Finish is called with one.
    // The shared pointer makes copies of the function cheap and keeps the JSON in one place.
    return AssetFormat::Finish([json = std::make_shared<const Json>(std::move(*json))](
                                   AssetSource& source) -> Result<Shared<Asset>> {
        auto made = BuildTemplate(*json, source);
        if (!made) return made.Error();
        detail::NoteFile((*made)->Root(), *json);
        return Shared<Asset>(*made);
    });
}

Result<AssetFormat::Finish> ReadData(std::span<const uint8_t> file) {
    auto json = Json::Parse({reinterpret_cast<const char*>(file.data()), file.size()});
    if (!json) return json.Error();
    return AssetFormat::Finish([json = *json](AssetSource& source) -> Result<Shared<Asset>> {
        Mistakes mistakes;
        OwnData data(json["data"], source, mistakes);
        data.MakeAll();
        // What remains without "data" is the asset itself, named after the source unless it says
        // otherwise.
        Json own = json;
        own.Remove("data");
        Shared<Asset> made = data.Make(own, source.name);
        if (!mistakes.text.empty()) return Error{mistakes.text};
        if (data.Uses() > 1) usesOf->insert_or_assign(made.Id(), data.Uses());
        return made;
    });
}

std::vector<uint8_t> WriteData(const Asset& asset) {
    Json json = Json::Object().Set("type", Type::Find(typeid(asset))->Name());
    Json fields = WriteFields(typeid(asset), dynamic_cast<const void*>(&asset), JsonStyle::Names);
    for (auto [key, value] : fields.Members()) json.Set(key, value);
    std::string text = json.WritePretty();
    return {text.begin(), text.end()};
}

const AssetFormat::Register formats[] = {
    AssetFormat::Register({".template", typeid(Template), ReadTemplate, nullptr}),
    AssetFormat::Register({".scene", typeid(Template), ReadTemplate, nullptr}),
    AssetFormat::Register({".data", typeid(DataAsset), ReadData, WriteData}),
};

}  // namespace

std::string detail::TakeEdit(const MadeFrom& mark, const Edit& edit) {
    struct Content : AssetSource {
        Shared<Asset> Find(std::string_view path, const std::type_info& type) override {
            return Resources::Load(path, type);
        }
    } content;
    SceneObject& object = mark.Object();
    Changer changer(edit.file, content);
    changer.Change(object, edit.before, edit.now);
    bool isAround = false;
    // Marks before `mark` are passed over; from it on, each outer text is applied in turn, so
    // where two speak of the same field the later one stays.
    for (const MadeFrom* each : object.GetAll<MadeFrom>()) {
        isAround = isAround || each == &mark;
        auto outer = Json::Parse(each->outer);
        if (isAround && outer) changer.KeepOuter(object, *outer);
    }
    return changer.Mistakes();
}

TemplateKey::TemplateKey(std::string_view key, Read read) { Keys().emplace(key, read); }

Result<Shared<Template>> Template::Read(std::string_view text, AssetSource& source) {
    auto json = Json::Parse(text);
    if (!json) return json.Error();
    return BuildTemplate(*json, source);
}

Template::~Template() {
    if (root_) DestroyNow(*root_);
}

SceneObject& Instantiate(const SceneObject& original, SceneObject* parent, Keep keep,
                         const std::function<void(SceneObject&)>& setup) {
    Life::Together together;
    uint32_t scene = parent ? parent->Scene().Id() : Life::ActiveScene();
    // For `Keep::World` the copy first stands without a parent, where its local values are its
    // world values. An original at local (1, 0, 0), under an unturned parent at (10, 0, 0), then
    // stays at (1, 0, 0) in the world; with `Keep::Local` it comes to (11, 0, 0).
    bool move = parent && keep == Keep::World;
    SceneObject& copy = Life::Copy(original, move ? nullptr : parent, scene);
    if (move) copy.SetParent(parent, keep);
    try {
        if (setup) setup(copy);
    } catch (...) {
        // The copy has had no hooks yet, as those begin with `Refresh` below, so it ends without
        // any and the caller gets the exception.
        Life::End(copy);
        throw;
    }
    Life::Refresh(copy);
    return copy;
}

SceneObject& Instantiate(const Template& original, SceneObject* parent, Keep keep,
                         const std::function<void(SceneObject&)>& setup) {
    return Instantiate(original.Root(), parent, keep, setup);
}

}  // namespace engine
