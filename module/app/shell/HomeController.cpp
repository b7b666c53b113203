#include "module/app/shell/HomeController.h"

#include "engine/base/Record.h"
#include "module/app/shell/QuveloURLSchemes.h"

ENGINE_COMPONENT(HomeController, "HomeController")

namespace {
const QuveloURLSchemeHost links(typeid(HomeController), "HOME");
}
