#pragma once

#include <vector>

#include "engine/ui/Label.h"
#include "module/QUVELO.API/catalogue/QuveloContent.h"
#include "module/QUVELO.GUI/widgets/ColorPicker.h"
#include "module/app/studio/shop/PriceBox.h"

class ShopColorController;

/// Lets the user try any colour, and sells passes for it: for 1, 7 or 30 days. What was tried goes back when it closes.
class ColorPickerPurchaseController : public engine::Component {
public:
    engine::Ref<ColorPicker> colorPicker;
    /// Hidden as long as this is shown.
    engine::Ref<engine::SceneObject> buttonsPanel;
    /// For how long each pass is.
    std::vector<engine::Ref<engine::Label>> dayTexts;
    /// What each costs, once the catalogue has told.
    std::vector<engine::Ref<PriceBox>> prices;
    /// What the thing has without a choice.
    engine::Color initColor{1, 1, 1, 1};
    /// For the statistics.
    std::string place;
    engine::Event<engine::Color> selectedColorChanged;

    /// The user's passes that are still valid.
    static engine::RoutineOf<std::vector<QuveloContent>> HavingColorPickers();

    // --- Its buttons

    void PurchaseColorPicker1() { Purchase(1); }
    void PurchaseColorPicker7() { Purchase(7); }
    void PurchaseColorPicker30() { Purchase(30); }

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    using Self = engine::Ref<ColorPickerPurchaseController>;

    engine::Routine ShowPrices();
    void Purchase(int days);
    static engine::Routine Buy(Self self, int days);
    /// Tells the user, too.
    static engine::RoutineOf<bool> HasPass();
    /// Goes on without the panel: what was paid for is the user's.
    static engine::Routine Pay(Self self, QuveloContent pass, int days, std::string place);
    engine::Routine AskToRegister();
    static engine::RoutineOf<bool> LeadToCredit(float price);
    static void Own(const QuveloContent& pass, int days, const std::string& place);
    /// What was tried is chosen now.
    void Keep();

    engine::RoutineHandle buying_;
};
