/*
 * Turns stored template records into film items and back. Each Read hands time, angle and place to
 * Place, then sets the size or content of its own kind; each Write starts from WriteElement, which
 * fills the same shared fields again. Videos are stored from the upper left corner with y downward
 * and a scale of their own, the other kinds from the middle in film units. The video conversions
 * depend on the film's current size, so a film must have its shape before slots are read into it
 * or written from it.
 */
#include "module/app/regional-vlog/film/FilmRecords.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Text.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UiRect.h"
#include "module/app/media-editor/decoration/SubtitleInfo.h"
#include "module/app/regional-vlog/film/FilmStage.h"

namespace QuveloHesparo {

namespace {

using engine::UiRect;
using engine::Vector2;

/// So 1080 by 1920 and 1280 by 720 fill the picture.
constexpr float slotScale = 0.586F;
constexpr float hundred = 100;

// Anchors and pivot go to the middle, so a position counts from the film's centre. The size is
// taken beforehand and handed back unchanged; callers that store a size set it afterwards.
void Place(FilmItem& item, const VLogElementInfo& record, Vector2 middle) {
    constexpr Vector2 center{0.5F, 0.5F};
    item.time.on = record.timeOn;
    item.time.off = record.timeOff;
    UiRect& rect = UiRect::Of(item.Object());
    Vector2 size = rect.Size();
    rect.SetForm({center, center, center, middle, size});
    item.Object().SetLocalAngles({0, 0, float(record.angle)});
}

/// Cut toward zero. What was read comes out as it was, else a film shrinks whenever it is saved.
int Whole(float value) {
    constexpr float hair = 0.005F;
    // The hair goes away from zero on either side, so a value just short of its whole number isn't
    // cut to the one below: 539.998 gives 540, -539.998 gives -540, while 12.7 still gives 12.
    return int(value + std::copysign(hair, value));
}

/// Whole degrees from 0 to 359, however often it was turned.
int Turn(const FilmItem& item) {
    constexpr int around = 360;
    float angle = std::fmod(item.Object().LocalAngles().z, float(around));
    // The last remainder is for angles just below a full turn: -0.001 becomes 359.999, the hair
    // lifts it to 360, and 360 must be stored as 0.
    return Whole(angle < 0 ? angle + float(around) : angle) % around;
}

std::string PositionText(Vector2 position) {
    return std::to_string(Whole(position.x)) + "," + std::to_string(Whole(position.y));
}

template <typename T>
T WriteElement(const FilmItem& item, Vector2 position) {
    // The caller works out the position, since videos measure it in another way than the rest.
    T record;
    record.position = PositionText(position);
    record.timeOn = item.time.on;
    record.timeOff = item.time.off;
    record.angle = Turn(item);
    return record;
}

}  // namespace

Vector2 FilmRecords::ReadPosition(const std::string& position) {
    std::vector<std::string> parts = engine::Text::Split(position, ',');
    // Makes sure both parts exist, whatever was stored: "7" gives (7, 0), and what follows a
    // second comma is dropped.
    parts.resize(2);
    return {float(engine::Text::Read<int32_t>(parts[0]).value_or(0)),
            float(engine::Text::Read<int32_t>(parts[1]).value_or(0))};
}

engine::Color FilmRecords::ReadColor(const std::string& color) {
    return engine::Color::Parse("#" + color).value_or(engine::Color{1, 1, 1, 1});
}

void FilmRecords::Read(const VLogVideoInfo& record, VlogDataInfo& item) {
    // Upper left corner, as y points up here but down in the record; hence the negative scale
    // below. In a film of 632 by 1124 the corner is (-316, 562), and "540,960" lands at about
    // (0.4, -0.6), nearly the middle.
    Vector2 corner = item.Film().Size() * Vector2(-0.5F, 0.5F);
    Place(item, record, corner + ReadPosition(record.position) * Vector2(slotScale, -slotScale));
    item.videoInfo = record;
    item.time.start = record.timeStart;
    float width = float(record.width) * slotScale;
    // A slot is square: its stored width serves for both sides. This has to follow Place, which
    // keeps the old size.
    UiRect::Of(item.Object()).SetSize({width, width});
}
VlogChoice FilmRecords::ReadChoice(const VLogVideoInfo& record,
                                   const std::vector<QuveloBoothContent>& booths) {
    VlogChoice choice;
    auto found =
        std::ranges::find(booths, engine::Text::Trim(record.boothId), &QuveloBoothContent::title);
    // The choice gets a copy of its own, so it doesn't depend on how long the list of booths
    // lives.
    if (found != booths.end()) choice.booth = std::make_shared<const QuveloBoothContent>(*found);
    if (!record.usePostLUT) return choice;
    // Stored in hundredths: 150 means 1.5. Anything below 10 is raised to 0.1, so the scale can't
    // become zero or negative.
    choice.lensScale = std::max(float(record.postLUTScale) / hundred, 0.1F);
    choice.lensOffset = {float(record.postLUTOffsetX) / hundred,
                         float(record.postLUTOffsetY) / hundred};
    return choice;
}
void FilmRecords::Read(const VLogTextInfo& record, FilmText& item) {
    Place(item, record, ReadPosition(record.position));
    SubtitleInfo& info = item.Info();
    info.Text = record.text;
    info.FontSize = record.fontSize;
    info.FontColor = ReadColor(record.fontColor);
    // Without one there is none: white letters would be lost on white.
    info.BackgroundColor = record.bgColor.empty() ? engine::Color{} : ReadColor(record.bgColor);
    // The fields above are set directly, so this comes after the last of them.
    info.Apply();
}
// Size and place alone. The sticker's id isn't read here; whoever adds the item has to set it.
void FilmRecords::Read(const VLogStickerInfo& record, FilmItem& item) {
    Place(item, record, ReadPosition(record.position));
    UiRect::Of(item.Object()).SetSize({float(record.width), float(record.height)});
}
void FilmRecords::Read(const VLogPIPInfo& record, FilmItem& item) {
    Place(item, record, ReadPosition(record.position));
    UiRect::Of(item.Object()).SetSize({float(record.width), float(record.height)});
}

VLogVideoInfo FilmRecords::Write(const VlogDataInfo& item) {
    const UiRect& rect = *UiRect::Find(item.Object());
    Vector2 corner = item.Film().Size() * Vector2(-0.5F, 0.5F);
    // The reverse of reading: an item in the very middle of a film of 632 by 1124 is stored as
    // "539,959".
    Vector2 position = (rect.Position() - corner) / Vector2(slotScale, -slotScale);
    auto record = WriteElement<VLogVideoInfo>(item, position);
    const VlogChoice& choice = item.Choice();
    record.videoId = " ";
    if (choice.booth) record.boothId = choice.booth->title;
    record.width = Whole(rect.Width() / slotScale);
    record.timeStart = item.time.start;
    // Without this flag ReadChoice would pass over the three lens values that follow.
    record.usePostLUT = true;
    record.postLUTScale = Whole(choice.lensScale * hundred);
    record.postLUTOffsetX = Whole(choice.lensOffset.x * hundred);
    record.postLUTOffsetY = Whole(choice.lensOffset.y * hundred);
    return record;
}
VLogTextInfo FilmRecords::Write(const FilmText& item) {
    const UiRect& rect = *UiRect::Find(item.Object());
    auto record = WriteElement<VLogTextInfo>(item, rect.Position());
    const SubtitleInfo& info = item.Info();
    record.text = info.Text;
    // Written for the record alone; reading a text takes no size from it.
    record.height = int(rect.Height());
    record.fontSize = info.FontSize;
    record.fontColor = info.FontColor.Hex();
    record.bgColor = info.BackgroundColor.Hex();
    return record;
}
VLogStickerInfo FilmRecords::Write(const FilmSticker& item) {
    const UiRect& rect = *UiRect::Find(item.Object());
    auto record = WriteElement<VLogStickerInfo>(item, rect.Position());
    record.stickerId = item.stickerId;
    record.width = int(rect.Width());
    record.height = int(rect.Height());
    return record;
}
VLogPIPInfo FilmRecords::Write(const FilmPicture& item) {
    const UiRect& rect = *UiRect::Find(item.Object());
    auto record = WriteElement<VLogPIPInfo>(item, rect.Position());
    record.width = int(rect.Width());
    record.height = int(rect.Height());
    return record;
}

}  // namespace QuveloHesparo
