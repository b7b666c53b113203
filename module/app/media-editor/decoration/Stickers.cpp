#include "module/app/media-editor/decoration/Stickers.h"

#include "engine/base/Format.h"
#include "engine/graphics/Model.h"
#include "engine/scene/Template.h"
#include "module/app/camera/booth/ContentsUtils.h"
#include "module/app/media-editor/decoration/DecoObjects.h"
#include "module/app/media-editor/decoration/SubtitleInfo.h"
#include "module/app/media-editor/decoration/UVAnimationRenderer.h"

using engine::SceneObject;
using DecoType = DecoModel::DecoType;

namespace {

engine::Global<int> textCount;

void ShowPicture(SceneObject& sticker, const QuveloContent& content,
                 const engine::Shared<engine::Texture>& texture) {
    auto& picture = sticker.Add<engine::Picture>();
    picture.texture = texture;
    float scale = DecoObjects::StickerScale();
    if (!content.json.empty()) {
        auto& frames = sticker.Add<UVAnimationRenderer>();
        frames.SetAnimationInfo(content.json);
        scale /= float(frames.animationInfo.tilesX);
    }
    picture.Rect().SetSize(engine::Vector2(texture->Width(), texture->Height()) * scale);
}

/// Over all flat things.
void ShowThing(SceneObject& sticker, const engine::Template& thing) {
    constexpr int above = 2000;
    SceneObject& shown = engine::Instantiate(thing, &sticker);
    for (auto* model : shown.GetAllBelow<engine::Model>(true)) {
        for (size_t part = 0; part < model->materials.size(); ++part) {
            if (!model->materials[part]) continue;
            engine::Material& own = model->Own(part);
            own.SetQueue(own.Queue() + above);
        }
    }
}

engine::RoutineOf<SceneObject*> MakeSticker(DecoModel model) {
    auto content = co_await ContentsUtils::FindContent(model.ContentId);
    if (!content || content->path.empty()) co_return nullptr;
    auto asset = co_await QuveloAssetRequest::Create(content->path);
    if (!asset || !*asset) co_return nullptr;
    co_return &Stickers::Create(*content, *asset);
}

engine::RoutineOf<SceneObject*> MakeText(DecoModel model) {
    co_return &Stickers::CreateText(model.TextFontColor(), model.TextBgColor(), model.Thumbnail);
}

const DecoMaker stickers(DecoType::ImageSticker, MakeSticker);
const DecoMaker texts(DecoType::TextSticker, MakeText);

}  // namespace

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
    auto& info = sticker.Add<SubtitleInfo>();
    info.targetText = label;
    info.targetImage = background;
    info.BackgroundColor = backgroundColor;
    info.FontColor = fontColor;
    info.SetText(text);
    DecoObjects::AddFrame(sticker, borderColor, borderSize);
    return sticker;
}
