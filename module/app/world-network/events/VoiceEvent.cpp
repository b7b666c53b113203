/*
 * Carries voice packets between the room's members. Incoming ones arrive as events of the room,
 * while the user's own go out on a side stream that Open starts and Close ends. The base class
 * does the work, and VoiceEventOver supplies the connection of a world or a party.
 */
#include "module/app/world-network/events/VoiceEvent.h"

#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/events/ChannelRow.h"
#include "module/app/world-protocol/Requests.h"

using namespace VezeZurozu::Net;

CHANNEL_OF_BOTH(VoiceEvent)

CHANNEL_ROW(VoiceEventBase, qwpb::ET_Voice) { Tell(event.sender(), event.sender(), event.voice()); }

void VoiceEventBase::Open() {
    stream_.Open([this](StreamEnded ended) { return OpenStream(std::move(ended)); },
                 [this] { onReopened.Raise(); });
    // The id is read once for each opening and goes with every packet until the next one.
    sender_ = Account::id();
}
void VoiceEventBase::Close() {
    StreamEventHandler::Close();
    stream_.Close();
    // The base class can't know this event, so it is cleared here; listeners must add themselves
    // again after a reopening.
    onReopened.Clear();
}

void VoiceEventBase::SendVoiceData(const std::string& voiceData, const std::string& receiver) {
    // The flag tells voice, false, from control data, true; both share one kind of request.
    stream_.WriteFleeting(Requests::Voice(voiceData, false, receiver, sender_));
}
void VoiceEventBase::SendControlData(const std::string& controlData, const std::string& receiver) {
    stream_.Write(Requests::Voice(controlData, true, receiver, sender_));
}
void VoiceEventBase::SendVoiceState(const std::string& userId, bool listen) {
    if (!stream_) return;
    qwpb::ReqEnableListen request;
    qwpb::ListenTo& state = *request.add_listentolist();
    state.set_accountid(userId);
    state.set_listen(listen);
    ChangeVoiceStates(request);
}

template <typename Manager>
RequestStream<qwpb::ReqVoice> VoiceEventOver<Manager>::OpenStream(StreamEnded ended) const {
    auto* manager = Static<Manager>::instance();
    // Without a manager there is no connection, and the side stream gets an empty stream.
    return manager ? manager->Voice(std::move(ended)) : RequestStream<qwpb::ReqVoice>();
}
template <typename Manager>
void VoiceEventOver<Manager>::ChangeVoiceStates(const qwpb::ReqEnableListen& request) const {
    Ask(&Manager::ChangeVoiceStates, request);
}
// The template's methods are defined in this file, so both kinds must be instantiated here for
// other files to link.
template class VezeZurozu::Net::VoiceEventOver<World::RpcManager>;
template class VezeZurozu::Net::VoiceEventOver<Party::RpcManager>;
