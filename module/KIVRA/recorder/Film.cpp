/*
 * Makes films, live from what plays or moment after moment at exact seconds, and also writes
 * single pictures. Shoot chooses between the phone's recorder and the engine's, and a Shooting
 * then runs the loop that adds the sound due, draws a picture and passes it on. End closes the
 * file and keeps its answer. Live shootings are listed in a global set, through which EndFilms
 * closes them from outside; their loops then find `file_` set and stop.
 */
#include "module/KIVRA/recorder/Film.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <memory>
#include <optional>
#include <set>
#include <utility>

#include "engine/audio/Microphone.h"
#include "engine/base/Files.h"
#include "engine/base/Random.h"
#include "engine/base/Time.h"
#include "engine/device/StayOn.h"
#include "engine/graphics/Cover.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/Resize.h"
#include "engine/graphics/Transfer.h"
#include "engine/jobs/Jobs.h"
#include "engine/scene/Waits.h"
#include "engine/video/Recorder.h"
#include "module/KIVRA/ACConst.h"
#include "module/KIVRA/recorder/EncoderForAndroid.h"

namespace KIVRA {

using engine::Error;
using engine::Files;
using engine::Result;
using engine::Time;
using Path = std::filesystem::path;

namespace {

using Encoder = Quvelo::VideoRecorder::EncoderForAndroid;

constexpr int soundRate = 48000;

// Both RecordingOf and Listen ask this, so the phone is told the channels and rate of the source
// that is then heard. Without a microphone both take the mix.
bool HearsUser(const Film& film) {
    return film.sound == Film::Sound::Microphone && engine::Microphone::Available();
}

/// Where it grows until it is whole.
Path PartOf(const Film& film) { return film.file.string() + ".part"; }

class Shooting;
/// What is filmed as it plays.
engine::Global<std::set<Shooting*>> live;

/// One film on its way into its file.
class Shooting {
public:
    Shooting(Film& film, std::shared_ptr<engine::Recorder> recorder,
             std::shared_ptr<engine::TrackMix> tracks)
        : film_(film),
          recorder_(std::move(recorder)),
          tracks_(std::move(tracks)),
          cut_(film.width, film.height) {}
    /// By the phone's own recorder: what plays only.
    Shooting(Film& film, std::shared_ptr<Encoder> phone)
        : film_(film), phone_(std::move(phone)), cut_(film.width, film.height) {}
    ~Shooting() {
        // A shooting by Moments was never in the set, and erasing it does nothing.
        if (live) live->erase(this);
    }
    Shooting(const Shooting&) = delete;

    engine::RoutineOf<Result<>> Moments() {
        // A product just above a whole number must not bring one more moment: 90.0000001 gives 90,
        // but 90.5 gives 91.
        auto count = int64_t(std::ceil(film_.seconds * double(film_.frameRate) - 1e-6));
        for (int64_t i = 0; i < count; ++i) {
            double second = double(i) / double(film_.frameRate);
            auto frame = Time::Frame();
            Result<> shown = co_await ShowAt(second);
            if (!shown) co_return shown.Error();
            engine::RenderTarget* picture = Draw();
            if (!picture) break;
            recorder_->Add(*picture, second);
            if (recorder_->Status() != engine::Recorder::State::Films)
                co_return Error{"the film can't be kept"};
            // The sound reaches to the end of this picture, but not past the film. With 1.01
            // seconds at a rate of 30 there are 31 moments, and the last one ends at 1.01 instead
            // of 1.033.
            AddTracks(std::min(double(i + 1) / double(film_.frameRate), film_.seconds));
            Tell(second);
            // The screen goes on, however quick the moments come.
            bool isSameFrame = frame == Time::Frame();
            // Moments that were shown without leaving the frame share it for up to 20
            // milliseconds, then one wait lets the screen go on. When ShowAt has itself waited for
            // a later frame, only the clock starts anew.
            if (isSameFrame && Time::Real() - lastFrame_ < 0.02) continue;
            if (isSameFrame) co_await engine::NextFrame();
            lastFrame_ = Time::Real();
        }
        co_return engine::Nothing();
    }

