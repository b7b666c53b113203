/*
 * Runs short scripts in a `ScriptEnvironment` and compares their value, or the text of their
 * error, with what is expected. Scripts reach C++ through the two classes below, and what they do
 * there is seen in the globals `told` and `kept`. The fixture's own environment lives through a
 * whole test. Scripts that may end an environment get another one, and afterwards the fixture's is
 * asked for `1 + 1` to show that it still works.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include <ctime>
#include <fstream>
#include <sstream>

#include "engine/scene/SceneObject.h"
#include "engine/script/ScriptEnvironment.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

// What `Test.Tell` was given, in order. It outlives each test, so the fixture empties it first.
std::vector<std::string> told;
// The last function that `Test.Keep` was given, from whichever environment: a later `Keep` in
// another one replaces it.
ScriptFunction kept;

// `ScriptClass::Members` runs this lambda when the list is first needed. `Fail` shows how a C++
// exception arrives in a script.
const ScriptClass thing("Thing", [](ScriptClass& type) {
    type.Value(
            "position", [](SceneObject& self) { return self.Position(); },
            [](SceneObject& self, Vector3 to) { self.SetPosition(to); })
        .Value("name", [](SceneObject& self) { return self.name; })
        .Function("Fail", [](SceneObject&) { throw std::runtime_error("no way"); });
});
// `Turn` reverses the four parts, so a part that is lost or swapped on the way in or out shows up
// in the result.
const ScriptClass test("Test", [](ScriptClass& type) {
    type.Function("Tell", [](std::string what) { told.push_back(what); })
        .Function("Keep", [](ScriptFunction function) { kept = function; })
        .Function("Call", [] { kept(); })
        .Function("Turn", [](Vector4 v) { return Vector4(v.w, v.z, v.y, v.x); })
        .Function("Sum", [](std::vector<double> numbers) {
            double sum = 0;
            for (const double number : numbers) sum += number;
            return sum;
        });
});

class ScriptTest : public testing::Test {
protected:
    ScriptTest() {
        told.clear();
        scripts.Register(thing);
        scripts.Register(test);
        // Names declared at the top of one script stay visible to the later ones of the same
        // environment, so tests use `Test` or `Vector3` without asking for them again. The last
        // `1` is the script's value.
        EXPECT_EQ(Run("const { Vector3, Vector4, Quaternion, Thing, Test } = require('engine'); 1"),
                  "1");
    }
    // This body runs before the members are destroyed, so `kept` lets go of its function while
    // `scripts` still exists.
    ~ScriptTest() override { kept = {}; }

    /// Its value as text, or why there is none.
    std::string Run(std::string_view source) {
        // This file name comes back in the expected errors, as in `(test.js:2)`.
        const auto result = scripts.Run(source, "test.js");
        if (!result) return result.Error().text;
        if (const auto* number = std::get_if<double>(&result->Get())) return ToText(*number);
        if (const auto* text = std::get_if<std::string>(&result->Get())) return *text;
        if (const auto* flag = std::get_if<bool>(&result->Get())) return *flag ? "true" : "false";
        // Vectors, objects, functions and lists all read "something"; undefined and null read as
        // an empty text.
        return result->Empty() ? "" : "something";
    }
    // A stream writes six significant digits and no trailing zeros: 3.0 becomes "3" and 6.5 stays
    // "6.5".
    static std::string ToText(double number) {
        std::ostringstream text;
        text << number;
        return text.str();
    }

    TestWorld world;
    // Declared after `world`, so it is destroyed before it.
    ScriptEnvironment scripts;
};

TEST_F(ScriptTest, GivesTheLastValueOrWhyThereIsNone) {
    // All run in one environment, so their order counts: `x` must be unknown in the fourth case,
    // and the one with the Quaternion declares it later. In the case with `Turn`, the first `w` is
    // the old `x`, 1, and the second `x` is the old `w`, 5, which makes 6. The list `round` holds
    // itself, so reading it has to end at some depth.
    const std::pair<const char*, const char*> cases[] = {
        {"1 + 2", "3"},
        {"'a' + 'b'", "ab"},
        {"undefined", ""},
        {"let a = 1;\nx", "ReferenceError: x is not defined (test.js:2)"},
        {"throw new Error('why')", "Error: why (test.js:1)"},
        {"throw { toString() { throw 1; } }", "an error (test.js:1)"},
        {"}", "SyntaxError: Unexpected token '}' (test.js:1)"},
        {"Test.Sum([1, 2, 3.5])", "6.5"},
        {"Test.Turn(new Vector4(1, 2, 3)).w + Test.Turn(new Vector4(0, 0, 0, 5)).x", "6"},
        {"const { x, y, z, w } = new Quaternion(); [x, y, z, w].join()", "0,0,0,1"},
        {"Test.Sum('x')", "Error: a list is expected, not a text (test.js:1)"},
        {"new Thing()", "TypeError: scripts can't make this (test.js:1)"},
        {"const round = []; round.push(round); Test.Sum(round)",
         "Error: a list is too deep (test.js:1)"},
    };
    for (const auto& [source, expected] : cases) EXPECT_EQ(Run(source), expected) << source;
}

TEST_F(ScriptTest, SeesNothingBesidesTheLanguageAndWhatIsRegistered) {
    // `typeof` gives "undefined" for an unknown name where any other use would throw.
    EXPECT_EQ(Run("[typeof process, typeof WebAssembly, typeof fetch, typeof setTimeout].join()"),
              "undefined,undefined,undefined,undefined");
    // Three ways to make code from text; the last reaches the constructor of async functions,
    // which has no global name.
    for (const char* source :
         {"eval('1')", "new Function('return 1')()", "(async () => {}).constructor('return 1')"}) {
        EXPECT_TRUE(Run(source).starts_with("EvalError")) << source;
    }
    EXPECT_EQ(Run("require('fs')"), "Error: there is no module \"fs\" (test.js:1)");
}

TEST_F(ScriptTest, MovesAnObjectUntilThatEnds) {
    auto& box = world.Create("Box");
    // The `var` gives no value, so the script's value is the arrow function after it. `last`
    // becomes global and is used by the scripts below.
    const auto function =
        scripts
            .Run("var last; (box) => { const same = box === last; last = box; return same; }", "")
            ->As<ScriptFunction>();
    // `last` is still undefined at the first call, so the comparison is false. The second finds
    // the object that the first has stored.
    EXPECT_FALSE(scripts.Call(function, {ScriptObject{&thing, box}})->As<bool>());
    EXPECT_TRUE(scripts.Call(function, {ScriptObject{&thing, box}})->As<bool>())
        << "the same object is the same";
    EXPECT_EQ(
        Run("last.position = new Vector3(1, 2, last.position.z + 3); last.name + last.position.z"),
        "Box3");
    EXPECT_EQ(box.Position(), Vector3(1, 2, 3));
    EXPECT_EQ(Run("last.Fail()"), "Error: no way (test.js:1)");
    // A plain object arrives as an empty `ScriptValue`, which `ThrowKind` calls "nothing".
    EXPECT_EQ(Run("last.position = { x: 1 }"),
              "Error: a vector is expected, not nothing (test.js:1)");
    // The new object inherits the property `name`, but the getter is then asked about an object
    // that isn't one of ours.
    EXPECT_EQ(Run("Object.create(last).name"),
              "Error: an object is expected, not nothing (test.js:1)");

    // The script still holds `last` after this, so each use has to notice that the object is gone.
    DestroyNow(box);
    EXPECT_EQ(Run("last.name"), "Error: the object has ended, or is of another type (test.js:1)");
    // The error is an ordinary exception, which scripts can catch.
    EXPECT_EQ(Run("try { last.name } catch { 'caught' }"), "caught");
}

TEST_F(ScriptTest, StopsWhatTakesTooLongAndGoesOn) {
    // Each runs on in another place: a `finally` after the stop, a pattern that can split 40
    // letters in 2^39 ways, promises that make new ones, the text of an error, and a getter that
    // is called while the result is read.
    for (const char* source : {
             "for (;;);",
             "try { for (;;); } finally { for (;;); }",
             "/(a+)+b/.test('a'.repeat(40))",
             "const again = () => Promise.resolve().then(again); again(); 1",
             "throw { toString() { for (;;); } }",
             "const list = [1]; Object.defineProperty(list, 0, { get() { for (;;); } }); list",
         }) {
        // The braces keep `const` names inside a block, whose last value is still the script's
        // value.
        EXPECT_EQ(Run("{" + std::string(source) + "}"), "stopped: it took too long") << source;
        EXPECT_EQ(Run("1 + 1"), "2") << source;
    }
    // Too deep a recursion is an error of the script itself and not a stop.
    EXPECT_EQ(Run("const deep = () => deep() + 1; deep()"),
              "RangeError: Maximum call stack size exceeded (test.js:1)");
}

TEST_F(ScriptTest, WhatCanNotBeStoppedIsLeft) {
    const std::string stopped = "stopped: it took too long";
    const std::string left = "ended: it couldn't be stopped";
    // The first two loop in script code and can be stopped. The others loop inside V8's own
    // functions, over `long`, which has a huge length and no elements, or `seen`, whose single
    // element at 4000000000 makes its length 4000000001.
    const std::pair<const char*, std::string> cases[] = {
        {"for (;;);", stopped},
        {"Promise.resolve().then(() => { for (;;); }); for (;;);", stopped},
        {"seen.map(x => x)", left},
        {"seen.sort()", left},
        {"`${seen}`", left},
        {"[seen].flat()", left},
        {"Array.prototype.indexOf.call(long, 1)", left},
        {"Array.prototype.reverse.call(long)", left},
        // V8 works inside of a call to us.
        {"Object.defineProperty(seen, 0, { get: () => Array.prototype.indexOf.call(long, 1) });"
         "Test.Sum(seen)",
         left},
        {"Promise.resolve(long).then(Array.prototype.indexOf.bind(long))", left},
    };
    // Else a fault here would take for ever.
    constexpr unsigned patience = 120;
    // SIGALRM ends the process after that many seconds unless `alarm(0)` below calls it off.
    alarm(patience);
    for (const auto& [source, why] : cases) {
        // `clock` counts the processor time of the whole process, so a busy machine doesn't fail
        // the test. The two seconds must hold the limit and the one second that `ScriptTime` goes
        // on asking.
        const clock_t began = std::clock();
        // A new one for each case, since an environment whose work has left is ended.
        ScriptEnvironment endless;
        endless.Register(test);
        const auto result = endless.Run(
            "const { Test } = require('engine'); const long = { length: 2 ** 53 - 1 };"
            "const seen = []; seen[4000000000] = 1;" +
                std::string(source),
            "endless");
        EXPECT_EQ(result ? "" : result.Error().text, why) << source;
        EXPECT_LT(std::clock() - began, 2 * CLOCKS_PER_SEC) << source;
        // After a mere stop the environment goes on, so there is no reason to give.
        EXPECT_EQ(endless.WhyEnded(), why == left ? left : "");
        EXPECT_EQ(Run("1 + 1"), "2") << "others live on after " << source;
    }
    alarm(0);
    Run("Promise.resolve().then(() => Test.Tell('late')); for (;;);");
    // Another run gives the promise of the stopped script its chance to be kept, which would put
    // 'late' into `told`.
    EXPECT_EQ(Run("1"), "1");
    EXPECT_TRUE(told.empty()) << "what was stopped keeps no promises";
}

TEST_F(ScriptTest, EndsInOrderWhenItsMemoryIsFull) {
    EXPECT_EQ(Run("Test.Keep(() => Test.Tell('alive')); 1"), "1");
    // 2^30 bytes are refused with an error that the script could catch; the environment doesn't
    // end by it.
    EXPECT_TRUE(Run("new ArrayBuffer(2 ** 30)").starts_with("RangeError"));
    EXPECT_FALSE(scripts.Ended());
    // With 60 seconds the memory runs out before the time does.
    ScriptEnvironment patient({.seconds = 60});
    EXPECT_EQ(patient.Run("const all = []; for (;;) all.push({ all: [1, 2, 3] });", "fill.js")
                  .Error()
                  .text,
              "ended: it took too much memory");
    EXPECT_TRUE(patient.Ended());
    EXPECT_FALSE(patient.Run("1", "late.js"));
    // This function belongs to `scripts` and not to `patient`, so it still works.
    kept();
    EXPECT_EQ(told, std::vector<std::string>{"alive"}) << "others live on";
}

/// The most that this process has held since the last call, in MiB.
size_t Peak() {
    size_t peak = 0;
    std::ifstream status("/proc/self/status");
    for (std::string line; std::getline(status, line);) {
        // The kernel gives the peak in kB after the six characters of "VmHWM:", so 204800 becomes
        // 200 MiB.
        if (line.starts_with("VmHWM:")) peak = std::stoul(line.substr(6)) >> 10;
    }
    // Writing 5 sets the peak back to what the process holds now; without it the next call would
    // count from the start.
    std::ofstream("/proc/self/clear_refs") << 5;
    return peak;
}

TEST_F(ScriptTest, NothingThatScriptsDoEndsTheProcessOrFillsItsMemory) {
    // `ends` says whether the environment must be over afterwards. The others may fail or be
    // stopped, but live on. `seconds` is longer where filling the memory takes a while.
    struct Case {
        const char* source;
        bool ends = false;
        double seconds = 0.2;
    };
    const Case cases[] = {
        {"'a'.repeat(1 << 28).split('')", true},
        {"new Array(2 ** 32 - 1).fill(0)", true, 10},
        {"'a'.repeat(2 ** 29 - 30).replace(/a/g, 'bb')", true},
        {"'a'.repeat(2 ** 29 - 30).normalize('NFKD')", true},
        {"throw 'a'.repeat(2 ** 29 - 30)", true},
        {"const all = new Map(); for (let i = 0;; i++) all.set(i, [i])", true, 20},
        {"new RegExp('([a-c]|[^x]{1,9}){1,99}'.repeat(20000)).test('a')"},
        {"const all = []; for (;;) all.push(new ArrayBuffer(1e6))"},
        {"const all = []; for (;;) all.push(new Intl.NumberFormat('de'))"},
        {"let number = 3n; for (;;) number *= number"},
        {"Test.Sum(new Array(300).fill('x'.repeat(60000)))"},
        {"for (;;) Test.Keep(() => 1)"},
        {"for (let i = 0; i < 1e6; i++) Test.Call()"},
    };
    for (const auto& [source, ends, seconds] : cases) {
        // This also sets the peak back, so the `Peak` after the block covers just this case, and
        // may be 300 MiB higher.
        const size_t before = Peak();
        {
            ScriptEnvironment hostile({.seconds = seconds});
            hostile.Register(test);
            (void)hostile.Run("const { Test } = require('engine'); Test.Keep(() => 1)", "");
            const auto result = hostile.Run("{" + std::string(source) + "}", "hostile");
            EXPECT_EQ(hostile.Ended(), ends)
                << source << ": " << (result ? "" : result.Error().text);
            // Called while `hostile` still exists but may have ended, when the function must do
            // nothing.
            kept();
        }
        // The sanitizers keep what was freed for a while.
        EXPECT_LT(Peak(), before + 300) << source;
        EXPECT_EQ(Run("1 + 1"), "2") << "others live on after " << source;
    }
    EXPECT_FALSE(ScriptEnvironment::MayBegin()) << "what they held stays";
}

TEST_F(ScriptTest, ScriptsNeverNest) {
    // `Call` comes while a script runs, so the function waits until that is done: 'outer' is told
    // before 'inner'.
    EXPECT_EQ(Run("Test.Keep(() => Test.Tell('inner')); Test.Call(); Test.Tell('outer'); 1"), "1");
    EXPECT_EQ(told, (std::vector<std::string>{"outer", "inner"}));

    told.clear();
    // The function runs once after the script; the `Call` it makes itself waits for the next step
    // of the world.
    Run("Test.Keep(() => { Test.Tell('again'); Test.Call(); }); Test.Call();");
    EXPECT_EQ(told.size(), 1U) << "who calls itself for ever does so once a frame";
    world.Step();
    EXPECT_EQ(told.size(), 2U);
}

TEST_F(ScriptTest, FunctionsDoNothingAfterTheirEnvironment) {
    ScriptFunction late;
    {
        ScriptEnvironment short_;
        // The function outlives its environment, which is destroyed at the end of this block.
        late = short_.Run("() => 1", "short.js")->As<ScriptFunction>();
    }
    late();
    EXPECT_FALSE(scripts.Call(late));
}

TEST_F(ScriptTest, ModulesRunOnceAndMayNeedEachOther) {
    // `a` sets its name before it needs `b`, so `b` finds it in the unfinished exports and becomes
    // 'ba'. Set afterwards, the name would be undefined there.
    scripts.AddModule(
        "a",
        "exports.name = 'a'; exports.other = require('b').name; require('engine').Test.Tell('a');");
    scripts.AddModule("b", "module.exports = { name: 'b' + require('a').name };");
    // A second module of the same name changes nothing, or `require` would throw 1.
    scripts.AddModule("b", "throw 1");
    EXPECT_EQ(Run("require('a').other + require('a').other"), "baba");
    EXPECT_EQ(told, std::vector<std::string>{"a"});
    scripts.AddModule("broken", "\nmissing");
    EXPECT_EQ(Run("require('broken')"), "ReferenceError: missing is not defined (broken:2)");
}

}  // namespace
}  // namespace engine
