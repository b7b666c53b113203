/*
 * Lays a bar of buttons from host/menu.json over the application and turns presses into script
 * steps. The constructor teaches the script its words and the shell its answers, which mostly set
 * flags. Update then picks the list of buttons that fits the flags and the scene, and builds the
 * bar anew when that list changes. Lists and buttons are known by their address inside menu_, so
 * it must not change while the menu lives.
 */
#include "host/HomeMenu.h"

#include <stdexcept>

#include "engine/assets/Resources.h"
#include "engine/base/Files.h"
#include "engine/device/Screen.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "host/Sheet.h"

using engine::Json;
using engine::SceneObject;

namespace {

constexpr size_t columns = 7;
// Seven cells are 728 wide, which just fits the canvas's design width of 750.
constexpr engine::Vector2 cell{104, 138};
const std::string service = "service.NativeProxyServiceHandler.";

}  // namespace

Json HomeMenu::Read() {
    auto menu = Json::Parse(engine::Files::ReadText("host/menu.json").ValueOr(""));
    if (!menu) throw std::invalid_argument("host/menu.json: " + menu.Error().text);
    return *menu;
}

// Gives the first steps of a player: the account, then the way home. Numbers past the list reuse
// its users in turn under a new name: with 3 users, player 4 starts from user 1 and becomes
// guest4. The list must not be empty, as its size is a divisor.
std::string HomeMenu::StartOf(const Player& player) const {
    const Json& users = menu_["users"];
    Json account = users[player.Number() % users.Size()];
    if (player.Number() >= users.Size()) {
        std::string number = std::to_string(player.Number());
        account.At("user")
            .Set("userId", "guest" + number)
            .Set("name", "Guest " + number)
            .Set("hashCode", "GUEST" + number);
    }
    return account.Write() + "\n" + R"({"home":true,"seconds":300})";
}

// StartOf reads menu_, so the class must declare menu_ before start_. The functions taught here
// hold this: neither the script nor the shell may call them once the menu is gone.
HomeMenu::HomeMenu(Script& script, engine::ShellRecord& shell, const Player& player,
                   std::function<void()> cameHome)
    : script_(script), shell_(shell), cameHome_(std::move(cameHome)), start_(StartOf(player)) {
    script.Teach("menu", [this](const Json&) {
        return [this] {
            // The function is asked again until it returns true, so this waits for the module's
            // onInitialize.
            if (!isInitialized_) return false;
            // This phone has no screens of its own that show the avatar.
            constexpr int letGo = 1;
            if (!isShown_) shell_.CallModule(service + "mainContextDependency", letGo);
            // The exchange leaves start_ empty, so a second "menu" step doesn't sign the player in
            // again.
            script_.Add(std::exchange(start_, ""));
            return isShown_ = true;
        };
    });
    // Press puts this word behind a button's own steps, so it is reached when they are through.
    script.Teach("opened", [this](const Json&) {
        isOpening_ = false;
        return nullptr;
    });
    script.Teach("home", [this, &shell](const Json&) {
        // Cleared before the popups close, so that an editor's onClosing really ends the face
        // menu.
        isNextPart_ = false;
        page_ = "home";
        shell.CallModule(service + "popupCloseAll", shell.Callback("home"));
        shell.CallModule("scene.NativeProxySchemeSceneHandler.open", "quvelo://home");
        return [this] { return IsShownAtHome(); };
    });
    script.Teach("walk", [this](const Json& step) {
        script_.Add(WalkTo(step["walk"].Text()));
        return nullptr;
    });
    script.Teach("sheet", [](const Json& step) {
        std::vector<std::filesystem::path> pictures;
        for (const Json& picture : step["of"]) pictures.emplace_back(picture.Text());
        constexpr int rows = 2;
        constexpr int height = 420;
        MakeSheet(step["sheet"].Text(), pictures, rows, height);
        return nullptr;
    });
    shell.Answer("onInitialize", [this](auto) {
        isInitialized_ = true;
        return engine::ShellValue();
    });
    for (bool opens : {true, false}) {
        shell.Answer(
            std::string("faceeditor.NativeProxyFaceEditor.") + (opens ? "onOpened" : "onClosing"),
            [this, opens](auto) {
                // On the way from one part of the face to the next the old one closes first.
                // isNextPart_ keeps the face menu through that onClosing, until onOpened of the
                // new part clears it.
                isFaceOpen_ = opens || isNextPart_;
                if (opens) isNextPart_ = false;
                return engine::ShellValue();
            });
    }
}

