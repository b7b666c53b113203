/*
 * Leads a room's features from start to end. On start it collects them from below the controller,
 * sorts them and tells all of them Init before the first hears Begin; after that each frame goes
 * to the dispatcher. Destroy goes the other way and works once, whether called directly or through
 * OnDisable.
 */
#include "module/app/room-common/RoomController.h"

#include <algorithm>

#include "engine/assets/Resources.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/scene/Template.h"
#include "module/app/room-common/FailedCall.h"
#include "module/app/room-common/RoomFeature.h"

ENGINE_RECORD(VezeZurozu::Net::RoomController, streamDispatcher)
ENGINE_COMPONENT(VezeZurozu::Net::RoomFeatures, "VezeZurozu.Net.RoomFeatures", folder)

namespace VezeZurozu::Net {

namespace {

engine::Global<engine::Ref<RoomController>> present;

std::string_view ClassName(const engine::Component& component) {
    const engine::Type* type = engine::Type::Find(typeid(component));
    return type ? type->ShortName() : std::string_view();
}

}  // namespace

RoomController* RoomController::Present() { return present->Get(); }

bool IsRoomConnected() {
    RoomController* room = present->Get();
    return room && room->streamDispatcher && room->streamDispatcher->IsStreamOpen();
}

void RoomController::OnCreate() { *present = this; }

void RoomController::OnStart() {
    Gather();
    Tell(&RoomFeature::Init);
    Tell(&RoomFeature::Begin);
    QuveloUrlSchemeSceneHandler::OnStart();
}

void RoomController::Gather() {
    auto order = FeatureOrder();
    auto others = std::ranges::find(order, "*");
    // A class that isn't named sorts to the place of "*", or last if the order has none. With
    // "Earliest", "*", "Closing", a class Usual gets place 1, and the stable sort keeps such
    // features as they were found.
    auto place = [&](const engine::Ref<engine::Component>& feature) {
        auto named = std::ranges::find(order, ClassName(*feature));
        return named == order.end() ? others : named;
    };
    for (RoomFeature* feature : Object().GetAllBelow<RoomFeature>())
        features_.emplace_back(feature);
    std::ranges::stable_sort(features_, {}, place);
}

void RoomController::ForEach(const std::function<void(engine::Component&)>& tell) const {
    for (const auto& feature : std::vector(features_)) {
        if (!feature) continue;
        try {
            tell(*feature);
        } catch (const std::exception& exception) {
            // Asked again, because the hook may have ended its own feature before it threw.
            std::string_view name = feature ? ClassName(*feature) : "a feature";
            engine::Log::Error(engine::Format("{0}: {1}", name, exception.what()));
        }
    }
}

void RoomController::OnFrame() {
    if (streamDispatcher) streamDispatcher->DispatchFrame();
}

void RoomController::OnPause(bool paused) {
    if (streamDispatcher) streamDispatcher->SetApplicationPause(paused);
}

void RoomController::Destroy() {
    // Marked before anything else, so a call that comes back from a Term hook returns at once.
    if (std::exchange(hasEnded_, true)) return;
    Tell(&RoomFeature::Term);
    // The list is emptied first, so Get and Find no longer give out features while these are being
    // destroyed.
    for (const auto& feature : std::exchange(features_, {})) {
        if (feature) engine::DestroyNow(*feature);
    }
    // Cleared before leaving, so that whoever asks during Leave finds no connection.
    if (auto dispatcher = std::exchange(streamDispatcher, nullptr)) dispatcher->Leave();
}

RoomController& RoomFeature::Room() const {
    auto* room = Object().GetAbove<RoomController>();
    if (!room) throw std::logic_error(Object().name + " stands in no room");
    return *room;
}

void RoomFeatures::OnCreate() {
    // Done on creation, because the controller gathers its features in OnStart and takes in none
    // that come later.
    for (const auto& feature : engine::Resources::LoadAll<engine::Template>(folder)) {
        Instantiate(*feature, &Object());
    }
}

}  // namespace VezeZurozu::Net
