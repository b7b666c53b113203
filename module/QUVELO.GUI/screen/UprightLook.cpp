/*
 * Gives an object another form, or hides it, depending on whether its canvas is higher than wide.
 * The template keys fill the component's fields, OnCreate keeps the object's own form as the wide
 * one, and a watch on IsUpright calls Turn, which picks form and visibility. `place` begins as a
 * copy of the object's form, so keys that "upright" leaves out keep the values the form had at
 * that moment.
 */
#include "module/QUVELO.GUI/screen/UprightLook.h"

#include "engine/base/Record.h"
#include "engine/scene/Template.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"

ENGINE_COMPONENT(UprightLook, "UprightLook", place, isSeenUpright, isSeenWide)

using engine::UiRect;

namespace {

const engine::TemplateKey uprightKey("upright",
                                     [](engine::SceneObject& object, const engine::Json& json,
                                        engine::FieldReader& reader) {
                                         auto& look = object.GetOrAdd<UprightLook>();
                                         if (!json.IsObject()) {
                                             look.isSeenUpright = json.AsBool();
                                             return;
                                         }
                                         // A template that was taken in may have said more of it already.
                                         if (!look.place) look.place = UiRect::Of(object).Form();
                                         look.place->Read(json, reader);
                                     });
const engine::TemplateKey wideKey("wide", [](engine::SceneObject& object, const engine::Json& json,
                                             engine::FieldReader&) {
    object.GetOrAdd<UprightLook>().isSeenWide = json.AsBool();
});

}  // namespace

bool UprightLook::IsUpright(const engine::SceneObject& object) {
    const engine::Canvas* canvas = nullptr;
    for (const engine::SceneObject* above = &object; above; above = above->Parent()) {
        // Goes on up to the root, so of nested canvases the outermost one counts.
        if (auto* found = above->Get<engine::Canvas>()) canvas = found;
    }
    // An object on no canvas counts as upright, one on a square canvas as wide.
    if (!canvas) return true;
    engine::Vector2 size = canvas->Size();
    return size.y > size.x;
}

void UprightLook::OnCreate() {
    wide_ = UiRect::Of(Object()).Form();
    engine::Watch(
        *this, [this] { return IsUpright(Object()); }, [this](bool isUpright) { Turn(isUpright); });
}

void UprightLook::Turn(bool isUpright) {
    if (place) Place(isUpright ? *place : wide_);
    bool isSeen = isUpright ? isSeenUpright : isSeenWide;
    // With both flags true the active state is left alone, so other code may switch the object.
    if (!isSeenUpright || !isSeenWide) Object().SetActive(isSeen);
}

void UprightLook::Place(const engine::RectForm& wanted) {
    UiRect& rect = UiRect::Of(Object());
    auto* group = Object().Parent() ? Object().Parent()->Get<engine::LayoutGroup>() : nullptr;
    auto* element = Object().Get<engine::LayoutElement>();
    // The whole form applies unless an enabled layout group on the parent arranges this object; an
    // element marked as ignored is free of the group.
    if (!group || !group->Enabled() || (element && element->ignored)) return rect.SetForm(wanted);
    // Where it stands is the layout's, which looks again only after other sizes.
    engine::RectForm form = rect.Form();
    form.size = wanted.size;
    rect.SetForm(form);
}
