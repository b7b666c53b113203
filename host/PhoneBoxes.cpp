/*
 * Builds a canvas for each question, with a shade over everything and a card in the middle, and
 * keeps both in `open_` until there is an answer. A button and the back key both end in `Answer`,
 * which takes the box away and then calls the asker's function. The order of `open_` is the order
 * of asking, so its last element is the box on top.
 */
#include "host/PhoneBoxes.h"

#include <algorithm>

#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"

using engine::Label;
using engine::SceneObject;
using engine::UiRect;

namespace {

constexpr float width = 600;
constexpr float margin = 40;
constexpr float buttonHeight = 104;
constexpr engine::Color ink(0.17F, 0.18F, 0.25F, 1);
constexpr engine::Color accent(1, 0.37F, 0.5F, 1);

Label& Write(SceneObject& parent, const char* name, const std::string& text, float size) {
    return SceneObject::Create(name, parent).Add<Label>([&](Label& label) {
        label.text = text;
        label.size = size;
        label.color = ink;
        label.align = Label::Align::Center;
        // Leaves touches on a caption to the button under it.
        label.touchable = false;
    });
}

/// Below what stands there already; tells where it ends.
float Stack(Label& label, float top) {
    // An empty text takes no height, but the gaps around it stay. Lines may be 520 wide: 600 less
    // a margin of 40 on either side.
    const float height = label.text.empty() ? 0 : label.PreferredSize(width - 2 * margin).y;
    UiRect::Of(label.Object())
        .SetForm({{0, 1}, {1, 1}, {0.5F, 1}, {0, -top}, {-2 * margin, height}});
    return top + height;
}

}  // namespace

void PhoneBoxes::Ask(Question question) {
    SceneObject& canvas = SceneObject::Create("Question");
    // Whoever asks waits, whatever scene comes meanwhile.
    canvas.Survive();
    canvas.Add<engine::Canvas>([this](engine::Canvas& added) {
        constexpr int aboveApplication = 9'500;
        added.layer = engine::Canvas::Layer::Application;
        // The first box gets 9500, a second one asked meanwhile 9501, and so lies above it.
        added.order = aboveApplication + int(open_.size());
        // Pixels: the shorter side has 750, however the phone is held.
        added.design = {0, 0};
    });
    SceneObject& shade = SceneObject::Create("Shade", canvas);
    shade.Add<engine::Picture>([](engine::Picture& picture) { picture.color = {0, 0, 0, 0.5F}; });
    UiRect::Of(shade).Fill();
    SceneObject& card = SceneObject::Create("Card", canvas);
    card.Add<engine::Picture>([](engine::Picture& picture) { picture.radius = 32; });

    Label& title = Write(card, "Title", question.title, 34);
    title.bold = true;
    float bottom = Stack(title, margin);
    // With a title 40 high and a text 100 high, the title ends at 80, the text goes from 100 to
    // 200, and `bottom` is 240. With the buttons the card is then 344 high, which is why it gets
    // its size only now.
    bottom = Stack(Write(card, "Text", question.text, 30), bottom + margin / 2) + margin;
    UiRect::Of(card).SetForm(
        {{0.5F, 0.5F}, {0.5F, 0.5F}, {0.5F, 0.5F}, {0, 0}, {width, bottom + buttonHeight}});

    // Without a "no" the other button takes the whole width; otherwise "no" has the left half and
    // "yes" the right one.
    const float share = question.no.empty() ? 1 : 0.5F;
    for (bool isYes : {false, true}) {
        const std::string& caption = isYes ? question.yes : question.no;
        if (caption.empty()) continue;
        SceneObject& button = SceneObject::Create(isYes ? "Yes" : "No", card);
        button.Add<engine::Picture>([](engine::Picture& picture) { picture.radius = 32; });
        const float left = isYes ? 1 - share : 0;
        UiRect::Of(button).SetForm(
            {{left, 0}, {left + share, 0}, {0.5F, 0}, {0, 0}, {0, buttonHeight}});
        // The canvas serves as the key by which `Answer` finds the box again, since places in
        // `open_` shift when others are answered.
        button.Add<engine::Button>().clicked.Add(button,
                                                 [this, &canvas, isYes] { Answer(canvas, isYes); });
        Label& label = Write(button, "Caption", caption, 32);
        label.bold = isYes;
        label.color = isYes ? accent : ink;
        label.smallest = 18;
        UiRect::Of(label.Object()).Fill({16, 0, 16, 0});
    }
    open_.push_back({canvas, std::move(question)});
}

bool PhoneBoxes::TakeBack() {
    if (open_.empty()) return false;
    const Box& top = open_.back();
    // Where there is nothing to refuse the user has read it.
    Answer(*top.canvas, top.question.no.empty());
    return true;
}

void PhoneBoxes::Answer(const SceneObject& canvas, bool isYes) {
    // Finds nothing if the box was answered already, so a question never gets two answers.
    auto box = std::ranges::find(open_, &canvas, [](const Box& each) { return each.canvas.Get(); });
    if (box == open_.end()) return;
    // Moved out, because `erase` destroys the question along with its function. It is called last,
    // when `open_` is in order again, so the asker may ask the next question from within it.
    const auto answer = std::move(box->question.answer);
    engine::Destroy(*box->canvas);
    open_.erase(box);
    answer(isYes);
}
