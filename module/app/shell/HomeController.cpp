#include "module/app/shell/HomeController.h"

#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"
#include "module/app/shell/QuveloApplication.h"
#include "module/app/shell/QuveloURLSchemes.h"

ENGINE_COMPONENT(HomeController, "HomeController")

namespace {
const QuveloURLSchemeHost links(typeid(HomeController), "HOME");
}

void HomeController::OnEnable() { QuveloApplication::ShowMainContext(true); }
void HomeController::OnDisable() { QuveloApplication::ShowMainContext(false); }

HomeController* HomeChildController::HomeController() {
    if (!homeController_) homeController_ = Object().GetAbove<::HomeController>();
    return homeController_.Get();
}
