/*
 * Finds a face in a still photo with the recognition library that is kept for photos. It tries the
 * photo in up to three quarter turns, levels the eyes of the face it finds, then looks again, so
 * that the points it returns belong to the picture it returns.
 */
#include "module/KIVRA/tracking/FindFace.h"

#include <cmath>
#include <utility>

#include "engine/base/Log.h"
#include "module/KIVRA/tracking/SenseTimeLib.h"
#include "module/KIVRA/tracking/TurnPicture.h"

namespace KIVRA {

using engine::Error;
using engine::Image;
using SenseTime::SenseTimeLib;

namespace {

/// The library wants the top row first.
Image Flipped(const Image& picture) {
    Image flipped(picture.width, picture.height, picture.format);
    size_t row = picture.pixels.size() / size_t(picture.height);
    for (size_t y = 0; y < size_t(picture.height); ++y) {
        // Rows are counted from the end: of three rows, the last one is copied to the first place.
        auto from = picture.pixels.end() - ptrdiff_t((y + 1) * row);
        std::copy_n(from, row, flipped.pixels.begin() + ptrdiff_t(y * row));
    }
    return flipped;
}

std::optional<SenseTime::FaceData> GetFaceWithData(SenseTimeLib& library, const Image& picture) {
    using enum SenseTime::PixelFormat;
    Image pixels = Flipped(picture);
    int size = engine::BytesPerPixel(picture.format);
    // The image only points into the pixels, which therefore have to live until the library has
    // analysed them.
    SenseTime::StImage image{.data = pixels.pixels.data(),
                             .format = size == 4   ? kRGBA8888
                                       : size == 3 ? kRGB888
                                                   : kGRAY8,
                             .width = picture.width,
                             .height = picture.height,
                             .stride = picture.width * size};
    bool isSeen = library.AnalyzeHuman(image, SenseTime::RotateCommand::kClockwiseRotate0) &&
                  library.FaceCount() > 0;
    SenseTime::FaceData face;
    if (!isSeen || !library.GetFace(0, face)) return std::nullopt;
    return face;
}

/// Degrees clockwise, from the outer corners of the eyes.
float TiltOf(const SenseTime::FaceData& face) {
    // Rows count downwards, so a positive angle is clockwise: a way of (100, 100) gives 45
    // degrees.
    engine::Vector2 way = face.keyPointsArray[61] - face.keyPointsArray[52];
    return glm::degrees(std::atan2(way.y, way.x));
}

}  // namespace

engine::RoutineOf<engine::Result<FaceInPhoto>> FindFace(Image photo) {
    if (photo.pixels.empty()) co_return Error{"the photo is empty"};
    auto library = SenseTimeLib::GetInstance(SenseTimeLib::Photo);
    if (!library) co_return Error{"faces can't be looked for now"};
    library->UpdateConfig({.maxFaceCount = 2, .useFace = true});
    // The routine may pause here; the photo was taken by value, so it is still there afterwards.
    co_await library->LoadModels();

    std::optional<SenseTime::FaceData> face;
    Image upright;
    // The first turn that shows a face wins, so an upright photo costs one search. Upside down is
    // not tried.
    for (int turn : {0, 90, 270}) {
        upright = QuarterTurn(photo, turn);
        face = GetFaceWithData(*library, upright);
        if (!face) continue;
        engine::Log::Info("face detected degree is  " + std::to_string(turn));
        break;
    }
    if (face) {
        // Eyes that tilt 10 degrees clockwise are turned back by 10. The old points don't fit the
        // new picture, so the second search replaces them; if it finds nothing, the whole search
        // fails.
        upright = TurnPicture(upright, -TiltOf(*face));
        face = GetFaceWithData(*library, upright);
    }
    if (!face) co_return Error{"there is no face"};
    co_return FaceInPhoto{.picture = std::move(upright),
                          .id = face->ID,
                          .score = face->score,
                          .rect = face->rect,
                          .points = face->keyPointsArray,
                          .visibilities = face->keyPointsVisibilityArray,
                          .yaw = face->yaw,
                          .pitch = face->pitch,
                          .roll = face->roll};
}

}  // namespace KIVRA
