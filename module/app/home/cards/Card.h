#pragma once

#include <algorithm>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Routine.h"
#include "module/QUVELO.API/catalogue/QuveloCardModel.h"

/// A row of one of the service's lists of cards. Its `type` names the template that shows it.
class Card : public QuveloCardModelBase {
public:
    /// A row is known by its pointer.
    using List = std::vector<std::shared_ptr<Card>>;

    bool isTutorial = false;
    std::string secondaryButton;
    std::string tertiaryButton;
    std::string secondaryButtonLink;
    std::string tertiaryButtonLink;

    /// Loads a list, once; after a failure the next call tries again.
    static engine::Routine CardAsync(std::string id);
    static bool IsInitialized(std::string_view id);
    /// Those that are valid now, packages only with one to sell. The region's own list comes first; none for an unknown
    /// one.
    static std::optional<List> GetCards(std::string_view id);
    static void SetCards(const std::string& id, List cards);
    static List ParseCards(std::string_view text);
};

/// With things on it; "referenceType" chooses their kind.
template <typename T>
class ReferenceableCard : public Card {
public:
    std::vector<std::shared_ptr<T>> references;

    /// Those that are valid now.
    std::vector<std::shared_ptr<T>> FilteredReferences() const {
        std::vector<std::shared_ptr<T>> valid;
        for (const auto& each : references) {
            if (each->IsValid()) valid.push_back(each);
        }
        return valid;
    }
    /// Brings other ones to the front; each time it goes on by more pages.
    void Shuffle(int pagePerCount) {
        ++activePage_;
        if (references.empty()) return;
        size_t first = size_t(pagePerCount) * size_t(activePage_) % references.size();
        std::ranges::rotate(references, references.begin() + std::ptrdiff_t(first));
    }

private:
    int activePage_ = 0;
};
