/*
 * Runs the popup of a private talk: its messages, the sign that the partner speaks, and the
 * questions before listening is turned on or the talk is left. OnStart needs both the talk and its
 * chat and otherwise sets nothing up, so the list then has no delegate. The list takes number,
 * height and cells from the chat's lines. The keyboard and the depth of the upper edge both lead
 * to MakeRoom, which fits the list between them. Leaving only tells the talk to quit; the popup
 * doesn't close itself there.
 */
#include "module/app/world/chat/WorldChatOnoToOneController.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Record.h"
#include "engine/device/Keyboard.h"
#include "engine/device/Screen.h"
#include "engine/scene/Scenes.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/master-data/WorldSetting.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world-network/voice/VoiceComms.h"
#include "module/app/world/chat/AskText.h"
#include "module/app/world/chat/BlurredWorld.h"
#include "module/app/world/chat/WorldChatLogController.h"
#include "module/app/world/room/IOneToOne.h"
#include "module/app/world/screen/UpperEdge.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::WorldChatOneToOneMessageView,
                 "QuveloWorld.WorldChatOneToOneMessageView", messageText, timeText, background,
                 press, widest)
ENGINE_COMPONENT(QuveloWorld::WorldChatOnoToOneController,
                 "QuveloWorld.WorldChatOnoToOneController", targetNameText, voiceIcon,
                 collectionView, targetCell, myCell, systemCell)
ENGINE_CALLS(QuveloWorld::WorldChatOnoToOneController, OnClickReport)

