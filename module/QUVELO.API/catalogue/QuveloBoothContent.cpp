/*
 * Turns the words in a booth's description into flags and tells from them where the booth can be
 * used. FlagsOf joins the flags of the known words for Visibility and CameraType, and Share
 * compares places for CanUseBooth, CanUseCamera and IsValid. The layer number and the colours are
 * worked out at first use.
 */
#include "module/QUVELO.API/catalogue/QuveloBoothContent.h"

#include "engine/base/Record.h"
#include "engine/net/Url.h"
#include "engine/scene/Layer.h"
#include "module/QUVELO.API/QuveloRequestInfo.h"
#include "module/QUVELO.API/QuveloService.h"

using Places = QuveloBoothContentVisibility;
using Booths = QuveloBoothConstants;

ENGINE_ENUM(Booths::BoothType, UNSUPPORTED, PHOTO, VIDEO, QUVELOMOJI, GALLERY, RANDOM)
ENGINE_DERIVED(QuveloBoothContent, FilterableContent, type, id, title, metadataOverride,
               defaultCharacterHashCodes, allowTransparency, can3DTransform, lockTransforms,
               scalable, maxUserCount, content, aspectRatio, ignoreRootTransform, thumbnail,
               cameraType, visibility, banner, json)
ENGINE_RECORD(QuveloBoothSection, title, description, thumbnail, recommendedOnly, contents)

namespace {

template <typename E>
bool Share(E a, E b) {
    // One common bit is enough: ARCamera (6) and Camera (2) share 2.
    return (int(a) & int(b)) != 0;
}

/// The flags whose words are in the list, in any letter case.
template <typename E, size_t count>
E FlagsOf(const std::vector<std::string>& words, const std::pair<const char*, E> (&names)[count]) {
    // Unknown words add nothing. "closeup" with "Knee" gives 1 | 4 = 5.
    int flags = 0;
    for (const std::string& word : words) {
        for (const auto& [name, flag] : names) {
            if (engine::Text::Equal(word, name, engine::LetterCase::Any)) flags |= int(flag);
        }
    }
    return E(flags);
}

}  // namespace

int QuveloBoothConstants::CHARACTER_LAYER() {
    static engine::Global<std::optional<int>> layer;
    if (!*layer) *layer = engine::Layer::Number(CHARACTER_LAYER_NAME);
    return **layer;
}

const std::vector<engine::Color>& QuveloBoothConstants::BACKGROUND_COLORS() {
    // Made once and never deleted, so the returned reference stays valid even while statics are
    // destroyed at exit.
    static const auto* colors = [] {
        auto* parsed = new std::vector<engine::Color>();
        for (const char* hex : {"#ffffff", "#000000", "#95bff3", "#ab86fc", "#07F901", "#fa9595",
                                "#6b70e6", "#f0c14e", "#7bb82a", "#f9b5ed", "#fbb2ba", "#e6ceb9",
                                "#f5b17d", "#e3e4e6", "#a7d1a8", "#7c6d62", "#535b67", "#323232"}) {
            // Dereferenced unchecked, so a colour added to the list must be one that Parse
            // accepts.
            parsed->push_back(*engine::Color::Parse(hex));
        }
        return parsed;
    }();
    return *colors;
}

Places QuveloBoothContent::Visibility() const {
    // No words means everywhere, but a list of only unknown words gives None, which shares no
    // place.
    if (visibility.empty()) return Places::All;
    return FlagsOf<Places>(visibility, {{"ar", Places::Camera}, {"booth", Places::Booth}});
}
bool QuveloBoothContent::CanUseBooth() const { return Share(Visibility(), Places::Booth); }
bool QuveloBoothContent::CanUseCamera() const {
    // A booth with can3DTransform passes here whatever its visibility says; IsValid(places) looks
    // at the visibility alone.
    return can3DTransform || Share(Visibility(), Places::Camera);
}

Booths::CameraType QuveloBoothContent::CameraType() const {
    using enum Booths::CameraType;
    // Unlike Visibility, an empty list gives None here, not All.
    return FlagsOf<Booths::CameraType>(
        cameraType, {{"closeup", CloseUp}, {"medium", Medium}, {"knee", Knee}, {"full", Full}});
}
Booths::BoothType QuveloBoothContent::BoothType() const {
    return engine::ReadEnum<Booths::BoothType>(type, engine::LetterCase::Any)
        .value_or(Booths::BoothType::UNSUPPORTED);
}

bool QuveloBoothContent::IsValid() const {
    return FilterableContent::IsValid() && content && content->IsValid();
}
bool QuveloBoothContent::IsValid(Places places) const {
    // With None as the places this is false for each booth, as no bit can be shared.
    return IsValid() && Share(places, Visibility());
}

QuveloServiceRequest<QuveloBoothContent> QuveloBoothContent::GetContent(
    std::string_view contentId) {
    return Quvelo::Services::Fetch<QuveloBoothContent>(QuveloService::GetServiceURLWithQueryString(
        "booth/section/" + engine::Url::Escape(contentId)));
}
