/*
 * Runs steps written as JSON, one after another, between the frames of the program. `Add` checks
 * the steps and queues them, and each `Step` carries out as many as it can. A step that takes time
 * doesn't block: it hands a test to `WaitUntil`, and `Proceed` asks that test on every call until
 * it is true or the deadline has passed. `next_` lies one behind the step that runs, so
 * `steps_[next_ - 1]` is the current one in error messages and for its "maybe". Failures are
 * exceptions, to which `Step` adds the number and text of the step.
 */
#include "host/Script.h"

#include <algorithm>
#include <future>
#include <optional>
#include <stdexcept>

#include "engine/audio/Microphone.h"
#include "engine/audio/Tracks.h"
#include "engine/base/Date.h"
#include "engine/base/Files.h"
#include "engine/base/Slow.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/device/Device.h"
#include "engine/device/Input.h"
#include "engine/device/Keyboard.h"
#include "engine/device/Motion.h"
#include "engine/device/Sight.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/graphics/SharedTexture.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Tree.h"
#include "engine/video/DeviceCamera.h"
#include "host/Buttons.h"
#include "host/NetworkLines.h"
#include "host/Values.h"

using engine::Json;
using engine::ShellValue;
using engine::Time;

namespace {

// Seconds that a step may wait when it names no limit itself.
constexpr double patience = 60;

template <typename Vector>
Vector ReadVector(const Json& list, Vector vector) {
    // What the list leaves out keeps the value passed in: [0, 10] over (1, 2, 3) gives (0, 10, 3).
    for (int i = 0; i < Vector::length(); ++i) vector[i] = list[size_t(i)].AsFloat(vector[i]);
    return vector;
}

/// Tells the microphone of a sound as time passes. False once it is over.
class Speech {
public:
    Speech(std::shared_ptr<engine::TrackMix> mix, double seconds)
        : mix_(std::move(mix)), seconds_(seconds), began_(Time::Real()) {}

    bool GoOn() {
        const double passed = Time::Real() - began_;
        // Counts all samples that are due since the beginning, and the next line fetches those not
        // yet said. At a rate of 48000, after half a second, 24000 are due; if 23000 were said,
        // 1000 follow. The limit keeps the last call from going past the end.
        auto now = size_t(std::min(passed, seconds_) * mix_->Rate());
        std::vector<float> both = mix_->Next(now - std::exchange(said_, now));
        std::vector<float> heard;
        // The mix has left and right in turn, the microphone hears one channel: their mean.
        for (size_t i = 0; i < both.size(); i += 2) heard.push_back((both[i] + both[i + 1]) / 2);
        engine::Microphone::Hear(heard);
        // The call that says the last samples is also the one that returns false.
        return passed < seconds_;
    }

private:
    std::shared_ptr<engine::TrackMix> mix_;
    double seconds_;
    double began_;
    size_t said_ = 0;
};

/// Whether what both have is of the same kinds. Null takes a thing away; a list with one element in the example may have
/// any number, others have as many at least.
bool IsLike(const Json& value, const Json& example) {
    // Comes before the kinds are compared, so that 1 fits where the example has 1.5.
    if (example.IsNumber()) return value.IsNumber();
    // This lets {"face":null} and {"floor":null} through.
    if (example.IsObject() && value.Kind() == engine::JsonKind::Null) return true;
    if (value.Kind() != example.Kind()) return false;
    for (auto [key, part] : example.Members()) {
        // Only keys that both have are compared. A missing one is fine, as each step has its
        // defaults, and one that the example doesn't know is passed over.
        if (value.Has(key) && !IsLike(value[key], part)) return false;
    }
    // Objects are done here. An empty list as an example, such as "args", takes any list.
    if (example.Size() == 0 || !example.IsList()) return true;
    const size_t last = example.Size() - 1;
    for (size_t i = 0; i < value.Size(); ++i) {
        // Elements beyond the example's are measured by its last one. For "touch" the example
        // [[375,800]] has one place, so any number of places fits, but each place has two numbers
        // and needs at least two: [[1,2],[3,4]] passes and [[1]] doesn't.
        if (!IsLike(value[i], example[std::min(i, last)])) return false;
    }
    return last == 0 || value.Size() > last;
}

/// An error becomes the step's.
template <typename T>
const T& Read(const engine::Result<T>& result) {
    // The reference that is returned points into the result, which therefore has to outlive it.
    if (!result) throw std::runtime_error(result.Error().text);
    return *result;
}

}  // namespace

