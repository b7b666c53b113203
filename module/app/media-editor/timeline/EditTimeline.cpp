/*
 * Runs the lower part of a media editor, which is either in Main, with all tools, or in Sub, with
 * one open tool. The panel stays hidden until the video controller has a duration; Begin then
 * reveals it, connects the events and shows Main. Changes of state go through Show, which pauses
 * or plays, switches the toolbars and tells the item manager the current type. When the manager
 * raises OnListed, ListThings reloads the rows, which this object supplies as the list's delegate.
 * Choose carries a selection from a row to both the canvas gestures and the manager.
 */
#include "module/app/media-editor/timeline/EditTimeline.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/SecondTap.h"
#include "module/QUVELO.GUI/screen/UprightLook.h"
#include "module/app/media-editor/decoration/DecoKinds.h"
#include "module/app/media-editor/decoration/DecoObjects.h"
#include "module/app/media-editor/decoration/SubtitleInfo.h"
#include "module/app/media-editor/panels/DecoSubtitlesPresenter.h"
#include "module/app/media-editor/timeline/EditTutorials.h"

ENGINE_COMPONENT(EditTimeline, "EditTimeline", panel, videoStatusBar, videoThumbnailPresenter,
                 trackTitle, timelineView, mainCellTemplate, subCellTemplate, bars, toolbars, tools,
                 toolRow, videoEditItems)
ENGINE_CALLS(EditTimeline, OnAdd, OnDelete, OnChange, OnDone, OnCancelCut)

using DecoType = DecoModel::DecoType;
using Quvelo::UI::CollectionViewBase;

// --- As soon as there is time ----------------------------------------------------------------------

void EditTimeline::OnStart() {
    panel->SetActive(false);
    // The room turns with the phone.
    engine::Watch(
        *this, [this] { return engine::UiRect::Find(Object())->Size(); },
        [this](engine::Vector2) { Arrange(); });
    // The stage, the controller and a duration above zero must all be there, because Begin and
    // Connect use the first two without asking again.
    engine::Watch(
        *this,
        [this] {
            auto* clock = KivraAdapter::Get<IVideoController>();
            return Object().GetAbove<EditStage>() && clock && clock->Duration() > 0;
        },
        [this](bool hasTime) {
            if (hasTime) engine::Dispatcher::Start(Begin(*this), *this);
        });
}

engine::Routine EditTimeline::Begin(engine::Ref<EditTimeline> self) {
    engine::Ref<EditStage> stage(self->Object().GetAbove<EditStage>());
    // A film's pictures come one by one, while the user goes on.
    const bool isFilm = std::holds_alternative<std::filesystem::path>(stage->medium);
    // An optional, so that the overlay can be left out for films; otherwise it stays until the
    // coroutine ends, past the wait for the thumbnails.
    std::optional<Loading::LoadingScope> overlay;
    if (!isFilm) overlay.emplace("EditTimeline");
    self->panel->SetActive(true);
    for (const auto& tool : self->videoEditItems) tool->SetActive(true);
    // Set before the wish is replayed: without it OpenTool would just store the wish again.
    self->hasTime_ = true;
    self->Connect();
    self->Show(EditUiState::Main, DecoType::None);
    if (auto wished = std::exchange(self->wished_, std::nullopt)) self->OpenTool(*wished);
    co_await self->videoThumbnailPresenter->AddThumb(stage);
    if (isFilm) co_return;
    // What has brought the time.
    const auto& things = DecoItemManager::DecoItems();
    // A track leaves all tools in view. Anything else that came last gets its tool opened and is
    // selected in it.
    if (things.empty() || things.back()->Type == DecoType::Music) co_return;
    self->Show(EditUiState::Sub, things.back()->Type);
    self->Choose(*things.back());
}

/// Once others stand in it.
engine::Routine EditTimeline::ShowOtherBooth(engine::Ref<EditTimeline> self) {
    Loading::LoadingScope overlay("EditTimeline");
    co_await self->videoThumbnailPresenter->AddThumb(self->Object().GetAbove<EditStage>());
}

