/*
 * Runs the shop in which the user's avatar tries on items, outfits and colours before they are
 * saved. Choosing a category leads to a subcategory, whose keyword is searched for, and the
 * results fill the browser; what is tapped there is put on the avatar directly. A store made from
 * the avatar in OnStart keeps the initial look and the undo steps, and the methods that change the
 * look push a step first, except for colours that are only tried. Saving first gives back what the
 * user can't use, then sends the look and closes with a result. Closing without a result rolls the
 * avatar back.
 */
#include "module/app/studio/shop/ShopController.h"

#include <algorithm>
#include <array>

#include "engine/base/Key.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloServiceManager.h"
#include "module/QUVELO.API/catalogue/QuveloContentExtensions.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO.API/catalogue/SavedOutfit.h"
#include "module/QUVELO.API/session/ItemRequests.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/QUVELO/photo/AvatarPicture.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/orders/AccountSync.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/studio/preview/QuveloExtension.h"

ENGINE_COMPONENT(ShopController, "ShopController", shop, categories, subCategories, browser, colors,
                 outfits, undoButton, redoButton)
ENGINE_CALLS(ShopController, Undo, Redo, Save)

namespace Service = Quvelo::Services::QuveloServiceManager;

namespace {

/// These slots get what they had before. A dress and what it displaces change places as a whole.
void PutBack(Quvelo::QuveloMetadata& now, const std::vector<QuveloPropertyFlag>& slots,
             const Quvelo::QuveloMetadata& before) {
    using enum QuveloPropertyFlag;
    // These three exclude one another: a dress stands in for top and bottom.
    constexpr std::array body = {ClothesDress, ClothesTop, ClothesBottom};
    for (QuveloPropertyFlag slot : slots) {
        // True if a dress was put on or taken off since then. With a dress now and top T and
        // bottom B before, giving back the dress also returns T and B; resetting the dress slot
        // alone would leave the avatar without either. If another of the three slots follows, both
        // looks agree about the dress by then, and it just gets its old value once more.
        bool isWhole = std::ranges::count(body, slot) == 1 &&
                       now.Get(ClothesDress).empty() != before.Get(ClothesDress).empty();
        if (!isWhole)
            now.Set(slot, before.Get(slot));
        else
            for (QuveloPropertyFlag part : body) now.Set(part, before.Get(part));
    }
}

/// What the shell finds may be hidden, no longer sold or not out yet.
std::vector<QuveloContent> Offered(const engine::Result<std::vector<QuveloContent>>& found) {
    // A failed search counts as an empty one, so callers see no difference between an error and no
    // results.
    std::vector<QuveloContent> offered = found.ValueOr({});
    std::erase_if(offered, [](const QuveloContent& content) { return !content.IsValid(); });
    return offered;
}

/// When the latest of those that are new came; 0 without any.
int64_t NewestOf(const std::vector<QuveloContent>& contents) {
    int64_t newest = 0;
    for (const QuveloContent& content : contents) {
        // Old contents don't count, however late their date: new ones from 100 and 300 beside an
        // old one from 500 give 300.
        if (content.IsNew()) newest = std::max(newest, content.startDate);
    }
    return newest;
}

}  // namespace

// --- Its life --------------------------------------------------------------------------------------

void ShopController::OnStart() {
    ShopControllerBase::OnStart();
    // These connections must stand before OnOpened selects the first category, as that selection
    // is what fills the lists.
    categories->SelectedCategoryChanged.Add(
        *this, [this](const ShopCategories::Category& category) { ShowCategory(category); });
    subCategories->SelectedSubCategoryChanged.Add(
        *this,
        [this](const ShopCategories::SubCategory* subCategory) { ShowSubCategory(subCategory); });
    browser->selectedContentChanged.Add(
        *this, [this](const Content& before, const Content& now) { PutOn(before, now); });
    colors->SelectedColorChanged.Add(*this,
                                     [this](const engine::Color& color) { Recolour(color); });
    colors->ColorTried.Add(*this, [this](const engine::Color& color) { TryColour(color); });
    outfits->View().SelectedIndexChanged.Add(*this, [this] {
        // Index 0 is the cell that saves, -1 is no selection, and outfits begin at 1, so index 3
        // means coordiList[2]. Setting -1 after a choice may raise this event again, which then
        // ends at the check for index <= 0.
        int index = outfits->View().SelectedIndex();
        if (index == 0) engine::Dispatcher::Start(SaveOutfit(), *this);
        if (index <= 0) return;
        ChooseOutfit(outfits->Coordi().coordiList.at(size_t(index) - 1).coordi);
        outfits->View().SetSelectedIndex(-1);  // so that another tap puts it on again
    });
    outfits->more.Add(*this, [this](const std::string& id) {
        engine::Dispatcher::Start(DeleteOutfit(id), *this);
    });
    Quvelo::QuveloContext* avatar = MainAvatar::MainContext();
    // Without an avatar store_ stays empty, which is why methods that can be reached later test it
    // before they use it.
    if (!avatar) return Close();
    avatar->editMode = true;
    // From here on initialMetadata() is the look that a rollback, GiveBack and the test for
    // unsaved work refer to. Refresh needs the store, so it comes after.
    store_.emplace(*avatar);
    Refresh();
}

