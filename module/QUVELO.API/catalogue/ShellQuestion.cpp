/*
 * Turns a shell call that answers through a listener into an Answer, settled by whichever comes
 * first: the shell's text or a 60 second timer giving "".
 */
#include "module/QUVELO.API/catalogue/ShellQuestion.h"

#include "engine/scene/Waits.h"

engine::Answer<std::string> AskShell(const Plugins::NativeRenderer::NativeProxy& bridge,
                                     const std::string& method, const std::string& answer,
                                     std::vector<engine::ShellValue> values) {
    engine::Promise<std::string> promise;
    engine::Connection patience =
        engine::After(engine::Always(), 60, [promise] { promise.Give(std::string()); });
    values.emplace_back(std::shared_ptr<engine::ShellHandler>(
        bridge.Answer(answer, [promise, patience](std::string text) mutable {
            // The timer ends first, so it can't give "" after the text.
            patience.End();
            promise.Give(std::move(text));
        })));
    engine::Shell::CallWith(Plugins::NativeRenderer::PackageName + "." + bridge.ClassName(), method,
                            std::move(values));
    return promise.Answer();
}
