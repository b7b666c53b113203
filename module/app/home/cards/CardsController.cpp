/*
 * Holds the rows of a list and hands the collection view their number, cells and heights. Rows
 * that are loaded, set from outside or judged anew pass through Choose, which drops those that no
 * template can show; the cell and height methods rely on that and use ViewOf without a check.
 * Templates are found by the row's type in a table that all lists share. A first load fills the
 * view from the start, later changes resize it so that it keeps its place.
 */
#include "module/app/home/cards/CardsController.h"

#include <algorithm>

#include "engine/assets/Resources.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Template.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.GUI/lists/ScrollGradient.h"

ENGINE_COMPONENT(CardsController, "CardsController", cardsId, showScrollGradient, why, Place,
                 HashTag)

using engine::Text;

namespace {

struct View {
    std::string path;
    engine::Shared<engine::Template> original;
};

/// The templates by the types that they show, in small letters.
engine::Global<std::map<std::string, View, std::less<>>> views;

// The key is the path below the folder in small letters, so "home/cards/Full" serves "full" and
// "FULL" alike. The templates themselves are loaded later, by ViewOf.
void FindViews() {
    constexpr std::string_view folder = "home/cards";
    for (const std::string& path : engine::Resources::List(folder, typeid(engine::Template)))
        (*views)[Text::Lower(path.substr(folder.size() + 1))].path = path;
}

}  // namespace

// Gives the card on the template's root, not a cell in a list: it is there to be asked and to make
// cells from. The template is loaded when its type is first asked for and then kept in `views`.
CardBase* CardsController::ViewOf(std::string_view type) {
    if (views->empty()) FindViews();
    auto found = views->find(Text::Lower(type));
    if (found == views->end()) return nullptr;
    View& view = found->second;
    bool isNew = !view.original;
    if (isNew) view.original = engine::Resources::Load<engine::Template>(view.path);
    auto* card = view.original ? view.original->Root().Get<CardBase>() : nullptr;
    // Set once per template; the key is unique in the table, so cells of different types get
    // different identifiers.
    if (card && isNew) card->cellIdentifier = found->first;
    return card;
}

void CardsController::OnCreate() {
    SingleDirectionCollectionView::OnCreate();
    SetDelegate(this);
    SetCellViewSizeDelegate(this);
    if (showScrollGradient) AddGradient();
}

void CardsController::AddGradient() {
    auto& object = engine::SceneObject::Create("GRADIENT", Object());
    engine::UiRect::Of(object).SetForm({{0, 1}, {1, 1}, {0, 1}, {0, 0}, {0, 10}});
    auto& gradient = object.Add<ScrollGradient>();
    gradient.scrollView = Object().Get<engine::ScrollView>();
    gradient.color = {0, 0, 0, 0.06F};
    gradient.touchable = false;
}

void CardsController::OnEnable() {
    if (!cardsId.empty()) LoadAgain();
}

/// Each time that it is shown: what is valid may have changed.
engine::Routine CardsController::Load() {
    TellWhyEmpty(Arrival::Waits);
    co_await Card::CardAsync(cardsId);
    // Must be read before Choose replaces the rows: an empty list is filled from the start, one
    // with rows keeps its place.
    bool isNew = cards_.empty();
    auto cards = Card::GetCards(cardsId);
    // After a failure there is no list, and the rows shown so far go away as well.
    Choose(cards.value_or(Card::List()));
    isNew ? ReloadData() : Resize(true);
    TellWhyEmpty(cards ? Arrival::HasCome : Arrival::HasFailed);
}

void CardsController::TellWhyEmpty(Arrival arrival) {
    if (!why) return;
    // While there are rows the notice stays hidden, also during a repeated load.
    why->Object().SetActive(cards_.empty());
    why->Tell(arrival, "QW_Gesture_Empty", [this] { LoadAgain(); });
}

void CardsController::SetCards(Card::List cards) {
    Choose(std::move(cards));
    ReloadData();
}

void CardsController::ReloadCards() {
    // Hands over a copy, so `cards_` stays whole until Choose puts the result in its place.
    Choose(cards_);
    if (Object().InScene()) Resize(true);
}

/// Keeps those that can be shown, and tells their views.
void CardsController::Choose(Card::List cards) {
    std::erase_if(cards, [](const std::shared_ptr<Card>& card) {
        CardBase* view = card ? ViewOf(card->type) : nullptr;
        return !view || !view->IsValid(*card);
    });
    cards_ = std::move(cards);
    // One group per view, in the order in which the views first appear, so that OnListed is called
    // once with all rows of its type. With rows full, header, full it is called twice, first with
    // two rows.
    std::vector<std::pair<CardBase*, Card::List>> groups;
    for (const auto& card : cards_) {
        CardBase* view = ViewOf(card->type);
        auto group = std::ranges::find(groups, view, &decltype(groups)::value_type::first);
        if (group == groups.end()) group = groups.insert(group, {view, {}});
        group->second.push_back(card);
    }
    for (const auto& [view, listed] : groups) view->OnListed(listed);
}

void CardsController::RemoveCard(const std::shared_ptr<Card>& card) {
    // The lambda holds its own pointer, which keeps the card alive until then, whatever becomes of
    // the caller's.
    engine::After(*this, 0, [this, card] {
        std::erase(cards_, card);
        ReloadCards();
    });
}

void CardsController::SetCardHeight(const std::shared_ptr<Card>& card,
                                    std::optional<float> height) {
    // A height overrules the view's own measure. None takes it back; if there was nothing to take
    // back, the list needn't be measured again.
    if (height) {
        heights_[card] = *height;
    } else if (heights_.erase(card) == 0) {
        return;
    }
    if (Object().InScene()) Resize(true);
}

int CardsController::GetNumberOfCells(Quvelo::UI::CollectionViewBase&) {
    return int(cards_.size());
}

Quvelo::UI::CollectionViewCell* CardsController::GetCellView(
    Quvelo::UI::CollectionViewBase& scroller, int dataIndex, int) {
    const auto& card = cards_[size_t(dataIndex)];
    CardBase* cell = scroller.GetCellView(*ViewOf(card->type));
    // Place and visibility come before SetData, so that the view finds them ready when it gets its
    // row.
    cell->Place = Place;
    cell->Object().SetActive(true);
    cell->SetData(card);
    return cell;
}

float CardsController::GetCellViewSize(Quvelo::UI::CollectionViewBase&, int dataIndex) {
    const auto& card = cards_[size_t(dataIndex)];
    // A height from SetCardHeight comes first; otherwise the template measures the row for the
    // list's present width.
    auto known = heights_.find(card);
    if (known != heights_.end()) return known->second;
    return ViewOf(card->type)->GetCardHeight(*card, engine::UiRect::Of(Object()).Size().x);
}