    engine::RoutineOf<Result<>> Live() {
        live->insert(this);
        Listen();
        // What is heard goes by the clock on the wall.
        double began = Time::Real();
        double step = 1 / double(film_.frameRate);
        double next = 0;
        while (true) {
            co_await engine::EndOfFrame();
            // None of these is an error here: the caller goes on to End, whose answer decides.
            // WasAway sets its clock when asked, so it belongs here once a frame.
            if (file_ || WasAway() || HasFailed()) break;
            if (IsFull()) {
                if (film_.onFull) film_.onFull();
                break;
            }
            double second = Time::Real() - began;
            bool isOver = film_.seconds >= 0 && second >= film_.seconds;
            // Sound comes before the checks that skip a picture, so it goes on in frames that
            // aren't filmed. In the last round the tracks are filled up to the exact length.
            AddTracks(isOver ? film_.seconds : second);
            if (voice_) AddVoice(second);
            if (isOver) break;
            if (phone_) SendLast();
            constexpr double early = 0.002;
            // The phone's pictures are paced here, while the engine's recorder says itself when
            // one is due. A frame up to 2 milliseconds early still counts, otherwise small shifts
            // of the screen's clock would cost a whole frame.
            if (phone_ ? second < next - early : !recorder_->IsDue()) continue;
            // At a rate of 30 a picture at 0 sets the next to 0.033. After a hitch until 0.5 it is
            // 0.517, so missed pictures aren't made up for in a rush.
            next = std::max(next + step, second + step / 2);
            engine::RenderTarget* picture = Draw();
            if (!picture) break;
            if (phone_) {
                last_ = std::make_unique<engine::DrawnPicture>(*picture);
            } else {
                recorder_->Add(*picture);
            }
            Tell(second);
        }
        co_return engine::Nothing();
    }

    /// No more comes into it, and the file is closed.
    engine::Answer<Path> End() {
        // The tap goes first, as its sound must not reach a recorder that is closed. A second
        // call, such as Shoot's after EndFilms, gets the answer that was kept, and the file is
        // closed only once.
        tap_.reset();
        if (!file_) file_ = phone_ ? engine::Answer<Path>(EndPhone()) : recorder_->Finish();
        return *file_;
    }

private:
    Result<Path> EndPhone() {
        // Sound has to be sent before the stop, which sends none. A picture that wasn't handed
        // over by now isn't in the film.
        phone_->SendSound();
        phone_->OnStopRecording();
        std::error_code fault;
        // The film takes its real name only when it holds something. For a missing file the size
        // is the highest number and not 0, so `fault` has to be asked as well.
        const bool isEmpty = std::filesystem::file_size(PartOf(film_), fault) == 0;
        if (!isEmpty && !fault) std::filesystem::rename(PartOf(film_), film_.file, fault);
        if (isEmpty || fault) return Error{"the phone has made no film"};
        return film_.file;
    }

    /// Edges are smoothed as in frames: with several samples a film would take three times as long.
    engine::Answer<> ShowAt(double second) const {
        engine::gpu::LiveFrame frame;
        return film_.showAt(second);
    }

    /// In the film's size; null at its end.
    engine::RenderTarget* Draw() {
        engine::gpu::LiveFrame frame;
        engine::RenderTarget* picture = film_.picture();
        if (!picture) return nullptr;
        // A picture of the right size is passed on without a copy. Otherwise its middle is drawn
        // into `cut_`: of 1280 by 1280 for a film of 720 by 1280, the middle 720 columns stay. The
        // next call draws over it.
        if (picture->Width() == film_.width && picture->Height() == film_.height) return picture;
        engine::Rect window = engine::MiddlePart({picture->Width(), picture->Height()},
                                                 float(film_.width) / float(film_.height));
        engine::Draw::Blit(*picture, cut_, nullptr, 0, window);
        return &cut_;
    }

    /// The application was paused. The film would go on, as long as that: silence and one picture.
    bool WasAway() {
        constexpr double longestHitch = 5;
        // Each call measures from the one before, so a second call in the same frame would hide
        // the pause from the first one's successor.
        double last = std::exchange(lastFrame_, Time::Real());
        return lastFrame_ - last > longestHitch;
    }

    bool HasFailed() const {
        return recorder_ && recorder_->Status() == engine::Recorder::State::Failed;
    }
    bool IsFull() const {
        if (recorder_) return recorder_->Status() == engine::Recorder::State::Full;
        return !engine::Recorder::HasRoom(film_.file);
    }

    /// A frame after it was drawn, a picture is read without waiting for the driver.
    void SendLast() {
        if (auto last = std::exchange(last_, nullptr)) {
            engine::Image image;
            last->Read(image);
            phone_->OnReceiveVideoData(std::move(image));
        }
        phone_->ProcessRecording();
    }

