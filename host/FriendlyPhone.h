#pragma once

#include "engine/shell/ShellRecord.h"

/// The built-in answers: a device id, English, a signed-out user.
void AnswerAsFriendlyPhone(engine::ShellRecord& shell);
