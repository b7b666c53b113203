#include "module/QUVELO.API/catalogue/QuveloContentExtensions.h"

std::shared_ptr<const QuveloContent> QuveloContentExtensions::GetContent(
    const QuveloMetadata& metadata, QuveloPropertyFlag flag) {
    const std::string& value = metadata.Get(flag);
    if (!value.starts_with('@')) return nullptr;
    return QuveloContents::FindContent(std::string_view(value).substr(1));
}

engine::Answer<QuveloContent> QuveloContentExtensions::GetContentAsync(
    const QuveloMetadata& metadata, QuveloPropertyFlag flag) {
    const std::string& value = metadata.Get(flag);
    if (value.starts_with('@')) return QuveloContentsExtention::FindContentAsync(value.substr(1));
    return engine::Result<QuveloContent>(engine::Error{"no content is worn there"});
}

void QuveloContentExtensions::TakeOff(QuveloMetadata& metadata,
                                      const std::function<bool(const QuveloContent&)>& test) {
    for (QuveloPropertyFlag flag : QuveloPropertyFlags::All()) {
        auto content = GetContent(metadata, flag);
        if (!content || !test(*content)) continue;
        auto usual = GetContent(QuveloMetadata::Default(), content->property);
        metadata.SetContent(content->property, usual.get());
    }
}
