/*
 * Shows one animal in one of three states: not owned, owned, or about to be raised a level.
 * Refresh picks the state from the user's data, ShowType fills the texts for it and ShowButtons
 * the buttons, so all three depend on type_ and on the level row that Present finds. Confirming
 * first leads to the level-up state and, once there, starts BuyLevel. That hands Orders both the
 * call that buys and a way to find out later whether the level has come.
 */
#include "module/app/world/activity/rescue/AnimalRescueManageConfirmPopup.h"

#include "engine/base/Key.h"
#include "engine/base/Record.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/QUVELO.GUI/screen/PriceTag.h"
#include "module/app/orders/Orders.h"
#include "module/app/room-common/AskSurely.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world/activity/rescue/AnimalRescue.h"
#include "module/app/world/activity/rescue/RiddenAnimal.h"

ENGINE_COMPONENT(QuveloWorld::Game::AnimalRescueManageConfirmPopup,
                 "QuveloWorld.Game.AnimalRescueManageConfirmPopup", thumb, thumbBG, goLock,
                 textName, textLevel, textDesc, textAcquisitionCondition, levelUp, textBefore,
                 textAfter, goLevelUpEffect, buttonToggle, textButtonToggle, buttonLevelup,
                 fadeLevelup, cost, textCost, buttonLevelupMax)
ENGINE_CALLS(QuveloWorld::Game::AnimalRescueManageConfirmPopup, OnClickToggle)

