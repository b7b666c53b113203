#include <algorithm>

#include "engine/base/Log.h"
#include "engine/shell/Shell.h"
#include "module/QUVELO.Common/phone/NativeCameraRoll.h"
#include "module/QUVELO.Common/phone/NativePermission.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/app/application/MediaChoice.h"
#include "module/app/popup/ActionSheet.h"
#include "module/app/popup/MessageBox.h"

namespace {

using MediaSelected = MediaChoice::MediaSelected;

void TellRefused() {
    engine::Log::Info("permission not garanted");
    MessageBox* box = MessageBox::ShowMessageBox("", Localization::Get("AUTHORITY_PHOTO_TOP"),
                                                 Localization::OK());
    if (box) box->Open();
}

}  // namespace

int MediaChoice::LargestSize() {
    engine::Vector2 screen = QuveloScreen::OriginalDeviceScreenSize();
    return int(std::min(std::max(screen.x, screen.y), 2048.0F));
}

void MediaChoice::SelectMedia(int maxSize, MediaSelected callback, std::string title, bool image,
                              bool video) {
    auto permission = NativePermission::RequestPermission(NativePermission::Type::CAMERAROLL);
    permission.Then(engine::Always(), [=](const engine::Result<NativePermission::Result>& answer) {
        if (!answer || *answer != NativePermission::Result::ALLOWED) {
            TellRefused();
            return callback("", false);
        }
        bool isOpen = false;
        try {
            isOpen = NativeCameraRoll::PickMedia(
                title, image, video,
                [callback](bool isValid, bool, const std::string& path) {
                    callback(path, isValid);
                },
                maxSize);
        } catch (const engine::ShellError& error) {
            engine::Log::Error(error.what());
            return callback("", false);
        }
        if (!isOpen) OnSelectMedia(maxSize, callback);
    });
}

void MediaChoice::OnSelectMedia(int maxSize, MediaSelected callback) {
    ActionSheet* sheet = ActionSheet::Show(
        {Localization::Get("CAPTURE_PHOTO"), Localization::Get("CAPTURE_VIDEO")}, true);
    if (!sheet) return callback("", false);
    sheet->OnPopupClosed()->Add(engine::Always(), [sheet, maxSize, callback = std::move(callback)] {
        if (!sheet->Result) return callback("", false);
        engine::Log::Info("ON SELECT MEDIA : " + sheet->Result->title);
        bool isPhoto = sheet->Result->index == 0;
        SelectMedia(maxSize, callback, "", isPhoto, !isPhoto);
    });
    sheet->Open();
}
