#pragma once

#include <filesystem>
#include <functional>
#include <vector>

#include "engine/audio/Tracks.h"
#include "engine/base/Answer.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/scene/Routine.h"

namespace KIVRA {

enum class FileKind : int32_t { JPG, PNG, Video, GIF };

/// For what is on its way elsewhere.
std::filesystem::path TempFolder();

/// A new one each time, there. `DeleteOldFiles` clears it.
std::filesystem::path CreateTempFilePath(FileKind kind);

/// PNG or JPEG, by the file's ending; on a worker. A JPEG is white where the picture is transparent.
engine::Answer<std::filesystem::path> Develop(engine::Image picture, std::filesystem::path file,
                                              int quality = 80);

/// A film of what plays, as it plays; or, with `showAt`, moment after moment, however long each one takes.
struct Film {
    enum class Sound : uint8_t { None, Mix, Microphone };

    /// Asked at the end of frames, as often as the rate needs. Null ends the film.
    std::function<engine::RenderTarget*()> picture;
    /// Once it has answered, `picture` gives exactly this second, the first one being 0. An error ends the film.
    std::function<engine::Answer<>(double second)> showAt;
    /// What is heard then; else `sound`. Their clips need their samples at 48000.
    std::vector<engine::SoundTrack> tracks;

    /// MP4 or GIF, by the ending.
    std::filesystem::path file;
    /// The picture fills it, cut around its middle.
    int width = 720;
    int height = 1280;
    int bitRate = 0;
    float frameRate = 30;
    /// Degrees by which players turn it: how the phone was held.
    int turn = 0;
    /// Below 0: as long as there are pictures; with `showAt` it must be known.
    double seconds = -1;
    /// Without a microphone it is the mix.
    Sound sound = Sound::None;
    std::function<void(float)> progress;
    /// The phone is full: what plays is filmed up to here. Moments fail then, as half of them are no film.
    std::function<void()> onFull;
};

/// Ended half-way it leaves no file.
engine::RoutineOf<engine::Result<std::filesystem::path>> Shoot(Film film);

/// Those of what plays are whole up to now, without waiting for a frame: the application may end in the background.
void EndFilms();

}  // namespace KIVRA