void ShopController::OnOpened() {
    ShopControllerBase::OnOpened();
    AccountSync::Refresh();
    categories->SetCategories(shop);
    // The tree has to be set first, since a category from a tree the list doesn't have can't be
    // selected.
    categories->SetSelectedCategory(&shop->categories.at(size_t(shop->defaultIndex)));
    LookForNews();
}

bool ShopController::HasUnsavedWork() const {
    const Quvelo::QuveloContext* avatar = MainAvatar::MainContext();
    // Looks are compared, not steps: hair that was changed and then undone is no unsaved work. Nor
    // is there any once a result is set.
    return avatar && store_ && !Result &&
           !QuveloExtension::GetChangedProperties(store_->initialMetadata(), avatar->Metadata)
                .empty();
}

void ShopController::OnClosing() {
    ShopControllerBase::OnClosing();
    // Before the rollback, and while store_ exists: closing puts a tried colour back through
    // TryColour, which does nothing without the store and after a rollback would write over the
    // restored colour.
    colors->CloseColorPanels();
    if (!Result && store_) store_->RollbackSync(false);
    // What is still on its way changes the avatar no more.
    store_.reset();
    if (auto* avatar = MainAvatar::MainContext()) avatar->editMode = false;
}

// --- What it offers --------------------------------------------------------------------------------

void ShopController::ShowCategory(const ShopCategories::Category& category) {
    bool isOwn = category.customType == ShopCategories::CustomType::MY;
    outfits->Object().SetActive(isOwn);
    browser->Object().SetActive(!isOwn);
    // Loaded anew each time the category is shown; meanwhile the list keeps what it had.
    if (isOwn) engine::Dispatcher::Start(LoadOutfits(), *this);
    subCategories->SetCategory(&category);
    // No subcategory can be selected here, so the browser is emptied and the colours are hidden by
    // a direct call.
    if (category.subCategories.empty()) return ShowSubCategory(nullptr);
    subCategories->SetSelectedSubCategory(
        &category.subCategories.at(size_t(category.defaultIndex)));
}

void ShopController::ShowSubCategory(const ShopCategories::SubCategory* subCategory) {
    colors->SetCategory(subCategory);
    if (!subCategory) return browser->SetContents({});
    QuveloContentsExtention::SearchContentsAsync(subCategory->keyword, true)
        .Then(*this, [this, subCategory](const auto& found) {
            // The user may have moved on while the search ran. An answer for a subcategory that is
            // no longer chosen must neither fill the browser nor count as seen.
            if (subCategories->SelectedSubCategory() != subCategory) return;
            const std::vector<QuveloContent> offered = Offered(found);
            // The version is the start date of the newest content that was shown, and it only
            // grows. With 100 stored and contents from 300 it becomes 300; with nothing new,
            // newest is 0 and it stays.
            if (int64_t newest = NewestOf(offered); newest > subCategory->ContentsVersion())
                subCategory->SetContentsVersion(newest);
            TellNews(*subCategory, false);
            ContentsBrowser::List contents;
            // The browser gets shared copies, since the list of offers ends with this callback.
            for (const QuveloContent& content : offered)
                contents.push_back(std::make_shared<const QuveloContent>(content));
            browser->SetContents(std::move(contents));
        });
}

void ShopController::LookForNews() {
    for (const ShopCategories::Category& category : shop->categories) {
        for (const ShopCategories::SubCategory& part : category.subCategories) {
            // One search for each subcategory, with answers in whatever order they come. The
            // reference to part points into the shop's tree, so the tree mustn't be rebuilt while
            // searches run.
            QuveloContentsExtention::SearchContentsAsync(part.keyword, true)
                .Then(*this, [this, &part](const auto& found) {
                    // Only compares and stores no version, because contents count as seen when
                    // ShowSubCategory shows them. If the subcategory was opened first, its version
                    // is already up to date and no dot appears: 300 > 300 is false.
                    TellNews(part, NewestOf(Offered(found)) > part.ContentsVersion());
                });
        }
    }
}

