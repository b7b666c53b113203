/*
 * Lets the user pick who takes part in a booth, up to content.maxUserCount. OnOpened trims an
 * earlier choice and starts Load, which settles the booth, fetches the characters, fills
 * allContents_ with headings and characters, and only then makes the popup the delegate of both
 * lists. A tap travels from a BoothMemberView up to SelectCharacter, which changes
 * selectedCharacters and calls Show; refreshed cells then ask IndexOf where they stand. Save
 * closes the popup with the choice.
 */
#include "module/app/camera/booth/BoothMemberSelectController.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.API/session/FollowRequests.h"
#include "module/QUVELO.API/session/ProfileRequests.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"

using Quvelo::UI::CollectionViewBase;
namespace Service = Quvelo::Services::QuveloServiceManager;

ENGINE_COMPONENT(BoothMemberView, "BoothMemberView", nameText, profileImage, indexText, selection,
                 officalAccountBadge)
ENGINE_COMPONENT(BoothMemberSelectController, "BoothMemberSelectController", titleText, saveButton,
                 selectedCharactersPanel, charactersCollectionView,
                 selectedCharactersCollectionView, headerCellTemplate, bookmarkHeaderCellTemplate,
                 warningCellTemplate, characterCellTemplate, selectedCharacterCellTemplate)
ENGINE_CALLS(BoothMemberSelectController, Save, Cancel)

// --- One of them -----------------------------------------------------------------------------------

void BoothMemberView::RefreshCellView() {
    const QuveloPhotoBoothCharacter& character = Data();
    auto* popup = Object().GetAbove<BoothMemberSelectController>();
    int index = popup ? popup->IndexOf(character) : -1;
    if (nameText) nameText->text = character.name;
    TextureDownloaderExtensions::SetTextureFromUrl(*profileImage, character.profilePic,
                                                   engine::Color32{0, 0, 0, 0});
    if (indexText) indexText->text = std::to_string(index + 1);
    if (selection) selection->SetActive(index >= 0);
    // The badge shows only on those who are not chosen.
    if (officalAccountBadge) ShowBadge(index < 0 ? character.OfficialAccountInfo() : std::nullopt);
}

/// Each account may have its own.
void BoothMemberView::ShowBadge(const std::optional<QuveloOfficialAccount>& account) {
    officalAccountBadge->SetActive(account.has_value());
    if (!account) return;
    static const engine::Color gold = *engine::Color::Parse("#FFC94D");
    auto& badge = *officalAccountBadge->Get<engine::Picture>();
    // The usual badge is tinted gold; an account's own is drawn in white, which leaves its colours
    // as they are.
    const bool isUsual = account->badge.empty();
    badge.color = isUsual ? gold : engine::Color(1, 1, 1, 1);
    TextureDownloaderExtensions::SetTextureFromUrl(badge, isUsual ? "icons/badge" : account->badge);
}

void BoothMemberView::OnClick(const engine::PointerEvent& /*event*/) {
    auto* popup = Object().GetAbove<BoothMemberSelectController>();
    // Passes a copy, as the choice refreshes the cells and Data() could change meanwhile.
    if (popup) popup->SelectCharacter(QuveloPhotoBoothCharacter(Data()));
}

// --- Who can take part -----------------------------------------------------------------------------

void BoothMemberSelectController::OnStart() {
    PopupBase::OnStart();
    for (Quvelo::UI::CollectionViewCell* cell :
         {static_cast<Quvelo::UI::CollectionViewCell*>(headerCellTemplate.Get()),
          static_cast<Quvelo::UI::CollectionViewCell*>(bookmarkHeaderCellTemplate.Get()),
          static_cast<Quvelo::UI::CollectionViewCell*>(warningCellTemplate.Get()),
          static_cast<Quvelo::UI::CollectionViewCell*>(characterCellTemplate.Get()),
          static_cast<Quvelo::UI::CollectionViewCell*>(selectedCharacterCellTemplate.Get())}) {
        cell->Object().SetActive(false);
    }
    Show();
}

