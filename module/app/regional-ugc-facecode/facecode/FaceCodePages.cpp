/*
 * Shows two swipeable pages of face codes: a library of others' faces by tag, and the user's own
 * list. Both take their state from FaceCodeController and redraw when its changed event fires. In
 * the library, a new set of tags selects the first one, which starts a load whose result ends in
 * Show. The user's own list needs no load here, as the controller holds it. Becoming visible is
 * also a chance to retry: a page whose data failed or is missing asks again.
 */
#include "module/app/regional-ugc-facecode/facecode/FaceCodePages.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.Common/text/Strings.h"
#include "module/app/regional-ugc-facecode/facecode/FaceCodeFormat.h"
#include "module/app/regional-ugc-facecode/facecode/FaceMassiveMetaData.h"

ENGINE_COMPONENT(QuveloHesparo::FaceLibraryPage, "QuveloHesparo.FaceLibraryPage", tagBar, cards,
                 createButton, why)
ENGINE_COMPONENT(QuveloHesparo::MyFacesPage, "QuveloHesparo.MyFacesPage", title, countTip, firstTip,
                 creatorCenter, nickName, createNums, clickNums, saveNums, cards, why)
ENGINE_COMPONENT(QuveloHesparo::FaceCodePage, "QuveloHesparo.FaceCodePage", role, myRole)
ENGINE_COMPONENT(QuveloHesparo::FaceCodePager, "QuveloHesparo.FaceCodePager")

