/*
 * Writes pictures and files under new names into the album or a temporary folder, and passes them
 * on to the phone's gallery or its share dialog. SaveToCameraRoll and ShareToOther both wait for
 * EnsurePermission, then let SaveToFile do the writing in a job. ShareToOther tells the user of
 * its failures through TellFailure, while SaveToCameraRoll returns the error to its caller. The
 * name prefix of shared copies ties two calls together: by it, the next share finds and deletes
 * the copy of the one before.
 */
#include "module/app/camera/save/QuveloShareController.h"

#include <algorithm>

#include "engine/base/Date.h"
#include "engine/base/DiskRoom.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/jobs/Jobs.h"
#include "module/KIVRA/recorder/Film.h"
#include "module/QUVELO.Common/phone/NativeCameraRoll.h"
#include "module/QUVELO.Common/phone/NativeShare.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/popup/MayUse.h"

using engine::Result;
using engine::RoutineOf;
using Path = std::filesystem::path;

namespace {

constexpr const char* captured = "QUVELO_CAPTURE_";

Path Album() { return NativeCameraRoll::CameraRollPath("QUVELO"); }

/// Never the same twice: the phone's clock, marked as local time by its highest bit.
std::string Stamp() {
    // With the highest bit set the signed number is negative, so the stamp begins with a minus: 5
    // ticks would give -9223372036854775803.
    auto ticks = uint64_t(engine::Date::Now().ToUtc().Ticks()) | uint64_t(1) << 63;
    return std::to_string(int64_t(ticks));
}

void DeleteCaptured(const Path& folder, const Path& except) {
    std::error_code fault;
    // With the error code, a folder that can't be opened is gone through as an empty one instead
    // of throwing.
    for (const auto& entry : std::filesystem::directory_iterator(folder, fault)) {
        bool isOurs = entry.path().filename().string().starts_with(captured);
        if (isOurs && entry.path() != except) engine::Files::Delete(entry.path());
    }
}

}  // namespace

RoutineOf<bool> QuveloShareController::EnsurePermission() {
    co_return co_await MayUse(NativePermission::Type::CAMERAROLL, "AUTHORITY_PHOTO_SAVE",
                              "ALERT_WAIT");
}

std::string_view QuveloShareController::FailureText(std::string_view text) {
    // What had been written is deleted by now.
    constexpr uintmax_t little = 64 << 20;
    std::error_code unknown;
    auto disk = std::filesystem::space(engine::Files::In(engine::Folder::Persistent), unknown);
    // Below 64 MiB (67108864 bytes) the full disk is named as the reason, whatever text was
    // passed. If the free space can't be read, the caller's text stands.
    return !unknown && disk.available < little ? "COMMON_FAIL_SAVE_FULL" : text;
}

void QuveloShareController::TellFailure(std::string_view text) {
    Toast::Show(Toast::Type::Error, Localization::Get(FailureText(text)));
}

RoutineOf<Result<Path>> QuveloShareController::SaveToFile(Medium medium, Path folder,
                                                          std::string name) {
    // The stamp is added here, so a caller passes just the beginning of a name. The ending comes
    // from the medium's file, or is ".png" for a picture.
    name += Stamp();
    auto saved = co_await engine::Jobs::Run([medium = std::move(medium), folder = std::move(folder),
                                             name = std::move(name)]() -> Result<Path> {
        std::error_code fault;
        std::filesystem::create_directories(folder, fault);
        bool isFile = !medium.file.empty();
        Path file = folder / (name + (isFile ? medium.file.extension().string() : ".png"));
        if (isFile) {
            // Copying a file onto itself fails, and the clean-up after a failed copy would then
            // delete the original.
            if (medium.file == file) return file;
            auto copy = [&] {
                if (std::filesystem::copy_file(medium.file, file, fault)) return true;
                // A full disk leaves the half of it.
                engine::Files::Delete(file);
                return false;
            };
            if (copy()) return file;
            // It may call that an error of any kind.
            const std::string reason = fault.message();
            const auto size = std::filesystem::file_size(medium.file, fault);
            // A source that is missing has no size, so the second copy is skipped for it.
            if (!fault && engine::DiskRoom::Make(size) && copy()) return file;
            // A second name takes no room, where the album lies on the same disk.
            std::filesystem::create_hard_link(medium.file, file, fault);
            if (!fault) return file;
            return engine::Error{reason};
        }
        if (medium.picture.pixels.empty()) return engine::Error{"Invalid share file."};
        auto kept = engine::Files::Write(file, engine::EncodePng(medium.picture));
        if (!kept) return kept.Error();
        return file;
    });
    // Logged here for both callers, so they needn't log it again.
    if (!saved) engine::Log::Error("not saved: " + saved.Error().text);
    co_return saved;
}

RoutineOf<Result<Path>> QuveloShareController::SaveToCameraRoll(Medium medium) {
    // A refusal comes back as Cancelled, which a caller can tell from a failed save. Nothing has
    // been written by then.
    if (!co_await EnsurePermission()) co_return engine::Error::Cancelled();
    auto overlay = Loading::Create();
    auto saved = co_await SaveToFile(std::move(medium), Album());
    if (!saved) co_return saved;
    auto taken = NativeCameraRoll::SaveToCameraRoll({saved->string()});
    if (!taken) co_return taken.Error();
    co_return saved;
}

RoutineOf<bool> QuveloShareController::ShareToOther(Medium medium, std::string text) {
    if (!co_await EnsurePermission()) co_return false;
    auto overlay = Loading::Create();
    // Read before `medium` is moved away below. A file that exists in the album is shared as it
    // is; a picture, or a file from elsewhere, is copied first.
    Path file = medium.file;
    if (file.empty() || file.parent_path() != Album() || !engine::Files::Exists(file)) {
        // Whoever gets it reads it later; the next one takes its place.
        Path folder = KIVRA::TempFolder();
        // The file to be shared may itself be an earlier copy in this folder. It has to be spared,
        // or it would be gone before SaveToFile reads it.
        DeleteCaptured(folder, file);
        auto saved = co_await SaveToFile(std::move(medium), folder, captured);
        if (!saved) {
            TellFailure();
            co_return false;
        }
        file = *saved;
    }
    auto asked =
        NativeShare::Share({.body = text, .mimeType = GetMimeType(file), .url = file.string()});
    if (!asked) TellFailure("COMMON_ERROR_TEMPORAL");
    co_return bool(asked);
}

std::string QuveloShareController::GetMimeType(const Path& file) {
    std::string ending = engine::Text::Lower(file.extension().string());
    if (ending == ".jpg" || ending == ".jpeg") return "image/jpeg";
    // The part after the dot is also the name of the type: ".png" becomes "image/png".
    if (ending == ".png" || ending == ".gif" || ending == ".bmp")
        return "image/" + ending.substr(1);
    if (ending == ".mov") return "video/quicktime";
    return ending == ".mp4" ? "video/mp4" : "";
}
