/*
 * Posts media through the shell and cuts still pictures out of videos. Upload first has
 * MakePreviews write a JPEG and a short GIF for whatever isn't a photo, then hands the shell a
 * JSON list and waits for its callback. GetVideoThumbs opens a video once and takes its pictures
 * from it one by one. Both read videos inside jobs and get each picture from PictureAt, which
 * moves the position of the VideoFile it is given, so one VideoFile must not serve two jobs at a
 * time.
 */
#include "module/app/camera/save/QuveloNativeFeed.h"

#include <algorithm>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/OfUser.h"
#include "engine/base/Record.h"
#include "engine/graphics/Resize.h"
#include "engine/jobs/Jobs.h"
#include "engine/scene/Waits.h"
#include "engine/shell/Shell.h"
#include "engine/video/VideoFile.h"
#include "engine/video/VideoWriter.h"
#include "module/KIVRA/recorder/Film.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/bridge/NativeProxyRequests.h"

ENGINE_ENUM(Medium::MediaType, PHOTO, VIDEO, GIF)
ENGINE_RECORD(UploadData, mediaType, contentPath, thumbPath, gifPath, members, analyticsData,
              hashTag, booths, contentWidth, contentHeight, contentRotation, thumbWidth,
              thumbHeight, minThumbCellCount, place, sourceType)

using engine::Image;
using engine::Result;
using engine::RoutineOf;
using engine::VideoFile;
using Path = std::filesystem::path;

namespace {

constexpr int gifSide = 340;
constexpr int gifPictures = 8;
// Eight pictures, an eighth of a second apart: the last is taken at 0.875 seconds, and the GIF
// runs at 1 / 0.125 = 8 pictures a second.
constexpr double gifStep = 0.125;

/// Upright, the first one from there on; the last one when there is none.
Result<Image> PictureAt(VideoFile& video, double seconds) {
    video.Seek(seconds);
    auto frame = video.Next(true);
    // Nothing from there on, as when second 0.5 is asked of a video that lasts 0.3: the search
    // starts again at 0. It is an error only if that finds nothing either.
    if (!frame) {
        video.Seek(0);
        frame = video.Next(true);
    }
    if (!frame) return engine::Error{"the video has no pictures"};
    return std::move(frame->image);
}

Result<> MakeThumb(VideoFile& video, const UploadData& data) {
    auto picture = PictureAt(video, 0.5);
    if (!picture) return picture.Error();
    int width = data.thumbWidth;
    int height = data.thumbHeight;
    // The video's may be told before it is turned.
    if ((width > height) != (picture->width > picture->height)) std::swap(width, height);
    // The smaller of the two factors keeps the whole picture inside the box: 1920x1080 in a box of
    // 320x320 gives 1/6 and 0.296, so it becomes 320x180. A very narrow picture could come out 0
    // wide, hence the lower bound of 1 for both sides.
    float scale =
        std::min(float(width) / float(picture->width), float(height) / float(picture->height));
    Image small = engine::Resize(*picture, std::max(1, int(float(picture->width) * scale)),
                                 std::max(1, int(float(picture->height) * scale)));
    return engine::Files::Write(data.thumbPath, engine::EncodeJpeg(small, 80));
}

Result<> MakeGif(VideoFile& video, const Path& file) {
    std::unique_ptr<engine::VideoWriter> writer;
    for (int i = 0; i < gifPictures; ++i) {
        double second = i * gifStep;
        // The first picture is tried whatever the length says, so there is a writer by the time
        // Finish is called. A film of 0.6 seconds gives the five pictures from 0 to 0.5, since
        // 0.625 lies past its end.
        if (i > 0 && second >= video.Length()) break;
        auto picture = PictureAt(video, second);
        if (!picture) return picture.Error();
        Image small = engine::ResizeToSide(*picture, gifSide);
        // The size of the GIF follows from the first picture, which is already upright, so the
        // writer can't be opened before that one is there.
        if (!writer) {
            auto opened = engine::VideoWriter::Open({.file = file,
                                                     .width = small.width,
                                                     .height = small.height,
                                                     .frameRate = float(1 / gifStep)});
            if (!opened) return opened.Error();
            writer = std::move(*opened);
        }
        writer->Add(small, second);
    }
    auto made = writer->Finish();
    if (!made) return made.Error();
    return engine::Nothing();
}

Result<> MakePreviews(const UploadData& data) {
    auto video = VideoFile::Open(data.contentPath);
    if (!video) return video.Error();
    (*video)->LimitShorterSide(std::max({data.thumbWidth, data.thumbHeight, gifSide}));
    // Thumb and GIF are read from the same open video, one after the other. When the thumb fails,
    // no GIF is tried and the thumb's error is returned.
    auto made = MakeThumb(**video, data);
    return made ? MakeGif(**video, data.gifPath) : made;
}

}  // namespace

