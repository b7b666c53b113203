/*
 * Lays out what is open on three screen sizes, upright and lying, with its own texts and then with
 * longer ones, and reports what a user couldn't touch or read. For each layout a `Look` takes a
 * snapshot of the visible graphics in the order of the walk, and its checks compare the entries,
 * taking later ones to lie above earlier ones. The snapshot doesn't follow the scene, so each
 * change of layout needs a new `Look`. The faults of all looks gather in one map and are reported
 * at the end, after the screen and the time scale are set back.
 */
#include "engine/testing/EveryPhone.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <vector>

#include "engine/base/Format.h"
#include "engine/base/Time.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Image.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Mask.h"
#include "engine/ui/Pointer.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Walk.h"

namespace engine {

namespace {

bool IsEmpty(const Rect& box) { return box.width <= 0 || box.height <= 0; }
// Boxes that lie apart give a negative size, not an empty box at zero: from 0 to 10 and from 15 to
// 20 have a common width of -5. Ask `IsEmpty` before using the result.
Rect Common(const Rect& a, const Rect& b) {
    float x = std::max(a.x, b.x);
    float y = std::max(a.y, b.y);
    return {x, y, std::min(a.x + a.width, b.x + b.width) - x,
            std::min(a.y + a.height, b.y + b.height) - y};
}
// Up to 1.5 pixels may stick out in each direction: of a box 100 wide, 98.5 inside are enough.
bool Holds(const Rect& outer, const Rect& inner) {
    constexpr float rounding = 1.5F;
    Rect common = Common(outer, inner);
    return common.width >= inner.width - rounding && common.height >= inner.height - rounding;
}
Rect Shrunk(const Rect& box, float by) {
    return {box.x + by, box.y + by, box.width - 2 * by, box.height - 2 * by};
}

/// A graphic as it lies on the screen, in pixels.
struct Seen {
    // Not owned: an entry is good only as long as its graphic and canvas live.
    Graphic* graphic;
    const Canvas* canvas;
    /// Of what is drawn; of all that could be drawn without masks.
    Rect box, whole;
    // The graphic's own alpha times `fade`. `GroundAt` uses `fade` alone, since `ColorAt` already
    // takes the colour's alpha from the mesh.
    float alpha;
    /// Of this, what the objects above it leave.
    float fade;
    // False also where an object above the graphic keeps touches from it.
    bool isTouchable;
};

/// Of a text its letters, not the room that they have.
Rect BoxOf(Graphic& graphic, float scale) {
    if (!dynamic_cast<Label*>(&graphic)) return graphic.Rect().Box();
    // Starting at infinity, the first vertex sets both corners. A label without vertices leaves
    // `least` beyond `most`, which gives `Rect{}` below.
    Vector2 least(INFINITY, INFINITY);
    Vector2 most(-INFINITY, -INFINITY);
    for (const UiMesh::Part& part : graphic.Mesh(scale).parts) {
        for (const FlatVertex& vertex : part.vertices) {
            Vector2 at(graphic.Object().PointToWorld(vertex.position));
            least = glm::min(least, at);
            most = glm::max(most, at);
        }
    }
    return least.x > most.x ? Rect{} : Rect{least.x, least.y, most.x - least.x, most.y - least.y};
}

std::vector<Seen> AllSeen() {
    std::vector<Seen> all;
    for (Canvas* canvas : detail::Canvases()) {
        if (!canvas->IsOverScreen()) continue;
        detail::WalkGraphics(canvas->Object(), {}, [&](Graphic& graphic, const auto& shown) {
            // Both boxes are kept: what a mask leaves is what one sees and touches, while the
            // whole shows whether something reaches beyond the screen.
            Rect whole = BoxOf(graphic, canvas->Scale());
            Rect box = shown.clip ? Common(whole, *shown.clip) : whole;
            // What a mask hides completely isn't listed, so rows scrolled out of view are not
            // checked.
            if (IsEmpty(box)) return;
            all.push_back({&graphic, canvas, box, whole, shown.alpha * graphic.color.a, shown.alpha,
                           graphic.touchable && shown.touchable});
        });
    }
    return all;
}

/// The light of a colour, as eyes see it.
float Light(const Color& color) {
    // Undoes the sRGB curve, as the weights below are meant for linear light: 0.5 becomes about
    // 0.21.
    auto linear = [](float part) {
        return part <= 0.04045F ? part / 12.92F : std::pow((part + 0.055F) / 1.055F, 2.4F);
    };
    return 0.2126F * linear(color.r) + 0.7152F * linear(color.g) + 0.0722F * linear(color.b);
}
/// 1 for equal ones, 21 for black on white.
float Contrast(const Color& a, const Color& b) {
    // Keeps black from dividing by zero: white on black gives 1.05 / 0.05. The greater light goes
    // on top, so the order of the colours doesn't matter.
    constexpr float flare = 0.05F;
    float first = Light(a) + flare;
    float second = Light(b) + flare;
    return std::max(first, second) / std::min(first, second);
}
Color Over(const Color& ground, const Color& above, float alpha) {
    Color seen = Blend(ground, above, alpha);
    // The result serves as the ground for the next layer, so it has to count as opaque.
    seen.a = 1;
    return seen;
}

/// The colour that the graphic gives a point of the screen, clear beside it; nothing where it shows a picture.
std::optional<Color> ColorAt(const Seen& seen, Vector2 point) {
    Color found;
    Graphic& graphic = *seen.graphic;
    // Goes through all triangles in drawing order without stopping at the first hit: where several
    // contain the point, the last one gives the colour.
    for (const UiMesh::Part& part : graphic.Mesh(seen.canvas->Scale()).parts) {
        for (size_t i = 0; i + 2 < part.indices.size(); i += 3) {
            const FlatVertex* corners[3];
            Vector2 at[3];
            for (size_t k = 0; k < 3; ++k) {
                corners[k] = &part.vertices[part.indices[i + k]];
                // Relative to the point, so that each cross product below is twice the signed area
                // of the triangle between the point and one edge.
                at[k] = Vector2(graphic.Object().PointToWorld(corners[k]->position)) - point;
            }
            auto area = [](Vector2 a, Vector2 b) { return a.x * b.y - a.y * b.x; };
            // Each area belongs to the corner opposite its edge: the one between corners 1 and 2
            // is the weight of corner 0.
            float parts[] = {area(at[1], at[2]), area(at[2], at[0]), area(at[0], at[1])};
            float whole = parts[0] + parts[1] + parts[2];
            // Inside, all areas have the sign of their sum, whichever way round the corners go. A
            // point on an edge has a share of 0 and counts as inside. A triangle without area is
            // skipped before anything is divided by it.
            if (whole == 0 ||
                std::ranges::any_of(parts, [&](float one) { return one / whole < 0; }))
                continue;
            found = {};
            // The shares add up to 1, so this blends the corners as a gradient does: in the middle
            // of the triangle each gives a third.
            for (size_t k = 0; k < 3; ++k) {
                Color corner(corners[k]->color);
                float share = parts[k] / whole;
                found.r += corner.r * share;
                found.g += corner.g * share;
                found.b += corner.b * share;
                found.a += corner.a * share;
            }
            // With a texture or a material the corners' colours don't tell what is seen. Where
            // they are fully clear, the picture doesn't show and doesn't count.
            if (found.a > 0 && (part.texture || graphic.material)) return std::nullopt;
        }
    }
    return found;
}

// One widget that is off, at the object or anywhere above it, is enough. A `Fade` counts only on
// an object that has a widget too.
bool IsOff(const SceneObject& object) {
    for (const SceneObject* above = &object; above; above = above->Parent()) {
        auto* widget = above->Get<Widget>();
        if (!widget) continue;
        // Some that look so tell what is missing when they are touched.
        auto* fade = above->Get<Fade>();
        bool isFaint = fade && fade->alpha < 0.5F;
        // A widget that can't be used but isn't drawn paler for it looks like any other, so its
        // texts still have to be readable.
        if (isFaint || (!widget->interactable && widget->offAlpha < 1)) return true;
    }
    return false;
}

/// What hears of a touch on the graphic.
Component* Target(const Graphic& graphic) {
    // The nearest one upwards wins, so the label in a button leads to the button. A scroll view is
    // passed over, as are disabled listeners and those that take no clicks.
    for (SceneObject* object = &graphic.Object(); object; object = object->Parent()) {
        for (Component* component : object->Components()) {
            auto* listener = dynamic_cast<PointerListener*>(component);
            if (listener && component->Enabled() && !dynamic_cast<ScrollView*>(component) &&
                (listener->PointerKinds() & PointerListener::Clicks))
                return component;
        }
    }
    return nullptr;
}

// The checks of one layout. It refers to the caller's map of faults, which must outlive it.
class Look {
public:
    // The loop keeps the last match, so `ground_` is the topmost graphic that takes touches on
    // nearly the whole screen. Without one it stays 0, and everything is checked.
    Look(std::string shape, std::map<std::string, std::string>& faults)
        : shape_(std::move(shape)), faults_(faults), all_(AllSeen()) {
        // What lies below an open dialog doesn't count.
        for (size_t i = 0; i < all_.size(); ++i)
            if (IsGround(all_[i])) ground_ = i;
    }

