/*
 * Shows the stickers in a list, shares a tapped one, and lets the user make, duplicate, change,
 * delete or save them. Reload starts OnLoadStickers, which waits for FindStickers, puts its result
 * in items_ and tells the view. The menu's work runs in coroutines that hold the sticker by shared
 * pointer and the menu by Ref, since the list may be loaded again and the menu closed while they
 * wait. Pictures are drawn with the main avatar, which must be ready first.
 */
#include "module/app/studio/emoji/EmojiListController.h"

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/world/World.h"
#include "module/QUVELO.API/CacheableTextDownloadHandler.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/QuveloServiceManager.h"
#include "module/QUVELO.API/economy/QuestRequests.h"
#include "module/QUVELO.API/session/ProfileRequests.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Assets/QuveloAssetRequest.h"
#include "module/QUVELO.Common/phone/NativeCameraRoll.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/QUVELO/photo/AvatarPicture.h"
#include "module/app/bridge/NativeProxyScreens.h"
#include "module/app/camera/save/QuveloShareController.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/popup/ResultOf.h"
#include "module/app/studio/emoji/EmojiCreateController.h"

ENGINE_COMPONENT(EmojiCollectionViewCell, "EmojiCollectionViewCell", stickerImage, moreButton)
ENGINE_CALLS(EmojiCollectionViewCell, ShowMore)
ENGINE_COMPONENT(EmojiListController, "EmojiListController", collectionView, cellTemplate)
ENGINE_CALLS(EmojiListController, CreateSticker, DownloadAllStickers)

using Quvelo::QuveloStickerImage;
using Quvelo::Services::QuveloServiceManager::ShowErrorCodeToast;
using Stickers = EmojiListController::Stickers;
namespace Service = Quvelo::Services::QuveloServiceManager;

namespace {

const engine::AtStart install([] {
    *NativeProxyEmoji::Maker = []() -> Popup* {
        return TemplateFactory::Instantiate<EmojiListController>();
    };
});

// Takes localization keys, not texts. True when the user confirms.
engine::RoutineOf<bool> Ask(std::string text, std::string confirm) {
    return MessageBox::Ask(Localization::Get("ALERT_WAIT"), Localization::Get(text),
                           Localization::Get(confirm), Localization::Get("COMMON_CONFIRM_CANCLE"));
}

}  // namespace

// --- A sticker -------------------------------------------------------------------------------------

void EmojiCollectionViewCell::RefreshCellView() {
    if (!Data()) return;
    stickerImage->Context = MainAvatar::MainContext();
    stickerImage->id = Data()->id;
    stickerImage->url = Data()->ImageURL();
    moreButton->SetActive(!Data()->isLocal);
}

void EmojiCollectionViewCell::OnClick(const engine::PointerEvent&) {
    if (Data()) engine::Dispatcher::Start(SendEmoji(Data()));
}

void EmojiCollectionViewCell::ShowMore() {
    if (auto* list = Object().GetAbove<EmojiListController>()) list->ShowMoreMenu(Data());
}

// Static, with its own share of the sticker: the cell may get other data while the picture is
// drawn, and nothing here reads the cell.
engine::Routine EmojiCollectionViewCell::SendEmoji(
    std::shared_ptr<const QuveloStickerModel> sticker) {
    constexpr int size = 1024;
    std::optional loading(Loading::Create());
    engine::Ref<Quvelo::QuveloContext> avatar(MainAvatar::MainContext());
    if (!co_await Quvelo::PictureReady(avatar)) {
        Toast::Show(Toast::Type::Error, Localization::Get("COMMON_ERROR_NETWORK"));
        co_return;
    }
    auto picture =
        co_await QuveloStickerImage::Ensure(avatar, sticker->id, sticker->ImageURL(), false, size);
    // The loading sign would otherwise last until the sharing below is over, as it lives as long
    // as the coroutine does.
    loading.reset();
    if (!picture) co_return;
    Service::ActionRequestAsync({Quvelo::Services::QuestCode::B_002});
    co_await QuveloShareController::ShareToOther({.picture = picture->Content()}, "");
}

// --- The list --------------------------------------------------------------------------------------

void EmojiListController::OnStart() {
    PopupBase::OnStart();
    cellTemplate->Object().SetActive(false);
    collectionView->SetDelegate(this);
}

void EmojiListController::OnOpening() {
    PopupBase::OnOpening();
    // The hold on the main avatar lasts from here until OnClosing gives it back.
    awake_.emplace();
}
void EmojiListController::OnClosing() {
    PopupBase::OnClosing();
    awake_.reset();
}

