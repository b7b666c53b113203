#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/scene/Routine.h"
#include "module/QUVELO.API/catalogue/QuveloBoothContent.h"

/// Finds what screens list: the newest first, and only what is valid now, unless those who make the module run it. What
/// was found once for a keyword or place is found at once from then on.
class ContentsUtils {
public:
    using Content = std::shared_ptr<const QuveloContent>;
    using Booth = std::shared_ptr<const QuveloBoothContent>;
    using Places = QuveloBoothContentVisibility;

    /// Null for an unknown one.
    static engine::RoutineOf<Content> FindContent(std::string id);
    static engine::RoutineOf<std::vector<Content>> FindContents(std::string keyword);
    /// It has changed: from now on it is found so for each keyword.
    static void Replace(const Content& content);

    static engine::RoutineOf<Booth> FindBoothContent(std::string id);
    static engine::RoutineOf<std::vector<Booth>> FindBoothContents(std::string keyword,
                                                                   Places places);
    static engine::RoutineOf<std::vector<Booth>> AllBoothContents(Places places);
};
