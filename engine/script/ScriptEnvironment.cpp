/*
 * Runs scripts in V8 under limits of time, memory and stack. Run, Call and Try all pass through
 * State::Enter, which starts the clock and lets Work run on a separate stack that can be abandoned
 * when V8 can't go on. ToScript and FromScript carry values across; functions of scripts are kept
 * by number until their last ScriptFunction goes. Calls of such functions while a script is
 * running wait in `waiting`, and Enter sees to them afterwards. An environment ends in order
 * through End, or is given up with its memory through Break.
 */
#include "engine/script/ScriptEnvironment.h"

#include <libplatform/libplatform.h>
#include <v8.h>

#include <map>
#include <set>

#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/script/ScriptMemory.h"
#include "engine/script/ScriptStack.h"
#include "engine/script/ScriptTime.h"

namespace engine {

namespace {

// What a script may hand over in one call; its own limits count before that only inside V8.
constexpr int longestText = 64 << 10;
// In bytes, for all arguments of a member's call together. Each value costs at least the size of a
// ScriptValue, so a long list of empty ones reaches the end too.
constexpr size_t mostHanded = 4 << 20;
// This also ends the reading of a list that contains itself.
constexpr int deepestList = 16;
/// Functions that we keep, and calls of them that wait.
constexpr size_t mostFunctions = 10'000;
// What OnFull adds to the heap limit the first time.
constexpr size_t spareMemory = 8 << 20;
/// When scripts have worked so long in a frame, each further call of that frame gets little.
constexpr double mostOfFrame = 1;
constexpr double little = 0.02;
/// Who is stopped so often, with less than ten seconds between, leaves no time for anything else.
constexpr int mostStops = 20;
// How far V8 may go below the frame of Work before it reports an overflow to the script. The stack
// that ScriptStack::Run provides must be larger than this.
constexpr size_t stackSize = 900 << 10;
constexpr const char* tooLarge = "ended: it took too much memory";
constexpr const char* endless = "ended: it couldn't be stopped";
/// Of objects of ours: what they are, twice, since other kinds of objects have one field too.
constexpr int ownFields = 2;

/// What is made of numbers passes by value. Its last one is this unless a script says otherwise.
struct NumbersKind {
    const char* name;
    std::string_view fields;
    float last = 0;
};
// The order is that of the kindOf values below and of State::numbers. Each letter of `fields` is
// one field, and its position is the index in the C++ type.
constexpr NumbersKind numbersKinds[] = {
    {"Vector2", "xy"}, {"Vector3", "xyz"}, {"Vector4", "xyzw"}, {"Quaternion", "xyzw", 1}};
template <typename T>
constexpr int kindOf = -1;
template <>
constexpr int kindOf<Vector2> = 0;
template <>
constexpr int kindOf<Vector3> = 1;
template <>
constexpr int kindOf<Vector4> = 2;
template <>
constexpr int kindOf<Quaternion> = 3;

/// Stays until the process ends: V8 can't begin twice.
v8::Platform& ThePlatform() {
    static v8::Platform* platform = [] {
        // Flags have to be set before V8::Initialize.
        v8::V8::SetFlagsFromString("--jitless --single-threaded --no-expose-wasm");
        v8::Platform* made = v8::platform::NewSingleThreadedDefaultPlatform().release();
        // V8 itself gets the counting wrapper. The caller gets the platform inside, because
        // NotifyIsolateShutdown expects one that libplatform has made.
        v8::V8::InitializePlatform(&ScriptMemory::Counted(*made, ScriptStack::Leave));
        v8::V8::Initialize();
        ScriptStack::SetLibrary(reinterpret_cast<const void*>(&v8::V8::GetVersion));
        return made;
    }();
    return *platform;
}

v8::Local<v8::String> Text(v8::Isolate* isolate, std::string_view text) {
    // What V8 refuses to take, such as a text beyond its greatest length, becomes an empty string.
    return v8::String::NewFromUtf8(isolate, text.data(), v8::NewStringType::kNormal,
                                   static_cast<int>(text.size()))
        .FromMaybe(v8::String::Empty(isolate));
}

/// Runs our code for a script: what it throws becomes the script's.
void Guarded(v8::Isolate* isolate, const auto& run) {
    std::string error;
    try {
        run();
        return;
    } catch (const std::exception& thrown) {
        error = thrown.what();
    }
    // While V8 is stopping the script, a new exception has no place: the stop must go on up to
    // Work.
    if (!isolate->IsExecutionTerminating())
        isolate->ThrowException(v8::Exception::Error(Text(isolate, error)));
}

}  // namespace

// Belongs to the ScriptEnvironment, and to Enter while a script runs, so it outlasts an
// environment that is destroyed by something its own script called. ScriptFunctions point to it
// weakly.
struct ScriptEnvironment::State : std::enable_shared_from_this<State> {
    using MemberPlace = std::pair<State*, const ScriptClass::Member*>;
    struct Type {
        State* state;
        const ScriptClass* type;
        v8::Global<v8::FunctionTemplate> form;
        // V8 holds the address of each MemberPlace, so they are allocated one by one and don't
        // move when the vector grows.
        std::vector<std::unique_ptr<MemberPlace>> members;
    };
    struct Module {
        std::string source;
        // Empty until the module is first required, and again after its code has failed.
        v8::Global<v8::Object> module;
    };
    /// An object of ours that a script holds.
    struct Held {
        State* state;
        ScriptObject object;
        v8::Global<v8::Object> seen;
    };

