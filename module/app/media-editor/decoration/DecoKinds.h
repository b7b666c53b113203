#pragma once

#include <algorithm>
#include <array>

#include "module/app/media-editor/decoration/DecoItem.h"

/// What the types of things and tools differ in.
struct DecoKind {
    DecoModel::DecoType type;
    /// So many at most, 0: any number; else the user is asked with this text. Without one the oldest goes.
    int most = 0;
    const char* message = "";
    /// It moves at least so long, in seconds; in booths.
    double leastSeconds = 0;
    double leastInBooth = 0;
    /// Height of the panel in which it is edited.
    float panel = 540;

    static const DecoKind& Of(DecoModel::DecoType type);
};

inline constexpr std::array decoKinds{
    DecoKind{.type = DecoModel::DecoType::Music, .most = 1},
    DecoKind{.type = DecoModel::DecoType::Character, .leastSeconds = 5, .leastInBooth = 5},
    DecoKind{.type = DecoModel::DecoType::ImageSticker,
             .most = 20,
             .message = "CC_MAX_STICKER_LIMITED",
             .leastSeconds = 5,
             .leastInBooth = 60},
    DecoKind{
        .type = DecoModel::DecoType::TextSticker, .most = 20, .message = "CC_MAX_TEXT_LIMITED"},
    DecoKind{.type = DecoModel::DecoType::Trimming, .panel = 410},
    DecoKind{.type = DecoModel::DecoType::Border, .panel = 434},
    DecoKind{.type = DecoModel::DecoType::Others, .panel = 362},
};

/// Tools without a row are like the others.
inline const DecoKind& DecoKind::Of(DecoModel::DecoType type) {
    const auto* found = std::ranges::find(decoKinds, type, &DecoKind::type);
    return found == decoKinds.end() ? decoKinds.back() : *found;
}