    void Check() {
        CheckTouches();
        CheckTexts();
        CheckLetters();
    }
    void CheckLetters() {
        for (size_t i = ground_; i < all_.size(); ++i) {
            auto* label = dynamic_cast<Label*>(all_[i].graphic);
            // Below a tenth of its alpha a text counts as hidden, as in `CheckTexts`.
            if (label && all_[i].alpha >= 0.1F) CheckContrast(i, *label);
        }
    }

private:
    void Fault(const SceneObject& object, const std::string& what) {
        // A fault that is already known keeps the shape that showed it first, so the same one
        // isn't reported for every layout.
        faults_.try_emplace(object.Path() + " " + what, shape_);
    }
    static bool Fills(const Seen& seen, float share) {
        Rect safe = Screen::SafeArea();
        Rect common = Common(seen.box, safe);
        return !IsEmpty(common) && common.width * common.height > share * safe.width * safe.height;
    }
    static bool IsGround(const Seen& seen) {
        // Some leave as much free at both sides as the notch takes at one.
        constexpr float nearlyAll = 0.85F;
        // With a safe area 750 wide, a touchable panel 650 wide at full height covers 0.867 of it
        // and is a ground. A backdrop that takes no touches isn't one, whatever its size.
        return seen.isTouchable && Fills(seen, nearlyAll);
    }