RoutineOf<bool> QuveloNativeFeed::Upload(UploadData data) {
    if (data.mediaType != Medium::MediaType::PHOTO) {
        // One side of 0 is enough to make the product 0, and then both sides are replaced by the
        // content's.
        if (data.thumbWidth * data.thumbHeight == 0) {
            data.thumbWidth = data.contentWidth;
            data.thumbHeight = data.contentHeight;
        }
        data.thumbPath = KIVRA::CreateTempFilePath(KIVRA::FileKind::JPG).string();
        data.gifPath = KIVRA::CreateTempFilePath(KIVRA::FileKind::GIF).string();
        auto overlay = Loading::Create();
        // The job gets its own copy of the data, taken after both paths are filled in. The overlay
        // ends with this block, before the shell is asked.
        auto made = co_await engine::Jobs::Run([data] { return MakePreviews(data); });
        if (!made) {
            engine::Log::Error("[QuveloNativeFeed.Upload] " + made.Error().text);
            QuveloShareController::TellFailure("FEED_ALERT_ERROR_OCCURED");
            co_return false;
        }
    }
    // The shell expects a list, so the single post is wrapped into one. Names makes the enum a
    // word, such as "VIDEO".
    std::string posts = engine::ToJson(std::vector{data}, engine::JsonStyle::Names).Write();
    VezeZurozu::Net::Debug::Log("UploadNative : " + posts);
    engine::Promise<bool> answer;
    // Taken before the wait, to find out afterwards whether that user is still there. If not, the
    // result is returned without a toast.
    const engine::Ref user(engine::TheUser());
    try {
        NativeProxyFeed::Upload(posts, [answer](bool isPosted) { answer.Give(isPosted); });
    } catch (const engine::ShellError& error) {
        engine::Log::Warning(error.what());
        // No callback will come after this, so the answer is given here. The wait below then ends,
        // and the user is told as with any refused post.
        answer.Give(false);
    }
    const auto told = co_await answer.Answer();
    // The phone has dropped the question: nobody knows.
    if (!told) co_return false;
    const bool isPosted = *told;
    if (!user) co_return isPosted;
    engine::Log::Info(std::string("Feed Upload Native Result: ") + (isPosted ? "True" : "False"));
    Toast::Show(isPosted ? Toast::Type::Success : Toast::Type::Warning,
                isPosted ? Localization::Get("COMMON_CONFIRM_COMPLETE")
                         : MasterData::WorldLocalization::Get("QW_Popup_Feed_Failed"));
    co_return isPosted;
}

RoutineOf<bool> QuveloNativeFeed::GetVideoThumbs(Path video, int count, engine::Vector2 size,
                                                 std::function<void(Image, size_t)> made) {
    constexpr double minute = 60;
    auto opened = co_await engine::Jobs::Run([=]() -> Result<std::shared_ptr<VideoFile>> {
        auto file = VideoFile::Open(video);
        if (!file) return file.Error();
        (*file)->LimitShorterSide(int(std::max(size.x, size.y)));
        return std::shared_ptr<VideoFile>(std::move(*file));
    });
    const double length = opened ? (*opened)->Length() : 0;
    // 90 seconds with a count of 10 make 15 pictures. The step stays 60 / 10 = 6 seconds, so the
    // last one is taken at 84. A video of 20 seconds with a count of 4 has a step of 5 and keeps
    // to 4 pictures.
    const int all = length > minute ? int(length * count / minute) : count;
    for (int i = 0; opened && i < all; ++i) {
        const double second = i * std::min(length, minute) / count;
        // Each job is awaited before the next one starts, as they share the position in the video.
        // The shared pointer keeps the file open while a job reads it.
        auto thumb = co_await engine::Jobs::Run([=, file = *opened]() -> Result<Image> {
            auto picture = PictureAt(*file, second);
            if (!picture) return picture.Error();
            return engine::ResizeAndCut(*picture, int(size.x), int(size.y));
        });
        if (thumb) {
            // A later picture that fails is left out, so `made` may be called fewer times than the
            // number it is told. If the first one fails, its error takes the place of the video,
            // which ends the loop and makes the result false.
            made(std::move(*thumb), size_t(all));
        } else if (i == 0) {
            opened = thumb.Error();
        }
    }
    if (!opened) engine::Log::Error("[QuveloNativeFeed] " + opened.Error().text);
    co_return bool(opened);
}
