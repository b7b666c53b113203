#include <benchmark/benchmark.h>

#include <boost/json.hpp>
#include <chrono>

#include "engine/base/Record.h"
#include "module/QUVELO.API/catalogue/QuveloBoothContents.h"

namespace {

/// 5 MB in 5,000 booths, as the service writes them.
std::string Document() {
    QuveloBoothContents catalogue;
    for (int i = 0; i < 5000; ++i) {
        std::string number = std::to_string(i);
        QuveloBoothContent& booth = catalogue.contents.emplace_back();
        booth.type = "PHOTO";
        booth.id = "booth-" + number;
        booth.title = "Picnic " + number;
        booth.maxUserCount = i % 7 + 1;
        booth.cameraType = {"closeup", i % 2 ? "full" : "knee"};
        booth.visibility = {"booth", "ar"};
        booth.thumbnail = "https://content.example.com/booths/" + number + "/front.png";
        booth.content = QuveloContent::Default("item-" + number, {"party", "k" + number, "summer"});
        booth.content->path = "https://content.example.com/assets/" + number + "#scene";
    }
    return engine::ToJson(catalogue).Write();
}

template <typename Function>
double Best(Function function) {
    double best = 1e9;
    for (int i = 0; i < 10; ++i) {
        auto begin = std::chrono::steady_clock::now();
        function();
        auto spent = std::chrono::steady_clock::now() - begin;
        best = std::min(best, std::chrono::duration<double, std::milli>(spent).count());
    }
    return best;
}

QuveloBoothContents Read(const std::string& text) {
    return engine::FromJson<QuveloBoothContents>(*engine::Json::Parse(text));
}

/// From the text to booths that can be found: at most four times what the JSON library alone takes.
void Ready(benchmark::State& state) {
    std::string text = Document();
    state.counters["MB"] = double(text.size()) / 1e6;
    for (auto _ : state) {
        double library = Best([&] { benchmark::DoNotOptimize(boost::json::parse(text)); });
        double ours = Best([&] { QuveloBoothContents::Set(Read(text)); });
        state.counters["ms"] = ours;
        state.counters["ofTheLibrary"] = ours / library;
        if (ours > 4 * library) state.SkipWithError("a document takes too long");
    }
}
BENCHMARK(Ready)->Iterations(1);

/// At most a tenth of reading the document.
void Filtering(benchmark::State& state) {
    std::string text = Document();
    for (auto _ : state) {
        double reading = Best([&] { QuveloBoothContents::Set(Read(text)); });
        QuveloBoothContents::Filter filter{.userCount = {true, true, true, true, false},
                                           .keywords = {"party", "beach"}};
        double ours = Best([&] { benchmark::DoNotOptimize(QuveloBoothContents::Search(filter)); });
        state.counters["ms"] = ours;
        state.counters["found"] = double(QuveloBoothContents::Search(filter).size());
        if (ours > reading / 10) state.SkipWithError("filtering takes too long");
    }
}
BENCHMARK(Filtering)->Iterations(1);

void Finding(benchmark::State& state) {
    QuveloBoothContents::Set(Read(Document()));
    for (auto _ : state) benchmark::DoNotOptimize(QuveloBoothContents::Find("booth-4999"));
}
BENCHMARK(Finding);

}  // namespace
