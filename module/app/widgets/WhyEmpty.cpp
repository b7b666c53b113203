/*
 * Turns the state of a request into the text of an empty list and keeps the function that repeats
 * the request.
 */
#include "module/app/widgets/WhyEmpty.h"

#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"

ENGINE_COMPONENT(WhyEmpty, "WhyEmpty", text, again)
ENGINE_CALLS(WhyEmpty, OnClickAgain)

void WhyEmpty::Tell(Arrival arrival, std::string_view nothingKey, std::function<void()> askAgain) {
    askAgain_ = std::move(askAgain);
    // The caller's key survives only for HasCome.
    if (arrival == Arrival::Waits) nothingKey = "COMMON_WAIT";
    if (arrival == Arrival::HasFailed) nothingKey = "COMMON_ERROR_NETWORK";
    text->text = MasterData::WorldLocalization::Get(nothingKey);
    again->SetActive(arrival == Arrival::HasFailed);
}

// The copy keeps the function alive while it runs, even if it replaces askAgain_.
void WhyEmpty::OnClickAgain() {
    // It tells something else meanwhile.
    if (auto ask = askAgain_) ask();
}
