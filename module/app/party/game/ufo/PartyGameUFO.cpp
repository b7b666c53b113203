/*
 * Runs a selfie game in which an object crosses the sky once and the player presses the shutter
 * when it is nearest to the crosshair. A state machine leads from the drawing of the flight
 * through loading, tip, intro and play to the pictures and ranks. Where the object is follows from
 * a stopwatch as a share of its way, 0 at the beginning and 1 at the end, and that share is what
 * gets scored, sent and later pictured. Each slot keeps its share, rank and order of poses in a
 * Shot, from which the pictures are taken afterwards.
 */
#include "module/app/party/game/ufo/PartyGameUFO.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "engine/base/Record.h"
#include "engine/device/Screen.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/sound/MusicManager.h"
#include "module/QUVELO/photo/QuveloCaptureScope.h"
#include "module/app/party/game/PartySwitches.h"
#include "module/app/world-protocol/qw.pb.h"

ENGINE_COMPONENT(QuveloParty::PartyGameUFOSetting, "QuveloParty.PartyGameUFOSetting", speedMin,
                 speedMax, startWaitMin, startWaitMax, horizontal, vertical, distance,
                 unitMultiplier, bonusMultiplier, animator, introAnimations, selfieAnimations,
                 objects, objectSizes)
ENGINE_ENUM(QuveloParty::PartyGameUFO::GameState, Setting, Loading, Tip, Intro, Starting, Playing,
            Waiting, PlayingFail, Finish, Result)
ENGINE_COMPONENT(QuveloParty::PartyGameUFO, "QuveloParty.PartyGameUFO", setting, gameCamera,
                 defaultCameraSetting, playCameraSetting, focus, shutter, crossHair, flash,
                 gameFade, resultGroup, gridLayout, results)
ENGINE_CALLS(QuveloParty::PartyGameUFO, OnClickShutter)

