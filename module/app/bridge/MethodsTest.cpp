/*
 * Calls the methods that the shell can reach in the app's modules, with plain arguments, and
 * checks that none of them throws. Modules() holds the table: handler names, their methods and the
 * values to pass. The test first brings a world up to the point where the avatar has been shown,
 * then walks through the table in order on that one world, so later calls meet what earlier ones
 * left behind. Alongside, it strikes the called names off the shell's own list; what remains is a
 * method without a row.
 */
#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/shell/Module.h"

namespace {

using Ints = std::vector<int32_t>;
using Texts = std::vector<std::string>;

// One call to make. A method with several cases worth trying may have several rows, as its name is
// just struck off again.
struct Method {
    // The last part of the full name, without the handler and the dot.
    std::string name;
    // In the order of the handler's parameters. For applyBlendShapePreset {5, "{}", 0.0F, 0.0F, 1,
    // callback} gives property 5, an empty preset, no duration, no delay and ease type 1, so the
    // shapes are set at once and not by a tween.
    std::vector<engine::ShellValue> values;
};
struct Module {
    // The first part of the full name. The module registers itself without the "Handler" at the
    // end: "character.NativeProxyCharacter" is called here as
    // "character.NativeProxyCharacterHandler".
    const char* handler;
    // May be empty, as for purchasing; then nothing is checked but that the handler is there.
    std::vector<Method> methods;
};

/// With what the shell calls each module.
std::vector<Module> Modules(engine::ShellRecord& shell) {
    // One callback serves all rows, so the answers can't be told apart by it. The test looks at
    // whether calls throw, not at what they answer.
    const engine::ShellValue callback = shell.Callback("c");
    // A new method in a module needs a row here, or the test fails with its name. Keep the rows
    // that lead to other scenes last, since the calls before them count on the scene with the
    // avatar.
    return {
        {"character.NativeProxyCharacterHandler",
         {{"applyMetadata", {17, "", callback}},
          {"applyMetadataColor", {17, "FF0000", callback}},
          {"applyMetadataWithJson", {"{}", true, callback}},
          {"applyDeform", {"[]", callback}},
          {"applyBlendShapePreset", {5, "{}", 0.0F, 0.0F, 1, callback}},
          {"applyBlendShape", {"eyebig", 0.5F, callback}},
          {"isExistBlendShapeKey", {5, "eyebig"}},
          {"fetchAssetJsonByPath", {"", callback}},
          {"cloneBaseModel", {}},
          {"getSafeMetadataJson", {"{}"}},
          {"getCurrentMetadataJson", {}},
          {"getDefaultProperty", {17}},
          {"getPropertyName", {17}},
          {"getPropertyGroupName", {1}},
          {"getProperty", {"Hair"}},
          {"getPropertyGroup", {"Room"}},
          {"filterProperties", {Ints{17}, nullptr}},
          {"getFilterPropertyCount", {nullptr, Ints{1}}},
          {"setLocalPosition", {0.0F, 0.0F, 0.0F}},
          {"getLocalPosition", {}},
          {"setRotation", {0.0F, 0.0F, 0.0F, 1.0F}},
          {"getRotation", {}},
          {"setLocalRotation", {0.0F, 0.0F, 0.0F, 1.0F}},
          {"getLocalRotation", {}},
          {"setLocalEulerAngles", {0.0F, 0.0F, 0.0F}},
          {"getLocalEulerAngles", {}},
          {"setCameraPosition", {0.0F, 1.0F, 4.0F}},
          {"getCameraPosition", {}},
          {"setCameraLocalPosition", {0.0F, 1.0F, 4.0F}},
          {"getCameraLocalPosition", {}},
          {"getBonePositionY", {"Head"}},
          {"setAnimationClip", {"figures/wave", callback}},
          {"loadAnimatorController", {"FaceShopAnimatorController"}},
          {"setAnimatorBool", {"", true}},
          {"setAnimatorFloat", {"", 1.0F}},
          {"setAnimatorInteger", {"", 1}},
          {"setEditorMode", {true}},
          {"isEditorMode", {}},
          {"setRoomFill", {1.0F}},
          {"getRoomFill", {}},
          {"setRoomPlaceHolder", {"figures/skin"}},
          {"clearRoomPlaceHolder", {}}}},
        {"characterextension.NativeProxyCharacterExtensionHandler",
         {{"captureProfile", {"", 64}},
          {"captureBackground", {"", 64}},
          {"captureCharacter", {"", 64}},
          {"captureCharacterMetadata",
           {"{}", "FaceShopAnimatorController", "figures/wave", callback}},
          {"captureBoothCharacter", {R"({"content": {"path": "none"}})", callback, 256, true}},
          {"changeIdleAnimationRandomly", {}}}},
        {"arcamera.NativeProxyARCameraHandler",
         {{"openCamera", {2, true, "place", "#tag"}}, {"openCameraGallery", {"", "#tag"}}}},
        {"faceeditor.NativeProxyFaceEditorHandler",
         {{"open", {"eye"}}, {"deactiveSlider", {}}, {"close", {}}}},
        {"profileeditor.NativeProxyProfileEditorHandler", {{"open", {"{}", "", ""}}}},
        {"characterpreview.NativeProxyCharacterPreviewHandler", {{"open", {"{}"}}, {"close", {}}}},
        {"bootheditor.NativeProxyBoothEditorHandler", {{"open", {"{}", "{}", "#tag"}}}},
        {"emoji.NativeProxyEmojiHandler", {{"open", {}}}},
        {"play.NativeProxyPlayHandler", {{"open", {true}}}},
        {"charactergenerator.NativeProxyCharacterGeneratorHandler",
         {{"createCharacter", {"", true}}}},
        {"purchasing.NativeProxyPurchasingHandler", {}},
        {"purchasing.creditshop.NativeProxyCreditShopHandler", {{"open", {2}}}},
        {"ui.NativeProxyFeedHandler", {}},
        {"registrationrecommend.NativeProxyRegistrationRecommendHandler",
         {{"onOpening", {}}, {"onOpened", {}}, {"onClosing", {}}, {"onClosed", {}}}},
        {"NativeProxyGameSystemHandler",
         {{"onHomeOpened", {}},
          {"onHomeClosed", {}},
          {"onConnect", {}},
          {"onDisconnect", {}},
          {"onExit", {}},
          {"getRoomMember", {}},
          {"getRoomMaxMemberCount", {}},
          {"getCurrentMapCode", {}}}},
        {"world.NativeProxyWorldHandler",
         {{"connectorStatus", {}},
          {"getOnlineStatus", {}},
          {"setOnlineStatus", {"online"}},
          {"setLastOrientation", {true}},
          {"quickEnter", {0, "", "", 0, callback}},
          {"createRoom",
           {true, 8, true, false, "subject", Texts{"tag"}, 0, "map", "", "1.0", "{}"}},
          {"enterRoom", {"region", "", "room", 0, 0, "1.0"}},
          {"changeRegion", {true, callback}},
          {"openWorldUrlScheme", {""}},
          {"connection", {callback}},
          {"disconnect", {}}}},
        {"service.NativeProxyServiceHandler",
         {{"setNotices", {"[]"}},
          {"setRegion", {"Global"}},
          {"setRuntimeServiceMode", {"REAL"}},
          {"setAuthToken", {"token"}},
          {"setAccountUser", {"{}"}},
          {"setUserAgent", {"agent"}},
          {"setVersion", {"1.0"}},
          {"setTestMode", {false}},
          {"setCoreHost", {"https://a.test"}},
          {"setFrontGatewayProxyHost", {"https://a.test"}},
          {"setWebHost", {"https://a.test"}},
          {"setCDNHost", {"https://a.test"}},
          {"setAssetHost", {"https://a.test"}},
          {"setWorldApiHost", {"https://a.test"}},
          {"setWorldWebHost", {"https://a.test"}},
          {"setMultiplayHost", {"ws://a.test:1"}},
          {"mainContextDependency", {0}},
          {"setPreference", {"SettingsWatermark", 1}},
          {"getPreference", {"SettingsWatermark"}},
          {"cacheClear", {}},
          {"popupCloseAll", {callback}},
          {"getSystemGrade", {}},
          {"getSystemInfoIntProperty", {"processorCount"}},
          {"getSystemInfoBoolProperty", {"?"}},
          {"getSystemInfoFloatProperty", {"?"}},
          {"getSystemInfoStringProperty", {"?"}},
          {"login", {}},
          {"logout", {}}}},
        // These lead to other scenes.
        {"party.NativeProxyPartyHandler", {{"open", {}}}},
        {"zombie.NativeProxyZombieHandler", {{"open", {4}}}},
        {"scene.NativeProxySchemeSceneHandler", {{"open", {""}}}},
        {"template.NativeProxyTemplateHandler", {{"open", {"id=1"}}}},
    };
}

// Guards both directions: what is listed must be callable, and what the shell knows must be
// listed.
TEST(Bridge, EveryMethodOfEveryModuleCanBeCalled) {
    engine::TestWorld world(ModuleOptions());
    // An ASSERT, as going on without an avatar would make most character rows throw and hide the
    // real reason.
    ASSERT_TRUE(world.RunUntil(
        [] {
            // Both are asked for anew at each look, since either may still be null while the world
            // starts.
            auto* application = QuveloApplication::Instance();
            auto* avatar = MainAvatar::MainContext();
            // Pictures are taken of who can be seen.
            return application && application->IsInitialized() && avatar && avatar->WasShown();
        },
        60));
    // Screens that open ask their service.
    world.http.Answer("https://a.test/", "{}");
    // A copy of the full names, taken before the calls, from which the loop strikes off what it
    // has called.
    std::set<std::string> missing = world.shell.Methods();
    // The table has no rows for these two families, so they would stay behind and fail the
    // comparison at the end.
    std::erase_if(missing, [](const std::string& name) {
        return name.starts_with("framework.") || name.starts_with("renderer.");
    });
    for (const auto& [handler, methods] : Modules(world.shell)) {
        // EXPECT and not ASSERT, so that one run reports every handler and method that fails.
        EXPECT_TRUE(world.shell.HasHandler(handler)) << handler;
        for (const auto& [method, values] : methods) {
            // Must have the same form as the names in the shell's list, for instance
            // "emoji.NativeProxyEmojiHandler.open", or the erase below finds nothing.
            std::string name = std::string(handler) + "." + method;
            EXPECT_NO_THROW(world.shell.CallModuleWith(name, values)) << name;
            // Struck off even when the call threw: that is already reported and shouldn't show up
            // again as a missing row.
            missing.erase(name);
        }
    }
    // Compared with an empty set instead of asking empty(), so that a failure prints the names
    // that still need a row.
    EXPECT_EQ(missing, std::set<std::string>());
    // What has no scene to answer it says so.
    world.Expect("Delegate is null!");
    world.Expect("This method is deprecated");
}

}  // namespace
