/*
 * Repeats a request, with a `Retry` wait between tries, for as long as its error says that the
 * asset may still come.
 */
#include "module/QUVELO.Assets/UntilThere.h"

#include "engine/scene/Waits.h"
#include "module/QUVELO.Assets/AssetFailure.h"
#include "module/QUVELO.Common/phone/Retry.h"

engine::Routine LoadUntilThere(std::string path, QuveloAssetRequest::AssetType type,
                               std::function<void(const QuveloAssetRequest::RequestResult&)> take) {
    Retry later;
    while (true) {
        auto answer = co_await QuveloAssetRequest::Create(path, type);
        bool mayCome = !answer && MayComeLater(answer.Error());
        // A failure is passed on as an empty result, before any wait.
        take(answer.ValueOr({}));
        if (!mayCome) co_return;
        co_await later;
    }
}
