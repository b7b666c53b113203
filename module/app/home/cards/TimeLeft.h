#pragma once

#include <string>

#include "engine/base/Date.h"

/// How long something still lasts, in a format of the service's with the time at {0}, else in our own words.
std::string TimeLeftText(const std::string& format, engine::TimeSpan left);
