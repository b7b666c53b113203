/*
 * Takes pictures of the screen during activities, opens the screen that shows a picture or film,
 * and lets a user show one picture to the room. Taking runs as a routine that waits for the end of
 * the frame; sharing runs through server requests whose answers change the state. isSharing_ and
 * strip_ belong together and are changed through SetSharing, apart from OfferToStop, which renews
 * the strip alone. A shared picture from another user is fetched first and then decoded on a
 * worker before it is shown.
 */
#include "module/app/world/capture/Capture.h"

#include <cmath>
#include <utility>

#include "engine/base/Record.h"
#include "engine/device/Screen.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/jobs/Jobs.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/capture/PictureMode.h"
#include "module/app/world/capture/WorldCaptureResultController.h"
#include "module/app/world/screen/WorldExitContentsPopup.h"
#include "module/app/world/screen/WorldSimpleFeedButtonPopup.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::Capture, "QuveloWorld.Capture")

namespace QuveloWorld {

using MasterData::WorldLocalization;
using Result = WorldCaptureResultController;

namespace {

/// What the user would take a picture of now; the first that fits.
std::optional<ICapture::ContentType> Occasion() {
    using enum ICapture::ContentType;
    auto isOpen = [](std::string_view popup) {
        return WorldBasePopup::FindActive(popup) != nullptr;
    };
    // The order decides when several fit: a fishing result wins over an open collection, and the
    // collection wins over isGameMode.
    if (WorldFlags::Is(isFishingResult)) return Fishing;
    if (WorldFlags::Is(isSkiJumpMode)) return SkiJump;
    if (WorldFlags::Is(isShooting)) return Shooting;
    if (isOpen("WorldCollectionPopup")) return Collection;
    if (WorldFlags::Is(isGameMode)) return ArmWrestling;
    if (isOpen("WorldQuestPopup")) return Quest;
    // Both ranking popups count alike; the flag for a shooting area tells which activity the
    // ranking belongs to.
    if (isOpen("WorldRankingController") || isOpen("WorldRankingRewardController"))
        return WorldFlags::Is(hasShootingArea) ? Shooting_Ranking : SkiJump_Ranking;
    return std::nullopt;
}

/// Upright a band below the safe area, as the phone held sideways would show it.
engine::Rect ScreenPart() {
    auto width = float(engine::Screen::Width());
    auto height = float(engine::Screen::Height());
    if (width > height) return {0, 0, width, height};
    constexpr float shape = 0.5622189F;
    // Rounded down to whole pixels, because TakeScreen cuts the size to int for its texture. At a
    // width of 1080 the band is 607 high; with a safe area from 100 to 2100 it starts at 1493 and
    // ends at 2100.
    float band = std::floor(width * shape);
    engine::Rect safe = engine::Screen::SafeArea();
    return {0, safe.y + safe.height - band, width, band};
}

}  // namespace

void Capture::Init() {
    WorldSimpleFeedButtonPopup::Pressed().Add(*this, [this] { TakeOccasion(); });
    // The first lambda holds while a picture is shared but its strip is gone; the second puts a
    // new strip there.
    WorldActionStrip::KeepOpen(
        *this, [this] { return isSharing_ && !strip_; }, [this] { OfferToStop(); });
}

void Capture::TakeOccasion() {
    if (auto occasion = Occasion()) CaptureScreen(*occasion);
}

// True for the result screen alone, too. ShowShared relies on that to keep a second result from
// opening over the first.
bool Capture::IsOpen() const {
    auto* camera = Find<PictureMode>();
    return (camera && camera->IsOn()) || WorldBasePopup::FindActive<Result>();
}

// --- What was taken --------------------------------------------------------------------------------

void Capture::ShowResult(engine::Shared<engine::Texture> picture, ContentType type) {
    auto* popup = WorldBasePopup::Create<Result>();
    if (!popup) return;
    popup->ShowPicture(std::move(picture), type);
    popup->Open();
}

void Capture::ShowFilm(engine::Answer<std::filesystem::path> film, ContentType type) const {
    auto* popup = WorldBasePopup::Create<Result>();
    if (!popup) return;
    popup->ShowFilm(std::move(film), type);
    popup->Open();
}

engine::Routine Capture::TakeScreen(ContentType type) {
    // Held as a Ref because the popup can go during the waits below; it is tested again before its
    // button is switched back on.
    engine::Ref offer = WorldBasePopup::FindActive<WorldSimpleFeedButtonPopup>();
    // At once: one that fades out would still be on the picture.
    if (offer) offer->ShowButton(false);
    // The frame has to be drawn without the button before its pixels are read.
    co_await engine::EndOfFrame();
    engine::Rect part = ScreenPart();
    auto picture = engine::Make<engine::Texture>(int(part.width), int(part.height),
                                                 engine::PixelFormat::Rgb24);
    engine::RenderTarget::Screen().ReadInto(*picture, part);
    if (auto* popup = WorldBasePopup::Create<Result>()) {
        popup->ShowPicture(picture, type);
        co_await popup->Open();
    }
    if (offer) offer->ShowButton(true);
}

// The flags or popups of the occasion must be set before this is called: without an occasion no
// button appears. A button that is already there is kept, so repeated calls don't stack popups.
void Capture::ShowSimpleFeedButton(bool isShown) const {
    if (!isShown) return WorldBasePopup::CloseActive<WorldSimpleFeedButtonPopup>();
    if (WorldBasePopup::FindActive<WorldSimpleFeedButtonPopup>() || !Occasion()) return;
    auto* popup = WorldBasePopup::Create<WorldSimpleFeedButtonPopup>(WorldBasePopup::LAYER::MENU);
    if (popup) popup->Open();
}

// --- Pictures for the room -------------------------------------------------------------------------

void Capture::Share(std::string png, std::function<void(bool)> done) {
    // Holds its own copy of done, since the branch below needs it as well when the room can't be
    // told.
    auto send = [this, png = std::move(png), done] {
        auto* server = Static<World::RpcManager>::Instance();
        if (!server) return done(false);
        server->SharePicture(png).Then(
            *this,
            [this, done](const auto&) {
                // Set before done runs, so that a caller who asks IsSharing from there gets true.
                SetSharing(true);
                done(true);
            },
            [done](const engine::RpcStatus& status, const std::string& rpc) {
                OnRpcException(Account::id())(status, rpc);
                done(false);
            });
    };
    // The room would believe that the user still takes pictures.
    auto* camera = Find<PictureMode>();
    if (!camera) return send();
    // The picture is sent only after Leave reports success. Otherwise done gets false and no
    // request to share goes out.
    camera->Leave([send, done](bool isTold) { isTold ? send() : done(false); });
}

// The state changes only when the server agrees. After a refusal the picture still counts as
// shared, the strip stays and then isn't called.
void Capture::StopSharing(std::function<void()> then) {
    auto* server = Static<World::RpcManager>::Instance();
    if (!server) return;
    server->StopSharePicture().Then(
        *this,
        [this, then = std::move(then)](const auto&) {
            SetSharing(false);
            if (then) then();
        },
        OnRpcException());
}

// Closes the strip it knows, never that of an activity, before it offers a new one. Calling it
// twice with the same value is harmless: true replaces the strip, false finds none to close.
void Capture::SetSharing(bool isSharing) {
    isSharing_ = isSharing;
    if (strip_) strip_->Close();
    strip_ = nullptr;
    if (isSharing) OfferToStop();
}

void Capture::OfferToStop() {
    strip_ = WorldModeMenuPopup::Create(WorldLocalization::Get("QW_Popup_PhotoBoast_Exit_Info"),
                                        WorldLocalization::Get("QW_Button_PhotoBoast_Exit"),
                                        [this] { StopSharing(); });
    if (strip_) strip_->Open();
}

void Capture::ShowShared(const std::string& user) {
    auto* server = Static<World::RpcManager>::Instance();
    // Spares a request while something is open. The routine that decodes the picture looks once
    // more, as a result may have opened in the meantime.
    if (!server || IsOpen()) return;
    server->ViewPicture(user).Then(
        *this,
        [this, user](const qwpb::ResViewPicture& shown) {
            Start(ShowShared(user, shown.picture()));
        },
        OnRpcException(user));
}

/// It comes from somebody else: its size is looked at before it is unpacked.
engine::Routine Capture::ShowShared(std::string user, std::string file) {
    // The bytes move into the job, which keeps them alive for as long as the span below points to
    // them.
    auto image = co_await engine::Jobs::Run([file = std::move(file)] {
        constexpr int longest = 2048;
        std::span bytes(reinterpret_cast<const uint8_t*>(file.data()), file.size());
        return engine::DecodeImage(bytes, {.maxSide = longest});
    });
    if (!image) {
        WorldToast::Show(TOAST_PRESET::ERROR, "QW_Toast_PhotoBoast_ServerError", GetUserName(user));
        co_return;
    }
    // Somebody taps twice.
    auto* popup = IsOpen() ? nullptr : WorldBasePopup::Create<Result>();
    if (!popup) co_return;
    popup->ShowShared(engine::Make<engine::Texture>(std::move(*image)), user);
    popup->Open();
}

}  // namespace QuveloWorld
