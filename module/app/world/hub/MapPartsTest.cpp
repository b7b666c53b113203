/*
 * Packs small templates into a bundle, opens it under the rule of MayStandInMaps and checks which
 * of them still load. FromOutside does this for the tests here: a template comes back when its
 * parts are allowed, and null when the rule refuses one. The first tests feed it the playground's
 * files and hand-written JSON that must load. The last two feed it what must be refused, and tell
 * the test world beforehand which messages that brings.
 */
#include <gtest/gtest.h>

#include "engine/assets/Bundle.h"
#include "engine/assets/Resources.h"
#include "engine/base/Files.h"
#include "engine/scene/Template.h"
#include "engine/testing/TestWorld.h"
#include "module/app/world/hub/MapParts.h"

namespace QuveloWorld {
namespace {

/// Null when it may not be held.
engine::Shared<engine::Template> FromOutside(std::string_view map) {
    engine::BundleWriter writer;
    writer.Add("Map.template", std::vector<uint8_t>(map.begin(), map.end()));
    auto bundle = *engine::Bundle::Open(writer.Write("Map"));
    // The rule belongs to the bundle and has to be set before Load, which is when the parts of the
    // template are judged.
    bundle->mayHold = MayStandInMaps;
    return bundle->Load<engine::Template>("Map");
}

TEST(MapParts, WhateverStandsInThePlaygroundMayStandInMapsByUsers) {
    engine::TestWorld world;
    int corners = 0;
    for (const auto& file : std::filesystem::directory_iterator("content/maps/playground")) {
        // Other files may lie in the folder too. Folders below it aren't entered.
        if (file.path().extension() != ".template") continue;
        ++corners;
        // EXPECT instead of ASSERT: after a refusal the loop goes on, so one run names every file
        // that needs an entry in the list.
        EXPECT_TRUE(FromOutside(*engine::Files::ReadText(file.path())))
            << file.path() << ": its new part belongs into the list of MapParts.cpp";
    }
    // An empty folder would get through the loop without a single check, so at least 11 templates
    // have to be seen.
    EXPECT_GT(corners, 10);
}

TEST(MapParts, AThingMayBringItsBakedLight) {
    engine::TestWorld world;
    EXPECT_TRUE(FromOutside(R"({"components": [{"type": "Model"},
        {"type": "QuveloWorld.TemplateLightmapData", "m_RendererInfo": [
            {"renderer": "#Model", "lightmapIndex": 1, "lightmapOffsetScale": [0.5, 0.5, 0, 0.5]}]}]})"));
}

TEST(MapParts, WhatOnlyMapsNameMayStandInThem) {
    engine::TestWorld world;
    // Parts come in two ways, as components of an object and as named entries under "data". Both
    // are asked about here.
    EXPECT_TRUE(FromOutside(R"({"components": [
        {"type": "Collider"}, {"type": "QuveloWorld.VehicleBlockCollider", "categories": ["Ground"]},
        {"type": "QuveloWorld.RotationSyncWithCamera", "freezeAxis": 2}],
        "data": {"Spot": {"type": "QuveloWorld.WorldFishingObjectSetting"}}})"));
}

TEST(MapParts, SignsMaySayWhatTheApplicationSays) {
    engine::TestWorld world;
    // The mode matters: a canvas with the mode "Camera", or with none, is refused further below.
    EXPECT_TRUE(FromOutside(R"({"components": [{"type": "Canvas", "mode": "World"}], "children": [
        {"components": [{"type": "QuveloWorldText"}, {"type": "QuveloWorldTextSetter", "key": "QW_A"}]},
        {"components": [{"type": "Label"}, {"localizedKey": "QW_A", "width": 200,
            "type": "VezeZurozu.Net.FixedWidthEllipsisLocalizedTextSetter"}]},
        {"components": [{"type": "Label"}, {"localizedKey": "QW_A", "space": 20,
            "type": "VezeZurozu.Net.VariableWidthEllipsisLocalizedTextSetter"}]}]})"));
}

