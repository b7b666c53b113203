/*
 * Keeps one shared set of notices, taken from the catalogue's document or from JSON that the shell
 * pushes. Both ways go through Take, which also enters the popups into the map of QuveloContents,
 * where contents find them by id. A push replaces the set that is there, while Initialize gives
 * way to one that arrived before or during its wait.
 */
#include "module/QUVELO.API/catalogue/QuveloNotices.h"

#include <stdexcept>

#include "engine/base/Record.h"
#include "module/QUVELO.API/catalogue/QuveloContentVersions.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"

ENGINE_RECORD(QuveloNotices, popups, Camera, World, WorldMessages)

namespace {

struct State {
    QuveloNotices notices;
    bool isInitialized = false;
};
engine::Global<State> state;

void Take(const engine::Json& json) {
    // JSON of another kind, such as a list, changes nothing, and SetNotices doesn't throw for it.
    if (!json.IsObject()) return;
    state->notices = engine::FromJson<QuveloNotices>(json);
    state->isInitialized = true;
    for (const MessageBoxContent& popup : state->notices.popups) {
        if (popup.id.empty()) continue;
        // The map gets a copy of its own, which outlasts the next change of the notices. Popups of
        // an earlier set stay unless a new one has the same id.
        QuveloContents::popupMap()[popup.id] = std::make_shared<const MessageBoxContent>(popup);
    }
}

}  // namespace

const QuveloNotices& QuveloNotices::Instance() { return state->notices; }
bool QuveloNotices::IsInitialized() { return state->isInitialized; }

engine::Routine QuveloNotices::Initialize() {
    if (IsInitialized()) co_return;
    const engine::Json& document = co_await QuveloContentVersions::NoticesRequest();
    if (!IsInitialized()) Take(document);
}

void QuveloNotices::SetNotices(std::string_view json) {
    engine::Result<engine::Json> pushed = engine::Json::Parse(json);
    if (!pushed) throw std::invalid_argument("the notices can't be read: " + pushed.Error().text);
    Take(*pushed);
}
