/*
 * Keeps the one text being written and the state of its keyboard. `Open` starts a writing, `Type`
 * and `Erase` change its text, and `End` or `Close` finishes it; the text stays readable
 * afterwards.
 */
#include "engine/device/Keyboard.h"

#include "engine/base/PlainText.h"
#include "engine/base/Text.h"

namespace engine {

namespace {

struct Writing {
    // `text` begins as what `Open` was given and is then changed in place.
    Keyboard::Options options;
    Keyboard::State state = Keyboard::State::Hidden;
    float height = 0;
    Event<float> heightChanged;
};
Global<Writing> writing;

}  // namespace

void Keyboard::Open(Options options) {
    writing->options = std::move(options);
    writing->state = State::Visible;
}

void Keyboard::Close() {
    // A writing that has already ended keeps its result, such as Done.
    if (writing->state == State::Visible) writing->state = State::Hidden;
}

Keyboard::State Keyboard::Now() { return writing->state; }
const std::string& Keyboard::Text() { return writing->options.text; }
const std::string& Keyboard::Placeholder() { return writing->options.placeholder; }
void Keyboard::SetText(std::string text) { writing->options.text = std::move(text); }
float Keyboard::Height() { return writing->height; }
Event<float>& Keyboard::HeightChanged() { return writing->heightChanged; }

void Keyboard::Type(std::string_view text) {
    if (writing->state != State::Visible) return;
    Options& options = writing->options;
    // With a single line, a newline at the end finishes: "hi\n" adds "hi" and ends as Done.
    bool isDone = !options.severalLines && text.ends_with('\n');
    if (isDone) text.remove_suffix(1);
    options.text = PlainText(options.text + std::string(text), options.severalLines);
    // Applied after joining, since the limit is for old and new text together.
    if (options.limit > 0)
        options.text = engine::Text::FirstUnits(options.text, size_t(options.limit));
    if (isDone) End(State::Done);
}

void Keyboard::Erase() {
    std::string& text = writing->options.text;
    size_t elements = engine::Text::Elements(text);
    // On an empty text, elements - 1 would wrap around.
    if (elements > 0) text = engine::Text::First(text, elements - 1);
}

void Keyboard::End(State state) {
    // The first ending counts; later ones change nothing.
    if (writing->state == State::Visible) writing->state = state;
}

void Keyboard::SetHeight(float pixels) {
    // Stored before the event is raised, so listeners already read the new height. An unchanged
    // height raises nothing.
    if (std::exchange(writing->height, pixels) != pixels) writing->heightChanged.Raise(pixels);
}

}  // namespace engine
