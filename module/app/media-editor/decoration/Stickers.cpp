/*
 * Builds the objects for stickers and subtitles. A sticker's content is looked up, its asset
 * fetched, and the result shown either as a flat picture, perhaps with animated frames, or as a
 * small model scaled to a picture's size. A subtitle is a background picture with a label below
 * it, both laid out by SubtitleInfo. Either kind gets its frame last, and the two makers tie them
 * to their kinds of decoration.
 */
#include "module/app/media-editor/decoration/Stickers.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/graphics/Model.h"
#include "engine/scene/Template.h"
#include "module/KIVRA/ACConfig.h"
#include "module/QUVELO.GUI/shapes/EmptyBox.h"
#include "module/app/camera/booth/ContentsUtils.h"
#include "module/app/media-editor/decoration/DecoObjects.h"
#include "module/app/media-editor/decoration/SubtitleInfo.h"
#include "module/app/media-editor/decoration/UVAnimationRenderer.h"

using engine::SceneObject;
using DecoType = DecoModel::DecoType;

namespace {

// Gives each text object a name of its own: SubTitle_1, SubTitle_2 and so on.
engine::Global<int> textCount;

void ShowPicture(SceneObject& sticker, const QuveloContent& content,
                 const engine::Shared<engine::Texture>& texture) {
    auto& picture = sticker.Add<engine::Picture>();
    picture.texture = texture;
    float scale = DecoObjects::StickerScale();
    if (!content.json.empty()) {
        auto& frames = sticker.Add<UVAnimationRenderer>();
        // This has to come before tilesX is read: it also brings the number into 1 to 64, so the
        // division below can't meet a zero.
        frames.SetAnimationInfo(content.json);
        // The box should fit one frame, not the sheet: 1024 pixels in 4 columns make it 256 wide,
        // before the sticker scale. Rows count like columns, so one divisor serves both sides.
        scale /= float(frames.animationInfo.tilesX);
    }
    picture.Rect().SetSize(engine::Vector2(texture->Width(), texture->Height()) * scale);
}

/// In units.
float PictureWidth() {
    const engine::Vector2 shape = KIVRA::ACConfig::Now().ViewShape();
    return DecoObjects::UnitsHigh() * shape.x / shape.y;
}

/// Over all flat things, as large as a picture usually is.
void ShowThing(SceneObject& sticker, const engine::Template& thing) {
    constexpr int above = 2000;
    constexpr float pictureSide = 512;
    const float side = pictureSide * DecoObjects::StickerScale();
    sticker.Add<EmptyBox>().Rect().SetSize({side, side});
    SceneObject& shown = engine::Instantiate(thing, &sticker);
    auto models = shown.GetAllBelow<engine::Model>(true);
    if (models.empty()) return;
    // Starts from a real box, not an empty one, which would draw the origin into the sum.
    engine::Bounds box = models.front()->Box();
    for (auto* model : models) {
        box.Include(model->Box().Min());
        box.Include(model->Box().Max());
    }
    const engine::Vector3 size = box.extents * 2.0F;
    // The longest side decides, so the proportions stay: with a side of 512, a thing of 2 by 4 by
    // 1 grows 128 times. The small lower limit keeps a thing without any extent from dividing by
    // zero.
    const float growth = side / std::max({size.x, size.y, size.z, 1e-3F});
    shown.SetLocalScale(shown.LocalScale() * growth);
    // Moves the middle of the measured box onto the sticker's origin; the offset has to grow along
    // with the thing. The box was taken before the scaling, so it mustn't be measured again in
    // between.
    shown.SetLocalPosition((shown.LocalPosition() - box.center) * growth);
    for (auto* model : models) {
        for (size_t part = 0; part < model->materials.size(); ++part) {
            if (!model->materials[part]) continue;
            engine::Material& own = model->Own(part);
            // Adding the same amount to each queue lifts the whole thing and leaves the order
            // among its parts as it was.
            own.SetQueue(own.Queue() + above);
        }
    }
}

engine::RoutineOf<SceneObject*> MakeSticker(DecoModel model) {
    auto content = co_await ContentsUtils::FindContent(model.ContentId);
    if (!content || content->path.empty()) co_return nullptr;
    auto asset = co_await Stickers::Fetch(content->path);
    // The request may fail, or succeed with nothing in it; both end in null.
    if (!asset || !*asset) co_return nullptr;
    co_return &Stickers::Create(*content, *asset);
}

engine::RoutineOf<SceneObject*> MakeText(DecoModel model) {
    co_return &Stickers::CreateText(model.TextFontColor(), model.TextBgColor(), model.Thumbnail);
}

const DecoMaker stickers(DecoType::ImageSticker, MakeSticker);
const DecoMaker texts(DecoType::TextSticker, MakeText);

}  // namespace

engine::RoutineOf<engine::Result<QuveloAssetRequest::RequestResult>> Stickers::Fetch(
    std::string path) {
    auto picture = co_await QuveloAssetRequest::Create(path);
    if (picture && *picture) co_return picture;
    using enum QuveloAssetRequest::AssetType;
    auto thing = co_await QuveloAssetRequest::Create(path, ObjectTemplate);
    // When neither kind can be had, the answer to the first request is returned, so its error is
    // the one the caller sees.
    co_return thing && *thing ? thing : picture;
}

SceneObject& Stickers::Create(const QuveloContent& content,
                              const QuveloAssetRequest::RequestResult& asset,
                              engine::Color borderColor, float borderSize) {
    SceneObject& sticker = SceneObject::Create(content.id);
    if (auto texture = asset.Get<engine::Texture>()) ShowPicture(sticker, content, texture);
    if (auto thing = asset.Get<engine::Template>()) ShowThing(sticker, *thing);
    DecoObjects::AddFrame(sticker, borderColor, borderSize);
    return sticker;
}

SceneObject& Stickers::CreateText(engine::Color fontColor, engine::Color backgroundColor,
                                  const std::string& text, engine::Color borderColor,
                                  float borderSize) {
    constexpr float aboveMiddle = 200;
    SceneObject& sticker = SceneObject::Create(engine::Format("SubTitle_{0}", ++*textCount));
    auto& background = sticker.Add<engine::Picture>();
    background.Rect().SetPosition({0, aboveMiddle});
    auto& label = SceneObject::Create("Text", sticker).Add<engine::Label>([](engine::Label& made) {
        made.align = engine::Label::Align::Center;
        made.wrap = false;
        made.touchable = false;
    });
    // References, colours and widest have to be set before SetText, which lays everything out at
    // once. A widest set later would have no effect until the next Apply.
    auto& info = sticker.Add<SubtitleInfo>();
    info.targetText = label;
    info.targetImage = background;
    info.BackgroundColor = backgroundColor;
    info.FontColor = fontColor;
    info.widest = 0.9F * PictureWidth();
    info.SetText(text);
    DecoObjects::AddFrame(sticker, borderColor, borderSize);
    return sticker;
}
