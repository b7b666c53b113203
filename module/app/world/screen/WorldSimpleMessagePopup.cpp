/*
 * Shows a text on a panel that can have an offset of its own for each way the phone is held.
 * Create, for code, and InitAndOpen, for a map's JSON, both go through Init, which only stores the
 * offsets; the panel moves in OnPostLandscape and OnPostPortrait.
 */
#include "module/app/world/screen/WorldSimpleMessagePopup.h"

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"

ENGINE_COMPONENT(QuveloWorld::WorldSimpleMessagePopup, "QuveloWorld.WorldSimpleMessagePopup",
                 message, panel)

namespace QuveloWorld {

namespace {

WorldSimpleMessagePopup::Offset ReadOffset(const engine::Json& json) {
    // An offset needs both coordinates: {"x": 5} alone counts as none, and Place then leaves the
    // panel where it is.
    if (!json.Has("x") || !json.Has("y")) return std::nullopt;
    return engine::Vector2(json["x"].AsFloat(), json["y"].AsFloat());
}

}  // namespace

WorldSimpleMessagePopup* WorldSimpleMessagePopup::Create(const std::string& text, Offset landscape,
                                                         Offset portrait, LAYER layer) {
    auto* popup = WorldBasePopup::Create<WorldSimpleMessagePopup>(layer);
    if (popup) popup->Init(text, landscape, portrait);
    return popup;
}

void WorldSimpleMessagePopup::Init(const std::string& text, Offset landscape, Offset portrait) {
    message->text = text;
    landscape_ = landscape;
    portrait_ = portrait;
}

engine::Routine WorldSimpleMessagePopup::InitAndOpen(std::string json, float autoClose) {
    if (auto read = engine::Json::Parse(json)) {
        Init(std::string((*read)["message"].Text()), ReadOffset((*read)["offsetLandscape"]),
             ReadOffset((*read)["offsetPortrait"]));
    } else {
        // Init is skipped here, so the popup still opens, with the text and offsets it had.
        engine::Log::Warning("a map's message can't be read: " + read.Error().text);
    }
    co_await Open(autoClose);
}

}  // namespace QuveloWorld