void ShopController::TellNews(const ShopCategories::SubCategory& part, bool hasNew) {
    for (ShopCategories::Category& category : shop->categories) {
        for (ShopCategories::SubCategory& each : category.subCategories) {
            // Found by address, because callers hold a const reference while the flag is changed
            // in the shop's own tree.
            if (&each == &part) each.hasNew = hasNew;
        }
        // A main category keeps its dot until the last of its subcategories has lost its own; one
        // without subcategories has none.
        category.hasNew =
            std::ranges::any_of(category.subCategories, &ShopCategories::SubCategory::hasNew);
    }
    categories->RefreshActiveCellViews();
    subCategories->RefreshActiveCellViews();
}

// --- What the avatar tries -------------------------------------------------------------------------

void ShopController::PutOn(const Content& before, const Content& now) {
    Quvelo::QuveloContext* avatar = MainAvatar::MainContext();
    // Without now the item before is taken off, without before nothing is replaced. After this
    // test at least one of them exists, which the next lines rely on.
    if (!avatar || !store_ || (!before && !now)) return;
    // A second tap takes things off, but leaves nobody bald.
    if (!now && before->property == QuveloPropertyFlag::Hair) return;
    // An outfit that is still being looked up would otherwise arrive later and replace this
    // choice.
    outfit_.Clear();
    BeginStep();
    QuveloPropertyFlag flag = (now ? now : before)->property;
    // Null when an item is taken off; the flag then comes from the item before.
    avatar->Metadata.SetContent(flag, now.get());
    QuveloExtension::PlayReactionAnimation(*avatar, flag);
    Refresh();
}

engine::Routine ShopController::LoadOutfits() {
    auto request = Service::CharacterCoordiListRequest();
    co_await request;
    // If the request fails, the outfits already listed stay.
    if (auto own = request.isSuccess() ? request.Value() : nullptr) outfits->SetCoordi(*own);
}

void ShopController::ChooseOutfit(const QuveloCharacterCoordiDetail& outfit) {
    // The outfit is captured by value, because the list it comes from can be reloaded before the
    // answer is there. The undo step is left to PutOnOutfit, so a failed lookup leaves no empty
    // step behind.
    outfit_.Ask(FindOutfit(outfit), [this, outfit](const auto& contents) {
        if (contents) return PutOnOutfit(*contents, outfit);
        Toast::Show(Toast::Type::Error, Localization::Get("COMMON_ERROR_NETWORK"));
    });
}

void ShopController::PutOnOutfit(const std::vector<QuveloContent>& contents,
                                 const QuveloCharacterCoordiDetail& outfit) {
    Quvelo::QuveloContext* avatar = MainAvatar::MainContext();
    if (!avatar || !store_) return;
    BeginStep();
    // Clothes are cleared first, or slots the outfit doesn't mention would keep what was worn: a
    // hat would stay on with an outfit that has none.
    for (QuveloPropertyFlag flag : ClothProperties()) avatar->Metadata.Set(flag, "");
    for (const QuveloContent& content : contents) avatar->Metadata.SetContent(content);
    for (const auto& [property, color] : outfit.colors)
        avatar->Metadata.SetColor(QuveloPropertyFlags::Parse(property), color);
    Refresh();
}

