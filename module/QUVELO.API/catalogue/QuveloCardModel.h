#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/Math.h"
#include "module/QUVELO.API/FilterableContent.h"

/// A card of the home screen.
class QuveloCardModelBase : public FilterableContent {
public:
    struct Size {
        float width = 0;
        float height = 0;
    };

    std::string id;
    std::string header;
    std::string title;
    std::string type;
    std::string eventKey;
    std::string description;
    /// Hex digits.
    std::string textColor;
    std::string thumbnail;
    Size thumbnailSize;
    std::string primaryButton;
    /// A deep link or an address.
    std::string primaryButtonLink;
    std::string dataSource;
    /// JSON that the type of card understands.
    std::string options;
    std::vector<std::string> images;
    std::vector<std::string> videos;
    std::string video;

    /// Stays what it was when first asked for.
    engine::Color TextColor() const;

private:
    mutable std::optional<engine::Color> parsedTextColor_;
};

class QuveloCardModel : public QuveloCardModelBase {
public:
    /// The cards on it.
    std::vector<QuveloCardModelBase> references;
};

template <typename T>
class QuveloDataCardModel : public QuveloCardModel {
public:
    QuveloDataCardModel() = default;
    explicit QuveloDataCardModel(T data) : Data(std::move(data)) {}

    std::optional<T> Data;
};
