#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "module/app/regional-vlog/film/FilmStage.h"

namespace QuveloHesparo {

/// Of several booths in a film's view, the one that came first lights them all: its own lights shine, with the ambient
/// light that its content asks for. Without one everything is as before. On the film's object.
class SceneLight : public engine::Component {
public:
    static SceneLight& Of(FilmStage& film) { return film.Object().GetOrAdd<SceneLight>(); }

    /// `stage` holds the booth's lights; `json` is what its content adds.
    void Add(engine::SceneObject& stage, std::string_view json);
    void Remove(const engine::SceneObject& stage);

    void OnDestroy() override;

private:
    struct Booth {
        engine::Ref<engine::SceneObject> stage;
        std::optional<engine::Color> ambient;
    };
    void Update();

    std::vector<Booth> shown_;
    /// Before the first one came.
    std::optional<engine::Color> before_;
};

}  // namespace QuveloHesparo
