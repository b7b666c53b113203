#include "module/app/camera/ar/QuveloMojiController.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <string_view>

#include "engine/base/Time.h"
#include "module/KIVRA/tracking/ARFaceAttacher.h"
#include "module/KIVRA/tracking/ITrackingLibrary.h"
#include "module/QUVELO/body/QuveloBaseModel.h"
#include "module/QUVELO/description/QuveloBlendShapeNames.h"

using Quvelo::QuveloBlendShapeNames;

namespace {

/// As avatars call it.
std::string ShapeName(std::string_view coefficient) {
    std::string name(coefficient);
    if (name.ends_with("_L")) name.replace(name.size() - 2, 2, "Left");
    if (name.ends_with("_R")) name.replace(name.size() - 2, 2, "Right");
    return name;
}

}  // namespace

void QuveloMojiController::Begin(Quvelo::QuveloContext& avatar) {
    avatar_ = avatar;
    KIVRA::ARFaceAttacherInterface::FaceUpdated().Add(
        *this, [this](const Coefficients& coefficients) { FaceUpdated(coefficients); });
}

void QuveloMojiController::FaceUpdated(const Coefficients& coefficients) {
    if (!avatar_) return;
    face_.clear();
    seenAt_ = engine::Time::Now();
    const auto& shapes = QuveloBlendShapeNames::FacialExpressionsMap();
    for (size_t i = 0; i < std::min(coefficients.size(), SenseTime::ExpressionNames.size()); ++i) {
        auto shape = shapes.find(ShapeName(SenseTime::ExpressionNames[i]));
        if (shape == shapes.end() || !(coefficients[i] > 0)) continue;
        int32_t index = avatar_->BaseModel()->shapeIndexes[shape->second];
        // Kisses are recognised where there are none.
        float share = SenseTime::ExpressionNames[i] == "mouthPucker" ? 0.5F : 1;
        if (index >= 0) face_.emplace_back(size_t(index), coefficients[i] * share);
    }
}

void QuveloMojiController::OnLateFrame() {
    // It isn't found in each of the camera's pictures; without one, the avatar's own comes to rest.
    constexpr double lost = 0.1;
    constexpr float least = 0.01F;
    if (engine::Time::Now() - seenAt_ > lost) {
        const float rest = std::exp(-15 * engine::Time::Delta());
        for (auto& [shape, weight] : face_) weight *= rest;
        std::erase_if(face_, [](const auto& each) { return each.second < least; });
    }
    // What moves the avatar otherwise brings an expression of its own in each frame.
    if (avatar_ && avatar_->FacialExpression() != face_) avatar_->SetFacialExpression(face_);
}