void EmojiListController::OnOpened() {
    PopupBase::OnOpened();
    Reload();
    QuveloAnalytics::AppendEventCount("emoji_enter");
}

void EmojiListController::OnBackKeyDown() {
    // Read before the base handles the key, which may close the popup and so change the answer.
    bool wasActive = IsActive();
    PopupBase::OnBackKeyDown();
    if (wasActive && !NativeProxyBackKeyDownDisable) NativeProxyEmoji::OnBackKeyDown();
}

Quvelo::UI::CollectionViewCell* EmojiListController::GetCellView(
    Quvelo::UI::CollectionViewBase& scroller, int dataIndex, int) {
    auto* cell = scroller.GetCellView(*cellTemplate);
    cell->Object().SetActive(true);
    cell->SetData(items_.at(size_t(dataIndex)));
    return cell;
}

// The two sources fail apart from each other: when the user's list can't be loaded, a toast says
// so and the default ones are still returned; when those fail, the user's remain.
engine::RoutineOf<Stickers> EmojiListController::FindStickers() {
    Stickers stickers;
    auto request = Service::GetEmojiList();
    co_await request;
    if (auto own = request.isSuccess() ? request.Value() : nullptr) {
        for (const QuveloStickerModel& sticker : own->stickers)
            stickers.push_back(std::make_shared<const QuveloStickerModel>(sticker));
    } else {
        Toast::Show(Toast::Type::Error, Localization::Get("EMOJI_NOT_LOADED"));
    }
    auto contents = co_await Service::GetDefaultEmojiAsyncOperation();
    for (const QuveloContent& content : contents.ValueOr({})) {
        // A default content becomes a sticker model with isLocal set, by which the cells and the
        // menu tell it from the user's own ones.
        QuveloStickerModel sticker{.userId = QuveloUserInfo::Instance().userId,
                                   .id = content.id,
                                   .image = content.path,
                                   .isLocal = true};
        stickers.push_back(std::make_shared<const QuveloStickerModel>(std::move(sticker)));
    }
    co_return stickers;
}

void EmojiListController::Reload() {
    // A call while a load runs is dropped, not kept for later.
    if (!isLoading_) engine::Dispatcher::Start(OnLoadStickers(), *this);
}

engine::Routine EmojiListController::OnLoadStickers() {
    isLoading_ = true;
    auto loading = Loading::Create();
    // Nothing is awaited between this and ReloadData, so the view learns of the new count at once.
    items_ = co_await FindStickers();
    isLoading_ = false;
    collectionView->ReloadData();
}

// --- What can be done with one ---------------------------------------------------------------------

void EmojiListController::ShowMoreMenu(const Sticker& sticker) {
    // Makes an entry whose callback starts a member routine. The sticker is captured by value,
    // since the cell's data may be replaced while the menu is open.
    auto item = [this, sticker](const char* text, bool isEnabled, auto act) {
        ActionSheetItem made{.title = Localization::Get(text), .enabled = isEnabled};
        made.callback = [this, sticker, act](ActionSheet& sheet) {
            engine::Dispatcher::Start((this->*act)(sticker, sheet), *this);
        };
        return made;
    };
    // For a default sticker the second and third entries are disabled, which leaves duplicating as
    // the only choice.
    bool isOwn = !sticker->isLocal;
    std::vector<ActionSheetItem> items{
        item("COMMON_CONFIRM_DUP", true, &EmojiListController::DuplicateSticker),
        item("COMMON_CONFIRM_MOD", isOwn, &EmojiListController::EditSticker),
        item("COMMON_CONFIRM_DELETE", isOwn, &EmojiListController::DeleteSticker)};
    items.back().textColor = *engine::Color::Parse("#C92A51");
    ActionSheet* sheet = ActionSheet::Show(std::move(items), true);
    if (!sheet) return;
    // It stays until the work is done.
    sheet->closeWhenSelected = false;
    sheet->Open();
}

// The menu closes on success and on failure alike, and before the error toast. It may have been
// closed during the request, hence the check. Only a success loads the list again.
engine::Routine EmojiListController::DuplicateSticker(Sticker sticker, Menu menu) {
    auto loading = Loading::Create();
    auto request = Service::DuplicateEmoji(QuveloUserInfo::Instance().userId, sticker->id);
    co_await request;
    if (menu) menu->Close();
    if (!request.isSuccess()) co_return ShowErrorCodeToast(request, {});
    Reload();
}