// Each row has the key that names the step, its action, and an example. The example is more than
// help for the reader: `Add` measures steps by it and shows it when one doesn't fit, so it has to
// be valid JSON with every value of the right kind. A step belongs to the first row whose key it
// has, so a new row goes above "seconds".
const std::vector<Script::Row> Script::rows = {
    {"call", &Script::Call, R"({"call":"a.B.c","args":[],"thread":"shell","seconds":1})"},
    {"wait", &Script::Wait, R"({"wait":{"method":"onInitialize","args":[]},"seconds":60})"},
    {"answer", &Script::Answer, R"({"answer":"a.B.c","callback":[]})"},
    {"frames", &Script::Frames, R"({"frames":30})"},
    {"touch", &Script::Touch, R"({"touch":[[375,800]],"seconds":0.3})"},
    {"tap", &Script::Tap, R"({"tap":"World","seconds":60})"},
    {"see", &Script::See, R"({"see":"Jump","seconds":60})"},
    {"steer", &Script::Steer, R"({"steer":[0,1],"seconds":3})"},
    {"user", &Script::User, R"({"user":{"userId":"ann","name":"Ann"}})"},
    {"text", &Script::Text, R"({"text":"hello"})"},
    {"screenshot", &Script::Screenshot, R"({"screenshot":"home.png","texture":"CharacterCamera"})"},
    {"tree", &Script::Tree, R"({"tree":"scene.json"})"},
    {"pause", &Script::Pause, R"({"pause":true})"},
    {"network", &Script::Network, R"({"network":false})"},
    {"slow", &Script::Slow, R"({"slow":{"content":1.5,"service":3,"server":1}})"},
    {"applications", &Script::Applications, R"({"applications":["me.pelk.inhouse"]})"},
    {"orientation", &Script::Orientation, R"({"orientation":3})"},
    {"clock", &Script::Clock, R"({"clock":"2026-01-01T00:00:00Z"})"},
    {"camera", &Script::Camera, R"({"camera":"face.png"})"},
    {"face", &Script::Face,
     R"({"face":{"at":[0.5,0.6],"size":0.35,"turn":[0,10,0],"shapes":{"jawOpen":0.7}}})"},
    {"floor", &Script::Floor, R"({"floor":{"height":-1.4,"size":1,"at":[0,0,0],"turn":[0,0,0]}})"},
    {"motion", &Script::Motion,
     R"({"motion":{"gravity":[1,0,0],"acceleration":[0,0,0],"turning":[0,0,0]}})"},
    {"hear", &Script::Hear, R"({"hear":"voice.wav","seconds":60})"},
    {"scene", &Script::Scene, R"({"scene":"gallery"})"},
    {"pick", &Script::Pick, R"({"pick":"photo.jpg"})"},
    {"permission", &Script::Permission, R"({"permission":["camera","DENIED"]})"},
    {"quit", &Script::End, R"({"quit":true})"},
    // Last: other steps have seconds too.
    {"seconds", &Script::Seconds, R"({"seconds":1.5})"},
};

Script::Script(engine::ShellRecord& shell, FriendlyPhone& phone, engine::World& world,
               std::filesystem::path folder)
    : shell_(shell), phone_(phone), world_(world), folder_(std::move(folder)) {}

void Script::Add(std::string_view text) {
    // Gathered apart first, so that a bad line leaves the queue as it was, without half of the
    // text.
    std::vector<Json> added;
    for (const std::string& line : engine::Text::Split(text, '\n')) {
        if (engine::Text::Trim(line).empty()) continue;
        auto json = Json::Parse(line);
        if (!json)
            throw std::invalid_argument("not a step: " + line + " (" + json.Error().text + ")");
        const Row* row = Find(*json);
        // Refusing unknown steps here is what allows `Proceed` to use the result of `Find` without
        // a check. Taught steps have no example, so their values aren't measured.
        if (!row && !FindTaught(*json))
            throw std::invalid_argument("there is no such step: " + json->Write());
        if (row && !IsLike(*json, Json::Parse(row->example).ValueOr({})))
            throw std::invalid_argument(json->Write() + " should be like " + row->example);
        added.push_back(*json);
    }
    // They go right behind the running step, before those that still wait: with A done and B, C to
    // come, adding X gives A, X, B, C.
    steps_.insert(steps_.begin() + long(next_), added.begin(), added.end());
}

