/*
 * Shows the room's log in a list whose box is as high as its lines need, and opens, closes or
 * folds the panel around it. Changes of the log, the keyboard, the orientation and the upper edge
 * don't touch the list: they set hasNews_, and OnLateFrame then does the work once, as soon as no
 * line is held. Show reloads the list and Fit sizes the box, while the list asks back for the
 * number, height and look of its lines. What the user chooses runs through SetOpen and is saved;
 * what the room forces runs through Fold and isn't.
 */
#include "module/app/world/chat/WorldChatLogController.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/device/Keyboard.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.GUI/screen/UprightLook.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/chat/AskText.h"
#include "module/app/world/screen/FreeScreen.h"
#include "module/app/world/screen/UpperEdge.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::WorldChatLogCellView, "QuveloWorld.WorldChatLogCellView", text, press,
                 normalNameColor, followingNameColor, messageColor, joinMessageColor,
                 systemMessageColor, changeNickMessageColor, treasureMessageColor)
ENGINE_COMPONENT(QuveloWorld::WorldChatLogController, "QuveloWorld.WorldChatLogController", panel,
                 box, list, row, opener, dot, reportButton, growsUp)
ENGINE_CALLS(QuveloWorld::WorldChatLogController, Open, Close, OnClickReportUser)

namespace QuveloWorld {

using Quvelo::UI::CollectionViewBase;
using Quvelo::UI::CollectionViewCell;

namespace {
const engine::HeldKey isOpenKey("WORLD_CHAT_LOG_OPEN");
}

// --- A line ----------------------------------------------------------------------------------------

/// Who holds a line reports it.
void WorldChatLogCellView::OnCreate() {
    // The log is looked up when the press ends, not when the cell is made, so a press without a
    // log does nothing.
    press->changed.Add(*this, [this] {
        auto* log = VezeZurozu::Net::RoomController::Find<ChatLog>();
        if (press->Now() == engine::Gesture::State::Ended && log) log->Report(Data());
    });
}

engine::Color WorldChatLogCellView::ColorOf(WorldChatLog::MessageColor kind) const {
    using enum WorldChatLog::MessageColor;
    switch (kind) {
        case Join: return joinMessageColor;
        case System: return systemMessageColor;
        case Nick: return changeNickMessageColor;
        case Treasure: return treasureMessageColor;
        default: return messageColor;
    }
}

void WorldChatLogCellView::Write(const WorldChatLog& line) {
    // A line without a name gets no empty brackets. "Ann" and "hi" become "[Ann] hi".
    std::string name = line.name.empty() ? "" : "[" + line.name + "] ";
    text->text = name + line.message;
    std::ranges::replace(text->text, '\n', ' ');
    // The lead is counted in text elements, not in bytes, so that the name's colour also ends at
    // the right place after letters of several bytes. "[Ann] " gives 6.
    text->lead = int(engine::Text::Elements(name));
    bool isFollowed = line.type == WorldChatLog::Type::FollowingChat;
    text->leadColor = isFollowed ? followingNameColor : normalNameColor;
    text->color = ColorOf(line.colorType);
}

// Measures by writing the line into its own label, which overwrites what stood there. So it is
// called on the hidden template row, not on a cell that the user sees.
float WorldChatLogCellView::HeightOf(const WorldChatLog& line, float width) {
    constexpr float gap = 8;
    Write(line);
    return text->PreferredSize(width).y + gap;
}

// --- All of them -----------------------------------------------------------------------------------

void WorldChatLogController::OnCreate() {
    row->Object().SetActive(false);
    // Without a saved choice the log starts open.
    isOpen_ = NativePreference::GetInt(isOpenKey, 1) == 1;
    panel->Clear(!isOpen_);
    opener->SetActive(!isOpen_);
    dot->SetActive(false);
    if (isOpen_) CountAsOpened();
    // The orientation decides which of a line's two stored heights counts, so a turn needs a new
    // layout.
    engine::Watch(
        *this, [this] { return UprightLook::IsUpright(Object()); },
        [this](bool isUpright) {
            isUpright_ = isUpright;
            hasNews_ = true;
        });
    engine::Watch(
        *this,
        [this] {
            // Jumping folds the log in both orientations, an open panel only upright.
            return WorldFlags::Is(isSkiJumpMode) || (isUpright_ && !FreeScreen::Panels().empty());
        },
        [this](bool folds) { Fold(folds); });
    // Rounding keeps tiny shifts from reloading the list: from 40.2 to 40.4 nothing happens, from
    // 40.4 to 40.6 it is laid out again.
    engine::Watch(
        *this, [this] { return std::round(Lower()); }, [this](float) { hasNews_ = true; },
        engine::First::Skip);
    engine::Keyboard::HeightChanged().Add(*this, [this](float) { hasNews_ = true; });
}

void WorldChatLogController::OnStart() {
    if (auto* log = VezeZurozu::Net::RoomController::Find<ChatLog>()) log_ = *log;
    if (!log_) return;
    list->SetCellViewSizeDelegate(this);
    list->SetDelegate(this);
    log_->changed.Add(*this, [this] {
        hasNews_ = true;
        const auto& lines = log_->Lines();
        // The exchange stores the new count and gives back the old one: 5 lines, then 6, means
        // that one has come. When lines go it is false, so back() below is not called on an empty
        // log.
        bool hasCome = std::exchange(count_, lines.size()) < lines.size();
        if (!isOpen_ && hasCome && !lines.back()->isLocal) dot->SetActive(true);
        if (hasCome && lines.back()->type == WorldChatLog::Type::MyChat) goesToEnd_ = true;
    });
}

// Only with growsUp does the opener move, to the panel's lower edge: a panel 600 high and an
// opener 80 high give y = -520. It runs with each piece of news, as the panel's height may have
// changed.
void WorldChatLogController::PlaceOpener() const {
    engine::UiRect& rect = engine::UiRect::Of(*opener);
    float below = engine::UiRect::Find(panel->Object())->Height() - rect.Height();
    if (growsUp) rect.SetPosition({rect.Position().x, -below});
}

// Clearing isFolded_ makes the user's choice win over a fold: if he opens the log while it is
// folded, the end of the fold finds nothing left to undo.
void WorldChatLogController::SetOpen(bool isOpen) {
    if (isOpen_ == isOpen) return;
    isFolded_ = false;
    NativePreference::SetInt(isOpenKey, isOpen ? 1 : 0);
    Turn(isOpen);
}

void WorldChatLogController::Fold(bool folds) {
    // A log that is already closed isn't marked as folded, so it stays closed afterwards. Only
    // what was folded here opens again.
    if (folds ? !isOpen_ : !isFolded_) return;
    isFolded_ = folds;
    Turn(!folds);
}

void WorldChatLogController::Turn(bool isOpen) {
    isOpen_ = isOpen;
    panel->Play(!isOpen);
    opener->SetActive(!isOpen);
    dot->SetActive(false);
    hasNews_ = goesToEnd_ = true;
    if (isOpen) CountAsOpened();
}

bool WorldChatLogController::OnBackKeyDown() {
    if (!isOpen_) return false;
    Close();
    return true;
}

void WorldChatLogController::OnClickReportUser() {
    WorldToast::Show(TOAST_PRESET::NORMAL, "QW_ChattingLog_Report_Guide");
}

// The cast holds because GetCellView makes cells from `row` alone.
bool WorldChatLogController::IsHeld() const {
    return std::ranges::any_of(list->ActiveCells(), [](CollectionViewCell* cell) {
        const auto& press = static_cast<WorldChatLogCellView*>(cell)->press;
        return press && press->Now() == engine::Gesture::State::Began;
    });
}

void WorldChatLogController::OnLateFrame() {
    if (!log_ || !hasNews_) return;
    PlaceOpener();
    box->SetActive(!log_->Lines().empty());
    // hasNews_ stays set here, so the news is shown in a later frame, once the list is in the
    // scene and the line is let go.
    if (!list->Object().InScene() || IsHeld()) return;
    hasNews_ = false;
    Show();
}

// Place and velocity are read before the reload, which puts the list at its end, and are given
// back if the user is moving it or reads back. A moving finger wins even over goesToEnd.
void ShowNews(Quvelo::UI::CollectionView& lines, bool goesToEnd) {
    float place = lines.ScrollPosition();
    float velocity = lines.LinearVelocity();
    // At its end it only springs back.
    bool isGliding = velocity != 0 && place < lines.ScrollSize() - 1;
    bool isMoved = isGliding || lines.Object().Get<engine::ScrollView>()->Dragging();
    // As it was last shown: the window may be another one by now.
    const int last = lines.GetCellViewIndexAtPosition(std::numeric_limits<float>::max());
    bool isEndSeen = lines.ActiveCells().empty() || lines.EndCellViewIndex() >= last;
    lines.ReloadData(1);
    if (!isMoved && (isEndSeen || goesToEnd)) return lines.SetLinearVelocity(0);
    lines.SetScrollPosition(place);
    lines.SetLinearVelocity(velocity);
}

void WorldChatLogController::Show() {
    ShowNews(*list, std::exchange(goesToEnd_, false));
    // The first pass gives the content its new height, from which Fit sizes the box. If the box
    // has changed, the end lies elsewhere in it, so the list is placed a second time.
    if (Fit()) ShowNews(*list);
}

float WorldChatLogController::Lower() const {
    const auto* corner = Object().GetAbove<AtUpperEdge>();
    return corner ? corner->Lower() : 0;
}

bool WorldChatLogController::Fit() {
    constexpr float margins = 28, least = 96;
    engine::Rect whole = engine::UiRect::Find(panel->Object())->Local();
    // The newest lines stay above what the user writes.
    float covered = CoveredByKeyboard(panel->Object());
    float lines = list->Object().Get<engine::ScrollView>()->content->Height();
    engine::UiRect& rect = *engine::UiRect::Find(*box);
    float before = rect.Height();
    // Pushed down it doesn't reach further down.
    float room = std::max(whole.height - Lower(), least) - covered;
    // With a height of 800, 100 pushed down and 300 covered, the room is 400. Lines of 200 make a
    // box of 228; lines of 1000 get what WholeLines finds in 372, plus 28.
    float height = lines + margins <= room ? lines + margins : WholeLines(room - margins) + margins;
    rect.Fill(growsUp ? engine::Vector4(0, covered, 0, whole.height - covered - height)
                      : engine::Vector4(0, whole.height - height, 0, 0));
    constexpr float twoButtons = 128;
    reportButton->SetActive(rect.Height() >= twoButtons);
    return rect.Height() != before;
}

// Adds up from the newest line backwards. With room for 100 and lines of 40 each it gives 80, so
// no line is cut at the top.
float WorldChatLogController::WholeLines(float room) {
    float height = 0;
    for (int i = GetNumberOfCells(*list) - 1; i >= 0; --i) {
        const float next = GetCellViewSize(*list, i);
        if (height + next > room) break;
        height += next;
    }
    // One alone may be longer.
    return height > 0 ? height : room;
}

int WorldChatLogController::GetNumberOfCells(CollectionViewBase&) {
    return log_ ? int(log_->Lines().size()) : 0;
}

CollectionViewCell* WorldChatLogController::GetCellView(CollectionViewBase& view, int place,
                                                        int /*cell*/) {
    auto* cell = view.GetCellView(*row);
    if (cell) cell->SetData(log_->Lines()[size_t(place)]);
    return cell;
}

float WorldChatLogController::GetCellViewSize(CollectionViewBase& view, int place) {
    ChatLog::Entry& line = *log_->Lines()[size_t(place)];
    float& height = line.heights[isUpright_ ? 1 : 0];
    // A negative height means not measured yet. Each line is measured once for each orientation,
    // which relies on the list's width changing only with the orientation.
    if (height < 0) height = row->HeightOf(line, engine::UiRect::Find(view.Object())->Width());
    return height;
}

}  // namespace QuveloWorld
