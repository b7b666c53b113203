/*
 * Puts a music track on the edit and keeps it in step with the film's clock. A track comes either
 * from MakeTrack, which builds it from a stored model, or from CreateAndApply for booths; both use
 * Load for the sound and end in Create for the object. Create hands the new source to the
 * IMusicController and has Quieten lower a film that sounds itself, and OnDestroy gives that
 * volume back. From then on SeekTo, Resume and Pause make the source follow the clock.
 */
#include "module/app/media-editor/music/DecoMusicItem.h"

#include <cmath>
#include <utility>

#include "engine/base/Record.h"
#include "module/QUVELO.Assets/QuveloAssetRequest.h"
#include "module/app/camera/ar/Controllers.h"
#include "module/app/camera/booth/ContentsUtils.h"
#include "module/app/media-editor/decoration/DecoItemManager.h"
#include "module/app/media-editor/decoration/DecoObjects.h"
#include "module/app/media-editor/music/BGMProperties.h"
#include "module/app/media-editor/music/MyMusic.h"
#include "module/app/media-editor/panels/DecoPopupPresenter.h"
#include "module/app/studio/shop/QuveloContentCellView.h"

ENGINE_COMPONENT(DecoMusicItem, "DecoMusicItem")
ENGINE_RECORD(BGMProperty, id, title, artist, from, playtime)

using engine::SceneObject;
using engine::SoundClip;
using DecoType = DecoModel::DecoType;

namespace {

// Set on both the film and the music. OnDestroy compares with this same value to learn whether the
// film's volume is still the one that Quieten gave it.
constexpr float besideSound = 0.5F;

engine::RoutineOf<SceneObject*> MakeTrack(DecoModel model) {
    // How the id begins tells where the track is looked up: the catalogue has to be awaited, the
    // user's own are found at once. When the track or its sound can't be had, no object is made.
    auto track = model.ContentId.starts_with(MyMusic::CatalogueIds)
                     ? co_await ContentsUtils::FindContent(model.ContentId)
                     : MyMusic::Find(model.ContentId);
    if (!track) co_return nullptr;
    auto clip = co_await DecoMusicItem::Load(track->path);
    co_return clip ? &DecoMusicItem::Create(*track, clip) : nullptr;
}

const DecoMaker tracks(DecoType::Music, MakeTrack);

}  // namespace

// --- What is known of tracks -----------------------------------------------------------------------

engine::RoutineOf<BGMProperties> BGMProperties::Fetch() {
    engine::Json table = co_await DecoPopup::FetchProperty("BGM_PROPERTIES");
    BGMProperties properties;
    for (auto [id, entry] : table["json"].Members()) {
        properties.json.emplace(id, engine::FromJson<BGMProperty>(entry));
    }
    co_return properties;
}

const BGMProperty* BGMProperties::Find(const std::string& id) const {
    auto found = json.find(id);
    return found == json.end() ? nullptr : &found->second;
}

engine::RoutineOf<engine::Shared<SoundClip>> DecoMusicItem::Load(std::string path) {
    if (path.empty()) co_return nullptr;
    auto file = co_await QuveloAssetRequest::Create(path, QuveloAssetRequest::AssetType::Bytes);
    if (!file || !file->bytes) co_return nullptr;
    auto clip = co_await SoundClip::OpenLater(*file->bytes);
    co_return clip ? *clip : nullptr;
}

// --- Made ------------------------------------------------------------------------------------------

