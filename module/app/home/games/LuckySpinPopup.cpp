/*
 * Shows a wheel of amounts that stops at the daily bonus, which is settled before the spin.
 * `Prepare` reads the wheel's description, lets `Share` place the bonus on a slice and builds the
 * items; only then does the start button appear, since `Spin` needs both `items_` and `target_`.
 * The pictures follow on their own, so the wheel can be spun before they are there. At the end the
 * reward popup opens, and its result becomes this popup's.
 */
#include "module/app/home/games/LuckySpinPopup.h"

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/jobs/Jobs.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/catalogue/QuveloContentVersions.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Assets/QuveloAssetRequest.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.Common/text/QuveloColor.h"
#include "module/QUVELO.GUI/motion/QuveloTween.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/file-packages/QuveloFilePackages.h"
#include "module/app/home/games/LuckySpinRewardController.h"
#include "module/app/orders/AccountSync.h"
#include "module/app/popup/ResultOf.h"

ENGINE_COMPONENT(LuckySpinPopup, "LuckySpinPopup", wheel, innerCircle, itemTemplate, startButton,
                 titleImage, titleText)
ENGINE_CALLS(LuckySpinPopup, OnStartButtonClicked)

using engine::Routine;

namespace {

constexpr int64_t askedFrom = int64_t(1) << 30;

// Without names it means the whole package. The local cache is passed over in either case, so a
// damaged file isn't simply found again.
QuveloFilePackages::Options Anew(std::vector<std::string> files = {}) {
    return {.ignoreLocalCache = true, .minFileSizeForAsk = askedFrom, .files = std::move(files)};
}

/// White can't be read on it.
bool IsLight(const engine::Color& color) {
    // Yellow comes to 0.9 and is light, pure red to 0.3 and is not.
    return 0.3F * color.r + 0.6F * color.g + 0.1F * color.b > 0.5F;
}

}  // namespace

// --- Its amounts -----------------------------------------------------------------------------------

LuckySpinWheel LuckySpinWheel::Read(const engine::Json& document) {
    const engine::Json& json = document["json"]["normal"];
    std::string picture(json["title-img"].Text());
    // The part before the first slash is the package: "a/b/c.png" gives package "a" and picture
    // "b/c.png". Without a slash the whole text is the package and the picture's name stays empty.
    size_t slash = picture.find('/');
    LuckySpinWheel wheel{.title = std::string(json["title-description"].Text()),
                         .package = std::string(json["filepackage"].Text()),
                         .titlePackage = picture.substr(0, slash)};
    if (slash != std::string::npos) wheel.titlePicture = picture.substr(slash + 1);
    for (auto [key, slice] : json["data"].Members()) {
        wheel.slices.push_back({.min = int32_t(slice["min"].AsInt()),
                                .max = int32_t(slice["max"].AsInt()),
                                .correction = int32_t(slice["valueCorrection"].AsInt()),
                                .color = QuveloColor::ParseColor(slice["bgColor"].Text()),
                                .iconPackage = std::string(slice["resourcePackage"].Text()),
                                .icon = std::string(slice["icon"].Text())});
    }
    return wheel;
}

// Gives each slice the amount it shows and returns the one to stop at. That slice shows exactly
// the bonus, so the wheel can't promise anything else. There has to be at least one slice, or `at`
// throws.
size_t LuckySpinWheel::Share(int32_t bonus) {
    std::optional<size_t> target;
    std::optional<size_t> largest;
    for (size_t i = 0; i < slices.size(); ++i) {
        Slice& slice = slices[i];
        // The upper end doesn't belong to the slice: with 100 to 200 and 200 to 500, a bonus of
        // 200 lands on the second. Where ranges overlap, each match shows the bonus and the last
        // one is the target.
        if (slice.min <= bonus && bonus < slice.max) {
            slice.shown = bonus;
            target = i;
            continue;
        }
        int32_t amount = engine::Random::Range(slice.min, slice.max);
        // The whole-number division rounds down to a multiple: 1234 with a correction of 100
        // becomes 1200. A correction of 0 shows 0 and also keeps the division from failing.
        slice.shown = slice.correction == 0 ? 0 : amount / slice.correction * slice.correction;
        if (!largest || slice.shown > slices[*largest].shown) largest = i;
    }
    if (!target) {
        // No range holds the bonus, so the slice with the largest amount gives up its own for it.
        // Among equals that is the first.
        target = largest.value_or(0);
        slices.at(*target).shown = bonus;
    }
    return *target;
}

// --- Getting ready ---------------------------------------------------------------------------------

void LuckySpinPopup::OnStart() {
    PopupBase::OnStart();
    AccountSync::Refresh();
    // All three stay hidden until `Prepare` has filled the wheel; the template itself is never
    // shown, only its copies.
    wheel->SetActive(false);
    startButton->SetActive(false);
    itemTemplate->SetActive(false);
    // The bonus may come by an earlier call, whose popup was left: then there is nothing to spin for.
    engine::WatchOnce(
        *this, [] { return QuveloUserInfo::Instance().dailyBonus; },
        [](int32_t bonus) { return bonus == 0; }, [this](int32_t) { Close(); });
    engine::Dispatcher::Start(Prepare(), *this);
}

