/*
 * Creates an avatar and gives it a description from a provider, a hash code or a field. Initialize
 * is the common path: it awaits the subclass's LoadMetadata, creates the context, applies the
 * description if there is one, and reports once the content is loaded. The loader for trying
 * things on then stays and watches its own fields, passing changes on to the avatar. Context may
 * vanish during a wait, so it is checked again before use.
 */
#include "module/QUVELO/context/QuveloCharacterLoader.h"

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO/context/QuveloBakedContext.h"

ENGINE_RECORD(Quvelo::QuveloCharacterLoaderBase, Inplace, editMode, baked, ContextCreated,
              OnInitialized)
ENGINE_COMPONENT(Quvelo::QuveloCharacterLoader, "Quvelo.QuveloCharacterLoader", metadataProvider)
ENGINE_COMPONENT(Quvelo::QuveloCharacterHashLoader, "Quvelo.QuveloCharacterHashLoader", HashKey)
ENGINE_COMPONENT(Quvelo::QuveloCharacterMetadataLoader, "Quvelo.QuveloCharacterMetadataLoader")
ENGINE_COMPONENT(Quvelo::QuveloCharacterCustomLoader, "Quvelo.QuveloCharacterCustomLoader",
                 destroyWhenContextLoaded, deformations, allProperties, Hashcode, metadataProvider)

namespace Quvelo {

using engine::SceneObject;

// --- What they share -------------------------------------------------------------------------------

engine::Routine QuveloCharacterLoaderBase::Initialize() {
    std::optional<QuveloMetadata> description = co_await LoadMetadata();
    CreateContext();
    // Listeners get the avatar before its description is applied. They may also destroy it, hence
    // the checks that follow.
    ContextCreated.Raise();
    if (description && Context) Context->ApplyMetadata(*description);
    if (Context) co_await Context->WaitContentLoading();
    OnEndInitialize();
}

void QuveloCharacterLoaderBase::CreateContext() {
    SceneObject& object = Inplace ? Object() : SceneObject::Create("Quvelo Context", Object());
    // Runs on the new context while it is being added, so that editMode and the forbidden
    // properties are set before it dresses.
    auto prepare = [this](QuveloContext& context) {
        context.editMode = editMode;
        // A character has no room.
        for (QuveloPropertyFlag flag : QuveloPropertyFlags::Editable()) {
            context.disableProperties[flag] =
                QuveloPropertyFlags::Attribute(flag)->group == QuveloPropertyGroupFlag::Room;
        }
    };
    if (baked) {
        Context = object.Add<QuveloBakedContext>(prepare);
    } else {
        Context = object.Add<QuveloContext>(prepare);
    }
}

void QuveloCharacterLoaderBase::OnEndInitialize() {
    // Set before the event, so that listeners already find IsInitialized true.
    isInitialized_ = true;
    OnInitialized.Raise();
}

// --- Where descriptions come from ------------------------------------------------------------------

QuveloCharacterLoaderBase::Loading QuveloCharacterLoader::LoadMetadata() {
    if (!metadataProvider) co_return std::nullopt;
    co_return co_await metadataProvider->LoadMetadata();
}

QuveloCharacterLoaderBase::Loading QuveloCharacterHashLoader::LoadMetadata() {
    if (HashKey.empty()) co_return std::nullopt;
    co_return co_await QuveloCustomMetadataProvider::LoadFromHash(HashKey);
}

QuveloCharacterLoaderBase::Loading QuveloCharacterMetadataLoader::LoadMetadata() {
    co_return metadata;
}

// --- Trying things on ------------------------------------------------------------------------------

void QuveloCharacterCustomLoader::ApplyDeformations(QuveloMetadata& description) const {
    // Empty text keeps the description's own deformations, whereas "[]" replaces them with none.
    if (deformations.empty()) return;
    description.SetDeformations(QuveloMetadata::DeformationItem::Parse(deformations));
}

QuveloCharacterLoaderBase::Loading QuveloCharacterCustomLoader::LoadMetadata() {
    std::optional<QuveloMetadata> description;
    // The provider goes before the hash code, which is read only when there is no provider.
    if (metadataProvider) {
        description = co_await metadataProvider->LoadMetadata();
    } else if (!Hashcode.empty()) {
        description = co_await QuveloCustomMetadataProvider::LoadFromHash(Hashcode);
    }
    // Deformations need a description to go into, so this loader falls back to a fresh one and
    // doesn't return nullopt.
    if (!description) description.emplace();
    ApplyDeformations(*description);
    co_return description;
}

void QuveloCharacterCustomLoader::OnEndInitialize() {
    QuveloCharacterLoaderBase::OnEndInitialize();
    // The base has raised OnInitialized by now. The return matters, since the watches below belong
    // to this object.
    if (destroyWhenContextLoaded) return Destroy(*this);
    // Only properties in the list at this moment are watched; one added later isn't followed.
    for (size_t i = 0; i < allProperties.size(); ++i) WatchProperty(i);
    // LoadMetadata has already used the provider and the deformations, so the first value is
    // skipped and only a later change counts.
    Watch(
        *this, [this] { return metadataProvider; },
        [this](const auto& provider) {
            if (provider) Start(ApplyProvider());
        },
        engine::First::Skip);
    Watch(
        *this, [this] { return deformations; },
        [this](const std::string& text) {
            if (!Context) return;
            Context->Metadata.SetDeformations(QuveloMetadata::DeformationItem::Parse(text));
        },
        engine::First::Skip);
}

void QuveloCharacterCustomLoader::WatchProperty(size_t index) {
    // Looks the property up by index each time, as the list may move or shrink. Past its end a
    // default property takes its place.
    auto property = [this, index] {
        return index < allProperties.size() ? allProperties[index] : CustomProperty();
    };
    Watch(
        *this, [property] { return std::pair(property().active, property().asset); },
        [this, property](const auto&) {
            // Switching a property off leaves on the avatar what it had put there.
            if (!property().active || !Context) return;
            QuveloPropertyFlag flag = property().flag;
            std::string former = Context->Metadata.Get(flag);
            // A '$' marks an asset kept in the cache. With "$HairWig" worn and no asset any more,
            // the entry "HairWig" is removed before the property is set.
            bool isKept = !property().asset && former.starts_with('$');
            if (isKept) QuveloAssetCache::Remove(former.substr(1));
            Context->Metadata.Set(flag, property().AssetValue());
        });
    // Watched apart from the asset, so that a new colour doesn't set the asset again.
    Watch(
        *this, [property] { return std::pair(property().active, property().color); },
        [this, property](const auto&) {
            if (!property().active || !Context) return;
            Context->Metadata.SetColor(property().flag, property().color);
        });
}

engine::Routine QuveloCharacterCustomLoader::ApplyProvider() {
    auto description = co_await metadataProvider->LoadMetadata();
    // The avatar may have gone while the provider was loading, and without a description it stays
    // as it is.
    if (description && Context) co_await Context->WaitApplyMetadata(*description);
}

}  // namespace Quvelo
