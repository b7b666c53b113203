/*
 * Opens the import page for a template when there is a connection, and reports that the template
 * is used.
 */
#include "module/QUVELO.Common/content/TemplateFactory.h"
#include "module/app/regional-vlog/maker/VLogController.h"
#include "module/app/regional-vlog/pelk/PelkImportController.h"
#include "module/app/regional-vlog/service/DDAnalyticsManager.h"

namespace QuveloHesparo {

void VLogController::ShowPelkImportUI(const PelkContent& content) {
    if (!InternetReachable()) return;
    auto* page = TemplateFactory::Instantiate<PelkImportController>();
    if (!page) return;
    // Has to come before Open, as the page takes its number of clips from it; the event is sent
    // only if the page could be made.
    page->pelkContent = content;
    page->Open();
    engine::Json arguments = engine::Json::Object();
    arguments.Set("templateId", content.baseId).Set("place", content.baseTag);
    DDAnalyticsManager::SendAnalytics("vlog", "vlog.template.use", arguments);
}

}  // namespace QuveloHesparo
