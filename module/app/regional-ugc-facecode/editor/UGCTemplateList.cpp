/*
 * Shows the user's own templates in a grid, sorted under tabs by state, and lets one be opened in
 * the editor or deleted. Opening the list loads it from the server into contentList; ShowTagList
 * then picks the entries for the chosen tab and gives them to the grid, which shares them with
 * contentList. A tap on a cell goes up to the list, which hands a copy of the entry to the Opening
 * routine; the cell's more button leads to DeleteData the same way. Drafts and sent templates take
 * separate server calls and fill separate ids in the editor.
 */
#include "module/app/regional-ugc-facecode/editor/UGCTemplateList.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.Common/text/Strings.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/QUVELO.GUI/shapes/RoundedRectangle.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/popup/ProgressToast.h"
#include "module/app/regional-ugc-facecode/editor/UGCBackgroundPanel.h"
#include "module/app/regional-vlog/maker/VLogController.h"

ENGINE_COMPONENT(QuveloHesparo::UGCTemplateItem, "QuveloHesparo.UGCTemplateItem", mThumbnail, icon,
                 title, state, mFailInfo)
ENGINE_CALLS(QuveloHesparo::UGCTemplateItem, OnMoreBtnClick)
ENGINE_COMPONENT(QuveloHesparo::UGCTemplateGrid, "QuveloHesparo.UGCTemplateGrid", cellTemplate,
                 extralCellOffset)
ENGINE_COMPONENT(QuveloHesparo::UGCTemplateList, "QuveloHesparo.UGCTemplateList", grid, tabs,
                 nothing, mProfileBtn)
ENGINE_CALLS(QuveloHesparo::UGCTemplateList, OpenEditPanel)

