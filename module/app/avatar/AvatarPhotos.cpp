/*
 * Takes still pictures of an avatar for profiles. Profile and Background hold the avatar in a
 * capture scope, aim from its head bone through TakeHead and read the picture at once, without
 * waiting in between. InBooth works differently: it puts a photo booth on a temporary object,
 * awaits the booth's rendering and reads the result.
 */
#include "module/app/avatar/AvatarPhotos.h"

#include "engine/assets/Resources.h"
#include "engine/graphics/RenderTarget.h"
#include "module/QUVELO/photo/AvatarPicture.h"
#include "module/QUVELO/photo/QuveloPhotoBooth.h"
#include "module/QUVELO/photo/QuveloRoomRenderer.h"
#include "module/app/application/MainAvatar.h"

using engine::Image;
using Quvelo::AvatarPicture;

namespace {

/// The picture's middle is meant from the head, wherever the avatar's form and pose have it.
Image TakeHead(AvatarPicture picture, AvatarPhotos::Context& avatar) {
    // The given middle counts from the head: 0.09 with the head 1.5 above the avatar's origin aims
    // at 1.59. Without a head bone it counts from the origin itself.
    if (const engine::SceneObject* head = avatar.Bone("head")) {
        engine::Vector3 place = avatar.Object().PointToLocal(head->Position());
        picture.middle += place.y;
        picture.aside = place.x;
    }
    return picture.Take(avatar);
}

/// All of the room, without what covers it while it is loaded.
class WholeRoom {
public:
    // The member initialisers have run before this body, so fill_ and cover_ already hold the old
    // values that the destructor puts back.
    WholeRoom() {
        if (!room_) return;
        room_->SetFill(1);
        room_->SetPlaceHolderFill(0);
        room_->OnLateFrame();
    }
    ~WholeRoom() {
        if (!room_) return;
        room_->SetFill(fill_);
        room_->SetPlaceHolderFill(cover_);
    }
    WholeRoom(const WholeRoom&) = delete;
    engine::Shared<engine::Texture> Picture() const { return room_ ? room_->Texture() : nullptr; }

private:
    // Stays the first member, because the two below read it in their initialisers.
    Quvelo::QuveloRoomRenderer* room_ = MainAvatar::MainRoomRenderer();
    float fill_ = room_ ? room_->fill : 0;
    float cover_ = room_ ? room_->PlaceHolderFill() : 0;
};

/// Ends with whoever waits for the picture.
struct BoothObject {
    engine::Ref<engine::SceneObject> object{engine::SceneObject::Create("Photo booth")};

    BoothObject() { object->Survive(); }
    ~BoothObject() {
        if (object) engine::Destroy(*object);
    }
    BoothObject(const BoothObject&) = delete;
};

}  // namespace

AvatarPhotos::Graph AvatarPhotos::GraphAt(const std::string& path, const char* other) {
    Graph graph = path.empty() ? nullptr : engine::Resources::Load<engine::MotionGraph>(path);
    return graph ? graph : engine::Resources::Load<engine::MotionGraph>(other);
}

Quvelo::QuveloCaptureScope AvatarPhotos::Hold(Context& avatar, const Graph& graph) {
    auto pose = [&] {
        // From its begin: the same one would go on where it is, maybe in a blink.
        for (const Graph& next : {Graph(), graph}) {
            avatar.Animator()->graph = next;
            // Zero seconds: the graph takes effect now, and no time passes in it.
            avatar.Animator()->Evaluate(0);
        }
    };
    return Quvelo::QuveloCaptureScope(avatar, pose, true);
}

Image AvatarPhotos::Profile(Context& avatar, int size, const engine::HumanPose* pose) {
    AvatarPicture head{size, size, 0.09F, 0.42F, {1, 1, 1, 1}};
    // Declared before the capture scope and so destroyed after it: the avatar is let go of first.
    MainAvatar::MainContextHold awake;
    if (!pose) {
        auto held = Hold(avatar, GraphAt({}));
        return TakeHead(head, avatar);
    }
    Quvelo::QuveloCaptureScope held(avatar, *pose, {});
    return TakeHead(head, avatar);
}

Image AvatarPhotos::Background(Context& avatar, const Graph& graph) {
    MainAvatar::MainContextHold awake;
    WholeRoom room;
    AvatarPicture strip{750, 250, 0.05F, 0.52F, {0.89F, 0.92F, 0.98F, 1}};
    strip.backdrop = room.Picture();
    // The last two numbers keep the strip's shape, 0.732 / 0.244 = 750 / 250 = 3, so change them
    // together with its size.
    strip.window = {0.135F, 0.42F, 0.732F, 0.244F};
    auto held = Hold(avatar, graph);
    return TakeHead(strip, avatar);
}

engine::RoutineOf<std::optional<Image>> AvatarPhotos::InBooth(
    std::string booth, Quvelo::QuveloBoothRenderer::RenderOptions options) {
    // Lives in the routine's frame, so the object is destroyed on each way out, also when the
    // routine is dropped while it waits for the booth.
    BoothObject studio;
    auto answer =
        studio.object->Add<Quvelo::QuveloPhotoBooth>().RenderWithURL(booth, std::move(options));
    auto rendered = co_await answer;
    // A failed rendering and one without a picture are the same to the caller.
    if (!rendered || !rendered->picture) co_return std::nullopt;
    co_return rendered->picture->Read();
}
