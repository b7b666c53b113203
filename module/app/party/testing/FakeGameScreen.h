/*
 * Takes the place of a game's screen and notes what it is told to show or hide as short texts in
 * told, in the order of the calls, for tests to compare.
 */
#pragma once

#include "engine/base/Format.h"
#include "engine/scene/Component.h"
#include "module/app/party/game/IGameScreen.h"

namespace QuveloParty {

/// Writes down what a game shows.
class FakeGameScreen : public engine::Component, public IGameScreen {
public:
    std::vector<std::string> told;

    float Fade(bool show) override {
        told.emplace_back(show ? "covered" : "uncovered");
        return 0;
    }
    void ShowTip(const std::string& text) override {
        // An empty text means that the tip goes away: "" is noted as "no tip", "Jump" as "tip
        // Jump".
        told.push_back(text.empty() ? "no tip" : "tip " + text);
    }
    void ShowTime(std::optional<int> seconds) override {
        // Zero is still a time and is noted as "time 0"; a missing value gives "no time".
        told.push_back(seconds ? "time " + std::to_string(*seconds) : "no time");
    }
    void UpdateScore(int slot, const std::string& score) override {
        told.push_back(engine::Format("score {0} {1}", slot, score));
    }
    void ShowGameResult(const qwpb::DEPartyGameResult& /*result*/) override {
        told.emplace_back("result");
    }
    void HideGameResult() override { told.emplace_back("no result"); }
    engine::SceneObject& Root() override { return Object(); }
};

}  // namespace QuveloParty
