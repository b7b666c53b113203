#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>

#include "module/app/world-protocol/Forward.h"
#include "module/app/world/item/Shortcut.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// The user's eight shortcuts. The server keeps them with the account.
class QuickSlots : public PlayerFeature, public IShortcutEditor {
public:
    static constexpr size_t count = 8;
    using Slots = std::array<Shortcut, count>;

    const Slots& Get() const { return slots_; }
    engine::Event<>& Changed() { return changed_; }
    /// Until then nobody knows what the user has put there.
    bool IsLoaded() const { return isLoaded_; }
    /// Shown at once; `saved` when the server has them.
    void Save(const Slots& slots, std::function<void()> saved);

    /// As the server keeps them: "item|cake,,,,,,,". Anything but eight parts is empty.
    static Slots Parse(std::string_view text);
    static std::string Text(const Slots& slots);

    bool IsEditing() const override;
    void Take(const Shortcut& shortcut) override;
    void Open(int slot) override;

    void OnPlayer(PlayerInfo& player) override;

private:
    /// What has to be there is asked for until it is.
    engine::Routine Load();
    void OnLoaded(const qwpb::ResGetOption& response);

    Slots slots_;
    bool isLoaded_ = false;
    engine::RoutineHandle loading_;
    engine::Event<> changed_;
};

}  // namespace QuveloWorld
