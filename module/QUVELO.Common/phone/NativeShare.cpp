#include "module/QUVELO.Common/phone/NativeShare.h"

#include "module/QUVELO.Common/phone/AskPhone.h"

using engine::Shell;

engine::Result<> NativeShare::Share(const Content& content, bool chooser) {
    return AskPhone([&content, chooser] {
        const std::string intentClass = "android.content.Intent";
        constexpr int32_t mayRead = 1;
        auto intent = Shell::Create(intentClass);
        Shell::CallOn(intent, "setAction", "android.intent.action.SEND");
        Shell::CallOn(intent, "setType", content.mimeType);
        Shell::CallOn(intent, "putExtra", "android.intent.extra.SUBJECT", content.subject);
        Shell::CallOn(intent, "putExtra", "android.intent.extra.TEXT", content.body);
        if (content.mimeType != "text/plain") {
            auto file = Shell::Call("me.quvelo.main.mediaurimanager.MediaUriManager", "getFileUri",
                                    Shell::Activity(), content.mimeType,
                                    Shell::Create("java.io.File", content.url));
            Shell::CallOn(intent, "putExtra", "android.intent.extra.STREAM", file);
            Shell::CallOn(intent, "addFlags", mayRead);
        }
        engine::ShellValue started = intent;
        if (chooser)
            started = Shell::Call(intentClass, "createChooser", intent, "Select sharing app");
        Shell::CallOn(Shell::Activity(), "startActivity", started);
    });
}

engine::Result<> NativeShare::ShareMultiple(Content content,
                                            const std::vector<std::string>& filePaths,
                                            bool chooser) {
    if (content.url.empty() && !filePaths.empty()) content.url = filePaths[0];
    return Share(content, chooser);
}
