/*
 * Puts a player on a rescued animal, which is built as a vehicle, and gives him the abilities of
 * its level. Ride notes the animal in the player's data and adds, changes or removes the
 * component; OnEnable then creates the seat object and the driven vehicle. The model arrives later
 * through OnLoaded, and from then on OnFrame passes it the rider's height, state and jump. Until
 * it is there Model gives null, so whatever touches the model checks for that, and OnLoaded
 * catches up on what was missed.
 */
#include "module/app/world/activity/rescue/RiddenAnimal.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Common/sound/MusicManager.h"
#include "module/app/master-data/AnimalRescue.h"
#include "module/app/room-common/AvatarBody.h"
#include "module/app/room-common/RoomFeature.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world/area/zone/UIBlockArea.h"
#include "module/app/world/camera/CameraView.h"
#include "module/app/world/movement/CharacterMovementBase.h"
#include "module/app/world/vehicle/Vehicles.h"

ENGINE_TYPE(QuveloWorld::RiddenAnimal, "QuveloWorld.RiddenAnimal")

namespace QuveloWorld {

namespace {

// Only the user's own mounting is heard, not that of others in the room.
void PlaySound(const std::string& user, std::string_view key) {
    if (Account::IsMe(user)) VezeZurozu::Audio::SoundManager::instance().Play(key);
}

}  // namespace

std::string RiddenAnimal::Of(std::string_view user) {
    auto* ridden = WorldPlayerRegistry::Get<RiddenAnimal>(user);
    return ridden ? ridden->animal_ : "";
}

// The data is written before the checks, so it is kept even while there is no object to put the
// component on. Changing from one animal to another destroys the old component and adds a new one
// in the same call; the sound for getting off is then left out and only the one for mounting
// plays.
void RiddenAnimal::Ride(const std::string& user, const std::string& animal, int32_t level) {
    PlayerInfo* player = WorldPlayerRegistry::Get(user);
    if (!player) return;
    // A newcomer's avatar, and one that is built anew, finds it here.
    player->member.animalRescueId = animal;
    player->member.animalRescueLevel = level;
    // Who watches would have it before the camera: it waits until he plays.
    if (!player->object || !player->Plays()) return;
    auto* ridden = player->Get<RiddenAnimal>();
    if (ridden && ridden->animal_ == animal) return ridden->SetLevel(level);
    if (ridden) {
        DestroyNow(*ridden);
        if (animal.empty()) PlaySound(user, "AnimalRescue/game_aa_getoff");
    }
    if (animal.empty()) return;
    // Both fields are set in the initialiser because OnEnable builds the vehicle from animal_ and
    // applies level_.
    player->object->Add<RiddenAnimal>([&](RiddenAnimal& added) {
        added.animal_ = animal;
        added.level_ = level;
    });
    PlaySound(user, "AnimalRescue/game_aa_ride");
}

void RiddenAnimal::SetLevel(const std::string& user, const std::string& animal, int32_t level) {
    auto* ridden = WorldPlayerRegistry::Get<RiddenAnimal>(user);
    // Goes through Ride so that the level in the player's data changes together with that of the
    // component.
    if (ridden && ridden->animal_ == animal) Ride(user, animal, level);
}

// The object's name serves as the user's id. Without a setting for "AR_" plus the animal there is
// neither seat nor model, but the abilities of the level still apply.
void RiddenAnimal::OnEnable() {
    PlayerInfo* player = WorldPlayerRegistry::Get(Object().name);
    auto* vehicles = RoomController::Find<Vehicles>();
    auto setting = vehicles ? vehicles->SettingOf("AR_" + animal_) : nullptr;
    if (player && setting) {
        ride_ = engine::SceneObject::Create("Animal of " + player->userId, vehicles->Object());
        Vehicles::Board(*player, *setting, *ride_, "Vehicle_Idle");
        // Nobody dances in the saddle.
        if (player->IsLocal()) {
            ride_->Add<BlockedButton>(
                [](auto& blocked) { blocked.button = UIBlockSetting::UIType::Gesture; });
        }
        driven_ = Object().Add<DrivenVehicle>([&](DrivenVehicle& added) {
            added.setting = setting;
            added.attaches = vehicles->ThingsOf(*setting);
            // The model may come at any later time; OnLoaded then gives it the level that SetLevel
            // couldn't show yet.
            added.loaded.Add(*this, [this](VehicleStateController& model) { OnLoaded(model); });
        });
        CharacterMovementBase::ShowEffect("AnimalRescue/FX_AR_SpawnIn", Object().Position(),
                                          Object().Rotation());
    }
    SetLevel(level_);
}

void RiddenAnimal::OnDisable() {
    // Each of the three may be missing: the first two without a setting, the view for other
    // players or before the model has come.
    if (driven_) DestroyNow(*driven_);
    if (ride_) DestroyNow(*ride_);
    if (view_) DestroyNow(*view_);
    CharacterMovementBase::ShowEffect("Vehicle/FX_VE_CarSpawn_OUT", Object().Position(),
                                      Object().Rotation());
}

Game::AnimalStateController* RiddenAnimal::Model() const {
    return driven_ ? dynamic_cast<Game::AnimalStateController*>(driven_->controller()) : nullptr;
}

void RiddenAnimal::OnLoaded(VehicleStateController& model) {
    model.Init(animal_, "");
    auto* animal = dynamic_cast<Game::AnimalStateController*>(&model);
    if (!animal) return;
    animal->SetLevelEffect(animal_, level_);
    // Forgets the height so that FitSeat takes the rider's as a new one and passes it to this
    // model, even if it was measured before.
    height_ = 0;
    FitSeat(*animal);
    if (Account::IsMe(Object().name)) LookAtRider(animal->Seat());
    // Together with the empty jump_ this makes the next OnFrame pass the current state and jump to
    // the fresh model.
    shown_ = QUVELO_STATE::NONE;
    jump_.reset();
}

void RiddenAnimal::FitSeat(Game::AnimalStateController& animal) {
    const auto* body = Object().Get<AvatarBody>();
    // The exchange stores the new height and yields the old one in one step. With 0 stored and a
    // body of 1.6 they differ and the seat is fitted; in the next frame both are 1.6 and nothing
    // happens. A body not measured yet, at 0, changes nothing either.
    if (!body || std::exchange(height_, body->Height()) == body->Height()) return;
    animal.SetQuveloHeight(height_);
    if (view_) LookAtRider(animal.Seat());
}

void RiddenAnimal::LookAtRider(const engine::SceneObject& seat) {
    if (view_) DestroyNow(*view_);
    // The seat itself sways.
    view_ = engine::SceneObject::Create("Rider's view", Object());
    // Takes the seat's height once, relative to the player's object: a seat at 3.4 over an object
    // at 2 gives 1.4. FitSeat calls this again when the rider's height changes.
    view_->SetLocalPosition({0, seat.Position().y - Object().Position().y, 0});
    view_->Add<CameraView>([this](CameraView& view) { view.target = view_; });
}

void RiddenAnimal::SetLevel(int32_t level) {
    level_ = level;
    // Begins anew at each level, so nothing of the level before is carried over. A row has two
    // options: Jump_Power 1.2 and Move_Speed 1.1 set jump and speed and leave drag as it was.
    // Without a row the modifier goes out untouched.
    MovementModifier modifier;
    if (auto row = MasterData::AnimalRescueAnimalManage::Get(animal_, level)) {
        using Option = MasterData::AnimalRescueAnimalManageRow::ITEM_OPTION;
        for (const auto& [option, value] : {std::pair(row->Item1(), row->item_option_1),
                                            std::pair(row->Item2(), row->item_option_2)}) {
            if (option == Option::Jump_Power) modifier.jump = value;
            if (option == Option::Fall_Speed) modifier.drag = value;
            if (option == Option::Move_Speed) modifier.speed = value;
        }
    }
    if (auto* character = Object().Get<CharacterMovementBase>()) character->Modify(*this, modifier);
    if (auto* model = Model()) model->SetLevelEffect(animal_, level);
}

void RiddenAnimal::OnFrame() {
    auto* model = Model();
    auto* states = Object().Get<QuveloStateController>();
    auto* character = Object().Get<CharacterMovementBase>();
    // Stands before the check for the other components, since the seat needs only the model and
    // the avatar's body.
    if (model) FitSeat(*model);
    if (!model || !states || !character) return;
    if (shown_ != states->currState()) {
        shown_ = states->currState();
        model->SetAnimatorState(shown_);
    }
    // In the air it goes on while the state stays.
    if (jump_ == character->JumpState()) return;
    jump_ = character->JumpState();
    model->UpdateJumpState(*jump_);
}

}  // namespace QuveloWorld
