/*
 * Compares two descriptions of an avatar and tells the service which parts differ. Slots and blend
 * shapes are compared separately and end up in one list of lower-case codes; deformations have a
 * comparison of their own, which is not part of that message. The comparisons only read their
 * arguments, while `RemoveUnusable` changes the description it is given.
 */
#include "module/app/studio/preview/QuveloExtension.h"

#include <map>

#include "engine/base/Text.h"
#include "module/QUVELO.API/QuveloServiceManager.h"
#include "module/QUVELO.API/catalogue/QuveloContentExtensions.h"
#include "module/QUVELO.API/economy/QuestRequests.h"

using Quvelo::QuveloMetadata;

namespace {

/// The same one can be written in several ways; no colour is another thing than white.
bool IsSameColor(const std::string& one, const std::string& other) {
    // An empty colour is compared as text and not parsed: two empty ones are the same, an empty
    // one and "FFFFFF" are not.
    if (one.empty() || other.empty()) return one == other;
    return engine::Color::Parse("#" + one) == engine::Color::Parse("#" + other);
}

using Deformations = std::vector<QuveloMetadata::DeformationItem>;

/// Without those at rest; of several for a bone the last counts.
std::map<std::string, QuveloMetadata::DeformationItem> Moved(const Deformations& items) {
    std::map<std::string, QuveloMetadata::DeformationItem> moved;
    for (const auto& item : items) {
        if (!item.name.empty()) moved.insert_or_assign(item.name, item);
    }
    // Done only once the map is full. If a bone is listed as moved and later at rest, the later
    // item wins and the bone drops out; skipping items at rest in the loop would leave the
    // outdated one.
    std::erase_if(moved, [](const auto& entry) { return entry.second.IsIdentity(); });
    return moved;
}

}  // namespace

std::vector<std::string> QuveloExtension::GetChangedProperties(const QuveloMetadata& before,
                                                               const QuveloMetadata& after) {
    std::vector<std::string> changed;
    for (size_t i = 0; i < before.Properties.size(); ++i) {
        const auto& old = before.Properties[i];
        // Slots are paired by position, so `after` needs at least as many as `before`.
        const auto& now = after.Properties.at(i);
        if (old.value != now.value || !IsSameColor(old.color, now.color))
            changed.push_back(old.name);
    }
    return changed;
}

bool QuveloExtension::IsBlendShapesChanged(const QuveloMetadata& before,
                                           const QuveloMetadata& after) {
    // Values are compared by position, names are not looked at, and a different number of them
    // counts as a change.
    return !std::ranges::equal(before.BlendShapes, after.BlendShapes, {},
                               &QuveloMetadata::BlendShapeItem::value,
                               &QuveloMetadata::BlendShapeItem::value);
}

bool QuveloExtension::IsDeformChanged(const Deformations& before, const Deformations& after) {
    return Moved(before) != Moved(after);
}

void QuveloExtension::ChangeMetadataActionRequest(const QuveloMetadata& before,
                                                  const QuveloMetadata& after) {
    std::vector<std::string> codes = GetChangedProperties(before, after);
    // One code stands for all blend shapes, however many of them differ.
    if (IsBlendShapesChanged(before, after)) codes.emplace_back("face");
    if (codes.empty()) return;
    for (std::string& code : codes) code = engine::Text::Lower(code);
    using namespace Quvelo::Services::QuveloServiceManager;
    SendAsync(ActionRequest(std::move(codes)));
}

void QuveloExtension::RemoveUnusable(QuveloMetadata& description) {
    QuveloContentExtensions::TakeOff(
        description, [](const QuveloContent& content) { return !content.CanUse(); });
}