const Script::Row* Script::Find(const Json& step) {
    // Goes by the order of the rows, not by the order of keys in the step.
    auto row = std::ranges::find_if(rows, [&step](const Row& each) { return step.Has(each.key); });
    return row == rows.end() ? nullptr : &*row;
}

const Script::Beginning* Script::FindTaught(const Json& step) const {
    auto found =
        std::ranges::find_if(taught_, [&step](const auto& each) { return step.Has(each.first); });
    return found == taught_.end() ? nullptr : &found->second;
}

void Script::Step() {
    try {
        Proceed();
    } catch (const std::exception& error) {
        // Without this the next call would ask the failed step's test again. So it goes on with
        // the step after it.
        waiting_ = nullptr;
        // As `next_` has moved on already, it is the step's number counted from 1.
        throw std::runtime_error("step " + std::to_string(next_) + ", " +
                                 steps_[next_ - 1].Write() + ": " + error.what());
    }
}

void Script::Stop() {
    waiting_ = nullptr;
    // Drops what is still to come; the steps already begun stay, so that numbers in messages
    // remain right.
    steps_.resize(next_);
}

void Script::Proceed() {
    // Steps that need no time follow each other within one call, without a frame between them.
    while (!Done()) {
        if (waiting_) {
            // The test is asked before the clock, so a step that is fulfilled at the last moment
            // counts, even if the frame came late.
            if (!waiting_()) {
                if (Time::Real() <= deadline_) return;
                // With "maybe" running out of time is no failure, and the next step follows.
                if (!steps_[next_ - 1]["maybe"].AsBool())
                    throw std::runtime_error("it took too long");
            }
            waiting_ = nullptr;
            continue;
        }
        // A copy, so that the step stays whole even if `steps_` changes while it runs. Counting on
        // before it runs makes `Add` insert behind it and lets errors name it.
        const Json step = steps_[next_++];
        // Its "seconds" may be how long it lasts.
        if (const Beginning* begin = FindTaught(step)) {
            // A taught step that returns no test is over at once.
            if (auto over = (*begin)(step))
                WaitUntil(std::move(over), step["seconds"].AsDouble(patience));
        } else {
            (this->*Find(step)->action)(step);
        }
    }
}

void Script::WaitUntil(std::function<bool()> over, double seconds) {
    waiting_ = std::move(over);
    deadline_ = Time::Real() + seconds;
}

void Script::Call(const Json& step) {
    std::string method(step["call"].Text());
    auto values = ToShellValues(step["args"], shell_);
    auto check = [this, expected = step["expect"]](const ShellValue& result) {
        // Results are compared by their descriptions. Without "expect" any answer will do.
        if (expected.Missing() || result.Describe() == ToShell(expected, shell_).Describe()) return;
        throw std::runtime_error("the answer was " + result.Describe());
    };
    // Called right here, so no frame passes until the module has answered.
    if (step["thread"].Text() != "shell") return check(shell_.CallModuleWith(method, values));
    // On a thread of its own, while frames go on. The future lies behind a shared pointer because
    // `std::function` needs something that can be copied, and a future can't.
    auto answer = std::make_shared<std::future<ShellValue>>(std::async(
        std::launch::async,
        [&shell = shell_, method, values] { return shell.CallModuleWith(method, values); }));
    WaitUntil(
        [answer, check] {
            // Waiting for zero seconds only asks whether it is there, without holding up the
            // frame.
            if (answer->wait_for(std::chrono::seconds(0)) != std::future_status::ready)
                return false;
            // If the call threw, `get` throws the same here, and it becomes the step's error.
            check(answer->get());
            return true;
        },
        step["seconds"].AsDouble(patience));
}

bool Script::FindCall(const Json& wanted) {
    // The search begins behind the last entry that a step waited for, and `place` counts along.
    // With entries A, B, C, waiting for B sets `heard_` to 2: a second wait for B needs another
    // call, and A can't be found any more. Without a match `heard_` stays, and the next frame
    // looks through the same entries again.
    size_t place = heard_;
    for (const auto& entry : shell_.Entries(heard_)) {
        ++place;
        bool isCallback = entry.to == "callback";
        // Calls into the module never count. Callbacks count only when the step asks for one, and
        // other calls only when it doesn't.
        if (entry.to == "module" || isCallback != wanted.Has("callback")) continue;
        if (isCallback && entry.className != wanted["callback"].Text()) continue;
        if (wanted.Has("class") && entry.className != wanted["class"].Text()) continue;
        if (wanted.Has("method") && entry.method != wanted["method"].Text()) continue;
        if (wanted.Has("args")) {
            // A copy that differs in nothing but the values, so the two lines are equal exactly
            // when the arguments read the same.
            engine::ShellRecord::Entry expected = entry;
            expected.values = ToShellValues(wanted["args"], shell_);
            if (expected.Line() != entry.Line()) continue;
        }
        heard_ = place;
        return true;
    }
    return false;
}

