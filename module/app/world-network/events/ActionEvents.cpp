/*
 * Sorts actions from effects by the form of their key, passes effects to the listeners of their
 * target alone, and keeps the last look so that repeats stay off the network.
 */
#include "module/app/world-network/events/ActionEvents.h"

#include "module/app/world-network/events/ChannelRow.h"

using namespace VezeZurozu::Net;
using namespace VezeZurozu::Net::World;

void ActionEvent::Close() {
    StreamEventHandler::Close();
    effects_.clear();
}

WORLD_CHANNEL(ActionEvent, qwpb::ET_Action) {
    const qwpb::Action& action = event.actiondata();
    if (!ActionEffect::Is(action.key())) {
        return Tell(event.sender(), event.sender(),
                    {.key = action.key(), .playTime = action.time(), .sentTime = event.ts()});
    }
    auto effect = ActionEffect::Parse(action.key());
    // find instead of EffectsOn, which would add an entry for a target that nobody listens to. A
    // key that can't be parsed counts as no hit.
    auto hit = effect ? effects_.find(effect->target) : effects_.end();
    if (hit != effects_.end()) hit->second.Raise(*effect);
}

void LookAtEvent::Close() {
    StreamEventHandler::Close();
    last_.reset();
}

WORLD_CHANNEL(LookAtEvent, qwpb::ET_LookAt) {
    Tell(event.sender(), event.sender(), event.lookat().target(), event.lookat().detail());
}

Sent<qwpb::ResLookAt> LookAtEvent::Send(const std::string& target, qwpb::EnumLookDetail detail) {
    std::pair look(target, detail);
    if (last_ == look) return {};
    last_ = look;
    auto sent = Ask(&RpcManager::ChangeLookAt, target, detail);
    // After an error the same look may be sent again.
    sent.Then(*this, {}, [this](const auto&, const auto&) { last_.reset(); });
    return sent;
}
