/*
 * Leads from a chosen template to an open editor. Making gathers the template's detail, the booths
 * and the people proposed for each slot, and opens the screen only when it has them all. The
 * detail, the booths and the background may each take up to 30 seconds, but only the first two end
 * the making if they don't come. The use of the template is counted at the very end, so a film
 * that couldn't be made doesn't count.
 */
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloAnalyticsExtensions.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.Common/base/StopwatchLogger.h"
#include "module/QUVELO.Common/content/TemplateFactory.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/camera/booth/BoothMembers.h"
#include "module/app/regional-vlog/film/FilmRecords.h"
#include "module/app/regional-vlog/maker/VLogController.h"
#include "module/app/regional-vlog/maker/VLogFiles.h"
#include "module/app/regional-vlog/result/VlogResultController.h"
#include "module/app/regional-vlog/service/DDAnalyticsManager.h"
#include "module/app/regional-vlog/service/RegionalService.h"
#include "module/app/regional-vlog/service/VLogServer.h"

namespace QuveloHesparo {

using engine::Text;

engine::Routine VLogController::Making(VLogContent content) {
    constexpr double patience = 30;
    Quvelo::StopwatchLogger stopwatch("MakeTemplate");
    auto loading = Loading::Create();
    auto fail = [](const char* key) { Toast::Show(Toast::Type::Error, Localization::Get(key)); };
    // A film is sought moment by moment: that is no work for a network.
    auto background = VLogFiles::Bring(VLogFiles::Kind::Template, content.bgVideoUrl);
    auto detail = co_await Within(patience, VLogServer::LoadContentData(content));
    if (!detail) co_return fail("COMMON_ERROR_NETWORK_OCCURED");
    auto booths = co_await Within(
        patience, QuveloBoothsExtension::FindContentsAsync(QuveloBoothContentVisibility::Booth));
    if (!booths) co_return fail("COMMON_ERROR_NETWORK_OCCURED");
    std::vector<VlogResultController::Slot> slots;
    for (const VLogVideoInfo& info : detail->videoInfo) {
        // A blank booth id ends the whole making, while a slot whose booth isn't found is only
        // left out below. Of three slots with one unknown booth, two go on to the editor.
        if (Text::Trim(info.boothId).empty()) co_return fail("CC_EDITOR_ERROR");
        VlogChoice choice = FilmRecords::ReadChoice(info, *booths);
        if (!choice.booth) continue;
        choice.characters = co_await BoothMembers::Propose(choice.booth->maxUserCount);
        // info is copied, not moved, because the whole detail is still handed to Make afterwards.
        slots.push_back({info, std::move(choice)});
    }
    if (slots.empty()) co_return fail("CC_EDITOR_ERROR");

    // A background that is late or fails only leaves a warning: the film is opened all the same.
    if (!co_await Within(patience, background))
        engine::Log::Warning("the film's background comes while it plays");
    auto* result = TemplateFactory::Instantiate<VlogResultController>();
    if (!result) co_return;
    engine::Ref<VlogResultController> screen(*result);
    screen->Open();
    // Whatever hinders it, the user has heard of it.
    if (!co_await screen->Make(std::move(*detail), std::move(slots))) co_return;
    Toast::Show(Toast::Type::Success, Localization::Get("VLOG_PROGRESS_CREATE_DONE"));
    // The server counts the use by templateId, whereas the statistics below name the template by
    // its baseId.
    VLogServer::AddUseAmountById(content.templateId);
    engine::Json arguments = engine::Json::Object();
    arguments.Set("templateId", content.baseId).Set("place", content.baseTag);
    DDAnalyticsManager::SendAnalytics("vlog", "vlog.template.use", arguments);
    // What follows goes to further sinks and is left out in China; the count and the event above
    // are sent everywhere.
    if (QuveloRuntimeSettings::Active().IsChina()) co_return;
    constexpr int allSinks = 255;
    QuveloAnalyticsExtensions::SendAnalytics(
        "create_editor",
        {{"place", "template"}, {"mediaType", "video"}, {"templatedId", content.baseId}}, allSinks);
}

}  // namespace QuveloHesparo
