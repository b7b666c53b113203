#pragma once

#include "engine/base/Ref.h"

namespace engine {

namespace detail {
class OfUserBase : protected GlobalBase {
protected:
    constexpr OfUserBase() = default;
    /// Begins to take part in `EndUser`, and in the World's end.
    void Begin();
    friend void EndUser();
};
void EndUser();
}  // namespace detail

/// State that belongs to whoever uses the application: a `Global` that ends when he logs out, too, the youngest first.
/// The next one begins with a new one.
template <typename T>
using OfUser = detail::Lasting<T, detail::OfUserBase>;

/// The owner of what ends with the present user: a listener, a routine, an answer that is waited for.
const Tracked& TheUser();

/// The user has logged out: ends all that is his.
inline void EndUser() { detail::EndUser(); }

}  // namespace engine
