#pragma once

#include <string>
#include <vector>

#include "engine/scene/SceneObject.h"

/// Bubbles that teach a screen's controls. Each points at one until it has been pressed, or was closed: then it has been
/// seen for good. There is one at a time.
class ToolTipManager : public engine::Component {
public:
    struct Item {
        /// Of the text, and of whether it has been seen.
        std::string key;
        engine::Ref<engine::SceneObject> target;
        /// What it teaches to press, when that isn't the target.
        engine::Ref<engine::SceneObject> button;
        /// Above its target.
        bool isUp = true;
        /// A long press on the target counts too.
        bool useLongPress = false;
        /// It goes by itself after so many seconds, or with the next touch anywhere; 0: it doesn't.
        float seconds = 0;
        /// Offered when this one has gone.
        int nextItemIndex = -1;
    };
    std::vector<Item> guideMesssageBoxes;
    /// Copied into its parent: "Text", and the tails "Up" and "Down".
    engine::Ref<engine::SceneObject> bubble;

    /// Unless it has been seen.
    void ShowIfNeed(int index);
    /// Also for an item that there isn't.
    bool CheckEverSeen(int index) const;
    void SetTarget(int index, engine::SceneObject& target);
    /// If it is this one that shows.
    void CloseGuide(int index);
    void CloseToolTip();

    void OnCreate() override { bubble->SetActive(false); }

private:
    /// Gives what it offers next, or -1.
    int Drop();
    void Place(engine::SceneObject& made, const Item& item) const;
    void ListenTo(const Item& item, engine::SceneObject& made);

    engine::Ref<engine::SceneObject> shown_;
    int shownIndex_ = -1;
};