namespace {

const engine::HeldKey savedOutfit("outfit {0} {1}");

/// The same for the same clothes and hair, in any order.
std::string NameOf(std::vector<std::string> items, const std::string& hair) {
    // Sorted in a copy, and hair in upper case, so items b, a with ff00aa give the same name as a,
    // b with FF00AA. SaveOutfit and LookForOutfit must both build names here, or a saved outfit
    // wouldn't be recognised.
    std::ranges::sort(items);
    return savedOutfit.Of(engine::Text::Upper(hair), engine::Text::Join(items, " ")).Text();
}

// The request itself is kept in word, because the order only passes on a summary and SaveOutfit
// needs the error code for its message. Arguments are taken by value, as the routine runs on after
// the call returns.
engine::RoutineOf<Orders::Word> SendOutfit(std::vector<std::string> items, engine::Color hair,
                                           engine::Image picture,
                                           std::shared_ptr<QuveloServiceRequestBase> word) {
    *word = co_await Service::SaveCharacterCoordiRequest(items, hair, engine::EncodePng(picture));
    co_return Orders::WordOf(*word);
}

/// One like it that wasn't among the former ones.
engine::RoutineOf<Orders::Found> LookForOutfit(engine::Json before) {
    auto answer = co_await Service::CharacterCoordiListRequest();
    Orders::Found found{.word = Orders::WordOfLook(answer)};
    auto own = answer.isSuccess() ? answer.Value() : nullptr;
    if (!own) co_return found;
    // The single entry SaveOutfit put into the order: the outfit's name, with the slot ids that
    // were taken before it was sent.
    auto [name, former] = before.MemberAt(0);
    for (const QuveloCharacterCoordiModel& each : own->coordiList) {
        // The same outfit may be saved twice, so the name alone proves nothing. If slot 2 already
        // had these clothes, only a match in another slot, say 3, shows that the new one has
        // arrived.
        const auto& colors = each.coordi.colors;
        if (NameOf(each.coordi.items, colors.empty() ? "" : colors[0].color) == name &&
            !former.Has(each.coordiSlotId))
            found.come = {std::string(name)};
    }
    co_return found;
}

}  // namespace

engine::Routine ShopController::SaveOutfit() {
    // Held as a Ref across the wait for the picture, during which the avatar may change or go.
    engine::Ref<Quvelo::QuveloContext> avatar(MainAvatar::MainContext());
    std::optional loading(Loading::Create());
    bool isReady = co_await Quvelo::PictureReady(avatar);
    outfits->View().SetSelectedIndex(-1);  // so that another tap saves another one
    const QuveloCharacterCoordi& own = outfits->Coordi();
    // With a maximum of 0 the check is skipped, and the answer to the request decides.
    if (own.maxCoordiSlot > 0 && !own.HasEmptySlot()) {
        Toast::Show(Toast::Type::Warning, Localization::Get("OUTFITS_FULL", own.maxCoordiSlot));
        co_return;
    }
    if (!isReady) {
        Toast::Show(Toast::Type::Error, Localization::Get("COMMON_ERROR_NETWORK"));
        co_return;
    }
    std::vector<std::string> items;
    for (QuveloPropertyFlag flag : ClothProperties()) {
        const std::string& value = avatar->Metadata.Get(flag);
        // Only values with a leading @ are sent, and without it: "@abc" becomes "abc". Empty slots
        // and other values are left out.
        if (value.starts_with('@')) items.push_back(value.substr(1));
    }
    engine::Color hair = avatar->Metadata.GetColor(QuveloPropertyFlag::Hair);
    engine::Image picture =
        Quvelo::AvatarPicture{.metres = 1.35F, .background = {1, 1, 1, 0}}.Take(*avatar);
    loading.reset();
    // Taken before the order is made, so that LookForOutfit can tell the new slot from those that
    // were there.
    engine::Json former = engine::Json::Object();
    for (const QuveloCharacterCoordiModel& each : own.coordiList)
        former.Set(each.coordiSlotId, true);
    auto word = std::make_shared<QuveloServiceRequestBase>();
    Orders::One order{.kind = Orders::Kind::Use, .look = LookForOutfit};
    order.things.Set(NameOf(items, hair.Hex(false)), std::move(former));
    // Copies are captured, since the order calls this after the locals may have moved on; word is
    // shared so that the answer is seen here as well.
    order.make = [items, hair, picture, word](const auto&) {
        return SendOutfit(items, hair, picture, word);
    };
    Orders::End end = co_await Orders::Make(std::move(order));
    if (end == Orders::End::Refused) Service::ShowErrorCodeToast(*word, {});
    // Loaded again only when the outfit has arrived; a refusal shows the service's error instead.
    if (end == Orders::End::Come) co_await LoadOutfits();
}

// The id is taken by value, because it must outlast the question and the request.
engine::Routine ShopController::DeleteOutfit(std::string id) {
    if (!co_await MessageBox::Ask(
            Localization::Get("ALERT_WAIT"), Localization::Get("OUTFIT_DELETE"),
            Localization::Get("COMMON_CONFIRM_DELETE"), Localization::Cancel()))
        co_return;
    auto loading = Loading::Create();
    auto request = co_await Service::DeleteCharacterCoordiRequest(id);
    if (!request.isSuccess()) Service::ShowErrorCodeToast(request, {});
    // Also after a lost answer: it may be gone.
    co_await LoadOutfits();
}

