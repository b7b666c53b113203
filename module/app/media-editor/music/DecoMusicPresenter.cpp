/*
 * Lists music in tabs, plays the track that is tapped and puts the chosen one on the edit.
 * InitializeTabs fetches the table of titles first, since the filter, the cells and TitleOf read
 * it. A tap goes through OnSelectContent to Apply, which remembers the track in heard_ and plays
 * its clip once that is open; OnApplyBGM then hands both to DecoMusicItem. The user's own tracks
 * are made by OpenBgmExtractor and Extract, and changed by Rename and Delete, which all end in
 * ListMyMusic. While the popup is open, silence_ keeps the edit quiet.
 */
#include "module/app/media-editor/music/DecoMusicPresenter.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/camera/ar/Controllers.h"
#include "module/app/media-editor/music/DecoMusicExtractor.h"
#include "module/app/media-editor/music/DecoMusicItem.h"
#include "module/app/popup/ActionSheet.h"
#include "module/app/popup/InputBox.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/popup/ResultOf.h"

ENGINE_COMPONENT(DecoMusicPresenter, "DecoMusicPresenter", decoType, collectionView, cellTemplate,
                 keyOfProperty, keywordTab, audioSource, extractButton, collectionViewParent,
                 emptyGuide, guideBoxManager)
ENGINE_CALLS(DecoMusicPresenter, OpenBgmExtractor, Cancel)

using Quvelo::UI::CollectionViewBase;

namespace {

enum Guide : int { ApplyGuide, MyMusicGuide };

/// How many there are.
const engine::HeldKey ownTracks("DecoMyMusicPresenter");

}  // namespace

// --- What is edited is silent meanwhile ------------------------------------------------------------

DecoMusicPresenter::Silence::Silence() {
    if (auto* video = KivraAdapter::Get<IVideoController>()) {
        // The volume is remembered for the destructor, while the music is only muted and so keeps
        // its own volume.
        volume_ = std::exchange(video->volume, 0.0F);
    }
    auto* controller = KivraAdapter::Get<IMusicController>();
    music_ = controller ? controller->MusicSource() : nullptr;
    if (music_) music_->muted = true;
}

// Asks for the controller again, and music_ is checked, because either may have gone while the
// popup was open.
DecoMusicPresenter::Silence::~Silence() {
    if (auto* video = KivraAdapter::Get<IVideoController>()) video->volume = volume_;
    if (music_) music_->muted = false;
}

void DecoMusicPresenter::OnOpened() {
    silence_.emplace();
    // Rows differ in height, as the selected one also holds the player; GetCellViewSize tells
    // which.
    collectionView->SetCellViewSizeDelegate(this);
    // The button that it points at moves away then.
    auto close = [this](auto&&) { guideBoxManager->CloseGuide(ApplyGuide); };
    collectionView->scrollerScrollingChanged.Add(*this, close);
    collectionView->cellViewWillRecycle.Add(*this, close);
    DecoPopupTabPresenter::OnOpened();
}

void DecoMusicPresenter::OnClosing() {
    StopAudio();
    // Does nothing after OnApplyBGM, which has ended the silence already.
    silence_.reset();
    DecoPopupTabPresenter::OnClosing();
}

// --- What is listed --------------------------------------------------------------------------------

engine::RoutineOf<std::vector<DecoMusicPresenter::Tab>> DecoMusicPresenter::InitializeTabs() {
    // Must come before the tabs, as the filter below looks every track up in it.
    properties_ = co_await BGMProperties::Fetch();
    auto tabs = co_await DecoPopupTabPresenter::InitializeTabs();
    for (Tab& tab : tabs) {
        // Without an entry there is no title, artist or playing time to show. It also lets
        // GetCellView take a track that isn't in the table for one of the user's own.
        std::erase_if(tab.contents,
                      [this](const Content& track) { return !properties_.Find(track->id); });
    }
    // Keeps the user's tab at index 1 even when the service gives no tabs: an empty one is put
    // first, and the next step adds the user's behind it. Where there are two or more already,
    // none is added and ListMyMusic fills the second.
    if (tabs.empty()) tabs.emplace_back();
    if (tabs.size() == MyMusicTabIndex) {
        tabs.push_back({.label = Localization::Get("CC_EDITOR_AUDIO_MY")});
    }
    co_return tabs;
}

