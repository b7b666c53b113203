/*
 * Turns a screen's wish into status bits, and these into the name of a template. The bits must
 * equal a row of `sessions` as a whole, so a combination without a row gets an empty name.
 */
#include "module/KIVRA/session/Sessions.h"

#include <algorithm>
#include <array>

namespace KIVRA {

namespace {

using enum ACConfig::Status;

constexpr int32_t faces = Face | SenseTime;

struct Session {
    int32_t status;
    std::string_view name;
};
constexpr std::array sessions{
    Session{Image, "none@edit"},
    Session{Video, "none@edit"},
    Session{Image | faces, "none@edit"},
    Session{Room, "none@room"},
    Session{CameraFront | faces, "front@face"},
    Session{CameraRear | faces, "rear@face"},
    Session{CameraRear | Slam | SenseTime, "rear@slam"},
    Session{CameraFront | faces | Action, "front@action"},
};

int32_t StatusOf(const Media& media) {
    if (std::holds_alternative<std::filesystem::path>(media)) return Video;
    const auto* photo = std::get_if<engine::Shared<engine::Texture>>(&media);
    if (!photo || !*photo) return Idle;
    // A picture of 16 pixels' width or less stands for the room.
    return (*photo)->Width() <= 16 ? Room : Image;
}

}  // namespace

int32_t StatusOf(const Wish& wish) {
    int32_t camera = wish.useRear ? CameraRear : CameraFront;
    int32_t status = wish.useCamera ? camera : StatusOf(wish.media);
    if (wish.useFaceTracking) status |= wish.hideArMask ? faces | Action : faces;
    if (wish.useSlam) status |= Slam | SenseTime;
    return status;
}

std::string_view SessionOf(int32_t status) {
    // CameraRear with `faces` finds "rear@face"; with Action added it finds nothing, as only the
    // front camera has such a row.
    const auto* found = std::ranges::find(sessions, status, &Session::status);
    return found == sessions.end() ? std::string_view() : found->name;
}

}  // namespace KIVRA