engine::Routine EmojiListController::DeleteSticker(Sticker sticker, Menu menu) {
    // A refusal ends the work here and leaves the menu open.
    if (!co_await Ask("EMOJI_CUSTOM_DELETE", "COMMON_CONFIRM_DELETE")) co_return;
    auto loading = Loading::Create();
    auto request = Service::DeleteEmoji(sticker->id);
    co_await request;
    if (menu) menu->Close();
    if (!request.isSuccess()) co_return ShowErrorCodeToast(request, {});
    QuveloAnalytics::AppendEventCount("emoji_delete");
    Reload();
}

engine::Routine EmojiListController::EditSticker(Sticker sticker, Menu menu) {
    // Kept in an optional to end before the maker opens, as this coroutine then waits for the
    // maker's result.
    std::optional loading(Loading::Create());
    // A changed one may stay at its address: neither one from before another phone's change nor this one may be kept for it.
    const std::string kept = CacheableTextDownloadHandler::GetCacheKey(sticker->ImageURL());
    QuveloAssetRequest::DeleteCache(kept);
    auto loaded = co_await Quvelo::QuveloSticker::Load(sticker->id, sticker->ImageURL(), false);
    QuveloAssetRequest::DeleteCache(kept);
    loading.reset();
    if (menu) menu->Close();
    if (!loaded || !loaded->sticker) {
        Toast::Show(Toast::Type::Error, Localization::Get("COMMON_ERROR_NETWORK_OCCURED"));
        co_return;
    }
    // The list's id replaces whatever the description carried, so the maker gets the id that the
    // service knows.
    loaded->sticker->id = sticker->id;
    co_await OpenMaker(std::move(loaded->sticker));
}

void EmojiListController::CreateSticker() { engine::Dispatcher::Start(OpenMaker({}), *this); }

// Without a sticker the maker begins a new one. The list is loaded again only when the maker's
// result is true, not when the user just leaves.
engine::Routine EmojiListController::OpenMaker(std::optional<Quvelo::QuveloSticker> sticker) {
    engine::Ref<EmojiCreateController> maker(
        PopupExtensions::OpenPopuphPage<EmojiCreateController>(*this));
    if (!maker) co_return;
    // Has to be set before the popup has opened, so nothing may be awaited between opening it and
    // this.
    maker->InitSticker = std::move(sticker);
    if (co_await ResultOf(maker.Get())) Reload();
}

// --- All of them -----------------------------------------------------------------------------------

engine::RoutineOf<std::vector<std::string>> EmojiListController::OnPrepareStickers(
    Stickers stickers) {
    // A hold of its own, as this static routine can run without a list whose awake_ would do it.
    MainAvatar::MainContextHold awake;
    auto loading = Loading::Create();
    std::vector<std::string> paths;
    engine::Ref<Quvelo::QuveloContext> avatar(MainAvatar::MainContext());
    if (!co_await Quvelo::PictureReady(avatar)) co_return paths;
    for (const Sticker& sticker : stickers) {
        auto picture =
            co_await QuveloStickerImage::Ensure(avatar, sticker->id, sticker->ImageURL());
        // The avatar may have gone during the wait, and GetCachePath needs it. The paths found so
        // far are returned.
        if (!avatar) break;
        if (picture) {
            paths.push_back(QuveloStickerImage::GetCachePath(*avatar, sticker->id));
        } else {
            engine::Log::Warning("no picture of the sticker " + sticker->id);
        }
    }
    co_return paths;
}

void EmojiListController::DownloadAllStickers() { engine::Dispatcher::Start(SaveAll(), *this); }

engine::Routine EmojiListController::SaveAll() {
    // The permission is asked for before the list is looked at; without it, or with no items,
    // nothing follows.
    if (!co_await QuveloShareController::EnsurePermission() || items_.empty()) co_return;
    if (!co_await Ask("EMOJI_ALL_SAVE", "COMMON_CONFIRM_SAVE")) co_return;
    // The routine gets its own copy of the list, so a Reload meanwhile doesn't change what is
    // drawn.
    auto files = co_await OnPrepareStickers(items_);
    auto loading = Loading::Create();
    if (!NativeCameraRoll::SaveToCameraRoll(files)) co_return QuveloShareController::TellFailure();
    Toast::Show(Toast::Type::Info, Localization::Get("TOAST_MSG_SAVE"));
}
