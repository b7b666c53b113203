/*
 * Shows the templates of a tag as films on pages that are swiped. RefreshView empties a page,
 * fills in its texts and starts to prepare its film, also on pages beside the one in front. Only
 * the active page waits for the film with a loading sign, plays it and tells the user of a
 * failure; OnActive takes up whatever state the film has reached by then, and OnDeactive ends the
 * wait. The player's prepared event and the waiting routine meet in hasFailed_ and in the player's
 * own state. Closing the popup also cancels a making that is under way.
 */
#include "module/app/regional-vlog/maker/VlogPreviewController.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.API/QuveloAnalyticsExtensions.h"
#include "module/QUVELO.API/QuveloAnalyticsKey.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.Common/text/Strings.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/regional-vlog/service/DDAnalyticsManager.h"

ENGINE_COMPONENT(QuveloHesparo::PreviewVideoTemplete, "QuveloHesparo.PreviewVideoTemplete",
                 videoPlayer, videoImage, pauseIcon, uploaderNameTex, templeteNameTex,
                 templeteInfoTex, followText, makeBut)
ENGINE_CALLS(QuveloHesparo::PreviewVideoTemplete, OnVideo, AddFollow, Make)
ENGINE_COMPONENT(QuveloHesparo::VlogPreviewPager, "QuveloHesparo.VlogPreviewPager")
ENGINE_COMPONENT(QuveloHesparo::VlogPreviewController, "QuveloHesparo.VlogPreviewController", pager)

