/*
 * Turns a row of the catalogue and the caller's values into the parameters of one request. Info
 * goes through the row's keys in order and takes each value from a function, from the row's own
 * JSON or from the caller. The functions in Tell are asked at that moment, so the user and
 * language are those of the sending.
 */
#include "module/QUVELO.API/CatalogueRequest.h"

#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/QuveloServiceManager.h"

namespace Quvelo::Services {

RequestValue Tell::UserId() { return QuveloService::User().userId; }
RequestValue Tell::CharacterId() { return QuveloService::User().characterId; }
RequestValue Tell::Version() { return QuveloService::Version(); }
RequestValue Tell::Platform() { return QuveloService::Platform(); }
RequestValue Tell::Language() { return QuveloService::Language(); }
RequestValue Tell::LanguageCode() { return QuveloService::LanguageCode(); }
RequestValue Tell::Region() { return QuveloServiceManager::region(); }

namespace {
RequestValue Written(const char* json) {
    return json ? *engine::Json::Parse(json) : engine::Json(nullptr);
}
}  // namespace

QuveloRequestInfo RequestRow::Info(std::vector<RequestValue> values) const {
    QuveloRequestInfo info{.request = request, .host = host, .isForm = isForm};
    size_t next = 0;
    for (const RequestKey& key : keys) {
        // The array has a fixed size; the first key without a name ends the row.
        if (!key.name) break;
        RequestValue value;
        if (key.tell) {
            value = key.tell();
        } else if (!key.isGiven) {
            value = Written(key.json);
        } else {
            // A key with a place leaves `next` alone: keys a, b with Value{3} and c, given x, y
            // and z, send a=x, b=z, c=y.
            size_t place = key.place > 0 ? size_t(key.place) - 1 : next++;
            value = place < values.size() ? values[place] : Written(key.json);
        }
        bool isEmpty = value.json.Empty() || value.json == engine::Json("");
        if (!key.onlyIfGiven || !isEmpty) info.parameters.emplace_back(key.name, std::move(value));
    }
    return info;
}

}  // namespace Quvelo::Services
