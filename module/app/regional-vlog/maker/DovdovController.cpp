/*
 * Turns a link into one open screen: the query's MODULE picks a template by name, the template is
 * instantiated and its popup opened. OnOpenWithUrl and OnStart both lead to OpenModule; a link
 * that has come before the start leaves OnStart nothing to open. The query stays in link_, where a
 * module reads the rest of it through Link. OnEnable keeps the former frame rate and OnDisable
 * gives it back.
 */
#include "module/app/regional-vlog/maker/DovdovController.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/device/Screen.h"
#include "engine/scene/Scenes.h"
#include "module/app/application/QuveloURLSchemes.h"
#include "module/app/application/SceneChange.h"
#include "module/app/bridge/NativeProxyScenes.h"
#include "module/app/entry/UnloadControllers.h"
#include "module/app/popup/Popup.h"

ENGINE_COMPONENT(QuveloHesparo::DovdovController, "QuveloHesparo.DovdovController")

namespace QuveloHesparo {

namespace {

const QuveloURLSchemeHost links(typeid(DovdovController), "DOVDOV");

/// By their names in links; each is a screen in a template of its own.
constexpr std::pair<std::string_view, std::string_view> modules[] = {
    {"VLOG", "VLogController"}, {"FACECODE", "FaceCodeController"}};

}  // namespace

const HttpUtility::QueryStrings* DovdovController::Link() {
    const auto* scene = engine::Scenes::First<DovdovController>();
    return scene ? &scene->link_ : nullptr;
}

void DovdovController::ReturnToQuvelo() { SceneChange::To("home"); }

void DovdovController::OnEnable() {
    constexpr int smooth = 60;
    frameRate_ = engine::Screen::FrameRate();
    engine::Screen::SetFrameRate(smooth);
}
void DovdovController::OnDisable() {
    engine::Screen::SetFrameRate(frameRate_);
    TellOnceHome(NativeProxyTemplate::ReturnFromTemplate);
}

void DovdovController::OnStart() {
    NativeProxyTemplate::SceneLoaded();
    QuveloSceneBehaviour::OnStart();
    if (!module_) OpenModule();
}

bool DovdovController::OnOpenWithUrl(const engine::Url& url, bool /*isSameScene*/) {
    if (!engine::Text::Equal(url.Host(), UrlSchemeHost(), engine::LetterCase::Any)) return false;
    link_ = HttpUtility::GetQueryStrings(url);
    OpenModule();
    return true;
}

void DovdovController::OpenModule() {
    // What lies over the former module goes with it.
    if (module_) {
        // Destroyed at once and not later: an unknown name assigns nothing below, so the check
        // after the search counts on module_ being empty by then.
        engine::DestroyNow(*module_);
        Popup::CloseAll();
    }
    // Without MODULE the name is VLOG, so a bare dovdov link opens VLogController. A name that is
    // in no pair leaves a warning and leads home.
    auto named = link_.find("MODULE");
    std::string_view name = named == link_.end() ? "VLOG" : std::string_view(named->second);
    const auto* module = std::ranges::find_if(modules, [name](const auto& each) {
        return engine::Text::Equal(each.first, name, engine::LetterCase::Any);
    });
    if (module != std::end(modules)) module_ = TemplateFactory::Instantiate(module->second);
    if (!module_) {
        engine::Log::Warning("there is no module \"" + std::string(name) + "\"");
        return ReturnToQuvelo();
    }
    module_->Get<Popup>()->TryOpen();
}

}  // namespace QuveloHesparo