void EditTimeline::Connect() {
    auto& stage = *Object().GetAbove<EditStage>();
    auto& clock = *KivraAdapter::Get<IVideoController>();
    VideoThumbnailPresenter& medium = *videoThumbnailPresenter;
    medium.Bind(clock, clock.trim);
    medium.OnScrolled.Add(stage, [&stage](double begin) { stage.SetLineBegin(begin); });
    // Begin loads the first thumbnails itself, so the camera that is there at the start is skipped
    // and later ones load them anew.
    engine::Watch(
        stage, [&stage] { return stage.BoothCamera(); },
        [this](const engine::Camera* booth) {
            if (booth) engine::Dispatcher::Start(ShowOtherBooth(*this), *this);
        },
        engine::First::Skip);

    timelineView->SetCellViewSizeDelegate(this);
    timelineView->SetDelegate(this);
    timelineView->SelectedIndexChanged.Add(*this, [this] {
        const auto& items = Things().CurrentItems();
        // No selection is -1, which becomes a huge size_t and so fails the range check below.
        auto index = size_t(timelineView->SelectedIndex());
        // An item that is selected already is not chosen again, so an index that merely follows
        // the selection ends here.
        if (index < items.size() && !items[index]->IsSelected) Choose(*items[index]);
        // A tap on the chosen row: its thing may have no frame yet.
        const DecoItem* chosen = Things().Selected();
        if (timelineView->SelectedIndex() < 0 && chosen) Choose(*chosen);
    });
    Things().OnListed.Add(*this, [this](bool scrollTo) { ListThings(scrollTo); });
    Screen().Gestures().onSelected.Add(
        *this, [this](engine::SceneObject& thing) { Things().SelectByID(thing.Id(), true); });
    ToggleTimelineCellView::OnBeginLongPressed().Add(*this, [this](ToggleTimelineCellView& row) {
        // A track would jump while it moves.
        if (Things().CurrentDecoType() == DecoType::Music) videoStatusBar->Pause();
        if (row.Data() && !row.Data()->IsSelected) Choose(*row.Data());
    });
    DecoItemObserver::OnStartDecoModel().Add(
        *this, [this](engine::SceneObject& thing, DecoType type, const std::string&, double) {
            // A track that starts while all tools are shown teaches nothing; a tool has to be
            // open.
            bool isNew = type == DecoType::Music && state_ == EditUiState::Sub;
            if (isNew && !MusicEditTutorialPresenter::CheckEverSeen()) {
                engine::Dispatcher::Start(TeachTracks(*this, thing), *this);
            }
        });
}

// --- One tool, or all ------------------------------------------------------------------------------

bool EditTimeline::OpenTool(DecoType type) {
    // Without a duration a film remembers the tool and returns true, since Begin will open it; a
    // later tap replaces an earlier one. Other media return false.
    if (!hasTime_) {
        const auto* stage = Object().GetAbove<EditStage>();
        bool isFilm = stage && std::holds_alternative<std::filesystem::path>(stage->medium);
        if (isFilm) wished_ = type;
        return isFilm;
    }
    // Trimming works on the medium and needs no things. Any other tool without things first opens
    // the popup that adds one, and if no popup comes, the state stays as it was though the result
    // is still true.
    bool isEmpty = type != DecoType::Trimming && !DecoItemManager::HasItems(type);
    if (!isEmpty || OpenPopup(type)) Show(EditUiState::Sub, type);
    if (type == DecoType::Trimming) TeachCutting();
    return true;
}

bool EditTimeline::CloseTool() {
    if (!HasTool()) return false;
    // Read before Show, which sets the current type to None.
    DecoType closed = Things().CurrentDecoType();
    Show(EditUiState::Main, DecoType::None);
    // The tools have just come to stand where "Done" was.
    IgnoreSecondTap(tools->Object());
    // Raised after Show, so listeners already find HasTool false.
    OnToolClosed.Raise(closed);
    return true;
}

// Switches between all tools and one of them. Main is called with None, so no list belongs to a
// tool then.
void EditTimeline::Show(EditUiState state, DecoType type) {
    state_ = state;
    bool isTool = state == EditUiState::Sub;
    // Kept at the moment of opening, before anything can be cut, for OnCancelCut to put back.
    if (type == DecoType::Trimming) {
        trimBefore_ = KivraAdapter::Get<IVideoController>()->trim;
        lineBefore_ = videoThumbnailPresenter->Line().begin;
    }
    if (isTool) {
        videoStatusBar->Pause();
    } else {
        Screen().Gestures().Deselect();
        videoStatusBar->Play();
    }
    timelineView->Object().SetActive(isTool);
    bars->SetActive(isTool);
    for (const auto& bar : toolbars) bar->Object().SetActive(isTool && bar->decoType == type);
    // The toolbars are switched before this, so that a listing finds the right one through
    // Toolbar. Arrange comes after it, because Height asks for the current type.
    Things().SetCurrentDecoType(type);
    videoThumbnailPresenter->OnChangedUiSate(state, type, !Things().CurrentItems().empty());
    Arrange();
}

void EditTimeline::Rewind() {
    if (hasTime_) videoThumbnailPresenter->Rewind();
}

namespace {

/// With all tools the panel is empty at the top.
constexpr float inMain = 143;
constexpr float emptyInMain = 47;

}  // namespace

