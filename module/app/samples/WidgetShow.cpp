/*
 * Shows dialogs, toasts, lists and pages with made-up content, so that they can be looked at
 * without real data. WidgetShow prepares the canvas for popups, fits the layout to the screen and
 * opens one kind of widget per handler. SampleList serves as the delegate of a list and repeats a
 * few cell kinds and lengths over all rows, while SamplePageView derives its text and colour from
 * the page number.
 */
#include "module/app/samples/WidgetShow.h"

#include <cmath>
#include <numbers>

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Mesh.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Canvas.h"
#include "module/QUVELO.Common/content/TemplateFactory.h"
#include "module/QUVELO.GUI/lists/MultiCollectionView.h"
#include "module/QUVELO.GUI/lists/StockCells.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/popup/ActionSheet.h"
#include "module/app/popup/DictionarySelector.h"
#include "module/app/popup/InputBox.h"
#include "module/app/popup/InviteToast.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/popup/ProgressBox.h"
#include "module/app/popup/ProgressToast.h"

ENGINE_COMPONENT(WidgetShow, "WidgetShow", popups, pages, strip, star)
ENGINE_CALLS(WidgetShow, ShowMessage, ShowNotice, ShowChoices, ShowInput, ShowProgress, ShowTowns,
             ShowToasts, ShowSaving, ShowInvitation, ShowLoading)
ENGINE_COMPONENT(SampleList, "SampleList", view, cells, lengths, count)
ENGINE_COMPONENT(SamplePageView, "SamplePageView", text, ground)
ENGINE_COMPONENT(SamplePager, "SamplePager", count)

using Quvelo::UI::CollectionViewBase;
using Quvelo::UI::CollectionViewCell;

namespace {

// Builds a five-pointed star as a fan of ten triangles around a centre vertex, within the square
// from 0 to 1. Vertex 0 is the centre and vertices 1 to 10 form the rim.
engine::Shared<engine::Mesh> MakeStar() {
    constexpr uint32_t corners = 10;
    engine::Geometry star;
    star.positions.emplace_back(0.5F, 0.5F, 0.0F);
    star.parts.emplace_back();
    for (uint32_t i = 0; i < corners; ++i) {
        // Even corners are the tips and odd ones the notches, so the number of corners must stay
        // even for the star to close properly.
        float reach = i % 2 == 0 ? 0.5F : 0.22F;
        float angle = float(i) / corners * 2 * std::numbers::pi_v<float>;
        // Sine for x and cosine for y start the rim at the top: corner 0 lies at (0.5, 1), and
        // corner 5, a notch, at about (0.5, 0.28).
        star.positions.emplace_back(0.5F + reach * std::sin(angle), 0.5F + reach * std::cos(angle),
                                    0.0F);
        // The remainder closes the fan: corner 0 gives {0, 1, 2} and corner 9 gives {0, 10, 1}.
        star.parts[0].insert(star.parts[0].end(), {0, i + 1, (i + 1) % corners + 1});
    }
    return engine::Make<engine::Mesh>(std::move(star));
}

}  // namespace

// --- The scene -------------------------------------------------------------------------------------

void WidgetShow::OnCreate() {
    // A canvas that is already set is left alone. Only without one do ordinary and top popups both
    // go to this scene's own canvas.
    if (!TemplateFactory::templateCanvas()) {
        TemplateFactory::templateCanvas() = TemplateFactory::templateTopCanvas() = popups;
    }
    // Watches both sides of the screen, so that turning the device fits the layout again.
    engine::Watch(
        *this, [] { return engine::Vector2(engine::Screen::Width(), engine::Screen::Height()); },
        [this](engine::Vector2) { Fit(); });
}

void WidgetShow::OnStart() {
    // The strip is initialized before its first entry is selected.
    strip.Initialize();
    strip.Select(0);
    star->mesh = MakeStar();
}

void WidgetShow::Fit() {
    // The shorter side is always 750 units.
    bool isWide = engine::Screen::Width() > engine::Screen::Height();
    // popups may be unset and either object may lack a canvas, so both are checked before use.
    for (engine::SceneObject* object : {&Object(), popups.Get()}) {
        auto* canvas = object ? object->Get<engine::Canvas>() : nullptr;
        // The design size is square, so match decides which side gets the 750 units: the height on
        // wide screens, otherwise the width. A screen of 1920 by 1080 becomes about 1333 by 750
        // units.
        if (canvas) canvas->match = isWide ? 1 : 0;
        if (canvas) canvas->design = {750, 750};
    }
    // Room for two cards beside each other, or for one.
    for (const auto& page : pages) page->SetWidth(isWide ? 1488 : 774);
}

// --- Dialogs ---------------------------------------------------------------------------------------

void WidgetShow::ShowMessage() {
    MessageBox::ShowMessageBox("Delete this picture?", "It will be gone from all your devices.",
                               "Delete", "Keep it")
        ->Open();
}

void WidgetShow::ShowNotice() {
    MessageBoxContent content;
    content.title = "New looks are here";
    content.description = "Try the spring wardrobe with your friends.";
    content.linkButton = "Show me";
    content.okButton = "OK";
    content.showCloseButton = true;
    content.dontShowAgainKey = "widgets";
    // Takes back an earlier "don't show again" for this key, so that the notice can be shown each
    // time. It has to come before the box is made.
    MessageBox::SetCanShow(content.dontShowAgainKey, true);
    MessageBox::ShowMessageBox(content)->Open();
}