void DecoMusicPresenter::OnTabs() {
    // The event tells of later changes only, so the first tab is shown by the call below.
    keywordTab->SelectedIndexChanged.Add(*this, [this] { ShowTab(); });
    ShowTab();
    const auto& cells = keywordTab->Object().Get<Quvelo::UI::CollectionView>()->ActiveCells();
    if (cells.size() <= MyMusicTabIndex) return;
    guideBoxManager->SetTarget(MyMusicGuide, cells[MyMusicTabIndex]->Object());
    guideBoxManager->ShowIfNeed(MyMusicGuide);
}

void DecoMusicPresenter::ShowTab() {
    guideBoxManager->CloseGuide(ApplyGuide);
    int tab = keywordTab->SelectedIndex();
    if (tab == MyMusicTabIndex) return ListMyMusic();
    // True for the first tab. ListMyMusic shows the button for the second, and the tabs after that
    // go without it, so their list gets the whole height.
    bool canExtract = tab < MyMusicTabIndex;
    emptyGuide->SetActive(false);
    extractButton->SetActive(canExtract);
    float above = canExtract ? engine::UiRect::Of(*extractButton).Height() : 0;
    engine::UiRect::Of(*collectionViewParent).Fill({0, 0, 0, above});
    // What is heard is still chosen where it stands.
    auto heard = std::ranges::find(Contents, heard_);
    if (heard_ && heard != Contents.end()) {
        collectionView->SetSelectedIndex(int(heard - Contents.begin()));
    }
    collectionView->Resize(true);
}

// Reads the user's tracks again and shows them, whichever tab is selected, so a caller has to be
// on the second tab already. Extract switches to it first; Rename and Delete start from a track
// that is listed there.
void DecoMusicPresenter::ListMyMusic() {
    auto own = MyMusic::All();
    NativePreference::SetInt(ownTracks, int32_t(own.size()));
    Contents.assign(own.begin(), own.end());
    tabs_[MyMusicTabIndex].contents = Contents;
    // Compared by id, since the list has just been read again from MyMusic.
    auto heard = std::ranges::find_if(
        Contents, [this](const Content& track) { return heard_ && track->id == heard_->id; });
    bool isListed = heard != Contents.end();
    // With -1 no row is selected, and none is given the height of the player.
    collectionView->SetSelectedIndex(isListed ? int(heard - Contents.begin()) : -1);
    // Stays where it was scrolled to.
    collectionView->Resize(true);
    emptyGuide->SetActive(own.empty());
    extractButton->SetActive(true);
    engine::UiRect::Of(*collectionViewParent)
        .Fill({0, 0, 0, engine::UiRect::Of(*extractButton).Height()});
}

std::string DecoMusicPresenter::TitleOf(const QuveloContent& track) const {
    const BGMProperty* known = properties_.Find(track.id);
    return known ? known->title : track.title;
}

Quvelo::UI::CollectionViewCell* DecoMusicPresenter::GetCellView(CollectionViewBase& scroller,
                                                                int dataIndex, int cellIndex) {
    auto* cell = dynamic_cast<MusicCellView*>(
        DecoPopupTabPresenter::GetCellView(scroller, dataIndex, cellIndex));
    if (!cell) return nullptr;
    const QuveloContent& track = *Contents[size_t(dataIndex)];
    const BGMProperty* known = properties_.Find(track.id);
    cell->audioSource = audioSource;
    cell->option->SetActive(!known);
    cell->SetTitle(TitleOf(track));
    cell->SetOriginLinkUrl(known ? known->from : "");
    if (!known) {
        cell->SetSubTitle(track.creator);
        return cell;
    }
    // A playing time that can't be read, or is negative, counts as 0. 125 becomes 02:05, and hours
    // aren't split off: 3700 becomes 61:40.
    int seconds = std::max(engine::Text::Read<int>(known->playtime).value_or(0), 0);
    cell->SetSubTitle(
        engine::Format("{0}  {1:D2}:{2:D2}", known->artist, seconds / 60, seconds % 60));
    return cell;
}

