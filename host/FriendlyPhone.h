#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>

#include "engine/base/Json.h"
#include "engine/base/Ref.h"
#include "engine/shell/ShellRecord.h"

/// The built-in answers: a device id, a signed-out user who allows what is asked, a gallery to pick from.
class FriendlyPhone {
public:
    /// Teaches the record, which must not be asked any more once the phone is gone.
    explicit FriendlyPhone(engine::ShellRecord& shell);
    FriendlyPhone(const FriendlyPhone&) = delete;

    /// Which one keeps the users' balances; "" for none.
    std::string service;

    /// Tells the module who has signed in, with all that the shell knows of that account: {"user":{"userId":"ann"}}.
    void SignIn(engine::Json account);
    /// What the user answers from now on: ALLOWED, DENIED_TEMPORARY or DENIED. Anything but the first
    /// takes a given permission back. Throws std::runtime_error for other words.
    void SetPermission(std::string_view type, std::string_view answer);
    /// What the user picks in the gallery. Without it the picker is closed with nothing chosen.
    void SetPicked(std::filesystem::path file);

private:
    std::string Ask(const std::string& type);
    /// Tells the service what the phone's store has sold, if anything, then what the user has now: null when nobody knows.
    void AskPurse(const engine::Json& bought, std::function<void(const engine::Json&)> then);
    /// Id, avatar and name, as the module was told last.
    engine::Json SignedIn() const;
    void SignUp();

    engine::ShellRecord& shell_;
    std::map<std::string, std::string> refusals_;
    std::set<std::string> granted_;
    std::optional<std::filesystem::path> picked_;
    engine::Scope scope_;
};

/// Answers through the listener among the values; a call that passed none gets no answer.
void AnswerListener(std::span<const engine::ShellValue> values, const std::string& method,
                    std::vector<engine::ShellValue> answer);
