/*
 * Lets the user put a booth with its avatars into each clip of a template, turns the choices into
 * picture files and opens a pelk link that names them. The slots are the shared state: the list
 * draws its cells from them, Fill replaces one, and SavePictures adds the file to each. The
 * selected index of the list tells which slot the next tapped booth goes to. Both ways out, with
 * pictures or without, run under the same routine handle, so one excludes the other. The template
 * has to be set before the page starts, because it gives the number of slots.
 */
#include "module/app/regional-vlog/pelk/PelkImportController.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/device/Device.h"
#include "engine/graphics/Camera.h"
#include "engine/ui/Mask.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/phone/QuveloNative.h"
#include "module/QUVELO.Common/settings/PhoneUser.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/application/Links.h"
#include "module/app/camera/booth/BoothMemberSelectController.h"
#include "module/app/camera/save/QuveloShareController.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/regional-vlog/maker/VLogController.h"
#include "module/app/regional-vlog/service/DDAnalyticsManager.h"

ENGINE_COMPONENT(QuveloHesparo::ImportVideosViewPelkCell, "QuveloHesparo.ImportVideosViewPelkCell",
                 cellIdentifier, canMultipleClick, icon, videoLengthTex, clearContentButton)
ENGINE_CALLS(QuveloHesparo::ImportVideosViewPelkCell, ClearVideoContent)
ENGINE_COMPONENT(QuveloHesparo::PelkImportController, "QuveloHesparo.PelkImportController",
                 cellView, cell, booths, importInfoText, nextStepBut)
ENGINE_CALLS(QuveloHesparo::PelkImportController, OnNext, Skip)