void LuckySpinPopup::Fail() {
    Toast::Show(Toast::Type::Error, Localization::Get("COMMON_ERROR_TEMPORAL"));
    Close();
}

Routine LuckySpinPopup::Prepare() {
    auto loading = Loading::Create();
    shown_ = LuckySpinWheel::Read(co_await QuveloContentVersions::DailyBonus());
    constexpr size_t most = 16;
    // Checked before anything is shared or divided, as both the target and the angle need at least
    // one slice.
    if (shown_.slices.empty() || shown_.slices.size() > most) co_return Fail();
    titleText->text = Localization::Get(shown_.title);
    // Only pictures, for which a full phone has no room: the coins are the user's without them, too.
    co_await QuveloFilePackages::EnsureFilePackages(shown_.package, Anew());

    // Read after the downloads, and just once for the wheel, so that amounts and target belong
    // together.
    target_ = shown_.Share(QuveloUserInfo::Instance().dailyBonus);
    float angle = 360.0F / float(shown_.slices.size());
    for (size_t i = 0; i < shown_.slices.size(); ++i) {
        auto& item = *engine::Instantiate(*itemTemplate, innerCircle.Get()).Get<LuckySpinItem>();
        item.Object().SetActive(true);
        item.CalculateSize(int(i), angle);
        item.ground->color = shown_.slices[i].color;
        item.amountText->text = std::to_string(shown_.slices[i].shown);
        if (IsLight(item.ground->color)) item.amountText->color = engine::Color32(74, 42, 18, 255);
        // Kept in the order of the slices, since `ShowPictures` and `target_` use the same index
        // for both.
        items_.emplace_back(item);
    }
    wheel->SetActive(true);
    startButton->SetActive(true);
    engine::Dispatcher::Start(ShowPictures(), *this);
}

Routine LuckySpinPopup::ShowPictures() {
    auto show = [](engine::Picture& picture, engine::Shared<engine::Texture> texture) {
        // Without a texture the picture is switched off, so no blank area stands in its place.
        picture.Object().SetActive(bool(texture));
        picture.texture = std::move(texture);
    };
    show(*titleImage, co_await Load(shown_.titlePackage, shown_.titlePicture));
    for (size_t i = 0; i < items_.size(); ++i) {
        const LuckySpinWheel::Slice& slice = shown_.slices[i];
        show(*items_[i]->icon, co_await Load(slice.iconPackage, slice.icon));
    }
}

/// One that is missing or can't be read is downloaded anew, once.
engine::RoutineOf<engine::Shared<engine::Texture>> LuckySpinPopup::Load(std::string package,
                                                                        std::string file) {
    // Remembered by package and file, so slices with the same icon read it just once if it could
    // be loaded.
    auto& texture = textures_[package + "." + file];
    auto path = QuveloFilePackages::GetFilePath(package, file);
    // The first round takes the file as it is. If it can't be read or decoded, the second removes
    // it, fetches that one file and tries again; after that the picture is given up.
    for (int attempt = 0; attempt < 2 && !texture && !path.empty(); ++attempt) {
        if (attempt > 0) {
            // Takes the error in place of an exception, for the file may not be there at all.
            std::error_code missing;
            std::filesystem::remove(path, missing);
            co_await QuveloFilePackages::EnsureFilePackages(package, Anew({file}));
        }
        auto bytes = co_await engine::Jobs::Run([path] { return engine::Files::Read(path); });
        if (!bytes) continue;
        auto decoded = co_await QuveloAssetRequest::Decode(std::move(*bytes),
                                                           QuveloAssetRequest::AssetType::Texture);
        if (decoded) texture = decoded->Get<engine::Texture>();
    }
    if (!texture) engine::Log::Warning("Resource [ " + file + " ] not exist!");
    co_return texture;
}

// --- The spin --------------------------------------------------------------------------------------

void LuckySpinPopup::OnStartButtonClicked() {
    // A second click can arrive after the button was hidden and would start another spin.
    if (!startButton->Active()) return;
    startButton->SetActive(false);
    engine::Dispatcher::Start(Spin(), *this);
}

Routine LuckySpinPopup::Spin() {
    constexpr float rounds = 5;
    constexpr float seconds = 4;
    auto turn = [](const engine::Ref<engine::SceneObject>& object, float degrees) {
        return [object, degrees](float progress) {
            if (object) object->SetLocalAngles({0, 0, degrees * progress});
        };
    };
    // Five full rounds end at the angle they began with, so they don't affect where the wheel
    // stops.
    QuveloTween::Tween(turn(wheel, rounds * 360), seconds, 0, EaseType::easeOutCubic);
    // This turn alone brings the target to the top: with 8 slices and target 3 it is 135 degrees,
    // just what that slice's middle is away. It is over after one second, while the wheel is still
    // spinning.
    QuveloTween::Tween(turn(innerCircle, 360.0F / float(items_.size()) * float(target_)), 1);
    // A little longer than the spin, so that the slice can be seen at rest before the popup covers
    // it.
    co_await engine::Seconds(seconds + 0.3);
    auto* reward = LuckySpinRewardController::Open(QuveloUserInfo::Instance().dailyBonus);
    if (!reward) co_return Close();
    Close(co_await ResultOf(reward));
}