void BoothMemberSelectController::OnOpened() {
    PopupBase::OnOpened();
    // Five chosen for a booth of four lose the last one. A limit of zero cuts nothing, as
    // FindBooth may only later bring the real one.
    if (std::ssize(selectedCharacters) > content.maxUserCount && content.maxUserCount > 0)
        selectedCharacters.resize(size_t(content.maxUserCount));
    Start(Load());
}

engine::RoutineOf<QuveloPhotoBoothCharacters> BoothMemberSelectController::FindCharacters() const {
    auto request = Service::PhotoBoothFriendsRequest();
    co_await request;
    QuveloPhotoBoothCharacters found;
    // A failed request leaves the lists empty, and the work goes on.
    if (auto answer = request.isSuccess() ? request.Value() : nullptr) found = *answer;
    if (useActionMode) co_return found;
    auto bookmarks = Service::FollowingBookmarkListRequest();
    co_await bookmarks;
    auto& friends = found.friendCharacters;
    if (auto marked = bookmarks.isSuccess() ? bookmarks.Value() : nullptr) {
        // Cleared only once the bookmarks have come, so a failure keeps those from the first
        // answer.
        found.bookmarkFriendCharacters.clear();
        for (const QuveloFollowUser& user : marked->followingBookmarkUsers) {
            // Bookmarks are matched by user to the friends, whose entry has the character; users
            // who are not among them or have no avatar are left out.
            auto known = std::ranges::find(friends, user.userId, &Character::userId);
            bool hasAvatar = known != friends.end() && !known->characterId.empty();
            if (hasAvatar) found.bookmarkFriendCharacters.push_back(*known);
        }
    }
    // Comes after the bookmarks are gathered, since that looks through the friends. Of friends A,
    // B and C with B bookmarked, A and C stay here, so B is not listed twice.
    std::erase_if(friends, [&found](const Character& each) {
        const auto& marked = found.bookmarkFriendCharacters;
        return each.characterId.empty() ||
               std::ranges::count(marked, each.characterId, &Character::characterId) > 0;
    });
    co_return found;
}

/// Those who open it may know little more than its name.
engine::Routine BoothMemberSelectController::FindBooth() {
    // Tries the catalogue first, then keeps what the caller gave if it has a path, and otherwise
    // requests the booth by its id. When nothing is found, content stays as it was.
    auto known = co_await ContentsUtils::FindBoothContent(content.id);
    if (known && known->BoothType() != QuveloBoothConstants::BoothType::UNSUPPORTED) {
        content = *known;
        co_return;
    }
    bool isWhole = content.content && !content.content->path.empty();
    if (isWhole || content.id.empty()) co_return;
    auto request = QuveloBoothContent::GetContent(content.id);
    co_await request;
    if (auto answer = request.isSuccess() ? request.Value() : nullptr) content = *answer;
}

engine::Routine BoothMemberSelectController::Load() {
    auto loading = Loading::Create();
    // Must come before a choice is made: SelectCharacter checks maxUserCount, and a limit still at
    // zero would turn the active character away.
    co_await FindBooth();
    QuveloPhotoBoothCharacters found = co_await FindCharacters();
    auto active = std::ranges::find(found.myCharacters, true, &Character::isActive);
    // An earlier choice stands; only without one is the user's active character chosen for them,
    // and in action mode not even then.
    bool isAlone = selectedCharacters.empty() && !useActionMode;
    if (isAlone && active != found.myCharacters.end()) SelectCharacter(*active);

    if (useActionMode) {
        allContents_.push_back({*warningCellTemplate, Localization::Get("CC_ACTION_MEMBER_LIST")});
    }
    AddCharacters(Localization::Get("COMMON_SLOT_COUNT", found.myCharacters.size()),
                  found.myCharacters);
    if (!useActionMode) {
        const auto& marked = found.bookmarkFriendCharacters;
        AddCharacters(Localization::Get("FAVORITE_NUMBER", marked.size()), marked);
        // No characters have followed the heading, so the last row is the heading itself, which
        // gets another template.
        if (marked.empty()) allContents_.back().cell = *bookmarkHeaderCellTemplate;
        const auto& friends = found.friendCharacters;
        AddCharacters(Localization::Get("FRIENDS_FOLLOWING") + " " + std::to_string(friends.size()),
                      friends);
    }
    // Comes last, so that the lists find the rows complete when they ask this delegate for them.
    for (auto* list : {charactersCollectionView.Get(), selectedCharactersCollectionView.Get()}) {
        list->SetDelegate(this);
        list->SetCellViewSizeDelegate(this);
    }
}