namespace QuveloWorld {

using MasterData::WorldLocalization;
using Quvelo::UI::CollectionViewBase;
using Quvelo::UI::CollectionViewCell;
using World::WorldSetting;

// --- A message -------------------------------------------------------------------------------------

void WorldChatOneToOneMessageView::OnCreate() {
    if (!press) return;
    press->changed.Add(*this, [this] {
        auto* chat = RoomController::Find<PrivateChat>();
        if (press->Now() == engine::Gesture::State::Ended && chat) chat->Report(Data());
    });
}

void WorldChatOneToOneMessageView::RefreshCellView() {
    messageText->text = Data()->message;
    if (timeText) timeText->text = Data()->ReceivedTime;
    constexpr engine::Vector2 margins(48, 28);
    engine::Vector2 size = messageText->PreferredSize(widest);
    if (!background) return;
    // The bubble follows the text, up to the widest: a text of 120 by 30 gets 168 by 58, and none
    // gets wider than 448.
    engine::UiRect::Of(*background)
        .SetSize({std::min(size.x, widest) + margins.x, size.y + margins.y});
}

// Must agree with RefreshCellView: of the 40 for a bubble, 28 are its margins and 12 the gap to
// the next one. A text 30 high takes 70 in a bubble and 42 as news. It writes into the label, so
// it is meant for the hidden templates.
float WorldChatOneToOneMessageView::HeightOf(const PrivateChat::Message& message) {
    constexpr float bubble = 40, news = 12;
    messageText->text = message.message;
    return messageText->PreferredSize(widest).y + (background ? bubble : news);
}

// --- The talk --------------------------------------------------------------------------------------

void WorldChatOnoToOneController::OnStart() {
    auto* talk = RoomController::Find<IOneToOne>();
    auto* chat = RoomController::Find<PrivateChat>();
    if (!talk || !chat) return;
    chat_ = *chat;
    // The three are only templates to measure with and to make cells from.
    for (auto& cell : {targetCell, myCell, systemCell}) cell->Object().SetActive(false);
    voiceIcon->SetActive(false);
    targetNameText->text =
        WorldLocalization::Get("QW_1on1Mode_TalkToUser", GetUserName(talk->Partner()));
    collectionView->SetCellViewSizeDelegate(this);
    collectionView->SetDelegate(this);
    chat->changed.Add(*this, [this] {
        const auto& lines = chat_->Lines();
        // The user's own message brings the list to its end even if he was reading earlier ones;
        // the partner's doesn't.
        ShowNews(*collectionView, !lines.empty() && lines.back()->isOwn);
    });
    if (WorldSetting::ViewModeSetting() == WorldSetting::ViewMode::FPS) {
        // The partner stands in the way.
        constexpr float aside = 270;
        // The list's parent is moved, not the list, because MakeRoom sets the list's own rect anew
        // and would undo the shift.
        engine::SceneObject& list = *collectionView->Object().Parent();
        engine::UiRect::Of(list).SetPosition(engine::UiRect::Of(list).Position() +
                                             engine::Vector2(aside, 0));
    }
    engine::Keyboard::HeightChanged().Add(*this, [this](float) { MakeRoom(); });
    Object().Add<BlurredWorld>();
    HearPartner();
    if (!WorldSetting::VoiceListenEnabled()) Start(OfferVoice(talk->Partner()));
}

void WorldChatOnoToOneController::HearPartner() {
    auto* voice = engine::Scenes::First<VoiceComms>();
    if (!voice) return;
    // The talk is looked up at each event, and anyone but the partner leaves the icon as it is.
    // Without voice in the scene the icon stays hidden, as OnStart left it.
    auto show = [this](const std::string& user, bool speaks) {
        auto* talk = RoomController::Find<IOneToOne>();
        if (talk && talk->Partner() == user) voiceIcon->SetActive(speaks);
    };
    voice->playerStartedSpeaking.Add(*this, [show](const std::string& user) { show(user, true); });
    voice->playerStoppedSpeaking.Add(*this, [show](const std::string& user) { show(user, false); });
}

void WorldChatOnoToOneController::OnLateFrame() {
    constexpr float seen = 1;
    float depth = UpperEdge::Depth();
    // Compared with the depth last used, not with that of the last frame, so slow movement adds
    // up: at 0.4 a frame the third one makes room.
    if (std::abs(depth - depth_) < seen) return;
    depth_ = depth;
    MakeRoom();
}

void WorldChatOnoToOneController::MakeRoom() {
    constexpr float least = 240;
    const engine::SceneObject& lines = *collectionView->Object().Parent();
    float covered = CoveredByKeyboard(lines);
    // Upright hardly anything of them is left above it.
    float above = covered > 0 ? covered + least - engine::UiRect::Find(lines)->Height() : 0;
    // Nor do toasts lie on the first words.
    engine::Rect whole = engine::UiRect::Find(lines)->Local();
    engine::Rect screen = engine::Screen::SafeArea();
    float edge = lines.PointToLocal({0, screen.y + screen.height - depth_, 0}).y;
    // Positive is what toasts take from the top, negative how far the list rises above it. With
    // the parent's top at 500 and the toasts' edge at 460 the list starts 40 lower. With the edge
    // at 700 it rises by the 140 from above, or not at all without a keyboard.
    float below = std::max(whole.y + whole.height - edge, -std::max(above, 0.0F));
    // Has to be read before Fill, which changes the window and with it the scroll size. Up to 1
    // from the end still counts as the end.
    bool readsOn = collectionView->ScrollPosition() + 1 < collectionView->ScrollSize();
    engine::UiRect::Of(collectionView->Object()).Fill({0, covered, 0, below});
    if (!readsOn) collectionView->ReloadData(1);
}

WorldBasePopup::End WorldChatOnoToOneController::Ask(WorldSystemPopup::Content content) {
    // The popup may be gone while the question stands, so the reference is tested before it is
    // asked.
    content.isCurrent = [self = engine::Ref(this)] { return self && self->IsOpen(); };
    return WorldSystemPopup::Ask(content);
}

// The partner is taken by value: the routine goes on after the answer, when the caller's string
// may no longer exist.
engine::Routine WorldChatOnoToOneController::OfferVoice(std::string partner) {
    bool isWanted = co_await Ask(
        {.title = "QW_ALERT_WAIT",
         .text = WorldLocalization::Get("QW_Popup_ChangeSetting_Voice", GetUserName(partner)),
         .cancel = "QW_COMMON_CONFIRM_CANCLE"});
    if (isWanted) WorldSetting::SetVoiceListenEnabled(true);
}

engine::Routine WorldChatOnoToOneController::Leave() {
    bool isSure =
        co_await Ask({.text = "QW_Popup_1on1Mode_Exit_Info", .cancel = "QW_COMMON_CONFIRM_CANCLE"});
    // Looked up only after the answer, as the talk may have ended while the user was thinking.
    auto* talk = RoomController::Find<IOneToOne>();
    if (isSure && talk) talk->Quit();
}

// Takes the key in any case, even if the user then decides to stay.
bool WorldChatOnoToOneController::OnBackKeyDown() {
    OnCancel();
    return true;
}

void WorldChatOnoToOneController::OnClickReport() {
    WorldToast::Show(TOAST_PRESET::NORMAL, "QW_ChattingLog_Report_Guide");
}

// --- Its list --------------------------------------------------------------------------------------

int WorldChatOnoToOneController::GetNumberOfCells(CollectionViewBase&) {
    return chat_ ? int(chat_->Lines().size()) : 0;
}

WorldChatOneToOneMessageView& WorldChatOnoToOneController::CellOf(
    const PrivateChat::Message& message) const {
    // News has no user, which is tested before whose message it is. Height and cell both come from
    // this choice, so they fit each other.
    return message.userId.empty() ? *systemCell : message.isOwn ? *myCell : *targetCell;
}

CollectionViewCell* WorldChatOnoToOneController::GetCellView(CollectionViewBase& view, int place,
                                                             int /*cell*/) {
    const PrivateChat::Line& line = chat_->Lines()[size_t(place)];
    auto* cell = view.GetCellView(CellOf(*line));
    if (cell) cell->SetData(line);
    return cell;
}

float WorldChatOnoToOneController::GetCellViewSize(CollectionViewBase&, int place) {
    const PrivateChat::Message& message = *chat_->Lines()[size_t(place)];
    // Unlike in the room's log, heights aren't kept: each call measures the text again.
    return CellOf(message).HeightOf(message);
}

}  // namespace QuveloWorld
