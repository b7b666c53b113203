/*
 * Runs the screen of video templates: tags over pages of templates, banners, and the way into the
 * preview and the making of a film. OnStart calls Ask, which starts the banners, the tags and the
 * creator's check side by side. Load fills tags_, and until then no tag can be chosen, whether by
 * a tap, a link or a banner. Lists of templates and their makers go through Remember, so that
 * pages can ask as often as they like. Coroutines that may outlive the screen hold a Ref and look
 * at it after each wait.
 */
#include "module/app/regional-vlog/maker/VLogController.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/device/Device.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/catalogue/ShellQuestion.h"
#include "module/QUVELO.API/session/FollowRequests.h"
#include "module/QUVELO.API/session/ProfileRequests.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/QUVELO.GUI/shapes/RoundedRectangleButton.h"
#include "module/app/application/Links.h"
#include "module/app/bridge/NativeProxyService.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/regional-vlog/maker/DovdovController.h"
#include "module/app/regional-vlog/maker/VLogFiles.h"
#include "module/app/regional-vlog/maker/VlogPreviewController.h"
#include "module/app/regional-vlog/maker/VlogTemplatePager.h"
#include "module/app/regional-vlog/service/DDAnalyticsManager.h"
#include "module/app/regional-vlog/service/RegionalService.h"
#include "module/app/regional-vlog/service/VLogServer.h"

ENGINE_COMPONENT(QuveloHesparo::VLogController, "QuveloHesparo.VLogController", bannerPanel,
                 bannerItem, tagBar, templateView, ugcBtn)
ENGINE_CALLS(QuveloHesparo::VLogController, OpenUGC)

using namespace Quvelo::Services;

