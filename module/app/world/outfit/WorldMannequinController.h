#pragma once

#include <map>

#include "module/app/world/outfit/ClothesPopup.h"
#include "module/app/world/outfit/WorldMannequinObjectArea.h"

namespace QuveloWorld {

/// What a mannequin wears. The user has it all on at first, for everybody to see.
class WorldMannequinController : public ClothesPopup {
public:
    /// Also tries it on: `onUpdateDecoration` is set by then.
    void Show(WorldMannequinObjectArea& area);
    std::string DetailOf(const std::string& id) const override;

protected:
    void OnBought(bool wears) override;
    void OnWished(const QuveloContent& content) override;
    void Tell(const std::string& step, const std::string& ids) const override;

private:
    void ShowClothes(WorldMannequinObjectArea& area);

    engine::Ref<WorldMannequinObjectArea> area_;
    std::string package_;
    /// Of the map's object.
    std::string name_;
};

}  // namespace QuveloWorld
