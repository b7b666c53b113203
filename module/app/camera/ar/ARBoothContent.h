#pragma once

#include <memory>

#include "engine/scene/Routine.h"
#include "module/QUVELO.Renderer/QuveloRenderer.h"
#include "module/app/camera/ar/ARContent.h"

/// Holds a booth with its avatars on the object that it belongs to, which is its `ARContent::BaseGo`. They go together.
class ARBoothContent : public engine::Component {
public:
    using Content = std::shared_ptr<ARContent>;

    /// Puts the booth and its members there; without a `BaseGo` on a new object. A former booth goes when the new one
    /// stands, and the object keeps its place and stays as hidden as it is. Null: it can't be had, and the user has
    /// been told.
    static engine::RoutineOf<Content> Load(ARContent wish, bool isActive = true);

    const Content& content() const { return content_; }
    Quvelo::QuveloBooth* Booth() const { return rendering_ ? rendering_->Booth() : nullptr; }
    /// What the booth's own camera sees, in `ContentMode::Booth`; else null.
    engine::Shared<engine::RenderTarget> Picture() const;
    engine::Camera* GetMainCamera() const;
    /// Accounts, with "," between them.
    std::string GetSelectedMembers() const;

    void OnEnable() override { Switch(true); }
    void OnDisable() override { Switch(false); }

private:
    void Take(Content content, std::shared_ptr<Quvelo::QuveloRendering> rendering);
    void Switch(bool isOn) const;

    Content content_;
    std::shared_ptr<Quvelo::QuveloRendering> rendering_;
};
