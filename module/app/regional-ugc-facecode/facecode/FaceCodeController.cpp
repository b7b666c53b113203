/*
 * Holds what the screen knows of the user's faces and rights, and opens the popups that work on
 * them. OnStart links tabs and pages, then InitializeData asks the service step by step, fills the
 * public fields and raises `changed` for whoever shows them. Later RefreshMyRole and Forget alter
 * only the user's own part and raise it again. Making a face waits for both the service's
 * permission and the first load. Routine handles keep loading and creating from running twice,
 * while a refresh replaces the one before it. The static helpers serve the popups with checks,
 * messages and statistics.
 */
#include "module/app/regional-ugc-facecode/facecode/FaceCodeController.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/device/Device.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO.API/catalogue/ShellQuestion.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/base/StopwatchLogger.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/regional-ugc-facecode/facecode/FaceCodeEntry.h"
#include "module/app/regional-ugc-facecode/facecode/FaceCodePages.h"
#include "module/app/regional-ugc-facecode/facecode/FaceCodePreviewController.h"
#include "module/app/regional-ugc-facecode/facecode/FaceCodeUGC.h"
#include "module/app/regional-ugc-facecode/facecode/FaceCreatePanel.h"
#include "module/app/regional-ugc-facecode/facecode/FaceMorePanel.h"
#include "module/app/regional-vlog/maker/DovdovController.h"
#include "module/app/regional-vlog/service/DDAnalyticsManager.h"

ENGINE_COMPONENT(QuveloHesparo::FaceCodeController, "QuveloHesparo.FaceCodeController", roleToggle,
                 myRoleToggle, pager)
ENGINE_CALLS(QuveloHesparo::FaceCodeController, Create, EnterCode, OpenCreatorCenter)