namespace QuveloHesparo {

namespace {

using Template = VLogController::Template;
using engine::LetterCase;
using engine::Text;

/// Lists show both kinds alike.
template <typename T>
engine::RoutineOf<engine::Result<std::vector<Template>>> Share(
    engine::Answer<std::vector<T>> answer) {
    // Both kinds of content go behind pointers to a common type, so T has to convert to it. Copies
    // of the list then share the same objects, and each object remains the T it was made as.
    auto templates = co_await answer;
    if (!templates) co_return templates.Error();
    std::vector<Template> shared;
    for (T& each : *templates) shared.push_back(std::make_shared<T>(std::move(each)));
    co_return shared;
}

// The id is taken by value, as a reference might be gone when the coroutine goes on after its
// wait. A request that succeeds without a user counts as an error too, so whoever gets a value
// here has a user.
engine::RoutineOf<engine::Result<QuveloUserInfo>> AskCreator(std::string userId) {
    auto request = co_await QuveloServiceManager::GetVisitUser(std::move(userId), true);
    if (!request.isSuccess() || !request.Value())
        co_return engine::Error{"get follow info network error"};
    co_return *request.Value();
}

// Asks once for a key while the answer is on its way or good. Two calls for HOT in a row share one
// request; if that fails, the next call asks again and replaces it. A good answer has no end of
// its own: it stays until the map is cleared or the entry is overwritten.
template <typename T, typename Ask>
T Remember(std::map<std::string, T>& answers, const std::string& key, Ask ask) {
    auto known = answers.find(key);
    // The order counts: Get is reached just when the answer is Ready.
    bool isGood = known != answers.end() && (!known->second.Ready() || known->second.Get());
    if (!isGood) known = answers.insert_or_assign(key, ask()).first;
    return known->second;
}

engine::Global<bool> isShowErrorMsg;

}  // namespace

VLogController* VLogController::Instance() { return engine::Scenes::First<VLogController>(); }

void VLogController::OnCreate() {
    DDAnalyticsManager::SendAnalytics("vlog", "vlog.start");
    VLogFiles::AutoClearCache();
    bannerPanel->SetActive(false);
    bannerItem->Object().SetActive(false);
    // This listener and the next form a circle: a chosen tab turns the page, and a turned page
    // chooses the tab. It ends in OnSelectTag, which returns at once for the index that tag_
    // already has.
    tagBar->SelectedIndexChanged.Add(*this, [this] { OnSelectTag(tagBar->SelectedIndex()); });
    templateView->activePageChanged.Add(
        *this, [this](SwipeablePageViewBase&, int page) { tagBar->SetSelectedIndex(page); });
    NativeProxyService::CloseAllEvent().Add(*this, [this] { OnLeave(); });
}

void VLogController::OnStart() {
    PopupBase::OnStart();
    Ask();
}

// Runs again when the user presses the button on a page whose tags have failed. Whatever is
// started here must therefore bear a second run, as ShowBanners does by returning when its panel
// is already up.
void VLogController::Ask() {
    VLogServer::LoadBannerList().Then(
        *this, [this](const auto& banners) { ShowBanners(banners.ValueOr({})); });
    Start(Load());
    engine::Dispatcher::Start(CheckUGC(*this), *this);
}

// The screen may be closed while the service is asked, hence the Ref, which is tested before the
// button is touched. A "no" leaves the button as it was.
engine::Routine VLogController::CheckUGC(engine::Ref<VLogController> self) {
    bool isCreator = co_await VLogServer::CheckIsUGC();
    if (isCreator && self) self->ugcBtn->SetActive(true);
}

/// It stands higher, so it is known by its name alone.
void VLogController::OpenUGC() {
    auto* made = TemplateFactory::Instantiate("UGC");
    auto* editor = made ? dynamic_cast<PopupBase<bool>*>(made->Get<Popup>()) : nullptr;
    if (!editor) return;
    editor->TryOpen();
    editor->OnPopupClosed()->Add(*this, [this] {
        // What was published or deleted there may be among them.
        templates_.clear();
        // The reload comes after the clearing; in the other order the pages could be filled from
        // the lists that were kept.
        templateView->ReloadData();
    });
}

void VLogController::OnLeave() { DovdovController::ReturnToQuvelo(); }

engine::Routine VLogController::Load() {
    auto& page = dynamic_cast<VlogTemplatePage&>(*templateView->ActivePage());
    page.TellWhyEmpty(Arrival::Waits, {});
    auto result = co_await VLogServer::LoadTagList();
    // A failure gives the page a way to ask again, whereas an empty list of tags, below, counts as
    // an answer and gets none. Both leave tags_ as it was.
    if (!result) co_return page.TellWhyEmpty(Arrival::HasFailed, [this] { Ask(); });
    if (result->empty()) co_return page.TellWhyEmpty(Arrival::HasCome, {});
    tags_ = std::move(*result);
    std::vector<std::string> names;
    for (const VLogTagInfo& tag : tags_) names.push_back(tag.tagName);
    tagBar->SetKeywords(std::move(names));
    co_await engine::NextFrame{};
    // Fetched after the waits: the pointer leads into the scene's own link_, so it isn't carried
    // across a co_await.
    const auto* link = DovdovController::Link();
    // TagOf gives -1 for a link without a known tag, and the first tag is taken then.
    int tag = std::max(link ? TagOf(*link) : 0, 0);
    tagBar->SetSelectedIndex(tag);
    // Called directly as well, in case the bar tells of no change because it already stood at this
    // index. If it did tell, tag_ is set by now and this call returns at once.
    OnSelectTag(tag);
    // The first page was bound before there were tags.
    if (tag == 0) templateView->ForceReloadData();
    if (link) OpenTarget(*link);
}

// --- Banners and links -----------------------------------------------------------------------------

void VLogController::ShowBanners(const std::vector<VLogBannerInfo>& banners) {
    // Who has asked twice may get them twice.
    if (banners.empty() || bannerPanel->Active()) return;
    bannerPanel->SetActive(true);
    for (const VLogBannerInfo& banner : banners) {
        // bannerItem is the mould and stays hidden. Its copies stand beside it under the same
        // parent and are switched on one by one.
        auto& shown = engine::Instantiate(bannerItem->Object(), bannerItem->Object().Parent());
        shown.SetActive(true);
        auto& button = *shown.Get<RoundedRectangleButton>();
        TextureDownloaderExtensions::SetTextureFromUrl(button, banner.urlImage());
        // The banner is captured by value, since the list it comes from won't be there when
        // somebody clicks.
        button.OnClicked.Add(*this, [this, banner] { OnBanner(banner); });
    }
}

void VLogController::OnBanner(const VLogBannerInfo& banner) {
    engine::Json arguments = engine::Json::Object();
    arguments.Set("bgOrder", banner.bgOrder).Set("name", banner.name).Set("id", banner.id);
    DDAnalyticsManager::SendAnalytics("vlog", "vlog.banner.click", arguments);
    // Some are written without what comes before the host.
    size_t query = Text::Lower(banner.urlLink).find("dovdov?tagname");
    if (query == std::string::npos) return OpenLink(banner.urlLink);
    auto url = engine::Url::Parse("quvelo://" + banner.urlLink.substr(query));
    if (url) OpenTarget(HttpUtility::GetQueryStrings(*url));
}

// What doesn't parse or has a scheme outside the list is dropped without a word.
void VLogController::OpenLink(const std::string& url) {
    static constexpr std::string_view schemes[] = {"https", "http", "quvelo"};
    auto parsed = engine::Url::Parse(url);
    if (parsed && std::ranges::find(schemes, parsed->Scheme()) != std::end(schemes))
        Links::OpenWithUrl(url, true);
}

// Compares with the tag itself and not with the tagName that the bar shows, although the link
// calls it tagName. -1 stands both for a link without one and for a tag that isn't there, so also
// for any tag before Load has filled tags_.
int VLogController::TagOf(const HttpUtility::QueryStrings& link) const {
    auto name = link.find("tagName");
    if (name == link.end()) return -1;
    auto tag = std::ranges::find_if(tags_, [&](const VLogTagInfo& each) {
        return Text::Equal(each.tag, name->second, LetterCase::Any);
    });
    return tag == tags_.end() ? -1 : int(tag - tags_.begin());
}

void VLogController::OpenTarget(const HttpUtility::QueryStrings& link) {
    int tag = TagOf(link);
    if (tag < 0) return;
    tagBar->SetSelectedIndex(tag);
    // The tag goes on as the service spells it, not as the link does. GetTemplates keeps lists by
    // the exact text, so "friends" beside "Friends" would be asked for a second time.
    if (auto id = link.find("templatedId"); id != link.end())
        ShowPreviewUI(tags_[size_t(tag)].tag, id->second);
}

// --- Templates -------------------------------------------------------------------------------------

void VLogController::OnSelectTag(int index) {
    // A negative index turns into a huge one by the cast, so a single comparison refuses both -1
    // and whatever lies past the end. Without tags everything is refused.
    if (index == tag_ || size_t(index) >= tags_.size()) return;
    tag_ = index;
    const VLogTagInfo& tag = tags_[size_t(index)];
    auto tell = [](const std::string& place) {
        engine::Json arguments = engine::Json::Object();
        DDAnalyticsManager::SendAnalytics("vlog", "vlog.tab.select", arguments.Set("place", place));
    };
    tell(tag.tagName);
    if (tag.tag == "Pelk") tell(tag.tag);
    templateView->SetCurrentPageIndex(index);
    using Quvelo::UI::CollectionView;
    constexpr float middle = 0.5F;
    constexpr float seconds = 0.2F;
    tagBar->Object().Get<CollectionView>()->JumpToDataIndex(
        index, middle, middle, true, CollectionView::TweenType::easeInOutQuad, seconds);
}

engine::Answer<std::vector<Template>> VLogController::GetTemplates(const std::string& tag) {
    return Remember(templates_, tag, [&tag] {
        if (tag == "Pelk") return AnswerOf(Share(VLogServer::LoadTemplateListPelk()));
        return AnswerOf(Share(VLogServer::LoadTemplateList(tag)));
    });
}

void VLogController::ShowPreviewUI(const std::string& tag, const std::string& templateId) {
    if (!InternetReachable()) return;
    // Shared, so that copies of the callback hold one and the same scope. It is disposed of first
    // thing in the callback, before the ways out for a failed list or an unknown id.
    auto loading = std::make_shared<Loading::LoadingScope>(Loading::Create());
    GetTemplates(tag).Then(*this, [loading, templateId](const auto& templates) {
        loading->Dispose();
        if (!templates) return;
        auto chosen = std::ranges::find(*templates, templateId,
                                        [](const Template& each) { return each->baseId; });
        if (chosen == templates->end()) return;
        auto* preview = TemplateFactory::Instantiate<VlogPreviewController>();
        if (!preview) return;
        // The whole list goes along with the place in it, so that the preview can move on to the
        // neighbours: the second of three templates is opened with 1.
        preview->Show(*templates, int(chosen - templates->begin()));
        engine::Json arguments = engine::Json::Object();
        arguments.Set("templateId", templateId).Set("place", (*chosen)->baseTag);
        DDAnalyticsManager::SendAnalytics("vlog", "vlog.template.select", arguments);
    });
}

// --- Making one ------------------------------------------------------------------------------------

void VLogController::MakeTemplate(VLogContent content) {
    // making_ is asked first, because InternetReachable shows a message when there is no network.
    // A press during a running film thus does nothing at all.
    if (making_.Done() && InternetReachable()) making_ = Start(Making(std::move(content)));
}

// --- Their makers ----------------------------------------------------------------------------------

engine::Answer<QuveloUserInfo> VLogController::GetCreator(const std::string& userId) {
    return Remember(creators_, userId, [&userId] { return AnswerOf(AskCreator(userId)); });
}

engine::Answer<> VLogController::Follow(std::string userId) {
    return AnswerOf(AddFollow(std::move(userId)));
}

engine::RoutineOf<engine::Result<>> VLogController::AddFollow(std::string userId) {
    auto loading = Loading::Create();
    engine::Ref<VLogController> self(*this);
    auto request = co_await QuveloServiceManager::AddFollow(userId, false);
    if (!request.isSuccess()) co_return engine::Error{request.ErrorMessage(), request.Status()};
    auto known = self ? creators_.find(userId) : creators_.end();
    if (self && known != creators_.end() && known->second.Ready() && known->second.Get()) {
        // Changes a copy and puts it in the place of the kept answer, so that later calls of
        // GetCreator say isFollowing without a new request. An answer that is still on its way or
        // has failed is left alone.
        QuveloUserInfo creator = *known->second.Get();
        creator.isFollowing = true;
        known->second = engine::Answer<QuveloUserInfo>(std::move(creator));
    }
    co_return engine::Nothing{};
}

// --- The network -----------------------------------------------------------------------------------

bool VLogController::InternetReachable() {
    // This is what the device knows of its connection, not whether the service answers, so callers
    // still have to handle failures. The message is shown here, and a caller that gets false can
    // simply return.
    bool isReachable = engine::Device::Now().network != engine::Network::None;
    if (!isReachable) Toast::Show(Toast::Type::Error, Localization::Get("COMMON_ERROR_NETWORK"));
    return isReachable;
}

void VLogController::ShowErrorMsgBox() { engine::Dispatcher::Start(ShowingErrorMsgBox()); }

engine::Routine VLogController::ShowingErrorMsgBox() {
    if (*isShowErrorMsg) co_return;
    // The flag is lowered by the destructor, so every way out of the coroutine does it, also the
    // one where no box could be made. A flag left up would keep the message from ever showing
    // again.
    struct Shown {
        Shown() { *isShowErrorMsg = true; }
        ~Shown() { *isShowErrorMsg = false; }
    } shown;
    auto* box =
        MessageBox::ShowMessageBox(Localization::Get("VLOG_NETWORK_ERROR"),
                                   Localization::Get("VLOG_NETWORK_RETRY"), Localization::OK());
    if (!box) co_return;
    // Whoever is led elsewhere meanwhile, by a link or by logging out, isn't led back.
    auto isAccepted = std::make_shared<bool>(false);
    box->OnPopupClosed()->Add(*box, [box, isAccepted] { *isAccepted = box->Result; });
    co_await box->Open();
    if (*isAccepted) Links::OpenWithUrl("quvelo://dovdov?module=VLog", true);
}

std::string VLogController::GetVideoURL(const std::string& fileName, bool isPreview) {
    return VLogFiles::Find(isPreview ? VLogFiles::Kind::Preview : VLogFiles::Kind::Template,
                           fileName);
}

}  // namespace QuveloHesparo