namespace QuveloHesparo {

namespace {

/// Shows exactly what the film application gets: the avatars and their surroundings, on nothing.
engine::RoutineOf<engine::Result<engine::Image>> TakePicture(VlogChoice choice) {
    auto rendering = co_await VlogBoothRenderer::RenderBooth(std::move(choice));
    if (!rendering) co_return rendering.Error();
    if (auto* camera = (*rendering)->Booth()->MainCamera()) {
        // The background is made transparent and the booth drawn once more before the picture is
        // read; without the second draw the pixels would still be those of the earlier background.
        camera->background = {0, 0, 0, 0};
        camera->DrawNow();
    }
    co_return (*rendering)->Picture()->Read();
}

}  // namespace

// --- A clip ----------------------------------------------------------------------------------------

void ImportVideosViewPelkCell::RefreshCellView() {
    const ContentsUtils::Booth& booth = Data();
    // A booth may come without content; then there is no thumbnail and the icon is hidden, while
    // the title is still shown.
    std::string picture = booth && booth->content ? booth->content->thumbnail : "";
    icon->Object().SetActive(!picture.empty());
    clearContentButton->SetActive(booth != nullptr);
    // An empty clip shows its number counted from one: dataIndex 0 gives "1".
    videoLengthTex->text = booth ? booth->title : std::to_string(dataIndex + 1);
    if (!picture.empty()) TextureDownloaderExtensions::SetTextureFromUrl(*icon, picture);
}

void ImportVideosViewPelkCell::ClearVideoContent() {
    // The cell changes nothing itself. The controller above it empties the slot and then gives the
    // visible cell its new data.
    Object().GetAbove<PelkImportController>()->Clear(dataIndex);
}

// --- All clips -------------------------------------------------------------------------------------

void PelkImportController::OnStart() {
    PopupBase::OnStart();
    // A service tells how many there are.
    constexpr int most = 100;
    // A count of -3 gives no slots and 250 gives 100. Unclamped, a negative count would turn into
    // a huge size_t. The slots have to exist before the list gets its delegate, which answers from
    // them.
    slots_.resize(size_t(std::clamp(pelkContent.mediaCount, 0, most)));
    cell->Object().SetActive(false);
    cellView->SetDelegate(this);
    // With no slots nothing is selected, and a tapped booth then only brings a hint.
    cellView->SetSelectedIndex(slots_.empty() ? -1 : 0);
    booths->chosen.Add(*this,
                       [this](const ContentsUtils::Booth& booth) { OnBoothCardSelected(booth); });
    Show();
}

int PelkImportController::GetNumberOfCells(Quvelo::UI::CollectionViewBase& /*scroller*/) {
    return int(slots_.size());
}
Quvelo::UI::CollectionViewCell* PelkImportController::GetCellView(
    Quvelo::UI::CollectionViewBase& scroller, int dataIndex, int /*cellIndex*/) {
    auto* shown = scroller.GetCellView(*cell);
    // The pattern cell was switched off in OnStart, so the one that is shown is switched on here.
    shown->Object().SetActive(true);
    shown->dataIndex = dataIndex;
    shown->SetData(slots_[size_t(dataIndex)].choice.booth);
    return shown;
}

size_t PelkImportController::SelectVideoCount() const {
    return size_t(std::ranges::count_if(
        slots_, [](const Slot& slot) { return slot.choice.booth != nullptr; }));
}

void PelkImportController::Show() {
    int all = int(slots_.size());
    int filled = int(SelectVideoCount());
    importInfoText->text = Localization::Get("VLOG_PELK_CHOSEN", all, filled, all);
    // The button is only dimmed while clips are empty, not disabled, so that a tap still reaches
    // OnNext, which tells what is missing.
    nextStepBut->Object().GetOrAdd<engine::Fade>().alpha = filled < all ? 0.4F : 1;
}

void PelkImportController::Fill(int slot, VlogChoice choice) {
    // The whole slot is replaced, its file included. A picture saved for the former choice is
    // thereby forgotten, and SavePictures makes a new one.
    slots_[size_t(slot)] = {.choice = std::move(choice)};
    // Only cells on screen need the new data now; others read the slot when GetCellView is asked
    // for them.
    for (auto* shown : cellView->ActiveCells())
        if (shown->dataIndex == slot) shown->SetData(std::any(slots_[size_t(slot)].choice.booth));
    Show();
}

void PelkImportController::Clear(int slot) {
    // The insertion succeeds only the first time, so emptying the same slot again on this page
    // sends no second event.
    if (cleared_.insert(slot).second)
        Tell("vlog.resource.select", {{"templateId", pelkContent.baseId},
                                      {"delete", "videoClip" + std::to_string(slot)},
                                      {"place", pelkContent.baseTag}});
    Fill(slot, {});
    // The emptied slot becomes the target of the next booth.
    cellView->SetSelectedIndex(slot);
}

void PelkImportController::OnBoothCardSelected(const ContentsUtils::Booth& booth) {
    int slot = cellView->SelectedIndex();
    constexpr double pause = 0.5;
    if (slot < 0) return Hint("VLOG_PELK_CHOOSE_CLIP", pause);
    Tell("vlog.resource.select", {{"templateId", pelkContent.baseId},
                                  {"tab", "booth"},
                                  {"resourceid", booth->title},
                                  {"place", pelkContent.baseTag}});
    auto* page = TemplateFactory::Instantiate<BoothMemberSelectController>();
    if (!page) return;
    page->content = *booth;
    page->Open();
    // The slot is captured as it was at the tap, so the pose goes there even if another clip is
    // selected by the time the page closes. The booth is captured by value, because the parameter
    // is only a reference.
    page->OnPopupClosed()->Add(*this, [this, page, booth, slot] {
        // Closing without members leaves the slot as it was.
        if (page->Result.empty()) return;
        Fill(slot, {.booth = booth, .characters = page->Result});
        // The search starts at the first slot, not after the one just filled: with slots 0 and 2
        // filled, 1 is selected. Once all are filled nothing is selected, so another tap can't
        // overwrite a pose.
        auto empty =
            std::ranges::find_if(slots_, [](const Slot& each) { return !each.choice.booth; });
        cellView->SetSelectedIndex(empty == slots_.end() ? -1 : int(empty - slots_.begin()));
    });
}

void PelkImportController::Hint(const char* key, double seconds) {
    double now = engine::Time::UnscaledNow();
    // With a pause of 0.5, a hint at 10.0 drops one at 10.4 and lets one at 10.6 through. A
    // dropped hint doesn't move the time, so repeated taps can't hold back hints forever. The
    // start value of -1000 lets the first one pass.
    if (now - lastToastTime_ <= seconds) return;
    lastToastTime_ = now;
    Toast::Show(Toast::Type::Warning, Localization::Get(key));
}

void PelkImportController::Tell(const char* event,
                                const std::vector<std::pair<const char*, std::string>>& values) {
    engine::Json arguments = engine::Json::Object();
    for (const auto& [name, value] : values) arguments.Set(name, value);
    DDAnalyticsManager::SendAnalytics("vlog", event, std::move(arguments));
}

// --- To the film application -----------------------------------------------------------------------

std::filesystem::path PelkImportController::ResulPicUrl() {
    return PhoneUser::Folder() / "QUVELO/Pelk";
}

engine::RoutineOf<bool> PelkImportController::OpenPelk(std::string link) {
    engine::Log::Info("appUrl=" + link);
    const QuveloRuntimeSettings& settings = QuveloRuntimeSettings::Active();
    if (QuveloNative::IsAppInstalled(settings.pelkPackage)) {
        engine::Device::OpenUrl(link);
        co_return true;
    }
    if (!co_await MessageBox::Ask(Localization::Get("VLOG_PELK_MISSING_TITLE"),
                                  Localization::Get("VLOG_PELK_MISSING"),
                                  Localization::Get("VLOG_PELK_GET"), Localization::Cancel()))
        co_return false;
    // Opening the page where the application can be had counts as leaving too, so the callers send
    // their event in this case as well.
    Links::OpenWithUrl(settings.pelkPage, true);
    co_return true;
}

void PelkImportController::OnNext() {
    constexpr double pause = 2;
    if (SelectVideoCount() < slots_.size()) return Hint("VLOG_PELK_CHOOSE_POSES", pause);
    // A second tap, on this button or on the one that skips, does nothing until the running
    // routine has ended.
    if (leaving_.Done() && VLogController::InternetReachable()) leaving_ = Start(SavePhoto());
}

engine::RoutineOf<engine::Result<>> PelkImportController::SavePictures() {
    // The notice tells what is done.
    auto loading = Loading::CreateEmpty();
    // The first failure ends the loop, but slots saved so far keep their files, so the next
    // attempt goes on from the one that failed.
    for (size_t i = 0; i < slots_.size(); ++i) {
        // It may have been saved before the user went to get the application.
        if (!slots_[i].file.empty()) continue;
        auto picture = co_await TakePicture(slots_[i].choice);
        if (!picture) co_return picture.Error();
        Medium medium{.type = Medium::MediaType::PHOTO, .picture = std::move(*picture)};
        auto saved = co_await QuveloShareController::SaveToFile(std::move(medium), ResulPicUrl(),
                                                                "Pelk_" + std::to_string(i) + "_");
        if (!saved) co_return saved.Error();
        // Set only after the file is written, since a path here means that the slot needs no more
        // work.
        slots_[i].file = *saved;
    }
    co_return engine::Nothing{};
}

engine::Routine PelkImportController::SavePhoto() {
    engine::Ref<MessageBox> notice;
    if (auto* shown = MessageBox::ShowMessageBox(Localization::Get("VLOG_PELK_SAVING"),
                                                 Localization::Get("VLOG_PELK_SAVING_NOTE")))
        notice = *shown;
    if (notice) notice->Open();
    auto saved = co_await SavePictures();
    // The notice closes before the result is looked at, so it also goes away after a failure. It
    // is checked again because it may be gone after the wait.
    if (notice) notice->Close();
    if (!saved) {
        engine::Log::Warning("the poses can't be handed over: " + saved.Error().text);
        co_return QuveloShareController::TellFailure("COMMON_ERROR_NETWORK_OCCURED");
    }
    std::string files;
    std::string titles;
    for (const Slot& slot : slots_) {
        // One test serves both lists: files is empty only for the first slot, so two slots give
        // "a,b" in each, in the order of the clips.
        const char* comma = files.empty() ? "" : ",";
        files += comma + slot.file.string();
        titles += comma + slot.choice.booth->title;
    }
    bool isGone = co_await OpenPelk(
        engine::Format("pelk://template?contentId={0}&resourceData={1}&caller=dovdov",
                       {pelkContent.baseId, files}));
    // Nothing is reported when the user stays. The saved files remain in their slots for another
    // try.
    if (!isGone) co_return;
    Tell("vlog.content.create", {{"templateId", pelkContent.baseId},
                                 {"resourceid", titles},
                                 {"place", pelkContent.baseTag},
                                 {"process", "next"}});
}

void PelkImportController::Skip() {
    if (leaving_.Done()) leaving_ = Start(OnSkip());
}

// Needs no filled slots: the link carries only the template, and the event names no booths.
engine::Routine PelkImportController::OnSkip() {
    if (!co_await MessageBox::Ask(Localization::Get("VLOG_PELK_SKIP"),
                                  Localization::Get("VLOG_PELK_OPENS"),
                                  Localization::Get("COMMON_MSG_YES"), Localization::Cancel()))
        co_return;
    bool isGone = co_await OpenPelk(
        engine::Format("pelk://template?contentId={0}&caller=dovdov", {pelkContent.baseId}));
    if (!isGone) co_return;
    Tell("vlog.content.create", {{"templateId", pelkContent.baseId},
                                 {"resourceid", ""},
                                 {"place", pelkContent.baseTag},
                                 {"process", "skip"}});
}

}  // namespace QuveloHesparo
