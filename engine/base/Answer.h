#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/Ref.h"

namespace engine {

/// Runs the function on the main thread in the next frame, in the order posted. Any thread.
void Post(std::function<void()> function);
bool OnMainThread();

namespace detail {
/// Runs what was posted before this call. An exception is logged and ends that function only.
void RunPosted();
/// Forgets what is posted; at the World's end.
void DropPosted();
/// The calling thread is the main thread from now on.
void TakeMainThread();
}  // namespace detail

/// Why something expected failed.
struct Error {
    std::string text;
    int code = 0;

    static Error Cancelled();
    bool IsCancelled() const;
};

/// What a `Result<>` holds when all went well.
struct Nothing {};

/// A value or why there is none. Using the value of a failed result throws.
template <typename T = Nothing>
class [[nodiscard]] Result {
public:
    Result(T value) : value_(std::move(value)) {}
    Result(engine::Error error) : error_(std::move(error)) {}
    template <typename U>
        requires(std::convertible_to<U, T> && !std::same_as<std::remove_cvref_t<U>, T>)
    Result(U&& value) : value_(std::forward<U>(value)) {}

    explicit operator bool() const { return value_.has_value(); }
    const T& operator*() const& { return Checked(*this); }
    T& operator*() & { return Checked(*this); }
    T&& operator*() && { return std::move(Checked(*this)); }
    const T* operator->() const { return &Checked(*this); }
    T* operator->() { return &Checked(*this); }
    T ValueOr(T other) const { return value_ ? *value_ : std::move(other); }

    /// Empty when there is a value.
    const engine::Error& Error() const { return error_; }

private:
    template <typename Self>
    static auto& Checked(Self& self) {
        if (!self.value_) throw std::logic_error("a failed result was used: " + self.error_.text);
        return *self.value_;
    }

    std::optional<T> value_;
    engine::Error error_;
};

namespace detail {

/// What all answers share. Main thread only.
class AnswerState : public std::enable_shared_from_this<AnswerState> {
public:
    using Callback = std::function<void(AnswerState&)>;

    virtual ~AnswerState();

    bool Ready() const { return ready_; }
    bool Cancelled() const { return cancelled_; }
    /// Calls back in a later frame once ready, unless the owner is gone by then.
    void Then(const Tracked& owner, Callback callback);
    void Cancel();
    void OnCancel(std::function<void()> stop);

protected:
    void BecomeReady();

private:
    friend void DropPosted();
    struct Waiter {
        detail::Place owner;
        Callback callback;
    };
    /// So that the World's end finds it.
    void List();
    void Tell(Waiter waiter);
    virtual void SetCancelled() = 0;

    std::vector<Waiter> waiters_;
    std::function<void()> stop_;
    bool ready_ = false;
    bool cancelled_ = false;
    bool listed_ = false;
};

template <typename T>
class AnswerValue final : public AnswerState {
public:
    void Give(Result<T> result) {
        if (Ready()) return;
        result_ = std::move(result);
        BecomeReady();
    }
    const Result<T>& Get() const { return *result_; }
    Result<T>& Get() { return *result_; }

private:
    void SetCancelled() override { Give(Error::Cancelled()); }

    std::optional<Result<T>> result_;
};

}  // namespace detail

/// A result that comes later. Any number may wait, each hears once. Main thread only.
template <typename T = Nothing>
class Answer {
public:
    using Value = T;

    explicit Answer(std::shared_ptr<detail::AnswerValue<T>> state) : state_(std::move(state)) {}
    /// One that is already there.
    Answer(Result<T> result) : state_(std::make_shared<detail::AnswerValue<T>>()) {
        state_->Give(std::move(result));
    }

    /// Always in a later frame, also when the result is already there; never once the owner is gone.
    void Then(const Tracked& owner, std::function<void(const Result<T>&)> callback) const {
        state_->Then(owner, [callback = std::move(callback)](detail::AnswerState& state) {
            callback(std::as_const(static_cast<detail::AnswerValue<T>&>(state)).Get());
        });
    }
    /// Callbacks stay silent, waiting routines go on with the error `Cancelled`.
    void Cancel() const { state_->Cancel(); }

    bool Ready() const { return state_->Ready(); }
    /// The result; only once it is ready.
    const Result<T>& Get() const { return state_->Get(); }

    /// What `co_await` uses: it goes on at once when the result is already there.
    bool Waiting() const { return !Ready(); }
    Result<T> Take() {
        if (state_.use_count() == 1) return std::move(state_->Get());
        return state_->Get();
    }

private:
    std::shared_ptr<detail::AnswerValue<T>> state_;
};

/// The side that answers. Once all its copies are dropped without a result, the answer is the error `Cancelled`:
/// whoever waits hears something in any case.
template <typename T = Nothing>
class Promise {
public:
    engine::Answer<T> Answer() const { return engine::Answer<T>(asked_->state); }
    /// The first result counts. Any thread: from another than the main thread it is posted.
    void Give(Result<T> result) const { asked_->Give(std::move(result)); }
    /// Runs when the asker cancels; from then on nobody hears what is given.
    void OnCancel(std::function<void()> stop) const { asked_->state->OnCancel(std::move(stop)); }

private:
    struct Asked {
        Asked() = default;
        Asked(const Asked&) = delete;
        Asked& operator=(const Asked&) = delete;
        ~Asked() {
            if (!given) Give(Error::Cancelled());
        }
        void Give(Result<T> result) {
            given = true;
            if (OnMainThread()) return state->Give(std::move(result));
            Post([state = state, result = std::make_shared<Result<T>>(std::move(result))] {
                state->Give(std::move(*result));
            });
        }

        std::shared_ptr<detail::AnswerValue<T>> state = std::make_shared<detail::AnswerValue<T>>();
        std::atomic<bool> given = false;
    };

    std::shared_ptr<Asked> asked_ = std::make_shared<Asked>();
};

/// The slot for "the picture shown here": only the last question's answer counts. Whatever an
/// outdated one brings is given back, and so is the present one on replace, `Clear` and destruction.
template <typename T>
class Latest {
public:
    explicit Latest(std::function<void(T&)> giveBack = {}) : giveBack_(std::move(giveBack)) {}
    ~Latest() { Clear(); }

    void Ask(const Answer<T>& answer, std::function<void(const Result<T>&)> arrived) {
        uint64_t question = ++question_;
        auto giveBack = giveBack_;
        answer.Then(Always(), [this, alive = Ref<const Tracked>(scope_), question, giveBack,
                               arrived = std::move(arrived)](const Result<T>& result) {
            if (!alive || question != question_) {
                if (result && giveBack) giveBack(const_cast<T&>(*result));
                return;
            }
            Replace(result ? std::optional<T>(*result) : std::nullopt);
            arrived(result);
        });
    }
    const T* Get() const { return value_ ? &*value_ : nullptr; }
    void Clear() {
        ++question_;
        Replace(std::nullopt);
    }

private:
    void Replace(std::optional<T> value) {
        std::swap(value_, value);
        if (value && giveBack_) giveBack_(*value);
    }

    std::function<void(T&)> giveBack_;
    std::optional<T> value_;
    uint64_t question_ = 0;
    Scope scope_;
};

}  // namespace engine
