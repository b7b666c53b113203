/*
 * Connects the description of an avatar with the catalogue and with the avatar in the scene. A
 * value that starts with '@' names a content by the id behind that sign; both lookups rest on this
 * rule, and taking things off uses the lookup that answers at once.
 */
#include "module/QUVELO.API/catalogue/QuveloContentExtensions.h"

#include "module/QUVELO/context/QuveloContext.h"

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

// Goes by the property of the content found, which is where the default content is put, rather
// than by the flag under which it was found. Places without a known content are left alone.
void QuveloContentExtensions::TakeOff(QuveloMetadata& metadata,
                                      const std::function<bool(const QuveloContent&)>& test) {
    for (QuveloPropertyFlag flag : QuveloPropertyFlags::All()) {
        auto content = GetContent(metadata, flag);
        if (!content || !test(*content)) continue;
        auto usual = GetContent(QuveloMetadata::Default(), content->property);
        metadata.SetContent(content->property, usual.get());
    }
}

engine::Routine QuveloContextExtension::ApplyMetadata(
    engine::Ref<QuveloContext> context, std::optional<Quvelo::QuveloMetadata> metadata,
    bool isAsync) {
    // Without an avatar or a description there is nothing to wait for, so the routine ends at
    // once.
    if (!context || !metadata) co_return;
    if (isAsync) co_return context->ApplyMetadata(*metadata);
    co_await context->WaitApplyMetadata(*metadata);
}

void QuveloContextExtension::SetRotateToFront(QuveloContext& context) {
    // Only the turn about the y axis is reset; x and z keep the lean.
    engine::Vector3 angles = context.Object().LocalAngles();
    context.Object().SetLocalAngles({angles.x, 0, angles.z});
}
