/*
 * Announces things that come and go, finds the maker for a type, and lays objects on the picture.
 * DecoItemObserver raises two shared events, by which listeners learn of things without knowing
 * the objects beforehand. Place is for new objects and PutBack for stored ones; both first give
 * the object its parent, layer, transform and frame, and then set its size.
 */
#include "module/app/media-editor/decoration/DecoObjects.h"

#include <algorithm>
#include <map>

#include "engine/base/Record.h"
#include "engine/ui/Picture.h"
#include "module/KIVRA/view/ARObjectPlacementManager.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/app/camera/ar/Controllers.h"
#include "module/app/camera/screen/ContentGestures.h"
#include "module/app/media-editor/decoration/ContentTransforms.h"
#include "module/app/media-editor/decoration/MinimumRaycastAreaForDeco2d.h"
#include "module/app/media-editor/decoration/SelectionEffectController.h"

ENGINE_COMPONENT(DecoItemObserver, "DecoItemObserver")
ENGINE_COMPONENT(SelectionEffectController, "SelectionEffectController", effectGO)

using engine::SceneObject;

namespace {

engine::Global<engine::Event<SceneObject&, DecoModel::DecoType, const std::string&, double>> come;
engine::Global<engine::Event<uint32_t>> gone;

/// Filled before `main`.
std::map<DecoModel::DecoType, DecoMaker::Make>& Makers() {
    // Made at first use, so makers can register during static initialisation in whatever order
    // their files come. It is not destroyed at exit.
    static auto* makers = new std::map<DecoModel::DecoType, DecoMaker::Make>;
    return *makers;
}

}  // namespace

// --- Coming and going ------------------------------------------------------------------------------

engine::Event<SceneObject&, DecoModel::DecoType, const std::string&, double>&
DecoItemObserver::OnStartDecoModel() {
    return *come;
}

engine::Event<uint32_t>& DecoItemObserver::OnDestroyDecoModel() { return *gone; }

void DecoItemObserver::Notify(DecoModel::DecoType type, const std::string& thumbnail,
                              double seconds) {
    come->Raise(Object(), type, thumbnail, seconds);
}

// Passes the id and not the object, which is just being destroyed.
void DecoItemObserver::OnDestroy() { gone->Raise(Object().Id()); }

DecoMaker::DecoMaker(DecoModel::DecoType type, Make make) { Makers()[type] = make; }

DecoMaker::Make DecoMaker::Find(DecoModel::DecoType type) {
    auto found = Makers().find(type);
    return found == Makers().end() ? nullptr : found->second;
}

// --- On the picture --------------------------------------------------------------------------------

float DecoObjects::UnitsHigh() {
    const engine::Vector2 screen = QuveloScreen::OriginalScreenSize();
    return std::max(screen.x, screen.y);
}

float DecoObjects::StickerScale() {
    const engine::Vector2 screen = QuveloScreen::OriginalScreenSize();
    // Goes by the shorter side, so turning the screen changes nothing: 1080 * 0.0008666666 is
    // about 0.936.
    return std::min(screen.x, screen.y) * 0.0008666666F;
}

namespace {

/// Avatars already have their place; tracks are only heard.
void LayOnPicture(SceneObject& object) {
    auto* placement = KivraAdapter::Get<IPlacementController>();
    // An object that already has a transform is left as it is, so laying it down twice does no
    // harm.
    if (!placement || object.Get<ContentTransformBase>()) return;
    SceneObject& parent = placement->Ui2DParent();
    object.SetParent(&parent, engine::Keep::Local);
    object.SetLayers(parent.Layer());
    // What has no rectangle gets its parent and layer but no gestures or frame.
    if (!engine::UiRect::Find(object)) return;
    object.Add<Content2DTransform>().ViewCamera =
        KivraAdapter::Get<IRenderController>()->ArCamera();
    object.GetOrAdd<MinimumRaycastAreaForDeco2d>();
    // A maker may have added a frame of its own already.
    if (!object.Get<SelectionEffectController>()) DecoObjects::AddFrame(object);
}

}  // namespace

void DecoObjects::Place(SceneObject& object) {
    LayOnPicture(object);
    // Units go by the picture's height: on a lying one they would be small.
    constexpr float most = 2;
    const engine::Vector2 shape = KIVRA::ACConfig::Now().ViewShape();
    auto* flat = object.Get<Content2DTransform>();
    // A 16:9 view enlarges by about 1.78; a 21:9 one would give 2.33 and is held at 2. Upright
    // views keep the growth.
    if (flat && shape.x > shape.y) flat->SetGrowth(std::min(shape.x / shape.y, most));
    ContentGestures::Bounce(object);
}

// Needs a model that passed IsValid, since position, rotation and scale are read by index.
void DecoObjects::PutBack(SceneObject& object, const DecoModel& model) {
    LayOnPicture(object);
    const auto& at = model.position;
    const auto& turn = model.rotation;
    object.SetLocalPosition({at[0], at[1], at[2]});
    if (auto* space = object.GetAbove<KIVRA::ARObjectPlacementManager>()) space->KeepPlace(object);
    // The constructor takes w first, while the record stores x, y, z, w.
    engine::Quaternion rotation(turn[3], turn[0], turn[1], turn[2]);
    // A record's default rotation is all zeros and can't be normalized; the object then keeps the
    // one it was made with.
    if (glm::length(rotation) > 0) object.SetLocalRotation(glm::normalize(rotation));
    engine::Vector3 size(model.scale[0], model.scale[1], model.scale[2]);
    // A scale of 0 is the record's default and means that the object keeps its size.
    if (size.x == 0) return;
    if (auto* flat = object.Get<Content2DTransform>()) {
        // The counterpart of DecoItem::Apply: the scale holds the mirroring and the growth holds
        // the size. A stored -1.5 becomes a scale of -1 and a growth of 1.5, which Apply joins to
        // -1.5 again.
        object.SetLocalScale(glm::sign(size));
        flat->SetGrowth(std::abs(size.x));
    } else {
        object.SetLocalScale(size);
    }
}

void DecoObjects::AddFrame(SceneObject& object, engine::Color color, float width) {
    SceneObject& frame = SceneObject::Create("select", object);
    frame.SetLayer(object.Layer());
    auto& line = frame.Add<engine::Picture>([&](engine::Picture& made) {
        made.border = width;
        made.color = color;
        // The frame covers the whole thing and would otherwise catch the touches meant for it.
        made.touchable = false;
    });
    engine::RectForm form;
    form.Fill();
    line.Rect().SetForm(form);
    // Hidden at first; the controller below holds it as its effect.
    frame.SetActive(false);
    object.Add<SelectionEffectController>().effectGO = frame;
}
