#pragma once

#include <list>
#include <vector>

#include "engine/ui/Label.h"
#include "module/app/party/hub/PartyGamePlayerRegistry.h"
#include "module/app/room-common/PoolSlot.h"
#include "module/app/world-protocol/Forward.h"

namespace QuveloParty {

/// How a game ended: the players on stands before a camera of their own, each with its rank. The stands are far away
/// from whatever is played.
class GameResultView : public engine::Component {
public:
    /// Camera and stands.
    engine::Ref<engine::SceneObject> root;
    /// By slot, as the next two.
    std::vector<engine::Ref<engine::SceneObject>> quveloRoot;
    std::vector<engine::Ref<engine::SceneObject>> rankPanel;
    std::vector<engine::Ref<engine::Label>> textRank;

    void Show(const qwpb::DEPartyGameResult& result);
    void Hide();

    /// Each rank stands at its player's place.
    void OnLateFrame() override;

private:
    engine::Routine ShowRank(size_t slot, int rank, engine::Ref<QuveloLoadingContainer> player);
    static engine::Routine PlaySounds();

    /// For each winner.
    std::list<VezeZurozu::Net::PoolSlot> stars_;
};

}  // namespace QuveloParty
