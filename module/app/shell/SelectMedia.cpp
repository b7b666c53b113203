/*
 * Lets the user choose a photo or video and hands its path to a callback. Select asks for
 * permission and opens the phone's picker; where that doesn't open, an action sheet asks for one
 * kind and starts SelectMedia again with only that kind. A refusal, an error or a sheet closed
 * without a choice reaches the callback as an empty path and false.
 */
#include <algorithm>

#include "engine/base/Log.h"
#include "module/QUVELO.Common/phone/NativeCameraRoll.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/application/MediaChoice.h"
#include "module/app/popup/ActionSheet.h"
#include "module/app/popup/MayUse.h"

namespace {

using MediaSelected = MediaChoice::MediaSelected;

engine::Routine Select(int maxSize, MediaSelected callback, std::string title, bool image,
                       bool video) {
    if (!co_await MayUse(NativePermission::Type::CAMERAROLL, "AUTHORITY_PHOTO_TOP"))
        co_return callback("", false);
    auto isOpen = NativeCameraRoll::PickMedia(
        title, image, video,
        [callback](bool isValid, bool, const std::string& path) { callback(path, isValid); },
        maxSize);
    // There are three outcomes: no value is an error, false leads to the action sheet, and with
    // true the picker's own callback answers later.
    if (!isOpen) {
        Toast::Show(Toast::Type::Error, Localization::Get("COMMON_ERROR_TEMPORAL"));
        callback("", false);
    } else if (!*isOpen) {
        MediaChoice::OnSelectMedia(maxSize, callback);
    }
}

}  // namespace

int MediaChoice::LargestSize() {
    engine::Vector2 screen = QuveloScreen::OriginalDeviceScreenSize();
    // The longer side, at most 2048: a screen of 750 by 1334 gives 1334, one of 1170 by 2532 gives
    // 2048.
    return int(std::min(std::max(screen.x, screen.y), 2048.0F));
}

void MediaChoice::SelectMedia(int maxSize, MediaSelected callback, std::string title, bool image,
                              bool video) {
    engine::Dispatcher::Start(Select(maxSize, std::move(callback), std::move(title), image, video));
}

void MediaChoice::OnSelectMedia(int maxSize, MediaSelected callback) {
    ActionSheet* sheet = ActionSheet::Show(
        {Localization::Get("CAPTURE_PHOTO"), Localization::Get("CAPTURE_VIDEO")}, true);
    if (!sheet) return callback("", false);
    sheet->OnPopupClosed()->Add(engine::Always(), [sheet, maxSize, callback = std::move(callback)] {
        if (!sheet->Result) return callback("", false);
        engine::Log::Info("ON SELECT MEDIA : " + sheet->Result->title);
        // The index follows the order of the titles above, so the photo must stay first.
        bool isPhoto = sheet->Result->index == 0;
        SelectMedia(maxSize, callback, "", isPhoto, !isPhoto);
    });
    sheet->Open();
}