/// Opens everything, one after the other, and takes a picture of each once there is something to see.
std::string HomeMenu::WalkTo(std::string_view sheet) const {
    constexpr double patience = 120;
    std::string steps;
    Json pictures = Json::List();
    for (const Json& button : menu_["home"]) {
        // Such a button only turns the menu's page, so there is nothing to take a picture of.
        if (button.Has("page")) continue;
        const std::string picture =
            std::filesystem::absolute("build/walk/" + button["caption"].AsText() + ".png");
        pictures.Add(picture);
        steps +=
            Json::Object().Set("tap", button["caption"]).Set("seconds", patience).Write() + "\n";
        for (const Json& look : button["look"]) steps += look.Write() + "\n";
        steps += Json::Object().Set("screenshot", picture).Write() + "\n";
        // Back home after each picture, so that the next tap finds its button again.
        steps += Json::Object().Set("home", true).Set("seconds", patience).Write() + "\n";
    }
    // Comes last, because the sheet is made from the pictures that the steps above save.
    return steps + Json::Object().Set("sheet", sheet).Set("of", pictures).Write();
}

/// The home hides its own screen below everything that opens. The first scene has the same one, but soon goes. Who leaves
/// a screen for another place only passes through the home, below the last picture.
bool HomeMenu::IsHomeFree() {
    return engine::Scenes::Active().Name() == "home" && engine::Scenes::Find("/Home/Canvas/Main") &&
           !engine::Scenes::Find("/LastPicture");
}

// The list to show now, or null for none. The face is asked for before the home, since its editor
// isn't the free home that the last line wants. The address also tells Update whether the list has
// changed.
const Json* HomeMenu::Wanted() const {
    if (!isShown_ || isOpening_) return nullptr;
    if (isFaceOpen_) return &menu_["face"];
    return IsHomeFree() ? &menu_[page_] : nullptr;
}

/// What is seen now stays until the steps are through: some lead over pages for developers.
void HomeMenu::Cover() {
    cover_ = SceneObject::Create("Cover");
    // The steps may change the scene, and the cover has to last through that.
    cover_->Survive();
    cover_->Add<engine::Canvas>([](engine::Canvas& canvas) {
        canvas.layer = engine::Canvas::Layer::Application;
        canvas.order = 9'000;
    });
    SceneObject& seen = SceneObject::Create("Picture", *cover_);
    seen.Add<engine::Picture>([](engine::Picture& picture) {
        // The screen is read once, here, so the cover shows a still picture however much changes
        // below it.
        picture.texture = engine::Make<engine::Texture>(engine::RenderTarget::Screen().Read());
        picture.touchable = false;
    });
    engine::UiRect::Of(seen).Fill();
}

void HomeMenu::Update() {
    // After a step that failed nobody else says so.
    if (script_.Done()) isOpening_ = false;
    if (cover_ && !isOpening_) engine::Destroy(*cover_);
    // Remembered over frames, as the way back may pass through frames without a menu or through
    // the face menu.
    hasLeft_ = hasLeft_ || (isShown_ && !IsHomeFree());
    const Json* wanted = Wanted();
    // The second half builds the menu again when its canvas has gone though the list is the same.
    if (wanted == made_ && (canvas_ || !wanted)) return;
    if (canvas_) engine::Destroy(*canvas_);
    made_ = wanted;
    if (!wanted) return;
    Make(*wanted);
    // Coming home counts once for each time the home was left. A turned page or a flipped switch
    // builds the menu too, but finds hasLeft_ false. While another list is up, the flag stays set
    // for later.
    if (wanted != &menu_["home"] || !std::exchange(hasLeft_, false)) return;
    // Whatever a button had left open at home is gone by now, so its next press runs "steps", not
    // "again".
    pressed_ = nullptr;
    // A button may have sent the avatar's camera nearer, for the face.
    shell_.CallModule("character.NativeProxyCharacterHandler.setCameraLocalPosition", 0.0F, 0.62F,
                      3.3F);
    cameHome_();
}