    explicit State(ScriptLimits limits);
    ~State() { End(); }
    void End();

    Result<ScriptValue> Enter(const std::function<v8::MaybeLocal<v8::Value>()>& run);
    Result<ScriptValue> Call(const ScriptFunction& function,
                             const std::vector<ScriptValue>& arguments);
    Result<ScriptValue> Try(const ScriptFunction& function,
                            const std::vector<ScriptValue>& arguments);
    v8::MaybeLocal<v8::Value> CallNow(const ScriptFunction& function,
                                      const std::vector<ScriptValue>& arguments);
    /// Whether it is of these scripts, and wasn't forgotten.
    bool IsKept(const ScriptFunction& function) const;
    Result<ScriptValue> Work(const std::function<v8::MaybeLocal<v8::Value>()>& run);
    void TakeTime(const ScriptTime::Work& work);
    Error Break(const char* why);
    std::string Describe(v8::TryCatch& caught);
    void CallWaiting();

    v8::MaybeLocal<v8::Value> Require(const std::string& name);
    v8::MaybeLocal<v8::Value> Engine();
    Type& TypeOf(const ScriptClass& type) {
        // Entries of a map keep their address, which is why Engine may give it to V8.
        return types.try_emplace(&type, this, &type).first->second;
    }
    v8::Local<v8::FunctionTemplate> FormOf(const ScriptClass& type);
    v8::Local<v8::FunctionTemplate> NumbersForm(const NumbersKind& kind);

    v8::Local<v8::Value> ToScript(const ScriptValue& value);
    v8::Local<v8::Value> ToScript(const ScriptObject& object);
    /// `left` counts the bytes that one call may hand over.
    ScriptValue FromScript(v8::Local<v8::Value> value, size_t& left, int depth = 0);
    ScriptValue FromScript(v8::Local<v8::Value> value) {
        size_t left = mostHanded;
        return FromScript(value, left);
    }
    template <typename T>
    bool ReadNumbers(v8::Local<v8::Object> object, ScriptValue& value);

    static void OnRequire(const v8::FunctionCallbackInfo<v8::Value>& info);
    static void OnMember(const v8::FunctionCallbackInfo<v8::Value>& info,
                         ScriptClass::Call ScriptClass::Member::* which);
    static size_t OnFull(void* state, size_t limit, size_t first);

    const ScriptLimits limits;
    v8::Isolate* isolate = nullptr;
    std::shared_ptr<v8::ArrayBuffer::Allocator> buffers;
    std::unique_ptr<ScriptTime> time;
    /// Of the machine, since it was made.
    size_t taken = 0;
    // True from the start of Enter until the script is back. Meanwhile a second Enter is refused,
    // ScriptFunctions wait and End is put off.
    bool running = false;
    // True while CallWaiting works through its list, since each of those calls reaches CallWaiting
    // again through Enter.
    bool calling = false;
    // Set by OnFull the first time that the heap reaches its limit, and never taken back.
    bool full = false;
    // End has to follow as soon as the running script is back.
    bool ending = false;
    // After this the isolate is gone or given up, so nothing may use it or any handle.
    bool ended = false;
    std::string whyEnded;
    uint64_t frame = 0;
    double workedInFrame = 0;
    int stops = 0;
    double lastStop = 0;
    /// Of functions that we called; the log takes only the first.
    int failures = 0;

    v8::Global<v8::Context> context;
    v8::Global<v8::FunctionTemplate> numbers[std::size(numbersKinds)];
    v8::Global<v8::Object> engine;
    std::vector<const ScriptClass*> registered;
    std::map<const ScriptClass*, Type> types;
    // The class is part of the key, so one object that is handed over as two classes is two
    // objects for scripts.
    std::map<std::pair<const ScriptClass*, uint32_t>, std::unique_ptr<Held>> objects;
    std::map<std::string, Module> modules;
    // Numbers only grow, and Try relies on this to find the functions that were added during a
    // call.
    std::map<uint32_t, v8::Global<v8::Function>> functions;
    uint32_t lastFunction = 0;
    std::vector<std::pair<ScriptFunction, std::vector<ScriptValue>>> waiting;
};

struct ScriptFunction::Place {
    std::weak_ptr<ScriptEnvironment::State> state;
    uint32_t id;

