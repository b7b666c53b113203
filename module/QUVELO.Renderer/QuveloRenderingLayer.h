#pragma once

#include <utility>
#include <vector>

#include "module/QUVELO/context/QuveloContext.h"

namespace Quvelo {

/// Avatars for pictures, out of sight. One that is given back is dressed anew for the next; some seconds after the last
/// one came back they all end.
class QuveloRenderingLayer : public engine::Component {
public:
    static QuveloRenderingLayer& Shared();

    /// Borrowed until its end.
    class Lease {
    public:
        Lease() = default;
        explicit Lease(size_t count);
        Lease(Lease&& other) noexcept = default;
        Lease& operator=(Lease&& other) noexcept {
            std::swap(avatars_, other.avatars_);
            return *this;
        }
        ~Lease();

        /// False once one of them has ended.
        bool Whole() const;
        std::vector<QuveloContext*> Avatars() const;
        const std::vector<engine::Ref<QuveloContext>>& List() const { return avatars_; }

    private:
        std::vector<engine::Ref<QuveloContext>> avatars_;
    };
    size_t FreeCount() const { return free_.size(); }

private:
    engine::Ref<QuveloContext> Lend();
    void GiveBack(QuveloContext& avatar);

    std::vector<engine::Ref<QuveloContext>> free_;
    size_t lent_ = 0;
    int made_ = 0;
    engine::Connection ending_;
};

}  // namespace Quvelo