namespace QuveloHesparo {

namespace {

/// The former value for what can't be had.
template <typename T>
engine::RoutineOf<T> Load(std::string step, engine::Answer<T> answer, T former) {
    Quvelo::StopwatchLogger watch(step);
    auto result = co_await answer;
    // A failure is logged and goes no further, so one missing answer doesn't end the chain of
    // loads in InitializeData.
    if (!result) engine::Log::Warning(step + " error " + result.Error().text);
    co_return result ? std::move(*result) : std::move(former);
}

}  // namespace

FaceCodeController* FaceCodeController::Instance() {
    // Looked up at each call instead of being stored, so callers have to check for null each time.
    return engine::Scenes::First<FaceCodeController>();
}

void FaceCodeController::Tell(const std::string& event, const std::string& faceCode,
                              const std::string& place) {
    engine::Json arguments = engine::Json::Object();
    if (!faceCode.empty()) arguments.Set("facecodeid", faceCode);
    if (!place.empty()) arguments.Set("place", place);
    arguments.Set("userid", QuveloUserInfo::Instance().userId);
    DDAnalyticsManager::SendAnalytics("facecode", event, std::move(arguments));
}

void FaceCodeController::OnLeave() { DovdovController::ReturnToQuvelo(); }

void FaceCodeController::OnStart() {
    PopupBase::OnStart();
    Tell("facecode.start");
    ConnectPages();
    LoadAgain();
}

void FaceCodeController::LoadAgain() {
    // Does nothing while a load is still running. The very first load relies on a handle that was
    // never started counting as done.
    if (loading_.Done()) loading_ = Start(InitializeData());
}

/// Tabs turn the pages, and pages the tabs.
void FaceCodeController::ConnectPages() {
    // Set before the handler is added, so that this first state doesn't turn a page.
    roleToggle->SetOn(true);
    roleToggle->changed.Add(*this, [this](bool isOn) {
        // Page 0 belongs to roleToggle, page 1 to the user's own faces. Turned on while page 1 is
        // current, it goes back; turned off while page 0 is current, it goes on. In the other
        // cases the pager already stands on the right page, as after a swipe, and turning again
        // would overshoot.
        if (pager->CurrentPageIndex() == (isOn ? 1 : 0)) {
            isOn ? pager->PrevPage() : pager->NextPage();
        } else {
            // It may be turning away from there.
            pager->UpdateContents(false);
        }
        // Silent until the load is through, as InitializeData tells of the home page itself.
        if (isLoaded_) Tell(isOn ? "facecode.home" : "facecode.my");
    });
    // A swipe arrives here and sets the tab, which runs the handler above if that changes
    // roleToggle. Only roleToggle is listened to: its going off stands for the other tab.
    pager->activePageChanged.Add(*this, [this](SwipeablePageViewBase&, int page) {
        (page == 0 ? roleToggle : myRoleToggle)->SetOn(true);
    });
}

/// One after the other, as soon as there is a network.
engine::Routine FaceCodeController::InitializeData() {
    co_await engine::Until([] { return engine::Device::Now().network != engine::Network::None; });
    using Service = DovServiceManager;
    // Marks an answer that failed. Zero wouldn't do, as it can be a real limit or a real total.
    constexpr int32_t missing = -1;
    int32_t most = missing;
    IsCreator = co_await Load("InitIsCreatorData", Service::GetIsCreatorRequest(), IsCreator);
    {
        auto loading = Loading::Create();
        most = co_await Load("GetFaceSaveSchedule", Service::GetFaceSaveScheduleRequest(), missing);
    }
    if (most != missing) RoleSchedule = most;
    MyInfoData = co_await Load("InitMyInfoData", Service::GetFaceMyInfoRequest(), MyInfoData);
    TagList = co_await Load("InitTagList", Service::GetFaceTagListRequest(), TagList);
    // The fallback carries the present list, so a failed request leaves the faces as they are, and
    // its total of -1 still shows that it failed.
    auto mine = co_await Load("InitMyListData", Service::GetFaceMyListRequest(),
                              Service::Page{.records = MyList, .total = missing});
    MyList = std::move(mine.records);
    // Needs both the limit and the list, because IsFull compares them: with neither known, 0 faces
    // against a limit of 0 would count as full. Once true it stays so, even if a later load fails,
    // since the former values are kept.
    hasMyList_ |= most != missing && mine.total != missing;
    PostureList =
        co_await Load("InitPostureListData", Service::GetFaceBoothListRequest(), PostureList);
    // Set even when some answers failed, for OpenCreatePanel waits on it. It precedes the event so
    // that listeners already see the load as finished.
    isLoaded_ = true;
    changed.Raise();
    Tell("facecode.home");
}

void FaceCodeController::RefreshMyRole() {
    // An older answer that comes later would bring back what is gone.
    refreshing_.Stop();
    refreshing_ = Start(LoadMyList());
}

void FaceCodeController::Forget(int32_t faceId) {
    // Takes the face out of the local list without asking the service, so the pages can show the
    // change at once. MyInfoData keeps its counts until the next refresh.
    std::erase_if(MyList, [faceId](const FaceMetaData& face) { return face.faceId == faceId; });
    changed.Raise();
}

engine::Routine FaceCodeController::LoadMyList() {
    // Both requests are made before the first wait, so the second needn't be held back until the
    // list has come.
    auto list = DovServiceManager::GetFaceMyListRequest();
    auto counts = DovServiceManager::GetFaceMyInfoRequest();
    auto mine = co_await list;
    // Without a list nothing changes and no event is raised. If only the counts fail, the new list
    // is still taken and the former counts stay.
    if (!mine) co_return;
    MyList = std::move(mine->records);
    MyInfoData = (co_await counts).ValueOr(MyInfoData);
    changed.Raise();
}

// --- What can be done ------------------------------------------------------------------------------

void FaceCodeController::Preview(std::string faceCode, std::optional<FaceCodeData> face,
                                 const std::string& place) {
    // A face that comes along belongs to a typed code, which FaceCodeEntry has already told to the
    // statistics under another event.
    if (!face) Tell("facecode.select", faceCode, place);
    auto* preview = TemplateFactory::Instantiate<FaceCodePreviewController>();
    if (!preview) return;
    // Code and face are handed over before Open, so that the popup has them from its start.
    preview->faceCode = std::move(faceCode);
    preview->face = std::move(face);
    preview->Open();
}

void FaceCodeController::ShowMore(FaceMetaData face) {
    auto* panel = TemplateFactory::Instantiate<FaceMorePanel>();
    if (!panel) return;
    panel->face = std::move(face);
    panel->Open();
}

void FaceCodeController::EnterCode() { PopupExtensions::OpenPopuphPage<FaceCodeEntry>(); }

void FaceCodeController::OpenCreatorCenter() { PopupExtensions::OpenPopuphPage<FaceCodeUGC>(); }

void FaceCodeController::Create() {
    // Further taps are ignored while the check or the wait for the load is still going on.
    if (creating_.Done()) creating_ = Start(OpenCreatePanel());
}

engine::Routine FaceCodeController::OpenCreatePanel() {
    if (!co_await PublishFaceCodeCheck()) co_return;
    // It shows postures, and to creators that they may publish.
    auto loading = Loading::Create();
    // Ends once the load is through, whether or not each answer could be had; without a network it
    // goes on waiting.
    co_await engine::Until([this] { return isLoaded_; });
    PopupExtensions::OpenPopuphPage<FaceCreatePanel>();
}

// --- For its popups --------------------------------------------------------------------------------

engine::RoutineOf<bool> FaceCodeController::PublishFaceCodeCheck() {
    auto loading = Loading::Create();
    auto mayKeep = co_await DovServiceManager::GetCheckFaceSaveRequest();
    // No answer and a refusal get different messages, but both end in false.
    if (!mayKeep) {
        ShowNetworkError();
    } else if (!*mayKeep) {
        Toast::Show(Toast::Type::Error, Localization::Get("FACECODE_FULL"));
    }
    co_return mayKeep && *mayKeep;
}

engine::RoutineOf<bool> FaceCodeController::CheckCanPublish(std::string itemList) {
    // Users who aren't creators pass without a lookup, and so does a call made outside of this
    // screen.
    if (!Instance() || !Instance()->IsCreator) co_return true;
    std::vector<std::string> ids = engine::Text::Split(itemList, ',');
    // Empty ids, as between the commas of "12,,15", would ask for things that don't exist.
    std::erase(ids, "");
    auto items = co_await QuveloContentsExtention::FindContentAsync(std::move(ids));
    if (!items) {
        ShowNetworkError();
        co_return false;
    }
    // A single item that is for a fixed term, expired, locked or not valid is enough to refuse the
    // whole face.
    bool canPublish = std::ranges::all_of(*items, [](const QuveloContent& item) {
        return !item.isFixedTerm && !item.isExpired && !item.isLock && item.IsValid();
    });
    if (!canPublish) Toast::Show(Toast::Type::Error, Localization::Get("FACECODE_NOT_FOR_SALE"));
    co_return canPublish;
}

void FaceCodeController::TellSubmitted(const std::string& place) {
    Tell("facecode.post.finish", {}, place);
    Toast::Show(Toast::Type::Success, Localization::Get("FACECODE_SUBMITTED"));
}

void FaceCodeController::ShowNetworkError() {
    Toast::Show(Toast::Type::Error, Localization::Get("COMMON_ERROR_NETWORK_OCCURED"));
}

}  // namespace QuveloHesparo