    void CheckTouches() {
        // By what hears the touch, so a button with a background and an icon is checked once, with
        // the first of its graphics in the snapshot.
        std::map<Component*, const Seen*> targets;
        for (size_t i = ground_; i < all_.size(); ++i) {
            // Grounds are left out here, or a dialog's own backdrop would count as something to
            // touch and hide that there is no way out.
            if (!all_[i].isTouchable || IsGround(all_[i])) continue;
            Component* target = Target(*all_[i].graphic);
            if (target && Pointer::IsReachable(target->Object()))
                targets.try_emplace(target, &all_[i]);
        }
        // A touch anywhere may be the way out.
        if (targets.empty() && ground_ > 0 && !Target(*all_[ground_].graphic))
            Fault(all_[ground_].graphic->Object(), "takes all touches and has no way out");
        for (const auto& [target, seen] : targets) {
            const SceneObject& object = target->Object();
            // What lies outside can be scrolled into view, so its place isn't checked, but whether
            // it is covered still is.
            bool scrolls = object.GetAbove<ScrollView>();
            // On a field one drags, wherever there is room.
            if (dynamic_cast<PointerListener&>(*target).PointerKinds() & PointerListener::Drags)
                continue;
            constexpr float field = 0.4F;
            // Takes the whole box, since a mask could otherwise cut off the part that sticks out
            // and hide the fault. What fills more than 0.4 of the safe area may reach under a
            // notch, as enough of it remains. The test for covers takes the visible box, the only
            // part that a finger can meet.
            if (!scrolls && !Fills(*seen, field) && !Holds(Screen::SafeArea(), seen->whole)) {
                Fault(object, "can't be touched: it is outside");
            } else if (Component* above = Cover(*target, seen->box)) {
                Fault(object, "is covered by " + above->Object().Path());
            }
        }
    }
    /// What takes touches in a part of the target's box.
    static Component* Cover(const Component& target, const Rect& box) {
        // The middle and four points set in from the corners by 0.15 of the size: 30 pixels in a
        // box 200 wide. A cover that lies between these points isn't noticed.
        for (Vector2 share : {Vector2(0.5F, 0.5F),
                              {0.15F, 0.15F},
                              {0.85F, 0.15F},
                              {0.15F, 0.85F},
                              {0.85F, 0.85F}}) {
            ScreenPoint point{Vector2(box.x, box.y) + share * Vector2(box.width, box.height)};
            std::vector<Graphic*> hits = Pointer::HitAll(point);
            // Where nothing takes the touch, nothing covers the target either.
            if (hits.empty()) continue;
            bool isOwn = false;
            // A hit on the target's object or anything below it in the tree is its own, so a
            // button's label doesn't cover the button.
            for (const SceneObject* above = &hits[0]->Object(); above; above = above->Parent())
                isOwn = isOwn || above == &target.Object();
            if (!isOwn) return hits[0];
        }
        return nullptr;
    }