    void Listen() {
        // Tracks take the place of what plays. The microphone is asked by AddVoice in each round
        // of Live, while the tap calls AddSound by itself.
        if (tracks_ || film_.sound == Film::Sound::None) return;
        if (HearsUser(film_)) {
            voice_.emplace();
            return;
        }
        tap_.emplace([this](std::span<const float> block) {
            AddSound(block, engine::Mix::channels, engine::Mix::Rate());
        });
    }

    /// As long as the film lasts, whatever a hitch at its end brings.
    void AddSound(std::span<const float> block, int channels, int rate) {
        if (film_.seconds >= 0) {
            const auto room = std::max(film_.seconds - sounded_, 0.0);
            // Whole moments are counted before the channels, so the cut never parts a left value
            // from its right one. With 0.25 seconds left at 48000 and two channels, 24000 values
            // stay; with none left, the block is empty.
            block = block.first(std::min(block.size(), size_t(room * rate) * size_t(channels)));
            sounded_ += double(block.size()) / channels / rate;
        }
        if (phone_) return phone_->OnReceiveAudioData(block, channels);
        recorder_->AddSound(block, channels, rate);
    }

    /// What is said keeps its moment, also after a silence that the microphone didn't tell, or a hitch.
    void AddVoice(double now) {
        constexpr double mostBehind = 0.25;
        const int rate = engine::Microphone::Rate();
        std::vector<float> heard = voice_->Next();
        // Compares the clock with all samples so far. At second 2 with 48000 counted and 24000 new
        // ones at a rate of 48000, 0.5 seconds are missing, and 24000 zeros go in front of the new
        // ones. Up to 0.25 counts as ordinary delay and is left alone.
        const double missing = now - double(voiced_ + heard.size()) / rate;
        if (missing > mostBehind) heard.insert(heard.begin(), size_t(missing * rate), 0);
        voiced_ += heard.size();
        AddSound(heard, 1, rate);
    }

    void AddTracks(double until) {
        if (!tracks_) return;
        // Rounds the whole time and not each step, so errors don't add up: at a rate of 28 the
        // ends are 1714, 3429 and 5143, which gives blocks of 1714, 1715 and 1714.
        auto end = int64_t(std::llround(until * soundRate));
        if (end <= mixed_) return;
        recorder_->AddSound(tracks_, size_t(end - mixed_));
        mixed_ = end;
    }

    void Tell(double second) const {
        // Without a known length there is no share to tell, and a length of 0 would divide by
        // zero. The final 1 comes from the routines once the file is there.
        if (film_.progress && film_.seconds > 0)
            film_.progress(float(std::min(second / film_.seconds, 1.0)));
    }

