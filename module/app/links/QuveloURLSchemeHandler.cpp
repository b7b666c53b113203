/*
 * Receives links from outside the scenes, sends web links to the native side and hands the rest to
 * the router. The start-up step has to run first, since the static entry drops every link until
 * the object's instance is set.
 */
#include "module/app/links/QuveloURLSchemeHandler.h"

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/net/Url.h"
#include "engine/scene/SceneObject.h"
#include "module/app/bridge/NativeProxyService.h"
#include "module/app/links/QuveloURLSchemeDefinitions.h"

ENGINE_COMPONENT(QuveloURLSchemeHandler, "QuveloURLSchemeHandler")
ENGINE_CALLS(QuveloURLSchemeHandler, OnOpenWithUrl)
ENGINE_COMPONENT(QuveloIgnoreURLSchemes, "QuveloIgnoreURLSchemes")

namespace {
engine::Global<engine::Ref<QuveloURLSchemeHandler>> instance;
}

void QuveloURLSchemeHandler::OnInitializeURLScheme() {
    auto& object = engine::SceneObject::Create("!URLSchemeHandler");
    object.Survive();
    *instance = object.Add<QuveloURLSchemeHandler>();
}

void QuveloURLSchemeHandler::OpenWithUrl(const std::string& url) {
    if (!*instance) return;
    if (url.starts_with("http://") || url.starts_with("https://")) {
        return NativeProxyService::OnOpenWithUrl(url, false);
    }
    (*instance)->OnOpenWithUrl(QuveloURLSchemeDefinitions::WithoutAlias(url));
}

void QuveloURLSchemeHandler::OnOpenWithUrl(std::string url) {
    // The log gets only the part before "?", so the query's values stay out of it; without a "?"
    // the whole link is logged.
    engine::Log::Info("QuveloURLSchemeHandler : " + url.substr(0, url.find('?')));
    QuveloURLSchemeDefinitions::OpenURL(url);
}
