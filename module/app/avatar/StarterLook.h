#pragma once

#include <string_view>

#include "module/QUVELO/description/QuveloMetadata.h"

/// How somebody looks who hasn't made an avatar yet: one of eight people, always the same for one account.
Quvelo::QuveloMetadata StarterLook(std::string_view account);
