/*
 * Shows an item as a timeline row and hands dragged edges back to it. A refresh picks colours and
 * icon by the item's type, then sets its words, picture and places before the base class does its
 * own refresh. When the window changes, the row checks again whether the picture fits, may draw a
 * pulled edge to a nearby place, and then stores the window in the item.
 */
#include "module/app/media-editor/timeline/ToggleTimelineCellView.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/phone/HapticUtils.h"
#include "module/app/media-editor/decoration/EditStage.h"
#include "module/app/media-editor/decoration/UVAnimationRenderer.h"

ENGINE_RECORD(ToggleTimelineCellView::CellProperty, decoType, color, sprite)
ENGINE_COMPONENT(ToggleTimelineCellView, "ToggleTimelineCellView", originTimelineGraphic,
                 timelineGraphic, thumbnail, icon, script, cellProperties, deselectedAlpha)

using DecoType = DecoModel::DecoType;

namespace {

// Shared by all rows; the argument tells which one was pressed.
engine::Global<engine::Event<ToggleTimelineCellView&>> pressed;

bool IsText(const DecoItem& item) { return item.Type == DecoType::TextSticker; }
bool IsMusic(const DecoItem& item) { return item.Type == DecoType::Music; }
/// What a row says in place of a picture.
bool HasWords(const DecoItem& item) { return IsText(item) || IsMusic(item); }

void PlaceAt(engine::Graphic& part, float place) {
    part.Rect().SetPosition({place, part.Rect().Position().y});
}

}  // namespace

engine::Event<ToggleTimelineCellView&>& ToggleTimelineCellView::OnBeginLongPressed() {
    return *pressed;
}

void ToggleTimelineCellView::OnLongPressTimeline() {
    TimelineCellView::OnLongPressTimeline();
    pressed->Raise(*this);
}

// --- Its look --------------------------------------------------------------------------------------

void ToggleTimelineCellView::RefreshCellView() {
    if (!Data()) return;
    const DecoItem& item = *Data();
    // A type that isn't listed keeps the colours and the icon that the row had.
    auto look = std::ranges::find(cellProperties, item.Type, &CellProperty::decoType);
    bool isKnown = look != cellProperties.end();
    if (isKnown) ShowLook(*look);
    // Comes before PlaceParts, which places the words of music by whether the icon has a texture.
    ShowParts(isKnown ? &*look : nullptr);
    SetShowTrimmingBar(item.IsSelected && !item.IsCollapsed);
    LoadThumbnail();
    PlaceParts();
    TimelineCellView::RefreshCellView();
}

void ToggleTimelineCellView::ShowLook(const CellProperty& look) {
    const DecoItem& item = *Data();
    bool isBright = item.IsSelected || item.IsCollapsed;
    timelineGraphic->color = look.color;
    // Chosen and open, this is in full colour and the origin graphic is pale. Collapsed, it is in
    // full colour alone; otherwise it is pale alone.
    timelineGraphic->color.a = isBright ? look.color.a : deselectedAlpha;
    timelineGraphic->touchable = item.IsSelected;
    originTimelineGraphic->color = look.color;
    originTimelineGraphic->color.a = item.IsSelected && !item.IsCollapsed ? deselectedAlpha : 0;
}

void ToggleTimelineCellView::ShowParts(const CellProperty* look) {
    constexpr float plainSize = 22;
    constexpr float smallSize = 18;
    const DecoItem& item = *Data();
    // Music keeps its words in a collapsed row, text loses them.
    bool isSaid = HasWords(item) && (IsMusic(item) || !item.IsCollapsed);
    script->Object().SetActive(isSaid);
    // For these types Thumbnail holds the words, for others the name of a picture to load.
    script->text = isSaid ? item.Thumbnail : "";
    script->size = item.IsCollapsed ? smallSize : plainSize;
    if (look) icon->texture = look->sprite;
}

void ToggleTimelineCellView::PlaceParts() {
    const DecoItem& item = *Data();
    // Beside the left bar, when there is one.
    float side = item.IsSelected ? 44 : 14;
    if (IsMusic(item)) {
        constexpr float besideIcon = 87;
        constexpr float alone = 54;
        PlaceAt(*icon, 36);
        PlaceAt(*script, icon->texture ? besideIcon : alone);
    } else if (IsText(item)) {
        PlaceAt(*script, side + 2);
    }
    PlaceAt(*thumbnail, side);
}

