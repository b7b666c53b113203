/*
 * Runs the scripts of one world in one environment. OnCreate registers the classes, adds the
 * modules and runs a piece of JavaScript that returns six functions; through these C++ begins,
 * updates, tells, wakes and ends the script objects, which that piece keeps by instance id. Each
 * frame steps the tweens, then updates the scripts; a failure in an update goes to OnFailure,
 * which warns at first and switches off who goes on failing. Objects made by scripts, kept texts
 * and log lines are counted here against fixed limits. Static methods find the world through one
 * global reference, set in OnCreate.
 */
#include "module/QUVELO.Script/QuveloScriptContextComponent.h"

#include <set>

#include "engine/assets/Resources.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Multiplay/Room.h"
#include "module/QUVELO.Script/QuveloScriptInstance.h"
#include "module/QUVELO.Script/ScriptClasses.h"
#include "module/QUVELO.Script/ScriptScene.h"
#include "module/QUVELO.Script/tweens/QuveloTweener.h"

ENGINE_COMPONENT(QUVELO::Script::QuveloScriptContextComponent,
                 "QUVELO.Script.QuveloScriptContextComponent", package)

namespace QUVELO::Script {

using engine::ScriptValue;

namespace {

// Counts single scene objects, not templates: see Create.
constexpr size_t mostObjects = 1000;
// In bytes, with costOfText added for each text. Empty texts cost 100 each, so 10485 of them fit
// into 1048576.
constexpr size_t mostKeptText = 1 << 20;
/// Besides the text itself.
constexpr size_t costOfText = 100;
/// With a script that does nothing but fail.
constexpr double patience = 10;

/// Keeps the instances, so that a frame is one call, or one more for each that fails. `running` is the one that was at work
/// last; what it has promised happens before another's turn.
constexpr std::string_view runtime = R"js((() => {
    const settle = require("settle");
    const all = new Map(), awake = new Map();
    let running = 0, turns;
    return [
        (id, module, object, names, values) => {
            running = id;
            const made = new (require(module))();
            made.object = object;
            names.forEach((name, i) => { made[name] = values[i]; });
            made.start?.();
            all.set(id, made);
            awake.set(id, made);
        },
        (seconds, isFirst) => {
            if (isFirst) turns = awake.entries();
            for (const [id, made] of turns) {
                running = id;
                made.update?.(seconds);
                settle();
            }
        },
        (id, method, value) => {
            running = id;
            all.get(id)?.[method]?.(value);
        },
        (id, isAwake) => {
            if (!isAwake) awake.delete(id);
            else if (all.has(id)) awake.set(id, all.get(id));
        },
        id => {
            const made = all.get(id);
            running = id;
            all.delete(id);
            awake.delete(id);
            made?.end?.();
        },
        () => running,
    ];
})())js";

// Holds a reference, not ownership. Methods with a parameter `instance` hide this one.
engine::Global<engine::Ref<QuveloScriptContextComponent>> instance;

}  // namespace

QuveloScriptContextComponent* QuveloScriptContextComponent::Instance() { return instance->Get(); }

void QuveloScriptContextComponent::OnCreate() {
    *instance = this;
    environment_ = std::make_unique<engine::ScriptEnvironment>(limits);
    RegisterScriptClasses(*environment_);
    if (package) {
        for (const auto& script : package->scripts) {
            // The same form of name, id + ".js", that Begin hands to the runtime for its require.
            if (script) environment_->AddModule(script->Id() + ".js", script->source);
        }
    }
    // Comes after the classes and modules, and must come before any Begin, which calls what is
    // fetched here.
    const auto functions =
        environment_->Run(runtime, "runtime")->As<std::vector<engine::ScriptFunction>>();
    // Same order as the list that the runtime returns. A function added there needs its place
    // here; at() throws when the list is too short.
    engine::ScriptFunction* const places[] = {&begin_, &update_, &tell_, &awake_, &end_, &running_};
    for (size_t i = 0; i < std::size(places); i++) *places[i] = functions.at(i);
}

void QuveloScriptContextComponent::OnFrame() {
    // Tweens go first, so that update() sees the values of this frame.
    Quvelo::Utils::QuveloTweener::StepAll(engine::Time::Delta());
    Update();
    // The exchange is reached only once the environment has ended. It gives false the first time
    // and true from then on, so the warning and the event come once.
    if (!environment_->Ended() || std::exchange(isTold_, true)) return;
    engine::Log::Warning("the world's scripts have " + environment_->WhyEnded());
    ended.Raise();
}

void QuveloScriptContextComponent::OnDestroy() { environment_.reset(); }

void QuveloScriptContextComponent::Begin(QuveloScriptInstance& instance) {
    Begin(instance, engine::Time::Now());
}

