#include "host/Script.h"

#include <future>
#include <stdexcept>

#include "engine/base/Date.h"
#include "engine/base/Files.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/device/Device.h"
#include "engine/device/Input.h"
#include "engine/device/Keyboard.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/graphics/SharedTexture.h"
#include "engine/scene/Scenes.h"
#include "engine/video/DeviceCamera.h"
#include "host/Values.h"

using engine::Json;
using engine::ShellValue;
using engine::Time;

namespace {
constexpr double patience = 60;
}

const std::vector<Script::Row> Script::rows = {
    {"call", &Script::Call},
    {"wait", &Script::Wait},
    {"answer", &Script::Answer},
    {"frames", &Script::Frames},
    {"touch", &Script::Touch},
    {"text", &Script::Text},
    {"back", &Script::Back},
    {"screenshot", &Script::Screenshot},
    {"pause", &Script::Pause},
    {"network", &Script::Network},
    {"orientation", &Script::Orientation},
    {"clock", &Script::Clock},
    {"camera", &Script::Camera},
    {"scene", &Script::Scene},
    {"pick", &Script::Pick},
    {"permission", &Script::Permission},
    {"quit", &Script::End},
    // Last: other steps have seconds too.
    {"seconds", &Script::Seconds},
};

Script::Script(std::string_view text, engine::ShellRecord& shell, FriendlyPhone& phone,
               engine::World& world)
    : shell_(shell), phone_(phone), world_(world) {
    for (const std::string& line : engine::Text::Split(text, '\n')) {
        if (engine::Text::Trim(line).empty()) continue;
        auto json = Json::Parse(line);
        if (!json)
            throw std::invalid_argument("not a step: " + line + " (" + json.Error().text + ")");
        Find(*json);
        steps_.push_back(*json);
    }
}

Script::Action Script::Find(const Json& step) {
    for (const Row& row : rows) {
        if (step.Has(row.key)) return row.action;
    }
    throw std::invalid_argument("there is no such step: " + step.Write());
}

void Script::Step() {
    try {
        Proceed();
    } catch (const std::exception& error) {
        throw std::runtime_error("step " + std::to_string(next_) + ", " +
                                 steps_[next_ - 1].Write() + ": " + error.what());
    }
}

void Script::Proceed() {
    while (!Done()) {
        if (waiting_) {
            if (!waiting_()) {
                if (Time::Real() > deadline_) throw std::runtime_error("it took too long");
                return;
            }
            waiting_ = nullptr;
            continue;
        }
        const Json& step = steps_[next_++];
        (this->*Find(step))(step);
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
        if (expected.Missing() || result.Describe() == ToShell(expected, shell_).Describe()) return;
        throw std::runtime_error("the answer was " + result.Describe());
    };
    if (step["thread"].Text() != "shell") return check(shell_.CallModuleWith(method, values));
    auto answer = std::make_shared<std::future<ShellValue>>(std::async(
        std::launch::async,
        [&shell = shell_, method, values] { return shell.CallModuleWith(method, values); }));
    WaitUntil(
        [answer, check] {
            if (answer->wait_for(std::chrono::seconds(0)) != std::future_status::ready)
                return false;
            check(answer->get());
            return true;
        },
        step["seconds"].AsDouble(patience));
}

bool Script::FindCall(const Json& wanted) {
    size_t place = heard_;
    for (const auto& entry : shell_.Entries(heard_)) {
        ++place;
        bool isCallback = entry.to == "callback";
        if (entry.to == "module" || isCallback != wanted.Has("callback")) continue;
        if (isCallback && entry.className != wanted["callback"].Text()) continue;
        if (wanted.Has("class") && entry.className != wanted["class"].Text()) continue;
        if (wanted.Has("method") && entry.method != wanted["method"].Text()) continue;
        if (wanted.Has("args")) {
            engine::ShellRecord::Entry expected = entry;
            expected.values = ToShellValues(wanted["args"], shell_);
            if (expected.Line() != entry.Line()) continue;
        }
        heard_ = place;
        return true;
    }
    return false;
}

void Script::Wait(const Json& step) {
    WaitUntil([this, wanted = step["wait"]] { return FindCall(wanted); },
              step["seconds"].AsDouble(patience));
}

