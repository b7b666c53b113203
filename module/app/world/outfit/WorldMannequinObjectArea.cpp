/*
 * Runs a mannequin that stands in a world: which character it shows, when it is on show, which
 * clothes it offers and which of its points are taken. OnStart registers the area under its scene
 * path and starts Load, which fetches the contents, then places the stand and dresses the figure.
 * Ids of the form "path#point" connect a click with the shared Mannequins feature and lead back
 * here through Find, PointOf and SetToOccupy. contents_ and arrival_ belong together, and the
 * popup reads both.
 */
#include "module/app/world/outfit/WorldMannequinObjectArea.h"

#include <algorithm>
#include <set>

#include "engine/base/Date.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Template.h"
#include "module/QUVELO.API/AskUntilAnswered.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO.API/session/ProfileRequests.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.API/session/UserModels.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO/wardrobe/Foreign.h"
#include "module/QUVELO/wardrobe/ForeignAsset.h"
#include "module/app/avatar/AvatarThumbnail.h"
#include "module/app/master-data/Items.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world/area/WorldObjectRegistry.h"
#include "module/app/world/movement/CharacterMovementBase.h"
#include "module/app/world/outfit/Mannequin.h"
#include "module/app/world/outfit/Mannequins.h"

ENGINE_COMPONENT(QuveloWorld::WorldMannequinObjectSetting,
                 "QuveloWorld.WorldMannequinObjectSetting", characterId_global_dev,
                 ownerUserId_global_dev, characterId_dovdov_dev, ownerUserId_dovdov_dev,
                 characterId_global_real, ownerUserId_global_real, characterId_dovdov_real,
                 ownerUserId_dovdov_real, contentId, contentId_dovdov, packageId, packageId_dovdov,
                 mannequinPose, quveloPreview, startDate, endDate)
ENGINE_COMPONENT(QuveloWorld::WorldMannequinObjectArea, "QuveloWorld.WorldMannequinObjectArea",
                 mannequinObjectSetting, initPoints, exitPoints, mannequinToGround, initToGround,
                 exitToGround, ignoreShoesHeight)

