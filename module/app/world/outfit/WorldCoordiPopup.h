#pragma once

#include "module/app/world/outfit/ClothesPopup.h"
#include "module/app/world/outfit/ClothesTryOn.h"

namespace QuveloWorld {

/// What somebody else wears: the user tries pieces of it on, which only the user sees.
class WorldCoordiPopup : public ClothesPopup {
public:
    engine::Ref<ClothesTryOn> tryOn;

    /// Ids of the catalogue.
    void Show(const std::vector<std::string>& ids);
    void OnStart() override;
    /// What is only tried on goes before the world is seen again; what is chosen stays on as long as this does.
    void Close() override;

protected:
    bool IsForSale(const QuveloContent& content) const override;
    bool AsksToWear() const override { return true; }
    void OnBought(bool wears) override;
    void OnWished(const QuveloContent& content) override;
    void Tell(const std::string& step, const std::string& ids) const override;
    void ShowFooter() override;

private:
    engine::Routine Load();
    void TellWhyEmpty(Arrival arrival);

    std::vector<std::string> ids_;
    /// A toast tells of what is picked, and not of what is left when something is taken off.
    size_t pickedBefore_ = 0;
};

}  // namespace QuveloWorld