float DecoMusicPresenter::GetCellViewSize(CollectionViewBase& scroller, int dataIndex) {
    constexpr float player = 88;
    float height = collectionView->cellSize.y;
    // Depends on the selection, which is why the list is resized after the selection changes.
    return scroller.SelectedIndex() == dataIndex ? height + player : height;
}

// --- Heard, and taken ------------------------------------------------------------------------------

void DecoMusicPresenter::OnSelectContent(Quvelo::UI::CollectionViewCell* cell) {
    // Has to come before the base class handles the tap: that leads to Apply, which sets heard_,
    // and StopAudio would clear it again.
    StopAudio();
    DecoPopupTabPresenter::OnSelectContent(cell);
    collectionView->Resize(true);
}

void DecoMusicPresenter::Apply(const Content& content, const Asset& asset) {
    if (!asset.bytes) return;
    // Set before the clip is open, so a row counts as heard while it still loads. OnApplyBGM also
    // waits for audioSource->clip, which stays null when the sound can't be opened.
    heard_ = content;
    clip_.Ask(engine::SoundClip::OpenLater(*asset.bytes),
              [this](const engine::Result<engine::Shared<engine::SoundClip>>& clip) {
                  if (!clip) {
                      Toast::Show(Toast::Type::Error, Localization::Get("CC_EDITOR_ERROR_FORMAT"));
                      return;
                  }
                  audioSource->clip = *clip;
                  audioSource->Play();
              });
    // The guide has to point at the button of the very row that shows this track; a track scrolled
    // out of view has no active cell and gets no guide.
    for (auto* cell : collectionView->ActiveCells()) {
        auto* shown = dynamic_cast<MusicCellView*>(cell);
        if (!shown || shown->Data() != content) continue;
        guideBoxManager->SetTarget(ApplyGuide, *shown->apply);
        guideBoxManager->ShowIfNeed(ApplyGuide);
    }
}

void DecoMusicPresenter::StopAudio() {
    // Drops a clip that is still being opened, so that it doesn't start to play after the stop.
    clip_.Clear();
    audioSource->Stop();
    audioSource->clip = nullptr;
    heard_ = nullptr;
}

void DecoMusicPresenter::OnApplyBGM() {
    if (!heard_ || !audioSource->clip || !IsTouchable()) return;
    // Both are copied because StopAudio clears them.
    Content track = heard_;
    auto clip = audioSource->clip;
    StopAudio();
    // Must end before the track is applied, because DecoMusicItem saves the film's volume at that
    // moment. Take a sounding film at 0.8 without music: applied too early, the track would save 0
    // and set 0.5, then the end of the silence would put 0.8 over it, and the film would stay that
    // loud beside the music.
    silence_.reset();
    DecoMusicItem::Apply(*track, TitleOf(*track), clip);
    Close(track);
}

// --- The user's own --------------------------------------------------------------------------------

void DecoMusicPresenter::OpenBgmExtractor() {
    guideBoxManager->CloseToolTip();
    StopAudio();
    collectionView->SetSelectedIndex(-1);
    collectionView->Resize(true);
    OpenFileChooser(
        4096,
        [self = engine::Ref(*this)](const std::string& file, bool isChosen) {
            // The popup may have closed while the user was choosing; a dismissed chooser or a
            // blank path ends it too.
            if (!self || !isChosen || engine::Text::Trim(file).empty()) return;
            // Compared in lower case, so that Trip.MP4 is accepted.
            bool isFilm = engine::Text::Lower(file).ends_with(".mp4");
            engine::Dispatcher::Start(
                isFilm ? Extract(self, file) : Tell(self, "CC_ALERT_MEDIA_FILE_NOT_SUPPORT", false),
                *self);
        },
        "", false, true);
}

