#pragma once

#include <string_view>

#include "module/QUVELO/description/QuveloMetadata.h"

/// How somebody looks who hasn't made an avatar yet: one of eight people, always the same for one account.
Quvelo::QuveloMetadata StarterLook(std::string_view account);
/// Whether that content, by its id, is part of it.
bool IsInStarterLook(std::string_view account, std::string_view content);
