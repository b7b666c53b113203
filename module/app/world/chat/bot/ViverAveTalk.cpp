/*
 * Runs the talk on the screen: Converse sends the user's answer, plays the messages that come
 * back, and takes the next answer from them until there is none. What is seen comes from lines_,
 * where a line has a text, or an image's address, or neither, which shows as dots. Panels and the
 * input field just leave a result behind, and the waiting routine picks it up. Conversations,
 * panels and lines are handled one step at a time, so the last line is the dots whenever one is
 * taken off.
 */
#include "module/app/world/chat/bot/ViverAveTalk.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloAnalyticsExtensions.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/room-common/Misc.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world/chat/AskText.h"
#include "module/app/world/chat/BlurredWorld.h"
#include "module/app/world/chat/WorldChatLogController.h"
#include "module/app/world/chat/bot/ViverAveController.h"
#include "module/app/world/movement/QuveloStateController.h"
#include "module/app/world/screen/WorldSystemPopup.h"

ENGINE_COMPONENT(QuveloWorld::ViverAveMessageImageView, "QuveloWorld.ViverAveMessageImageView",
                 taroImage, cardBack)
ENGINE_COMPONENT(QuveloWorld::ViverAveMessageDotView, "QuveloWorld.ViverAveMessageDotView",
                 transformBackground)
ENGINE_COMPONENT(QuveloWorld::ViverAveTalk, "QuveloWorld.ViverAveTalk", collectionView,
                 cellToviraText, cellMyText, cellImage, cellDots, replies, tarot, repliesPanel,
                 tarotPanel, inputPanel, inputText)
ENGINE_CALLS(QuveloWorld::ViverAveTalk, OnClickInput)

