/*
 * Brings what other users send into the bounds of ordinary use: whole descriptions, texts and
 * addresses of pictures. A description's size is checked before it is parsed; then its name,
 * values and blend shapes are limited one by one, and its deformations go through `Bounded`. That
 * clamps each number first, then scales positions and sizes down together, since bones that hang
 * on each other add up. Addresses are compared with the hosts of `QuveloService` by their parsed
 * parts.
 */
#include "module/QUVELO/wardrobe/Foreign.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "engine/base/PlainText.h"
#include "engine/base/Text.h"
#include "engine/net/Url.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO/description/QuveloMetadata.h"

namespace Quvelo {

using engine::Text;
using Item = QuveloMetadata::DeformationItem;

namespace {

// 262144 bytes, of the whole text before it is parsed.
constexpr size_t longestDescription = 256 << 10;
constexpr size_t longestValue = 500;
constexpr size_t mostBones = 128;
/// Metres, of all bones together: the editors move some by a few millimetres.
constexpr float mostWay = 0.12F;
/// Of the trunk and the head, which carry all the others.
constexpr float mostOfTrunk = 0.05F;
/// Of any part, with all that it hangs on.
constexpr float largest = 1.7F;
// About 0.59, so shrinking has the same room as growing.
constexpr float smallest = 1 / largest;
/// Of the whole figure, from the ground to the neck.
constexpr float tallest = 1.25F;

// NaN would pass through `std::clamp` unchanged, so it takes `otherwise`, and so does infinity.
float Clamped(float value, float least, float most, float otherwise) {
    return std::isfinite(value) ? std::clamp(value, least, most) : otherwise;
}

/// Left and right are one, and so are the fingers of a hand: they grow beside each other, not on each other.
std::string Place(const std::string& bone) {
    // "upperArm_L" and "upperArm_R" both become "upperArm". Of a finger's name only what follows
    // the finger is left, so the same joint of all five counts once.
    std::string place = Text::Replace(Text::Replace(bone, "_L", ""), "_R", "");
    for (const char* finger : {"thumb", "index", "middle", "ring", "little"}) {
        if (place.starts_with(finger)) return place.substr(std::string_view(finger).size());
    }
    return place;
}

/// Nothing hangs on these.
bool IsEnd(const Item& item) { return item.name.ends_with("_scale"); }
// The head is missing on purpose of the height limit: this is what reaches up to the neck.
bool IsTrunk(const Item& item) {
    static constexpr std::string_view bones[] = {"@",     "body",  "hips",       "pelvis",
                                                 "spine", "chest", "chestUpper", "neck"};
    return std::ranges::find(bones, item.name) != std::end(bones);
}

/// All that `isMeant` goes `most` metres together, and keeps its directions.
void Hold(std::vector<Item>& items, bool (*isMeant)(const Item&), float most) {
    float way = 0;
    for (const Item& item : items) {
        if (isMeant(item))
            way += std::abs(item.positionX) + std::abs(item.positionY) + std::abs(item.positionZ);
    }
    // Also leaves when nothing is moved at all, so the division below has no zero under it.
    if (way <= most) return;
    for (Item& item : items) {
        if (!isMeant(item)) continue;
        // One factor for all steps. Three steps of 0.12 m make 0.36 m; with 0.05 m allowed, each
        // is multiplied by about 0.14 and becomes 0.017 m.
        for (float* step : {&item.positionX, &item.positionY, &item.positionZ}) *step *= most / way;
    }
}

/// What grows a bone grows those that hang on it: all together stay below `most` times, and above as small a part.
void Bound(std::vector<Item>& items, bool (*isMeant)(const Item&), float most) {
    // First what grows, then what shrinks: the minus turns the logarithms round, so the same sum
    // serves both.
    for (const float way : {1.0F, -1.0F}) {
        std::map<std::string, float> growth;
        for (const Item& item : items) {
            if (!isMeant(item)) continue;
            // Starts at 0, so a bone that goes the other way adds nothing. Each place counts with
            // its largest axis only.
            float& known = growth[Place(item.name)];
            // Logarithms need scales above zero, which `Bounded` has seen to before it calls this.
            for (float scale : {item.scaleX, item.scaleY, item.scaleZ})
                known = std::max(known, std::log(scale) * way);
        }
        float all = 0;
        for (const auto& [place, one] : growth) all += one;
        if (all <= std::log(most)) continue;
        // Adding logarithms multiplies the scales. Three trunk bones of 1.7 make 4.9; with 1.25
        // allowed the share is 0.14, each becomes about 1.077, and three of those make 1.25 again.
        const float share = std::log(most) / all;
        for (Item& item : items) {
            if (!isMeant(item)) continue;
            for (float* scale : {&item.scaleX, &item.scaleY, &item.scaleZ}) {
                // Axes that go the other way are left to the other round.
                if (std::log(*scale) * way > 0) *scale = std::pow(*scale, share);
            }
        }
    }
}

std::vector<Item> Bounded(std::vector<Item> items) {
    // Cut first, because the search for repeated names below compares each bone with all that were
    // kept.
    if (items.size() > mostBones) items.resize(mostBones);
    for (Item& item : items) {
        // A scale of 60 becomes 1.7; 0 and -4 become about 0.59. Only what isn't a number or is
        // infinite becomes 1.
        for (float* scale : {&item.scaleX, &item.scaleY, &item.scaleZ})
            *scale = Clamped(*scale, smallest, largest, 1);
        for (float* angle : {&item.rotationX, &item.rotationY, &item.rotationZ})
            *angle = Clamped(*angle, -360, 360, 0);
        for (float* step : {&item.positionX, &item.positionY, &item.positionZ})
            *step = Clamped(*step, -mostWay, mostWay, 0);
    }
    // Each bone counts once.
    std::vector<Item> bounded;
    // The first of a name stays. Repeated ones would otherwise get round the sums, which take only
    // the largest of a place.
    for (Item& item : items) {
        if (std::ranges::find(bounded, item.name, &Item::name) == bounded.end())
            bounded.push_back(std::move(item));
    }
    // The stricter limit comes first. The steps after it only make values smaller or bring scales
    // nearer to 1, so what was reached for the trunk still holds at the end.
    Hold(
        bounded, [](const Item& item) { return IsTrunk(item) || item.name == "head"; },
        mostOfTrunk);
    Hold(bounded, [](const Item&) { return true; }, mostWay);
    Bound(bounded, IsTrunk, tallest);
    Bound(bounded, [](const Item& item) { return !IsEnd(item); }, largest);
    return bounded;
}

}  // namespace

std::optional<QuveloMetadata> Foreign::Avatar(std::string_view json) {
    if (json.size() > longestDescription) return std::nullopt;
    auto read = QuveloMetadata::Parse(json);
    if (read) read = Avatar(std::move(*read));
    return read;
}

QuveloMetadata Foreign::Avatar(QuveloMetadata read) {
    read.Name = Cut(read.Name, Name);
    for (auto& property : read.Properties) {
        // Emptied and not cut: the beginning of a path would name something else.
        if (property.value.size() > longestValue) property.value.clear();
        if (property.color.size() > longestValue) property.color.clear();
    }
    // 1000 becomes 1, and -3 becomes 0.
    for (auto& shape : read.BlendShapes) shape.value = Clamped(shape.value, 0, 1, 0);
    read.Deformations = Bounded(std::move(read.Deformations));
    return read;
}

std::string Foreign::Cut(std::string_view text, Words most) {
    const bool severalLines = most == Profile || most == Notice;
    std::string cut = engine::PlainText(Text::FirstUnits(text, most), severalLines);
    // Blanks at the ends stay when there is something to read between them; a text of blanks alone
    // becomes empty.
    return Text::Trim(cut).empty() ? "" : cut;
}

bool Foreign::IsOurHost(std::string_view address) {
    const auto asked = engine::Url::Parse(address);
    if (!asked) return false;
    const QuveloService::Hosts& hosts = QuveloService::hosts();
    // Scheme, host and port must all be the same; the path doesn't matter. A configured host that
    // can't be parsed matches nothing.
    return std::ranges::any_of(
        std::initializer_list<const std::string*>{&hosts.Asset, &hosts.CDN, &hosts.Contents},
        [&asked](const std::string* host) {
            const auto ours = engine::Url::Parse(*host);
            return ours && ours->Scheme() == asked->Scheme() && ours->Host() == asked->Host() &&
                   ours->Port() == asked->Port();
        });
}

std::string Foreign::Picture(std::string_view address) {
    constexpr size_t longestAddress = 2000;
    // Refused before the address is parsed. An address that begins with "$" names content and
    // isn't compared with any host.
    if (address.size() > longestAddress) return "";
    return address.starts_with('$') || IsOurHost(address) ? std::string(address) : "";
}

}  // namespace Quvelo