    void CheckTexts() {
        for (size_t i = ground_; i < all_.size(); ++i) {
            auto* label = dynamic_cast<Label*>(all_[i].graphic);
            if (!label || all_[i].alpha < 0.1F) continue;
            if (label->BreaksWord()) Fault(label->Object(), "breaks a word: " + label->text);
            // Starting after `i` takes each pair once and makes the first the lower one, which
            // gets the fault.
            for (size_t k = i + 1; k < all_.size(); ++k) {
                if (!dynamic_cast<Label*>(all_[k].graphic) || all_[k].alpha < 0.1F) continue;
                // Two pixels less on each side let letters come close: texts that overlap by 4
                // pixels or less have nothing in common here.
                Rect common = Common(Shrunk(all_[i].box, 2), Shrunk(all_[k].box, 2));
                if (!IsEmpty(common) && !IsBetween(i, k, common))
                    Fault(label->Object(),
                          "lies below the text of " + all_[k].graphic->Object().Path());
            }
        }
    }
    /// Against plain colours and gradients; what is off may be pale.
    void CheckContrast(size_t text, const Label& label) {
        if (IsOff(label.Object())) return;
        bool isLarge = label.bold && label.size >= 24;
        // Signs such as "+" or ">" need less contrast than words. A byte above 127 is part of a
        // letter beyond ASCII, so such a text counts as words. The cast is needed because
        // `isalnum` isn't defined for negative values.
        bool isSign = std::ranges::none_of(
            label.text, [](char byte) { return std::isalnum(uint8_t(byte)) || (byte & 0x80); });
        const float least = isLarge || isSign ? 3 : 4.5F;
        const Rect& box = all_[text].box;
        // Starting at the limit, this only falls when a point is too pale. If the ground is
        // unknown at all three points, there is no fault.
        float worst = least;
        // The middle and two points near opposite corners, so that a gradient is met at different
        // places.
        for (Vector2 share : {Vector2(0.5F, 0.5F), {0.1F, 0.15F}, {0.9F, 0.85F}}) {
            auto ground =
                GroundAt(text, Vector2(box.x, box.y) + share * Vector2(box.width, box.height));
            if (!ground) continue;
            // Letters that are partly clear take on some of the ground, which lowers their
            // contrast.
            Color letters = Over(*ground, label.color, all_[text].alpha);
            worst = std::min(worst, Contrast(letters, *ground));
        }
        if (worst < least)
            Fault(label.Object(), Format("is pale ({0:F1} : 1): {1}", worst, label.text));
    }
    /// Nothing where a picture is, or the world: what another canvas shows stands in for it.
    std::optional<Color> GroundAt(size_t text, Vector2 point) const {
        // Built up from the lowest graphic to the one just below the text, each laid over the
        // result so far.
        std::optional<Color> ground;
        for (size_t i = 0; i < text; ++i) {
            const Seen& seen = all_[i];
            if (!seen.box.Contains(point) || dynamic_cast<Label*>(seen.graphic)) continue;
            auto color = ColorAt(seen, point);
            // Forgets what was known so far, but a plain opaque graphic of the text's own canvas
            // further up can start a new ground.
            if (!color || seen.canvas != all_[text].canvas) {
                ground.reset();
                continue;
            }
            float alpha = color->a * seen.fade;
            // Without a known ground, only a nearly opaque colour can begin one; a half clear one
            // is skipped, as what shines through it is unknown. In the first case `value_or` lays
            // the colour over itself.
            if (alpha > 0.99F || ground) ground = Over(ground.value_or(*color), *color, alpha);
        }
        return ground;
    }
    /// Whether something hides that part of the first from whoever sees the second.
    bool IsBetween(size_t first, size_t second, const Rect& part) const {
        for (size_t i = first + 1; i < second; ++i) {
            bool isText = dynamic_cast<Label*>(all_[i].graphic);
            // One graphic has to hide the part alone: two that cover half of it each don't count.
            if (!isText && all_[i].alpha > 0.5F && Holds(all_[i].box, part)) return true;
        }
        return false;
    }

