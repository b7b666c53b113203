/*
 * Lays clothes that are tried on over an avatar's own and takes them off again. own_ is a copy of
 * the description, taken when the avatar is bound, and triedOn_ lies over it. Loading, unloading
 * and updating end in Show, which works out the wanted look and writes only the differences into
 * the live avatar. Without an avatar the tried-on clothes are merely remembered and put on at the
 * next binding.
 */
#include "module/app/world/avatar/AvatarClothes.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/graphics/SkinnedModel.h"
#include "module/app/avatar/OwnLook.h"
#include "module/app/studio/shop/ShopControllerBase.h"

ENGINE_COMPONENT(QuveloWorld::AvatarClothes, "QuveloWorld.AvatarClothes")

namespace QuveloWorld {

using Flag = QuveloPropertyFlag;
using Quvelo::QuveloMetadata;
using VezeZurozu::Net::AvatarContainer;

namespace {

/// A dress takes the place of both others, and the reverse.
constexpr Flag exclusive[] = {Flag::ClothesTop, Flag::ClothesBottom, Flag::ClothesDress};
// True for a dress against a top or a bottom, either way round. A top and a bottom go together,
// and no category excludes itself.
bool Excludes(Flag one, Flag other) {
    bool areBoth =
        std::ranges::count(exclusive, one) > 0 && std::ranges::count(exclusive, other) > 0;
    return areBoth && (one == Flag::ClothesDress) != (other == Flag::ClothesDress);
}

std::string AsValue(std::string_view content) {
    return content.empty() ? "" : "@" + std::string(content);
}

std::vector<std::string> KeysOf(const QuveloMetadata& description) {
    std::vector<std::string> keys;
    for (Flag flag : ShopControllerBase::ClothProperties()) {
        const std::string& value = description.Get(flag);
        // Drops the "@" that AsValue puts in front. substr(1) would throw on an empty value, hence
        // the test.
        if (!value.empty()) keys.push_back(value.substr(1));
    }
    return keys;
}

}  // namespace

void AvatarClothes::PutOn(QuveloMetadata& description, Flag category, std::string_view content) {
    // "abc#FF0000" is split at 3 into the value "@abc" and the colour "FF0000". Without a '#' no
    // colour is set here.
    size_t color = content.find('#');
    description.Set(category, AsValue(content.substr(0, color)));
    if (color != std::string_view::npos) description.SetColor(category, content.substr(color + 1));
}

void AvatarClothes::OnCreate() {
    OwnLookChanged().Add(*this, [this](const LookChange& change) {
        auto* container = Object().Get<AvatarContainer>();
        const bool isUser = container && container->state() == AvatarContainer::STATE::BINDED;
        // Kept in own_, so that a later Show doesn't bring back what the user wore before the
        // change.
        if (isUser && own_) change(*own_);
    });
}

void AvatarClothes::OnAvatarBound(AvatarContainer& container) {
    if (!container.context()) return;
    avatar_ = *container.context();
    own_ = avatar_->Metadata.Clone();
    Show();
}

void AvatarClothes::OnAvatarUnbound(AvatarContainer&) {
    // Show has to run with nothing tried on while avatar_ and own_ are still set, so that the
    // avatar goes back in its own clothes. The list is then restored for the next avatar.
    auto worn = std::exchange(triedOn_, {});
    Show();
    triedOn_ = std::move(worn);
    own_.reset();
    avatar_ = nullptr;
}

void AvatarClothes::Drop(Flag category) {
    std::erase_if(triedOn_, [category](const TriedOn& each) { return each.first == category; });
}

void AvatarClothes::LoadDecorationObject(Flag category, const std::string& content) {
    // Removed and appended anew, so a category occurs once and the latest choice is put on last,
    // over the earlier ones.
    Drop(category);
    triedOn_.emplace_back(category, content);
    touched_.insert(category);
    Show();
}

void AvatarClothes::UnloadDecorationObject(Flag category) {
    Drop(category);
    Show();
}

void AvatarClothes::UnloadDecorationObject() {
    triedOn_.clear();
    Show();
}

void AvatarClothes::UpdateOriginContent(Flag category, const std::string& content) {
    if (own_) PutOn(*own_, category, content);
    touched_.insert(category);
    // Over a dress that is kept, a top that was only tried on would leave the legs bare.
    std::erase_if(triedOn_, [&](const TriedOn& each) {
        return !content.empty() && Excludes(category, each.first);
    });
    UnloadDecorationObject(category);
}

/// What isn't as it should be is set; the rest of the description may change meanwhile.
void AvatarClothes::Show() {
    if (!avatar_ || !own_ || touched_.empty()) return;
    QuveloMetadata look = own_->Clone();
    for (const auto& [category, content] : triedOn_) PutOn(look, category, content);
    std::set<Flag> categories = touched_;
    // A dress takes top and bottom off without their being in touched_, so all three are compared.
    // After a dress was tried on over an own top, touched_ may hold only the dress, yet the top
    // has to come back.
    categories.insert(std::begin(exclusive), std::end(exclusive));
    // What is taken off first: it would take the others with it.
    for (bool isEmpty : {true, false}) {
        for (Flag category : categories) {
            const auto& wanted = look.GetProperty(category);
            const auto& now = avatar_->Metadata.GetProperty(category);
            if (wanted.value.empty() != isEmpty) continue;
            if (wanted.value != now.value) avatar_->Metadata.Set(category, wanted.value);
            if (wanted.color != now.color) avatar_->Metadata.SetColor(category, wanted.color);
        }
    }
}

bool AvatarClothes::IsOriginContent(Flag category, std::string_view content) const {
    // Expects the bare id: own_ holds "@abc" and keeps the colour apart.
    return own_ && !content.empty() && own_->Get(category) == AsValue(content);
}

bool AvatarClothes::IsTriedOn(Flag category) const {
    return std::ranges::find(triedOn_, category, &TriedOn::first) != triedOn_.end();
}

std::vector<std::string> AvatarClothes::GetContentKeyList() const {
    return avatar_ ? KeysOf(avatar_->Metadata) : std::vector<std::string>();
}
std::vector<std::string> AvatarClothes::GetCoordiContentKeyList() const {
    // Who is far away wears it, too: it only isn't drawn.
    auto* container = Object().Get<AvatarContainer>();
    return own_        ? KeysOf(*own_)
           : container ? KeysOf(container->Metadata())
                       : std::vector<std::string>();
}

engine::Vector3 AvatarClothes::GetPropertyTransform(Flag category) const {
    auto* worn = avatar_ ? avatar_->GetWearable(category) : nullptr;
    auto* model = worn ? worn->WearableRenderer() : nullptr;
    // Without a model for that category a skinned model of the avatar serves, and without that the
    // object's position.
    if (!model && avatar_) model = avatar_->Object().GetBelow<engine::SkinnedModel>();
    return model ? model->Box().center : Object().Position();
}

}  // namespace QuveloWorld
