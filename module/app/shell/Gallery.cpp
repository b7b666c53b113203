/*
 * Greets by the name in a text field, and has the figure wave for 5.2 seconds before it idles.
 */
#include "module/app/shell/Gallery.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"

ENGINE_COMPONENT(Gallery, "Gallery", visitor, heading, figure)
ENGINE_CALLS(Gallery, Greet)

void Gallery::Greet() {
    std::string name = visitor->Text();
    heading->text = name.empty() ? "Hello!" : "Hello, " + name + "!";
    figure->Play("wave");
    engine::After(*this, 5.2, [this] { figure->Play("idle"); });
}
