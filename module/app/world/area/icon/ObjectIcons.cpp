/*
 * Keeps one button over each thing that is near and has its icon enabled, and passes taps on to
 * that thing. Refresh is told of an area and makes, updates or removes its view. OnFrame hides
 * views by what the user is doing, and acts just when that changes. The view itself follows its
 * area in the late frame, for its glow and its place.
 */
#include "module/app/world/area/icon/ObjectIcons.h"

#include "engine/base/Record.h"
#include "engine/ui/UiRect.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world/movement/CharacterSeat.h"
#include "module/app/world/room/IMapLoader.h"

ENGINE_COMPONENT(QuveloWorld::WorldObjectIconView, "QuveloWorld.WorldObjectIconView", disc, icon,
                 sprites, colors)
ENGINE_CALLS(QuveloWorld::WorldObjectIconView, OnClick)
ENGINE_COMPONENT(QuveloWorld::ObjectIcons, "QuveloWorld.ObjectIcons")

namespace QuveloWorld {

void WorldObjectIconView::Show(WorldObjectArea& area) {
    area_ = &area;
    area.OnShowIcon();
    offset = area.iconOffset;
    UpdateIcon();
}

void WorldObjectIconView::UpdateIcon() {
    if (!area_) return;
    auto kind = size_t(area_->Icon());
    // A kind past the end falls back to the first picture: with 5 sprites, kind 7 shows sprite 0.
    if (icon && !sprites.empty()) icon->texture = sprites[kind < sprites.size() ? kind : 0];
    if (disc) disc->color = kind < colors.size() ? colors[kind] : engine::Color(1, 1, 1, 1);
    glows_ = area_->IconGlows();
    if (!glows_) return glow_.Clear();
    // Refresh comes here again for icons that are already up, so a glow that is there is left
    // running.
    if (!glow_.Get()) glow_.Show("FX_AttachOccupation_Button", Object());
}

void WorldObjectIconView::OnLateFrame() {
    // Who stands before it may have bought just now what makes it glow.
    if (area_ && area_->IconGlows() != glows_) UpdateIcon();
    auto* map = RoomController::Find<IWorldMap>();
    auto* loader = map ? map->mapLoader() : nullptr;
    if (area_) offset = area_->iconOffset;
    if (area_ && loader && loader->mapType() == qwcommonpb::MapType_Enum_Custom) {
        // Things that users build are turned any way, and their icons with them.
        const engine::SceneObject& object = area_->Object();
        engine::Vector3 ahead = object.Forward();
        auto heading = engine::AngleAxis(glm::degrees(std::atan2(ahead.x, ahead.z)), {0, 1, 0});
        // Turning about the upright axis cancels out, so such a thing keeps its plain iconOffset.
        // Only a tilt gets through: rolled by 90 degrees about its forward axis, {0, 1, 0} comes
        // out sideways.
        offset = glm::inverse(heading) * object.Rotation() * area_->iconOffset;
    }
    // Last, so that the base finds this frame's offset.
    Hovering::OnLateFrame();
}

void WorldObjectIconView::OnClick() {
    // The icon may still be in sight in these modes; the tap is swallowed here.
    bool isBusy = WorldFlags::IsBusy() || WorldFlags::Now().HasAny(isFishingMode | isSkiJumpMode);
    if (area_ && !isBusy) area_->OnClick();
}

void ObjectIcons::Refresh(WorldObjectArea& area) {
    // This makes an empty entry for a new area. The branch below erases it again, and if no view
    // can be made it stays empty, so the next Refresh tries once more. As view refers into the
    // map, it must not be used after the erase.
    auto& view = icons_[&area];
    if (!area.showIcon || !area.IsNear() || !area.IsIconEnabled()) {
        if (view) Destroy(view->Object());
        icons_.erase(&area);
        return;
    }
    if (view) return view->UpdateIcon();
    view =
        Hovering::Add<WorldObjectIconView>("world/over/Object", area.Object(), HoverKind::Object);
    if (!view) return;
    view->Show(area);
    // OnFrame sets isShown just when driving begins or ends, so a view made in between has to take
    // the present state here.
    view->isShown = !drives_ || area.IsSeenByDrivers();
}

void ObjectIcons::OnFrame() {
    bool hides = IsElsewhere();
    if (std::exchange(hidesAll_, hides) != hides) {
        Hovering::HideAll(HoverKind::Object, *this, hides);
    }
    // A passenger who follows a driver does not count as driving.
    bool drives = WorldFlags::Is(isVehicle) && !WorldObjectArea::IsFollowing();
    if (drives == drives_) return;
    drives_ = drives;
    for (auto& [area, view] : icons_) {
        if (area && view) view->isShown = !drives || area->IsSeenByDrivers();
    }
}

bool ObjectIcons::IsElsewhere() {
    bool sits = CharacterSeat::Of(Account::id()) && !WorldObjectArea::IsFollowing();
    // The last two flags stand for the ordinary state, so it is their absence that hides the
    // icons.
    return sits || WorldFlags::Is(isOneToOne) || !WorldFlags::Is(isCameraOff) ||
           !WorldFlags::Is(isObservationNone);
}

}  // namespace QuveloWorld
