/*
 * Turns the bytes of a ".js" file into a script asset and gives the script the id under which
 * others require it. Read copies the text into a closure that makes the asset; its OnEnable then
 * parses the annotations, which Find searches and Id builds on.
 */
#include "module/QUVELO.Script/JavascriptAsset.h"

#include "engine/assets/AssetFormat.h"
#include "engine/base/Record.h"
#include "engine/scene/Template.h"

ENGINE_COMPONENT(QUVELO::Script::JavascriptAsset, "QUVELO.Script.JavascriptAsset")
ENGINE_COMPONENT(QUVELO::Script::QuveloScriptPackage, "QUVELO.Script.QuveloScriptPackage", scripts,
                 scene)

namespace QUVELO::Script {

namespace {

engine::Result<engine::AssetFormat::Finish> Read(std::span<const uint8_t> file) {
    return engine::AssetFormat::Finish(
        [source = std::string(file.begin(), file.end())](
            engine::AssetSource& from) -> engine::Result<engine::Shared<engine::Asset>> {
            auto made = engine::Make<JavascriptAsset>();
            made->name = from.name;
            made->source = source;
            // Only after the source is set, since OnEnable parses it.
            made->OnEnable();
            return engine::Shared<engine::Asset>(made);
        });
}

const engine::AssetFormat::Register format({".js", typeid(JavascriptAsset), Read, nullptr});

}  // namespace

const Annotation* JavascriptAsset::Find(AnnotationTypes type) const {
    const auto found = std::ranges::find(annotations, type, &Annotation::type);
    return found == annotations.end() ? nullptr : &*found;
}

const std::string& JavascriptAsset::Id() const {
    if (id_.empty()) {
        const Annotation* called = Find(AnnotationTypes::Name);
        // With a Name annotation "Door" the id is "Door", whatever the file is called.
        id_ = called ? called->rawValue : fileName.value_or(name);
    }
    return id_;
}

void JavascriptAsset::OnEnable() {
    annotations = Annotation::ParseAnnotations(source);
    // A new source may carry another Name, so the next Id() works it out again.
    id_.clear();
}

}  // namespace QUVELO::Script