void Script::Answer(const Json& step) {
    std::string method(step["answer"].Text());
    if (step.Has("throw")) {
        shell_.Answer(method, [text = step["throw"].AsText()](auto) -> ShellValue {
            throw engine::ShellError(text);
        });
    } else if (step.Has("callback")) {
        // What follows the method's name are the answer's values.
        std::vector<ShellValue> answer = ToShellValues(step["callback"], shell_);
        if (answer.empty()) throw std::runtime_error("it names no method");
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
    uint64_t last = Time::Frame() + uint64_t(step["frames"].AsInt());
    WaitUntil([last] { return Time::Frame() >= last; }, patience);
}

void Script::Seconds(const Json& step) {
    double end = Time::Real() + step["seconds"].AsDouble();
    WaitUntil([end] { return Time::Real() >= end; }, step["seconds"].AsDouble() + patience);
}

void Script::Touch(const Json& step) {
    std::vector<engine::Vector2> places;
    for (const Json& place : step["touch"])
        places.emplace_back(place[0].AsFloat(), place[1].AsFloat());
    if (places.empty()) throw std::runtime_error("it touches nothing");
    engine::Input::Press(0, places.front());
    double began = Time::Real();
    double lasts = step["seconds"].AsDouble(0.05);
    WaitUntil(
        [places, began, lasts] {
            double share = lasts > 0 ? std::min((Time::Real() - began) / lasts, 1.0) : 1;
            double at = share * double(places.size() - 1);
            size_t from = std::min(size_t(at), places.size() - 1);
            size_t to = std::min(from + 1, places.size() - 1);
            engine::Input::Move(0,
                                engine::Blend(places[from], places[to], float(at - double(from))));
            if (share >= 1) engine::Input::Release(0);
            return share >= 1;
        },
        lasts + patience);
}

void Script::Text(const Json& step) { engine::Keyboard::Type(step["text"].Text()); }

void Script::Back(const Json&) { engine::Input::PressBack(); }

void Script::Screenshot(const Json& step) {
    std::string_view texture = step["texture"].Text();
    engine::Image picture;
    if (texture.empty()) {
        picture = engine::RenderTarget::Screen().Read();
    } else {
        auto handle = shell_.CallModule("renderer.NativeRendererHandler.getTexture", texture);
        picture = engine::ReadSharedTexture(uint64_t(handle.To<int64_t>()));
    }
    if (picture.pixels.empty()) throw std::runtime_error("there is no such picture");
    auto png = engine::EncodePng(picture);
    auto written = engine::Files::Write(std::filesystem::absolute(step["screenshot"].Text()), png);
    if (!written) throw std::runtime_error(written.Error().text);
}

void Script::Pause(const Json& step) { world_.SetPaused(step["pause"].AsBool()); }

void Script::Network(const Json& step) {
    engine::Device::Now().network =
        step["network"].AsBool() ? engine::Network::Other : engine::Network::None;
}

void Script::Orientation(const Json& step) {
    engine::Screen::Turn(engine::Orientation(step["orientation"].AsInt()));
}

void Script::Clock(const Json& step) {
    auto date = engine::Date::Read(step["clock"].Text());
    if (!date) throw std::runtime_error("it is no date");
    engine::detail::Clocks::SetUtcMs(date->Ms());
}

void Script::Camera(const Json& step) {
    auto file = engine::Files::Read(std::filesystem::absolute(step["camera"].Text()));
    auto picture = file ? engine::DecodeImage(*file) : engine::Result<engine::Image>(file.Error());
    if (!picture) throw std::runtime_error(picture.Error().text);
    engine::DeviceCamera::Show(*picture);
}

void Script::Scene(const Json& step) {
    auto scene = engine::Scenes::Load(step["scene"].Text());
    WaitUntil(
        [scene] {
            if (!scene.Ready()) return false;
            if (!scene.Get()) throw std::runtime_error(scene.Get().Error().text);
            return true;
        },
        patience);
}

void Script::Pick(const Json& step) {
    phone_.SetPicked(std::filesystem::absolute(step["pick"].Text()));
}

void Script::Permission(const Json& step) {
    phone_.SetPermission(step["permission"][0].Text(), step["permission"][1].Text());
}

void Script::End(const Json&) { quit_ = true; }