namespace QuveloHesparo {

using Status = UGCTemplateItem::UGCTemplateStatus;

// --- A template ------------------------------------------------------------------------------------

void UGCTemplateItem::RefreshCellView() {
    // The status picks the text: 1 gives the one for review, 4 the one for drafts. Values outside
    // 0 to 4 are clamped, so 7 shows as a draft, while 0 and 2 have no text and hide the label's
    // parent.
    constexpr int width = 18;
    static constexpr const char* states[] = {"", "VLOG_UGC_IN_REVIEW", "", "VLOG_UGC_REFUSED",
                                             "VLOG_UGC_DRAFT"};
    const UGCContent& content = *Data();
    title->text = TextExtension::SubStringByteWithPostfix(content.templateName, width, "...");
    std::string key = states[size_t(std::clamp(content.status, 0, 4))];
    state->Object().Parent()->SetActive(!key.empty());
    if (!key.empty()) state->text = Localization::Get(key);
    mFailInfo->text = Status(content.status) == Status::Fail ? content.auditFail : "";
    icon->SetActive(content.thumbNail.empty());
    if (content.thumbNail.empty()) {
        mThumbnail->texture = {};
    } else {
        TextureDownloaderExtensions::SetTextureFromUrl(
            *mThumbnail, VLogServer::ResourcesPath() + content.thumbNail);
    }
}

void UGCTemplateItem::OnClick(const engine::PointerEvent& /*event*/) {
    if (auto* list = Object().GetAbove<UGCTemplateList>()) list->Modify(*Data());
}
void UGCTemplateItem::OnMoreBtnClick() {
    if (auto* list = Object().GetAbove<UGCTemplateList>()) list->ShowDeletePanel(*Data());
}

float UGCTemplateGrid::GetCellRatio(const OwnTemplate& item) {
    // The entry is shared with the list, so SetContent runs on a copy and leaves it unchanged.
    UGCContent shown = *item;
    shown.SetContent();
    return shown.baseThumbnailRatio;
}

// --- The list --------------------------------------------------------------------------------------

void UGCTemplateList::OnStart() {
    std::vector<std::string> names;
    for (const char* key : {"VLOG_UGC_ALL", "VLOG_UGC_IN_REVIEW", "VLOG_UGC_APPROVED",
                            "VLOG_UGC_REFUSED", "VLOG_UGC_DRAFTS"})
        names.push_back(Localization::Get(key));
    tabs->SetKeywords(std::move(names));
    tabs->SetSelectedIndex(0);
    // Added after the first tab is chosen, so that choice doesn't fill the grid.
    tabs->SelectedIndexChanged.Add(*this, [this] { ShowTagList(); });
    // Hidden until the server answers that it may be shown; outside China nobody asks, and it
    // stays hidden.
    mProfileBtn->Object().SetActive(false);
    if (!QuveloRuntimeSettings::Active().IsChina()) return;
    VLogServer::GetCreatorURL().Then(*this, [this](const auto& answer) {
        if (!answer || !answer->show) return;
        mProfileBtn->Object().SetActive(true);
        mProfileBtn->clicked.Add(*this, [url = answer->link] { VLogController::OpenLink(url); });
    });
}

void UGCTemplateList::OnOpen() {
    engine::Dispatcher::Start(RefreshTemplateListPanel(*this), *this);
}

/// An empty answer keeps what was there.
engine::Routine UGCTemplateList::RefreshTemplateListPanel(engine::Ref<UGCTemplateList> self) {
    auto loading = Loading::Create();
    auto list = co_await VLogServer::LoadUGCList();
    if (!self) co_return;
    // Noted before ShowTagList, which passes it to the notice for an empty grid.
    self->arrival_ = list ? Arrival::HasCome : Arrival::HasFailed;
    if (!list || list->empty()) co_return self->ShowTagList();
    self->contentList.clear();
    for (UGCContent& each : *list)
        self->contentList.push_back(std::make_shared<UGCContent>(std::move(each)));
    self->tabs->SetSelectedIndex(0);
    self->ShowTagList();
}

/// Tabs stand in the order of states; the first one has all.
void UGCTemplateList::ShowTagList() {
    std::vector<OwnTemplate> shown;
    // Tab 3 takes the entries with status 3. Index 0 or below takes everything, and an entry with
    // status 0 appears only there.
    int state = tabs->SelectedIndex();
    for (const OwnTemplate& content : contentList)
        if (state <= 0 || content->status == state) shown.push_back(content);
    nothing->Object().SetActive(shown.empty());
    nothing->Tell(arrival_, "VLOG_NO_TEMPLATES", [this] { OnOpen(); });
    grid->SetData(std::move(shown));
}

void UGCTemplateList::OpenEditPanel() {
    Editor().OpenPanel(UGC::Panel::Background);
    // The panel is opened first and then asked for a photo at once, so a new template begins with
    // its background.
    Editor().Object().GetBelow<UGCBackgroundPanel>()->BG_OnOpenPhoto();
}

void UGCTemplateList::Modify(const UGCContent& content) {
    if (Status(content.status) == Status::Access)
        return void(Toast::Show(Toast::Type::None, Localization::Get("VLOG_UGC_APPROVED_FIXED")));
    // States other than Access and None are opened. The routine is started on the editor and not
    // on this list, and works on its own copy of the entry.
    if (Status(content.status) != Status::None)
        engine::Dispatcher::Start(Opening(Editor(), content), Editor());
}

engine::Routine UGCTemplateList::Opening(engine::Ref<UGC> editor, UGCContent content) {
    auto loading = Loading::Create();
    ProgressScope progress(Localization::Get("MINIGAME_LOADING_DATA"));
    bool isDraft = Status(content.status) == Status::Drafts;
    auto stored = isDraft ? VLogServer::LoadUGCDraftData(content.templateId)
                          : VLogServer::LoadUGCData(content.templateId);
    auto answer = co_await stored;
    if (!editor) co_return;
    // A draft's video address is taken from the list entry and replaces whatever came with the
    // loaded data.
    if (answer && isDraft) answer->bgVideoUrl = content.bgVideoUrl;
    bool isThere = false;
    if (answer) isThere = co_await editor->Read(std::move(*answer));
    if (!editor) co_return;
    // A failed download and a half-read template end alike: Read may have added parts already, so
    // the editor is reset before returning.
    if (!isThere) {
        engine::Log::Error("Load UGC Data Error!");
        Toast::Show(Toast::Type::Error, Localization::Get("COMMON_ERROR_NETWORK_OCCURED"));
        co_return editor->Reset();
    }
    (isDraft ? editor->mIsModifyDraftId : editor->mIsModifyId) = content.templateId;
    // By now the id is set, so a later save replaces this template; after a failure this point
    // isn't reached.
    editor->OpenPanel(UGC::Panel::Background);
}

void UGCTemplateList::ShowDeletePanel(const UGCContent& content) {
    engine::Dispatcher::Start(DeleteData(*this, content), *this);
}

engine::Routine UGCTemplateList::DeleteData(engine::Ref<UGCTemplateList> self, UGCContent content) {
    bool isGone = false;
    // After a failure the question stands again.
    while (!isGone) {
        bool isSure = co_await MessageBox::Ask(Localization::Get("ALERT_WAIT"),
                                               Localization::Get("VLOG_UGC_DELETE"),
                                               Localization::OK(), Localization::Cancel());
        if (!isSure) co_return;
        auto deleted = Status(content.status) == Status::Drafts
                           ? VLogServer::DeleteUGCDraftTemplate(content.templateId)
                           : VLogServer::DeleteUGCTemplate(content.templateId);
        isGone = bool(co_await deleted);
    }
    // The template is deleted by now even if the list is gone; only the display is left out.
    if (!self) co_return;
    // Id and status must both match, so an entry of another state with the same id stays.
    std::erase_if(self->contentList, [&](const OwnTemplate& each) {
        return each->templateId == content.templateId && each->status == content.status;
    });
    self->ShowTagList();
    Toast::Show(Toast::Type::Info, Localization::Get("TOAST_FEED_POST_DEL_COMPLETED"));
}

}  // namespace QuveloHesparo