engine::Image Script::TextureOf(std::string_view name) {
    auto handle = shell_.CallModule("renderer.NativeRendererHandler.getTexture", name);
    // The handle travels as a signed number; the cast brings back its bits.
    return engine::ReadSharedTexture(uint64_t(handle.To<int64_t>()));
}

bool Script::Shows(std::string_view texture) {
    engine::Image picture = TextureOf(texture);
    // The loop below relies on four bytes for each pixel with alpha as the last.
    if (picture.format != engine::PixelFormat::Rgba32) return false;
    size_t seen = 0;
    for (size_t alpha = 3; alpha < picture.pixels.size(); alpha += 4)
        seen += picture.pixels[alpha] > 0;
    constexpr size_t share = 20;
    // True when more than a twentieth of the pixels aren't fully transparent. A picture of 100 by
    // 100 has 40000 bytes, so 501 such pixels are enough and 500 are not. An empty picture shows
    // nothing.
    return seen * share * 4 > picture.pixels.size();
}

void Script::Wait(const Json& step) {
    const Json& wanted = step["wait"];
    std::function<bool()> test = [this, wanted] { return FindCall(wanted); };
    // With a texture the step waits for a picture instead of a call, and the record isn't looked
    // at.
    if (wanted.Has("texture")) test = [this, wanted] { return Shows(wanted["texture"].Text()); };
    WaitUntil(std::move(test), step["seconds"].AsDouble(patience));
}

void Script::Answer(const Json& step) {
    std::string method(step["answer"].Text());
    // If a step has several of these, "throw" goes before "callback" and "callback" before
    // "result".
    if (step.Has("throw")) {
        shell_.Answer(method, [text = step["throw"].AsText()](auto) -> ShellValue {
            throw engine::ShellError(text);
        });
    } else if (step.Has("callback")) {
        // What follows the method's name are the answer's values.
        std::vector<ShellValue> answer = ToShellValues(step["callback"], shell_);
        if (answer.empty()) throw std::runtime_error("it names no method");
        // ["onDone", 1] calls `onDone` with 1 on the listener among the values of the call, and
        // the call itself returns an empty value.
        std::string name = answer.front().To<std::string>();
        answer.erase(answer.begin());
        shell_.Answer(method, [name, answer](std::span<const ShellValue> values) {
            AnswerListener(values, name, answer);
            return ShellValue();
        });
    } else {
        shell_.Answer(method, ToShell(step["result"], shell_));
    }
}

void Script::Frames(const Json& step) {
    // Begun in frame 100, 30 frames are over as soon as frame 130 is reached.
    uint64_t last = Time::Frame() + uint64_t(step["frames"].AsInt());
    WaitUntil([last] { return Time::Frame() >= last; }, patience);
}

void Script::Seconds(const Json& step) {
    double end = Time::Real() + step["seconds"].AsDouble();
    // The limit lies behind the end, at 61.5 seconds for a pause of 1.5, so it can't cut the pause
    // short.
    WaitUntil([end] { return Time::Real() >= end; }, step["seconds"].AsDouble() + patience);
}

void Script::Touch(const Json& step) {
    std::vector<engine::Vector2> places;
    for (const Json& place : step["touch"])
        places.emplace_back(place[0].AsFloat(), place[1].AsFloat());
    if (places.empty()) throw std::runtime_error("it touches nothing");
    // The finger goes down at once; the test then moves it, frame by frame, along the places.
    engine::Input::Press(0, places.front());
    double began = Time::Real();
    // A short tap unless the step says how long.
    double lasts = step["seconds"].AsDouble(0.05);
    WaitUntil(
        [places, began, lasts] {
            // A length of 0 counts as finished at once, which also avoids dividing by it.
            double share = lasts > 0 ? std::min((Time::Real() - began) / lasts, 1.0) : 1;
            // The time is shared evenly among the stretches, however long each is. With three
            // places and three quarters of the time gone, `at` is 1.5: from place 1 to place 2,
            // halfway. At the end both are the last place, and with a single place the finger
            // rests there.
            double at = share * double(places.size() - 1);
            size_t from = std::min(size_t(at), places.size() - 1);
            size_t to = std::min(from + 1, places.size() - 1);
            engine::Input::Move(0,
                                engine::Blend(places[from], places[to], float(at - double(from))));
            // Only after the move above, so that the finger leaves at the last place.
            if (share >= 1) engine::Input::Release(0);
            return share >= 1;
        },
        lasts + patience);
}

