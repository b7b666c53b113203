/*
 * Times Json against bare boost::json on one generated text, once for parsing and once for
 * writing, and fails a benchmark when Json needs more than 1.5 times as long. Catalogue builds the
 * text through Json itself. Each benchmark then lets Best measure the library and Json one after
 * the other in the same process, and Hold turns the two times into counters and a verdict.
 */
#include "engine/base/Json.h"

#include <benchmark/benchmark.h>

#include <boost/json.hpp>
#include <chrono>
#include <string>

namespace engine {
namespace {

/// A catalogue of 5 MB.
std::string Catalogue() {
    Json items = Json::List();
    for (int i = 0; i < 17'000; ++i) {
        Json item = Json::Object();
        item.Set("id", 1'000'000 + i)
            .Set("name", "모자 " + std::to_string(i))
            .Set("on", i % 3 == 0);
        item.Set("picture",
                 "https://content.example.com/items/" + std::to_string(i) + "/front.png");
        // The added 0.1 keeps every price fractional, 1.6 for i = 3, so the text holds doubles and
        // not only whole numbers.
        item.Set("price", 0.5 * i + 0.1).Set("limit", nullptr).Set("line", "first\n\"second\"");
        item.Set("tags", Json::List().Add("summer").Add("new").Add("hat"));
        item.Set("color",
                 Json::Object().Set("r", 0.25).Set("g", 0.125F).Set("b", 1).Set("a", 0.7F));
        items.Add(std::move(item));
    }
    return Json::Object().Set("items", std::move(items)).Write();
}

template <typename Function>
double Best(Function function) {
    double best = 1e9;
    for (int i = 0; i < 15; ++i) {
        auto begin = std::chrono::steady_clock::now();
        function();
        // The shortest of 15 runs counts, as interruptions by the system can only lengthen a run.
        best = std::min(
            best, std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count());
    }
    return best;
}

/// Fails when it takes more than one and a half times as long as the library alone.
void Hold(benchmark::State& state, double ours, double library) {
    state.counters["ms"] = ours * 1000;
    state.counters["ofTheLibrary"] = ours / library;
    if (ours > 1.5 * library) {
        state.SkipWithError((std::to_string(ours / library) + " times the library").c_str());
    }
}

void Reading(benchmark::State& state) {
    std::string text = Catalogue();
    for (auto _ : state) {
        double library = Best([&] { benchmark::DoNotOptimize(boost::json::parse(text)); });
        Hold(state, Best([&] { benchmark::DoNotOptimize(Json::Parse(text)); }), library);
    }
}
// One iteration is enough, since Best already repeats each side 15 times.
BENCHMARK(Reading)->Iterations(1);

void Writing(benchmark::State& state) {
    std::string text = Catalogue();
    boost::json::value bare = boost::json::parse(text);
    Json json = *Json::Parse(text);
    for (auto _ : state) {
        double library = Best([&] { benchmark::DoNotOptimize(boost::json::serialize(bare)); });
        Hold(state, Best([&] { benchmark::DoNotOptimize(json.Write()); }), library);
    }
}
BENCHMARK(Writing)->Iterations(1);

}  // namespace
}  // namespace engine
