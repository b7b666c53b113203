/*
 * Copies a template into a booth and lets borrowed avatars play the parts of the figures in its
 * slots. Build pairs bones, face shapes and carried things by the names in the template, and the
 * lists it fills steer the rest. From then on OnPose moves the clock, and Follow poses the hidden
 * figures by the clips and copies bones and faces to the avatars. MoveThings then takes things
 * from the figures' bones to the avatars', which the next Follow first undoes. ShowAt goes through
 * these steps at once for a given second.
 */
#include "module/QUVELO/photo/QuveloBooth.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <map>

#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/physics/Collider.h"
#include "module/QUVELO/body/QuveloDeformationSnapshot.h"
#include "module/QUVELO/description/QuveloBlendShapeNames.h"
#include "module/QUVELO/photo/AvatarPicture.h"

ENGINE_RECORD(Quvelo::BoothOutcomes::Outcome, name, percent)
ENGINE_COMPONENT(Quvelo::BoothOutcomes, "Quvelo.BoothOutcomes", outcomes)
ENGINE_TYPE(Quvelo::QuveloBooth, "Quvelo.QuveloBooth")

namespace Quvelo {

using engine::Ref;
using engine::SceneObject;
using engine::SkinnedModel;
using engine::Vector3;

namespace {

constexpr std::string_view picturePrefix = "rendertexture_";
engine::Global<int> lastSpot;

// Zero stands for whatever isn't wholly a number: "12" gives 12, while "12px" and an empty text
// give 0. Callers take 0 as no usable size.
float NumberIn(std::string_view text) {
    float number = 0;
    auto [end, fault] = std::from_chars(text.data(), text.data() + text.size(), number);
    return fault == std::errc() && end == text.data() + text.size() ? number : 0;
}

// Only the name is lowered, so the beginning has to be given in lower case. Slots and the main
// camera are matched with their case instead.
bool StartsWith(const std::string& name, std::string_view beginning) {
    return engine::Text::Lower(name).starts_with(beginning);
}

/// Of a shape, without the figure's name.
std::string ShapeName(const std::string& name) {
    // Cuts at the first dot, so "Face.Smile" becomes "smile". Without a dot, find gives npos,
    // which plus one is 0, and the whole name stays.
    return engine::Text::Lower(name.substr(name.find('.') + 1));
}

}  // namespace

std::string BoothOutcomes::Draw() const {
    // With 30 and 70 percent, a draw of 30 still takes the first outcome and 31 takes the second,
    // as the sum has to reach the number drawn.
    int drawn = engine::Random::Range(0, 100);
    int sum = 0;
    for (const Outcome& outcome : outcomes) {
        sum += outcome.percent;
        // The first one comes a hundredth too often, and booths have been made for that.
        if (sum >= drawn) return outcome.name;
    }
    // Gets here when the percentages add up to less than the number drawn: with 20 and 30, a draw
    // of 60 passes both and the last one takes the rest.
    return outcomes.empty() ? "" : outcomes.back().name;
}

// --- What the template holds -----------------------------------------------------------------------

std::vector<SkinnedModel*> QuveloBooth::Figures(const SceneObject& booth) {
    // Only a figure directly below a slot counts. The order found here decides which avatar of
    // Build's list gets which place.
    std::vector<SkinnedModel*> figures = booth.GetAllBelow<SkinnedModel>(true);
    std::erase_if(figures, [](const SkinnedModel* figure) {
        const SceneObject* slot = figure->Object().Parent();
        return !slot || !slot->name.starts_with(SLOT_PREFIX);
    });
    return figures;
}

float QuveloBooth::AspectRatio(SceneObject& booth) {
    float ratio = 0;
    booth.Walk([&ratio](const SceneObject& object) {
        // The walk goes on after a hit, so this keeps the first usable ratio. "size_16_9" gives 16
        // / 9, about 1.78; a name with fewer than three parts or a height of 0 leaves the search
        // open.
        if (ratio > 0 || !StartsWith(object.name, "size_")) return;
        std::vector<std::string> parts = engine::Text::Split(object.name, '_');
        if (parts.size() < 3) return;
        float height = NumberIn(parts[2]);
        if (height > 0) ratio = NumberIn(parts[1]) / height;
    });
    return ratio;
}

SceneObject& QuveloBooth::OpenStage() {
    constexpr int spots = 100;
    constexpr float distance = 50;
    SceneObject& stage = SceneObject::Create("BOOTH_BASE");
    // Stages lie 50 apart in a row, at x from 0 to 4950. After spot 99 comes 0 again, so a stage
    // that still stands after a hundred more were opened shares its spot with a new one.
    stage.Survive();
    *lastSpot = (*lastSpot + 1) % spots;
    stage.SetPosition({float(*lastSpot) * distance, -1000, 0});
    return stage;
}

QuveloBooth& QuveloBooth::Build(const engine::Template& content, SceneObject& parent,
                                const Avatars& avatars, FilmedBy filmedBy) {
    // The copy starts switched off and stays so until its places, pictures and layers are set, so
    // that nothing of it is seen half built.
    SceneObject& object = engine::Instantiate(content, &parent, engine::Keep::Local,
                                              [](SceneObject& made) { made.SetActive(false); });
    auto& booth = object.Add<QuveloBooth>();
    std::vector<engine::Camera*> cameras = object.GetAllBelow<engine::Camera>(true);
    auto main = std::ranges::find_if(cameras, [](const engine::Camera* camera) {
        return camera->Object().name == MAIN_CAMERA_NAME;
    });
    // Without a camera of that name the first one serves. With no camera at all camera_ stays
    // empty, and MainCamera gives null.
    if (main == cameras.end()) main = cameras.begin();
    if (main != cameras.end()) {
        booth.camera_ = **main;
        (*main)->SetEnabled(false);
    }
    booth.FindMotion();
    for (SkinnedModel* figure : Figures(object))
        booth.places_.push_back({.slot = *figure->Object().Parent(), .figure = *figure});
    // Avatars beyond the places are left out, and places beyond the avatars keep their figures, as
    // does a place whose avatar is null.
    size_t count = std::min(booth.places_.size(), avatars.size());
    bool isShared = filmedBy == FilmedBy::Others;
    for (size_t i = 0; i < count; ++i) {
        if (!avatars[i]) continue;
        // Has to come before PutIn: the body hangs on the figure's hips, where FindThings then
        // picks it up and ties it to the avatar's hips.
        AddTouch(booth.places_[i], QuveloDeformationSnapshot(*avatars[i]).GetHeight());
        booth.PutIn(booth.places_[i], *avatars[i]);
    }
    // Has to come before the loop over the cameras, which switches off those that have no target
    // yet.
    if (!isShared) booth.ConnectPictures();
    booth.SetLayers(isShared ? parent.Layer() : StudioLayer);
    for (auto* camera : cameras) {
        camera->layers = 1 << StudioLayer;
        // Without a picture of its own it would draw over the screen.
        if (!camera->target) camera->SetEnabled(false);
    }
    for (auto* light : object.GetAllBelow<engine::Light>(true)) {
        light->layers = 1 << StudioLayer;
        if (isShared) light->SetEnabled(false);
    }
    object.SetActive(true);
    // ShowAt pauses the clock, hence Play after it.
    booth.ShowAt(0);
    booth.Play();
    return booth;
}

// Splits the clip players: the one on the root plays the booth's motion, and those below it that
// would start by themselves are kept in otherPlayers_. All of these lose playsAtOnce, since Follow
// sets their time from now on.
void QuveloBooth::FindMotion() {
    auto* player = Object().Get<engine::ClipPlayer>();
    for (auto* other : Object().GetAllBelow<engine::ClipPlayer>(true)) {
        if (other == player || !std::exchange(other->playsAtOnce, false)) continue;
        otherPlayers_.emplace_back(*other);
    }
    // Leaves motion_ empty as well as player_. Follow uses player_ only while it goes through
    // motion_, so a clip may be in there only when player_ is set.
    if (!player || player->clips.empty()) return;
    player->playsAtOnce = false;
    player_ = *player;
    auto find = [player](auto fits) {
        auto found = std::ranges::find_if(
            player->clips, [&](const auto& clip) { return clip && fits(clip->name); });
        return found == player->clips.end() ? nullptr : *found;
    };
    std::string outcome;
    if (auto* outcomes = Object().Get<BoothOutcomes>()) outcome = outcomes->Draw();
    auto result = find([&](const std::string& name) { return name == outcome; });
    auto base = find([](const std::string& name) { return name.contains("base"); });
    // Two clips follow each other only if both are found: with "a_base", "win" and "lose" and the
    // outcome "win", "a_base" plays and then "win". If either is missing, the first clip plays
    // alone.
    motion_.push_back(base && result ? base : player->clips.front());
    if (base && result) motion_.push_back(result);
    std::erase(motion_, nullptr);
}

void QuveloBooth::PutIn(Place& place, QuveloContext& avatar) {
    place.avatar = avatar;
    // For the slot "quvelo_slot_2" the ending is "_2", so the figure's bone "hips_2" is paired
    // with the avatar's bone "hips". The underscore keeps "hips_12" out.
    std::string ending = "_" + place.slot->name.substr(SLOT_PREFIX.size());
    for (const auto& bone : place.figure->bones) {
        if (!bone || !bone->name.ends_with(ending)) continue;
        SceneObject* own = avatar.Bone(bone->name.substr(0, bone->name.size() - ending.size()));
        if (own) place.bones.emplace_back(bone, *own);
    }
    // Maps the figure's shape names to their indexes; of two equal names the first stays. A pair
    // in place.shapes is the figure's index, then the avatar's, and expressions that either of
    // them lacks are left out.
    std::map<std::string, size_t> shown;
    const auto& face = place.figure->mesh;
    for (size_t i = 0; face && i < face->ShapeCount(); ++i)
        shown.emplace(ShapeName(face->ShapeAt(i).name), i);
    for (QuveloBlendShapes shape : QuveloBlendShapeNames::FacialExpressions) {
        int32_t own = avatar.BaseModel()->shapeIndexes[shape];
        if (own < 0) continue;
        auto found = shown.find(ShapeName(avatar.Renderer()->mesh->ShapeAt(size_t(own)).name));
        if (found != shown.end()) place.shapes.emplace_back(found->second, size_t(own));
    }
    // Needs the finished list of bones, as it tells by them what is skeleton and what is a thing.
    for (const auto& [bone, own] : place.bones) FindThings(place, *bone);
    for (const Ref<SceneObject>& thing : Object().Children()) {
        size_t at = thing->name.find('@');
        if (at == std::string::npos) continue;
        // What follows the '@' names the carrier in full: "cup@hand_2" goes to the figure's bone
        // "hand_2". If no bone, slot or held thing has that name, the object stays on the root,
        // where the PutIn of a later place looks at it again.
        std::string wished = thing->name.substr(at + 1);
        auto held = std::ranges::find(place.bones, wished,
                                      [](const auto& pair) { return pair.first->name; });
        if (held != place.bones.end()) {
            Hold(*thing, *held->first, *held->second);
        } else if (wished == place.slot->name) {
            // The avatar stands where that is.
            thing->SetParent(place.slot.Get());
        } else {
            // Finds only what Hold has listed so far, for this place or an earlier one. The object
            // gets no entry of its own, since it moves along as a child of its carrier.
            auto carried = std::ranges::find(things_, wished,
                                             [](const Thing& other) { return other.object->name; });
            if (carried != things_.end()) thing->SetParent(carried->object.Get());
        }
    }
    // Only the drawing of the figure ends. Its bones and shape weights still follow the clips, and
    // Follow reads them.
    place.figure->SetEnabled(false);
}

/// A body for fingers, as high as the avatar. It goes with the hips like a thing that they carry.
void QuveloBooth::AddTouch(const Place& place, float height) {
    constexpr float usual = 1.055F;
    constexpr float hair = 0.045F;
    for (const auto& bone : place.figure->bones) {
        if (!bone || !bone->name.starts_with("hips_")) continue;
        SceneObject& body = SceneObject::Create("Touch", *bone);
        // The middle rises by half of what the avatar is taller than usual: at 1.255 that is 0.1,
        // with a capsule 1.3 high. Its lower end is then 0.65 - 0.1 = 0.55 below the hips, and it
        // is the same 0.55 at any height.
        body.SetRotation(place.slot->Rotation());
        // All stand on the same ground.
        body.SetPosition(bone->Position() + place.slot->Up() * ((height - usual) / 2));
        body.Add<engine::Collider>([&](engine::Collider& shape) {
            shape.kind = engine::Collider::Kind::Capsule;
            shape.radius = 0.15F;
            shape.height = height + hair;
            shape.trigger = true;
        });
        return;
    }
}

// The avatars get their layer one by one because PutIn doesn't make them children of the booth.
void QuveloBooth::SetLayers(int layer) {
    Object().SetLayers(layer);
    for (const Place& place : places_) {
        if (place.avatar) place.avatar->Object().SetLayers(layer);
    }
}

// Takes as a thing each child of the bone that is neither the figure nor has paired bones under
// it. The bone must itself be the first of a pair in place.bones, because the search for its
// partner isn't checked.
void QuveloBooth::FindThings(const Place& place, SceneObject& bone) {
    // What somebody holds may be numbered like them.
    auto hasBones = [&place](const SceneObject& child) {
        return std::ranges::any_of(
            place.bones, [&child](const auto& pair) { return pair.first->IsUnder(child); });
    };
    for (const Ref<SceneObject>& child : bone.Children()) {
        if (hasBones(*child) || &*child == &place.figure->Object()) continue;
        auto held = std::ranges::find(place.bones, &bone,
                                      [](const auto& pair) { return pair.first.Get(); });
        Hold(*child, bone, *held->second);
    }
}

/// Motions find it by its path, so what is below the figure's bone stays there.
void QuveloBooth::Hold(SceneObject& thing, SceneObject& figureBone, SceneObject& bone) {
    if (thing.Parent() != &figureBone) thing.SetParent(&figureBone);
    // The pose is read after the change of parent, so that it is relative to the figure's bone.
    // MoveThings applies it to the avatar's bone just so.
    things_.push_back({thing, bone, LocalPose::Of(thing)});
}

// Cameras and models meet by the second part of their names: "rendertexture_screen_512_256" films
// 512 by 256, and models named "rendertexture_screen" show it. Cameras go first, as a model finds
// only pictures that exist.
void QuveloBooth::ConnectPictures() {
    std::map<std::string, engine::Shared<engine::RenderTarget>> pictures;
    auto partsOf = [](const SceneObject& object) { return engine::Text::Split(object.name, '_'); };
    for (auto* camera : Object().GetAllBelow<engine::Camera>(true)) {
        if (!StartsWith(camera->Object().name, picturePrefix)) continue;
        auto parts = partsOf(camera->Object());
        constexpr float most = 2048;
        // Each side is capped by itself, so 4096 by 1024 becomes 2048 by 1024. A name with too few
        // parts or an unreadable number gives 0 and is passed over.
        float width = parts.size() > 3 ? std::min(NumberIn(parts[2]), most) : 0;
        float height = parts.size() > 3 ? std::min(NumberIn(parts[3]), most) : 0;
        if (width < 1 || height < 1) continue;
        auto [picture, isNew] = pictures.try_emplace(engine::Text::Lower(parts[1]));
        // The first camera of a name makes the picture; a second one gets no target from here.
        if (!isNew) continue;
        picture->second = engine::Make<engine::RenderTarget>(int(width), int(height));
        camera->target = picture->second;
        otherCameras_.emplace_back(*camera);
    }
    for (auto* model : Object().GetAllBelow<engine::Model>(true)) {
        if (!StartsWith(model->Object().name, picturePrefix)) continue;
        auto picture = pictures.find(engine::Text::Lower(partsOf(model->Object())[1]));
        if (picture == pictures.end()) continue;
        for (size_t part = 0; part < model->materials.size(); ++part)
            model->Own(part).SetTexture("_MainTex", picture->second);
    }
}

void QuveloBooth::ShowSet(bool isShown) const {
    if (!camera_) return;
    for (const Ref<SceneObject>& part : camera_->Object().Children())
        if (part->Get<engine::Model>()) part->SetActive(isShown);
}

// --- Playing ---------------------------------------------------------------------------------------

QuveloContext* QuveloBooth::Avatar(size_t place) const {
    return place < places_.size() ? places_[place].avatar.Get() : nullptr;
}

QuveloContext* QuveloBooth::AvatarOfSlot(int number) const {
    // Compares whole names, so 2 finds "quvelo_slot_2" but not "quvelo_slot_02". The number is not
    // the index that Avatar takes.
    auto found = std::ranges::find(places_, std::string(SLOT_PREFIX) + std::to_string(number),
                                   [](const Place& place) { return place.slot->name; });
    return found == places_.end() ? nullptr : found->avatar.Get();
}

float QuveloBooth::Duration() const {
    float length = 0;
    for (const auto& clip : motion_) length += clip->length;
    return length;
}

float QuveloBooth::GetDuration(float atLeast) const {
    float run = Duration();
    // Rounds up to whole runs, at least one: with a run of 4, 10 gives 12. The 0.001 keeps a
    // rounding error from adding a run when 8 is asked for. Without motion the wish itself comes
    // back.
    return run > 0 ? run * std::ceil(std::max(atLeast / run - 0.001F, 1.F)) : atLeast;
}

double QuveloBooth::Time() const {
    auto run = double(Duration());
    if (run <= 0) return 0;
    constexpr double near = 1e-3;
    const double inside = std::fmod(time_, run);
    // Whole runs end, and the next one hasn't begun.
    return inside < near && time_ > near ? run : inside;
}

void QuveloBooth::Restart() {
    ShowAt(0);
    Play();
}

// The order matters: Follow poses the avatars, their update comes next, MoveThings reads their
// bones, and only then do the other cameras draw.
void QuveloBooth::ShowAt(double seconds) {
    time_ = std::max(seconds, 0.0);
    Pause();
    Follow();
    for (const Place& place : places_) {
        if (!place.avatar) continue;
        place.avatar->ResetSwingBones();
        place.avatar->ForceUpdate();
    }
    MoveThings();
    // Whoever draws the booth now doesn't wait for the frame's end.
    for (const auto& camera : otherCameras_) {
        if (camera) camera->DrawNow();
    }
}

void QuveloBooth::OnPose() {
    // A paused booth still follows in each call; only its clock stands still.
    if (isPlaying_) time_ += double(engine::Time::Delta());
    Follow();
}

void QuveloBooth::Follow() {
    // MoveThings left the things where the avatars' bones are. Without this, a thing that no clip
    // moves would keep that place, and the loop below would take it for its pose on the figure's
    // bone.
    for (const Thing& thing : things_) {
        if (thing.object) thing.pose.Put(*thing.object);
    }
    // With clips of 2 and 3 seconds, 2.5 shows the second one at 0.5. At 5, the end of the run, 3
    // are left for the last clip, which is shown at its end because isLast lets it through.
    double left = Time();
    for (const auto& clip : motion_) {
        bool isLast = &clip == &motion_.back();
        if (left < double(clip->length) || isLast) {
            player_->ShowAt(clip->name, float(left));
            break;
        }
        left -= double(clip->length);
    }
    for (const auto& other : otherPlayers_) {
        // Takes time_ and not Time(), so these go on from run to run and don't start over with the
        // motion.
        if (other) other->ShowAt({}, float(time_) * other->speed);
    }
    for (Thing& thing : things_) {
        if (thing.object) thing.pose = LocalPose::Of(*thing.object);
    }
    for (const Place& place : places_) {
        if (!place.avatar || !place.figure) continue;
        QuveloContext& avatar = *place.avatar;
        avatar.ModifierContext()->Restore();
        // The root takes the slot's place because the bones below get local poses, which are right
        // only on top of it.
        avatar.Object().SetPosition(place.slot->Position());
        avatar.Object().SetRotation(place.slot->Rotation());
        avatar.Object().SetLocalScale(place.slot->Scale());
        for (const auto& [bone, own] : place.bones) {
            if (bone && own) LocalPose::Of(*bone).Put(*own);
        }
        QuveloContext::Expression face;
        for (auto [shown, own] : place.shapes) {
            float weight = place.figure->ShapeWeight(shown);
            // Only weights other than 0 are listed. When all return to 0 the list is empty,
            // differs from the last face and clears it; an unchanged face isn't set again.
            if (weight != 0) face.emplace_back(own, weight);
        }
        if (face != avatar.FacialExpression()) avatar.SetFacialExpression(std::move(face));
    }
}

void QuveloBooth::MoveThings() {
    for (const Thing& thing : things_) {
        if (!thing.object || !thing.bone) continue;
        Vector3 above = thing.object->Parent()->Scale();
        // Nothing is seen of it then.
        if (above.x * above.y * above.z == 0) continue;
        thing.object->SetPosition(thing.bone->PointToWorld(thing.pose.position));
        thing.object->SetRotation(thing.bone->Rotation() * thing.pose.rotation);
        // The thing's parent is still the figure's bone, so its scale is divided out: for a pose
        // of 1, an avatar's bone of 2 and a parent of 0.5 the local scale is 4, seen as 2. The
        // check for 0 above guards this division.
        thing.object->SetLocalScale(thing.pose.scale * thing.bone->Scale() / above);
    }
}

// The avatars are no children of the booth, so they have to be shown and hidden along with it by
// hand.
void QuveloBooth::OnEnable() {
    for (const Place& place : places_) {
        if (place.avatar) place.avatar->SetVisible(true);
    }
}

void QuveloBooth::OnDisable() {
    for (const Place& place : places_) {
        if (place.avatar) place.avatar->SetVisible(false);
    }
}

// Resets face, root and layer but not the bones, which keep their last pose. The layer becomes
// StudioLayer even if the booth was filmed by others.
void QuveloBooth::OnDestroy() {
    // The next who borrows one finds it as it was.
    for (const Place& place : places_) {
        if (!place.avatar) continue;
        place.avatar->SetFacialExpression({});
        place.avatar->Object().SetLocalPosition({});
        place.avatar->Object().SetLocalRotation({1, 0, 0, 0});
        place.avatar->Object().SetLocalScale(Vector3(1));
        place.avatar->Object().SetLayers(StudioLayer);
    }
}

}  // namespace Quvelo
