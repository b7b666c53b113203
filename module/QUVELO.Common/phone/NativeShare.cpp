/*
 * Builds an Android send intent step by step through `Shell` and starts it from the current
 * activity. `Share` does this inside `AskPhone` and returns what that gives, while `ShareMultiple`
 * only settles which path stands in `url` before it calls `Share`. The right to read the file has
 * to be on the intent before `startActivity` hands it over.
 */
#include "module/QUVELO.Common/phone/NativeShare.h"

#include "module/QUVELO.Common/phone/AskPhone.h"

using engine::Shell;

namespace {

/// Of what is shared, which may be the file in the user's gallery: nobody writes to it.
constexpr int32_t mayRead = 1;
/// Reads files when its own screen has closed, and with it the right that came with the intent.
constexpr const char* readsLater = "com.tencent.mm";

}  // namespace

engine::Result<> NativeShare::Share(const Content& content, bool chooser) {
    return AskPhone([&content, chooser] {
        const std::string intentClass = "android.content.Intent";
        auto intent = Shell::Create(intentClass);
        Shell::CallOn(intent, "setAction", "android.intent.action.SEND");
        Shell::CallOn(intent, "setType", content.mimeType);
        Shell::CallOn(intent, "putExtra", "android.intent.extra.SUBJECT", content.subject);
        Shell::CallOn(intent, "putExtra", "android.intent.extra.TEXT", content.body);
        // The type alone decides: with "text/plain" a filled `url` is ignored, and with another
        // type `url` has to hold a path.
        const bool hasFile = content.mimeType != "text/plain";
        if (hasFile) {
            auto file = Shell::Call("me.quvelo.main.mediaurimanager.MediaUriManager", "getFileUri",
                                    Shell::Activity(), content.mimeType,
                                    Shell::Create("java.io.File", content.url));
            // Given to the package by name, so it doesn't end with the receiving screen as the
            // flag on the intent does.
            Shell::CallOn(Shell::Activity(), "grantUriPermission", readsLater, file, mayRead);
            Shell::CallOn(intent, "putExtra", "android.intent.extra.STREAM", file);
            Shell::CallOn(intent, "addFlags", mayRead);
        }
        if (chooser) {
            intent = Shell::Call(intentClass, "createChooser", intent, "Select sharing app")
                         .To<std::shared_ptr<engine::ShellTarget>>();
            // The chooser is a new intent around the first one, and it is the one started, so it
            // carries the flag as well.
            if (hasFile) Shell::CallOn(intent, "addFlags", mayRead);
        }
        Shell::CallOn(Shell::Activity(), "startActivity", intent);
    });
}

engine::Result<> NativeShare::ShareMultiple(Content content,
                                            const std::vector<std::string>& filePaths,
                                            bool chooser) {
    // `content` is a copy, so the caller's stays as it was. A `url` already given wins over the
    // list.
    if (content.url.empty() && !filePaths.empty()) content.url = filePaths[0];
    return Share(content, chooser);
}
