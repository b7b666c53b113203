#pragma once

#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "module/app/room-common/AvatarContainer.h"

namespace QuveloWorld {

/// What a player tries on, over the avatar's own clothes. Those are what it came with, and come back as soon as nothing
/// is over them; nobody goes home in what he has only tried on.
class AvatarClothes : public engine::Component, public VezeZurozu::Net::AvatarPart {
public:
    /// Into anybody's description.
    static void PutOn(Quvelo::QuveloMetadata& description, QuveloPropertyFlag category,
                      std::string_view content);
    /// Of the catalogue, in place of what was tried on there: "abc", or "abc#FF0000" in a colour; "" takes off.
    void LoadDecorationObject(QuveloPropertyFlag category, const std::string& content);
    /// Its own again.
    void UnloadDecorationObject(QuveloPropertyFlag category);
    void UnloadDecorationObject();
    /// What it has there is its own from now on.
    void UpdateOriginContent(QuveloPropertyFlag category, const std::string& content);

    /// Whether that is its own there, below what is tried on.
    bool IsOriginContent(QuveloPropertyFlag category, std::string_view content) const;
    bool IsTriedOn(QuveloPropertyFlag category) const;
    /// Without what is only tried on; none without an avatar.
    const std::optional<Quvelo::QuveloMetadata>& Own() const { return own_; }
    /// Ids of the clothes that it wears; with those that are tried on, and without.
    std::vector<std::string> GetContentKeyList() const;
    std::vector<std::string> GetCoordiContentKeyList() const;
    /// The middle of something that it wears; without that the avatar's.
    engine::Vector3 GetPropertyTransform(QuveloPropertyFlag category) const;

    void OnCreate() override;
    void OnAvatarBound(VezeZurozu::Net::AvatarContainer& container) override;
    void OnAvatarUnbound(VezeZurozu::Net::AvatarContainer& container) override;

private:
    using TriedOn = std::pair<QuveloPropertyFlag, std::string>;
    void Drop(QuveloPropertyFlag category);
    void Show();

    /// The latest last.
    std::vector<TriedOn> triedOn_;
    /// Where it has worn something else than it came with, so that it may have to go back.
    std::set<QuveloPropertyFlag> touched_;
    std::optional<Quvelo::QuveloMetadata> own_;
    engine::Ref<Quvelo::QuveloContext> avatar_;
};

}  // namespace QuveloWorld
