#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "module/QUVELO.API/catalogue/QuveloBoothContent.h"
#include "module/app/camera/ar/FxTrigger.h"

struct DurationItem {
    std::string id;
    int32_t begin = 0;
    int32_t end = 0;
};

/// What a booth's content adds: light, what lies behind it, a filter, music. All of it can be left out.
struct BoothJson {
    int32_t lightCount = 0;
    /// Digits of a colour.
    std::string ambientLight;
    bool transparent = false;
    /// "#" and digits, or a content.
    std::string bg;
    std::string filter;
    std::optional<DurationItem> bgm;
    /// Who stands in its places when the user brings nobody.
    std::vector<std::string> characters;
    std::vector<FxTrigger::FX> effects;

    /// None for an empty text, or one that nobody can read.
    static std::optional<BoothJson> Parse(std::string_view json);
    static std::optional<BoothJson> Of(const QuveloBoothContent& booth);
    /// Sets what the present session has controllers for. What can't be had is left out.
    engine::Routine Load() const;
};
