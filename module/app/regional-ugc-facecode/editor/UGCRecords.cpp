/*
 * Turns the film in the editor into a UGCData record and rebuilds it from one. Write walks the
 * layers one by one. Read goes the other way in a fixed order: the background video is fetched,
 * added and shown, then texts, stickers and photos are added, and the clips come last, after a
 * wait for the list of booths. Read answers false at the first of these steps that fails and
 * leaves what was added so far, so the caller has to clear up, as UGCTemplateList does with Reset.
 */
#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/regional-ugc-facecode/editor/Tracks.h"
#include "module/app/regional-ugc-facecode/editor/UGCBackgroundPanel.h"
#include "module/app/regional-vlog/film/FilmRecords.h"
#include "module/app/regional-vlog/film/FilmSticker.h"
#include "module/app/regional-vlog/maker/VLogFiles.h"
#include "module/app/regional-vlog/service/RegionalService.h"

// A template in the editor becomes its record, and comes back from it.
namespace QuveloHesparo {

namespace {

// The cast isn't checked: the layer must hold only items of the type named in the call.
template <typename Item, typename Record>
void WriteAll(const FilmStage& film, FilmStage::Layer layer, std::vector<Record>& records) {
    for (const FilmItem* item : film.Items(layer))
        records.push_back(FilmRecords::Write(static_cast<const Item&>(*item)));
}

}  // namespace

UGCData UGC::Write() const {
    const QuveloUserInfo& user = QuveloUserInfo::Instance();
    UGCData data;
    data.uperDdid = user.hashCode;
    data.uperCode = user.userId;
    // displayName stands in when the user has no name.
    data.uperName = user.name.empty() ? user.displayName : user.name;
    data.portrait = isPortrait_;
    constexpr float upright = 0.75F;
    data.thumbnailRatio = isPortrait_ ? upright : 1;
    data.creatorLang = VLogServer::GetLanguageCode();
    WriteAll<VlogDataInfo>(*film_, Layer::Clips, data.boothList);
    WriteAll<FilmText>(*film_, Layer::Texts, data.textList);
    WriteAll<FilmSticker>(*film_, Layer::Stickers, data.stickerList);
    WriteAll<FilmPicture>(*film_, Layer::Photos, data.pipList);
    return data;
}

engine::RoutineOf<bool> UGC::Read(VLogServer::Stored stored) {
    // Tells after each wait whether the editor is still there; its members may be touched only
    // while self holds.
    engine::Ref<UGC> self(*this);
    templateName = stored.data.templateName;
    SetPortrait(stored.data.portrait);
    if (!stored.bgVideoUrl.empty()) {
        auto file = co_await VLogFiles::BringAnew(VLogFiles::Kind::Template, stored.bgVideoUrl);
        if (!self || !file) co_return false;
        auto& video = background_->Add<FilmVideo>(
            Layer::Background, [&](FilmVideo& made) { made.url = file->string(); });
        bool isThere = co_await UGCBackgroundPanel::BringPart(video);
        if (!self || !isThere) co_return false;
        // Set only after the video has proved playable, because a filled path unlocks the layers
        // on the home panel.
        BgVideoFilePath = *file;
        isThere = co_await ShowBackground();
        if (!self || !isThere) co_return false;
    }
    ReadItems(stored.data);
    bool hasClips = co_await ReadClips(self, std::move(stored.data.boothList));
    if (hasClips && self) self->OnSaved();
    co_return hasClips;
}

void UGC::ReadItems(const UGCData& data) {
    for (const VLogTextInfo& text : data.textList)
        FilmRecords::Read(text, film_->Add<FilmText>(Layer::Texts));
    for (const VLogStickerInfo& info : data.stickerList) {
        // The id is given while the sticker is made, before the rest of its record is read into
        // it.
        auto& sticker = film_->Add<FilmSticker>(
            Layer::Stickers, [&info](FilmSticker& made) { made.stickerId = info.stickerId; });
        FilmRecords::Read(info, sticker);
        Track::AddFrame(sticker);
    }
    // The photos themselves aren't stored.
    for (const VLogPIPInfo& info : data.pipList)
        FilmRecords::Read(info, Track::MakePhoto(*film_, nullptr));
    // Their begin can be drawn out again, to that of the film.
    for (Layer layer : {Layer::Texts, Layer::Stickers, Layer::Photos})
        for (FilmItem* item : film_->Items(layer)) item->time.start = item->time.on;
}

/// Each one with the user's own avatar. Those whose booth is gone are left out; one that can't be filmed now stays all the
/// same, so that the next save doesn't lose it.
engine::RoutineOf<bool> UGC::ReadClips(engine::Ref<UGC> self, std::vector<VLogVideoInfo> clips) {
    // No clips is a success and needs no booths; without this, an empty booth list would fail the
    // whole reading.
    if (clips.empty()) co_return true;
    constexpr double patience = 30;
    auto booths = co_await Within(
        patience, QuveloBoothsExtension::FindContentsAsync(QuveloBoothContentVisibility::Booth));
    // With no booths at all no clip could be matched, so this counts as a failure and not as a
    // film whose booths are gone.
    if (!booths || booths->empty()) co_return false;
    for (const VLogVideoInfo& info : clips) {
        VlogChoice choice = FilmRecords::ReadChoice(info, *booths);
        // If the editor goes while a clip is being chosen, the remaining turns add nothing and the
        // end answers false.
        if (!self || !choice.booth) continue;
        auto& clip = self->film_->Add<VlogDataInfo>(Layer::Clips);
        FilmRecords::Read(info, clip);
        (void)co_await clip.Choose(std::move(choice));
    }
    co_return bool(self);
}

}  // namespace QuveloHesparo