    std::string shape_;
    std::map<std::string, std::string>& faults_;
    std::vector<Seen> all_;
    size_t ground_ = 0;
};

/// Other languages need more room: "Cancel" becomes "Cancelcan".
std::string Longer(const std::string& text) {
    std::string longer;
    std::string word;
    auto end = [&] {
        longer += word;
        // "Save" becomes "Savesa", while "OK" and "the" stay as they are. An odd length rounds
        // down: "Hello" becomes "Hellohe".
        if (word.size() > 3)
            for (size_t i = 0; i < word.size() / 2; ++i) longer += char(std::tolower(word[i]));
        word.clear();
    };
    for (char letter : text) {
        if (std::isalpha(uint8_t(letter))) {
            word += letter;
        } else {
            // Anything but a letter ends the word and is copied as it is, so the bytes of a
            // character beyond ASCII stay together.
            end();
            longer += letter;
        }
    }
    // The last word has nothing after it that would end it.
    end();
    return longer;
}

// Lengthens the texts of the labels for as long as it lives and puts the old ones back when it
// goes.
struct LongTexts {
    LongTexts() {
        for (Label* label : Scenes::All<Label>()) {
            // Lists have measured their rows by the sentences in them, and speech bubbles by their words.
            bool isTight = label->Rect().Width() < label->PreferredSize().x + 4;
            if ((isTight || label->text.contains(' ')) && label->Object().GetAbove<ScrollView>())
                continue;
            before.push_back({*label, label->text, Longer(label->text)});
            label->text = before.back().longer;
        }
    }
    // Leaves alone a label that is gone by now or has been given another text in the meantime,
    // since the old text would overwrite the new one.
    ~LongTexts() {
        for (const Change& change : before)
            if (change.label && change.label->text == change.longer)
                change.label->text = change.text;
    }
    struct Change {
        Ref<Label> label;
        std::string text;
        std::string longer;
    };
    std::vector<Change> before;
};

struct Phone {
    const char* name;
    int width;
    int height;
    /// Left, bottom, right, top.
    Vector4 margins;
};
constexpr Phone phones[] = {{"a short phone", 750, 1334, {0, 0, 0, 40}},
                            {"a long phone", 750, 1625, {0, 68, 0, 88}},
                            {"a tablet", 750, 1000, {0, 20, 0, 24}}};

}  // namespace

void KeepLook(TestWorld& world, const std::string& name) {
    const char* folder = std::getenv("LOOKS");
    // Comes before `Picture`, so without the variable nothing is drawn.
    if (!folder) return;
    std::filesystem::create_directories(folder);
    std::vector<uint8_t> picture = EncodeJpeg(world.Picture(), 85);
    std::ofstream(std::filesystem::path(folder) / (name + ".jpg"), std::ios::binary)
        .write(reinterpret_cast<const char*>(picture.data()), ptrdiff_t(picture.size()));
}

void ExpectFitsEveryPhone(TestWorld& world, const std::string& name,
                          const std::function<void(bool isUpright)>& turn) {
    /// Each with the first shape that shows it.
    std::map<std::string, std::string> faults;
    // Kept to set the screen back after the last shape.
    Vector2 display = Screen::Display();
    // What goes by itself is still there afterwards.
    float scale = std::exchange(Time::scale, 0);
    for (const Phone& shape : phones) {
        // Sizes are given upright. The previous shape ended lying, so `turn(true)` has to come
        // first for each.
        Screen::SetSize(shape.width, shape.height);
        Screen::SetMargins(shape.margins);
        for (bool isUpright : {true, false}) {
            turn(isUpright);
            std::string way = shape.name + std::string(isUpright ? ", upright" : ", lying");
            Look(way, faults).Check();
            KeepLook(world, name + ", " + way);
            // Lives to the end of the loop's body, so the next turn starts with the real texts
            // again. The world runs after it, so that the second look sees the layout with the
            // longer ones.
            LongTexts texts;
            world.Run(0.05);
            Look(way + ", with long texts", faults).Check();
            KeepLook(world, name + ", " + way + ", with long texts");
        }
    }
    // The shorter side becomes the width, so the test ends upright even if it began lying: 1334 by
    // 750 becomes 750 by 1334.
    Screen::SetSize(int(std::min(display.x, display.y)), int(std::max(display.x, display.y)));
    Screen::SetMargins({});
    Time::scale = scale;
    turn(true);
    for (const auto& [what, where] : faults)
        ADD_FAILURE() << name << ": " << what << " (" << where << ")";
}

void ExpectReadable(const std::string& name) {
    std::map<std::string, std::string> faults;
    // There is only one look, so the name stands where the shape would.
    Look(name, faults).CheckLetters();
    for (const auto& [what, where] : faults) ADD_FAILURE() << where << ": " << what;
}

}  // namespace engine
