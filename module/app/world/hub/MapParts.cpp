/*
 * Decides which components a map may bring along. An object at hand is judged by its state if it
 * is a canvas or a camera; everything else is judged by its type, first by family and then by a
 * fixed list of names. The map loader hands this check to its runtime, and what isn't known here
 * is refused, so a new kind of part stays out of maps until its family or name is added.
 */
#include "module/app/world/hub/MapParts.h"

#include <algorithm>
#include <string_view>

#include "engine/base/Type.h"
#include "engine/graphics/Camera.h"
#include "engine/ui/Canvas.h"
#include "module/QUVELO.Script/ScriptScene.h"
#include "module/app/state/SharedVariable.h"
#include "module/app/world/area/WorldTriggerArea.h"

namespace QuveloWorld {

namespace {

/// In the order of the alphabet. Without "QuveloWorld." and "VezeZurozu.Net.".
constexpr std::string_view others[] = {"ActionObjectParameter",
                                       "AnimationOverrideSetting",
                                       "AnimationPlayer",
                                       "AnimationsRandomPlayer",
                                       "AutoParticle",
                                       "BoolVariableColorSetter",
                                       "BoolVariableSetter",
                                       "CharacterMovementParamOverrideSetting",
                                       "ConditionalShow",
                                       "DoAction",
                                       "DoButtonOverrides",
                                       "DynamicCharacterMovementParamOverrideSetting",
                                       "FixedWidthEllipsisLocalizedTextSetter",
                                       "FloatVariableSetter",
                                       "IntVariableSetter",
                                       "LabeledAreaSetting",
                                       "LegacyResponsiveAreaAnimation",
                                       "LegacyWorldDecorationObjectSetting",
                                       "LocalEventListener",
                                       "MirrorRenderArea",
                                       "MirrorScript",
                                       "MultiBoolVariableSetter",
                                       "NetworkSyncActiveState",
                                       "NetworkSyncAnimation",
                                       "ObjectAutoLoader",
                                       "ObjectSelfRotator",
                                       "QuestTrackingObject",
                                       "QuveloWorldText",
                                       "QuveloWorldTextSetter",
                                       "ResponsiveAreaAnimation",
                                       "RotationSyncWithCamera",
                                       "ShootingTargetController",
                                       "StringVariableColorSetter",
                                       "StringVariableEllipsisTextSetter",
                                       "StringVariableSetter",
                                       "StringVariableSpriteSetter",
                                       "StringVariableTextureUrlSetter",
                                       "StringVariableThumbnailSetter",
                                       "TeleportParameter",
                                       "TemplateLightmapData",
                                       "TrackingObject",
                                       "TriggerSyncAnimation",
                                       "UIBlockSetting",
                                       "VariableWidthEllipsisLocalizedTextSetter",
                                       "Vector2VariableSetter",
                                       "VehicleBlockCollider",
                                       "ViverAveContentsHelper",
                                       "WorldActionCombiner",
                                       "WorldActionObjectActivator",
                                       "WorldActionObjectAreaExit",
                                       "WorldActionObjectChangeAnimation",
                                       "WorldActionObjectSetting",
                                       "WorldActionPaidObjectSetting",
                                       "WorldAnimatedNPCObjectArea",
                                       "WorldAnimatedNPCObjectAttach",
                                       "WorldAnimatedNPCObjectSetting",
                                       "WorldAreaTimer",
                                       "WorldAttachObjectSetting",
                                       "WorldAttachPaidObjectSetting",
                                       "WorldDecorationObjectSetting",
                                       "WorldDoorObject",
                                       "WorldDoorObjectAreaSetting",
                                       "WorldFishingObjectSetting",
                                       "WorldGameObjectSetting",
                                       "WorldImageBannerObject",
                                       "WorldItemObjectSetting",
                                       "WorldLocalSpawnPoint",
                                       "WorldMannequinObjectSetting",
                                       "WorldMapDisplayTSShop",
                                       "WorldMapText",
                                       "WorldParticleCameraOffset",
                                       "WorldPickUpObjectGroup",
                                       "WorldShootingObjectSetting",
                                       "WorldSkiJumpObjectSetting",
                                       "WorldVehicleAttachObjectSetting",
                                       "WorldVehicleObjectSetting",
                                       "WorldVideoBannerObject",
                                       "WorldViverAveObjectSetting"};

}  // namespace

// `thing` may be null when only the type is known, as when types are gathered before one is made.
// A `dynamic_cast` of null gives null, so the two checks by state are then passed over and the
// type decides. With an object at hand, a canvas or camera gets its final answer from those checks
// and never reaches the list of names.
bool MayStandInMaps(const std::type_info& type, const engine::Tracked* thing) {
    // A canvas may stand in the world or inside another canvas. One that is neither is refused, so
    // a map can't lay its own surface over the application's screen.
    if (const auto* canvas = dynamic_cast<const engine::Canvas*>(thing))
        return canvas->mode == engine::Canvas::Mode::World || canvas->IsInside();
    // A camera needs a target to draw into; without one it is refused, as its picture would go to
    // the screen.
    if (const auto* camera = dynamic_cast<const engine::Camera*>(thing))
        return bool(camera->target);
    // These families are let in as a whole, so a new trigger area or shared variable that derives
    // from such a base needs no entry in the list.
    if (engine::IsA(type, typeid(WorldTriggerArea)) ||
        engine::IsA(type, typeid(VezeZurozu::Net::SharedVariableBase)) ||
        QUVELO::Script::IsOfWorlds(type)) {
        return true;
    }
    // A type that isn't registered has no name to look up, and the check of `known` below then
    // refuses it.
    const engine::Type* known = engine::Type::Find(type);
    // The search halves the list and so relies on its order, which goes by character code,
    // capitals before small letters: "AnimationPlayer" stands before "AnimationsRandomPlayer"
    // because "P" comes before "s". An entry put in the wrong place may not be found, and its part
    // would be refused although it is listed. The names must match in full, as the type's short
    // name gives them; a class derived from a listed one isn't let in by that.
    return known && std::ranges::binary_search(others, known->ShortName());
}

}  // namespace QuveloWorld
