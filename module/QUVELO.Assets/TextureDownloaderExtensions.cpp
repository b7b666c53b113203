/*
 * Shows a placeholder on a graphic, loads the picture from its address and puts it in the
 * placeholder's place. The `SetTextureFromUrl` overloads all end in `Set`, which notes the request
 * in the `TextureDownload` beside the graphic and starts the load. Each answer of the load starts
 * the routine `Show`, which cuts the picture to size on a job if asked to. Because that takes
 * time, `Show` checks the request's number again before it touches the graphic.
 */
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"

#include <algorithm>
#include <map>

#include "engine/base/Record.h"
#include "engine/jobs/Jobs.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.Assets/AnimatedTexture.h"
#include "module/QUVELO.Assets/UntilThere.h"

using engine::Graphic;
using engine::Image;
using engine::Shared;
using Texture = TextureDownloaderExtensions::Texture;

/// Beside each graphic that shows something downloaded.
class TextureDownload : public engine::Component {
public:
    std::string url;
    // `Set` raises it and the first answer to get through `Show` lowers it, so an answer that
    // finds it lowered comes from a later try.
    bool isUnderWay = false;
    // `Set` compares its texture with the one on the graphic to tell whether the same address
    // needs loading again.
    QuveloAssetRequest::RequestResult shown;
    /// Until the picture comes, or another one is wanted.
    engine::RoutineHandle coming;
    /// What was put there in its place.
    Texture standIn;
    /// Counts the questions; only the last one's answer is shown.
    int question = 0;
};
ENGINE_COMPONENT(TextureDownload, "TextureDownload")

namespace {

// Graphics are looked up by their exact type, so a class derived from `Picture` needs a
// registration of its own.
const TextureDownloaderExtensions::Register<engine::Picture> showsInPictures(
    [](engine::Picture& picture, const Texture& texture) { picture.texture = texture; });

struct State {
    std::map<uint32_t, Texture> placeholders;
    Texture defaultPlaceholder;
};
engine::Global<State> state;

Texture Plain(engine::Color32 color) {
    Image pixel(1, 1);
    pixel.pixels = {color.r, color.g, color.b, color.a};
    return engine::Make<engine::Texture>(std::move(pixel));
}

TextureDownload& DownloadOf(Graphic& graphic) {
    return graphic.Object().GetOrAdd<TextureDownload>();
}

struct Size {
    int width = 0;
    int height = 0;
};

engine::Routine Show(engine::Ref<Graphic> graphic, TextureDownloaderExtensions::Kind kind,
                     Size size, Texture placeholder, QuveloAssetRequest::RequestResult result,
                     engine::Promise<Texture> promise) {
    // Taken before the wait below. If `Set` starts another request meanwhile, the count moves on
    // and the comparison after the wait fails.
    const int question = DownloadOf(*graphic).question;
    Texture texture = result.Get<engine::Texture>();
    // What moves has no picture yet, and then one after the other: it stays as it is.
    const bool moves = dynamic_cast<AnimatedTexture*>(texture.Get()) != nullptr;
    // A width of 0, which the overloads without a size pass, leaves the picture uncut.
    if (texture && !moves && size.width > 0 && !texture->Content().pixels.empty()) {
        auto cut = co_await engine::Jobs::Run([source = texture->Content(), size] {
            return TextureDownloaderExtensions::ResampleAndCrop(source, size.width, size.height);
        });
        texture = engine::Make<engine::Texture>(std::move(*cut));
        // `shown` must hold the cut texture, since that is what the graphic wears. With the uncut
        // one `Set` would find a difference and load the same address again.
        result = {.asset = texture};
    }
    // The graphic may be gone after the wait, so it is tested before its download is looked up.
    if (!graphic || DownloadOf(*graphic).question != question) {
        promise.Give(engine::Error::Cancelled());
        co_return;
    }
    TextureDownload& download = DownloadOf(*graphic);
    // The picture has come late, and somebody has drawn over what stood there.
    bool isLate = !std::exchange(download.isUnderWay, false);
    if (isLate && kind.shown(*graphic) != download.standIn) co_return download.coming.Stop();
    download.shown = result;
    // After a failure the caller's own placeholder goes up, even if it is null and `Set` had shown
    // the default one. It is remembered so that a later try can tell whether the graphic still
    // shows it.
    if (!texture) texture = download.standIn = placeholder;
    kind.show(*graphic, texture);
    promise.Give(texture);
}

engine::Answer<Texture> Set(Graphic& graphic, const TextureDownloaderExtensions::Kind& kind,
                            std::string_view url, Size size, const Texture& placeholder) {
    engine::Promise<Texture> promise;
    TextureDownload& download = DownloadOf(graphic);
    // An empty address never counts as known, so it always goes through and resets the graphic.
    bool isKnown = !url.empty() && download.url == url;
    // Asking again for an address under way cancels only the new answer; the first request goes on
    // and keeps its promise.
    if (!kind.show || (isKnown && download.isUnderWay)) {
        promise.Give(engine::Error::Cancelled());
        return promise.Answer();
    }
    // Unless somebody has drawn over it since.
    Texture worn = download.shown.Get<engine::Texture>();
    if (isKnown && worn && kind.shown(graphic) == worn) {
        promise.Give(worn);
        return promise.Answer();
    }
    download.url = url;
    download.isUnderWay = true;
    kind.show(graphic,
              placeholder ? placeholder : TextureDownloaderExtensions::DefaultPlaceholder());
    // Must come before `show` can run, because `Show` reads the count as its own number. Routines
    // of earlier requests that are still cutting then find a different one and give up.
    ++download.question;
    download.coming.Stop();
    // Holds the graphic through a `Ref`, as an answer can come after the graphic is gone.
    auto show = [graphic = engine::Ref(graphic), kind, size, placeholder,
                 promise](const QuveloAssetRequest::RequestResult& result) {
        engine::Dispatcher::Start(Show(graphic, kind, size, placeholder, result, promise));
    };
    if (url.empty()) {
        // An empty result takes the same way as a failure: the caller's placeholder is shown and
        // is also the answer.
        show({});
    } else {
        download.coming = engine::Dispatcher::Start(
            LoadUntilThere(download.url, QuveloAssetRequest::AssetType::Texture, show), download);
    }
    return promise.Answer();
}

}  // namespace