// Colours are compared as hex text, so a difference too small to show there makes no step. The
// first colour for a category pushes an undo and is remembered in recoloured_; the next ones for
// the same category push none, so one undo after five colours returns to the one before the first.
void ShopController::Recolour(engine::Color color) {
    Quvelo::QuveloContext* avatar = MainAvatar::MainContext();
    if (!avatar || !store_ || !colors->Category()) return;
    // Pickers round.
    if (avatar->Metadata.GetColor(colors->Category()->property).Hex() == color.Hex()) return;
    // Trying one colour after the other is one step.
    if (std::exchange(recoloured_, colors->Category()) != colors->Category()) store_->PushUndo();
    avatar->Metadata.SetColor(colors->Category()->property, color);
    Refresh();
}

// Makes no undo step, as the colour goes back when the panel closes. Methods that push or move
// through steps therefore close the panels first.
void ShopController::TryColour(engine::Color color) {
    if (auto* avatar = MainAvatar::MainContext(); avatar && store_ && colors->Category())
        avatar->Metadata.SetColor(colors->Category()->property, color);
}

// Callers must have checked store_ and must call this before they change the avatar, because the
// step keeps the look as it is now.
void ShopController::BeginStep() {
    colors->CloseColorPanels();  // what is only tried is in no step
    store_->PushUndo();
    recoloured_ = nullptr;
}

void ShopController::Undo() {
    // Closed before the store moves, or the tried colour's return would land on the restored look.
    colors->CloseColorPanels();
    store_->Undo();
    // Otherwise another colour for the same category would count as part of the undone step and
    // couldn't be taken back by itself.
    recoloured_ = nullptr;
    Refresh();
}
void ShopController::Redo() {
    colors->CloseColorPanels();
    store_->Redo();
    // As after an undo, the next colour begins a step of its own.
    recoloured_ = nullptr;
    Refresh();
}

void ShopController::Refresh() {
    undoButton->interactable = store_->canUndo();
    redoButton->interactable = store_->canRedo();
    // The active page may be of another kind or absent; the cast then gives null and there is no
    // selection to mark.
    if (auto* page = dynamic_cast<ContentsBrowserPage*>(browser->ActivePage()))
        page->UpdateSelection();
}

void ShopController::Save() {
    // Saving waits for a question and for the service, and a second tap meanwhile must not start
    // it again.
    if (!isSaving_) engine::Dispatcher::Start(OnSave(), *this);
}

// True means saving can go on: nothing worn is unusable, or the user agreed to do without it.
// False means he declined, or the avatar or the store went away.
engine::RoutineOf<bool> ShopController::GiveBack() {
    engine::Ref<Quvelo::QuveloContext> avatar(MainAvatar::MainContext());
    std::vector<QuveloPropertyFlag> slots;
    std::string names;
    for (QuveloPropertyFlag flag : QuveloPropertyFlags::All()) {
        auto content = QuveloContentExtensions::GetContent(avatar->Metadata, flag);
        // Collects what is worn but can't be used; its titles are joined for the question, as in
        // "Hat, Shoes".
        if (!content || content->CanUse()) continue;
        slots.push_back(flag);
        names += (names.empty() ? "" : ", ") + content->title;
    }
    if (slots.empty()) co_return true;
    bool isAgreed =
        co_await MessageBox::Ask("", Localization::Get("SHOP_SAVE_WITHOUT", names),
                                 Localization::Get("COMMON_CONFIRM_SAVE"), Localization::Cancel());
    // Checked again after the question, as the shop may have closed while it was open and store_
    // would be empty.
    if (!isAgreed || !avatar || !store_) co_return false;
    // Giving things back is a step like others, so if saving fails the user can undo it and have
    // the items on again.
    BeginStep();
    PutBack(avatar->Metadata, slots, store_->initialMetadata());
    Refresh();
    co_return true;
}

engine::Routine ShopController::OnSave() {
    isSaving_ = true;
    // What was only tried goes back.
    colors->CloseColorPanels();
    if (!co_await GiveBack()) {
        isSaving_ = false;
        co_return;
    }
    // The initial look is cloned because the store that owns it can be reset by closing while the
    // save is under way.
    bool isSaved = co_await QuveloExtension::SaveMetadata(engine::Ref(*MainAvatar::MainContext()),
                                                          true, store_->initialMetadata().Clone());
    // Lowered on success and failure alike, so that after an error the user can try again.
    isSaving_ = false;
    // Closing with a result keeps OnClosing from rolling the saved look back.
    if (isSaved) co_return Close(true);
    Toast::Show(Toast::Type::Error, Localization::Get("COMMON_FAIL_SAVE_TEMPORAL"));
}
