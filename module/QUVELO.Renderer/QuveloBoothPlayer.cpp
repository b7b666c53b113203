/*
 * Renders a booth once when the component starts and shows the result in a picture of the scene.
 * OnRender first loads the avatars, which the derived classes find in their own ways, then the
 * booth, and hands both to the renderer as one message. Content that is set counts before an id.
 */
#include "module/QUVELO.Renderer/QuveloBoothPlayer.h"

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "module/QUVELO.API/catalogue/QuveloBoothContent.h"

ENGINE_RECORD(Quvelo::QuveloBoothPlayerBase, boothContent, boothId, ignoreRootTransform,
              ignoreDeformations, size, metadataOverride, preview)
ENGINE_COMPONENT(Quvelo::QuveloBoothPlayer, "Quvelo.QuveloBoothPlayer", characterHashCodes)
ENGINE_COMPONENT(Quvelo::QuveloCustomBoothPlayer, "Quvelo.QuveloCustomBoothPlayer", users)

namespace Quvelo {

using engine::Json;

void QuveloBoothPlayerBase::OnStart() {
    if (boothContent || !boothId.empty()) Start(OnRender());
}

/// As the service tells it: its type and its content. Null for none.
engine::RoutineOf<Json> QuveloBoothPlayerBase::FindBooth() {
    if (!boothContent) {
        auto request = QuveloBoothContent::GetContent(boothId);
        co_await request;
        if (!request.Json().IsObject()) engine::Log::Error("INVALID BOOTH ID");
        co_return request.Json();
    }
    constexpr const char* key = "BOOTH_PLAYER";
    std::string path = std::string("$") + key;
    bool isVideo = false;
    // A content of the catalogue brings its own path, and its id tells whether it is a video, in
    // any case of letters. A bare template has no path, so it goes into the asset cache, and the
    // path becomes its key behind a '$'.
    if (auto* listed = dynamic_cast<IQuveloContent*>(boothContent.Get())) {
        path = listed->Path();
        isVideo = engine::Text::Contains(listed->Id(), "videobooth", engine::LetterCase::Any);
    } else if (dynamic_cast<engine::Template*>(boothContent.Get())) {
        QuveloAssetCache::Set(key, boothContent);
    } else {
        engine::Log::Error("Invalid Content");
        co_return Json();
    }
    Json booth = Json::Object();
    booth.Set("type", isVideo ? "video" : "photo");
    booth.Set("content", std::move(Json::Object().Set("path", path)));
    co_return booth;
}

engine::Routine QuveloBoothPlayerBase::OnRender() {
    QuveloRenderMessage message;
    message.characterMetadatas = co_await LoadMetadatas();
    message.renderData = co_await FindBooth();
    if (!message.renderData.IsObject()) co_return;
    // Whatever isn't "photo" is filmed as a video, a missing type too.
    message.type = message.renderData["type"].Text() == "photo" ? "photobooth" : "videobooth";
    // Put into the render data, where the renderer looks before it turns to the message's list of
    // overrides.
    message.renderData.Set("metadataOverride", metadataOverride);
    message.ignoreRootTransform = ignoreRootTransform;
    message.ignoreDeformations = ignoreDeformations;
    // The height follows from the booth's shape: 2048 across at a ratio of 2 gives 1024.
    message.width = size;
    auto made = co_await QuveloRenderer::Render(std::move(message));
    if (!made) co_return engine::Log::Error(made.Error().text);
    // Held as long as the player, with or without a preview, because the stage is destroyed along
    // with the rendering.
    rendering_ = *made;
    if (!preview) co_return;
    preview->texture = rendering_->Picture();
}

engine::RoutineOf<QuveloBoothPlayerBase::Avatars> QuveloBoothPlayer::LoadMetadatas() {
    Avatars avatars;
    // Goes over a copy, since the field may change while the routine waits, which would break the
    // loop. An avatar that can't be had is left out, and the others move up.
    for (const std::string& hash : std::vector(characterHashCodes)) {
        auto avatar = co_await QuveloCustomMetadataProvider::LoadFromHash(hash);
        if (avatar) avatars.push_back(std::move(*avatar));
    }
    co_return avatars;
}

engine::RoutineOf<QuveloBoothPlayerBase::Avatars> QuveloCustomBoothPlayer::LoadMetadatas() {
    Avatars avatars;
    for (const auto& user : std::vector(users)) {
        // An empty slot is passed over, so it takes no place in the booth.
        if (!user) continue;
        auto avatar = co_await user->LoadMetadata();
        if (avatar) avatars.push_back(std::move(*avatar));
    }
    co_return avatars;
}

}  // namespace Quvelo
