#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "module/QUVELO.GUI/shapes/RoundedRectangle.h"

/// Pictures out of file packages, which are brought up to date first. What was shown once stays in memory.
/// Code outside of the module calls it.
class QuveloFilePackageExtensions {
public:
    /// Tries four times, then the widget keeps its picture. Calls back when the picture was read and shown; one that
    /// is still in memory is only shown.
    static void LoadTextureFilePackage(RoundedRectangle& rectangle, std::string packageName,
                                       std::string fileName,
                                       std::function<void()> completeAction = {},
                                       bool cache = false);
    /// Those that were loaded for this widget with `cache`.
    static void RemoveCachedTextureFilePackage(const RoundedRectangle& rectangle);
    /// All whose package and name contain this text.
    static void RemoveCache(std::string_view packageName);
    static void RemoveCache(std::string_view packageName, std::string_view fileName);
};
