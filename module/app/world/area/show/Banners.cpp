/*
 * Fills screens in the map with the videos or pictures that the service has set under a banner
 * key. Each component looks its banner up once in OnStart, and when nothing fits it logs an error
 * and leaves the screen as the map has it. Otherwise a routine tied to the component goes round
 * the list. Videos are fetched into a cache on the disk, prepared and played to the end before the
 * next one, while pictures load as the rolling interval runs.
 */
#include "module/app/world/area/show/Banners.h"

#include <algorithm>

#include "engine/base/DiskRoom.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/net/Download.h"
#include "engine/net/Url.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.Assets/QuveloFile.h"
#include "module/QUVELO.Assets/UntilThere.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/phone/QuveloNative.h"
#include "module/app/master-data/WorldContents.h"

ENGINE_COMPONENT(QuveloWorld::WorldVideoBannerObject, "QuveloWorld.WorldVideoBannerObject",
                 bannerKey, target)
ENGINE_COMPONENT(QuveloWorld::WorldImageBannerObject, "QuveloWorld.WorldImageBannerObject",
                 bannerKey, target)

namespace QuveloWorld {

using VezeZurozu::Net::Debug;
using VezeZurozu::Net::WorldContents;

namespace {

constexpr auto cacheCategory = "qw_banner";
const engine::DiskRoom::Spare spare(cacheCategory);

/// Null, with an error in the log, when the service has nothing of that kind under the key.
WorldContents::Banner FindBanner(const std::string& key, bool hasTarget, bool wantsVideo) {
    // The contents must be initialized before a banner starts, since nothing here tries again
    // later.
    if (key.empty() || !hasTarget || !WorldContents::IsInitialized()) {
        Debug::LogError("월드 배너키가 없거나, 대상이 지정되지 않았습니다");
        return nullptr;
    }
    auto banner = WorldContents::FindBanner(key);
    if (!banner) {
        Debug::LogError("존재하지 않는 배너키입니다: " + key);
    } else if (banner->isVideo() != wantsVideo) {
        Debug::LogError((wantsVideo ? "비디오 배너에는 이미지 배너키를 지정할 수 없습니다: "
                                    : "이미지 배너에는 비디오 배너키를 지정할 수 없습니다: ") +
                        key);
        return nullptr;
    }
    // Null as well after an unknown key, so callers need just one check.
    return banner;
}

/// Ids become names of files and parts of addresses: only plain ones count.
std::vector<std::string> VideoIds(const std::vector<std::string>& media) {
    std::vector<std::string> ids;
    for (const std::string& each : media) {
        // "#ab-1" becomes "ab-1", while "a/b" and ".." are dropped, since a slash or a leading dot
        // would change what the path means.
        std::string id = engine::Text::Replace(each, "#", "");
        bool isPlain = !id.empty() && id[0] != '.' && std::ranges::all_of(id, [](char c) {
            return std::isalnum(uint8_t(c)) || c == '-' || c == '_' || c == '.';
        });
        if (isPlain) ids.push_back(id);
    }
    return ids;
}

/// A screen without a picture would be white.
void ShowPicture(engine::Model& screen, engine::Shared<engine::Texture> picture) {
    screen.SetEnabled(bool(picture));
    screen.Own().SetTexture("_MainTex", std::move(picture));
}

}  // namespace

// --- Videos ----------------------------------------------------------------------------------------

void WorldVideoBannerObject::OnStart() {
    auto banner = FindBanner(bannerKey, bool(target), true);
    if (!banner) return;
    // Weaker phones have smaller videos, where there are some.
    if (QuveloSystemInfo::Grade() < QuveloSystemGrade::A) ids_ = VideoIds(banner->videos());
    // A list of smaller videos that is empty, or has no plain id, falls back to the media.
    if (ids_.empty()) ids_ = VideoIds(banner->media);
    if (ids_.empty()) return Debug::LogError("배너 영상이 비어 있습니다: " + bannerKey);
    // A single video loops in the player itself: PlayOnce then goes on waiting for an end, and
    // Show doesn't get to a next round.
    target->loops = ids_.size() == 1;
    // PlayOnce starts it, after it has put the picture on the model.
    target->playsWhenPrepared = false;
    target->upright = true;
    auto* model = target->Object().Get<engine::Model>();
    if (model) ShowPicture(*model, model->Own().Texture());
    engine::Dispatcher::Start(Show(), *this);
}

void WorldVideoBannerObject::OnEnable() {
    // Players rest while they are hidden.
    if (target && target->Prepared()) target->Play();
}

engine::Routine WorldVideoBannerObject::Show() {
    // After a whole round of failures it waits, longer each time.
    float pause = 15;
    size_t failures = 0;
    // Needs at least one id, which OnStart has checked, else the % would divide by zero.
    for (size_t i = 0;; i = (i + 1) % ids_.size()) {
        bool wasShown = co_await PlayOnce(ids_[i]);
        failures = wasShown ? 0 : failures + 1;
        if (wasShown) pause = 15;
        // With three ids the third failure in a row leads to a wait of 15 seconds, three more to
        // 30, then 60 and so on up to 600. One video that was shown sets both the count and the
        // pause back.
        if (failures < ids_.size()) continue;
        failures = 0;
        co_await engine::Seconds(pause);
        pause = std::min(pause * 2, 600.0F);
    }
}

engine::RoutineOf<bool> WorldVideoBannerObject::PlayOnce(std::string id) {
    auto file = QuveloFile::GetPath(QuveloFile::Type::Cache, cacheCategory, id + ".mp4");
    if (!file) co_return false;
    engine::DiskRoom::Use use(*file);
    // A file that is already there is played without a download.
    if (!std::filesystem::exists(*file)) {
        engine::DownloadRequest request{
            .url = QuveloService::GetCDNURLWithQueryString("assets/" + id), .file = *file};
        auto downloaded = co_await engine::Download::Start(request);
        if (!downloaded) co_return false;
    }
    if (!co_await Prepare(*file)) {
        // Whatever came under that name, it is no video.
        QuveloFile::Delete(QuveloFile::Type::Cache, cacheCategory, id + ".mp4");
        co_return false;
    }
    if (auto* model = target->Object().Get<engine::Model>()) ShowPicture(*model, target->Picture());
    target->Play();
    engine::Promise<> played;
    auto end = played.Answer();
    auto listening = target->ended.Add(*this, [played, loops = target->loops] {
        if (!loops) played.Give(engine::Nothing());
    });
    std::ignore = co_await end;
    listening.End();
    co_return true;
}

engine::RoutineOf<bool> WorldVideoBannerObject::Prepare(std::filesystem::path video) {
    engine::Promise<std::string> prepared;
    auto answer = prepared.Answer();
    // Listens before Prepare is called, so that an answer given at once isn't lost.
    auto listening =
        target->prepared.Add(*this, [prepared](const std::string& error) { prepared.Give(error); });
    target->url = video.string();
    target->Prepare();
    auto error = co_await answer;
    listening.End();
    // An empty text means success; no answer at all counts as a failure, like an error.
    co_return error && error->empty();
}

// --- Pictures --------------------------------------------------------------------------------------

void WorldImageBannerObject::OnStart() {
    auto banner = FindBanner(bannerKey, bool(target), false);
    if (!banner) return;
    std::vector<std::string> paths = banner->media;
    std::erase(paths, "");
    if (paths.empty()) return Debug::LogError("배너 이미지가 비어 있습니다: " + bannerKey);
    // Remembered before the first picture replaces it, for failed loads and for OnDestroy.
    before_ = target->Own().Texture();
    ShowPicture(*target, before_);
    engine::Dispatcher::Start(Show(std::move(paths), banner->bannerRollingInterval()), *this);
}

engine::Routine WorldImageBannerObject::Show(std::vector<std::string> paths, float seconds) {
    for (size_t i = 0;; i = (i + 1) % paths.size()) {
        auto show = [this](const QuveloAssetRequest::RequestResult& loaded) {
            // The member outlives this call and holds the result until the next one comes.
            picture_ = loaded;
            auto picture = loaded.Get<engine::Texture>();
            if (target) ShowPicture(*target, picture ? picture : before_);
        };
        // Ends a load that is still trying, else a late picture could replace a newer one.
        loading_.Stop();
        loading_ = engine::Dispatcher::Start(
            LoadUntilThere(paths[i], QuveloAssetRequest::AssetType::Texture, show), *this);
        // A single picture needs no timer; its load goes on by itself in loading_.
        if (paths.size() == 1) co_return;
        // An interval of 0 still waits 1 second, so the loop can't spin.
        co_await engine::Seconds(std::max(seconds, 1.0F));
    }
}

void WorldImageBannerObject::OnDestroy() {
    if (target && before_) target->Own().SetTexture("_MainTex", before_);
}

}  // namespace QuveloWorld