SceneObject& DecoMusicItem::Create(const QuveloContent& track, engine::Shared<SoundClip> clip) {
    auto* video = KivraAdapter::Get<IVideoController>();
    bool isAlone = !video || !video->HasSound();
    SceneObject& object = SceneObject::Create(track.id);
    object.Add<QuveloContentBehaviour>().content = std::make_shared<QuveloContent>(track);
    auto& source = object.Add<engine::SoundSource>([&](engine::SoundSource& made) {
        made.clip = std::move(clip);
        made.loops = true;
        made.volume = isAlone ? 1 : besideSound;
    });
    auto& item = object.Add<DecoMusicItem>();
    auto* music = KivraAdapter::Get<IMusicController>();
    // Looked up before SetMusicSource puts the new source in its place, since the film's real
    // volume may be kept in the former track.
    engine::SoundSource* former = music ? music->MusicSource() : nullptr;
    if (!isAlone) item.Quieten(*video, former ? former->Object().Get<DecoMusicItem>() : nullptr);
    if (music) music->SetMusicSource(&source);
    return object;
}

/// The former track goes when this one is there.
void DecoMusicItem::Quieten(IVideoController& video, DecoMusicItem* former) {
    // The saved volume moves on and leaves the former track without one, so that its OnDestroy
    // changes nothing. With a film at 0.8, the first track saves 0.8 and sets 0.5; the second
    // takes over the 0.8 instead of reading 0.5 as the film's own.
    if (former) videoVolume_ = std::exchange(former->videoVolume_, std::nullopt);
    if (!videoVolume_) videoVolume_ = video.volume;
    video.volume = besideSound;
}

void DecoMusicItem::OnDestroy() {
    auto* video = KivraAdapter::Get<IVideoController>();
    // Unless the user has chosen another volume since.
    if (videoVolume_ && video && video->volume == besideSound) video->volume = *videoVolume_;
}

SceneObject& DecoMusicItem::Apply(const QuveloContent& track, const std::string& title,
                                  engine::Shared<SoundClip> clip) {
    // Read before the clip is moved into Create. The clip must not be null here; CreateAndApply
    // checks that first.
    double seconds = clip->Length();
    SceneObject& object = Create(track, std::move(clip));
    DecoObjects::Place(object);
    object.Add<DecoItemObserver>().Notify(DecoType::Music, title, seconds);
    return object;
}

engine::RoutineOf<bool> DecoMusicItem::CreateAndApply(std::shared_ptr<const QuveloContent> track) {
    auto clip = co_await Load(track->path);
    if (!clip) co_return false;
    BGMProperties known = co_await BGMProperties::Fetch();
    const BGMProperty* property = known.Find(track->id);
    // The camera may have closed meanwhile.
    if (!property || !KivraAdapter::Get<IMusicController>()) co_return false;
    const SceneObject& object = Apply(*track, property->title, clip);
    // The clock has run meanwhile.
    const auto* clock = KivraAdapter::Get<IVideoController>();
    DecoItem* item = DecoItemManager::Find(object);
    if (item && clock) item->SetTime(0, double(item->Duration), clock->Duration());
    co_return true;
}

// --- With the clock --------------------------------------------------------------------------------

void DecoMusicItem::SeekTo(float seekProgress) {
    constexpr double audible = 0.15;
    engine::SoundSource& source = Source();
    auto* video = KivraAdapter::Get<IVideoController>();
    if (!source.clip || !video || !video->IsPlaying()) return;
    double length = source.clip->Length();
    // Whole rounds are dropped and the rest is a share of the clip: 1.2 with a clip of 10 seconds
    // gives second 2.
    double wanted = double(seekProgress - std::floor(seekProgress)) * length;
    // It was hidden, or another one's turn.
    if (!source.Playing()) source.Play();
    double apart = std::abs(source.Position() - wanted);
    // Measured around the loop, where the end lies next to the beginning: position 9.95 and wanted
    // 0.05 in 10 seconds are 9.9 apart one way but 0.1 the other, so the source plays on
    // undisturbed.
    if (std::min(apart, length - apart) > audible) source.SetPosition(wanted);
}

/// Hidden outside its part of the film, it begins with `SeekTo`.
void DecoMusicItem::Resume() {
    if (Active() && !Source().Playing()) Source().Play();
}
void DecoMusicItem::Pause() { Source().Pause(); }