/// Waits until the button has come to rest, as a person does, and then until it has heard of the finger.
void Script::Tap(const Json& step) {
    // `place` is where the button was last seen, `since` the time it has been there, and `done`
    // the frame in which the step ends, with 0 as long as nothing was pressed.
    struct Aim {
        std::optional<engine::Vector2> place;
        double since = 0;
        uint64_t done = 0;
    };
    // The aim lives in the function and lasts from one call to the next. A button that moves or
    // vanishes starts the rest anew: one that slides until 10.2 is pressed in the first frame from
    // 10.5 on. Pressed in frame 200, the step is over in frame 204.
    WaitUntil(
        [aim = Aim(), caption = step["tap"].AsText()] mutable {
            constexpr int finger = 0;
            constexpr double rest = 0.3;
            constexpr uint64_t heard = 4;
            if (aim.done > 0) return Time::Frame() >= aim.done;
            auto place = FindButton(caption);
            if (!place || place != aim.place) aim = {place, Time::Real(), 0};
            if (!place || Time::Real() < aim.since + rest) return false;
            engine::Input::Press(finger, *place);
            engine::Input::Release(finger);
            aim.done = Time::Frame() + heard;
            return false;
        },
        step["seconds"].AsDouble(patience));
}

void Script::See(const Json& step) {
    // Unlike `Tap`, this is content as soon as the button is found, even while it still moves.
    WaitUntil([caption = step["see"].AsText()] { return FindButton(caption).has_value(); },
              step["seconds"].AsDouble(patience));
}

/// As with the arrow keys.
void Script::Steer(const Json& step) {
    // Set once, it is taken back only by the test below when the time is over.
    engine::Input::Steer(ReadVector(step["steer"], engine::Vector2()));
    double end = Time::Real() + step["seconds"].AsDouble(1);
    WaitUntil(
        [end] {
            if (Time::Real() < end) return false;
            engine::Input::Steer({});
            return true;
        },
        step["seconds"].AsDouble(1) + patience);
}

void Script::User(const Json& step) { phone_.SignIn(step); }

void Script::Text(const Json& step) { engine::Keyboard::Type(step["text"].Text()); }

void Script::Screenshot(const Json& step) {
    std::string_view texture = step["texture"].Text();
    // Without a texture the whole screen is taken.
    engine::Image picture =
        texture.empty() ? engine::RenderTarget::Screen().Read() : TextureOf(texture);
    if (picture.pixels.empty()) throw std::runtime_error("there is no such picture");
    auto png = engine::EncodePng(picture);
    auto written = engine::Files::Write(PathOf(step["screenshot"]), png);
    if (!written) throw std::runtime_error(written.Error().text);
}

void Script::Tree(const Json& step) {
    auto written =
        engine::Files::Write(PathOf(step["tree"]), engine::WriteScenes().WritePretty() + "\n");
    if (!written) throw std::runtime_error(written.Error().text);
}

void Script::Pause(const Json& step) { world_.SetPaused(step["pause"].AsBool()); }

void Script::Network(const Json& step) {
    const bool isOn = step["network"].AsBool();
    // The device's state is what the program can ask for; cutting the lines is what its
    // connections feel.
    engine::Device::Now().network = isOn ? engine::Network::Other : engine::Network::None;
    // Switching it on lets new lines through, but those that were shut down have to be opened
    // anew.
    NetworkLines::Cut(!isOn);
}

void Script::Slow(const Json& step) {
    using engine::Slow;
    const Json& said = step["slow"];
    // Every step sets all three, so a kind that it doesn't name loses its former value.
    Slow::Set(Slow::Kind::Content, said["content"].AsDouble());
    Slow::Set(Slow::Kind::Service, said["service"].AsDouble());
    Slow::Set(Slow::Kind::Server, said["server"].AsDouble());
}

void Script::Applications(const Json& step) {
    std::vector<std::string>& all = engine::Device::Now().applications;
    // The step gives the whole list, it doesn't add to the one before.
    all.clear();
    for (const Json& name : step["applications"]) all.emplace_back(name.Text());
}

