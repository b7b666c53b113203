/*
 * Lets the user pick what is wrong with a person's words or with a map, and sends the report to
 * two receivers one after the other. Show stores the report, and Refresh redraws the labels and
 * buttons from the fields whenever one of them changes. Send runs TellService and then TellWorlds,
 * remembers which of them took the report, and closes the popup only when both did. The caller
 * then learns through the stored callback whether the user is to be blocked as well.
 */
#include "module/app/world/people/WorldUserReportPopup.h"

#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/ui/Layout.h"
#include "module/QUVELO.API/AskUntilAnswered.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/WorldRoutes.h"
#include "module/QUVELO.API/session/FollowRequests.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/QUVELO.Common/text/Strings.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/room-common/IRoomErrors.h"
#include "module/app/room-common/Misc.h"
#include "module/app/room-common/RoomFeature.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world-network/rpc/PartyRpcManager.h"
#include "module/app/world-protocol/ServerCodes.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/chat/AskText.h"
#include "module/app/world/lobby/WorldSelectTextPopup.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::WorldUserReportPopup, "QuveloWorld.WorldUserReportPopup",
                 suspectNameText, categoryText, reportBodyText, reportButton, blockButton)
ENGINE_CALLS(QuveloWorld::WorldUserReportPopup, OnClickOpenCategory, OnClickTextEdit, OnClickReport,
             OnClickReportAndBlock)

