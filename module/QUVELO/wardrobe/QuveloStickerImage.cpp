/*
 * Shows a picture of an avatar posed as a sticker over its artwork, and keeps finished ones as PNG
 * files. A change of url leads through Show and Download to Ensure, which takes the kept file or
 * loads the sticker, waits for the avatar and calls Render. Render poses the avatar, photographs
 * it, composes the result with the artwork and stores it. The file name is a hash that includes
 * the avatar's timestamp, so a changed avatar gets a new picture.
 */
#include "module/QUVELO/wardrobe/QuveloStickerImage.h"

#include "engine/base/DiskRoom.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Assets/QuveloFile.h"
#include "module/QUVELO.Common/camera/CameraExtensions.h"
#include "module/QUVELO/body/QuveloDeformationSnapshot.h"
#include "module/QUVELO/photo/AvatarPicture.h"
#include "module/QUVELO/photo/QuveloCaptureScope.h"

ENGINE_COMPONENT(Quvelo::QuveloStickerImage, "Quvelo.QuveloStickerImage", Context, id, url)

namespace Quvelo {

using engine::SceneObject;
using Texture = QuveloStickerImage::Texture;

namespace {

constexpr auto cache = QuveloFile::Type::Cache;
constexpr const char* category = QuveloSticker::CACHE_CATEGORY;
const engine::DiskRoom::Spare spare(category);

/// Where its head is at rest.
float HeadHeight(QuveloContext& context) {
    return QuveloDeformationSnapshot(context).GetTransform(engine::HumanBone::Head)->Position().y;
}

/// From before the avatar, on a transparent background. Always through the same lens, whatever camera shows the scene.
Texture Photograph(QuveloContext& context, float headHeight, int size) {
    SceneObject& eye = SceneObject::Create("Photographer");
    engine::Vector3 position = QuveloSticker::DefaultCameraPosition;
    // Just the height follows the head: one at 1.3 puts the camera at 1.45, while the distance in
    // front stays the default.
    position.y = headHeight + 0.15F;
    eye.SetPosition(position);
    eye.SetAngles(QuveloSticker::DefaultCameraAngles);
    auto& camera = eye.Add<engine::Camera>();
    camera.angle = 45;
    camera.near = 0.1F;
    Texture photograph;
    {
        // The studio works on the camera, so it has to end with this block, before the camera's
        // object is destroyed.
        AvatarStudio studio(context, camera);
        photograph = CameraExtensions::Capture(camera, size, size, {0, 0, 0, 0});
    }
    DestroyNow(eye);
    return photograph;
}

Texture Compose(const Texture& avatar, engine::Texture& artwork, int size) {
    engine::Material sticker("Quvelo/Sticker");
    sticker.SetTexture("_AvatarTex", avatar);
    // The target is borrowed, so the pixels are read back into a texture that belongs to the
    // caller.
    auto target = engine::RenderTarget::Borrow(size, size, {.depth = 0});
    engine::Draw::Blit(artwork, *target, &sticker);
    return engine::Make<engine::Texture>(target->Read());
}

}  // namespace

// --- Showing one -----------------------------------------------------------------------------------

void QuveloStickerImage::OnEnable() {
    Picture::OnEnable();
    // Ends an earlier watch first, so that enabling twice doesn't leave two of them.
    watch_.End();
    watch_ = engine::Watch(
        *this, [this] { return url; }, [this](const std::string& path) { Show(path); });
}
void QuveloStickerImage::OnDisable() {
    watch_.End();
    Picture::OnDisable();
}

void QuveloStickerImage::Show(const std::string& path) {
    // The old download stops first; otherwise a slow one could put its picture over that of the
    // newer url. An empty path just clears the picture.
    download_.Stop();
    texture = nullptr;
    if (Active() && !path.empty()) download_ = Start(Download(path));
}

engine::Routine QuveloStickerImage::Download(std::string path) {
    // Context and id are taken as they are when the download starts; a later change of id alone
    // doesn't start another.
    texture = co_await Ensure(Context, id, std::move(path));
}

// --- Making one ------------------------------------------------------------------------------------

QuveloStickerImage::Making QuveloStickerImage::Ensure(engine::Ref<QuveloContext> context,
                                                      std::string id, std::string url,
                                                      bool useCache, int stickerSize) {
    if (useCache && context && HasCache(*context, id)) {
        if (Texture kept = LoadFromCache(*context, id)) co_return kept;
        // A damaged one would hide the sticker for ever.
        RemoveCache(*context, id);
    }
    auto loaded = co_await QuveloSticker::Load(id, url, true);
    // A picture without sticker data ends here too.
    if (!loaded || !loaded->sticker) co_return nullptr;
    // Render files the picture under the sticker's id, but the search above uses the one passed
    // in. If the file carried a different id, the kept picture wouldn't be found again.
    loaded->sticker->id = id;
    co_await PictureReady(context, false);
    // Also ends when the context goes away during the wait, which is why it is checked once more
    // below.
    co_await engine::While([&context] { return context && !context->WasShown(); });
    if (!context) co_return nullptr;
    co_return Render(*context, *loaded->sticker, *loaded->texture, stickerSize);
}

Texture QuveloStickerImage::Render(QuveloContext& context, const QuveloSticker& sticker,
                                   engine::Texture& artwork, int stickerSize) {
    // A picture of an avatar that isn't up to date is returned but not stored. Its key would be
    // the same once the avatar has caught up, and Ensure would go on serving the outdated one.
    bool isKept = context.IsUpToDate();
    float headHeight = HeadHeight(context);
    Texture photograph;
    {
        // The photograph must be taken while the scope lives, as the sticker's face, pose and
        // place are applied through it.
        QuveloCaptureScope scope(
            context,
            [&] { QuveloSticker::ApplyPoseAndBlendShapes(context, &sticker, false, true); }, true);
        photograph = Photograph(context, headHeight, stickerSize);
    }
    Texture picture = Compose(photograph, artwork, stickerSize);
    if (isKept) SaveToCache(context, sticker.id, *picture);
    return picture;
}

// --- Files -----------------------------------------------------------------------------------------

std::string QuveloStickerImage::GetHashKey(const QuveloContext& context, std::string_view id) {
    const QuveloMetadata& description = context.Metadata;
    // Timestamp 5, id "a", user "u" and character "c" give "5_a_u_c" before hashing. With a new
    // timestamp the name differs, so the older file is no longer asked for.
    std::string version = std::to_string(description.timestamp) + "_" + std::string(id) + "_" +
                          context.userId + "_" + description.characterId;
    return QuveloFile::CreateHashKey(version) + ".png";
}
bool QuveloStickerImage::HasCache(const QuveloContext& context, std::string_view id) {
    return QuveloFile::Exist(cache, category, GetHashKey(context, id));
}
std::string QuveloStickerImage::GetCachePath(const QuveloContext& context, std::string_view id) {
    return QuveloFile::GetPath(cache, category, GetHashKey(context, id))->string();
}
Texture QuveloStickerImage::LoadFromCache(const QuveloContext& context, std::string_view id) {
    auto png = QuveloFile::ReadAllBytes(cache, category, GetHashKey(context, id));
    // A missing file and one that can't be decoded both give null; Ensure has already seen that
    // the file exists, so it takes null as damage and deletes it.
    if (!png) return nullptr;
    auto picture = engine::DecodeImage(*png);
    return picture ? engine::Make<engine::Texture>(std::move(*picture)) : nullptr;
}
void QuveloStickerImage::SaveToCache(const QuveloContext& context, std::string_view id,
                                     const engine::Texture& texture) {
    QuveloFile::WriteAllBytes(cache, category, GetHashKey(context, id),
                              engine::EncodePng(texture.Content()));
}
void QuveloStickerImage::RemoveCache(const QuveloContext& context, std::string_view id) {
    QuveloFile::Delete(cache, category, GetHashKey(context, id));
}
// Drops the whole category, whatever the avatar or sticker.
void QuveloStickerImage::ClearCache() { QuveloFile::DeleteCategory(cache, category); }

}  // namespace Quvelo