void HomeMenu::Make(const Json& buttons) {
    canvas_ = SceneObject::Create("Menu");
    canvas_->Add<engine::Canvas>([](engine::Canvas& canvas) {
        canvas.layer = engine::Canvas::Layer::Application;
        // Over the application's screens, below its toasts.
        canvas.order = 15;
        canvas.design = {750, 750};
    });
    // Rounded up: 8 buttons need (8 + 6) / 7 = 2 rows.
    size_t rows = (buttons.Size() + columns - 1) / columns;
    SceneObject& bar = SceneObject::Create("Bar", *canvas_);
    bar.Add<engine::Picture>([](engine::Picture& picture) {
        picture.color = {1, 1, 1, 0.85F};
        picture.radius = 32;
    });
    const engine::Vector2 size(float(columns) * cell.x, float(rows) * cell.y);
    engine::UiRect::Of(bar).SetForm({{0.5F, 0}, {0.5F, 0}, {0.5F, 0}, {0, 16}, size});
    // The shorter side counts, as on the application's own canvas. On tablets, and wherever the screen lies, there is less
    // room below the avatar's feet.
    engine::Watch(
        bar, [] { return engine::Vector2(engine::Screen::Width(), engine::Screen::Height()); },
        [&bar, &canvas = *canvas_->Get<engine::Canvas>(), rows](engine::Vector2 screen) {
            canvas.match = screen.x > screen.y ? 1 : 0;
            constexpr float small = 0.7F;
            // A tablet of 1536 x 2048 is short, as 2048 is less than 2304; a phone of 1080 x 2400
            // isn't, as its limit is 1620. Only a bar of several rows shrinks.
            const bool isShort = screen.y < 1.5F * screen.x;
            bar.SetLocalScale(engine::Vector3(rows > 1 && isShort ? small : 1));
        });
    for (size_t i = 0; i < buttons.Size(); ++i) {
        const size_t row = i / columns;
        // Fewer buttons in the last row are centered: with 9 in all it holds 2, left is 2.5, and
        // they stand at 3 and 4 cells around the bar's middle of 3.5. Heights count from the
        // bottom, so row 0 lies highest.
        size_t inRow = std::min(columns, buttons.Size() - row * columns);
        float left = float(columns - inRow) / 2;
        AddButton(buttons[i], {(float(i % columns) + left + 0.5F) * cell.x,
                               size.y - (float(row) + 0.5F) * cell.y});
    }
}

// The module keeps the switch as a number: 1 is on, anything else off.
bool HomeMenu::IsOn(const Json& button) const {
    return shell_.CallModule(service + "getPreference", button["switch"].Text()).To<int32_t>() == 1;
}

// A button is a switch, a page or a list of steps, looked for in that order. The bar isn't rebuilt
// here but in the next Update, so the pressed button isn't destroyed in the middle of its own
// click.
void HomeMenu::Press(const Json& button) {
    if (button.Has("switch")) {
        shell_.CallModule(service + "setPreference", button["switch"].Text(), IsOn(button) ? 0 : 1);
        // No list has this address, so Update builds the menu anew and the icon shows the new
        // state.
        made_ = nullptr;
        return;
    }
    if (button.Has("page")) {
        page_ = button["page"].AsText();
        return;
    }
    // What stays at home is put away by the same button.
    const bool again = button.Has("again") && pressed_ == &button;
    // A press on the same button runs "again" and forgets it, so a third press starts over with
    // "steps".
    pressed_ = again ? nullptr : &button;
    std::string steps;
    for (const Json& step : button[again ? "again" : "steps"]) steps += step.Write() + "\n";
    // From here Wanted returns null and the menu goes away, until "opened" is reached or the
    // script is done.
    isOpening_ = true;
    if (button["covered"].AsBool()) Cover();
    // Only a button of the face menu whose first call opens something leads straight to the next
    // part.
    isNextPart_ = made_ == &menu_["face"] && button["steps"][0]["call"].Text().ends_with(".open");
    script_.Add(steps + R"({"opened":true})");
}

// Needs the bar that Make has created. The handler keeps a reference to the button's JSON, and
// Press compares its address, so it has to be the entry in menu_ and not a copy.
void HomeMenu::AddButton(const Json& button, engine::Vector2 place) {
    SceneObject& object = SceneObject::Create(button["caption"].AsText(), *canvas_->Child("Bar"));
    // Invisible, but it gives the button its whole cell to be touched; icon and caption let
    // touches through to it.
    object.Add<engine::Picture>([](engine::Picture& area) { area.color = {1, 1, 1, 0}; });
    engine::UiRect::Of(object).SetForm({{0, 0}, {0, 0}, {0.5F, 0.5F}, place, cell});
    object.Add<engine::Button>().clicked.Add(object, [this, &button] { Press(button); });
    SceneObject& icon = SceneObject::Create("Icon", object);
    std::string look = button["picture"].AsText();
    // Read only while the button is built, which is why a pressed switch needs a new menu.
    if (button.Has("switch")) look = IsOn(button) ? "icons/success" : "icons/close";
    icon.Add<engine::Picture>([&look](engine::Picture& picture) {
        picture.texture = engine::Resources::Load<engine::Texture>(look);
        picture.color = {0.35F, 0.4F, 0.62F, 1};
        picture.fit = engine::Picture::Fit::Inside;
        picture.touchable = false;
    });
    engine::UiRect::Of(icon).Fill({30, 52, 30, 24});
    SceneObject& caption = SceneObject::Create("Caption", object);
    caption.Add<engine::Label>([&button](engine::Label& label) {
        label.text = button["caption"].Text();
        label.size = 22;
        label.smallest = 14;
        label.color = {0.17F, 0.18F, 0.25F, 1};
        label.align = engine::Label::Align::Center;
        label.touchable = false;
    });
    engine::UiRect::Of(caption).Fill({4, 12, 4, cell.y - 48});
}
