/*
 * Plays one visitor of a game server for whoever feeds it lines. Do splits a line into a verb and
 * the rest and calls the matching request; Enter subscribes to the room's events through Listen
 * and then asks for the room. From then on lines are kept in waiting_ until the visitor's own
 * arrival is reported or the request fails, and DoWhatWaited carries them out in order. OnFrame
 * keeps events flowing, and the handlers turn them into lines for tell_.
 */
#include "tools/visit-room/Visit.h"

#include "engine/base/Format.h"

#include "engine/base/Text.h"
#include "engine/scene/Waits.h"
#include "engine/world/World.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/connection/BlockUserRegistry.h"
#include "module/app/world-network/connection/ServiceLayer.h"
#include "module/app/world-network/events/MemberEvents.h"
#include "module/app/world-network/events/MoveEvent.h"
#include "module/app/world-network/events/SocialEvents.h"
#include "module/app/world-protocol/qw.pb.h"

using namespace VezeZurozu::Net;
using namespace VezeZurozu::Net::World;

Visit::Visit(const std::string& address, const std::string& account, Tell tell)
    : tell_(std::move(tell)),
      account_(account),
      visitor_{.avatar = "{}", .name = account},
      dispatcher_(engine::Make<StreamDispatcher>()) {
    Account::SetId(account);
    BlockUserRegistry::Set({});
    dispatcher_->serverSetting = engine::Make<ServerSetting>();
    if (!dispatcher_->serverSetting->Parse(address + ",test")) tell_("no address: " + address);
    dispatcher_->OnEnable();
    engine::Every(scope_, 0, [this](float) { OnFrame(); });
}

void Visit::Do(const std::string& line) {
    // Holds for every verb, "end" and "leave" too, so input that arrives all at once keeps its
    // order.
    if (isEntering_) return waiting_.push_back(line);
    std::string verb = line.substr(0, line.find(' '));
    // A verb alone, like "leave", has 5 letters, and starting at 6 would throw; min makes the rest
    // empty instead.
    std::string rest = line.substr(std::min(line.size(), verb.size() + 1));
    if (verb == "enter") return Enter(rest);
    // Only remembered here and sent with the next "enter". An empty badge takes the official mark
    // away again.
    if (verb == "wear" || verb == "badge") {
        (verb == "wear" ? visitor_.avatar : visitor_.badge) = rest;
        visitor_.official = !visitor_.badge.empty();
        return;
    }
    if (verb == "say") return ChatEvent::Send(rest);
    // As typed on one line.
    const std::string lines = engine::Text::Replace(rest, "\\n", "\n");
    if (verb == "profile") {
        dispatcher_->rpcManager().SetProfile(lines);
        return;
    }
    if (verb == "notice") {
        dispatcher_->rpcManager().SetNotice(visitor_.name, lines);
        return;
    }
    if (verb == "ask") {
        AskOneToOneEvent::Send(rest);
        return;
    }
    if (verb == "end") {
        // What was said last is still on its way.
        engine::After(scope_, 0.5, engine::World::Quit);
        return;
    }
    if (verb == "leave") {
        dispatcher_->rpcManager().Exit();
        return;
    }
    auto numbers = engine::Text::Split(rest, ' ');
    // All other verbs have returned by now, so whatever is not a move with exactly two parts is
    // told as not understood. A part that is no number counts as 0: "move a 2" goes to x 0, z 2.
    if (verb != "move" || numbers.size() != 2) return tell_("what is \"" + line + "\"?");
    auto coordinate = [&](size_t at) { return engine::Text::Read<float>(numbers[at]).value_or(0); };
    MoveSample sample;
    // On no ground that moves both are the same.
    sample.world = sample.local = {coordinate(0), 0, coordinate(1)};
    dispatcher_->QueryEvent<MoveEvent>()->Send(sample);
}

void Visit::Enter(const std::string& room) {
    // Handlers and the flag are in place before the request, so an answer finds both ready,
    // however soon it comes.
    Listen();
    isEntering_ = true;
    dispatcher_->EnterRoom("", room, qwcommonpb::RoomPlayType_Enum_Player, visitor_,
                           [this](const engine::RpcStatus& status) {
                               // Success only means that the room has been asked.
                               if (status.Success()) return;
                               tell_(engine::Format("failed {0} {1}", status.code, status.detail));
                               DoWhatWaited();
                           });
}

void Visit::DoWhatWaited() {
    // The flag goes first, or Do would put each line back. The list is emptied before the loop as
    // well: if one of the lines is another "enter", those after it gather in the fresh list and
    // wait for that room.
    isEntering_ = false;
    for (const std::string& line : std::exchange(waiting_, {})) Do(line);
}

void Visit::Listen() {
    // Each Enter adds the handlers below again. Without closing the channels first, a second room
    // would have everything told twice.
    for (const auto& channel : dispatcher_->events) channel->Close();
    dispatcher_->QueryEvent<RoomInfoEvent>()->handler.Add(scope_, [this](const auto* room) {
        if (room) tell_("room " + room->id());
    });
    dispatcher_->QueryEvent<PlayerEvent>()->handler.Add(
        scope_, [this](const std::string& user, const RoomMember* member, double, bool) {
            if (!member) return;
            others_.insert(user);
            tell_("there is " + user);
        });
    dispatcher_->QueryEvent<EnterEvent>()->handler.Add(scope_,
                                                       [this](const RoomMember& member, double) {
                                                           // The visitor's own account is added too. "enter" is
                                                           // told before the waiting lines run, so the record
                                                           // shows the arrival ahead of what was said.
                                                           others_.insert(member.id);
                                                           tell_("enter " + member.id);
                                                           if (member.id == account_)
                                                               DoWhatWaited();
                                                       });
    dispatcher_->QueryEvent<MoveEvent>()->handler.Add(
        scope_, [this](const std::string&, auto, const MoveSample& sample, double) {
            tell_(engine::Format("move {0} {1}", sample.world.x, sample.world.z));
        });
    dispatcher_->QueryEvent<ChatEvent>()->handler.Add(
        scope_, [this](const std::string& sender, const std::string& text) {
            tell_("say " + sender + ": " + text);
        });
    dispatcher_->QueryEvent<ExitEvent>()->handler.Add(
        scope_, [this](const std::string& user, int reason) {
            // From now on OnFrame no longer asks for this user's moves.
            others_.erase(user);
            tell_(engine::Format("exit {0} {1}", user, reason));
        });
}

void Visit::OnFrame() {
    dispatcher_->DispatchFrame();
    auto* moves = dispatcher_->QueryEvent<MoveEvent>();
    // Moves are raised user by user, so only those in others_ are heard. The loop goes over a copy
    // because a handler may change the set meanwhile.
    for (const std::string& other : std::set(others_)) moves->RaiseNextEvent(other);
}
