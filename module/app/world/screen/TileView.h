#pragma once

#include <functional>
#include <string>

#include "engine/base/Answer.h"
#include "engine/base/Event.h"
#include "engine/ui/Label.h"
#include "module/app/widgets/ContentBadge.h"

namespace QuveloWorld {

/// A picture with a name in a grid; `world/parts/Tile`. The cell beside it hears of taps itself.
class TileView : public engine::Component {
public:
    engine::Ref<engine::Picture> picture;
    /// Seen while there is no picture.
    engine::Ref<engine::Picture> none;
    engine::Ref<engine::Label> title;
    /// Seen on what is chosen.
    engine::Ref<engine::SceneObject> mark;
    engine::Ref<ContentBadge> badge;
    engine::Ref<engine::SceneObject> star;
    engine::Ref<engine::Picture> starIcon;
    engine::Ref<engine::Label> count;
    engine::Ref<engine::SceneObject> countGroup;

    /// A finger rested on it, or touched its star.
    engine::Event<> held;
    engine::Event<> starred;

    using Picture = engine::Shared<engine::Texture>;
    /// Asked for unless it is the one with this name already; "" for none.
    void ShowPicture(const std::string& name, const std::function<engine::Answer<Picture>()>& ask);
    /// Of the content: "Item/Cake".
    void LoadPicture(const std::string& key);
    void ShowStar(bool isFavorite) const;
    /// "" for none.
    void ShowCount(const std::string& text) const;
    /// The tap that is being told of ends a long press.
    bool WasHeld() { return std::exchange(wasHeld_, false); }

    // Of the gesture and the button that stand there.
    void OnPressed();
    void OnStar() { starred.Raise(); }

private:
    std::string shown_;
    engine::Latest<Picture> loading_;
    bool wasHeld_ = false;
};

}  // namespace QuveloWorld
