#pragma once

#include <functional>
#include <memory>

#include "module/QUVELO.API/catalogue/QuveloContents.h"

namespace Quvelo {
class QuveloContext;
}

/// What an avatar wears, as things of the catalogue.
class QuveloContentExtensions {
public:
    using QuveloMetadata = Quvelo::QuveloMetadata;

    /// Null where no known content is worn.
    static std::shared_ptr<const QuveloContent> GetContent(const QuveloMetadata& metadata,
                                                           QuveloPropertyFlag flag);
    /// An error where none is worn, or an unknown one.
    static engine::Answer<QuveloContent> GetContentAsync(const QuveloMetadata& metadata,
                                                         QuveloPropertyFlag flag);
    /// What the test chooses gives way to what the default avatar wears there.
    static void TakeOff(QuveloMetadata& metadata,
                        const std::function<bool(const QuveloContent&)>& test);
};

/// Code outside of the module calls it.
class QuveloContextExtension {
public:
    using QuveloContext = Quvelo::QuveloContext;

    /// Ends when the avatar shows the description, or with `isAsync` as soon as it has been told.
    static engine::Routine ApplyMetadata(engine::Ref<QuveloContext> context,
                                         std::optional<Quvelo::QuveloMetadata> metadata,
                                         bool isAsync);
    /// However it leans, it looks ahead.
    static void SetRotateToFront(QuveloContext& context);
};