engine::Routine DecoMusicPresenter::Extract(engine::Ref<DecoMusicPresenter> self,
                                            std::string video) {
    auto* popup = TemplateFactory::Instantiate<DecoMusicExtractor>();
    if (!popup) co_return;
    popup->VideoPath = std::move(video);
    popup->Open();
    std::string result = co_await ResultOf(popup);
    // Cancelling leads back to the choice of a file, and so does a fault once the user has read
    // its message. Only an empty result goes on to the list.
    if (result == DecoMusicExtractor::CancelKey) co_return self->OpenBgmExtractor();
    if (!result.empty()) co_return co_await Tell(self, result, true);
    if (self->keywordTab->SelectedIndex() != MyMusicTabIndex) {
        self->keywordTab->SetSelectedIndex(MyMusicTabIndex);
        co_await engine::EndOfFrame();
    }
    // The newest track is the first one, and ListMyMusic keeps the scroll position, so the list
    // goes to its top beforehand.
    self->collectionView->SetScrollPosition(0);
    // Needed even though a change of tab lists them too: when the second tab was selected already,
    // nothing else would read the new track.
    self->ListMyMusic();
    co_await engine::EndOfFrame();
    // The new one is heard.
    const auto& cells = self->collectionView->ActiveCells();
    if (!cells.empty()) self->OnSelectContent(cells.front());
}

engine::Routine DecoMusicPresenter::Tell(engine::Ref<DecoMusicPresenter> self, std::string key,
                                         bool chooseAgain) {
    co_await MessageBox::Ask("", Localization::Get(key), Localization::OK());
    if (chooseAgain) self->OpenBgmExtractor();
}

void DecoMusicPresenter::OpenOption(const QuveloContent& track) {
    // The id is copied into the routine, which waits for the user and may outlast the track that
    // was passed.
    engine::Dispatcher::Start(ChooseOption(*this, track.id), *this);
}

engine::Routine DecoMusicPresenter::ChooseOption(engine::Ref<DecoMusicPresenter> self,
                                                 std::string name) {
    constexpr engine::Color red{0.94F, 0.27F, 0.3F, 1};
    std::vector<ActionSheetItem> items{
        {.title = Localization::Get("CC_EDITOR_AUDIO_EDIT"), .index = 0},
        {.title = Localization::Get("COMMON_CONFIRM_DELETE"), .textColor = red, .index = 1}};
    auto* sheet = ActionSheet::Show(std::move(items), true);
    sheet->Open();
    auto chosen = co_await ResultOf(sheet);
    // Nothing is chosen when the sheet is closed without a tap.
    if (!chosen) co_return;
    if (chosen->index == 0) self->Rename(name);
    if (chosen->index == 1) co_await Delete(self, name);
}

void DecoMusicPresenter::Rename(const std::string& name) {
    auto* box = TemplateFactory::Instantiate<InputBox>();
    if (!box) return;
    box->InitValue(name, true);
    box->OnOkayCallback = [self = engine::Ref(*this), box, name](const std::string& wanted) {
        std::string clean = MyMusic::CleanName(wanted);
        // An unchanged name, or one of which nothing is left after cleaning, closes the box
        // without touching any file.
        if (clean == name || clean.empty()) return box->Close(name);
        auto tracks = MyMusic::All();
        auto track = std::ranges::find(tracks, name, &MyMusic::id);
        // Rename refuses a name that is taken. The box then stays open for another try.
        if (track != tracks.end() && !(*track)->Rename(clean)) {
            Toast::Show(Toast::Type::Warning, Localization::Get("CC_EDITOR_AUDIO_TITLE_SAME"));
            return;
        }
        box->Close(clean);
        // By now the files have their new name, whether or not the popup is still there; only its
        // list is left to do.
        if (!self) return;
        if (self->heard_ && self->heard_->id == name) self->StopAudio();
        self->ListMyMusic();
    };
    box->Open();
}

engine::Routine DecoMusicPresenter::Delete(engine::Ref<DecoMusicPresenter> self, std::string name) {
    bool isSure =
        co_await MessageBox::Ask("", Localization::Get("CC_COMMON_DELETE"),
                                 Localization::Get("COMMON_CONFIRM"), Localization::Cancel());
    if (!isSure) co_return;
    // Clears heard_ too, so the list comes back with no row selected. Another track that is heard
    // plays on and stays selected.
    if (self->heard_ && self->heard_->id == name) self->StopAudio();
    self->guideBoxManager->CloseToolTip();
    for (const auto& track : MyMusic::All()) {
        if (track->id == name) track->RemoveFiles();
    }
    self->ListMyMusic();
}
