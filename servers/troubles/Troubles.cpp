#include "servers/troubles/Troubles.h"

#include <algorithm>
#include <limits>

#include "engine/base/Text.h"

using engine::RpcHeaders;
using engine::RpcStatus;
using engine::ServerCall;

namespace {

/// Hands on what comes and goes. The server alone holds the real one.
class Between : public ServerCall {
public:
    explicit Between(const std::shared_ptr<ServerCall>& call)
        : call_(call), method_(call->Method()), headers_(call->Headers()) {}

    const std::string& Method() const override { return method_; }
    const RpcHeaders& Headers() const override { return headers_; }
    void Send(std::string message) override {
        if (auto call = call_.lock()) call->Send(std::move(message));
    }
    void Finish(RpcStatus status) override {
        if (auto call = call_.lock()) call->Finish(std::move(status));
    }
    static void Join(ServerCall& call, const std::shared_ptr<ServerCall>& between) {
        call.received = [between](std::string message) {
            if (between->received) between->received(std::move(message));
        };
        call.closed = [between] {
            if (between->closed) between->closed();
        };
        call.ended = [between] {
            if (between->ended) between->ended();
            // These hold it.
            between->received = nullptr;
            between->closed = between->ended = nullptr;
        };
    }

private:
    std::weak_ptr<ServerCall> call_;
    std::string method_;
    RpcHeaders headers_;
};

}  // namespace

/// The events that one user hears.
class Troubles::Stream : public Between {
public:
    Stream(Troubles& all, const std::shared_ptr<ServerCall>& call, std::string name,
           std::string account)
        : Between(call), all_(all), name_(std::move(name)), account_(std::move(account)) {}

    void Send(std::string message) override {
        std::string event = all_.site_.eventOf(name_, message);
        if (event.empty()) return Between::Send(std::move(message));
        auto trouble = all_.Find(Part::Event, event, account_);
        if (trouble && trouble->kind == Trouble::Kind::Silence) return;
        if (trouble) Between::Send(message);
        Between::Send(std::move(message));
    }

private:
    Troubles& all_;
    std::string name_;
    std::string account_;
};

/// A call whose answer is lost or late.
class Troubles::Call : public Between {
public:
    Call(const Troubles& all, const std::shared_ptr<ServerCall>& call, Trouble trouble)
        : Between(call), all_(all), trouble_(std::move(trouble)), real_(call) {}

    void Send(std::string message) override { answer_ = std::move(message); }
    void Finish(RpcStatus status) override {
        if (trouble_.kind == Trouble::Kind::AnswerLost) return;
        all_.site_.after(trouble_.seconds,
                         [real = real_, answer = answer_, status = std::move(status)] {
                             auto call = real.lock();
                             if (!call) return;
                             if (answer) call->Send(*answer);
                             call->Finish(status);
                         });
    }

private:
    const Troubles& all_;
    Trouble trouble_;
    std::weak_ptr<ServerCall> real_;
    std::optional<std::string> answer_;
};

bool Troubles::Concerns(const Trouble& trouble, Part part) {
    using enum Trouble::Kind;
    switch (part) {
        case Part::Event: return trouble.kind == EventTwice || trouble.kind == Silence;
        // It has no answer, and nobody means it who doesn't name it.
        case Part::Stream:
            return !trouble.what.empty() && (trouble.kind == CallLost || trouble.kind == Refused);
        case Part::Call: return trouble.kind < EventTwice;
        case Part::Web: return trouble.kind < EventTwice || trouble.kind > Silence;
    }
    return false;
}

std::optional<Troubles::Trouble> Troubles::Find(Part part, std::string_view what,
                                                const std::string& account) {
    std::lock_guard guard(lock_);
    for (auto trouble = all_.begin(); trouble != all_.end(); ++trouble) {
        bool isMeant = Concerns(*trouble, part) &&
                       (trouble->what.empty() || trouble->what == what) &&
                       (trouble->account.empty() || trouble->account == account);
        if (!isMeant || ++count_ % trouble->each != 0) continue;
        Trouble found = *trouble;
        if (found.kind != Trouble::Kind::Silence && --trouble->times == 0) all_.erase(trouble);
        return found;
    }
    return std::nullopt;
}

Troubles::Begin Troubles::Around(Begin begin) {
    return [this, begin = std::move(begin)](const std::shared_ptr<ServerCall>& call) {
        std::string name = call->Method().substr(call->Method().rfind('/') + 1);
        std::string account = site_.caller(call->Headers());
        bool isStream = std::ranges::find(site_.streams, name) != site_.streams.end();
        auto trouble = Find(isStream ? Part::Stream : Part::Call, name, account);
        if (trouble && trouble->kind == Trouble::Kind::CallLost) return;
        if (trouble && trouble->kind == Trouble::Kind::Refused)
            return call->Finish(trouble->status);
        std::shared_ptr<ServerCall> between;
        if (isStream) {
            between = std::make_shared<Stream>(*this, call, name, account);
        } else if (trouble) {
            between = std::make_shared<Call>(*this, call, std::move(*trouble));
        } else {
            return begin(call);
        }
        Between::Join(*call, between);
        begin(between);
    };
}

// --- Orders ----------------------------------------------------------------------------------------

bool Troubles::Trouble::Read(std::string_view name, const std::string& value) {
    if (name == "account") return account = value, !value.empty();
    if (name == "code") return status = {RpcStatus::Unknown, value, {}}, !value.empty();
    auto count = engine::Text::Read<int32_t>(value);
    if (!count || *count <= 0) return false;
    if (name == "status") return status = {*count, "", {}}, true;
    if (name == "times") return times = *count, true;
    if (name == "seconds") return seconds = *count, true;
    if (name != "each") return false;
    each = *count;
    times = std::numeric_limits<int>::max();
    return true;
}

bool Troubles::Obey(std::string_view order) {
    std::vector<std::string> words = engine::Text::Split(order, ' ');
    std::erase(words, "");
    if (words.empty()) return false;
    if (words[0] == "mend") {
        std::lock_guard guard(lock_);
        all_.clear();
        return true;
    }
    using enum Trouble::Kind;
    using Named = std::pair<std::string_view, Trouble::Kind>;
    constexpr Named kinds[] = {{"lose", AnswerLost},  {"drop", CallLost},    {"refuse", Refused},
                               {"delay", AnswerLate}, {"twice", EventTwice}, {"silence", Silence},
                               {"late", AtWork},      {"empty", Empty},      {"page", Page}};
    const auto* kind = std::ranges::find(kinds, words[0], &Named::first);
    if (kind == std::end(kinds)) return false;
    Trouble trouble{.kind = kind->second};
    for (size_t i = 1; i < words.size(); ++i) {
        size_t equals = words[i].find('=');
        bool isName = i == 1 && equals == std::string::npos;
        if (isName) trouble.what = words[i];
        bool isKnown = isName || (equals != std::string::npos &&
                                  trouble.Read(std::string_view(words[i]).substr(0, equals),
                                               words[i].substr(equals + 1)));
        if (!isKnown) return false;
    }
    std::lock_guard guard(lock_);
    all_.push_back(std::move(trouble));
    return true;
}
