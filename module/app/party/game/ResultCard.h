#pragma once

#include <span>
#include <string>

#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "module/QUVELO.GUI/shapes/RoundedRectangle.h"
#include "module/app/room-common/PoolSlot.h"

namespace QuveloParty {

/// A player's card on a game's own board: a picture, and how it ended. Derive for more.
class ResultCard : public engine::Component {
public:
    engine::Ref<RoundedRectangle> capture;
    /// Marks the user's own.
    engine::Ref<engine::SceneObject> cursor;
    /// Nobody is there any more.
    engine::Ref<engine::SceneObject> exit;
    engine::Ref<engine::SceneObject> rank;
    engine::Ref<engine::Label> rankText;

    void SetCapture(engine::Shared<engine::Texture> texture);
    void SetLocalPlayer(bool isLocal) const;
    /// Nobody is in that place; says so where somebody was.
    void ShowExit(int slot) const;
    /// The first one gets a burst of stars.
    void ShowRank(int rankValue);
    virtual void Clear();

    /// "1st" to "4th", else "".
    static std::string GetRankText(int rankValue);
    /// Two rows of cards, or one on a screen that is held wide, so large that they fit.
    static void Fit(engine::GridLayout& grid, std::span<const engine::Ref<ResultCard>> cards);

private:
    engine::Routine Celebrate();

    VezeZurozu::Net::PoolSlot stars_;
};

}  // namespace QuveloParty
