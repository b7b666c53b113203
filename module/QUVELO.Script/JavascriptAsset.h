#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/scene/DataAsset.h"
#include "module/QUVELO.Script/Annotation.h"

namespace engine {
class Template;
}

namespace QUVELO::Script {

/// A script, from a ".js" file. Others find it by `require(id + ".js")`.
class JavascriptAsset : public engine::DataAsset {
public:
    std::string source;
    std::optional<std::string> fileName;
    std::vector<Annotation> annotations;

    /// What it calls itself, else its file's name, else the asset's. Stays what it was when first asked for.
    const std::string& Id() const;
    /// The first of that type; null when it has none.
    const Annotation* Find(AnnotationTypes type) const;

    /// Reads the annotations from the source.
    void OnEnable() override;

private:
    mutable std::string id_;
};

/// What a world of a user consists of. It lies beside a folder of its name, with all that its scripts may load.
class QuveloScriptPackage : public engine::DataAsset {
public:
    std::vector<engine::Shared<JavascriptAsset>> scripts;
    engine::Shared<engine::Template> scene;
};

}  // namespace QUVELO::Script
