/*
 * Lets a member offer another in the same room a nickname, which is set once the other accepts.
 * The open offers are in one Questions object that the handlers share: making a name asks, and a
 * cancel, an answer or the timeout ends the question. Tell brings an answer or a timeout back to
 * the one who asked, and an accepted name is told to the room as well.
 */
#include "module/app/world-protocol/ServerCodes.h"
#include "servers/room/Questions.h"

using qwpb::DEAnswerMakeNickName;
using qwpb::DivisionEvent;
using RoomEvents::Event;

namespace {

using NickNames = Questions<std::string>;

void Tell(Rooms& rooms, const NickNames::Question& question,
          DEAnswerMakeNickName::EMakeNickNameAccept accept) {
    DivisionEvent event = Event(qwpb::ET_AnswerMakeNickName, question.to);
    auto& answer = *event.mutable_answermakenickname();
    answer.set_sender(question.to);
    answer.set_nickname(question.what);
    answer.set_accept(accept);
    rooms.TellOnly(question.from, event);
}

const ServerFeature nickNames([](Rooms& rooms) {
    // Shared ownership, because the three handlers below hold a copy of the pointer and outlast
    // this function.
    auto names = std::make_shared<NickNames>(
        rooms, [&rooms](const auto& late) { Tell(rooms, late, DEAnswerMakeNickName::EO_Timeout); });
    rooms.On(QWorld::MakeNickName, [&rooms, names](Rooms::Member& member, const auto& request) {
        using Answer = Rooms::Result<qwpb::ResMakeNickName>;
        Rooms::Member* other = rooms.Find(request.receiver());
        // The null test must come first, and Ask comes last so that no question is opened for
        // somebody who isn't in the room.
        if (!other || other->room != member.room ||
            !names->Ask(member.account, other->account, request.nickname())) {
            return Answer(engine::Error{ServerCodes::cantBeAsked, engine::RpcStatus::Unknown});
        }
        DivisionEvent event = Event(qwpb::ET_MakeNickName, member.account);
        event.mutable_makenickname()->set_sender(member.account);
        event.mutable_makenickname()->set_nickname(request.nickname());
        other->stream.Send(event);
        return Answer(qwpb::ResMakeNickName());
    });
    rooms.On(QWorld::CancelMakeNickName,
             [&rooms, names](Rooms::Member& member, const auto& request) {
                 auto question = names->TakeAsking(member.account);
                 // Having nothing to cancel counts as success, and nobody is told.
                 if (!question) return qwpb::ResCancelMakeNickName();
                 DivisionEvent event = Event(qwpb::ET_CancelMakeNickName, member.account);
                 event.set_reasoncancelmakenickname(request.reason());
                 for (const auto& one : {question->from, question->to}) rooms.TellOnly(one, event);
                 return qwpb::ResCancelMakeNickName();
             });
    rooms.On(QWorld::AnswerMakeNickName, [&rooms, names](Rooms::Member& member,
                                                         const auto& request) {
        using Answer = Rooms::Result<qwpb::ResAnswerMakeNickName>;
        // The question is taken out whether the answer is yes or no, so it can be answered once.
        auto question = names->TakeAsked(member.account);
        if (!question) {
            return Answer(
                engine::Error{ServerCodes::nickNameTakenBack, engine::RpcStatus::Unknown});
        }
        Tell(rooms, *question,
             request.accept() ? DEAnswerMakeNickName::EO_Accept : DEAnswerMakeNickName::EO_Decline);
        if (!request.accept()) return Answer(qwpb::ResAnswerMakeNickName());
        // The name is set on the member who answers, while makerid names the one who offered it.
        member.player.set_nickname(question->what);
        DivisionEvent event = Event(qwpb::ET_ChangeNickName, member.account);
        event.mutable_changednickname()->set_makerid(question->from);
        event.mutable_changednickname()->set_nickname(question->what);
        rooms.Tell(event);
        return Answer(qwpb::ResAnswerMakeNickName());
    });
    rooms.Relay(QWorld::DeleteNickName, qwpb::ET_DeleteNickName,
                [](auto& member, auto&, auto&) { member.player.clear_nickname(); });
});

}  // namespace