namespace QuveloParty {

using engine::Routine;
using engine::Seconds;
using engine::Vector3;
using VezeZurozu::Audio::MusicManager;
using VezeZurozu::Audio::SoundManager;

namespace {

// Lies outside of the way, so it fails IsSeen() and is pictured at the way's end. A Shot starts
// with the same value.
constexpr float missed = -999;
/// Of a picture.
constexpr int width = 375;
constexpr int height = 667;
constexpr const char* shutterSound = "PartyGame/UFO/game_1_shutter";
constexpr const char* beginning = "PartyGame/UFO/game_1_beginning";
constexpr const char* flying = "PartyGame/UFO/game_1_flying";

/// In the order in which swapping each place with the later ones gives them.
void Permute(std::vector<int>& order, size_t from, std::vector<std::vector<int>>& all) {
    // Also ends at once for an empty order, which gives one empty result. Three poses give 012,
    // 021, 102, 120, 210 and 201.
    if (from + 1 >= order.size()) return all.push_back(order);
    for (size_t i = from; i < order.size(); ++i) {
        std::swap(order[from], order[i]);
        Permute(order, from + 1, all);
        // Undoes the swap, so that the next turn starts from the same order.
        std::swap(order[from], order[i]);
    }
}

// Rounds down to thousandths, also below zero: 0.2387 becomes 0.238 and -0.0123 becomes -0.013.
float Floored(float share) { return std::floor(share * 1000) / 1000; }

/// The whole screen in a picture's pixels: the picture shows the middle of it, as wide or as high as that.
engine::Vector2 ScreenOnPicture() {
    float aspect = float(engine::Screen::Width()) / float(engine::Screen::Height());
    // At 16:9 the screen is about 1186 by 667 of these pixels, of which a picture shows the middle
    // 375. An upright screen of 1:2 is 375 by 750.
    float wide = aspect > 1 ? float(height) * aspect : float(width);
    return {wide, wide / aspect};
}

}  // namespace

// --- The course ------------------------------------------------------------------------------------

void PartyGameUFO::OnAwakePartyGame(const qwpb::DEPartyGameInfo& /*gameInfo*/) {
    PartySwitches::Now().showPlayerName.SetValue(false);
    PartySwitches::Now().showPlayerScore.SetValue(false);
    DrawPoses();
    // The phases have to be known before the first one is entered.
    AddPhases();
    fsm_.SwitchTo(GameState::Setting);
}

void PartyGameUFO::DrawPoses() {
    std::vector<int> order(setting->introAnimations.size());
    std::iota(order.begin(), order.end(), 0);
    std::vector<std::vector<int>> all;
    Permute(order, 0, all);
    for (Shot& shot : shots_) {
        // Each order is taken out once drawn, so no two slots pose alike. There must be at least
        // as many orders as slots. Empty slots draw too, so the number of draws doesn't depend on
        // who is here.
        auto chosen = all.begin() + random.Range(0, int(all.size()));
        shot.poses = *chosen;
        all.erase(chosen);
    }
}

void PartyGameUFO::DrawFlight() {
    const PartyGameUFOSetting& given = *setting;
    // Needs the camera as it stands while playing and the crosshair in its place; PlaySetting()
    // sees to both.
    engine::Ray eye = gameCamera->ScreenRay(engine::Vector2(crossHair->Position()));
    Vector3 middle = eye.At(given.distance);
    bool fliesBack = random.Range(0, 2) == 1;
    bool fliesUp = random.Range(0, 2) == 1;
    // The draw is clamped, not stretched: between 0.3 and 0.6, a draw of 0.1 gives 0.3, while 0.45
    // stays. The minimum must not exceed the maximum.
    waitStart_ = std::clamp(float(random.Unit()), given.startWaitMin, given.startWaitMax);
    flightTime_ = std::clamp(float(random.Unit()), given.speedMin, given.speedMax);
    object_ = size_t(random.Range(0, int(given.objects.size())));

    engine::Quaternion turn = gameCamera->Object().LocalRotation();
    Vector3 across = turn * Vector3(fliesBack ? -given.horizontal : given.horizontal, 0, 0);
    Vector3 down = turn * Vector3(0, fliesUp ? given.vertical : -given.vertical, 0);
    // The two ends lie opposite each other around the crosshair's point, so the best shot is at
    // share 0.5 whichever way it flies.
    path_ = {middle - across - down, middle + across + down};

    // What a picture shows of the way at the crosshair's height. That may stand nearer to one edge than to the other.
    float level = gameCamera->ToViewport(middle).y;
    // Half of a picture's width as a share of the screen's: 0.5 on an upright screen, about 0.158
    // at 16:9.
    float half = float(width) / ScreenOnPicture().x / 2;
    auto crossing = [&](float side) {
        engine::Ray ray = gameCamera->ViewportRay({0.5F + side, level});
        // Follows the ray to the depth of the way's middle; only x then tells the share of the
        // way.
        Vector3 edge = ray.At((middle.z - ray.origin.z) / ray.direction.z);
        return (edge.x - path_[0].x) / (path_[1].x - path_[0].x);
    };
    // When the object flies the other way the right edge is crossed first, so the two are put in
    // order.
    auto [first, last] = std::minmax({crossing(-half), crossing(half)});
    float margin = std::max(given.objectSizes.at(object_), 0.0F);
    minResult_ = Floored(first - margin);
    maxResult_ = Floored(last + margin);
}

// With a wait of 0.5 s and a flight of 0.8 s, 0.9 s on the stopwatch give 0.5, and 0.1 s give
// -0.5.
float PartyGameUFO::Way() const { return (stopwatch_.Seconds() - waitStart_) / flightTime_; }
float PartyGameUFO::Flown() const { return std::max(0.0F, Way()); }

float PartyGameUFO::GetDistance(float at) const {
    // Rounded to two decimals. With a multiplier of 100, a share of 0.4623 is 0.0377 off the
    // middle and gives 3.77.
    return std::nearbyint(std::abs(0.5F - at) * setting->unitMultiplier * 100) / 100;
}

int PartyGameUFO::GetBonus(float at) const {
    if (!IsSeen(at)) return 0;
    // At 5 points for each unit, a distance of 3.77 leaves 81.15, so 81; from 20 on nothing is
    // left.
    return int(
        std::clamp(std::nearbyint(100 - GetDistance(at) * setting->bonusMultiplier), 0.0F, 100.0F));
}

// --- Who plays -------------------------------------------------------------------------------------

void PartyGameUFO::OnEnterPartyGame(PlayerInfo& player) {
    PutInPlace(player);
    UsePoses(player, setting->introAnimations);
    engine::SceneObject* hand = player.container->GetBoneTransform(engine::HumanBone::RightHand);
    // Without that bone he plays on, only without a stick.
    if (!hand) return;
    shots_.at(size_t(player.slotNo))
        .stick.Take("PartyGame/UFO/SelfieStick", *hand, [](auto& stick) {
            stick.SetLocalPosition({0.0262F, -0.0291F, 0.0063F});
            stick.SetLocalAngles({20, 46, 25});
        });
}

void PartyGameUFO::OnEnterPlayer(PlayerInfo& player) {
    OnEnterPartyGame(player);
    CheckToStartPlayer(player.userId);
}

void PartyGameUFO::OnLeavePlayer(PlayerInfo& player) {
    // Only the stick goes. Share, rank and poses stay with the slot.
    shots_.at(size_t(player.slotNo)).stick.Clear();
}

void PartyGameUFO::UsePoses(const PlayerInfo& player,
                            const std::vector<engine::Shared<engine::Clip>>& clips) const {
    // The graph plays the intro's clips in their order.
    const std::vector<int>& poses = shots_.at(size_t(player.slotNo)).poses;
    std::vector<engine::ClipOverride> overrides;
    for (size_t i = 0; i < poses.size(); ++i) {
        // The graph knows its places by the intro's clips, so these remain the keys even when
        // selfie clips are put in. With poses 2, 0, 1 the first place plays clip 2. There must be
        // as many clips given as there are in the intro.
        overrides.push_back({setting->introAnimations[i], clips.at(size_t(poses[i]))});
    }
    player.container->UseMotions(setting->animator, std::move(overrides));
}

void PartyGameUFO::OnResultPlayer(PlayerInfo& player, const qwpb::PlayerPartyGameInfo& result) {
    shots_.at(size_t(player.slotNo)).at = float(result.ufoinfo().location());
}

void PartyGameUFO::OnResultPartyGame(const qwpb::DEPartyGameResult& result) {
    const PlayerInfo* user = Local();
    // Results can come before the local player has shot. He is then pictured where the object is
    // now, which must be read before the switch below ends Playing.
    if (user && fsm_.Is(GameState::Playing)) shots_.at(size_t(user->slotNo)).at = Flown();
    for (const qwpb::PartyGameResult& item : result.items()) {
        // Whoever has left is passed over.
        if (const PlayerInfo* player = Find(item.accountid())) {
            shots_.at(size_t(player->slotNo)).rank = item.gamerank();
        }
    }
    fsm_.SwitchTo(GameState::Finish);
}

// --- Phases ----------------------------------------------------------------------------------------

void PartyGameUFO::AddPhases() {
    using S = GameState;
    // Keeps the object moving after the shot, after a miss and during the closing effect, so it
    // doesn't stop in the sky.
    auto fly = [this] { PlaceObject(Way()); };
    fsm_.Add(S::Setting, {.Play = [this] { return PlaySetting(); }});
    fsm_.Add(S::Loading, {.Play = [this] { return PlayLoading(); }});
    fsm_.Add(S::Tip, {.Play = [this] { return PlayTip(); }});
    // The results can end the intro while the fade covers the screen, so leaving it takes the fade
    // away.
    fsm_.Add(S::Intro,
             {.Play = [this] { return PlayIntro(); }, .Leave = [this] { gameFade->Hide(); }});
    fsm_.Add(S::Starting, {.Play = [this] { return PlayStarting(); }});
    fsm_.Add(S::Playing, {.Enter = [this] { BeginPlaying(); },
                          .Update = [this] { UpdatePlaying(); },
                          .Leave =
                              [this] {
                                  onClick_ = nullptr;
                                  shutter->SetActive(false);
                              }});
    // Nothing in here leads on: this phase, like PlayingFail, lasts until OnResultPartyGame()
    // switches to Finish.
    fsm_.Add(S::Waiting, {.Update = fly});
    fsm_.Add(S::PlayingFail, {.Enter = [this] { Miss(); }, .Update = fly});
    fsm_.Add(S::Finish, {.Play = [this] { return PlayFinish(); }, .Update = fly});
    fsm_.Add(S::Result, {.Play = [this] { return PlayResult(); }});
}

Routine PartyGameUFO::PlaySetting() {
    // The flight is drawn through the playing camera, with the crosshair active for a frame first.
    // Only then does the camera go back to its opening view.
    playCameraSetting.ApplyTo(*gameCamera);
    crossHair->SetActive(true);
    co_await engine::NextFrame{};
    DrawFlight();
    defaultCameraSetting.ApplyTo(*gameCamera);
    ShowUI(false);
    fsm_.SwitchTo(GameState::Loading);
}

Routine PartyGameUFO::PlayLoading() {
    props_.Take("PartyGame/UFO/Background", Object(),
                [](auto& sky) { sky.SetLocalAngles({0, -180, 0}); });
    flight_.Take(setting->objects[object_], Object(), [this](auto& object) {
        object.SetActive(false);
        flyingObject_ = object;
        // The object may arrive when play is already on. It then joins the flight where it should
        // be by now; otherwise BeginPlaying() shows it.
        if (!IsFlying()) return;
        PlaceObject(Way());
        ShowObject(true);
    });
    props_.TakeSounds({shutterSound, beginning, flying});
    co_await flight_.Arrived(GameProps::WithoutWhichThereIsNoGame);
    co_await props_.Arrived();
    co_await Entered();
    // Reports the user only once the object, the other props and the entering are waited for.
    // OnStartPartyGame() then leads on to the tip.
    CheckToStartUser();
}

Routine PartyGameUFO::PlayTip() {
    Fade(false);
    co_await Seconds(0.3);
    co_await ShowGameTip("QG_Tip_UFO");
    fsm_.SwitchTo(GameState::Intro);
}

Routine PartyGameUFO::PlayIntro() {
    SoundManager::instance().Play(beginning);
    // Waits for the longest clip less 0.3 s, but at least one second: clips of 1.2, 2.5 and 2 s
    // give 2.2 s.
    float length = 1;
    for (const PlayerInfo* player : Players()) player->container->PlayAnimation("INTRO");
    for (const auto& clip : setting->introAnimations)
        length = std::max(length, clip->length - 0.3F);
    co_await Seconds(length);
    gameFade->Show();
    co_await Seconds(0.4);
    // Camera, sticks and avatars change while the fade covers them. From here on only the local
    // player is to be seen, with his selfie clips in his own order of poses.
    playCameraSetting.ApplyTo(*gameCamera);
    for (Shot& shot : shots_) shot.stick.Clear();
    for (const PlayerInfo* player : Players()) {
        player->container->Object().SetActive(player->IsLocal());
        if (!player->IsLocal()) continue;
        player->container->PutOn(Object());
        player->container->ShowArrow(false);
        UsePoses(*player, setting->selfieAnimations);
        player->container->PlayAnimation("SELFIE_IDLE");
    }
    co_await Seconds(0.2);
    gameFade->Hide();
    co_await Seconds(0.4);
    fsm_.SwitchTo(GameState::Starting);
}

Routine PartyGameUFO::PlayStarting() {
    co_await PlayStartEffect();
    fsm_.SwitchTo(GameState::Playing);
}

void PartyGameUFO::BeginPlaying() {
    if (const PlayerInfo* user = Local()) user->container->PlayAnimation("SELFIE");
    ShowUI(true);
    // Everything about the flight counts from this moment, so the clock has to start before the
    // object is placed.
    stopwatch_.Restart();
    // From outside of every picture, also a wide one.
    PlaceObject(Way());
    ShowObject(true);
    onClick_ = [this] { Shoot(); };
    MusicManager::instance().Play("PartyGame/UFO/game_1_ambient", true, 0.5F);
}

void PartyGameUFO::UpdatePlaying() {
    float at = Way();
    PlaceObject(at);
    // Sounds once, halfway to the place where the object comes into the picture: at 0.15 if that
    // is 0.3. The flag is set only when this place is reached.
    if (at >= minResult_ * 0.5F && !std::exchange(hasSounded_, true))
        SoundManager::instance().Play(flying);
    if (at >= 1) fsm_.SwitchTo(GameState::PlayingFail);
}

bool PartyGameUFO::IsFlying() const {
    using enum GameState;
    return fsm_.Is(Playing) || fsm_.Is(Waiting) || fsm_.Is(PlayingFail) || fsm_.Is(Finish);
}

void PartyGameUFO::PlaceObject(float at) const {
    if (!flyingObject_) return;
    // Shares outside of 0 to 1 go on along the same line, so before its beginning and after its
    // end the object keeps its speed.
    flyingObject_->SetPosition(glm::mix(path_[0], path_[1], at));
}

void PartyGameUFO::ShowObject(bool hasTrail) const {
    if (!flyingObject_) return;
    flyingObject_->SetActive(true);
    if (engine::SceneObject* trail = flyingObject_->Child("trail")) trail->SetActive(hasTrail);
}

void PartyGameUFO::ShowUI(bool show) const {
    for (const auto& part : {focus, shutter, crossHair}) part->SetActive(show);
    // Hidden whatever is asked for; only PlayResult() shows it.
    resultGroup->SetActive(false);
}

// --- The shot --------------------------------------------------------------------------------------

void PartyGameUFO::OnClickShutter() {
    // Taken out before the call, so a second click finds nothing. Shooting also leaves Playing,
    // which empties onClick_, and the function must not vanish while it runs.
    auto shoot = std::exchange(onClick_, nullptr);
    if (!shoot) return;
    shoot();
    flash->Show();
    engine::After(*this, 0.1, [this] { flash->Hide(); });
}

void PartyGameUFO::Shoot() {
    float at = Flown();
    SoundManager::instance().Play(shutterSound);
    qwpb::PlayerPartyGameInfo result;
    // The distance goes out as a negative number, so a nearer shot has the higher score: -3.77
    // beats -12, and both beat a miss.
    result.set_score(IsSeen(at) ? -double(GetDistance(at)) : missed);
    result.set_bonusscore(GetBonus(at));
    result.set_isplay(IsSeen(at));
    result.mutable_ufoinfo()->set_location(at);
    SendResult(result);
    // Kept here as well, so the own picture doesn't hang on what the server sends back.
    if (const PlayerInfo* user = Local()) shots_.at(size_t(user->slotNo)).at = at;
    fsm_.SwitchTo(GameState::Waiting);
}

void PartyGameUFO::Miss() {
    qwpb::PlayerPartyGameInfo result;
    result.set_score(missed);
    // Bonus and isplay stay at their defaults, 0 and false. The user's own Shot still holds its
    // starting value, which means the same.
    result.mutable_ufoinfo()->set_location(missed);
    SendResult(result);
}

// --- The pictures ----------------------------------------------------------------------------------

Routine PartyGameUFO::PlayFinish() {
    co_await PlayFinishEffect();
    fsm_.SwitchTo(GameState::Result);
}

Routine PartyGameUFO::PlayResult() {
    ShowUI(false);
    stopwatch_.Reset();
    gameFade->Show();
    co_await Seconds(0.4);
    // Set again, because early results can skip the part of the intro that does it.
    playCameraSetting.ApplyTo(*gameCamera);
    std::vector<engine::Ref<ResultCard>> cards(results.begin(), results.end());
    ResultCard::Fit(*gridLayout, cards);
    // Must be done before any card shows a success, which reads the size of its picture. The fade
    // still hides the changing avatars.
    co_await TakePictures();
    resultGroup->SetActive(true);
    gameFade->Hide();
    co_await Seconds(0.4);
    MusicManager::instance().Play("PartyGame/game_common_acclamation", false, 0.5F);
    const engine::Vector2 middle = OnPicture(glm::mix(path_[0], path_[1], 0.5F));
    for (const PlayerInfo* player : Players()) {
        float at = shots_.at(size_t(player->slotNo)).at;
        const auto& card = results.at(size_t(player->slotNo));
        if (!IsSeen(at)) {
            card->ShowFail();
            continue;
        }
        card->ShowSuccess(GetDistance(at), middle, OnPicture(glm::mix(path_[0], path_[1], at)));
    }
    co_await Seconds(1);
    for (const PlayerInfo* player : Players())
        results.at(size_t(player->slotNo))->ShowRank(shots_.at(size_t(player->slotNo)).rank);
    SoundManager::instance().Play("PartyGame/game_common_ranking");
    co_await Seconds(2);
    Fade(true);
    co_await Seconds(0.3);
    ShowPartyGameResult();
}

/// One a frame.
Routine PartyGameUFO::TakePictures() {
    // TakePicture() shows one avatar at a time and hides it again, so no picture has anybody else
    // in it.
    for (const PlayerInfo* player : Players()) player->container->Object().SetActive(false);
    // It doesn't fly to where it was.
    ShowObject(false);
    for (int slot = 0; slot < MAX_USER_COUNT && size_t(slot) < results.size(); ++slot) {
        co_await engine::NextFrame{};
        PlayerInfo* player = PlayerIn(slot);
        PartyGameUFOPlayerResultUI& card = *results[size_t(slot)];
        card.Clear();
        card.SetCapture(TakePicture(player, shots_.at(size_t(slot))));
        card.SetLocalPlayer(player && player->IsLocal());
        // An empty slot gets a picture too, of the sky without object or avatar.
        if (!player) card.ShowExit(slot);
    }
    if (flyingObject_) flyingObject_->SetActive(false);
}

int PartyGameUFO::PoseAt(const Shot& shot) const {
    // Seconds from the start of play to the shot. With 1 s, poses 2, 0, 1 and clips of 0.8 s, pose
    // 2 takes 0.72 s and the rest falls into pose 0. The order goes round until the time is used
    // up, so it must not be empty and its clips need a length above zero.
    float left = waitStart_ + shot.Pictured() * flightTime_;
    size_t place = 0;
    while (true) {
        int pose = shot.poses[place];
        left -= 0.9F * setting->selfieAnimations.at(size_t(pose))->length;
        if (left <= 0) return pose;
        place = (place + 1) % shot.poses.size();
    }
}

engine::Vector2 PartyGameUFO::OnPicture(Vector3 place) const {
    engine::Vector2 view(gameCamera->ToViewport(place));
    // Counts from the middle: at 16:9, a viewport x of 0.6 lies about 119 pixels to the right, and
    // a picture ends at 187.5.
    return (view - 0.5F) * ScreenOnPicture();
}

engine::Shared<engine::Texture> PartyGameUFO::TakePicture(PlayerInfo* player,
                                                          const Shot& shot) const {
    if (flyingObject_) flyingObject_->SetActive(player != nullptr);
    if (!player) return CroppedCapture(*gameCamera, width, height);
    PlaceObject(shot.Pictured());
    QuveloLoadingContainer& container = *player->container;
    container.Object().SetActive(true);
    container.PutOn(Object());
    engine::Shared<engine::Texture> picture;
    if (Quvelo::QuveloContext* avatar = container.context()) {
        const engine::Clip& pose = *setting->selfieAnimations.at(size_t(PoseAt(shot)));
        // Has to live until the capture below is done, as it holds the avatar in the middle of the
        // chosen clip.
        Quvelo::QuveloCaptureScope scope(
            *avatar, [&] { pose.Sample(avatar->Animator()->Object(), pose.length / 2); }, true);
        picture = CroppedCapture(*gameCamera, width, height);
    } else {
        // Without a loaded avatar the picture shows just the object in the sky.
        picture = CroppedCapture(*gameCamera, width, height);
    }
    container.Object().SetActive(false);
    return picture;
}

}  // namespace QuveloParty
