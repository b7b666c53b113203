#pragma once

#include "engine/base/Event.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/QUVELO/description/QuveloCustomMetadataProvider.h"

namespace Quvelo {

/// Makes an avatar appear where it stands in a scene. Those below differ in where its description comes from; without
/// one it is the usual avatar.
class QuveloCharacterLoaderBase : public engine::Component {
public:
    /// On its own object, in place of a new one below it.
    bool Inplace = false;
    bool editMode = false;
    /// Shown as one figure.
    bool baked = false;
    engine::Ref<QuveloContext> Context;
    engine::Event<> ContextCreated;
    /// The avatar is loaded.
    engine::Event<> OnInitialized;

    bool IsInitialized() const { return isInitialized_; }
    /// Also while it is hidden.
    void OnStart() override { engine::Dispatcher::Start(Initialize(), *this); }

protected:
    using Loading = QuveloCustomMetadataProvider::Loading;
    virtual Loading LoadMetadata() = 0;
    virtual void OnEndInitialize();

private:
    engine::Routine Initialize();
    void CreateContext();

    bool isInitialized_ = false;
};

class QuveloCharacterLoader : public QuveloCharacterLoaderBase {
public:
    engine::Shared<QuveloCustomMetadataProvider> metadataProvider;

protected:
    Loading LoadMetadata() override;
};

class QuveloCharacterHashLoader : public QuveloCharacterLoaderBase {
public:
    /// A user's hash code.
    std::string HashKey;

protected:
    Loading LoadMetadata() override;
};

class QuveloCharacterMetadataLoader : public QuveloCharacterLoaderBase {
public:
    std::optional<QuveloMetadata> metadata;

protected:
    Loading LoadMetadata() override;
};

/// For trying things on: whoever changes its fields sees the avatar follow.
class QuveloCharacterCustomLoader : public QuveloCharacterLoaderBase {
public:
    using CustomProperty = QuveloCustomMetadataProvider::CustomProperty;

    /// Only the avatar stays.
    bool destroyWhenContextLoaded = false;
    /// JSON text in place of the description's own.
    std::string deformations;
    std::vector<CustomProperty> allProperties;
    std::string Hashcode;
    engine::Shared<QuveloCustomMetadataProvider> metadataProvider;

protected:
    Loading LoadMetadata() override;
    void OnEndInitialize() override;

private:
    void WatchProperty(size_t index);
    engine::Routine ApplyProvider();
    void ApplyDeformations(QuveloMetadata& description) const;
};

}  // namespace Quvelo