// An open tool has the height of its kind. With all tools, the panel adds 143 - 47 = 96 once there
// is time: tools 200 high give 296.
float EditTimeline::Height() const {
    if (HasTool()) return DecoKind::Of(Things().CurrentDecoType()).panel;
    return tools->Height() + (hasTime_ ? inMain - emptyInMain : 0);
}

/// Above the tools or in their place, at the right when the phone lies on its side.
void EditTimeline::Arrange() {
    tools->Object().SetActive(!HasTool());
    auto& below = engine::UiRect::Of(*panel);
    below.SetHeight(HasTool() ? Height() : inMain);
    bool isWide = !UprightLook::IsUpright(Object());
    // A panel 1000 wide in a room 1600 wide moves by (1600 - 1000) / 2 = 300, which brings a
    // centred panel to the right edge.
    float side = isWide ? (engine::UiRect::Of(Object()).Width() - below.Width()) / 2 : 0;
    below.SetPosition({side, HasTool() ? 0 : tools->Height()});
    engine::UiRect::Of(videoStatusBar->Object()).SetPosition({0, HasTool() ? 0 : -emptyInMain});
    if (!isWide) FitTools();
}

/// They stand in one line, which ends with the last one.
void EditTimeline::FitTools() {
    constexpr float toolWidth = 124;
    constexpr float edges = 12;
    // Hidden tools take no room, so this has to run after tools are switched on, as Begin does
    // before Show. Five active tools give 5 * 124 + 12 = 632.
    auto count = std::ranges::count_if(toolRow->Object().Children(),
                                       [](const auto& tool) { return tool->Active(); });
    toolRow->SetWidth(float(count) * toolWidth + edges);
}

// --- The things ------------------------------------------------------------------------------------

void EditTimeline::ShowTrack() {
    auto isTrack = [](const auto& item) { return item->Type == DecoType::Music; };
    const auto& things = DecoItemManager::DecoItems();
    // The first track gives the title; without one the title is empty.
    auto track = std::ranges::find_if(things, isTrack);
    trackTitle->SetTitle(track == things.end() ? "" : (*track)->Thumbnail);
    trackTitle->SetVisible(state_ == EditUiState::Main);
}

void EditTimeline::ListThings(bool scrollTo) {
    ShowTrack();
    const auto& items = Things().CurrentItems();
    DecoType type = Things().CurrentDecoType();
    // With all tools shown no toolbar is active, and this is null.
    if (CustomToolbar* bar = Toolbar()) {
        if (type == DecoType::Music) bar->SetIsOn(items.empty());
        bar->SetIsDeletable(Things().SelectedIndex() >= 0);
    }
    // The title and the toolbar are up to date by now; the list itself is laid out only while it
    // is in the scene.
    if (!timelineView->Object().InScene()) return;
    // Trimming has no things of its own kind, so its list holds all things in low rows, while
    // another tool gets high rows for its own.
    bool isAll = type == DecoType::Trimming;
    auto& list = *engine::UiRect::Find(timelineView->Object());
    constexpr float allHeight = 78;
    constexpr float toolHeight = 252;
    list.SetHeight(isAll ? allHeight : toolHeight);
    list.SetPosition({0, isAll ? -204.0F : -178.0F});
    timelineView->spacing = {0, isAll ? 8.0F : 16.0F};
    // Sizes have to be set before ReloadData, as GetCellViewSize hands out this height.
    timelineView->cellSize = {TimelineWindow::RowWidth, isAll ? 2.0F : 80.0F};
    // Read before the reload and given back to it, so that a refresh does not move the list.
    float before = timelineView->NormalizedScrollPosition();
    timelineView->SetSelectedIndex(Things().SelectedIndex());
    timelineView->ReloadData(before);
    if (scrollTo && Things().SelectedIndex() >= 0) {
        timelineView->JumpToDataIndex(Things().SelectedIndex());
    }
}

void EditTimeline::Choose(const DecoItem& item) {
    // Selecting works through the object on the canvas, so a thing that has none yet is left
    // alone. Tapping its row again tries once more.
    if (!item.SceneObjectOnCanvas) return;
    Screen().Gestures().Select(item.SceneObjectOnCanvas.Get());
    Things().SelectByID(item.SceneObjectOnCanvas.Id(), false);
}

CustomToolbar* EditTimeline::Toolbar() const {
    // Show activates the bars whose type matches the open tool, so the active one is the current
    // one.
    auto found =
        std::ranges::find_if(toolbars, [](const auto& bar) { return bar->Object().Active(); });
    return found == toolbars.end() ? nullptr : found->Get();
}