// One try covers the constructor, the properties and start(). `asked` is the time of the first try
// and goes unchanged through each later one, so patience counts from there: asked at 5 s, a
// failure at 15 s or later is the last.
void QuveloScriptContextComponent::Begin(QuveloScriptInstance& instance, double asked) {
    if (environment_->Ended()) return;
    // Two lists of equal length: the runtime sets names[i] to values[i] before it calls start().
    ScriptValue::List names, values;
    for (const QuveloScriptProperty& property : instance.properties) {
        names.emplace_back(property.name);
        values.push_back(instance.Property(property.name));
    }
    std::erase_if(objects_, [](const auto& object) { return !object; });
    const size_t before = objects_.size();
    const auto result = environment_->Try(begin_, {instance.Id(), instance.script->Id() + ".js",
                                                   ToScript(&instance.Object()), names, values});
    // There is nothing to try again in an environment that has ended; OnFrame reports it.
    if (environment_->Ended()) return;
    // It may have been hidden while it failed.
    if (result) return instance.Active() ? void() : SetAwake(instance, false);
    // What it has made goes, too: it begins anew.
    for (size_t i = before; i < objects_.size(); i++) {
        if (objects_[i]) Destroy(*objects_[i]);
    }
    const engine::Error& error = result.Error();
    const bool isOver = engine::Time::Now() - asked >= patience;
    if (isOver || IsStuck(instance, error)) return SwitchOff(&instance, error.text);
    Warn("the script " + instance.Name() + " can't begin: " + error.text);
    // A script that fails at once is tried again about 1, 2, 3 seconds after `asked` and so on,
    // until the failure at about 10 switches it off.
    constexpr double pause = 1;
    engine::After(instance, pause, [this, &instance, asked] { Begin(instance, asked); });
}

/// Who fails leaves the others their turn.
void QuveloScriptContextComponent::Update() {
    // Who has failed in this frame, to end the loop below.
    std::set<const QuveloScriptInstance*> failed;
    for (bool isFirst = true;; isFirst = false) {
        // Only the first call starts a new round. An iterator of a Map isn't closed when the loop
        // over it throws, so the next call goes on behind the script that failed: with A, B and C
        // where B throws, the first call updates A and B, the second only C.
        const auto result = environment_->Call(update_, {engine::Time::Delta(), isFirst});
        if (result || environment_->Ended()) return;
        QuveloScriptInstance* running = Running();
        OnFailure(running, result.Error());
        // Those after one that takes too long have theirs in the next frame.
        const bool isStopped = result.Error().code == engine::ScriptEnvironment::tooLong;
        // Insert tells whether it is new. A script that fails a second time in this frame ends the
        // loop, for instance one that has hidden and shown itself and so stands at the end of the
        // round again.
        if (isStopped || !running || !failed.insert(running).second) return;
    }
}

// Counts failures that follow each other frame by frame. The first of such a run is logged, the
// later ones are silent, and after ten seconds without a frame free of failure the script is
// switched off.
void QuveloScriptContextComponent::OnFailure(QuveloScriptInstance* instance,
                                             const engine::Error& error) {
    if (!instance || IsStuck(*instance, error)) return SwitchOff(instance, error.text);
    const uint64_t frame = engine::Time::Frame();
    const double now = engine::Time::Now();
    const auto [known, isNew] = failures_.try_emplace(instance->Id());
    Failures& failures = known->second;
    // A gap of a frame starts a new run. After a failure in frame 7, one in frame 8 goes on with
    // the run, since 7 + 1 < 8 is false; the next in frame 10 begins anew, since 8 + 1 < 10.
    if (isNew || failures.frame + 1 < frame) {
        failures.since = now;
        Warn("the script " + instance->Name() + " has failed: " + error.text);
    }
    failures.frame = frame;
    if (now - failures.since < patience) return;
    // OnDisable takes a script out of the round of updates. If one that is disabled still seems to
    // fail, the id can't be believed, and null switches off all.
    SwitchOff(instance->Enabled() ? instance : nullptr, error.text);
}

/// Once may be the phone's fault, not the script's.
bool QuveloScriptContextComponent::IsStuck(const QuveloScriptInstance& instance,
                                           const engine::Error& error) {
    if (error.code != engine::ScriptEnvironment::tooLong) return false;
    const double now = engine::Time::Now();
    // Keeps the new time and gives the one before, none at first. Stopped at 3 s and 12 s is
    // stuck, as 9 < 10; at 3 s and 14 s it isn't, and 14 s is what the next is measured against.
    const auto former = std::exchange(failures_[instance.Id()].stopped, now);
    return former && now - *former < patience;
}

void QuveloScriptContextComponent::SwitchOff(QuveloScriptInstance* instance,
                                             const std::string& why) {
    if (instance) {
        engine::Log::Warning("the script " + instance->Name() + " is switched off: " + why);
        instance->SetEnabled(false);
    } else {
        // They have bent their own language so far that nobody can tell which one it was.
        engine::Log::Warning("the world's scripts are switched off: " + why);
        SetEnabled(false);
    }
    switchedOff.Raise();
}

// Scripts hide and end objects themselves: these calls wait until the script is through.

void QuveloScriptContextComponent::SetAwake(QuveloScriptInstance& instance, bool awake) {
    // The runtime wakes only ids it has in `all`, where a script comes after its start() is
    // through. For one that hasn't begun this changes nothing.
    awake_({instance.Id(), awake});
}
// The runtime takes it out of both maps before it calls the script's end(), so an end() that fails
// doesn't leave it behind.
void QuveloScriptContextComponent::End(QuveloScriptInstance& instance) { end_({instance.Id()}); }

