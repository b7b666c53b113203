#include "module/QUVELO.API/QuveloService.h"

namespace {

struct State {
    std::string duid;
    engine::Event<const QuveloService::Unauthorized&> notAuthorized;
};
engine::Global<State> state;

}  // namespace

const std::string& QuveloService::DUID() { return state->duid; }
void QuveloService::SetDUID(std::string duid) { state->duid = std::move(duid); }
engine::Event<const QuveloService::Unauthorized&>& QuveloService::NotAuthorized() {
    return state->notAuthorized;
}