namespace QuveloHesparo {

namespace {
const engine::HeldKey timesTold("FACECODE_MYLIST_NULL_TIP");
}  // namespace

// Page 0 is the library and page 1 the user's own list; the pager lets no other index through, so
// exactly one of the two is active.
void FaceCodePage::RefreshView() {
    role->SetActive(Data() == 0);
    myRole->Object().SetActive(Data() == 1);
}
void FaceCodePage::OnActive() {
    SwipeablePageView::OnActive();
    Data() == 1 ? myRole->OnActive() : role->Get<FaceLibraryPage>()->OnActive();
}

// --- Those of others -------------------------------------------------------------------------------

void FaceLibraryPage::OnStart() {
    // The listener must be there before ShowTags, since selecting the first tag is what starts the
    // first load.
    tagBar->SelectedIndexChanged.Add(*this, [this] { OnTag(); });
    FaceCodeController::Instance()->changed.Add(*this, [this] { ShowTags(); });
    ShowTags();
}

// Runs on each change in the controller, not just when tags arrive. With no tags there is nothing
// to load, so the empty notice says whether they are still awaited or have failed.
void FaceLibraryPage::ShowTags() {
    auto* faces = FaceCodeController::Instance();
    createButton->SetActive(faces->IsCreator);
    std::vector<std::string> names;
    for (const FaceTagData& tag : faces->TagList) names.push_back(tag.tagName);
    if (names.empty()) Show({}, faces->IsLoaded() ? Arrival::HasFailed : Arrival::Waits);
    // The same event also reports changes to the user's own list. Without this check each of those
    // would jump back to the first tag and load it again.
    if (names == tagBar->Keywords()) return;
    // Worked out before names is moved into the bar. With no tags the index is -1, which OnTag
    // turns away.
    const int first = names.empty() ? -1 : 0;
    tagBar->SetKeywords(std::move(names));
    tagBar->SetSelectedIndex(first);
}

/// Of several taps the last one counts. It loads also while the user's own faces are seen.
void FaceLibraryPage::OnTag() {
    auto* faces = FaceCodeController::Instance();
    auto index = size_t(tagBar->SelectedIndex());
    // An index of -1 becomes the largest size_t here, so this one test covers both no selection
    // and a bar that is ahead of the list.
    if (index >= faces->TagList.size()) return;
    faces->CurrentTag = faces->TagList[index].tag;
    FaceCodeController::Tell("facecode.hashtag", {}, faces->CurrentTag);
    // The earlier load is stopped so that its late answer can't replace the faces of the tag
    // chosen last.
    loading_.Stop();
    loading_ = engine::Dispatcher::Start(Load(faces->CurrentTag), *this);
}

engine::Routine FaceLibraryPage::Load(std::string tag) {
    FaceMassiveMetaData list([tag](int32_t page, int32_t size) {
        return DovServiceManager::GetFaceListByTagRequest(tag, page, size);
    });
    // Waiting is noted before the request, so that OnActive doesn't take an older failure as a
    // reason to ask a second time. Cards already shown stay until the answer comes.
    arrival_ = Arrival::Waits;
    why->Tell(arrival_, {}, {});
    auto answer = co_await list.RequestData();
    Show(list.Data, answer ? Arrival::HasCome : Arrival::HasFailed);
}

// The notice is visible only without faces, but its state and retry action are set either way.
// arrival_ is kept for OnActive.
void FaceLibraryPage::Show(std::vector<FaceMetaData> faces, Arrival arrival) {
    arrival_ = arrival;
    why->Object().SetActive(faces.empty());
    why->Tell(arrival, "VLOG_NO_TEMPLATES", [this] { AskAgain(); });
    cards->SetData(std::move(faces));
}

void FaceLibraryPage::OnActive() {
    if (arrival_ == Arrival::HasFailed) AskAgain();
}

// Without tags there is nothing to select, so the controller loads everything anew; with tags only
// the selected one is asked for again.
void FaceLibraryPage::AskAgain() {
    auto* faces = FaceCodeController::Instance();
    faces->TagList.empty() ? faces->LoadAgain() : OnTag();
}

// --- The user's own --------------------------------------------------------------------------------

void MyFacesPage::OnStart() {
    FaceCodeController::Instance()->changed.Add(*this, [this] { Show(); });
    Show();
}

void MyFacesPage::Show() {
    auto* faces = FaceCodeController::Instance();
    cards->SetData(faces->MyList, true);
    // Missing is not the same as empty: a list that came with no faces leaves the notice hidden
    // and the title showing a count of 0.
    const bool isMissing = !faces->HasMyList();
    why->Object().SetActive(isMissing);
    why->Tell(faces->IsLoaded() ? Arrival::HasFailed : Arrival::Waits, {}, [this] { AskAgain(); });
    auto count = int32_t(faces->MyList.size());
    title->text =
        isMissing ? "" : Localization::Get("FACECODE_MINE_NUM", count, faces->RoleSchedule);
    countTip->SetActive(!faces->IsCreator && faces->IsFull());
    creatorCenter->SetActive(faces->IsCreator);
    if (!faces->IsCreator) return;
    constexpr int longest = 18;
    nickName->text =
        TextExtension::SubStringByteWithPostfix(QuveloUserInfo::Instance().name, longest, "...");
    const FaceMyInfoData& sums = faces->MyInfoData;
    createNums->text =
        Localization::Get("FACECODE_CREATED_NUM", FaceCodeFormat::ConvertNum(sums.createNum));
    clickNums->text =
        Localization::Get("FACECODE_CLICKED_NUM", FaceCodeFormat::ConvertNum(sums.useNum));
    saveNums->text =
        Localization::Get("FACECODE_SAVED_NUM", FaceCodeFormat::ConvertNum(sums.saveNum));
}

// Relies on Show having set the notice: while it is up the list is missing and is asked for again,
// otherwise the hint for newcomers may appear.
void MyFacesPage::OnActive() { why->Object().Active() ? AskAgain() : CheckTip(); }

void MyFacesPage::AskAgain() {
    why->Tell(Arrival::Waits, {}, {});
    FaceCodeController::Instance()->LoadAgain();
}

// Shows the hint on at most three visits, counted in the preferences, and only once the list is
// known to be empty. A stored 2 still passes and becomes 3; from then on the hint stays away.
void MyFacesPage::CheckTip() {
    constexpr int visits = 3;
    constexpr float seconds = 4;
    int shown = NativePreference::GetInt(timesTold);
    auto* faces = FaceCodeController::Instance();
    if (!firstTip || !faces->IsLoaded() || !faces->MyList.empty() || shown >= visits) return;
    NativePreference::SetInt(timesTold, shown + 1);
    firstTip->SetActive(true);
    // The callback holds its own reference, because firstTip is cleared at once. The cleared
    // reference also keeps this page from showing the hint twice.
    engine::After(*firstTip, seconds, [tip = firstTip] { engine::Destroy(*tip); });
    firstTip = {};
}

}  // namespace QuveloHesparo
