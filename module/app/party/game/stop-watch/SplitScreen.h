#pragma once

#include <array>
#include <vector>

#include "engine/graphics/Camera.h"
#include "module/app/party/game/ResultCard.h"

namespace QuveloParty::StopWatch {

/// One player, as a camera of his own sees him.
class ResultFrame : public ResultCard {
public:
    /// Who didn't stop the watch.
    engine::Ref<engine::SceneObject> failPanel;

    void ShowFail() const { failPanel->SetActive(true); }
    /// Also says something of who has no place.
    void ShowRank(int rankValue);
    void Clear() override;
};

/// All players side by side, alive.
class SplitScreen : public engine::Component {
public:
    engine::Ref<engine::GridLayout> gridLayout;
    /// By slot, as the next.
    std::vector<engine::Ref<ResultFrame>> resultFrames;
    /// They draw only while the screen is open.
    std::vector<engine::Ref<engine::Camera>> cameras;

    void Open();
    void Close();
    ResultFrame& Frame(int slot) const { return *resultFrames.at(size_t(slot)); }

    void OnDisable() override { Close(); }
};

}  // namespace QuveloParty::StopWatch