namespace QuveloWorld {

namespace Service = Quvelo::Services::QuveloServiceManager;
using engine::RpcStatus;
using MasterData::WorldLocalization;
using Quvelo::Services::RequestParameters;
using VezeZurozu::Net::OnRpcException;
using VezeZurozu::Net::UserReportData;

namespace {

RequestParameters Person(const UserReportData::User& user) {
    return {{"id", user.id}, {"name", user.name}};
}

}  // namespace

// --- What is wrong ---------------------------------------------------------------------------------

std::span<const WorldUserReportPopup::Category> WorldUserReportPopup::Categories() const {
    // The tables are static because the returned span only points to them. category_ is an index
    // into them, so the order ties the text that is shown to the reason that is sent.
    static constexpr Category people[] = {
        {"REPORT_REASON_1", "사칭, 거짓 정보 및 허위사실 유포"},
        {"REPORT_REASON_2", "욕설, 비난, 차별, 저격, 정치/사회적 갈등 조장"},
        {"REPORT_REASON_3", "도배, 홍보/광고 행위"},
        {"REPORT_REASON_4", "만남을 목적으로 한 이용"},
        {"REPORT_REASON_5", "수위가 높은 음란성 발언"},
        {"REPORT_REASON_6", "살인/폭력/성적 위협 발언"},
        {"REPORT_REASON_7", "자살 및 우울증, 테러 모의 및 범죄"},
        {"REPORT_REASON_8", "기타 - 이용약관 위배"}};
    static constexpr Category maps[] = {{"QW_Report_Category_Contents", "맵 내 부적절한 콘텐츠"},
                                        {"QW_Report_Category_Bug", "맵 내 치명적인 버그"},
                                        {"QW_Report_Category_Name", "부적절한 맵 이름"},
                                        {"QW_Report_Category_Screenshot", "부적절한 스크린샷"},
                                        {"QW_Report_Category_Description", "부적절한 맵 설명문구"}};
    // The arrays differ in length, eight against five, so one side is made a span by hand to give
    // both branches a common type.
    return IsMap() ? std::span<const Category>(maps) : people;
}

void WorldUserReportPopup::Show(UserReportData report, bool isParty, Sent sent) {
    report_ = std::move(report);
    isParty_ = isParty;
    sent_ = std::move(sent);
    // Made once for each Show, so that a report sent again after a failure carries the same id.
    if (report_.kind != UserReportData::Kind::Notice) id_ = engine::Random::Id();
    blockButton->Object().SetActive(!IsMap());
    std::string name = report_.suspect.name;
    // A map has no suspect's name. Its code stands there instead, or a common text when the code
    // begins with "map/".
    if (IsMap()) {
        name = report_.mapCode.starts_with("map/")
                   ? WorldLocalization::Get("QW_Lobby_Mapinfo_officialmapid")
                   : report_.mapCode;
    }
    suspectNameText->text = Strings::EscapeLinebreak(name);
    Refresh();
}

void WorldUserReportPopup::Refresh() {
    categoryText->text = WorldLocalization::Get(Categories()[size_t(category_)].textKey);
    // The prompt only goes into the label. report_.contents stays empty, so the prompt is never
    // sent as the user's words.
    bool isAsked = IsMap() && report_.contents.empty();
    reportBodyText->text =
        isAsked ? WorldLocalization::Get("QW_Report_DefaultText") : report_.contents;
    constexpr float width = 492, edge = 24, highest = 262;
    // The box grows with its text up to a limit: a text 100 high gives 124, one 300 high gives 262
    // and not 324.
    reportBodyText->Object().Parent()->Get<engine::LayoutElement>()->preferred.y =
        std::min(reportBodyText->PreferredSize(width).y + edge, highest);
    reportButton->interactable = blockButton->interactable = !isSending_;
}

// The texts go in with the order of Categories(), so the index that comes back can be stored as it
// is. Without a choice the earlier category stays.
engine::Routine WorldUserReportPopup::PickCategory() {
    std::vector<std::string> texts;
    for (const Category& each : Categories()) texts.push_back(WorldLocalization::Get(each.textKey));
    auto* popup = Create<WorldSelectTextPopup>();
    if (!popup) co_return;
    popup->Show("QW_Report_Category", std::move(texts), category_);
    std::optional<int32_t> choice = co_await popup->Ask();
    if (choice) category_ = *choice;
    Refresh();
}

// For a person the body shows the words that came with the report, and those can't be changed
// here.
void WorldUserReportPopup::OnClickTextEdit() {
    if (IsMap()) Start(EditText());
}

engine::Routine WorldUserReportPopup::EditText() {
    constexpr int longest = 100;
    std::optional<std::string> text =
        co_await AskText({.text = report_.contents,
                          .placeholder = WorldLocalization::Get("QW_Report_DefaultText"),
                          .severalLines = true,
                          .limit = longest});
    // No answer keeps the old text. An empty answer does replace it, and then Refresh shows the
    // prompt again.
    if (text) report_.contents = *text;
    Refresh();
}

// --- Sending it ------------------------------------------------------------------------------------

engine::Routine WorldUserReportPopup::Send(bool blocks) {
    // The flag is set before the first co_await, so a second press ends here while the first is
    // still under way.
    if (isSending_) co_return;
    // The block itself is left to sent_, which is called only after the report is out. A full list
    // therefore has to stop everything before the first request.
    if (blocks && VezeZurozu::Net::BlockUserRegistry::IsFull()) {
        OnRpcException()({RpcStatus::Unknown, ServerCodes::blockListFull, {}}, "BlockUser");
        co_return;
    }
    isSending_ = true;
    Refresh();
    // The second receiver is asked even when the first one failed. If only TellWorlds fails, the
    // next press skips TellService and repeats TellWorlds alone.
    if (!serviceKnows_) serviceKnows_ = co_await TellService();
    if (!worldsKnow_) worldsKnow_ = co_await TellWorlds();
    const bool isDone = serviceKnows_ && worldsKnow_;
    // Cleared before the result is looked at, so that the buttons work again after a failure too.
    isSending_ = false;
    Refresh();
    if (!isDone) {
        // It stays open, to be sent again.
        WorldToast::Show(TOAST_PRESET::ERROR, "COMMON_ERROR_NETWORK");
        co_return;
    }
    Close();
    // Has to hold a function, as calling an empty std::function throws.
    sent_(blocks);
}

// Gives true once the service has answered, even with a refusal. Only a network error or a missing
// answer leaves the report to be sent again.
engine::RoutineOf<bool> WorldUserReportPopup::TellService() {
    using VezeZurozu::Net::Misc;
    // Holds only what there is: an empty region, map code, map id or chat list gets no entry at
    // all.
    RequestParameters meta;
    std::string region = isParty_ ? "" : World::Connector::ReferrerRegion();
    if (!region.empty()) meta.emplace_back("region", region);
    if (!report_.chats.empty()) {
        std::vector<RequestParameters> chats;
        for (const auto& chat : report_.chats)
            chats.push_back({{"user", Person(chat.user)}, {"message", chat.message}});
        meta.emplace_back("chatMessages", chats);
    }
    if (!report_.mapCode.empty()) meta.emplace_back("mapCode", report_.mapCode);
    if (!report_.mapId.empty()) meta.emplace_back("mapId", report_.mapId);
    // The kind is cast by its number, so UserReportData::Kind and qwpb::ReportType have to keep
    // the same values.
    std::string_view category = Misc::GetReportTypeString(qwpb::ReportType(int(report_.kind)));
    // Being in a party is tested before the kind, so a report from there goes out as "Party" with
    // a fixed category, whatever it is about.
    auto answer = Service::UserReport(
        {{"service", isParty_  ? "Party"
                     : IsMap() ? "Map"
                               : "QW"},
         {"language", QuveloService::LanguageCode()},
         {"reporter", QuveloUserInfo::Instance().userId},
         {"suspect", report_.suspect.id},
         {"category", isParty_ ? std::string("일반채팅") : std::string(category)},
         {"reason", Categories()[size_t(category_)].reason},
         {"contents", report_.contents},
         {"meta", meta}});
    co_await answer;
    // What it refuses once it refuses always.
    co_return !answer.isNetworkError() && !IsUnanswered(answer);
}

// Takes one of two ways with the same data: the service outside parties, the party's own server
// inside. Unlike in TellService, a refusal counts as a failure here, and the next press tries
// again.
engine::RoutineOf<bool> WorldUserReportPopup::TellWorlds() {
    const char* reason = Categories()[size_t(category_)].reason;
    const auto& suspect = report_.suspect;
    auto kind = int32_t(report_.kind);
    if (!isParty_) {
        auto answer = Service::Report(kind, id_, suspect.id, suspect.name, reason);
        co_await answer;
        co_return answer.isSuccess();
    }
    auto* server = Static<VezeZurozu::Net::Party::RpcManager>::Instance();
    // Without the party's manager nothing can be sent. The popup stays open, as after any other
    // failure.
    if (!server) co_return false;
    auto answer =
        co_await server->Report(qwpb::ReportType(kind), id_, suspect.id, suspect.name, reason);
    co_return bool(answer);
}

}  // namespace QuveloWorld
