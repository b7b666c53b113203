/*
 * Fills labels and pictures, captures a camera's view, and keeps the user's items and lists. Most
 * of it is stateless; loading pictures is not, as `wishes` remembers for each picture what it was
 * last asked for. LoadTexture writes the wish before it starts to load, and the answer compares
 * its own number with the wish's, so a late answer can't replace a newer picture. Lists go through
 * JSON into the preferences and come back the same way.
 */
#include "module/app/room-common/Extensions.h"

#include <algorithm>
#include <map>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/camera/CameraExtensions.h"
#include "module/QUVELO.Common/content/AssetAddressing.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/QUVELO/wardrobe/Foreign.h"
#include "module/app/room-common/TimeText.h"

namespace {

struct FavoriteDataList {
    std::vector<std::string> data;
};

/// What a picture was asked to show last.
struct Wish {
    std::string path;
    // Goes up with each new load; an answer that carries a lower number is out of date.
    uint64_t question = 0;
    /// Once it has come.
    engine::Ref<engine::Texture> shown;
};
engine::Global<std::map<engine::Ref<engine::Picture>, Wish>> wishes;

}  // namespace

ENGINE_RECORD(FavoriteDataList, data)

namespace VezeZurozu::Net {

void Extensions::SetTime(engine::Label& label, int64_t totalSec) {
    label.text = TimeText::Hours(double(totalSec));
}

// Long division of a number in base 256, highest byte first, by 62; each round's remainder is one
// digit. "abc" is 6382179: the remainders 23, 18, 48 and 26 give N, I, m and Q, turned round
// "QmIN".
std::string Extensions::ToBase62(std::string_view value) {
    constexpr std::string_view digits =
        "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
    std::vector<uint8_t> bytes(value.begin(), value.end());
    std::string text;
    while (!bytes.empty()) {
        std::vector<uint8_t> quotient;
        uint32_t remainder = 0;
        for (uint8_t byte : bytes) {
            remainder = remainder * 256 + byte;
            // Zeros in front are dropped, or the quotient would never become empty; later ones
            // count. The remainder before is at most 61, so the quotient is at most (61 * 256 +
            // 255) / 62, which is 255 and fits a byte.
            if (remainder >= 62 || !quotient.empty()) quotient.push_back(uint8_t(remainder / 62));
            remainder %= 62;
        }
        text += digits[remainder];
        bytes = std::move(quotient);
    }
    std::ranges::reverse(text);
    return text;
}

void Extensions::ShowPictureOf(engine::Graphic& image, const std::string& url) {
    // Others say where their pictures are.
    bool isOwn = url == QuveloUserInfo::Instance().profilePic;
    std::string picture = isOwn ? url : Quvelo::Foreign::Picture(url);
    // With any other beginning, and for an empty text, the whole object is hidden and nothing is
    // loaded.
    bool isPicture = picture.starts_with("http://") || picture.starts_with("https://");
    image.Object().SetActive(isPicture);
    if (isPicture) TextureDownloaderExtensions::SetTextureFromUrl(image, url, engine::Color32{});
}

engine::Answer<> Extensions::LoadTexture(engine::Picture& image, const std::string& path) {
    // Pictures that are gone leave the map here, or it would grow with every screen.
    std::erase_if(*wishes, [](const auto& each) { return !each.first; });
    Wish& wish = (*wishes)[image];
    engine::Promise<> done;
    // The same path alone isn't enough: the load may have failed, or somebody else may have given
    // the picture another texture. `shown` is set by the latest answer alone, so nothing is under
    // way when this returns.
    if (wish.path == path && wish.shown && wish.shown == image.texture.ToRef()) {
        image.color = {1, 1, 1, 1};
        done.Give(engine::Nothing());
        return done.Answer();
    }
    uint64_t question = ++wish.question;
    wish.path = path;
    wish.shown = {};
    image.color = {0, 0, 0, 0};
    // The picture may go while this loads, so the answer holds a Ref and looks the wish up anew
    // instead of keeping `wish`.
    AssetAddressing::LoadAsset<engine::Texture>(path).answer.Then(
        engine::Always(), [image = engine::Ref(image), question, path, done](const auto& texture) {
            // Asked for A and then B, the picture is at question 2 when A's answer comes with 1: A
            // ends as cancelled and touches nothing. After a failure the picture stays invisible,
            // and the same path loads again.
            if (!image || (*wishes)[image].question != question)
                return done.Give(engine::Error::Cancelled());
            if (!texture) {
                engine::Log::Error("[LoadIcon] Load Texture failed. Status - " +
                                   texture.Error().text + ", " + path);
                return done.Give(texture.Error());
            }
            image->texture = *texture;
            (*wishes)[image].shown = texture->ToRef();
            image->color = {1, 1, 1, 1};
            done.Give(engine::Nothing());
        });
    return done.Answer();
}

engine::Shared<engine::Texture> Extensions::CaptureWorldContentNoAlpha(engine::Camera& camera) {
    engine::Vector2 size = QuveloScreen::Size();
    auto picture =
        Quvelo::CameraExtensions::Capture(camera, int(size.x), int(size.y), {0, 0, 0, 0});
    const engine::Image& whole = picture->Content();
    int height = whole.height;
    if (camera.viewport.y != 0) {
        constexpr float upright = 750.0F / 1334;
        // A width of 1000 and a padding of 40 give 602 rows. The limit to the image's own height
        // keeps `first` below from going under zero.
        height = std::min(height, int(QuveloScreen::SafeAreaTopPadding() + size.x * upright));
    }
    engine::Image band(whole.width, height, engine::PixelFormat::Rgb24);
    size_t first = size_t(whole.height - height) * size_t(whole.width);
    // Copies the last `height` rows, three bytes of four: pixel 2 of the band is read from first +
    // 2 and written to bytes 6 to 8.
    for (size_t i = 0; i < size_t(whole.width) * size_t(height); ++i) {
        std::copy_n(&whole.pixels[(first + i) * 4], 3, &band.pixels[i * 3]);
    }
    return engine::Make<engine::Texture>(std::move(band));
}

void Extensions::SetCount(const QuveloContent& content, int32_t amount) {
    const auto* term = content.shortestFixedTerm();
    // What the user has already keeps its date; just the amount changes. `day` has 64 bits, as 30
    // days in milliseconds are too many for 32.
    if (!QuveloAccountUser::HasItem(content.id) && term) {
        constexpr int64_t day = 86'400'000;
        QuveloAccountUser::UpdateMyItemWithExpiringDate(
            content.id, engine::Time::UtcMs() + term->fixedTerm * day);
    }
    QuveloAccountUser::SetItemQuantity(content.id, amount);
}

std::vector<std::string> Utils::GetFavoriteData(const engine::Key& key) {
    auto json = engine::Json::Parse(NativePreference::GetString(key));
    // A text that can't be parsed counts as an empty list.
    return json ? engine::FromJson<FavoriteDataList>(*json).data : std::vector<std::string>();
}

void Utils::SetFavoriteData(const engine::Key& key, const std::vector<std::string>& dataList) {
    NativePreference::SetString(key, engine::ToJson(FavoriteDataList{dataList}).Write());
}

engine::Quaternion Utils::AverageQuaternion(engine::Vector4& cumulative,
                                            engine::Quaternion newRotation,
                                            engine::Quaternion firstRotation, int count) {
    // A rotation and its negative are the same.
    if (glm::dot(newRotation, firstRotation) < 0) newRotation = -newRotation;
    // The sum must contain `firstRotation` too. As the others are turned to its side, they can't
    // cancel it, and the sum has a direction to normalize. Dividing by `count`, at least 1,
    // doesn't change that direction.
    cumulative += engine::Vector4(newRotation.x, newRotation.y, newRotation.z, newRotation.w);
    engine::Vector4 mean = glm::normalize(cumulative / float(count));
    engine::Quaternion result;
    result.x = mean.x;
    result.y = mean.y;
    result.z = mean.z;
    result.w = mean.w;
    return result;
}

}  // namespace VezeZurozu::Net