    // Belongs to the routine that also holds this object, and has to outlive it.
    Film& film_;
    std::shared_ptr<engine::Recorder> recorder_;
    /// Null for a film without any.
    std::shared_ptr<engine::TrackMix> tracks_;
    std::shared_ptr<Encoder> phone_;
    std::optional<engine::Answer<Path>> file_;
    std::unique_ptr<engine::DrawnPicture> last_;
    engine::RenderTarget cut_;
    // Declared after both recorders, so it is destroyed before them: its lambda passes sound on to
    // them.
    std::optional<engine::SoundTap> tap_;
    std::optional<engine::MicrophoneListener> voice_;
    /// Samples of the tracks that were written.
    int64_t mixed_ = 0;
    /// Samples of the microphone.
    size_t voiced_ = 0;
    /// Seconds of what is heard while one films.
    double sounded_ = 0;
    double lastFrame_ = Time::Real();
};

}  // namespace

Path TempFolder() { return Files::In(engine::Folder::Persistent) / "temp"; }

Path CreateTempFilePath(FileKind kind) {
    // In the order of FileKind, whose value is the index. A new kind needs its ending at the same
    // place.
    constexpr const char* endings[] = {".jpg", ".png", ".mp4", ".gif"};
    Path folder = TempFolder();
    std::error_code ignored;
    std::filesystem::create_directories(folder, ignored);
    return folder / (engine::Random::Id() + endings[int(kind)]);
}

engine::Answer<Path> Develop(engine::Image picture, Path file, int quality) {
    return engine::Jobs::Run(
        [picture = std::move(picture), file = std::move(file), quality]() mutable -> Result<Path> {
            if (picture.pixels.empty()) return Error{"there is no picture"};
            bool isJpeg = file.extension() == ".jpg" || file.extension() == ".jpeg";
            // It would show whatever colour nobody has seen there.
            constexpr uint8_t white = 255;
            // JPEG keeps no transparency, so the ground has to be filled before the picture is
            // encoded.
            if (isJpeg) engine::PutOnGround(picture, white);
            auto bytes = isJpeg ? engine::EncodeJpeg(picture, quality) : engine::EncodePng(picture);
            Result<> written = Files::Write(file, bytes);
            if (!written) return written.Error();
            return file;
        });
}

namespace {

/// Null for films that only ours can make, and where the shell has none.
std::shared_ptr<Encoder> PhoneFor(const Film& film) {
    bool isLive = !film.showAt && film.tracks.empty() && film.file.extension() == ".mp4";
    // ToYUV420 halves both sides for the colours, so an odd size goes to the engine's recorder.
    bool fits = film.width % 2 == 0 && film.height % 2 == 0;
    return isLive && fits ? Encoder::Create() : nullptr;
}

Encoder::Recording RecordingOf(const Film& film) {
    Encoder::Recording recording{.path = PartOf(film).string(),
                                 .width = film.width,
                                 .height = film.height,
                                 .orientation = film.turn,
                                 .bitRate = film.bitRate,
                                 .seconds = film.seconds};
    // Channels and rate stay 0 for a film without sound.
    if (film.sound == Film::Sound::None) return recording;
    bool speaks = HearsUser(film);
    recording.audioChannels = speaks ? 1 : ACConst::APP_AUDIO_CHANNEL();
    recording.audioFreq = speaks ? engine::Microphone::Rate() : engine::Mix::Rate();
    return recording;
}

engine::RoutineOf<Result<Path>> ShootByPhone(Film film, std::shared_ptr<Encoder> phone) {
    // It tells its rate once it is on; until then, that of whoever spoke last.
    std::optional<engine::MicrophoneListener> microphone;
    if (HearsUser(film)) microphone.emplace();
    if (!engine::Recorder::HasRoom(film.file)) co_return Error{"the phone is full"};
    // The phone's calls can throw here and inside the loop. An error in Live leaves the encoder
    // recording, so its destructor stops it and deletes the unfinished file.
    try {
        if (!phone->OnStartRecording(RecordingOf(film))) co_return Error{"the phone can't film"};
        Shooting shooting(film, phone);
        Result<> shot = co_await shooting.Live();
        if (!shot) co_return shot.Error();
        Result<Path> file = co_await shooting.End();
        if (file && film.progress) film.progress(1);
        co_return file;
    } catch (const engine::ShellError& error) {
        co_return Error{error.what()};
    }
}

}  // namespace

engine::RoutineOf<Result<Path>> Shoot(Film film) {
    engine::StayOn lit;
    if (film.showAt && film.seconds < 0) co_return Error{"nobody knows how long the film is"};
    if (auto phone = PhoneFor(film))
        co_return co_await ShootByPhone(std::move(film), std::move(phone));
    std::shared_ptr<engine::TrackMix> tracks;
    if (!film.tracks.empty()) {
        auto mix = co_await engine::TrackMix::Open(film.tracks, soundRate);
        if (!mix) co_return mix.Error();
        tracks = *mix;
    }
    // With `showAt` only the tracks can be heard: the moments don't pass at the speed of the
    // clock, so neither the mix nor the microphone would fit them.
    bool sounds = !film.tracks.empty() || (!film.showAt && film.sound != Film::Sound::None);
    auto opened = engine::Recorder::Open({.file = film.file,
                                          .width = film.width,
                                          .height = film.height,
                                          .frameRate = film.frameRate,
                                          .bitRate = film.bitRate,
                                          .sound = sounds,
                                          .turn = film.turn});
    if (!opened) co_return opened.Error();
    Shooting shooting(film, *opened, std::move(tracks));
    Result<> shot = film.showAt ? co_await shooting.Moments() : co_await shooting.Live();
    if (!shot) co_return shot.Error();
    Result<Path> file = co_await shooting.End();
    if (file && film.progress) film.progress(1);
    co_return file;
}

void EndFilms() {
    if (!live) return;
    // End leaves the set as it is, so the loop may go over it. Each shooting takes itself out when
    // its routine ends.
    for (Shooting* film : *live) (void)film->End();
}

}  // namespace KIVRA