void Script::Orientation(const Json& step) {
    engine::Motion::Hold(engine::Orientation(step["orientation"].AsInt()));
}

void Script::Clock(const Json& step) {
    auto date = engine::Date::Read(step["clock"].Text());
    if (!date) throw std::runtime_error("it is no date");
    engine::detail::Clocks::SetUtcMs(date->Ms());
}

void Script::Camera(const Json& step) {
    auto file = engine::Files::Read(PathOf(step["camera"]));
    // An error in reading takes the place of one in decoding, so a single check covers both.
    auto picture = file ? engine::DecodeImage(*file) : engine::Result<engine::Image>(file.Error());
    if (!picture) throw std::runtime_error(picture.Error().text);
    engine::DeviceCamera::Show(*picture);
}

void Script::Face(const Json& step) {
    const Json& said = step["face"];
    auto& faces = engine::Sight::Faces();
    // Emptied before anything is read, so null takes the face away, and there is never more than
    // one after a step.
    faces.clear();
    if (said.Kind() == engine::JsonKind::Null) return;
    // What the step leaves out comes from a new face, not from the one shown before.
    engine::Sight::Face face;
    face.at = ReadVector(said["at"], face.at);
    face.size = said["size"].AsFloat(face.size);
    face.angles = ReadVector(said["turn"], face.angles);
    for (const auto& [name, weight] : said["shapes"].Members())
        face.shapes[std::string(name)] = weight.AsFloat();
    faces.push_back(std::move(face));
}

void Script::Floor(const Json& step) {
    const Json& said = step["floor"];
    auto& floor = engine::Sight::Floor();
    // Gone at first, as with the face: null leaves it so, and otherwise a new floor with its
    // defaults is filled in.
    floor.reset();
    if (said.Kind() == engine::JsonKind::Null) return;
    floor.emplace();
    floor->height = said["height"].AsFloat(floor->height);
    floor->size = said["size"].AsFloat(floor->size);
    floor->position = ReadVector(said["at"], floor->position);
    floor->angles = ReadVector(said["turn"], floor->angles);
}

void Script::Motion(const Json& step) {
    const Json& said = step["motion"];
    // Begins with the defaults, so a movement that the step doesn't name ends.
    engine::Motion::State state;
    state.gravity = ReadVector(said["gravity"], state.gravity);
    state.acceleration = ReadVector(said["acceleration"], state.acceleration);
    state.turning = ReadVector(said["turning"], state.turning);
    engine::Motion::Set(state);
}

void Script::Hear(const Json& step) {
    auto clip = engine::SoundClip::Open(PathOf(step["hear"]));
    // The test below isn't mutable, so what it fills in over several calls lies behind shared
    // pointers.
    auto mix = std::make_shared<std::optional<engine::Answer<std::shared_ptr<engine::TrackMix>>>>();
    auto speech = std::make_shared<std::optional<Speech>>();
    // Goes through three stages: the clip loads, a mix of it opens, the microphone hears it. The
    // limit covers all of them together, so a long sound needs "seconds" to match.
    WaitUntil(
        [clip, mix, speech] {
            // Once there is speech the loading is behind it, and the step ends when the sound
            // does.
            if (*speech) return !(*speech)->GoOn();
            if (!clip.Ready()) return false;
            const auto& sound = Read(clip.Get());
            if (!*mix) {
                // The clip is the only track. It is mixed at the microphone's own rate, so the
                // samples can be passed on as they are.
                const engine::SoundTrack track{.clip = sound};
                *mix = engine::TrackMix::Open({&track, 1}, engine::Microphone::Rate());
            }
            // The speech's clock starts here, and the first samples are said in the next call.
            if ((*mix)->Ready()) speech->emplace(Read((*mix)->Get()), sound->Length());
            return false;
        },
        step["seconds"].AsDouble(patience));
}

void Script::Scene(const Json& step) {
    auto scene = engine::Scenes::Load(step["scene"].Text());
    WaitUntil(
        [scene] {
            if (!scene.Ready()) return false;
            // A scene that can't be loaded ends the step at once instead of letting the time run
            // out.
            if (!scene.Get()) throw std::runtime_error(scene.Get().Error().text);
            return true;
        },
        patience);
}

void Script::Pick(const Json& step) { phone_.SetPicked(PathOf(step["pick"])); }

void Script::Permission(const Json& step) {
    phone_.SetPermission(step["permission"][0].Text(), step["permission"][1].Text());
}

void Script::End(const Json&) { quit_ = true; }