namespace QuveloWorld {

using engine::Json;
using Quvelo::UI::CollectionViewBase;
using Quvelo::UI::CollectionViewCell;

namespace {

// A reply without a key isn't reported. A choice from a menu is reported twice, the second time
// under an event of its own and to all sinks: "Love[menu:love]" gives "love" there.
void Report(const BotMessage::Reply& reply, bool isMenu) {
    if (reply.ferrowKey.empty()) return;
    QuveloAnalyticsExtensions::SendAnalytics(
        "quveloworld.viverave",
        {{"chat" + reply.ferrowKey, reply.ferrowValue}, {"screenmode", "0"}},
        AnalyticsType::Ferrow);
    if (isMenu)
        QuveloAnalyticsExtensions::SendAnalytics(
            "qw_viverave_start", {{"chatmenu", reply.ferrowValue}}, AnalyticsType::All);
}

}  // namespace

// --- A card ----------------------------------------------------------------------------------------

void ViverAveMessageImageView::RefreshCellView() {
    TextureDownloaderExtensions::SetTextureFromUrl(*taroImage, Data());
    // It may have been another one's, half turned.
    flip_.Stop();
    cardBack->SetActive(false);
    taroImage->Object().SetActive(true);
    // A turn that was stopped halfway may have left the front narrow, at 4/9 of its width for
    // example.
    taroImage->Object().SetLocalScale({1, 1, 1});
}

/// The back turns away, then the front turns up.
engine::Routine ViverAveMessageImageView::FlipCard() {
    engine::SceneObject& front = taroImage->Object();
    // Keeps the width above zero. With 9 steps the smallest share is 1/9, about 0.11, so the floor
    // of 0.01 isn't reached.
    auto turn = [](engine::SceneObject& side, float share) {
        side.SetLocalScale({std::max(share, 0.01F), 1, 1});
    };
    front.SetActive(false);
    cardBack->SetActive(true);
    turn(*cardBack, 1);
    co_await engine::Seconds(0.5F);
    // Counts frames, not time: 9 for the back and 9 for the front, which is 0.3 seconds at 60
    // frames a second. Play's pause after an image has to leave room for this and the half second
    // before.
    constexpr int steps = 9;
    for (int i = steps; i > 0; --i) {
        turn(*cardBack, float(i) / steps);
        co_await engine::NextFrame{};
    }
    cardBack->SetActive(false);
    front.SetActive(true);
    for (int i = 1; i <= steps; ++i) {
        turn(front, float(i) / steps);
        co_await engine::NextFrame{};
    }
}

// --- The screen ------------------------------------------------------------------------------------

void ViverAveTalk::SetBot(WorldViverAveObjectArea& area, BotService service) {
    // Has to come before OnStart, which begins the conversation only if there is a service.
    area_ = area;
    service_ = std::move(service);
}

void ViverAveTalk::OnStart() {
    // These four are patterns that GetCellView hands to the list, so they aren't shown themselves.
    for (engine::SceneObject* cell : {&cellToviraText->Object(), &cellMyText->Object(),
                                      &cellImage->Object(), &cellDots->Object()})
        cell->SetActive(false);
    // The delegates have to be in place before Show, which reloads the list.
    collectionView->SetCellViewSizeDelegate(this);
    collectionView->SetDelegate(this);
    Show(nullptr);
    Object().Add<BlurredWorld>();
    if (service_) Start(Converse());
}

// Shows one panel and hides the others; null hides them all.
void ViverAveTalk::Show(engine::SceneObject* panel) {
    for (const auto& each : {repliesPanel, tarotPanel, inputPanel})
        each->SetActive(each.Get() == panel);
    constexpr float alone = 40, above = 330;
    engine::SceneObject& window = *collectionView->Object().Parent();
    engine::RectForm form = engine::UiRect::Of(window).Form();
    // Makes room below for a panel. With one, the height is -330 - 110 = -440 and the position
    // (330 - 110) / 2 = 110; without, they are -150 and -35. In a window stretched about its
    // middle that leaves 330 or 40 below, and 110 above either way.
    form.size.y = -(panel ? above : alone) - 110;
    form.position.y = ((panel ? above : alone) - 110) / 2;
    engine::UiRect::Of(window).SetForm(form);
    collectionView->ReloadData(1);
}

void ViverAveTalk::Add(std::string text, bool isOwn) {
    auto line = std::make_shared<PrivateChat::Message>();
    line->message = std::move(text);
    line->userId = isOwn ? "me" : "bot";
    line->isOwn = isOwn;
    lines_.push_back({line, ""});
    ShowNews(*collectionView);
}

void ViverAveTalk::Close() {
    WorldBasePopup::Close();
    // However the screen is closed, the stage and the flag have to go with it.
    if (auto* talks = RoomController::Find<ViverAveController>()) talks->QuitViverAve();
}

bool ViverAveTalk::OnBackKeyDown() {
    OnCancel();
    return true;
}

engine::Routine ViverAveTalk::Leave() {
    // Counts the wish to leave, whatever the user then answers.
    ViverAveController::Tell("chatclick", "exit", AnalyticsType::All);
    bool isSure = co_await WorldSystemPopup::Ask(
        {.title = "QW_ALERT_WAIT",
         .text = "QW_Popup_1on1Mode_Exit_Info",
         .cancel = "QW_COMMON_CONFIRM_CANCLE",
         .isCurrent = [self = engine::Ref(this)] { return self && self->IsOpen(); }});
    auto* talks = RoomController::Find<ViverAveController>();
    if (!isSure || !talks) co_return;
    // Behind the user's back: a silent service keeps nobody here.
    engine::Dispatcher::Start(
        [](BotService service) -> engine::Routine { co_await service.Forget(); }(*service_));
    // The request above has its own copy of the service and refers to nothing of this screen,
    // which closes now.
    talks->QuitViverAve();
}

// --- The conversation ------------------------------------------------------------------------------

Json ViverAveTalk::Attributes() const {
    Json attributes = Json::Object();
    for (const auto& [name, value] : attributes_) attributes.Set(name, value);
    return attributes;
}

// Shows the dots for as long as the request takes. Nothing else may add a line meanwhile, since
// the last one is taken off afterwards.
engine::RoutineOf<BotService::Reply> ViverAveTalk::Await(
    engine::RoutineOf<BotService::Reply> asking) {
    lines_.emplace_back();
    ShowNews(*collectionView);
    auto reply = co_await std::move(asking);
    lines_.pop_back();
    ShowNews(*collectionView);
    co_return reply;
}

engine::Routine ViverAveTalk::Converse() {
    // Whether forgetting worked doesn't matter: the talk begins either way, and a real trouble
    // shows in the next answer.
    std::ignore = co_await Await(service_->Forget());
    auto reply = co_await Await(service_->Begin(Attributes()));
    while (true) {
        if (!reply.isSuccess) {
            if (!co_await Recover(reply.Code())) break;
            reply = co_await Await(service_->Begin(Attributes()));
            continue;
        }
        // Read with the attributes as they are now, so that what the user has just told can
        // already appear in the bot's texts.
        auto answer = co_await Play(BotMessage::ReadAll(reply.json["messages"], attributes_));
        // Messages without a question end the talk; the pause leaves time to read the last one.
        if (!answer) {
            co_await engine::Seconds(2);
            break;
        }
        reply = co_await Await(service_->Say(std::move(*answer), Attributes()));
    }
    if (auto* talks = RoomController::Find<ViverAveController>()) talks->QuitViverAve();
}

// Tells whether to begin again. The count runs over the whole talk, not from one success to the
// next: three restarts are granted, and the fourth failure of this kind ends in the popup. Other
// codes, and failures without a code, go straight there.
engine::RoutineOf<bool> ViverAveTalk::Recover(std::string code) {
    constexpr int most = 3;
    bool hasNoRoom = code == "CO001";
    if ((hasNoRoom || code == "AE008") && restarts_++ < most) {
        Json user = Json::Object();
        user.Set("quveloId", QuveloUserInfo::Instance().hashCode).Set("name", "None");
        // With CO001 the user is entered into a room first; AE008 needs just the new beginning.
        if (hasNoRoom) co_await service_->Ask("POST", "chatroom/enter", std::move(user));
        co_await engine::Seconds(1);
        co_return true;
    }
    co_await WorldSystemPopup::Ask(
        {.title = "QW_ALERT_WAIT", .text = "QW_Popup_Exit_Info", .confirm = "QW_Button_Exit"});
    co_return false;
}

// Plays the messages in order, each after the one before has finished. If several ask something,
// the last answer is the one that is sent; if none does, the result is empty and Converse ends.
engine::RoutineOf<std::optional<Json>> ViverAveTalk::Play(std::vector<BotMessage> messages) {
    using Kind = BotMessage::Kind;
    std::optional<Json> answer;
    for (const BotMessage& message : messages) {
        switch (message.kind) {
            case Kind::Text: co_await Speak(message); break;
            case Kind::Image:
                lines_.push_back({nullptr, message.imageUrl});
                ShowNews(*collectionView);
                // Longer than the card's turn, which takes half a second and 18 frames, about 0.8
                // seconds at 60 frames a second.
                co_await engine::Seconds(1.2F);
                break;
            case Kind::QuickReply: answer = co_await Choose(message); break;
            case Kind::Tarot: answer = co_await Draw(message.count); break;
            case Kind::InputText: answer = co_await Question(message); break;
        }
    }
    co_return answer;
}

engine::Routine ViverAveTalk::Speak(BotMessage message) {
    lines_.emplace_back();
    ShowNews(*collectionView);
    co_await engine::Seconds(engine::Random::Range(1.0F, 1.7F));
    // The dots go before the text comes, so that the text takes their place.
    lines_.pop_back();
    Add(message.text, false);
    Gesture(message);
    // The message's own delay counts from when its text appears.
    co_await engine::Seconds(message.delay);
}

void ViverAveTalk::Gesture(const BotMessage& message) const {
    constexpr std::pair<std::string_view, const char*> effects[] = {
        {"Tovira_joy", "Tovira/FX_Tovira_Joy"},
        {"Tovira_joy2", "Tovira/FX_Tovira_Joy2"},
        {"Tovira_joy3", "Tovira/FX_Tovira_Joy3"},
        {"Tovira_sad1", "Tovira/FX_Tovira_Sad1"}};
    if (area_ && !message.npcGesture.empty()) {
        if (area_->animatorTovira) area_->animatorTovira->Play(message.npcGesture);
        // The names are compared whole, so "Tovira_joy2" doesn't set off the effect of
        // "Tovira_joy" too. Other gestures are played without an effect.
        for (const auto& [gesture, effect] : effects) {
            if (gesture == message.npcGesture && area_->goTovira)
                engine::Dispatcher::Start(
                    VezeZurozu::Net::Misc::PlayEffect(effect, area_->goTovira, 0, true));
        }
    }
    auto* avatar = WorldPlayerRegistry::Local<QuveloStateController>();
    if (avatar && !message.quveloGesture.empty())
        avatar->UpdateActionState("ACTION:" + message.quveloGesture + ":false");
}

engine::RoutineOf<Json> ViverAveTalk::Choose(BotMessage message) {
    // Asked before the next line, which removes the very reply that makes it a menu.
    bool isMenu = message.IsMenu();
    // Removed from the message itself, so that places on the panel and in message.replies stay the
    // same: of "Love" and "menu", "Love" is left at place 0.
    std::erase_if(message.replies, [](const auto& reply) { return reply.text == "menu"; });
    std::vector<std::string> texts;
    for (const auto& reply : message.replies) texts.push_back(reply.text);
    Show(repliesPanel.Get());
    replies->Show(std::move(texts));
    // Show has to leave the choice below 0, or an earlier one would end the wait at once.
    co_await engine::Until([this] { return replies->Chosen() >= 0; });
    const BotMessage::Reply& reply = message.replies[size_t(replies->Chosen())];
    Report(reply, isMenu);
    Show(nullptr);
    Add(reply.text, true);
    // The user sees the text without tags, but the service gets its own wording back.
    co_return Json(reply.originText);
}

engine::RoutineOf<Json> ViverAveTalk::Draw(int count) {
    std::vector<std::string> cards;
    for (int i = 1; i <= count; ++i) cards.push_back(std::to_string(i));
    Show(tarotPanel.Get());
    tarot->Show(std::move(cards));
    co_await engine::Until([this] { return tarot->Chosen() >= 0; });
    // The cards are labelled from 1 while places count from 0, so place 2 is card 3. It goes out
    // as a number, and no line is added for it.
    int card = tarot->Chosen() + 1;
    Show(nullptr);
    co_return Json(int64_t(card));
}

engine::RoutineOf<Json> ViverAveTalk::Question(BotMessage message) {
    inputText->text = message.prefix + " … " + message.postfix;
    wantsNumber_ = message.IsNumber;
    // Cleared before the wait, which ends as soon as Write puts something here; the answer to an
    // earlier question would end it immediately.
    written_.clear();
    Show(inputPanel.Get());
    co_await engine::Until([this] { return !written_.empty(); });
    Show(nullptr);
    // Kept before the answer is returned, so that Converse already sends it along in the
    // attributes.
    if (!message.attributeName.empty()) attributes_[message.attributeName] = written_;
    Add(written_, true);
    co_return Json(written_);
}

// Whatever is given up, left empty or no number where one is wanted leaves written_ empty, so
// Question goes on waiting and the user can try again.
engine::Routine ViverAveTalk::Write() {
    constexpr int longest = 50;
    auto text = co_await AskText({.placeholder = inputText->text, .limit = longest});
    if (!text) co_return;
    std::string written = engine::Text::Trim(*text);
    if (wantsNumber_) {
        if (!engine::Text::Read<int64_t>(written)) co_return;
        // Takes leading zeros off, so "007" becomes "7". A text of zeros alone stays as it is, and
        // so does "-05", which begins with its sign.
        size_t first = written.find_first_not_of('0');
        if (first != std::string::npos) written = written.substr(first);
    }
    written_ = written;
}

// --- Its list --------------------------------------------------------------------------------------

int ViverAveTalk::GetNumberOfCells(CollectionViewBase&) { return int(lines_.size()); }

// The order of the checks matters: neither text nor image means dots, and no text means a card.
CollectionViewCell* ViverAveTalk::GetCellView(CollectionViewBase& view, int place, int /*cell*/) {
    const Line& line = lines_[size_t(place)];
    if (!line.text && line.imageUrl.empty()) return view.GetCellView(*cellDots);
    if (!line.text) {
        auto* card = view.GetCellView(*cellImage);
        if (!card) return nullptr;
        card->SetData(line.imageUrl);
        // A card turns the first time its address is shown; after a reload, or when the same image
        // comes again, its front is there at once. The turn has to follow the data, because
        // refreshing the cell stops it.
        if (turned_.insert(line.imageUrl).second) card->TurnOver();
        return card;
    }
    auto* cell = view.GetCellView(line.text->isOwn ? *cellMyText : *cellToviraText);
    if (cell) cell->SetData(line.text);
    return cell;
}

// Has to tell the kinds of line apart just as GetCellView does, or a cell gets another's height.
// Texts of both sides are measured with the bot's cell.
float ViverAveTalk::GetCellViewSize(CollectionViewBase&, int place) {
    constexpr float card = 306, dots = 76;
    const Line& line = lines_[size_t(place)];
    if (line.text) return cellToviraText->HeightOf(*line.text);
    return line.imageUrl.empty() ? dots : card;
}

}  // namespace QuveloWorld