void QuveloScriptContextComponent::Tell(QuveloScriptInstance& instance, const std::string& method,
                                        ScriptValue value) {
    if (!instance.Active() || environment_->Ended()) return;
    const auto result = environment_->Call(tell_, {instance.Id(), method, std::move(value)});
    if (result || environment_->Ended()) return;
    const engine::Error& error = result.Error();
    // Failures in events don't count towards the ten seconds of OnFailure; only taking too long
    // twice switches a script off here.
    if (IsStuck(instance, error)) return SwitchOff(&instance, error.text);
    Warn("the script " + instance.Name() + " has failed: " + error.text);
}

QuveloScriptInstance* QuveloScriptContextComponent::Running() {
    const auto running = environment_->Call(running_);
    // Numbers of scripts are doubles, which hold each 32-bit id exactly. Without a result, or with
    // something other than a number, no instance matches.
    const double* id = running ? std::get_if<double>(&running->Get()) : nullptr;
    for (auto* one : Object().GetAllBelow<QuveloScriptInstance>(true)) {
        if (id && one->Id() == *id) return one;
    }
    return nullptr;
}

engine::Asset* QuveloScriptContextComponent::Load(const std::string& path,
                                                  const std::type_info& type) {
    // Checks each part before the folder is put in front, so that a script can't name a place
    // outside it: "../a", ".hidden" and "c:x" throw, "sounds/step" passes.
    for (const std::string& part : engine::Text::Split(path, '/')) {
        if (part.empty() || part.starts_with('.') || part.find_first_of("\\:") != part.npos)
            throw std::invalid_argument("\"" + path + "\" is no path");
    }
    const std::string folder = package ? engine::Resources::PathOf(*package) : "";
    if (folder.empty()) return nullptr;
    const auto loaded = engine::Resources::Load(folder + "/" + path, type);
    // The list holds a share of each asset until this component goes. Loading the same one again
    // adds nothing.
    if (loaded && std::ranges::find(assets_, loaded) == assets_.end()) assets_.push_back(loaded);
    return loaded.Get();
}

void QuveloScriptContextComponent::Warn(std::string_view text) {
    constexpr int most = 100;
    constexpr size_t longest = 200;
    auto* world = instance->Get();
    // The count is compared before it grows, so 0 to 99 pass and the hundredth line is the last.
    // Without a world there is no count, and the line is logged.
    if (!world || world->warnings_++ < most)
        engine::Log::Warning(engine::Text::FirstUnits(text, longest));
}

void QuveloScriptContextComponent::Keep(const engine::Tracked* owner, const std::string& place,
                                        size_t bytes) {
    // A text without an owner belongs to the world itself. Without a world nothing is counted.
    if (auto* world = instance->Get()) world->Count({owner ? owner : world, place}, bytes);
}

// A text is known by its owner and place, so a new one in the same place replaces the old count.
// With 1000 bytes in all, a text that grows from 50 to 80 gives 1000 - 150 + 180 = 1030.
void QuveloScriptContextComponent::Count(const TextPlace& text, size_t bytes) {
    const auto known = texts_.find(text);
    const size_t former = known == texts_.end() ? 0 : known->second;
    bytes += costOfText;
    const auto isTooMuch = [&] { return textBytes_ - former + bytes > mostKeptText; };
    if (isTooMuch()) {
        // Looks for owners that are gone only when the limit is reached, and gives back what their
        // texts took.
        std::erase_if(texts_, [this](const auto& other) {
            if (other.first.first) return false;
            textBytes_ -= other.second;
            return true;
        });
    }
    // Thrown before the new size is written, so the books still show the former text.
    if (isTooMuch()) throw std::length_error("too much text is kept");
    textBytes_ = textBytes_ - former + bytes;
    texts_[text] = bytes;
}

engine::SceneObject& QuveloScriptContextComponent::Create(const engine::Template& original,
                                                          engine::SceneObject* parent) {
    // Comes before anything is made: a template that doesn't pass leaves no objects behind.
    if (const auto sound = CheckScene(original.Root(), 0); !sound)
        throw std::invalid_argument(sound.Error().text);
    size_t parts = 0;
    original.Root().Walk([&parts](engine::SceneObject&) { ++parts; });
    // A template of three objects needs three places: with 998 in the list, 1001 is too many. Only
    // then are references to gone objects dropped and the sum taken again.
    if (objects_.size() + parts > mostObjects) {
        std::erase_if(objects_, [](const auto& object) { return !object; });
        if (objects_.size() + parts > mostObjects)
            throw std::length_error("there are too many objects");
    }
    auto& made = engine::Instantiate(original, parent ? parent : &Object());
    // Each part is listed, not just the root, to match the count above. The references don't keep
    // the parts alive.
    made.Walk([this](engine::SceneObject& part) { objects_.emplace_back(part); });
    return made;
}

}  // namespace QUVELO::Script