namespace QuveloWorld::Game {

using MasterData::AnimalRescueAnimalManage;
using MasterData::AnimalRescueAnimalManageRow;
using MasterData::AnimalRescueAnimalRow;
using MasterData::WorldLocalization;
using Popup = AnimalRescueManageConfirmPopup;
using Server = World::RpcManager;

namespace {

AnimalRescue* Rescue() { return RoomController::Find<AnimalRescue>(); }

std::string LevelText(int32_t level) {
    return WorldLocalization::Get("JumpGame_ITEM_Level", level);
}

/// The popup stays as it was, unless only the answer was lost.
VezeZurozu::Net::OnCallFailed LogFailure(const char* call) {
    // When only the answer was lost, the server may still have carried out the call, so the user's
    // data is loaded again. A plain refusal changed nothing and is just logged.
    return [call](const engine::RpcStatus& status, const std::string&) {
        Debug::LogErrorFormat("[AnimalRescue.{0}] error: {1}", call, status.detail);
        if (VezeZurozu::Net::IsLost(status) && Rescue()) Rescue()->Reload();
    };
}

}  // namespace

void Popup::Show(const MasterData::AnimalRescueAnimal::Found& animal) {
    auto* popup = Rescue() ? Create<Popup>() : nullptr;
    if (!popup) return;
    // Has to be set before Refresh, which looks up the level and the ownership by this animal.
    popup->animal_ = animal;
    popup->textName->text = animal->Name();
    // The price tag counts as paying for as long as the routine in buying_ runs.
    popup->cost->Get<PriceTag>()->isPaying = [popup] { return !popup->buying_.Done(); };
    popup->Refresh();
    Rescue()->OnRefresh.Add(*popup, [popup] { popup->Refresh(); });
    popup->Open();
}

// Stays on the level-up state after a purchase while there is a further level. With three levels,
// going from 1 to 2 keeps it there, and going from 2 to 3 falls back to TOGGLE because Next finds
// nothing. An animal that isn't owned gets VIEW, whatever was shown before.
void Popup::Refresh() {
    Level level = Present();
    bool rises = type_ == TYPE::LEVELUP && level && level->Next();
    if (!Rescue()->user.GetAnimalInfo(animal_->item_id)) return ShowType(TYPE::VIEW);
    ShowType(rises ? TYPE::LEVELUP : TYPE::TOGGLE);
}

// An animal the user doesn't own is shown with the values of level 1. The result is empty if the
// table has no row for the level, so callers test it before use.
Popup::Level Popup::Present() const {
    const auto* owned = Rescue()->user.GetAnimalInfo(animal_->item_id);
    return AnimalRescueAnimalManage::Get(animal_->item_id, owned ? owned->level() : 1);
}

std::string Popup::Effects(const Level& level) const {
    if (!level) return "";
    std::string effects =
        WorldLocalization::Get(animal_->localize_option1, level->item_option_1_display);
    if (level->Item2() == AnimalRescueAnimalManageRow::ITEM_OPTION::NONE) return effects;
    return effects + "\n" +
           WorldLocalization::Get(animal_->localize_option2, level->item_option_display_2);
}

// LEVELUP may only be asked for when the present level has a next one, since both rows are read
// below without a test. Refresh and OnConfirm see to that.
void Popup::ShowType(TYPE type) {
    // Stored first, because ShowButtons reads type_ and not the parameter.
    type_ = type;
    Level level = Present();
    bool isOwned = type != TYPE::VIEW;
    bool rises = type == TYPE::LEVELUP;
    thumb->Show(animal_->item_id, level ? level->level : 1);
    thumb->SetGray(!isOwned);
    thumbBG->color = isOwned ? animal_->BgColor() : AnimalRescueAnimalRow::NOT_HAVE_BG_COLOR;
    goLock->SetActive(!isOwned);
    textLevel->text = rises || !level ? "" : LevelText(level->level);
    textDesc->text = rises ? "" : Effects(level);
    textAcquisitionCondition->text =
        isOwned
            ? ""
            : WorldLocalization::Get("AnimalRescue_Animal_AcquisitionCondition", animal_->Name());
    // Texts that don't belong to the state were set empty above, and here their objects are hidden
    // too.
    for (engine::Label* label : {textLevel.Get(), textDesc.Get(), textAcquisitionCondition.Get()}) {
        label->Object().SetActive(!label->text.empty());
    }
    levelUp->SetActive(rises);
    if (rises) {
        textBefore->text = LevelText(level->level) + "\n" + Effects(level);
        textAfter->text = LevelText(level->Next()->level) + "\n" + Effects(level->Next());
    }
    ShowButtons(level);
}

void Popup::ShowButtons(const Level& level) {
    bool isRidden = RiddenAnimal::Of(Account::id()) == animal_->item_id;
    bool hasNext = level && level->Next();
    buttonToggle->SetActive(type_ == TYPE::TOGGLE);
    textButtonToggle->text = WorldLocalization::Get(isRidden ? "JumpGame_Shop_Button_Remove"
                                                             : "AnimalRescue_Animal_Ride");
    buttonLevelup->SetActive(type_ != TYPE::VIEW && hasNext);
    buttonLevelupMax->SetActive(type_ == TYPE::TOGGLE && !hasNext);
    // The price is 0 outside the level-up state, so the button that merely leads there isn't paled
    // for want of coins. In that state, 300 coins against a price of 500 give an alpha of 0.5, and
    // exactly 500 give 1.
    int32_t price = type_ == TYPE::LEVELUP && level ? level->up_cost : 0;
    cost->SetActive(type_ == TYPE::LEVELUP);
    textCost->text = engine::Format("{0:n0}", price);
    constexpr float pale = 0.5F;
    fadeLevelup->alpha = AnimalRescueUser::Coins() >= price ? 1 : pale;
}

void Popup::OnClickToggle() {
    // The same call mounts and dismounts; the room tells everybody what it came to.
    Rescue()->managing.Ask(
        [&] { return Static<Server>::Instance()->EquipAnimal(animal_->item_id); },
        [self = engine::Ref(this)](const qwpb::ResEquipAnimal&) {
            // The popup may be gone by the time the answer arrives, hence the reference that is
            // tested first.
            if (self) self->Close();
        },
        LogFailure("EquipAnimalRescue"));
}

// The same button has two meanings: from TOGGLE it only opens the level-up state, and from there
// it buys. With too few coins the press does nothing. The level is looked up anew, as it may have
// changed since the popup was drawn.
void Popup::OnConfirm() {
    Level level = Present();
    if (type_ == TYPE::VIEW || !level || !level->Next()) return;
    if (type_ == TYPE::TOGGLE) return ShowType(TYPE::LEVELUP);
    if (AnimalRescueUser::Coins() >= level->up_cost) LevelUp();
}

void Popup::OnCancel() {
    type_ == TYPE::LEVELUP ? ShowType(TYPE::TOGGLE) : WorldBasePopup::OnCancel();
}

// Relies on OnConfirm having found a level row. Keeping the handle in buying_ is what lets the
// price tag see the purchase.
void Popup::LevelUp() { buying_ = Start(BuyLevel(animal_->item_id, Present()->level)); }

namespace {

// Translates the outcome for Orders: Unsent if there is no server to ask, Silence if the answer
// was lost and the purchase may have happened, No if the call failed otherwise. The id is taken by
// value so that it outlives the wait.
engine::RoutineOf<Orders::Word> SendLevelUp(std::string animal) {
    if (!Static<Server>::Instance()) co_return Orders::Word::Unsent;
    auto told = co_await Static<Server>::Instance()->LevelUpAnimalRescue(animal);
    if (!told) {
        auto status = VezeZurozu::Net::CallFailure(told.Error());
        Debug::LogErrorFormat("[AnimalRescue.LevelUpAnimalRescue] error: {0}", status.detail);
        co_return VezeZurozu::Net::IsLost(status) ? Orders::Word::Silence : Orders::Word::No;
    }
    // The coins are set before the room is looked for, so the balance is right even if the user
    // has left meanwhile.
    Balance::Set(AnimalRescueUser::Currency, told->coin());
    if (!Rescue()) co_return Orders::Word::Yes;
    if (Rescue()->user.GetAnimalInfo(told->animalid())) {
        Rescue()->SetLevel(told->animalid(), told->level());
    } else {
        Debug::LogErrorFormat("[AnimalRescue.GetAnimalInfo] Not found animal id: {0}",
                              told->animalid());
    }
    co_return Orders::Word::Yes;
}

// Names an order by the animal and the level it had before: for an animal "a" at level 3 the key
// is "a above 3".
const engine::HeldKey levelAbove("{0} above {1}");

// Finds out whether a purchase came through by asking for fresh user data and comparing it with
// what BuyLevel noted. If the data can't be had, the default result is returned.
engine::RoutineOf<Orders::Found> LookForLevel(engine::Json before) {
    // Who has left the map is told at the next visit.
    if (!Rescue() || !WorldFlags::Is(isAnimalRescue)) co_return Orders::Found{Orders::Word::Unsent};
    if (!co_await AnimalRescue::AskUserData()) co_return Orders::Found();
    auto [rise, then] = before.MemberAt(0);
    const auto* owned = Rescue()->user.GetAnimalInfo(then["animal"].AsText());
    // Any higher level counts: noted at 3, the order has come at 4 and also at 5, but not while it
    // is still 3.
    bool hasRisen = owned && owned->level() > then["level"].AsInt();
    // Yes means here that the question was answered. Whether the level came is told by the key in
    // come, which stays empty otherwise.
    Orders::Found found{.word = Orders::Word::Yes};
    if (hasRisen) found.come = {std::string(rise)};
    co_return found;
}

}  // namespace

engine::Routine Popup::BuyLevel(std::string animal, int32_t level) {
    Orders::One order{.kind = Orders::Kind::Use, .look = LookForLevel};
    // LookForLevel reads these members back, so their names and the single entry have to match
    // what it expects.
    order.things.Set(levelAbove.Of(animal, std::to_string(level)).Text(),
                     engine::Json::Object().Set("animal", animal).Set("level", level));
    order.make = [animal](const auto&) { return SendLevelUp(animal); };
    if (co_await Orders::Make(std::move(order)) != Orders::End::Come) co_return;
    // Switched off first, so that an effect still on from the previous level starts again.
    goLevelUpEffect->SetActive(false);
    goLevelUpEffect->SetActive(true);
}

}  // namespace QuveloWorld::Game
