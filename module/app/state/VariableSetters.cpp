/*
 * Puts the value of a variable onto a graphic, label or picture. The base class follows the
 * variable and calls UpdateValue at the start and after each change; the bodies here choose a
 * colour, texture or text from it. The setters for addresses go on to the virtual Show, which the
 * thumbnail setter overrides to load people by their key.
 */
#include "module/app/state/VariableSetters.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/text/Strings.h"
#include "module/QUVELO/wardrobe/Foreign.h"

using namespace VezeZurozu::Net;
using QuveloWorld::StringVariableThumbnailSetter;

ENGINE_COMPONENT(BoolVariableSetter, "VezeZurozu.Net.BoolVariableSetter", value, invert, target)
ENGINE_COMPONENT(MultiBoolVariableSetter, "VezeZurozu.Net.MultiBoolVariableSetter")
ENGINE_COMPONENT(IntVariableSetter, "VezeZurozu.Net.IntVariableSetter", value, target)
ENGINE_COMPONENT(FloatVariableSetter, "VezeZurozu.Net.FloatVariableSetter", value, target)
ENGINE_COMPONENT(StringVariableSetter, "VezeZurozu.Net.StringVariableSetter", value, target)
ENGINE_COMPONENT(Vector2VariableSetter, "VezeZurozu.Net.Vector2VariableSetter", value, target)
ENGINE_COMPONENT(BoolVariableColorSetter, "VezeZurozu.Net.BoolVariableColorSetter", value, target,
                 colorIfTrue, colorIfFalse)
ENGINE_RECORD(StringVariableColorSetter::COLOR, name, color)
ENGINE_COMPONENT(StringVariableColorSetter, "VezeZurozu.Net.StringVariableColorSetter", value,
                 target, colors)
ENGINE_RECORD(StringVariableSpriteSetter::SPRITE, name, sprite)
ENGINE_COMPONENT(StringVariableSpriteSetter, "VezeZurozu.Net.StringVariableSpriteSetter", value,
                 target, sprites)
ENGINE_COMPONENT(StringVariableEllipsisTextSetter,
                 "VezeZurozu.Net.StringVariableEllipsisTextSetter", value, target, ellipsis)
ENGINE_COMPONENT(StringVariableTextureUrlSetter, "VezeZurozu.Net.StringVariableTextureUrlSetter",
                 value, target, deactiveOnNullOrEmpty)
ENGINE_COMPONENT(StringVariableThumbnailSetter, "QuveloWorld.StringVariableThumbnailSetter")

namespace VezeZurozu::Net {

// The target was there when following began but may have ended since, so it is checked at each
// change.
void BoolVariableColorSetter::UpdateValue(const bool& newValue) {
    if (target) target->color = newValue ? colorIfTrue : colorIfFalse;
}

void StringVariableColorSetter::UpdateValue(const std::string& newValue) {
    // With two entries of one name the first counts.
    auto found = std::ranges::find(colors, newValue, &COLOR::name);
    // An empty value changes nothing, even if an entry has an empty name.
    if (target && !newValue.empty() && found != colors.end()) target->color = found->color;
}

void StringVariableSpriteSetter::UpdateValue(const std::string& newValue) {
    auto found = std::ranges::find(sprites, newValue, &SPRITE::name);
    if (target && !newValue.empty() && found != sprites.end()) target->texture = found->sprite;
}

void StringVariableEllipsisTextSetter::UpdateValue(const std::string& newValue) {
    if (!target) return;
    // The label is passed along because the cut depends on its width.
    target->text =
        ellipsis.empty() ? newValue : Strings::EllipsisString(*target, newValue, ellipsis);
}

void StringVariableTextureUrlSetter::UpdateValue(const std::string& newValue) {
    // Switches the setter's own object, which needn't be the target's, and does so even without a
    // target.
    if (deactiveOnNullOrEmpty) Object().SetActive(!newValue.empty());
    // An empty value leaves the former picture on the target.
    if (!newValue.empty() && target) Show(newValue);
}

// Needs a target, which UpdateValue has checked. For another host the graphic stays as it is.
void StringVariableTextureUrlSetter::Show(const std::string& newValue) {
    // Maps say so: any other host would learn who comes into them.
    if (Quvelo::Foreign::IsOurHost(newValue))
        TextureDownloaderExtensions::SetTextureFromUrl(*target, newValue);
}

}  // namespace VezeZurozu::Net

namespace QuveloWorld {

// One function for all setters, made at the first call and returned by reference so that it can be
// installed. Until then a key shows nothing.
StringVariableThumbnailSetter::LoadThumbnail& StringVariableThumbnailSetter::loadThumbnail() {
    static engine::Global<LoadThumbnail> load;
    return *load;
}

void StringVariableThumbnailSetter::UpdateValue(const std::string& newValue) {
    // It would lie over the next picture, or show again what is hidden now.
    coming_.Stop();
    // Comes after the stop, since this ends in Show below, which may start the next routine.
    StringVariableTextureUrlSetter::UpdateValue(newValue);
}

void StringVariableThumbnailSetter::Show(const std::string& newValue) {
    std::string start = engine::Text::Lower(newValue.substr(0, 8));
    if (start.starts_with("http://") || start.starts_with("https://")) {
        StringVariableTextureUrlSetter::Show(newValue);
    } else if (loadThumbnail()) {
        // The handle is kept so that the next value can stop a picture still on its way.
        coming_ = engine::Dispatcher::Start(loadThumbnail()(newValue, target), *this);
    }
}

}  // namespace QuveloWorld
