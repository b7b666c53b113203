/*
 * Keeps one set of preferences for everybody: Initialize fills it from the "json" member of a
 * document, and Instance gives it out. Dates stay texts until they are asked for.
 */
#include "module/QUVELO.API/QuveloPreference.h"

#include <optional>

#include "engine/base/Record.h"
#include "engine/base/Ref.h"

ENGINE_RECORD(QuveloPreference, termsNoticeDate, termsDate, dddHomeUrl, dddHomeIcon, styleUrl,
              creatorsUrl, kondriUrl, fortuneBackgroundImage, officialProfileUrl)

namespace {
engine::Global<std::optional<QuveloPreference>> instance;
}

// Points into the shared value, so don't hold it across a call of Initialize.
const QuveloPreference* QuveloPreference::Instance() { return *instance ? &**instance : nullptr; }

void QuveloPreference::Initialize(const engine::Json& document) {
    // One that couldn't be had leaves the former.
    if (!document.IsObject()) return;
    // A document that is an object but has no object here clears what was kept.
    const engine::Json& json = document["json"];
    *instance =
        json.IsObject() ? std::optional(engine::FromJson<QuveloPreference>(json)) : std::nullopt;
}

engine::Date QuveloPreference::DateOf(const std::string& text) {
    return engine::Date::Read(text).value_or(engine::Date(2019, 8, 1));
}
