#pragma once

#include <map>

#include "module/QUVELO.GUI/lists/CollectionView.h"
#include "module/app/home/cards/CardBase.h"
#include "module/app/widgets/WhyEmpty.h"

/// A list of cards. Rows without a template, or whose view refuses them, aren't shown.
class CardsController : public Quvelo::UI::SingleDirectionCollectionView,
                        public Quvelo::UI::ICollectionViewDelegate,
                        public Quvelo::UI::ICollectionViewCellViewSizeDelegate {
public:
    /// Of the list that it loads; "" for one that others fill.
    std::string cardsId;
    bool showScrollGradient = true;
    /// What a list that it loads says until it has cards.
    engine::Ref<WhyEmpty> why;
    /// For statistics and links.
    std::string Place;
    std::string HashTag;

    const Card::List& Cards() const { return cards_; }
    void SetCards(Card::List cards);
    /// The list that it loads, once more: others may be valid now.
    void LoadAgain() { Start(Load()); }
    /// The same rows, judged and measured anew, at the same place.
    void ReloadCards();
    /// In the next frame, at the same place.
    void RemoveCard(const std::shared_ptr<Card>& card);
    /// None: as its view measures it.
    void SetCardHeight(const std::shared_ptr<Card>& card, std::optional<float> height);
    /// Of a kind's template; null for an unknown one.
    static CardBase* ViewOf(std::string_view type);

    void OnCreate() override;
    void OnEnable() override;
    int GetNumberOfCells(Quvelo::UI::CollectionViewBase& scroller) override;
    Quvelo::UI::CollectionViewCell* GetCellView(Quvelo::UI::CollectionViewBase& scroller,
                                                int dataIndex, int cellIndex) override;
    float GetCellViewSize(Quvelo::UI::CollectionViewBase& scroller, int dataIndex) override;

private:
    engine::Routine Load();
    void TellWhyEmpty(Arrival arrival);
    void Choose(Card::List cards);
    void AddGradient();

    Card::List cards_;
    std::map<std::shared_ptr<Card>, float> heights_;
};

/// Opens the link of a card, or of a card on a card of `viewType`, and tells the statistics.
void OpenCard(const QuveloCardModelBase& card, const CardsController* list = nullptr,
              std::string_view viewType = {});
/// Cards lead to pages of the web, to the phone's store and into the application, nowhere else.
bool MayOpen(std::string_view link);
