#include "module/app/regional-ugc-facecode/facecode/FaceCodeController.h"

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/device/Device.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/catalogue/ShellQuestion.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/base/StopwatchLogger.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/regional-vlog/maker/DovdovController.h"
#include "module/app/regional-vlog/service/DDAnalyticsManager.h"

ENGINE_COMPONENT(QuveloHesparo::FaceCodeController, "QuveloHesparo.FaceCodeController", roleToggle,
                 myRoleToggle, rolePage, myRolePage)

namespace QuveloHesparo {

namespace {

/// The former value for what can't be had.
template <typename T>
engine::RoutineOf<T> Load(std::string step, engine::Answer<T> answer, T former) {
    Quvelo::StopwatchLogger watch(step);
    auto result = co_await answer;
    if (!result) engine::Log::Warning(step + " error " + result.Error().text);
    co_return result ? std::move(*result) : std::move(former);
}

}  // namespace

FaceCodeController* FaceCodeController::Instance() {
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

void FaceCodeController::Close() { DovdovController::ReturnToQuvelo(); }

void FaceCodeController::OnStart() {
    PopupBase::OnStart();
    Tell("facecode.start");
    roleToggle->changed.Add(*this, [this](bool isOn) { ShowPage(!isOn); });
    roleToggle->SetOn(true);
    Start(InitializeData());
}

void FaceCodeController::ShowPage(bool isMine) {
    rolePage->SetActive(!isMine);
    myRolePage->SetActive(isMine);
    if (isLoaded_) Tell(isMine ? "facecode.my" : "facecode.home");
}

/// One after the other, as soon as there is a network.
engine::Routine FaceCodeController::InitializeData() {
    co_await engine::Until([] { return engine::Device::Now().network != engine::Network::None; });
    using Service = DovServiceManager;
    IsCreator = co_await Load("InitIsCreatorData", Service::GetIsCreatorRequest(), IsCreator);
    {
        auto loading = Loading::Create();
        RoleSchedule = co_await Load("GetFaceSaveSchedule", Service::GetFaceSaveScheduleRequest(),
                                     RoleSchedule);
    }
    MyInfoData = co_await Load("InitMyInfoData", Service::GetFaceMyInfoRequest(), MyInfoData);
    TagList = co_await Load("InitTagList", Service::GetFaceTagListRequest(), TagList);
    auto mine = co_await Load("InitMyListData", Service::GetFaceMyListRequest(),
                              DovServiceManager::Page{.records = MyList});
    MyList = std::move(mine.records);
    PostureList =
        co_await Load("InitPostureListData", Service::GetFaceBoothListRequest(), PostureList);
    isLoaded_ = true;
    changed.Raise();
    Tell("facecode.home");
}

engine::Answer<> FaceCodeController::RefreshMyRole() { return AnswerOf(LoadMyList()); }

engine::RoutineOf<engine::Result<>> FaceCodeController::LoadMyList() {
    engine::Ref<FaceCodeController> self(*this);
    auto mine = co_await DovServiceManager::GetFaceMyListRequest();
    if (!mine) co_return mine.Error();
    if (!self) co_return engine::Error::Cancelled();
    MyList = std::move(mine->records);
    changed.Raise();
    co_return engine::Nothing{};
}

}  // namespace QuveloHesparo