TextureDownloaderExtensions::Kind& TextureDownloaderExtensions::KindOf(std::type_index type) {
    // Static within the function so that it exists as soon as the first `Register` runs, whichever
    // .cpp is initialized first.
    static std::map<std::type_index, Kind> kinds;
    // A type that isn't registered gets an empty `Kind`, so callers test `show` before they use
    // it.
    return kinds[type];
}

void TextureDownloaderExtensions::Show(Graphic& graphic, const Texture& texture) {
    if (const Kind& kind = KindOf(typeid(graphic)); kind.show) kind.show(graphic, texture);
}

const Texture& TextureDownloaderExtensions::DefaultPlaceholder() {
    if (!state->defaultPlaceholder) state->defaultPlaceholder = Plain({248, 248, 250});
    return state->defaultPlaceholder;
}

Texture TextureDownloaderExtensions::Placeholder(engine::Color32 color) {
    // One byte per channel, red on top: {255, 128, 0, 255} becomes 0xFF8000FF. Red is widened
    // before the shift because 128 or more moved up by 24 bits doesn't fit a signed int.
    uint32_t key =
        uint32_t(color.r) << 24 | uint32_t(color.g) << 16 | uint32_t(color.b) << 8 | color.a;
    Texture& texture = state->placeholders[key];
    if (!texture) texture = Plain(color);
    return texture;
}

engine::Answer<Texture> TextureDownloaderExtensions::SetTextureFromUrl(Graphic& graphic,
                                                                       std::string_view url,
                                                                       const Texture& placeholder) {
    return Set(graphic, KindOf(typeid(graphic)), url, {}, placeholder);
}
engine::Answer<Texture> TextureDownloaderExtensions::SetTextureFromUrl(
    Graphic& graphic, std::string_view url, engine::Color32 placeholder) {
    return Set(graphic, KindOf(typeid(graphic)), url, {}, Placeholder(placeholder));
}
engine::Answer<Texture> TextureDownloaderExtensions::SetTextureFromUrl(Graphic& graphic,
                                                                       std::string_view url,
                                                                       int width, int height,
                                                                       const Texture& placeholder) {
    return Set(graphic, KindOf(typeid(graphic)), url, {width, height}, placeholder);
}

// Scales by the side that fits and cuts the other evenly at both ends, blending four neighbouring
// pixels for each new one. From 400x200 to 100x100, `isWider` holds, `step` is 2 and `left` is
// 100, so the columns read x from 100 to 298. Width and height must be above 0, as both are
// divided by.
Image TextureDownloaderExtensions::ResampleAndCrop(const Image& source, int width, int height) {
    Image result(width, height, source.format);
    auto parts = size_t(engine::BytesPerPixel(source.format));
    auto sourceWidth = float(source.width);
    auto sourceHeight = float(source.height);
    float aspect = float(width) / float(height);
    bool isWider = sourceWidth / sourceHeight > aspect;
    float step = isWider ? sourceHeight / float(height) : sourceWidth / float(width);
    float left = isWider ? std::trunc((sourceWidth - aspect * sourceHeight) / 2) : 0;
    float bottom = isWider ? 0 : std::trunc((sourceHeight - sourceWidth / aspect) / 2);
    auto at = [&](float x, float y) {
        return &source.pixels[(size_t(y) * size_t(source.width) + size_t(x)) * parts];
    };
    uint8_t* to = result.pixels.data();
    for (int row = 0; row < height; ++row) {
        // Keeps the upper row inside the picture when enlarging: from 2 rows to 4 the step is 0.5,
        // and row 3 would read at 1.5 but is held at 1.
        float y = std::clamp(bottom + float(row) * step, 0.0F, sourceHeight - 1);
        float lower = std::floor(y);
        float upper = std::ceil(y);
        for (int column = 0; column < width; ++column, to += parts) {
            float x = std::clamp(left + float(column) * step, 0.0F, sourceWidth - 1);
            float begin = std::floor(x);
            float end = std::ceil(x);
            const uint8_t* corners[] = {at(begin, lower), at(begin, upper), at(end, lower),
                                        at(end, upper)};
            for (size_t part = 0; part < parts; ++part) {
                auto mix = [](float a, float b, float share) { return a + (b - a) * share; };
                // Blends along y first, then the two results along x. On a whole coordinate both
                // neighbours are the same pixel and the share is 0. Values of 10 and 20 with a
                // share of 0.25 give 12.5, rounded to 13.
                float first = mix(corners[0][part], corners[1][part], y - lower);
                float second = mix(corners[2][part], corners[3][part], y - lower);
                to[part] = uint8_t(std::lround(mix(first, second, x - begin)));
            }
        }
    }
    return result;
}