namespace QuveloHesparo {

namespace {

// Null for a template of the other kind and for an empty one, so callers can test the result
// instead of the kind.
const VLogContent* Ours(const VLogController::Template& shown) {
    return dynamic_cast<const VLogContent*>(shown.get());
}
const PelkContent* Pelks(const VLogController::Template& shown) {
    return dynamic_cast<const PelkContent*>(shown.get());
}

/// The product's own statistics hear of it outside of China.
void TellProduct(const char* event, const QuveloAnalyticsExtensions::Parameters& parameters) {
    constexpr int allSinks = 255;
    if (QuveloRuntimeSettings::Active().IsChina()) return;
    QuveloAnalyticsExtensions::SendAnalytics(event, parameters, allSinks);
}

}  // namespace

// --- A page ----------------------------------------------------------------------------------------

void PreviewVideoTemplete::OnCreate() {
    videoPlayer->prepared.Add(*this, [this](const std::string& error) { VideoPrepared(error); });
    videoPlayer->ended.Add(*this, [this] {
        SetPlaying(false);
        videoPlayer->Seek(0);  // the next tap shows it again
    });
    // The film is fitted anew when the page changes its size; without a picture FitFilm does
    // nothing.
    engine::Watch(
        *this, [this] { return engine::UiRect::Of(Object()).Size(); },
        [this](engine::Vector2) { FitFilm(); });
}

// Empty for a page without a template and for one of Pelk.
std::string PreviewVideoTemplete::UserId() const {
    const VLogContent* ours = Data() ? Ours(*Data()) : nullptr;
    return ours ? ours->uperCode : "";
}

void PreviewVideoTemplete::RefreshView() {
    // What was begun for the last template ends first, else its answer or its message could turn
    // up on this page.
    creator_.Clear();
    waiting_.Stop();
    videoPlayer->Stop();
    videoImage->texture = {};
    // Black while there is no picture; VideoPrepared sets it to white, which shows the film in its
    // own colours.
    videoImage->color = {0, 0, 0, 1};
    followText->Object().Parent()->SetActive(false);
    for (const auto& label : {uploaderNameTex, templeteNameTex, templeteInfoTex}) label->text = "";
    if (!Data() || !*Data()) return;
    templeteNameTex->text = (*Data())->baseName;
    if (const PelkContent* pelk = Pelks(*Data())) uploaderNameTex->text = "@" + pelk->nickname;
    if (Ours(*Data())) AskCreator();
    ShowInfo();
    LoadVideoClip();
}

void PreviewVideoTemplete::AskCreator() {
    const QuveloUserInfo& me = QuveloUserInfo::Instance();
    // The user's own templates may carry either id, in any case of letters. They count as
    // followed, which hides the button.
    for (const std::string& own : {me.userId, me.characterId}) {
        if (engine::Text::Equal(own, UserId(), engine::LetterCase::Any))
            return ShowCreator(me.name, true);
    }
    auto* maker = VLogController::Instance();
    if (!maker) return;
    creator_.Ask(maker->GetCreator(UserId()), [this](const engine::Result<QuveloUserInfo>& user) {
        if (!user) engine::Log::Warning(user.Error().text);
        // Without an answer the user counts as followed, so no button is offered while the true
        // state is unknown.
        ShowCreator(user && !user->name.empty() ? user->name : "QUVELO",
                    !user || user->isFollowing);
    });
}

void PreviewVideoTemplete::ShowCreator(const std::string& name, bool isFollowing) {
    constexpr int width = 28;
    uploaderNameTex->text = "@" + TextExtension::SubStringByteWithPostfix(name, width, "...");
    followText->text = Localization::Get("FRIENDS_FOLLOW");
    followText->Object().Parent()->SetActive(!isFollowing);
    // AddFollow switches the button off after a success, and the page may show another user since.
    followText->Object().Parent()->Get<engine::Button>()->interactable = true;
}

/// Guides are watched, not made.
void PreviewVideoTemplete::ShowInfo() {
    bool isGuide = engine::Text::Upper((*Data())->baseTag) == "GUIDE";
    templeteInfoTex->Object().SetActive(!isGuide);
    makeBut->SetActive(!isGuide);
    // Half a second is rounded in two ways: 12.5 gives 12 for Pelk's templates, where halves go to
    // the even number, and 13 for ours, where they go away from zero.
    auto show = [this](float seconds, int clips) {
        templeteInfoTex->text = Localization::Get("COMMON_RESTTIME_SEC", int(seconds)) + " " +
                                Localization::Get("VLOG_FRAGMENT", clips);
    };
    if (const PelkContent* pelk = Pelks(*Data())) {
        show(engine::RoundEven(pelk->duration), pelk->mediaCount);
    } else if (videoPlayer->Prepared()) {
        // Our templates name their clips in one text, parted by commas: "a,b,c" makes 3. The
        // length comes from the player, so this line stays empty until VideoPrepared calls again.
        auto clips = int(engine::Text::Split(Ours(*Data())->videoId, ',').size());
        show(engine::RoundAway(videoPlayer->Length()), clips);
    }
}

// --- Its film --------------------------------------------------------------------------------------

void PreviewVideoTemplete::LoadVideoClip() {
    // Resets hasFailed_ before it prepares the film, since the event may set it and WaitForVideo
    // goes by it. A page that isn't active prepares silently; OnActive starts its wait later.
    const VLogContent* ours = Ours(*Data());
    hasFailed_ = false;
    videoPlayer->url = ours ? VLogController::GetVideoURL(ours->previewUrl, true)
                            : Pelks(*Data())->previewVideoPath;
    videoPlayer->Prepare();
    if (isActived) waiting_ = Start(WaitForVideo());
}

engine::Routine PreviewVideoTemplete::WaitForVideo() {
    const bool isPelks = Pelks(*Data()) != nullptr;
    // In real seconds; one of Pelk gets twice the time.
    double end = engine::Time::Real() + (isPelks ? 10 : 5);
    {
        // Lives only in this block, so the loading sign is gone before a message is shown.
        auto loading = Loading::Create();
        co_await engine::Until(
            [&] { return videoPlayer->Prepared() || hasFailed_ || engine::Time::Real() >= end; });
    }
    // Asked before Prepared, as a film without a picture counts as failed even if the player has
    // prepared it.
    if (hasFailed_) co_return VLogController::ShowErrorMsgBox();
    if (videoPlayer->Prepared()) co_return SetPlaying(true);
    bool tries = co_await MessageBox::Ask(
        Localization::Get("ALERT_NETWORK_TITLE"),
        Localization::Get(isPelks ? "VLOG_TRY_AGAIN" : "COMMON_ERROR_NETWORK_OCCURED"),
        isPelks ? Localization::Get("COMMON_RETRY") : Localization::OK(), Localization::Cancel());
    // Must stay the last step: on an active page it puts a new wait into waiting_, the handle that
    // holds this routine.
    if (tries) LoadVideoClip();
}

// An error and a film without a picture both count as failed. A film that comes after the wait has
// run out is shown but doesn't start; a tap plays it.
void PreviewVideoTemplete::VideoPrepared(const std::string& error) {
    // Whoever waits for it tells the user.
    hasFailed_ = !error.empty() || !videoPlayer->Picture();
    if (hasFailed_) return engine::Log::Warning("url error " + videoPlayer->url);
    videoImage->texture = videoPlayer->Picture();
    videoImage->color = {1, 1, 1, 1};
    FitFilm();
    ShowInfo();
}

/// All of it is seen, also when the screen is wide.
void PreviewVideoTemplete::FitFilm() {
    if (!videoImage->texture) return;
    const engine::Vector2 page = engine::UiRect::Of(Object()).Size();
    const engine::Vector2 film(videoImage->texture->Width(), videoImage->texture->Height());
    // The smaller factor wins: a film of 1080 by 1920 on a page of 400 by 800 becomes 400 by 711.
    const engine::Vector2 size = glm::round(film * std::min(page.x / film.x, page.y / film.y));
    engine::UiRect& rect = engine::UiRect::Of(videoImage->Object());
    rect.SetSize(size);
    // Clear of the button below, where the screen has room for it.
    constexpr float most = 19;
    // Half of the free height, 19 at most: 89 left over would give 44.5 and become 19, while 9
    // left over gives 4.5.
    rect.SetPosition({0, std::clamp((page.y - size.y) / 2, 0.0F, most)});
}

// Icon and player change together here, so use this rather than the player's own Play and Pause.
void PreviewVideoTemplete::SetPlaying(bool isPlaying) {
    pauseIcon->SetActive(!isPlaying);
    isPlaying ? videoPlayer->Play() : videoPlayer->Pause();
}

void PreviewVideoTemplete::OnVideo() {
    if (videoPlayer->Prepared()) SetPlaying(!videoPlayer->Playing());
}

// A prepared film starts from its beginning, a failed one is loaded again, and one whose wait is
// over or never began is waited for without a new load. A wait that still runs is left alone.
void PreviewVideoTemplete::OnActive() {
    SwipeablePageView::OnActive();
    if (!Data() || !*Data()) return;
    if (videoPlayer->Prepared()) {
        videoPlayer->Seek(0);
        SetPlaying(true);
    } else if (hasFailed_) {
        LoadVideoClip();
    } else if (waiting_.Done()) {
        waiting_ = Start(WaitForVideo());
    }
    const VLogContent* ours = Ours(*Data());
    if (!ours) return;
    TellProduct(QuveloAnalyticsKey::EVENT_KEY_TEMPLATE_SELECT,
                {{"place", "template_list"}, {"templateId", ours->templateId}});
    engine::Json arguments = engine::Json::Object();
    arguments.Set("templateId", ours->templateId).Set("place", ours->tag);
    DDAnalyticsManager::SendAnalytics("vlog", "vlog.template.swipe", arguments);
}

void PreviewVideoTemplete::OnDeactive() {
    SwipeablePageView::OnDeactive();
    // Else the loading sign or a message of this page could come up over the next one.
    waiting_.Stop();
    SetPlaying(false);
}

void PreviewVideoTemplete::AddFollow() {
    auto* maker = VLogController::Instance();
    const VLogContent* ours = Data() ? Ours(*Data()) : nullptr;
    if (!maker || !ours || !VLogController::InternetReachable()) return;
    // Sent before the service answers, so these events count taps and not successful follows.
    TellProduct(QuveloAnalyticsKey::EVENT_KEY_FOLLOW, {{"place", "template"}});
    engine::Json arguments = engine::Json::Object();
    arguments.Set("templateId", ours->templateId).Set("maker", ours->uperCode);
    DDAnalyticsManager::SendAnalytics("vlog", "vlog.follow", arguments.Set("place", ours->tag));
    // The user is copied because the page may show another template when the answer comes. After a
    // failure nothing changes, and the button can be tapped again.
    maker->Follow(ours->uperCode).Then(*this, [this, user = UserId()](const auto& result) {
        if (!result) return;
        // The pages beside this one are filled already.
        for (auto* page : Object().Parent()->GetAllBelow<PreviewVideoTemplete>(true))
            if (page != this && page->UserId() == user) page->AskCreator();
        if (user != UserId()) return;
        // ShowCreator would hide the button of someone who is followed; here it stays in sight
        // with new words and takes no more taps.
        followText->text = Localization::Get("FRIENDS_FOLLOWING");
        followText->Object().Parent()->Get<engine::Button>()->interactable = false;
    });
}

void PreviewVideoTemplete::Make() {
    auto* maker = VLogController::Instance();
    if (!maker || !Data() || !*Data()) return;
    // Else the film would go on beneath whatever opens now.
    SetPlaying(false);
    if (const PelkContent* pelk = Pelks(*Data())) return maker->ShowPelkImportUI(*pelk);
    // Relies on each template being either one of Pelk or ours; a third kind would give null here.
    maker->MakeTemplate(*Ours(*Data()));
}

// --- All of them -----------------------------------------------------------------------------------

void VlogPreviewPager::InitData(std::vector<VLogController::Template> templates, int current) {
    // Stored before the page is set, since the pager reads its pages through GetData. If the index
    // stays the same, as when the first template of another tag is opened, only a forced reload
    // brings in the new list.
    templates_ = std::move(templates);
    current == CurrentPageIndex() ? ForceReloadData() : SetCurrentPageIndex(current);
}

void VlogPreviewController::Show(std::vector<VLogController::Template> templates, int current) {
    Open();
    pager->InitData(std::move(templates), current);
}

/// Else a film would open later, over whatever the user looks at by then.
void VlogPreviewController::OnClosing() {
    PopupBase::OnClosing();
    if (auto* maker = VLogController::Instance()) maker->CancelMaking();
}

}  // namespace QuveloHesparo