int EditTimeline::GetNumberOfCells(CollectionViewBase& /*scroller*/) {
    return int(Things().CurrentItems().size());
}

Quvelo::UI::CollectionViewCell* EditTimeline::GetCellView(CollectionViewBase& scroller,
                                                          int dataIndex, int /*cellIndex*/) {
    bool isAll = Things().CurrentDecoType() == DecoType::Trimming;
    // The template follows the same test as the sizes in ListThings; the two have to agree.
    auto* row = scroller.GetCellView(isAll ? *mainCellTemplate : *subCellTemplate);
    if (!row) return nullptr;
    row->SetData(Things().CurrentItems()[size_t(dataIndex)]);
    row->Object().SetActive(true);
    return row;
}

/// Among all things, a track can still be read.
float EditTimeline::GetCellViewSize(CollectionViewBase& /*scroller*/, int dataIndex) {
    constexpr float readable = 40;
    bool isAll = Things().CurrentDecoType() == DecoType::Trimming;
    bool isTrack = Things().CurrentItems()[size_t(dataIndex)]->Type == DecoType::Music;
    // In the list of all things a track is 40 high and the others 2. In a tool's own list each row
    // has the 80 from cellSize.
    return isAll && isTrack ? readable : timelineView->cellSize.y;
}

// --- The open tool's bar ---------------------------------------------------------------------------

Popup* EditTimeline::OpenPopup(DecoType type) {
    // Without installed popups the result is null, and OpenTool then does not enter an empty tool.
    IDecorationPopups* popups = *IDecorationPopups::Installed;
    if (!popups) return nullptr;
    switch (type) {
        case DecoType::Music: return popups->OpenMusic();
        case DecoType::Character: return popups->OpenCharacter(nullptr);
        case DecoType::ImageSticker: return popups->OpenSticker();
        case DecoType::TextSticker: return popups->OpenText();
        // Trimming and the remaining kinds have nothing to add, so OnAdd does nothing for them.
        default: return nullptr;
    }
}

void EditTimeline::OnAdd() { OpenPopup(Things().CurrentDecoType()); }

void EditTimeline::OnDelete() { Things().Delete(); }

void EditTimeline::OnChange() {
    const DecoItem* chosen = Things().Selected();
    if (!chosen || !chosen->SceneObjectOnCanvas) return;
    // A character has a popup of its own. For other things the subtitle popup is opened and then
    // handed the thing's SubtitleInfo.
    if (chosen->Type == DecoType::Character) {
        return Screen().OpenCharacterPopup(chosen->SceneObjectOnCanvas.Get());
    }
    auto* popup = Screen().OpenSubPopup<DecoSubtitlesPresenter>();
    if (popup) popup->editingInfo = chosen->SceneObjectOnCanvas->Get<SubtitleInfo>();
}

void EditTimeline::OnCancelCut() {
    // Restored before closing, because CloseTool starts playback, which should run over the old
    // length.
    videoThumbnailPresenter->Restore(trimBefore_, lineBefore_);
    CloseTool();
}

// --- Taught once -----------------------------------------------------------------------------------

void EditTimeline::TeachCutting() {
    if (VideoEditTutorialPresenter::CheckEverSeen()) return;
    auto* page = PopupExtensions::OpenPopuphPage<VideoEditTutorialPresenter>();
    if (!page) return;
    page->UseOnlyFirstTooltip(Things().IsBooth)
        .SetThumbnails(videoThumbnailPresenter->Thumbnails())
        .ExistItem(!DecoItemManager::DecoItems().empty());
    PlayAfter(*page);
    // Besides the listener in PlayAfter, this one reports the end of the lesson, however the page
    // was closed.
    page->OnPopupClosed()->Add(*this, [this] { OnCuttingTaught.Raise(); });
}

engine::Routine EditTimeline::TeachTracks(engine::Ref<EditTimeline> self,
                                          engine::Ref<engine::SceneObject> track) {
    // The event comes while the track is just starting, so the lookup waits for the end of the
    // frame. By then the track may be gone or unlisted, and no page opens.
    co_await engine::EndOfFrame();
    const DecoItem* item = track ? DecoItemManager::Find(*track) : nullptr;
    auto* page = item ? PopupExtensions::OpenPopuphPage<MusicEditTutorialPresenter>() : nullptr;
    if (!page) co_return;
    page->SetDecoItem(*item);
    self->PlayAfter(*page);
}

// Show has paused the medium for the open tool; after the tutorial it plays although the tool
// stays open.
void EditTimeline::PlayAfter(Popup& tutorial) {
    videoStatusBar->Pause();
    tutorial.OnPopupClosed()->Add(*this, [this] { videoStatusBar->Play(); });
}
