/*
 * Lets two members of a room talk in private: one asks, the other accepts or declines, and either
 * side may take the question back or end the talk. An open question is kept in `questions_`; an
 * accepted one becomes a `Partner` note on both members and a busy mark, so the two notes are set
 * and cleared together. The handlers at the end share one `Talks` through a shared pointer.
 */
#include "module/app/world-protocol/ServerCodes.h"
#include "servers/room/Partner.h"
#include "servers/room/Questions.h"

using qwpb::DEAnswerOneToOne;
using qwpb::DivisionEvent;
using RoomEvents::Event;

namespace {

struct Nothing {};

class Talks {
public:
    // A question that gets no answer in time reaches the asker as an answer from the one asked,
    // with `EO_Timeout`. The callback keeps `this`, so a `Talks` must stay where it was made.
    explicit Talks(Rooms& rooms)
        : rooms_(rooms), questions_(rooms, [this](const auto& late) {
              Tell(late.from, late.to, DEAnswerOneToOne::EO_Timeout);
          }) {}

    bool Ask(Rooms::Member& host, const std::string& receiver) {
        Rooms::Member* guest = rooms_.Find(receiver);
        if (!guest || guest->room != host.room) return false;
        // One of the two being in a talk is enough to refuse, as a note holds a single partner.
        if (!host.Note<Partner>().empty() || !guest->Note<Partner>().empty()) return false;
        // The question is recorded before the guest hears of it, so that what is sent can be
        // answered.
        if (!questions_.Ask(host.account, receiver, {})) return false;
        DivisionEvent event = Event(qwpb::ET_OneToOne, host.account);
        event.mutable_onetoone()->set_sender(host.account);
        guest->stream.Send(event);
        return true;
    }
    /// False when nobody waits for it any more.
    bool Answer(Rooms::Member& guest, bool accepts) {
        auto question = questions_.TakeAsked(guest.account);
        Rooms::Member* host = question ? rooms_.Find(question->from) : nullptr;
        if (!host) return false;
        Tell(host->account, guest.account,
             accepts ? DEAnswerOneToOne::EO_Accept : DEAnswerOneToOne::EO_Decline);
        // A refusal ends here; the notes and busy marks below belong to an accepted talk only.
        if (!accepts) return true;
        host->Note<Partner>().assign(guest.account);
        guest.Note<Partner>().assign(host->account);
        for (Rooms::Member* one : {host, &guest}) {
            rooms_.SetBusy(*one, qwpb::RoomPlayer_Busy_B_OneToOne);
        }
        return true;
    }
    /// Both sides hear these.
    void Cancel(const std::string& account, qwpb::CancelReason reason) {
        // The account may be the one who asked or the one who was asked; the asking side is tried
        // first.
        auto question = questions_.TakeAsking(account);
        if (!question) question = questions_.TakeAsked(account);
        if (!question) return;
        DivisionEvent event = Event(qwpb::ET_CancelOneToOne, account);
        event.set_reasoncancelonetoone(reason);
        for (const auto& one : {question->from, question->to}) rooms_.TellOnly(one, event);
    }
    void Quit(Rooms::Member& member) {
        std::string partner = member.Note<Partner>();
        if (partner.empty()) return;
        DivisionEvent event = Event(qwpb::ET_QuitOneToOne, member.account);
        Rooms::Member* sides[] = {&member, rooms_.Find(partner)};
        for (Rooms::Member* one : sides) {
            // The partner may not be found; the member's own side is ended all the same.
            if (!one) continue;
            one->Note<Partner>().clear();
            one->stream.Send(event);
        }
        // A second pass, so that both notes are empty before either busy mark ends.
        for (Rooms::Member* one : sides) {
            if (one) rooms_.EndBusy(*one, qwpb::RoomPlayer_Busy_B_OneToOne);
        }
    }

private:
    void Tell(const std::string& host, const std::string& guest,
              DEAnswerOneToOne::EOneToOneAccept accept) {
        DivisionEvent event = Event(qwpb::ET_AnswerOneToOne, guest);
        event.mutable_answeronetoone()->set_sender(guest);
        event.mutable_answeronetoone()->set_accept(accept);
        rooms_.TellOnly(host, event);
    }

    Rooms& rooms_;
    Questions<Nothing> questions_;
};

const ServerFeature oneToOne([](Rooms& rooms) {
    auto talks = std::make_shared<Talks>(rooms);
    rooms.On(QWorld::AskOneToOne, [talks](Rooms::Member& member, const auto& request) {
        // Held as a `Result` so that both branches below have one type. An absent guest and a busy
        // one get the same error.
        Rooms::Result<qwpb::ResAskOneToOne> busy =
            engine::Error{ServerCodes::cantBeAsked, engine::RpcStatus::Unknown};
        return talks->Ask(member, request.receiver()) ? qwpb::ResAskOneToOne() : busy;
    });
    rooms.On(QWorld::AnswerOneToOne, [talks](Rooms::Member& member, const auto& request) {
        Rooms::Result<qwpb::ResAnswerOneToOne> late =
            engine::Error{ServerCodes::talkTakenBack, engine::RpcStatus::Unknown};
        return talks->Answer(member, request.accept()) ? qwpb::ResAnswerOneToOne() : late;
    });
    rooms.On(QWorld::CancelOneToOne, [talks](Rooms::Member& member, const auto& request) {
        talks->Cancel(member.account, request.reason());
        return qwpb::ResCancelOneToOne();
    });
    rooms.On(QWorld::QuitOneToOne, [talks](Rooms::Member& member, const auto&) {
        talks->Quit(member);
        return qwpb::ResQuitOneToOne();
    });
    rooms.OnReset([talks](Rooms::Member& member) {
        // An open question and a running talk are ended separately; each call returns early if it
        // finds nothing to end.
        talks->Cancel(member.account, qwpb::CR_Cancel);
        talks->Quit(member);
    });
});

}  // namespace
