#include "module/QUVELO.Common/phone/NativeShare.h"

#include "engine/shell/Shell.h"

using engine::Shell;
using engine::ShellValue;

namespace {

constexpr const char* intentClass = "android.content.Intent";
constexpr int32_t mayRead = 1;

using Intent = std::shared_ptr<engine::ShellTarget>;

template <typename... Values>
void Set(const Intent& intent, const char* method, Values&&... values) {
    const ShellValue all[] = {ShellValue(std::forward<Values>(values))...};
    intent->Call(method, all);
}

}  // namespace

void NativeShare::Share(const Content& content, bool chooser) {
    Intent intent = Shell::Create(intentClass);
    Set(intent, "setAction", "android.intent.action.SEND");
    Set(intent, "setType", content.mimeType);
    Set(intent, "putExtra", "android.intent.extra.SUBJECT", content.subject);
    Set(intent, "putExtra", "android.intent.extra.TEXT", content.body);
    if (content.mimeType != "text/plain") {
        auto file = Shell::Call("me.quvelo.main.mediaurimanager.MediaUriManager", "getFileUri",
                                nullptr, content.mimeType, content.url);
        Set(intent, "putExtra", "android.intent.extra.STREAM", file);
        Set(intent, "addFlags", mayRead);
    }
    ShellValue started = intent;
    if (chooser) started = Shell::Call(intentClass, "createChooser", intent, "Select sharing app");
    Shell::Call("android.app.Activity", "startActivity", nullptr, started);
}

void NativeShare::ShareMultiple(Content content, const std::vector<std::string>& filePaths,
                                bool chooser) {
    if (content.url.empty() && !filePaths.empty()) content.url = filePaths[0];
    Share(content, chooser);
}
