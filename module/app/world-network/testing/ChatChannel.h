#pragma once

#include "module/app/world-network/connection/StreamEvent.h"
#include "module/app/world-protocol/qw.pb.h"

namespace VezeZurozu::Net {

/// The smallest channel, for tests of what carries events: sender and text of a chat line.
class ChatChannel : public StreamEventHandler<const std::string&, const std::string&> {
public:
    std::span<const qwpb::EventType> Types() const override {
        static constexpr qwpb::EventType types[] = {qwpb::ET_Chat};
        return types;
    }
    void Open() override { ++opened; }

    static qwpb::DivisionEvent Said(const std::string& sender, const std::string& text) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_Chat);
        event.set_sender(sender);
        event.set_chat(text);
        return event;
    }

    int opened = 0;

protected:
    void Take(const qwpb::DivisionEvent& event) override {
        Tell(event.sender(), event.sender(), event.chat());
    }
};

}  // namespace VezeZurozu::Net
