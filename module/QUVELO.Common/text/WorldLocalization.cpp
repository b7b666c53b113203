/*
 * Looks a key up in the worlds' texts, if there are any, then in the application's, and fills in
 * the parameters.
 */
#include "module/QUVELO.Common/text/WorldLocalization.h"

#include "engine/base/Text.h"
#include "module/QUVELO.Common/base/Debug.h"

namespace MasterData {

engine::Ref<IWorldTexts>& IWorldTexts::Now() {
    static engine::Global<engine::Ref<IWorldTexts>> texts;
    return *texts;
}

std::string WorldLocalization::GetRaw(std::string_view key) {
    if (const IWorldTexts* texts = IWorldTexts::Now().Get()) {
        if (const std::string* text = texts->Find(key)) return *text;
    }
    std::string text = Localization::GetRaw(key);
    // A missing key comes back as "@" and the key; the mark is dropped here.
    return text.ends_with(key) ? std::string(key) : text;
}

std::string WorldLocalization::GetWith(std::string_view key,
                                       const std::vector<engine::FormatValue>& parameters) {
    try {
        // Breaks come before the filling, so parameters keep a written "\n" as it is.
        return engine::Format(engine::Text::Replace(GetRaw(key), "\\n", "\n"), parameters);
    } catch (const engine::FormatError& error) {
        VezeZurozu::Net::Debug::LogWarning(error.what());
        return std::string(key);
    }
}

}  // namespace MasterData