namespace QuveloWorld {

using engine::SceneObject;
using engine::Vector3;
using VezeZurozu::Net::Debug;
using Registry = WorldObjectRegistry<WorldMannequinObjectArea>;
namespace Service = Quvelo::Services::QuveloServiceManager;

// --- The setting -----------------------------------------------------------------------------------

namespace {

bool IsChina() { return QuveloRuntimeSettings::Active().IsChina(); }
bool IsInHouse() {
    return QuveloRuntimeSettings::Active().runtimeMode ==
           QuveloRuntimeSettings::RuntimeServiceMode::INHOUSE;
}

// The text is read as UTC and then moved nine hours back, so it is meant in a time nine hours
// ahead of UTC: "09:00:00" has come at 00:00 UTC that day. A date that can't be read hasn't come.
bool HasCome(const std::string& date) {
    constexpr int64_t ahead = 9 * 3'600'000;
    auto told = engine::Date::Read(date, "yyyy-MM-dd HH:mm:ss", engine::Date::Zone::Utc);
    return told && engine::Time::UtcMs() >= told->Ms() - ahead;
}

/// Which of its points; none for an id without one.
std::optional<size_t> PointIn(std::string_view objectId) {
    // "Hall/Stand#2" gives 2. Without a '#', with something other than a number behind it, or with
    // a negative one, there is no point.
    size_t mark = objectId.find('#');
    if (mark == objectId.npos) return {};
    auto number = engine::Text::Read<int32_t>(objectId.substr(mark + 1));
    return number && *number >= 0 ? std::optional(size_t(*number)) : std::nullopt;
}

}  // namespace

std::string WorldMannequinObjectSetting::characterId() const {
    // The service mode chooses between the dev and the real ids, the region between the two
    // columns. Unlike the content and the package below, an empty id has no fallback here.
    if (IsInHouse()) return IsChina() ? characterId_dovdov_dev : characterId_global_dev;
    return IsChina() ? characterId_dovdov_real : characterId_global_real;
}
std::string WorldMannequinObjectSetting::ownerUserId() const {
    if (IsInHouse()) return IsChina() ? ownerUserId_dovdov_dev : ownerUserId_global_dev;
    return IsChina() ? ownerUserId_dovdov_real : ownerUserId_global_real;
}
std::string WorldMannequinObjectSetting::content() const {
    // For China its own id goes first, and the common one stands in when that is empty.
    return IsChina() && !contentId_dovdov.empty() ? contentId_dovdov : contentId;
}
std::string WorldMannequinObjectSetting::package() const {
    return IsChina() && !packageId_dovdov.empty() ? packageId_dovdov : packageId;
}
bool WorldMannequinObjectSetting::IsOnShow() const {
    // The start belongs to the show and the end doesn't. An empty date sets no limit on its side.
    // An unreadable start keeps the mannequin hidden, an unreadable end leaves it standing.
    return (startDate.empty() || HasCome(startDate)) && (endDate.empty() || !HasCome(endDate));
}

// --- Its points ------------------------------------------------------------------------------------

WorldMannequinObjectArea* WorldMannequinObjectArea::Find(std::string_view objectId) {
    // Takes an id with or without a point: when there is no '#', the whole text is the path.
    return Registry::Get(objectId.substr(0, objectId.find('#')));
}

int WorldMannequinObjectArea::GetEmptyPoint() const {
    // Holds the number of visitors at each point. {1, 0, 2} gives point 1, the first with nobody
    // there; -1 means all are taken.
    auto empty = std::ranges::find(visitors_, 0);
    return empty == visitors_.end() ? -1 : int(empty - visitors_.begin());
}

void WorldMannequinObjectArea::SetToOccupy(std::string_view objectId, bool occupy) {
    auto point = PointIn(objectId);
    if (!point || *point >= visitors_.size()) return;
    int& visitors = visitors_[*point];
    // A count and not a flag, because two may hold a point at once, and the first to leave must
    // not free it for the other. Leaving without having come stays at 0.
    visitors = std::max(visitors + (occupy ? 1 : -1), 0);
    SetFree(GetEmptyPoint() >= 0);
}

SceneObject& WorldMannequinObjectArea::PointOf(std::string_view objectId) const {
    auto point = PointIn(objectId);
    // An unknown point, or one left empty in the scene, falls back to the area itself, so the
    // caller has a place in any case.
    bool isKnown = point && *point < initPoints.size() && initPoints[*point];
    return isKnown ? *initPoints[*point] : Object();
}

void WorldMannequinObjectArea::OnClick() {
    int point = GetEmptyPoint();
    auto* mannequins = VezeZurozu::Net::RoomController::Find<Mannequins>();
    // Only asks for the point. The count changes in SetToOccupy.
    if (mannequinObjectSetting && mannequins && point >= 0)
        mannequins->Use(path_ + "#" + std::to_string(point));
}

bool WorldMannequinObjectArea::HasMannequin() const {
    // True when the user owns every piece on offer, which can't be told before the contents have
    // come.
    return arrival_ == Arrival::HasCome && std::ranges::all_of(contents_, &QuveloContent::hasItem);
}

void WorldMannequinObjectArea::SetWish(const std::string& id, bool isWish) {
    auto content = std::ranges::find(contents_, id, &QuveloContent::id);
    if (content != contents_.end()) content->isWish = isWish;
}

// --- It comes --------------------------------------------------------------------------------------

void WorldMannequinObjectArea::OnStart() {
    // One count for each point, all free. This comes before the early returns, so the list has its
    // size even for a mannequin that isn't on show.
    visitors_.assign(initPoints.size(), 0);
    path_ = Object().Path();
    if (!mannequinObjectSetting) return;
    // Outside its dates the mannequin is hidden, and neither registered nor loaded.
    if (!mannequinObjectSetting->IsOnShow()) return Object().SetActive(false);
    // The first area with a path keeps it. Mannequins is told only after the registration, so that
    // it can find the area by this path.
    if (!Registry::Get(path_)) {
        Registry::Add(path_, *this);
        auto* mannequins = VezeZurozu::Net::RoomController::Find<Mannequins>();
        if (mannequins) mannequins->OnMannequin(path_);
    }
    engine::Dispatcher::Start(Load(), *this);
}

void WorldMannequinObjectArea::OnDestroy() {
    // Another area may hold the same path, and its entry must stay.
    if (Registry::Get(path_) == this) Registry::Remove(path_);
}

void WorldMannequinObjectArea::AskAgain() {
    if (arrival_ != Arrival::HasFailed) return;
    // Set before the routine starts, so that a second tap finds Waits and doesn't load twice.
    arrival_ = Arrival::Waits;
    engine::Dispatcher::Start(Load(), *this);
}

engine::Routine WorldMannequinObjectArea::Load() {
    const WorldMannequinObjectSetting& setting = *mannequinObjectSetting;
    std::vector<std::string> ids;
    for (const auto& row : MasterData::MannequinPackage::All()) {
        if (row->package == setting.package()) ids.push_back(row->content);
    }
    // Noted before the stand and the pose join the ids. All of them are fetched in one request,
    // but only the clothes may end up in the list.
    const std::set<std::string> clothes(ids.begin(), ids.end());
    for (const std::string& id : {setting.content(), setting.mannequinPose}) {
        if (!id.empty()) ids.push_back(id);
    }
    auto answer = co_await QuveloContentsExtention::FindContentAsync(ids);
    auto found = answer.ValueOr({});
    // An empty id or one that wasn't found gives "", which later means no stand or no pose.
    auto pathOf = [&found](const std::string& id, std::string QuveloContent::* field) {
        auto content = std::ranges::find(found, id, &QuveloContent::id);
        return id.empty() || content == found.end() ? std::string() : (*content).*field;
    };
    // Both have to be read before the erase below, which removes the stand and the pose from
    // found. The stand needs the content's path, the pose its thumbnail.
    std::string stand = pathOf(setting.content(), &QuveloContent::path);
    std::string pose = pathOf(setting.mannequinPose, &QuveloContent::thumbnail);
    std::erase_if(found, [&clothes](const QuveloContent& content) {
        // An expired piece stays for a user who owns it. A locked one goes in either case.
        bool isGone = content.isExpired && !content.hasItem();
        return !clothes.contains(content.id) || content.isLock || isGone;
    });
    contents_ = std::move(found);
    // Comes after contents_, since HasCome tells others that the list can be read. The stand and
    // the figure follow later and don't hold up the clothes. After a failure found is empty, and
    // the figure is still set up, without any clothes.
    arrival_ = answer ? Arrival::HasCome : Arrival::HasFailed;
    if (!stand.empty()) co_await PlaceStand(stand);
    co_await Dress(pose);
}

Vector3 WorldMannequinObjectArea::Place() const {
    Vector3 place = Object().Position();
    // Where no ground is found below, the object's own position serves. Otherwise the place lies
    // 0.01 above the ground.
    auto ground = mannequinToGround ? CharacterMovementBase::GroundBelow(place) : std::nullopt;
    return ground ? *ground + Vector3(0, 0.01F, 0) : place;
}

engine::Routine WorldMannequinObjectArea::PlaceStand(std::string path) {
    using Type = QuveloAssetRequest::AssetType;
    auto loaded = co_await Quvelo::ForeignAsset::Load(path, Type::ObjectTemplate);
    auto content = loaded ? loaded->Get<engine::Template>() : nullptr;
    if (!content) co_return;
    // The former stand goes only once the new one is loaded. A load that fails leaves it in place.
    if (stand_) Destroy(*stand_);
    SceneObject& stand = engine::Instantiate(*content, &Object(), engine::Keep::Local);
    stand_ = stand;
    stand.SetPosition(Place());
    stand.SetLocalRotation({});
    stand.SetLayers(engine::Layer::Number("Environment_ignore"));
}

engine::Routine WorldMannequinObjectArea::Dress(std::string posePath) {
    std::string character = mannequinObjectSetting->characterId();
    // Without a character there is no figure, but the stand and the clothes on offer remain.
    if (character.empty()) co_return;
    auto request =
        co_await AskUntilAnswered([character, owner = mannequinObjectSetting->ownerUserId()] {
            return Service::FindCharacters<QuveloCharacters>(
                {{{"characterId", character}, {"ownerUserId", owner}}});
        });
    auto told = request.isSuccess() ? request.Value() : nullptr;
    // An answer without any character is treated like a failed one: a warning, and the figure
    // stays as it was.
    if (!told || told->characters.empty()) {
        Debug::LogWarning("[WorldMannequinObjectArea] Failed to Request Mannequin Character Info");
        co_return;
    }
    std::optional<engine::HumanPose> pose;
    if (!posePath.empty()) pose = co_await AvatarThumbnail::LoadPose(posePath);
    // AskAgain runs Load a second time, so a figure may be standing here already. It is replaced
    // after the last wait, which leaves no moment without one.
    if (figure_) Destroy(*figure_);
    SceneObject& figure = SceneObject::Create("Mannequin", Object());
    figure_ = figure;
    figure.SetPosition(Place());
    // The figure wears the filtered contents_, so locked pieces and expired ones the user doesn't
    // own aren't on it. pose is empty when none was set.
    figure.Add<Mannequin>().Show(Quvelo::Foreign::Avatar(told->characters.front()), contents_,
                                 pose);
}

}  // namespace QuveloWorld
