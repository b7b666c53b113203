/*
 * Paints a landscape by formula and makes the cinema's pictures from it. Paint gives the colour of
 * one point at one moment, with At blending the colours of the day, and Picture samples it for
 * each pixel. MakeCinema saves three moments as posters, and MakeFilm runs through the whole day
 * frame by frame. The screen's mesh and material and the fireworks' clip are written beside them
 * and don't depend on the pictures.
 */
#include "tools/make-content/playground/Cinema.h"

#include <cmath>
#include <numbers>

#include "engine/animation/Clip.h"
#include "engine/graphics/Mesh.h"
#include "engine/video/VideoWriter.h"
#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/Park.h"

using engine::Color;
using engine::Vector2;

namespace {

float Soft(float from, float to, float value) {
    // The ends may come in falling order, which turns the step round: Soft(3.4, 0.6, 2) gives -1.4
    // / -2.8 = 0.5. They must differ, or this divides by zero.
    float share = std::clamp((value - from) / (to - from), 0.0F, 1.0F);
    return share * share * (3 - 2 * share);
}
// A share of 0 gives `a` and 1 gives `b`. The share isn't clamped here, so callers keep it within
// that range; the result is opaque whatever the alphas were.
Color Mix(Color a, Color b, float share) {
    return {a.r + (b.r - a.r) * share, a.g + (b.g - a.g) * share, a.b + (b.b - a.b) * share, 1};
}

/// The colours of a moment of the day.
struct Hour {
    // `high` and `low` are the sky's upper and lower colours; `far` and `near` belong to the
    // hindmost and the foremost ridge.
    Color high, low, near, far;
    /// How high the sun stands; below 0 it is gone.
    float sun;
};
// Morning, noon, evening and night, in the order in which At goes through them. The whole part of
// a time is the index here, so a new entry would shift the times of the posters and the film.
const Hour hours[] = {
    {park::Tone(0x8FC1EE), park::Tone(0xFFD9C2), park::Tone(0x7DB98B), park::Tone(0xB9D3DA), 0.12F},
    {park::Tone(0x6FB7F0), park::Tone(0xD9F1F8), park::Tone(0x86CC7E), park::Tone(0xA9D8CF), 0.62F},
    {park::Tone(0x8D7BC9), park::Tone(0xFFB08F), park::Tone(0x5F7F8A), park::Tone(0xC79AB4), 0.1F},
    {park::Tone(0x2B2F5C), park::Tone(0x5C5B96), park::Tone(0x333F5E), park::Tone(0x4C5284),
     -0.3F}};

/// From 0, the morning, to 4, the next one.
Hour At(float time) {
    // Both indices wrap: at 3.5 the night, 3, is blended with the morning, 0, and 4 is the morning
    // again. The time must not be negative, as the conversion to an unsigned number has no defined
    // result then.
    auto first = size_t(time) % std::size(hours);
    const Hour& a = hours[first];
    const Hour& b = hours[(first + 1) % std::size(hours)];
    float share = Soft(0, 1, time - std::floor(time));
    return {Mix(a.high, b.high, share), Mix(a.low, b.low, share), Mix(a.near, b.near, share),
            Mix(a.far, b.far, share), a.sun + (b.sun - a.sun) * share};
}

/// `p` spans the picture's width from 0 to 16, and its height from 0 to 9.
Color Paint(Vector2 p, float time) {
    Hour hour = At(time);
    Color color = Mix(hour.low, hour.high, Soft(2, 9, p.y));
    // The sun moves right by 2 each hour of the table, and its height follows the blended `sun`:
    // at noon it stands at (6, 2.5 + 8 * 0.62 = 7.46), at night at 0.1, where the hills painted
    // later hide it.
    float away = glm::length(p - Vector2(4 + 2 * time, 2.5F + 8 * hour.sun));
    color = Mix(color, park::Tone(0xFFF6D8), 0.5F * Soft(3.4F, 0.6F, away));
    color = Mix(color, park::Tone(0xFFFBEA), Soft(0.85F, 0.78F, away));
    float star = park::Noise(p * 6.0F + 300.0F);
    // Only the peaks of the noise become stars. They appear when the sun is below 0 and are full
    // at -0.3; by day the first factor is 0.
    color = Mix(color, {1, 1, 1, 1}, Soft(0, -0.3F, hour.sun) * Soft(0.93F, 0.97F, star));
    // The clouds drift to the right as time grows, since time is taken off the place where the
    // noise is read. The second, finer reading in the next line breaks up their edges.
    Vector2 wind(p.x * 0.35F - time * 1.5F + 90, p.y * 0.9F + 20);
    float cloud = 0.6F * park::Noise(wind) + 0.4F * park::Noise(wind * 2.3F);
    // The clouds borrow from the low sky, so they redden in the evening. None lie below a height
    // of 4, and they never cover the sky by more than three quarters.
    color = Mix(color, Mix(hour.low, {1, 1, 1, 1}, 0.6F),
                0.75F * Soft(0.52F, 0.68F, cloud) * Soft(4, 6, p.y));
    // From the farthest to the nearest, as each ridge covers what lies behind it. The lowest crest
    // drops from 4.4 to 1.1, and the offset of 40 for each ridge gives it an outline of its own.
    // Time has no part in the shape, so the hills stand still in the film.
    for (int ridge = 0; ridge < 4; ++ridge) {
        float nearness = float(ridge) / 3;
        float top =
            4.4F - 1.1F * float(ridge) +
            (1.6F - 0.3F * float(ridge)) *
                park::Noise({p.x * (0.3F + 0.08F * float(ridge)) + 40.0F * float(ridge), 7});
        Color hill = Mix(hour.far, hour.near, nearness);
        hill = Mix(hill, hour.low, 0.25F * Soft(top - 1.4F, top, p.y));
        // The crest is blended over 0.06 units, about two pixels of the film's 480, because a hard
        // comparison would leave a jagged edge.
        color = Mix(color, hill, Soft(top + 0.03F, top - 0.03F, p.y));
    }
    return color;
}

engine::Image Picture(int width, float time) {
    // The integer division is exact for widths that are multiples of 16: 480 gives the 270 rows
    // that MakeFilm opens its writer with.
    engine::Image image(width, width * 9 / 16);
    auto byte = [](float share) { return uint8_t(std::clamp(share, 0.0F, 1.0F) * 255 + 0.5F); };
    for (int y = 0; y < image.height; ++y) {
        for (int x = 0; x < width; ++x) {
            // One unit serves both directions, so pixels are square. The half puts the sample in
            // the pixel's middle. Row 0 is painted with a height near 0, so the rows run from the
            // foot of the picture upwards.
            float unit = 16 / float(width);
            Color color = Paint({(float(x) + 0.5F) * unit, (float(y) + 0.5F) * unit}, time);
            uint8_t* pixel = &image.pixels[size_t(y * width + x) * 4];
            pixel[0] = byte(color.r);
            pixel[1] = byte(color.g);
            pixel[2] = byte(color.b);
            pixel[3] = 255;
        }
    }
    return image;
}

void MakeFilm() {
    constexpr float rate = 12;
    constexpr float seconds = 16;
    auto writer = engine::VideoWriter::Open({.file = NewFile("maps/Film.mp4"),
                                             .width = 480,
                                             .height = 270,
                                             .frameRate = rate,
                                             .sound = false});
    if (!writer) throw std::runtime_error("the film: " + writer.Error().text);
    for (int i = 0; i < int(rate * seconds); ++i) {
        // 192 frames spread the four hours over 16 seconds, so frame 48, shown after 4 seconds, is
        // noon. The last frame stays just short of 4 and doesn't repeat the first.
        engine::Image picture = Picture(480, float(i) / (rate * seconds) * 4);
        (*writer)->Add(picture, float(i) / rate);
    }
    // Finishing can fail too, so its result is checked like that of opening.
    if (auto done = (*writer)->Finish(); !done) throw std::runtime_error(done.Error().text);
}

/// Stars that fly apart and fall, for `UIFX_Fireworks`.
void MakeFireworks() {
    constexpr int stars = 12;
    constexpr float seconds = 1.7F;
    engine::Clip clip;
    clip.name = "fireworks";
    clip.length = seconds;
    clip.loops = false;
    for (int i = 0; i < stars; ++i) {
        // The clip finds its targets by these names, so the object that plays it needs children
        // from Star0 to Star11.
        std::string path = "Star" + std::to_string(i);
        float turn = float(i) / stars * 2 * std::numbers::pi_v<float>;
        // Longer and shorter rays take turns. Star 3 is a quarter of the circle on and odd, so it
        // flies to (190, 0); star 0 goes straight up to 300.
        Vector2 way = Vector2(std::sin(turn), std::cos(turn)) * (i % 2 == 0 ? 300.0F : 190.0F);
        auto curve = [](std::initializer_list<Vector2> keys) {
            engine::Curve made;
            for (Vector2 key : keys) made.keys.push_back({key.x, key.y, 0, 0});
            return made;
        };
        clip.tracks.push_back(
            {path,
             engine::TrackKind::Position,
             "",
             {curve({{0, 0}, {0.7F, way.x}, {seconds, way.x * 1.1F}}),
              curve({{0, 0}, {0.7F, way.y}, {seconds, way.y - 160}}), curve({{0, 0}})}});
        // The last size is 0, so nothing stays in sight when the clip, which doesn't loop, has
        // ended. All three axes share the curve to keep the stars' proportions.
        engine::Curve size = curve({{0, 0.2F}, {0.3F, 1.3F}, {0.9F, 1}, {seconds, 0}});
        clip.tracks.push_back({path, engine::TrackKind::Scale, "", {size, size, size}});
    }
    Save("maps/Fireworks.clip", clip);
}

}  // namespace

void MakeCinema() {
    // One metre wide and high, and seen from where z is less.
    engine::Geometry screen;
    // The origin is in the middle of the lower edge, so the screen stands on the spot where it is
    // placed. The texture's corners follow the same order as the positions.
    screen.positions = {{-0.5F, 0, 0}, {-0.5F, 1, 0}, {0.5F, 1, 0}, {0.5F, 0, 0}};
    screen.normals = std::vector<engine::Vector3>(4, {0, 0, -1});
    screen.uv = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
    screen.parts = {{0, 1, 2, 0, 2, 3}};
    Save("maps/Screen.mesh", engine::Mesh(std::move(screen)));
    Write("maps/Screen.material", R"({"shader": "Unlit", "_Color": "#FFFFFF"})");
    SavePicture("maps/PosterMorning.png", Picture(640, 0));
    SavePicture("maps/PosterNoon.png", Picture(640, 1));
    SavePicture("maps/PosterEvening.png", Picture(640, 2));
    MakeFilm();
    MakeFireworks();
}
