#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Answer.h"
#include "module/QUVELO.API/catalogue/QuveloBoothContent.h"

/// All booths. What it hands out stays as it is, also when a new catalogue comes.
class QuveloBoothContents {
public:
    using Booth = std::shared_ptr<const QuveloBoothContent>;
    using Visibility = QuveloBoothContentVisibility;

    std::vector<QuveloBoothContent> contents;
    /// The tabs of the screen that lists them.
    std::vector<std::string> keywords;

    static bool IsInitialized();
    /// From the catalogue, once.
    static engine::Routine Initialize();
    static void Set(QuveloBoothContents booths);
    static const std::vector<std::string>& Keywords();

    /// Null for an unknown one.
    static Booth Find(std::string_view id);
    /// Of several with this title the last.
    static Booth FindWithCode(std::string_view code);

    // Those that are valid at one of the places, in the catalogue's order.

    static std::vector<Booth> AllContetns(Visibility places);
    static std::vector<Booth> Search(std::string_view keyword, Visibility places);
    struct Filter {
        /// For one to four figures, then for more; none or all of them take any number.
        std::vector<bool> userCount;
        QuveloBoothConstants::CameraType cameraTypes = QuveloBoothConstants::CameraType::All;
        /// One of them will do; none takes all.
        std::vector<std::string> keywords;
        Visibility places = Visibility::All;
    };
    static std::vector<Booth> Search(const Filter& filter);
};

/// Looks in the shell's own catalogue. Empty when it has none.
class QuveloBoothsExtension {
public:
    using Answer = engine::Answer<std::vector<QuveloBoothContent>>;
    using Visibility = QuveloBoothContentVisibility;

    static Answer FindContentAsync(const std::string& id);
    static Answer FindContentsAsync();
    static Answer FindContentsAsync(Visibility places);
    static Answer FindContentsAsync(const std::string& keyword, Visibility places);
};