    Place(std::weak_ptr<ScriptEnvironment::State> state, uint32_t id)
        : state(std::move(state)), id(id) {}
    // Each Place takes its function away when it goes, so a copy would take it from the others.
    Place(const Place&) = delete;
    ~Place() {
        const auto living = state.lock();
        if (living && !living->ended) living->functions.erase(id);
    }
};

namespace {

/// Those that left the process where they stood, with all that they had.
std::vector<std::shared_ptr<ScriptEnvironment::State>>& Broken() {
    // Allocated and never deleted, so that the states in it aren't destroyed when the process ends
    // either.
    static auto* all = new std::vector<std::shared_ptr<ScriptEnvironment::State>>();
    return *all;
}

}  // namespace

ScriptEnvironment::State::State(ScriptLimits limits) : limits(limits) {
    // V8 has to be initialized before the first isolate is made.
    ThePlatform();
    buffers =
        std::static_pointer_cast<v8::ArrayBuffer::Allocator>(ScriptMemory::Buffers(limits.memory));
    v8::Isolate::CreateParams parameters;
    parameters.array_buffer_allocator_shared = buffers;
    parameters.allow_atomics_wait = false;
    parameters.constraints.set_max_old_generation_size_in_bytes(limits.memory);
    parameters.constraints.set_max_young_generation_size_in_bytes(3 << 20);
    isolate = v8::Isolate::New(parameters);
    isolate->AddNearHeapLimitCallback(OnFull, this);
    // These must not come back. V8 10 tells the first one a bool, V8 11 details.
    isolate->SetOOMErrorHandler([](const char*, auto) { ScriptStack::Leave(); });
    isolate->SetFatalErrorHandler([](const char*, const char*) { ScriptStack::Leave(); });
    // Promise jobs run only where PerformMicrotaskCheckpoint is called: at the end of Work, and in
    // the function that `require("settle")` gives.
    isolate->SetMicrotasksPolicy(v8::MicrotasksPolicy::kExplicit);
    // TerminateExecution is among the few calls that V8 allows from another thread; the script
    // stops at its next check.
    time = std::make_unique<ScriptTime>([this] { isolate->TerminateExecution(); });

    v8::Isolate::Scope inIsolate(isolate);
    v8::HandleScope handles(isolate);
    auto made = v8::Context::New(isolate);
    // `eval` and `new Function` throw in this context.
    made->AllowCodeGenerationFromStrings(false);
    context.Reset(isolate, made);
    v8::Context::Scope inContext(made);
    for (size_t i = 0; i < std::size(numbers); i++) {
        numbers[i].Reset(isolate, NumbersForm(numbersKinds[i]));
    }
    auto require =
        v8::Function::New(made, OnRequire, v8::External::New(isolate, this)).ToLocalChecked();
    made->Global()->Set(made, Text(isolate, "require"), require).Check();
    // The objects of the one are small to V8, and large for the machine. Those of the other are V8's for all
    // environments, behind a lock that nobody may leave with.
    for (const char* name : {"Intl", "SharedArrayBuffer"})
        made->Global()->Delete(made, Text(isolate, name)).Check();
}

// Can be called more than once. While a script runs it only notes the wish and stops the script;
// Enter then calls it again with `running` false.
void ScriptEnvironment::State::End() {
    if (ended) return;
    if (running) {
        // Somebody whom a script called ends it.
        ending = true;
        isolate->TerminateExecution();
        return;
    }
    // Comes first: the clearing below destroys ScriptFunctions, whose Places would otherwise erase
    // from `functions` in the middle of it.
    ended = true;
    time.reset();
    waiting.clear();
    functions.clear();
    objects.clear();
    types.clear();
    modules.clear();
    engine.Reset();
    for (auto& form : numbers) form.Reset();
    context.Reset();
    // Handles have to be released before this point, and the platform has to forget the isolate
    // before Dispose destroys it.
    v8::platform::NotifyIsolateShutdown(&ThePlatform(), isolate);
    isolate->Dispose();
    isolate = nullptr;
    buffers.reset();
}

/// Some more memory, once, is enough to stop in order.
size_t ScriptEnvironment::State::OnFull(void* state, size_t limit, size_t /*first*/) {
    auto& self = *static_cast<State*>(state);
    self.isolate->TerminateExecution();
    return std::exchange(self.full, true) ? limit : limit + spareMemory;
}

/// The one way into scripts: with limits, and with what is said of failures.
Result<ScriptValue> ScriptEnvironment::State::Enter(
    const std::function<v8::MaybeLocal<v8::Value>()>& run) {
    if (ended) return Error{"the scripts have ended"};
    if (running) return Error{"a script is running already"};
    // Something that the script calls may destroy the ScriptEnvironment; this keeps the state
    // until the end of this method.
    const auto living = shared_from_this();
    // The exchange returns the frame of the last entry. If that was another one, the time worked
    // starts again at 0.
    if (std::exchange(frame, Time::Frame()) != Time::Frame()) workedInFrame = 0;
    Result<ScriptValue> result = Error{"stopped"};
    bool isBack = false;
    running = true;
    // With a limit of 0.5 seconds, a call gets 0.5 as long as scripts have worked for less than 1
    // second in this frame, and 0.02 after that. A limit below 0.02 is kept.
    time->Begin(workedInFrame < mostOfFrame ? limits.seconds : std::min(little, limits.seconds));
    {
        // Here, not on the other stack: so it is left in any case.
        v8::Isolate::Scope inIsolate(isolate);
        // Wider than the heap limit, because V8 takes memory outside the script heap too: a limit
        // of 64 MiB allows 96 here.
        const ScriptMemory::Limit limit(taken, limits.memory + limits.memory / 2);
        isBack = ScriptStack::Run([&] { result = Work(run); }, time->IsEndless());
    }
    const ScriptTime::Work work = time->End();
    running = false;
    // Must come before anything else touches the isolate: the other stack was left in the middle
    // of V8's work, and its state is unknown.
    if (!isBack) return Break(time->IsEndless() ? endless : tooLarge);
    // The order of these two lines matters: a full heap stops the script as well, and then memory
    // is the reason to tell.
    if (work.stopped) result = Error{"stopped: it took too long", tooLong};
    if (full) result = Error{whyEnded = tooLarge};
    // The clock may have run out just as the script finished. Such a late stop would otherwise hit
    // the next entry.
    isolate->CancelTerminateExecution();
    TakeTime(work);
    if (full || ending) {
        // `running` is false by now, so this really ends it. A stop that TakeTime found to be one
        // too many also arrives here.
        End();
    } else {
        CallWaiting();
    }
    return result;
}

Result<ScriptValue> ScriptEnvironment::State::Work(
    const std::function<v8::MaybeLocal<v8::Value>()>& run) {
    v8::HandleScope handles(isolate);
    v8::Context::Scope inContext(context.Get(isolate));
    // The stack is another one than the thread's own, so V8 must be told its bounds from the
    // present frame at each entry.
    isolate->SetStackLimit(reinterpret_cast<uintptr_t>(__builtin_frame_address(0)) - stackSize);
    v8::TryCatch caught(isolate);
    Result<ScriptValue> result = Error{"stopped"};
    try {
        v8::Local<v8::Value> value;
        // False when the script threw or was stopped. A thrown value then waits in `caught`.
        const bool isThrough = run().ToLocal(&value);
        // What was stopped doesn't go on with its promises: asked once more, V8 drops them.
        if (caught.HasTerminated()) isolate->TerminateExecution();
        isolate->PerformMicrotaskCheckpoint();
        // Read after the promise jobs, so a list or a vector is taken over with what those have
        // changed in it. Reading may throw, for instance when it is too much for one call.
        if (isThrough) result = FromScript(value);
    } catch (const std::exception& error) {
        result = Error{error.what()};
    }
    // A thrown value replaces the result, even if it came from the reading above. After a stop the
    // result stays "stopped", and Enter puts the reason in its place.
    if (caught.HasCaught() && !caught.HasTerminated()) result = Error{Describe(caught)};
    return result;
}

void ScriptEnvironment::State::TakeTime(const ScriptTime::Work& work) {
    workedInFrame += work.seconds;
    if (!work.stopped) return;
    constexpr double soon = 10;
    // Stops at 100 and 108 seconds count together; one at 119 comes more than ten seconds after
    // the last, so counting starts again with it. The twentieth in such a row ends the
    // environment.
    if (std::exchange(lastStop, Time::Real()) < Time::Real() - soon) stops = 0;
    if (++stops < mostStops) return;
    ending = true;
    if (!full) whyEnded = "ended: it was stopped again and again";
}

/// V8 has failed where it can't go on, or never stops. Whatever it held stays, and nobody touches it again.
Error ScriptEnvironment::State::Break(const char* why) {
    ended = true;
    whyEnded = why;
    time.reset();
    waiting.clear();
    // The reference kept here prevents the destruction of the handles, which would reach into the
    // broken isolate.
    Broken().push_back(shared_from_this());
    return {why};
}

/// What these calls ask for in their turn waits for the next frame: so it always comes to an end.
void ScriptEnvironment::State::CallWaiting() {
    // Without `calling`, each call in the loop below would start a loop of its own from within
    // Enter.
    if (calling || waiting.empty()) return;
    calling = true;
    // The list is taken out first: what the calls add goes into a new one and isn't reached by
    // this loop.
    for (const auto& [function, arguments] : std::exchange(waiting, {})) function(arguments);
    calling = false;
    if (waiting.empty()) return;
    // Held weakly, since the environment may be gone by then.
    Post([state = weak_from_this()] {
        if (const auto living = state.lock()) living->CallWaiting();
    });
}

std::string ScriptEnvironment::State::Describe(v8::TryCatch& caught) {
    const auto message = caught.Message();
    // ToString can run the script's own `toString`, which may throw in turn. That lands here and
    // leaves "an error" as the text.
    v8::TryCatch again(isolate);
    std::string said = "an error";
    v8::Local<v8::String> text;
    if (caught.Exception()->ToString(context.Get(isolate)).ToLocal(&text)) {
        constexpr int longest = 1000;
        said.resize(longest);
        // Makes room for 1000 bytes, then cuts the text to what V8 has written. A longer message
        // is cut off, without half a character at its end.
        said.resize(static_cast<size_t>(
            text->WriteUtf8(isolate, said.data(), longest, nullptr,
                            v8::String::NO_NULL_TERMINATION | v8::String::REPLACE_INVALID_UTF8)));
    }
    if (message.IsEmpty()) return said;
    // The name is null where it can't be converted, hence the test below. A full message looks
    // like "Error: no (menu:12)".
    const v8::String::Utf8Value file(isolate, message->GetScriptResourceName());
    const int line = message->GetLineNumber(context.Get(isolate)).FromMaybe(0);
    return said + " (" + (*file ? *file : "") + ":" + std::to_string(line) + ")";
}

namespace {

v8::ScriptCompiler::Source SourceOf(v8::Isolate* isolate, std::string_view source,
                                    std::string_view name) {
    return {Text(isolate, source), v8::ScriptOrigin(isolate, Text(isolate, name))};
}

}  // namespace

void ScriptEnvironment::State::OnRequire(const v8::FunctionCallbackInfo<v8::Value>& info) {
    auto& self = *static_cast<State*>(info.Data().As<v8::External>()->Value());
    Guarded(self.isolate, [&] {
        v8::Local<v8::Value> found;
        // An empty answer means that V8 already holds an exception, which goes on to the script
        // that called `require`.
        if (self.Require(self.FromScript(info[0]).As<std::string>()).ToLocal(&found))
            info.GetReturnValue().Set(found);
    });
}

v8::MaybeLocal<v8::Value> ScriptEnvironment::State::Require(const std::string& name) {
    // These two names are looked at before the modules, so an added module of the same name is out
    // of reach.
    if (name == "engine") return Engine();
    if (name == "settle") {
        // Gives scripts a function that runs the waiting promise jobs at once and not only at the
        // end of Work.
        const auto settle = [](const v8::FunctionCallbackInfo<v8::Value>& info) {
            info.GetIsolate()->PerformMicrotaskCheckpoint();
        };
        return v8::FunctionTemplate::New(isolate, settle)
            ->GetFunction(context.Get(isolate))
            .FromMaybe(v8::Local<v8::Function>());
    }
    const auto found = modules.find(name);
    if (found == modules.end()) throw std::invalid_argument("there is no module \"" + name + "\"");
    const auto here = context.Get(isolate);
    const auto exports = Text(isolate, "exports");
    // Modules that need each other see what the other has exported so far.
    if (!found->second.module.IsEmpty())
        return found->second.module.Get(isolate)->Get(here, exports);

    auto source = SourceOf(isolate, found->second.source, name);
    v8::Local<v8::String> names[] = {Text(isolate, "module"), exports};
    v8::Local<v8::Function> body;
    // The source becomes the body of a function with the parameters `module` and `exports`, so its
    // variables stay its own.
    if (!v8::ScriptCompiler::CompileFunction(here, &source, 2, names).ToLocal(&body)) return {};
    const auto module = v8::Object::New(isolate);
    v8::Local<v8::Value> given[] = {module, v8::Object::New(isolate)};
    if (module->Set(here, exports, given[1]).IsNothing()) return {};
    // Kept before the body runs: when a needs b and b needs a, b finds this object and gets what a
    // has exported up to there, instead of starting a again without end.
    found->second.module.Reset(isolate, module);
    if (body->Call(here, here->Global(), 2, given).IsEmpty()) {
        // Forgotten after a failure, so the next `require` runs the module anew and doesn't get
        // half of it.
        found->second.module.Reset();
        return {};
    }
    // Read back from `module`, because the body may have put another value there in place of the
    // first object.
    return module->Get(here, exports);
}

v8::MaybeLocal<v8::Value> ScriptEnvironment::State::Engine() {
    const auto here = context.Get(isolate);
    // The same object is given at each `require("engine")`.
    if (engine.IsEmpty()) engine.Reset(isolate, v8::Object::New(isolate));
    const auto all = engine.Get(isolate);
    const auto add = [&](std::string_view name, v8::Local<v8::FunctionTemplate> form) {
        v8::Local<v8::Function> made;
        return form->GetFunction(here).ToLocal(&made) &&
               all->Set(here, Text(isolate, name), made).IsJust();
    };
    for (size_t i = 0; i < std::size(numbers); i++) {
        if (!add(numbersKinds[i].name, numbers[i].Get(isolate))) return {};
    }
    // The list is emptied, so each class is added once; one that is registered later is added at
    // the next `require("engine")`.
    for (const ScriptClass* type : std::exchange(registered, {})) {
        // Its members are listed when a script first asks for it.
        const auto asked = [](v8::Local<v8::Name>,
                              const v8::PropertyCallbackInfo<v8::Value>& info) {
            const auto& asked = *static_cast<Type*>(info.Data().As<v8::External>()->Value());
            State& self = *asked.state;
            v8::Local<v8::Function> made;
            // Listing the members runs the `fill` function of the class, and what that throws
            // becomes an error of the script.
            Guarded(self.isolate, [&] {
                if (!self.FormOf(*asked.type)
                         ->GetFunction(self.context.Get(self.isolate))
                         .ToLocal(&made))
                    return;
                info.GetReturnValue().Set(made);
            });
        };
        const auto data = v8::External::New(isolate, &TypeOf(*type));
        // V8 calls `asked` at the first reading of the property and keeps the answer as its value.
        if (all->SetLazyDataProperty(here, Text(isolate, type->Name()), asked, data).IsNothing())
            return {};
    }
    return all;
}

/// A class of plain numbers: `new Vector3(1, 2, 3)`.
v8::Local<v8::FunctionTemplate> ScriptEnvironment::State::NumbersForm(const NumbersKind& kind) {
    const auto make = [](const v8::FunctionCallbackInfo<v8::Value>& info) {
        v8::Isolate* isolate = info.GetIsolate();
        if (!info.IsConstructCall()) {
            isolate->ThrowException(v8::Exception::TypeError(Text(isolate, "make it with new")));
            return;
        }
        const auto here = isolate->GetCurrentContext();
        // V8 takes a callback without captures, so the kind comes as an index in the function's
        // data.
        const auto& kind = numbersKinds[info.Data().As<v8::Integer>()->Value()];
        const int last = static_cast<int>(kind.fields.size()) - 1;
        for (int i = 0; i <= last; i++) {
            v8::Local<v8::Value> value = info[i];
            // `new Vector3(1)` gives 1, 0, 0 and `new Quaternion()` gives 0, 0, 0, 1. What is
            // given isn't checked here; ReadNumbers refuses other things than numbers when the
            // value is handed over.
            if (value->IsUndefined()) value = v8::Number::New(isolate, i == last ? kind.last : 0);
            const auto name = Text(isolate, kind.fields.substr(static_cast<size_t>(i), 1));
            if (info.This()->Set(here, name, value).IsNothing()) return;
        }
    };
    // Works only for an element of numbersKinds itself, not for a copy.
    const auto index = static_cast<int>(&kind - numbersKinds);
    auto form = v8::FunctionTemplate::New(isolate, make, v8::Integer::New(isolate, index));
    form->SetClassName(Text(isolate, kind.name));
    return form;
}

v8::Local<v8::FunctionTemplate> ScriptEnvironment::State::FormOf(const ScriptClass& type) {
    Type& made = TypeOf(type);
    // One form per class for the life of the environment, so all its objects share a prototype.
    if (!made.form.IsEmpty()) return made.form.Get(isolate);

    const auto refuse = [](const v8::FunctionCallbackInfo<v8::Value>& info) {
        v8::Isolate* isolate = info.GetIsolate();
        isolate->ThrowException(v8::Exception::TypeError(Text(isolate, "scripts can't make this")));
    };
    // This answers `new` in a script. ToScript makes objects from the instance template, which
    // doesn't call it.
    auto form = v8::FunctionTemplate::New(isolate, refuse);
    form->SetClassName(Text(isolate, type.Name()));
    form->InstanceTemplate()->SetInternalFieldCount(ownFields);
    const auto callback = [&](const ScriptClass::Member& member, auto run) {
        made.members.push_back(std::make_unique<MemberPlace>(this, &member));
        return v8::FunctionTemplate::New(isolate, run,
                                         v8::External::New(isolate, made.members.back().get()));
    };
    for (const auto& member : type.Members()) {
        const auto name = Text(isolate, member.name);
        v8::Local<v8::Template> place = form;
        // Members of the type are put on the constructor, as in `Type.name`; the others go on the
        // prototype, where each object finds them.
        if (!member.ofType) place = form->PrototypeTemplate();
        if (member.call) {
            place->Set(name, callback(member, [](const v8::FunctionCallbackInfo<v8::Value>& info) {
                           OnMember(info, &ScriptClass::Member::call);
                       }));
            continue;
        }
        const auto get = callback(member, [](const v8::FunctionCallbackInfo<v8::Value>& info) {
            OnMember(info, &ScriptClass::Member::get);
        });
        // Stays empty for a member without a setter: scripts can read it, and an assignment has no
        // effect or throws in strict code.
        v8::Local<v8::FunctionTemplate> set;
        if (member.set) {
            set = callback(member, [](const v8::FunctionCallbackInfo<v8::Value>& info) {
                OnMember(info, &ScriptClass::Member::set);
            });
        }
        place->SetAccessorProperty(name, get, set);
    }
    made.form.Reset(isolate, form);
    return form;
}

// One path for calls, getters and setters; `which` selects the one to run. The object, if the
// member needs one, comes from `this`, and a new value arrives at the setter as its only argument.
void ScriptEnvironment::State::OnMember(const v8::FunctionCallbackInfo<v8::Value>& info,
                                        ScriptClass::Call ScriptClass::Member::* which) {
    const auto& place = *static_cast<MemberPlace*>(info.Data().As<v8::External>()->Value());
    State& self = *place.first;
    const ScriptClass::Member& member = *place.second;
    Guarded(self.isolate, [&] {
        const ScriptValue object = member.ofType ? ScriptValue() : self.FromScript(info.This());
        std::vector<ScriptValue> arguments;
        // Shared by all arguments, so many large ones together reach the limit as one would.
        size_t left = mostHanded;
        for (int i = 0; i < info.Length(); i++) arguments.push_back(self.FromScript(info[i], left));
        const auto on = member.ofType ? Ref<Tracked>() : object.As<ScriptObject>().object;
        // `ours` covers just the member's own code and is gone before ToScript works in V8 again.
        const auto call = [&] {
            const ScriptStack::Stay ours;
            return (member.*which)(on, arguments);
        };
        info.GetReturnValue().Set(self.ToScript(call()));
    });
}

v8::Local<v8::Value> ScriptEnvironment::State::ToScript(const ScriptObject& object) {
    // What a script holds stays the same object for it, also once it has ended.
    const std::pair key{object.type, object.object.Id()};
    const auto known = objects.find(key);
    if (known != objects.end()) return known->second->seen.Get(isolate);
    // An object that no script holds and that has ended becomes null.
    if (!object.type || !object.object) return v8::Null(isolate);

    v8::Local<v8::Object> made;
    if (!FormOf(*object.type)
             ->InstanceTemplate()
             ->NewInstance(context.Get(isolate))
             .ToLocal(&made)) {
        return v8::Undefined(isolate);
    }
    // The same object stays the same for scripts, as long as one holds it.
    auto& held = objects[key];
    held = std::make_unique<Held>(this, object, v8::Global<v8::Object>(isolate, made));
    // FromScript knows our objects by their two fields and reads the first.
    for (int i = 0; i < ownFields; i++) made->SetAlignedPointerInInternalField(i, held.get());
    // The handle doesn't keep the object from being collected. When V8 collects it, the entry
    // goes, and the next ToScript makes a new one.
    held->seen.SetWeak(
        held.get(),
        [](const v8::WeakCallbackInfo<Held>& info) {
            Held& held = *info.GetParameter();
            held.seen.Reset();
            // The key is copied before the erase, which destroys this Held; nothing may use `held`
            // after it.
            held.state->objects.erase(std::pair(held.object.type, held.object.object.Id()));
        },
        v8::WeakCallbackType::kParameter);
    return made;
}

v8::Local<v8::Value> ScriptEnvironment::State::ToScript(const ScriptValue& value) {
    const auto here = context.Get(isolate);
    return std::visit(
        [&]<typename T>(const T& content) -> v8::Local<v8::Value> {
            if constexpr (std::same_as<T, bool>) {
                return v8::Boolean::New(isolate, content);
            } else if constexpr (std::same_as<T, double>) {
                return v8::Number::New(isolate, content);
            } else if constexpr (std::same_as<T, std::string>) {
                return Text(isolate, content);
            } else if constexpr (kindOf<T> >= 0) {
                v8::Local<v8::Value> given[4];
                for (int i = 0; i < T::length(); i++)
                    given[i] = v8::Number::New(isolate, content[i]);
                v8::Local<v8::Function> type;
                v8::Local<v8::Object> made;
                // Made by the same constructor that scripts use, so ReadNumbers recognizes it when
                // it comes back.
                if (!numbers[kindOf<T>].Get(isolate)->GetFunction(here).ToLocal(&type) ||
                    !type->NewInstance(here, T::length(), given).ToLocal(&made))
                    return v8::Undefined(isolate);
                return made;
            } else if constexpr (std::same_as<T, ScriptObject>) {
                return ToScript(content);
            } else if constexpr (std::same_as<T, ScriptFunction>) {
                // A function of another environment, or one that has been forgotten since, arrives
                // as undefined.
                if (!IsKept(content)) return v8::Undefined(isolate);
                return functions.at(content.place_->id).Get(isolate);
            } else if constexpr (std::same_as<T, ScriptValue::List>) {
                std::vector<v8::Local<v8::Value>> values;
                for (const ScriptValue& one : content) values.push_back(ToScript(one));
                return v8::Array::New(isolate, values.data(), values.size());
            } else {
                return v8::Undefined(isolate);
            }
        },
        value.Get());
}

template <typename T>
bool ScriptEnvironment::State::ReadNumbers(v8::Local<v8::Object> object, ScriptValue& value) {
    // Asks for objects from our own constructors. A plain `{x: 1, y: 2}` isn't one, and FromScript
    // makes an empty value of it.
    if (!numbers[kindOf<T>].Get(isolate)->HasInstance(object)) return false;
    T read{};
    for (int i = 0; i < T::length(); i++) {
        const auto field = numbersKinds[kindOf<T>].fields.substr(static_cast<size_t>(i), 1);
        v8::Local<v8::Value> number;
        if (!object->Get(context.Get(isolate), Text(isolate, field)).ToLocal(&number) ||
            !number->IsNumber())
            throw std::invalid_argument(std::string(field) + " must be a number");
        // Scripts calculate in doubles and our types hold floats, so 0.1 comes back to the script
        // as a slightly different number.
        read[i] = static_cast<float>(number.As<v8::Number>()->Value());
    }
    value = read;
    return true;
}

// Copies plain values, texts and lists, keeps functions by number, and reads our own objects back
// from their Held. It throws where a limit is passed; the callers, Guarded or Work, make an error
// of that.
ScriptValue ScriptEnvironment::State::FromScript(v8::Local<v8::Value> value, size_t& left,
                                                 int depth) {
    const auto take = [&left](size_t bytes) {
        if (bytes > left) throw std::invalid_argument("it is too much for one call");
        left -= bytes;
    };
    take(sizeof(ScriptValue));
    if (depth > deepestList) throw std::invalid_argument("a list is too deep");
    const auto here = context.Get(isolate);
    if (value->IsNullOrUndefined()) return {};
    if (value->IsBoolean()) return value.As<v8::Boolean>()->Value();
    if (value->IsNumber()) return value.As<v8::Number>()->Value();
    if (value->IsString()) {
        // V8 counts UTF-16 units here, before anything is copied. 65,536 of them can become up to
        // 196,608 bytes of UTF-8, which are counted after the conversion.
        if (value.As<v8::String>()->Length() > longestText)
            throw std::invalid_argument("a text is too long");
        const v8::String::Utf8Value text(isolate, value);
        take(static_cast<size_t>(text.length()));
        return std::string(*text, static_cast<size_t>(text.length()));
    }
    if (value->IsFunction()) {
        if (functions.size() >= mostFunctions)
            throw std::length_error("too many functions are kept");
        // Handing over the same function twice gives two numbers, each with its own Place.
        functions[++lastFunction].Reset(isolate, value.As<v8::Function>());
        return ScriptFunction(
            std::make_shared<const ScriptFunction::Place>(weak_from_this(), lastFunction));
    }
    if (value->IsArray()) {
        const auto array = value.As<v8::Array>();
        ScriptValue::List list;
        // The length is asked in each round, because reading an element can run a getter that
        // changes the array.
        for (uint32_t i = 0; i < array->Length(); i++) {
            v8::Local<v8::Value> one;
            if (!array->Get(here, i).ToLocal(&one))
                throw std::invalid_argument("a list can't be read");
            list.push_back(FromScript(one, left, depth + 1));
        }
        return list;
    }
    // Symbols and big integers, for example, are handed over as empty values.
    if (!value->IsObject()) return {};
    const auto object = value.As<v8::Object>();
    ScriptValue read;
    if (ReadNumbers<Vector2>(object, read) || ReadNumbers<Vector3>(object, read) ||
        ReadNumbers<Vector4>(object, read) || ReadNumbers<Quaternion>(object, read))
        return read;
    if (object->InternalFieldCount() == ownFields) {
        const auto* held = static_cast<Held*>(object->GetAlignedPointerFromInternalField(0));
        // Null for an object with two fields that nobody has filled; it counts as empty.
        return held ? ScriptValue(held->object) : ScriptValue();
    }
    return {};
}

ScriptEnvironment::ScriptEnvironment(ScriptLimits limits)
    : state_(std::make_shared<State>(limits)) {}

// When a script of this environment is the one that causes this, End waits for it: Enter holds the
// state and finishes the work.
ScriptEnvironment::~ScriptEnvironment() { state_->End(); }

// Keeps the address only, so the class must outlive the environment.
void ScriptEnvironment::Register(const ScriptClass& type) { state_->registered.push_back(&type); }

void ScriptEnvironment::AddModule(std::string name, std::string source) {
    // A name that is there already keeps its first source; the second one is dropped.
    state_->modules.try_emplace(std::move(name), std::move(source));
}

Result<ScriptValue> ScriptEnvironment::Run(std::string_view source, std::string_view name) {
    State& state = *state_;
    return state.Enter([&]() -> v8::MaybeLocal<v8::Value> {
        const auto here = state.context.Get(state.isolate);
        auto all = SourceOf(state.isolate, source, name);
        v8::Local<v8::Script> script;
        // Empty when the source doesn't compile. The error waits in V8, and Work describes it.
        if (!v8::ScriptCompiler::Compile(here, &all).ToLocal(&script)) return {};
        return script->Run(here);
    });
}

Result<ScriptValue> ScriptEnvironment::Call(const ScriptFunction& function,
                                            const std::vector<ScriptValue>& arguments) {
    return state_->Call(function, arguments);
}
Result<ScriptValue> ScriptEnvironment::Try(const ScriptFunction& function,
                                           const std::vector<ScriptValue>& arguments) {
    return state_->Try(function, arguments);
}

Result<ScriptValue> ScriptEnvironment::State::Call(const ScriptFunction& function,
                                                   const std::vector<ScriptValue>& arguments) {
    if (!IsKept(function)) return Error{"the function isn't of these scripts"};
    return Enter([&] { return CallNow(function, arguments); });
}

// Like Call, but after a failure it also forgets the functions that were kept and the modules that
// were started during the call, so that a second attempt begins as the first did. Other changes
// that the script has made remain.
Result<ScriptValue> ScriptEnvironment::State::Try(const ScriptFunction& function,
                                                  const std::vector<ScriptValue>& arguments) {
    if (!IsKept(function)) return Error{"the function isn't of these scripts"};
    return Enter([&] {
        const uint32_t before = lastFunction;
        std::set<const Module*> known;
        for (const auto& [name, module] : modules) {
            if (!module.module.IsEmpty()) known.insert(&module);
        }
        const auto result = CallNow(function, arguments);
        if (!result.IsEmpty()) return result;
        // If 7 was the last number before and the call kept 8 and 9, those two go. lastFunction
        // stays at 9, so an old ScriptFunction with number 8 can't meet a new function.
        functions.erase(functions.upper_bound(before), functions.end());
        for (auto& [name, module] : modules) {
            // Modules that were loaded before the call keep their state; the others run again when
            // next required.
            if (!known.contains(&module)) module.module.Reset();
        }
        return result;
    });
}

v8::MaybeLocal<v8::Value> ScriptEnvironment::State::CallNow(
    const ScriptFunction& function, const std::vector<ScriptValue>& arguments) {
    std::vector<v8::Local<v8::Value>> given;
    for (const ScriptValue& one : arguments) given.push_back(ToScript(one));
    // The callers have asked IsKept, so the number is there. `this` is undefined for the called
    // function.
    return functions.at(function.place_->id)
        .Get(isolate)
        ->Call(context.Get(isolate), v8::Undefined(isolate), static_cast<int>(given.size()),
               given.data());
}

// The number alone isn't enough, since every environment counts from 1: the state must be this one
// too. It is also false for an empty ScriptFunction, and for those that Try has dropped.
bool ScriptEnvironment::State::IsKept(const ScriptFunction& function) const {
    return function.place_ && function.place_->state.lock().get() == this &&
           functions.contains(function.place_->id);
}

bool ScriptEnvironment::Ended() const { return state_->ended; }
const std::string& ScriptEnvironment::WhyEnded() const { return state_->whyEnded; }

bool ScriptEnvironment::MayBegin() {
    constexpr size_t mostBroken = 3;
    // A broken environment holds its memory until the process ends, so after the third this stays
    // false.
    return Broken().size() < mostBroken;
}

void ScriptFunction::operator()() const { (*this)({}); }

// For callers who don't need the answer: failures go to the log. A function whose environment has
// ended does nothing.
void ScriptFunction::operator()(const std::vector<ScriptValue>& arguments) const {
    const auto state = place_ ? place_->state.lock() : nullptr;
    if (!state || state->ended || !state->IsKept(*this)) return;
    if (state->running) {
        // Called from within a running script, so it is put off until Enter is through. Beyond
        // 10,000 waiting calls, further ones are dropped.
        if (state->waiting.size() < mostFunctions) state->waiting.emplace_back(*this, arguments);
        return;
    }
    const auto result = state->Call(*this, arguments);
    constexpr int mostFailures = 100;
    // Only failures are counted, and the first 100 of an environment are logged.
    if (!result && state->failures++ < mostFailures)
        Log::Warning("a script's function failed: " + result.Error().text);
}

}  // namespace engine
