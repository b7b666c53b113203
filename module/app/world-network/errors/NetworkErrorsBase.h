#pragma once

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Format.h"
#include "engine/base/Key.h"
#include "engine/base/Ref.h"
#include "engine/rpc/Rpc.h"
#include "module/app/world-network/connection/NetworkErrorCodes.h"

namespace VezeZurozu::Net {

/// Turns a failed call, a broken stream or a failure of our own into a popup, a toast, a silent reconnection
/// or an exit. Each screen that talks to the game servers owns one. Main thread.
class NetworkErrorsBase : public engine::Tracked, public NetworkErrorCodes {
public:
    /// Seconds in which the same code is not shown again.
    static constexpr float MIN_TIME = 1.2F;

    enum class UI : uint8_t {
        None,
        Log,
        OK,
        OKCancel,
        OKWIthCustomTitle,
        OKCancelCustomTitle,
        Toast,
        ToastWithUserName,
        ErrorToast,
        ErrorToastWithUserName,
        OKWithNoTitle,
        TryReconnectElseOK,
        TryReconnectElseOKCancel,
    };

    /// How a code is handled.
    struct HandlingParam {
        UI mode = UI::None;
        /// Keys of texts; the title only in the modes with a custom one. What is logged is the text itself.
        std::string title;
        std::string text;
        /// Before anything shows, with the user that the failure is about.
        std::function<void(const std::string& userId)> onHandling;
        std::function<void()> onOK;
        std::function<void()> onCancel;

        /// It says that the connection is lost.
        bool IsOfTheLine() const { return text.ends_with("_ServerError_Reconnect"); }
    };

    /// The screen that owns the table: it shows and moves.
    /// Screens without a room leave out what only rooms have.
    class IHandlers {
    public:
        virtual ~IHandlers() = default;
        /// The scene to go to when this one is left.
        virtual std::string unloadScene() const { return {}; }
        /// The server's address, "|" and the room; "" when there is no room to come back to.
        virtual std::string roomAddressAndId() const { return {}; }
        virtual std::string GetUserName([[maybe_unused]] const std::string& userId,
                                        [[maybe_unused]] bool shorten,
                                        [[maybe_unused]] int maxLength) {
            return {};
        }
        /// Leaves the room and enters one again: the cached one when there is one.
        virtual void OnReconnect() {}
        virtual void OnExit() {}
        virtual void OnBeforeExitToHome() {}
        struct Popup {
            /// As it shows; the others are keys.
            std::string title;
            std::string text;
            std::string confirm;
            /// "": a single button.
            std::string cancel;
            std::function<void()> onOK;
            std::function<void()> onCancel;
        };
        virtual void OnSystemPopup(Popup popup) = 0;
        /// "normal" or "error".
        virtual void OnToast([[maybe_unused]] std::string_view type,
                             [[maybe_unused]] const std::string& key,
                             [[maybe_unused]] const std::vector<engine::FormatValue>& parameters) {}
        virtual void OnErrorHandled([[maybe_unused]] const std::string& code,
                                    [[maybe_unused]] const engine::RpcStatus& status) {}
        /// Whether a silent reconnection has begun.
        virtual bool TryReconnect([[maybe_unused]] const engine::RpcStatus& status) {
            return false;
        }
    };

    /// Event, parameters in order, mask of the sinks.
    using AnalyticsSender = std::function<void(
        const std::string& event,
        const std::vector<std::pair<std::string, std::string>>& parameters, int sinks)>;

    /// Without entries. The owner disposes it when it ends.
    NetworkErrorsBase(IHandlers& handlers, AnalyticsSender sendFerrow, bool deleteRoomCache);

    void SetStatusHandling(int statusCode, HandlingParam handling);
    void SetUnknownHandling(std::string_view code, HandlingParam handling);
    /// That code also ends every loading overlay.
    void SetHideLoadingOnError(std::string_view code);

    struct Circumstances {
        /// The user that the failed request was about.
        std::string userId;
        /// In place of the entry's.
        std::string title;
        std::string text;
        /// The label of the failed call.
        std::string rpc;
    };
    void HandleErrors(const engine::RpcStatus& status, const Circumstances& at);
    void HandleErrors(const engine::RpcStatus& status) { HandleErrors(status, Circumstances()); }
    /// Of a call that the server has refused while its stream lives: that never means a lost connection.
    void HandleRefusal(const engine::RpcStatus& status, const Circumstances& at);
    struct LineQuestion {
        std::string code;
        std::string text;
    };
    /// Of an entry: whether to connect again. None for what has an entry of its own here.
    std::optional<LineQuestion> AskAboutLine(const engine::RpcStatus& status) const;
    /// Of the room that the user is in, when the server doesn't let him back: tells also what has no entry here.
    void HandleEntryFailure(const engine::RpcStatus& status, const std::string& rpc);
    /// The next failure shows, whatever it is.
    void ResetLastError();
    std::string lastErrorCode;
    static std::string ServerErrorTitle(std::string_view errorCode);

    void CacheRoom();
    void DeleteRoomCache();
    /// The user has chosen another room since. It is known by the scene through which it is left.
    static void ForgetRoom(std::string_view unloadScene);
    struct CachedRoom {
        std::string host;
        std::string id;
    };
    /// Gives it once.
    std::optional<CachedRoom> TakeCachedRoom();

    virtual void Dispose();
    /// Tells the log service of a failure; also for those that the owner shows itself.
    virtual void SendErrorFerrow(std::string_view errorCode, std::string_view rpc) = 0;
    virtual void EnterRoom();
    virtual void ReenterRoom();
    virtual void ExitRoom();
    virtual void ExitToHome();

protected:
    using Exit = void (NetworkErrorsBase::*)();
    /// Codes that are handled alike.
    struct Row {
        /// With blanks between.
        std::string_view codes;
        UI mode;
        std::string_view text;
        Exit onOK = nullptr;
        Exit onCancel = nullptr;
        std::string_view title = {};
        bool resetsAccount = false;
    };
    struct StatusRow {
        int status;
        Row row;
    };
    void SetHandling(std::span<const StatusRow> statuses, std::span<const Row> codes);
    void SendBeacon(const std::string& event,
                    const std::vector<std::pair<std::string, std::string>>& parameters) const;
    void Reconnect() {
        if (handlers_) handlers_->OnReconnect();
    }

private:
    /// False when it is the one that was told just before.
    bool Note(const std::string& code);
    const HandlingParam* Find(const engine::RpcStatus& status, const std::string& code) const;
    HandlingParam ToHandling(const Row& row);
    std::function<void()> Bind(Exit exit);
    void Show(const std::string& code, const HandlingParam& handling, const Circumstances& at);
    void ShowPopup(const std::string& title, const std::string& text, const HandlingParam& handling,
                   bool withCancel);
    engine::Key CacheKey() const;

    IHandlers* handlers_;
    AnalyticsSender sendFerrow_;
    std::map<int, HandlingParam> statusHandling_;
    std::map<std::string, HandlingParam, std::less<>> unknownHandling_;
    std::set<std::string, std::less<>> hideLoading_;
    double lastErrorTime_ = 0;
    bool deleteRoomCacheOnDispose_ = true;
};

}  // namespace VezeZurozu::Net