TEST(MapParts, OlderMapsNameThingsTheirWay) {
    engine::TestWorld world;
    EXPECT_TRUE(FromOutside(R"({"components": [
        {"type": "QuveloWorld.LegacyResponsiveAreaAnimation", "stopAndPlayable": false},
        {"type": "QuveloWorld.MirrorScript", "TextureSize": 512}],
        "data": {"Hat": {"type": "QuveloWorld.LegacyWorldDecorationObjectSetting", "rate": 1}}})"));
}

TEST(MapParts, SettingsThatHardlyAnybodyNeedsAreKnownToo) {
    engine::TestWorld world;
    // One template can carry all of these since a single refused part makes the whole load null.
    // "Dance" and "Bot" are named again by the areas below, so the settings are tried together
    // with the components that use them.
    EXPECT_TRUE(FromOutside(R"({"data": {
        "Lit": {"type": "VezeZurozu.Net.BoolVariable", "useInitialValue": false, "initialValue": false,
                "savedValue": true, "mode": "INSTANCE", "savePermanent": false},
        "Count": {"type": "VezeZurozu.Net.IntVariable", "savedValue": 3, "savePermanent": false},
        "Share": {"type": "VezeZurozu.Net.FloatVariable", "savedValue": 0.5},
        "Text": {"type": "VezeZurozu.Net.StringVariable", "savedValue": "a"},
        "Place": {"type": "VezeZurozu.Net.Vector2Variable", "savedValue": [1, 2]},
        "Dance": {"type": "QuveloWorld.WorldActionPaidObjectSetting", "action": "ANI_FLAP"},
        "Bot": {"type": "QuveloWorld.WorldViverAveObjectSetting", "uri": ""}},
        "components": [{"type": "Collider"},
            {"type": "QuveloWorld.WorldActionPaidObjectArea", "actionObjectSetting": "Dance", "id": "ANI_FLAP"}],
        "children": [{"name": "Exit"}, {"components": [{"type": "Collider"},
            {"type": "QuveloWorld.WorldViverAveObjectArea", "setting": "Bot", "exitPoints": ["../Exit"], "timeRate": 8}]}]})"));
}

TEST(MapParts, NothingOfAMapLiesOverTheApplicationOrHearsTheUser) {
    engine::TestWorld world;
    world.Expect("may not hold a");
    // Each map stands alone, so that one refusal can't hide that another map was let in.
    for (const char* map : {
             R"({"components": [{"type": "Canvas", "order": 1000000}], "children": [
                 {"components": [{"type": "Picture", "color": "#FFFFFF"}]},
                 {"components": [{"type": "Label", "text": "Type your password:"}]}]})",
             R"({"components": [{"type": "Canvas", "mode": "Camera"}]})",
             R"({"components": [{"type": "Canvas", "mode": "World"}], "children": [
                 {"components": [{"type": "TextField"}]}]})",
             R"({"components": [{"type": "Camera", "order": 1000}]})",
             R"({"components": [{"type": "Gesture"}]})",
             R"({"components": [{"type": "SoundListener"}]})",
         }) {
        EXPECT_FALSE(FromOutside(map)) << map;
    }
    // The counterpart: canvas and label do load once the canvas stands in the world. It was their
    // use above that was refused, not their types.
    EXPECT_TRUE(FromOutside(R"({"components": [{"type": "Canvas", "mode": "World"}],
        "children": [{"components": [{"type": "Label", "text": "The old mill"}]}]})"));
}

TEST(MapParts, WhatTheApplicationConsistsOfDoesntComeInAMap) {
    engine::TestWorld world;
    world.Expect("may not hold a");
    world.Expect("no data asset is called");
    // The application's parts are tried as a component, as a child taken from another template,
    // and as a data asset.
    for (const char* map : {R"({"components": [{"type": "QuveloWorld.Portals"}]})",
                            R"({"children": [{"from": "world/features/Portals"}]})",
                            R"({"children": [{"from": "world/screen"}]})",
                            R"({"data": {"Settings": {"type": "QuveloRuntimeSettings"}}})"}) {
        EXPECT_FALSE(FromOutside(map)) << map;
        // The same template does load from the application's own resources. So the refusal comes
        // from the bundle, not from a template that is missing.
        EXPECT_TRUE(engine::Resources::Load<engine::Template>("world/features/Portals"));
    }
}

}  // namespace
}  // namespace QuveloWorld