void ToggleTimelineCellView::CheckThumbnailVisible() {
    const DecoItem& item = *Data();
    engine::Rect shown = thumbnail->Rect().InParent();
    engine::Rect row = timeline->Local();
    // The picture's right end, counted from the row's left edge so that it compares with a width.
    // With row.x at -350, a picture at -306 that is 60 wide ends at 104.
    float end = shown.x + shown.width - row.x;
    isTooNarrow_ = window_.Width() < end;
    bool hasRoom = !item.IsCollapsed && !isTooNarrow_;
    icon->Object().SetActive(hasRoom && IsMusic(item) && icon->texture);
    thumbnail->Object().SetActive(hasRoom && !HasWords(item) && thumbnail->texture);
}

/// Once for each thing: rows come back for others.
void ToggleTimelineCellView::LoadThumbnail() {
    const DecoItem& item = *Data();
    std::string wanted = HasWords(item) ? "" : item.Thumbnail;
    if (std::exchange(shownPicture_, wanted) == wanted) return;
    loaded_.Clear();
    // A thumbnail that moves has two by two pictures.
    const engine::SceneObject* thing = item.SceneObjectOnCanvas.Get();
    bool isMoving = thing && thing->Get<UVAnimationRenderer>();
    thumbnail->window = isMoving ? engine::Rect(0, 0.5F, 0.5F, 0.5F) : engine::Rect(0, 0, 1, 1);
    // Empties the picture first, so that the former item's isn't seen while the new one loads.
    TextureDownloaderExtensions::Show(*thumbnail, nullptr);
    if (wanted.empty()) return;
    loaded_.Ask(QuveloAssetRequest::Create(wanted), [this](const auto& result) {
        TextureDownloaderExtensions::Show(
            *thumbnail, result ? result->template Get<engine::Texture>() : nullptr);
        // Visibility depends on the texture, so it is decided again once loading has ended, with
        // or without a result.
        CheckThumbnailVisible();
    });
}

// --- Dragged ---------------------------------------------------------------------------------------

float ToggleTimelineCellView::MarkerPlace() const {
    auto* stage = Object().GetAbove<EditStage>();
    auto* clock = KivraAdapter::Get<IVideoController>();
    return stage && clock ? stage->Line().ShareOf(clock->Time()) * MaxTimelineWidth : 0;
}

void ToggleTimelineCellView::OnChangedTimelineRect(Change change) {
    if (!Data()) return;
    CheckThumbnailVisible();
    Snap(change);
    // Merely showing a row leaves the item's shares as they were. In the other cases Snap has run
    // first, so the window is stored after snapping.
    if (change != Change::Shown) window_.Store(*Data());
}

void ToggleTimelineCellView::Snap(Change change) {
    auto* stage = Object().GetAbove<EditStage>();
    auto* clock = KivraAdapter::Get<IVideoController>();
    float medium = stage && clock ? stage->Line().ShareOf(clock->trim.begin) : 0;
    // Both are 0 without a stage or a clock, so the row's start then counts as a place.
    std::vector<float> others{MarkerPlace(), medium * MaxTimelineWidth};
    auto follow = [&](TimelineSnap& snap, float edge, float range) {
        return snap.Follow(edge, {range, others[0], others[1]});
    };
    // Both edges are followed at each change, even when neither is pulled. This keeps their
    // remembered steps current, so an edge that was carried somewhere doesn't count as just
    // arrived at the next pull.
    auto left = follow(left_, window_.left, window_.from);
    // Truncating doesn't change the step, which comes from the whole part anyway; it makes the
    // answer whole, such as 466 for 466.7.
    auto right = follow(right_, window_.right, std::trunc(window_.to));
    auto& place = change == Change::Left ? left : right;
    if ((change != Change::Left && change != Change::Right) || !place) return;
    HapticUtils::Execute(true);
    float begin = change == Change::Left ? *place : window_.left;
    float end = change == Change::Right ? *place : window_.right;
    SetTrimmingBoundary(begin / MaxTimelineWidth, end / MaxTimelineWidth);
}
