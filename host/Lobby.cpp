/*
 * Keeps the module connected to a lobby while a room server is open, and puts the module's
 * invitations and questions to the user. `Update` looks every few seconds, reports a change
 * through `changed_` and then connects if the module's status allows it. Invitations and questions
 * come as calls from the module, become boxes, and the user's choice goes back to the listener
 * among the call's values.
 */
#include "host/Lobby.h"

#include "host/FriendlyPhone.h"

using engine::ShellValue;

namespace {

/// Into a lobby that ended, or never began; the others need the user, or are on their way.
bool CanBegin(int32_t status) {
    enum Status : int32_t { None = 0, ServerError = 7, NetworkError = 8 };
    return status == None || status == ServerError || status == NetworkError;
}

}  // namespace

Lobby::Lobby(engine::ShellRecord& shell, PhoneBoxes& boxes, std::function<bool()> isOpen,
             std::function<void(bool)> changed)
    : shell_(shell), boxes_(boxes), isOpen_(std::move(isOpen)), changed_(std::move(changed)) {
    // Both answers hold `this`, so the lobby must live as long as the module can call them.
    shell.Answer("world.NativeProxyWorld.onInvite", [this](Values values) {
        ShowInvitation(values);
        return ShellValue();
    });
    shell.Answer("world.NativeProxyWorld.onSystemPopup", [this](Values values) {
        ShowQuestion(values);
        return ShellValue();
    });
}

// An empty `wasOpen_` equals neither true nor false, so the next `Update` looks at once and calls
// `changed_` even if nothing is different.
void Lobby::Begin() {
    wasOpen_.reset();
    nextLook_ = {};
}

void Lobby::Update() {
    constexpr auto pause = std::chrono::seconds(5);
    const auto now = Clock::now();
    if (now < nextLook_) return;
    nextLook_ = now + pause;
    const bool isOpen = isOpen_();
    // Comes before the connection below, so that the module already knows the new address when it
    // connects.
    if (std::exchange(wasOpen_, isOpen) != isOpen) changed_(isOpen);
    if (!isOpen) return;
    auto status = shell_.CallModule("world.NativeProxyWorldHandler.connectorStatus");
    if (CanBegin(status.To<int32_t>()))
        shell_.CallModule("world.NativeProxyWorldHandler.connection", shell_.Callback("lobby"));
}

/// Host, name, two kinds of room, the listener, the map, how many may come.
void Lobby::ShowInvitation(Values values) {
    auto map = values[5].To<std::string>();
    // Drops what stands before the first slash: "maps/park" becomes "park". Without a slash `find`
    // gives npos, and npos + 1 is 0, so the name stays whole.
    map = map.substr(map.find('/') + 1);
    const std::string where = map.empty() ? "" : " in \"" + map + "\"";
    boxes_.Ask({.title = "Invitation",
                .text = values[1].To<std::string>() + " would like to meet you" + where + ".",
                .yes = "Join",
                .no = "Not now",
                .answer = [this, call = std::vector(values.begin(), values.end())](bool isYes) {
                    enum Answer : int32_t { Accept, Decline };
                    // On the way there the lobby is left.
                    constexpr auto way = std::chrono::seconds(20);
                    // Holds back the next look, which might otherwise connect to the lobby again
                    // during the change.
                    if (isYes) nextLook_ = Clock::now() + way;
                    // Yes is sent as 0 and no as 1, the reverse of the bool that `ShowQuestion`
                    // sends. `call` is a copy, since the user answers after the module's call has
                    // returned.
                    AnswerListener(call, "onInviteAcceptCallback", {isYes ? Accept : Decline});
                }});
}

/// Title, text, two captions, the listener.
void Lobby::ShowQuestion(Values values) {
    auto text = [&values](size_t place) { return values[place].To<std::string>(); };
    boxes_.Ask({.title = text(0),
                .text = text(1),
                .yes = text(2),
                .no = text(3),
                .answer = [call = std::vector(values.begin(), values.end())](bool isYes) {
                    AnswerListener(call, "onSystemPopupConfirmCallback", {isYes});
                }});
}
