#pragma once

#include <string>
#include <string_view>

namespace QuveloWorld {

/// What a quick slot holds.
struct Shortcut {
    static constexpr std::string_view Gesture = "gesture";
    static constexpr std::string_view Pose = "pose";
    static constexpr std::string_view SelfiePose = "selfiepose";
    static constexpr std::string_view Item = "item";
    static constexpr std::string_view FunAction = "funaction";
    static constexpr std::string_view Vehicle = "vehicle";

    /// One of those above; "" for an empty slot.
    std::string category;
    std::string key;

    /// "item|QW_ITEM_CAKE", the category in any letter case. Whatever lacks one of the two is an empty slot.
    static Shortcut Parse(std::string_view text);
    std::string Text() const;

    bool IsEmpty() const { return category.empty(); }
    bool operator==(const Shortcut&) const = default;
};

/// Where a tap in a list of gestures or items goes while quick slots are filled.
class IShortcutEditor {
public:
    virtual ~IShortcutEditor() = default;
    virtual bool IsEditing() const = 0;
    virtual void Take(const Shortcut& shortcut) = 0;
    /// -1: no slot is chosen yet.
    virtual void Open(int slot) = 0;
};

}  // namespace QuveloWorld
