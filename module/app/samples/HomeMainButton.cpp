/*
 * Makes further buttons for a list by copying an existing one.
 */
#include "module/app/samples/HomeMainButton.h"

#include "engine/base/Record.h"
#include "engine/scene/Template.h"

ENGINE_COMPONENT(HomeMainButton, "HomeMainButton", button, text)

HomeMainButton& HomeMainButton::Copy(engine::SceneObject& list, const std::string& caption,
                                     std::function<void()> onClick) const {
    auto& made = *engine::Instantiate(Object(), &list).Get<HomeMainButton>();
    made.text->text = caption;
    made.button->clicked.Add(made, std::move(onClick));
    // The pattern may be inactive, and its copy with it, so the copy is switched on once caption
    // and click are set.
    made.Object().SetActive(true);
    return made;
}