void WidgetShow::ShowChoices() {
    // One item for each state: ordinary, selected and disabled. The disabled one also gets a paler
    // text colour.
    std::vector<ActionSheetItem> items(3);
    items[0].title = "Take a picture";
    items[1].title = "Choose one";
    items[1].isSelected = true;
    items[2].title = "No pictures left";
    items[2].enabled = false;
    items[2].textColor = {0.7F, 0.72F, 0.78F, 1};
    ActionSheet::Show(items, true)->Open();
}

void WidgetShow::ShowInput() {
    TemplateFactory::Instantiate<InputBox>()->InitValue("My song").Open();
}

void WidgetShow::ShowProgress() {
    auto* box = TemplateFactory::Instantiate<ProgressBox>();
    box->InitValue("Taking the sound", "From your video", "Keep the application open").Open();
    QuveloTween::Tween(
        [box = engine::Ref(*box)](float progress) {
            if (!box) return;
            box->UpdateProgress(progress);
            // The last step closes the box; nothing else in this method does.
            if (progress >= 1) box->Close();
        },
        4);
}

void WidgetShow::ShowTowns() {
    auto& selector = *TemplateFactory::Instantiate<DictionarySelectorController>();
    selector.Title = "Pick a town";
    for (std::string town : {"Seoul", "Busan", "Tokyo", "Berlin", "Lagos", "Lima"}) {
        // The number is just the length of the name, which gives the rows differing text: "Seoul"
        // has 5 rooms and "Berlin" 6.
        selector.Data[town] = std::to_string(town.size()) + " rooms are open";
    }
    selector.Open();
}

void WidgetShow::ShowToasts() {
    constexpr std::pair<Toast::Type, const char*> toasts[] = {
        {Toast::Type::Info, "Your friends can see you"},
        {Toast::Type::Success, "The picture was saved"},
        {Toast::Type::Warning, "There is little room left on your phone"},
        {Toast::Type::Error, "There is no connection"}};
    // One after the other: they don't queue.
    double delay = 0;
    for (auto [type, message] : toasts) {
        // The delays add up to 0, 2.6, 5.2 and 7.8 seconds. All four are scheduled at once, with
        // this object as their owner.
        engine::After(*this, delay, [type, message] { Toast::Show(type, message); });
        delay += 2.6;
    }
}

void WidgetShow::ShowSaving() { ProgressToast::Show("Saving", 3); }
void WidgetShow::ShowInvitation() {
    InviteToast::ShowInvite("", "Mina wants to play Sky Race with you", 9.5F);
}
void WidgetShow::ShowLoading() {
    Loading::ShowLoading("widgets");
    // Hides by the same key it was shown with; the two must stay equal.
    engine::After(*this, 2, [] { Loading::HideLoading("widgets"); });
}

// --- Lists -----------------------------------------------------------------------------------------

void SampleList::OnStart() {
    // An assigned view comes first; otherwise a MultiCollectionView on the same object is looked
    // for.
    if (view) {
        view->SetDelegate(this);
        // Without lengths the view isn't given a size delegate. GetCellViewSize divides by their
        // number, so it must not be asked when there are none.
        if (!lengths.empty()) view->SetCellViewSizeDelegate(this);
    } else if (auto* columns = Object().Get<Quvelo::UI::MultiCollectionView>()) {
        columns->SetDelegate(this);
    }
}

CollectionViewCell* SampleList::GetCellView(CollectionViewBase& scroller, int dataIndex, int) {
    // The kinds take turns: with three cells, row index 4 uses cells[1]. At least one cell must be
    // assigned, or the remainder would divide by zero.
    CollectionViewCell* cell = scroller.GetCellView(*cells[size_t(dataIndex) % cells.size()]);
    if (!cell) return nullptr;
    // Rows count from 1 and thousands are separated, so index 1233 reads "Row 1,234".
    std::string name = "Row " + engine::Format("{0:#,0}", dataIndex + 1);
    // The data's type has to fit the kind of cell: a list of texts, a pair of icon path and text,
    // or a single string. A new kind that needs other data needs a branch of its own.
    if (dynamic_cast<TextsCollectionViewCell*>(cell)) {
        cell->SetData(std::vector<std::string>{name, "of three kinds"});
    } else if (dynamic_cast<ImageTextCollectionViewCell*>(cell)) {
        cell->SetData(std::pair<std::string, std::string>("icons/success", name));
    } else {
        cell->SetData(name);
    }
    return cell;
}

float SampleList::GetCellViewSize(CollectionViewBase&, int dataIndex) {
    // Lengths repeat independently of the cells: with two lengths, row index 5 gets the second.
    return lengths[size_t(dataIndex) % lengths.size()];
}

// --- Pages -----------------------------------------------------------------------------------------

void SamplePageView::RefreshView() {
    constexpr engine::Color colors[] = {{1, 0.54F, 0.48F, 1},
                                        {0.44F, 0.55F, 0.96F, 1},
                                        {0.3F, 0.72F, 0.58F, 1},
                                        {0.95F, 0.67F, 0.3F, 1},
                                        {0.62F, 0.47F, 0.88F, 1}};
    // A page without data counts as page 0 and reads "Page 1".
    int page = Data().value_or(0);
    if (text) text->text = "Page " + std::to_string(page + 1);
    // Pages beyond the table start over: page 7 gets colors[2]. Adding the size first makes page
    // -1 wrap round to 4, the last colour, instead of an index taken from a huge unsigned number.
    if (ground) ground->color = colors[(size_t(page) + std::size(colors)) % std::size(colors)];
}
