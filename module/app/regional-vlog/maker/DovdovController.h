#pragma once

#include "module/QUVELO.Common/text/HttpUtility.h"
#include "module/app/links/QuveloUrlSchemeSceneHandler.h"

namespace QuveloHesparo {

/// The scene of the regional edition. It opens the module that the link names; links to others lead home.
class DovdovController : public QuveloSceneBehaviour {
public:
    std::string_view UrlSchemeHost() const override { return "dovdov"; }
    /// A link that comes while the scene shows opens its module anew.
    bool OnOpenWithUrl(const engine::Url& url, bool isSameScene) override;

    /// What the link says, besides the module: which tag, which template. Null outside of the scene.
    static const HttpUtility::QueryStrings* Link();
    /// The way out for all modules: the scene "home", and the shell is told.
    static void ReturnToQuvelo();

    void OnStart() override;
    /// Both modules move smoothly.
    void OnEnable() override;
    void OnDisable() override;

private:
    void OpenModule();

    HttpUtility::QueryStrings link_;
    engine::Ref<engine::SceneObject> module_;
    int frameRate_ = 0;
};

}  // namespace QuveloHesparo
