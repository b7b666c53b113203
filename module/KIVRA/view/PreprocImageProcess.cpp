/*
 * Draws a camera picture into a target of its own, through a shader pass that smooths, colours or
 * does both. Process makes the materials at its first call, fits the targets to the input, blurs a
 * smaller copy if there is a face, and then draws the result. Targets are kept between calls and
 * made again only when the size changes.
 */
#include "module/KIVRA/view/PreprocImageProcess.h"

#include "engine/assets/Resources.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/graphics/Draw.h"

namespace KIVRA {

using engine::RenderTarget;
using engine::Shared;
using engine::Texture;

namespace {

/// How strongly it smooths, and how much smaller the blurred pictures are.
constexpr float smoothingWeight = 0.3825F;
constexpr float smoothingBlurOpacity = 0.3775F;
constexpr float smoothingDistance = 1.315F;

// A file that can't be read and one that can't be decoded end alike: with a warning and no table.
Shared<Texture> ReadTable() {
    auto bytes = engine::Files::Read(engine::Resources::File("streaming/arcamera/LUT_DEFAULT.png"));
    auto table = bytes ? engine::DecodeImage(*bytes) : engine::Result<engine::Image>(bytes.Error());
    if (table) return engine::Make<Texture>(std::move(*table));
    engine::Log::Warning("The camera has no colours of its own: " + table.Error().text);
    return nullptr;
}

}  // namespace

struct PreprocImageProcess::Materials {
    engine::Material horizontal{"KIVRA/ImageProcessing/SkinSmoothing/BilateralHorizontal"};
    engine::Material vertical{"KIVRA/ImageProcessing/SkinSmoothing/BilateralVertical"};
    engine::Material last{"KIVRA/ImageProcessing/SkinSmoothing/PostSkinSmoothingSimple"};

    // These stay the same for every picture; only the blurred texture is set again later.
    Materials() {
        last.SetTexture("_LUTTex", ReadTable());
        last.SetNumber("_useSmoothing", 1);
        last.SetNumber("_uOpacity", smoothingWeight);
        last.SetNumber("_blurOpacity", smoothingBlurOpacity);
    }
};

void PreprocImageProcess::Fit(engine::Vector2 size) {
    if (result_ && engine::Vector2(result_->Width(), result_->Height()) == size) return;
    auto make = [](engine::Vector2 of) {
        return engine::Make<RenderTarget>(int(of.x), int(of.y), engine::TargetOptions{.depth = 0});
    };
    result_ = make(size);
    // Adding 0.5 rounds to the nearest pixel: 720 by 1280 becomes 548 by 973.
    resized_ = make(size / smoothingDistance + 0.5F);
    blurred_ = make(size / smoothingDistance + 0.5F);
}

// The two targets take turns, since a pass can't read what it writes. The finished blur ends up in
// resized_, and blurred_ holds only the step between.
void PreprocImageProcess::Blur(Texture& input) {
    engine::Draw::Blit(input, *resized_);
    engine::Draw::Blit(*resized_, *blurred_, &materials_->horizontal);
    engine::Draw::Blit(*blurred_, *resized_, &materials_->vertical);
    materials_->last.SetTexture("_BlurTexture", resized_);
}

const Shared<RenderTarget>& PreprocImageProcess::Process(Texture& input, const Config& config) {
    if (!materials_) materials_ = std::make_shared<Materials>();
    Fit({input.Width(), input.Height()});
    if (config.hasFace) Blur(input);
    const char* pass = !config.hasFace ? "Color" : config.UseLUT ? "SmoothAndColor" : "Smooth";
    // UseSkinsmoothing plays no part here; Changes considers it.
    engine::Draw::Blit(input, *result_, &materials_->last, materials_->last.Shader()->Pass(pass));
    return result_;
}

}  // namespace KIVRA
