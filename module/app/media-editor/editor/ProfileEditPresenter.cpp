/*
 * Lets the user make a profile picture in the ordinary booth editor, restricted to a square and to
 * the user alone. `install` registers `OpenBooth` with the native proxy at the start. The editor's
 * `SaveInstead` is `HandOver`, which writes the picture as a PNG, reports it to the shell and
 * closes the editor with the path.
 */
#include "module/app/media-editor/editor/ProfileEditPresenter.h"

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/world/World.h"
#include "module/KIVRA/recorder/Film.h"
#include "module/app/bridge/NativeProxyScreens.h"
#include "module/app/bridge/NativeProxyService.h"
#include "module/app/camera/booth/BoothMembers.h"

namespace {

const engine::AtStart install([] {
    *NativeProxyProfileEditor::Editor = [](const QuveloBoothContent& booth) -> Popup* {
        return ProfileEditPresenter::OpenBooth(booth);
    };
});

engine::Routine HandOver(engine::Ref<MediaFileEditor> editor, Medium medium) {
    auto file = co_await KIVRA::Develop(
        std::move(medium.picture), engine::Files::In(engine::Folder::Cache) / "profile_editor.png");
    // The editor stays open after a failure, so the user can try again.
    if (!file) co_return MediaFileEditor::Fail();
    NativeProxyProfileEditor::OnSave(file->string());
    NativeProxyService::ProfileChanged(true, file->string(), [](bool isSuccess) {
        engine::Log::Info(isSuccess ? "The profile picture has changed"
                                    : "The shell refused the profile picture");
    });
    if (editor) editor->Close(file->string());
}

}  // namespace

EditPresenter* ProfileEditPresenter::OpenBooth(const QuveloBoothContent& booth) {
    // A copy, since the caller's booth must keep its own ratio.
    QuveloBoothContent square = booth;
    square.aspectRatio = 1;
    EditPresenter* editor = EditPresenter::OpenBooth(square, {BoothMembers::Me()}, "");
    if (!editor) return nullptr;
    editor->Object().Get<BoothLoading>()->isProfile = true;
    editor->SaveInstead = HandOver;
    editor->musicTool->SetActive(false);
    return editor;
}
