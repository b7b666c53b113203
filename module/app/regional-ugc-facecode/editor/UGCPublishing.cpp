/*
 * Sends the editor's template to the server, either as a draft or for publishing. Both ways write
 * the data as JSON, let FindSent settle which id to send, and hand the parts to Send, which shows
 * progress and the outcome. When a sending fails, its JSON is kept in the editor's unanswered
 * list; the next attempt compares it with what the server holds, so that a template that did
 * arrive is replaced and not stored twice. The editor may vanish during a wait, so it is tested
 * again afterwards.
 */
#include "module/app/regional-ugc-facecode/editor/UGCPublishing.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Hash.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/graphics/Resize.h"
#include "engine/jobs/Jobs.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/camera/save/QuveloShareController.h"
#include "module/app/popup/ProgressToast.h"
#include "module/app/regional-ugc-facecode/editor/UGCTemplateList.h"
#include "module/app/regional-ugc-facecode/editor/UGCUpload.h"
#include "module/app/regional-vlog/service/RegionalService.h"

namespace QuveloHesparo {

namespace {

using Parts = std::vector<UGCUpload::Part>;

/// Its middle in the template's shape, as a PNG in Base64.
engine::Answer<std::string> Pack(engine::Image cover, float shape) {
    // Runs as a job that owns the moved image. A shape of 0.75 gives 384 by 512, a shape of 1
    // gives 512 by 512.
    return engine::Jobs::Run([cover = std::move(cover), shape] {
        constexpr int height = 512;
        auto width = int(float(height) * shape);
        return engine::Hash::Base64(engine::EncodePng(engine::ResizeAndCut(cover, width, height)));
    });
}

bool ShowNoConnection() {
    Toast::Show(Toast::Type::Error, Localization::Get("COMMON_ERROR_NETWORK_OCCURED"));
    return false;
}

/// What was sent before may be there although nobody answered. Then it is replaced, whatever has changed since.
/// False, and the user knows it, when that can't be told now.
engine::RoutineOf<bool> FindSent(engine::Ref<UGC> editor, bool isDraft) {
    using enum UGCTemplateItem::UGCTemplateStatus;
    // A pointer to the member lets the same code read and set either id; "0" stands for one that
    // isn't stored yet.
    auto id = isDraft ? &UGC::mIsModifyDraftId : &UGC::mIsModifyId;
    const bool isNew = (*editor).*id == "0";
    // An id other than "0" already names what to replace. For a new one the list is still fetched
    // the first time, even with nothing unanswered, because the ids known before the first sending
    // are needed later.
    if (!isNew || (editor->former && editor->unanswered.empty())) co_return true;
    auto own = co_await VLogServer::LoadUGCList();
    if (!own) co_return ShowNoConnection();
    if (!editor) co_return false;
    if (!editor->former) {
        // On this first pass the ids in the list all become former ones, so the loop below skips
        // them and takes nothing for a lost sending.
        editor->former.emplace();
        for (const UGCContent& each : *own) editor->former->insert(each.templateId);
    }
    for (const UGCContent& each : *own) {
        if (editor->former->contains(each.templateId)) continue;
        if (each.status != int32_t(isDraft ? Drafts : UnCheck)) continue;
        auto stored = co_await (isDraft ? VLogServer::LoadUGCDraftData(each.templateId)
                                        : VLogServer::LoadUGCData(each.templateId));
        // Without an answer the entry can't be judged, so the search stops; another error only
        // passes over this entry.
        if (!stored && RegionalService::IsUnanswered(stored.Error())) co_return ShowNoConnection();
        if (!editor) co_return false;
        // The stored data is written as JSON again and must equal a text that was sent, character
        // for character.
        if (stored &&
            std::ranges::count(editor->unanswered, engine::ToJson(stored->data).Write()) > 0) {
            (*editor).*id = each.templateId;
            break;
        }
    }
    co_return true;
}

/// With a gauge, and a word at the end.
engine::RoutineOf<engine::Result<std::string>> Send(std::string route, Parts parts) {
    constexpr float expected = 8;
    std::optional<ProgressScope> progress(std::in_place, Localization::Get("CC_UPLOAD_PROGRESS"),
                                          expected);
    auto answer = co_await UGCUpload::Send(route, std::move(parts));
    progress.reset();
    // For a draft, what DraftId makes of the answer decides between success and failure, so this
    // comes before the checks.
    if (answer && route == "saveDraft") answer = UGCUpload::DraftId(*answer);
    if (!answer) engine::Log::Warning("the template wasn't sent: " + answer.Error().text);
    if (answer) {
        Toast::Show(Toast::Type::Success, Localization::Get("CC_TOAST_SAVE_COMPLETE"));
    } else {
        QuveloShareController::TellFailure("COMMON_ERROR_TEMPORAL");
    }
    co_return answer;
}

}  // namespace

engine::RoutineOf<engine::Image> UGCPublishing::Cover(engine::Ref<FilmStage> film, double second) {
    // The film is moved only for the picture; its earlier time is put back after the drawing.
    const double before = film->Time();
    std::ignore = co_await film->ShowAt(second);
    co_await engine::NextFrame{};
    if (!film) co_return engine::Image();
    engine::Image cover = film->Draw()->Read();
    film->Seek(before);
    co_return cover;
}

engine::RoutineOf<bool> UGCPublishing::Publish(engine::Ref<UGC> editor, UGCData data,
                                               engine::Image cover) {
    auto loading = Loading::Create();
    std::string packed = (co_await Pack(std::move(cover), data.thumbnailRatio)).ValueOr("");
    // FindSent has to come before the parts are put together, as it may change mIsModifyId, which
    // is sent as templateId.
    if (!editor || !co_await FindSent(editor, false) || !editor) co_return false;
    const std::string text = engine::ToJson(data).Write();
    Parts parts{{"ugcTemplateReqStr", text},
                {"thumbNail", packed},
                {"templateId", editor->mIsModifyId},
                {"bgVideoFile", "", editor->BgVideoFilePath},
                {"previewFile", "", editor->PreviewPath}};
    bool isSent = bool(co_await Send("save", std::move(parts)));
    if (!isSent && editor) editor->unanswered.push_back(text);
    if (isSent && editor) editor->OnSaved();
    co_return isSent;
}

engine::RoutineOf<bool> UGCPublishing::SaveDraft(engine::Ref<UGC> editor) {
    auto loading = Loading::Create();
    const bool hasParts = editor->Background().Length() > 0;
    // Parts without a file are recorded first. With no parts and no file, the draft goes out
    // without cover and video.
    if (hasParts && editor->BgVideoFilePath.empty() && !co_await editor->RecordBackground())
        co_return false;
    if (!editor) co_return false;
    UGCData data = editor->Write();
    const std::string text = engine::ToJson(data).Write();
    if (!co_await FindSent(editor, true) || !editor) co_return false;
    Parts parts{{"ddId", QuveloUserInfo::Instance().hashCode},
                {"ugcTemplateReqStr", text},
                {"templateId", editor->mIsModifyDraftId},
                {"thumbnailRatio", engine::Format("{0}", {data.thumbnailRatio})}};
    if (!editor->BgVideoFilePath.empty()) {
        engine::Image cover = co_await Cover(editor->Film(), 0);
        std::string packed = (co_await Pack(std::move(cover), data.thumbnailRatio)).ValueOr("");
        if (!editor) co_return false;
        parts.push_back({"thumbNail", packed});
        parts.push_back({"bgVideoFile", "", editor->BgVideoFilePath});
    }
    auto id = co_await Send("saveDraft", std::move(parts));
    if (!id && editor) editor->unanswered.push_back(text);
    if (id && editor) {
        editor->mIsModifyDraftId = *id;
        editor->OnSaved();
    }
    co_return bool(id);
}

}  // namespace QuveloHesparo
