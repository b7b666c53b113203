/*
 * Shows the room's title, tags and notice, and lets the owner rewrite the notice or others report
 * it. All of it comes from the NoticeBoard, which each method looks up anew and without which it
 * does nothing. Edit writes to the board and leaves the labels alone; they follow when the board
 * tells of a change and Refresh runs.
 */
#include "module/app/world/chat/WorldRoomNoticeController.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "module/QUVELO.Common/text/Strings.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/room-common/People.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world/chat/AskText.h"
#include "module/app/world/chat/NoticeBoard.h"
#include "module/app/world/screen/WorldSystemPopup.h"

ENGINE_COMPONENT(QuveloWorld::WorldRoomNoticeController, "QuveloWorld.WorldRoomNoticeController",
                 roomTitleText, roomTagsText, noticeText, writerNameText, reportButton, editButton,
                 body)
ENGINE_CALLS(QuveloWorld::WorldRoomNoticeController, OnClickEdit, OnClickReport)

namespace QuveloWorld {

using MasterData::WorldLocalization;

void WorldRoomNoticeController::OnStart() {
    auto* board = RoomController::Find<NoticeBoard>();
    if (!board) return;
    board->changed.Add(*this, [this] { Refresh(); });
    // The board tells only of later changes, so what it holds already is shown here.
    Refresh();
}

void WorldRoomNoticeController::Refresh() {
    auto* board = RoomController::Find<NoticeBoard>();
    if (!board) return;
    const RoomNotice& notice = board->Notice();
    // An empty text means no notice: a default text stands there, without a writer and with
    // nothing to report.
    bool isThere = !notice.text.empty();
    roomTitleText->text = board->Title();
    roomTagsText->text = board->Tags();
    roomTagsText->Object().SetActive(!board->Tags().empty());
    noticeText->text = isThere ? notice.text : WorldLocalization::Get("QW_Notice_TextDefault");
    constexpr int longest = 14;
    std::string writer = Strings::GetShortenString(notice.writerName, longest);
    writerNameText->text = isThere ? WorldLocalization::Get("QW_Notice_WriterInfo", writer) : "";
    editButton->SetActive(board->IsOwner());
    reportButton->SetActive(!board->IsOwner() && isThere && !notice.writerId.empty());

    constexpr float least = 150, most = 350;
    // The height is read right below, so the layout has to take in the new texts at once;
    // otherwise it would be that of the old ones.
    engine::LayoutGroup::RebuildNow(Object());
    const engine::SceneObject& page = *noticeText->Object().Parent();
    float height = engine::UiRect::Find(page)->Height();
    float edge = page.Get<engine::LayoutGroup>()->padding.w;
    // A page of 90 gets 150 and one of 280 keeps its height. One of 500 with an edge of 20 gets 20
    // plus the whole lines that fit into 330, so that no line is cut where scrolling begins.
    body->preferred.y =
        height > most ? edge + noticeText->WholeLines(most - edge) : std::max(height, least);
}

engine::Routine WorldRoomNoticeController::Edit() {
    auto* board = RoomController::Find<NoticeBoard>();
    if (!board) co_return;
    if (board->IsInherited()) {
        bool isSure = co_await WorldSystemPopup::Ask({.title = "QW_ALERT_WAIT",
                                                      .text = "QW_Popup_Notice_Edit",
                                                      .cancel = "QW_COMMON_CONFIRM_CANCLE"});
        if (!isSure) co_return;
    }
    constexpr int longest = 500;
    std::optional<std::string> text =
        co_await AskText({.text = board->Notice().text, .severalLines = true, .limit = longest});
    // The room may have ended meanwhile.
    board = RoomController::Find<NoticeBoard>();
    // Without an answer the notice stays. An empty answer is still an answer and is written.
    if (text && board) board->Write(*text);
}

void WorldRoomNoticeController::OnClickReport() {
    auto* board = RoomController::Find<NoticeBoard>();
    auto* reports = RoomController::Find<IReports>();
    if (!board || !reports) return;
    const RoomNotice& notice = board->Notice();
    // Writer and text are those on the board at the moment of the click.
    reports->Report({.kind = UserReportData::Kind::Notice,
                     .suspect = {notice.writerId, notice.writerName},
                     .contents = notice.text});
}

}  // namespace QuveloWorld