// Each row carries the template it is drawn with, from which GetCellView gets its cell and
// GetCellViewSize its height.
void BoothMemberSelectController::AddCharacters(const std::string& title,
                                                const std::vector<Character>& characters) {
    allContents_.push_back({*headerCellTemplate, title});
    for (const Character& character : characters) {
        allContents_.push_back({*characterCellTemplate, character});
    }
}

// --- Who does --------------------------------------------------------------------------------------

int BoothMemberSelectController::IndexOf(const Character& character) const {
    auto found = std::ranges::find(selectedCharacters, character);
    return found == selectedCharacters.end() ? -1 : int(found - selectedCharacters.begin());
}

// Takes a chosen character out, or adds a new one if there is room; in a full booth a new one
// changes nothing.
void BoothMemberSelectController::SelectCharacter(const Character& character) {
    if (int index = IndexOf(character); index >= 0) {
        selectedCharacters.erase(selectedCharacters.begin() + index);
    } else if (std::ssize(selectedCharacters) < content.maxUserCount) {
        selectedCharacters.push_back(character);
    }
    // Removing one closes the gap: when B leaves A, B and C, the index of C goes from 2 to 1.
    for (size_t i = 0; i < selectedCharacters.size(); ++i) selectedCharacters[i].index = int(i);
    Show();
}

void BoothMemberSelectController::Show() {
    titleText->text = Localization::Get("CC_BOTTOM_BUTTON_CHARACTER") + " " +
                      std::to_string(selectedCharacters.size()) + "/" +
                      std::to_string(content.maxUserCount);
    // With nobody chosen there is nothing to save, so the button goes.
    saveButton->SetActive(!selectedCharacters.empty());
    selectedCharactersPanel->SetActive(!selectedCharacters.empty());
    // A choice leaves the rows of the full list as they are and changes only their marks, while
    // the list of the chosen gains or loses cells and has to reload.
    charactersCollectionView->RefreshActiveCellViews();
    selectedCharactersCollectionView->ReloadData();
    selectedCharactersCollectionView->RefreshActiveCellViews();
}

void BoothMemberSelectController::Save() { Close(selectedCharacters); }

// --- Both lists ------------------------------------------------------------------------------------

int BoothMemberSelectController::GetNumberOfCells(CollectionViewBase& scroller) {
    // Both lists share this delegate and are told apart by address.
    bool isChosen = &scroller == selectedCharactersCollectionView.Get();
    return int(isChosen ? selectedCharacters.size() : allContents_.size());
}

Quvelo::UI::CollectionViewCell* BoothMemberSelectController::GetCellView(
    CollectionViewBase& scroller, int dataIndex, int /*cellIndex*/) {
    if (&scroller == selectedCharactersCollectionView.Get()) {
        auto* member = scroller.GetCellView(*selectedCharacterCellTemplate);
        member->SetData(selectedCharacters[size_t(dataIndex)]);
        return member;
    }
    const Row& row = allContents_[size_t(dataIndex)];
    auto* cell = scroller.GetCellView(*row.cell);
    cell->SetData(row.data);
    return cell;
}

float BoothMemberSelectController::GetCellViewSize(CollectionViewBase& scroller, int dataIndex) {
    // The chosen are measured by width, the rows of the full list by the height of their own
    // template.
    if (&scroller == selectedCharactersCollectionView.Get())
        return engine::UiRect::Find(selectedCharacterCellTemplate->Object())->Width();
    return engine::UiRect::Find(allContents_[size_t(dataIndex)].cell->Object())->Height();
}
