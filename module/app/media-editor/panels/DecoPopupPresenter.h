#pragma once

#include <algorithm>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/Json.h"
#include "module/QUVELO.API/catalogue/QuveloContent.h"
#include "module/QUVELO.Assets/QuveloAssetRequest.h"
#include "module/QUVELO.GUI/lists/CollectionView.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/media-editor/decoration/DecoItem.h"
#include "module/app/popup/ArPopupBase.h"
#include "module/app/widgets/KeywordCollectionView.h"

/// A popup that adds something to the picture or changes it. It stands over the camera or an editor, and knows neither:
/// only controllers. What it changes is seen at once, and goes back when it is cancelled.
class DecoPopup {
public:
    virtual ~DecoPopup() = default;

    /// Whether the user has applied something.
    bool HasResult() const { return hasResult_; }
    /// A tap on what is listed.
    virtual void OnSelectContent(Quvelo::UI::CollectionViewCell* cell) = 0;
    /// What the service says under "properties/"; missing when it can't be had.
    static engine::RoutineOf<engine::Json> FetchProperty(std::string name);

protected:
    using Asset = QuveloAssetRequest::RequestResult;
    using CatalogueContent = std::shared_ptr<const QuveloContent>;

    /// By an advert, if it isn't free by now and the user wants to watch one. Null: it is still locked.
    static engine::RoutineOf<CatalogueContent> Unlock(CatalogueContent locked);
    /// Empty for an empty path; none when it can't be had.
    static engine::RoutineOf<std::optional<Asset>> Fetch(std::string path,
                                                         QuveloAssetRequest::AssetType type,
                                                         DecoModel::DecoType use);
    static void MarkSeen(DecoModel::DecoType type);

    /// Keywords of the catalogue and what their tabs are called, in the service's order. Without any, all of the type.
    static engine::RoutineOf<std::vector<std::pair<std::string, std::string>>> FetchTabs(
        std::string property, DecoModel::DecoType type);
    static engine::RoutineOf<std::vector<CatalogueContent>> FindCatalogue(std::string keyword);
    static bool IsNew(DecoModel::DecoType type, const std::string& label, int64_t startDate);
    static void MarkTabSeen(DecoModel::DecoType type, const std::string& label);

    /// What was only tried is no change of the picture.
    void OnTryingBegins();
    void OnTryingEnds() const;

    bool hasResult_ = false;

private:
    bool wasChanged_ = false;
};

/// T: what is listed. R: what it gives, R{} for nothing.
template <typename T, typename R = std::shared_ptr<const T>>
class DecoPopupPresenter : public ArPopupBase<R>,
                           public DecoPopup,
                           public Quvelo::UI::ICollectionViewDelegate {
public:
    using Content = std::shared_ptr<const T>;

    // Of the template.

    DecoModel::DecoType decoType = DecoModel::DecoType::None;
    QuveloAssetRequest::AssetType assetType = QuveloAssetRequest::AssetType::Texture;
    engine::Ref<Quvelo::UI::CollectionView> collectionView;
    engine::Ref<Quvelo::UI::CollectionViewCell> cellTemplate;

    /// What is listed now.
    std::vector<Content> Contents;
    void RefreshCells() {
        if (collectionView) collectionView->ReloadData();
    }

    void OnSelectContent(Quvelo::UI::CollectionViewCell* cell) override {
        auto* tapped = dynamic_cast<Quvelo::UI::CollectionViewCellOf<Content>*>(cell);
        if (!tapped || !tapped->Data()) return;
        if (collectionView) collectionView->SetSelectedIndex(tapped->dataIndex);
        this->Start(FetchAndApply(engine::Ref(*this), tapped->Data(), ++taps_));
    }
    /// Keeps what was changed.
    virtual void Save() { Close(); }
    /// Takes it back.
    virtual void Cancel() { Close(); }

    using ArPopupBase<R>::Close;
    void Close(R result) override {
        hasResult_ = result != R{};
        ArPopupBase<R>::Close(std::move(result));
    }

    int GetNumberOfCells(Quvelo::UI::CollectionViewBase& /*scroller*/) override {
        return int(Contents.size());
    }
    Quvelo::UI::CollectionViewCell* GetCellView(Quvelo::UI::CollectionViewBase& scroller,
                                                int dataIndex, int /*cellIndex*/) override {
        auto* cell = cellTemplate ? scroller.GetCellView(*cellTemplate) : nullptr;
        if (!cell) return nullptr;
        cell->SetData(std::any(Contents[size_t(dataIndex)]));
        cell->Object().SetActive(true);
        return cell;
    }

protected:
    /// It has changed, wherever it is listed.
    virtual void Replace(const Content& content) { Replace(content, Contents); }
    static void Replace(const Content& content, std::vector<Content>& in) {
        std::ranges::replace(in, content->id, content,
                             [](const Content& each) { return each->id; });
    }
    /// Of several taps only the last one comes here. The asset is empty for what has none.
    virtual void Apply(const Content& content, const Asset& asset) = 0;

    /// The id of what is on the picture, where a new one takes its place; none where things are added.
    virtual std::optional<std::string> PresentId() const { return {}; }
    /// That is the chosen one, also when a tap has come to nothing.
    void ShowPresent(bool scrollTo = false) {
        // The picture may have gone with its screen.
        auto id = this->IsClosing() ? std::nullopt : PresentId();
        if (!id || !collectionView) return;
        auto present =
            std::ranges::find(Contents, *id, [](const Content& each) { return each->id; });
        int index = present == Contents.end() ? -1 : int(present - Contents.begin());
        collectionView->SetSelectedIndex(index);
        if (scrollTo && index >= 0) collectionView->JumpToDataIndex(index);
    }

    void OnOpened() override {
        ArPopupBase<R>::OnOpened();
        OnTryingBegins();
        MarkSeen(decoType);
        if (collectionView) collectionView->SetDelegate(this);
    }
    void OnClosing() override {
        OnTryingEnds();
        ArPopupBase<R>::OnClosing();
    }
    void OnBackKeyDown() override {
        if (this->IsTouchable()) Cancel();
    }

private:
    static engine::Routine FetchAndApply(engine::Ref<DecoPopupPresenter> self, Content content,
                                         int tap) {
        std::optional<Asset> asset = Asset();
        if constexpr (std::is_same_v<T, QuveloContent>) {
            if (content->isLock && !content->unlock) {
                content = co_await Unlock(content);
                if (!self) co_return;
                if (!content) co_return self->ShowPresent();
                self->Replace(content);
                // It stays in sight.
                if (self->collectionView) self->collectionView->Resize(true);
            }
            Loading::LoadingScope overlay;
            asset = co_await Fetch(content->path, self->assetType, self->decoType);
        }
        if (!self || self->IsClosing() || tap != self->taps_) co_return;
        if (!asset) co_return self->ShowPresent();
        self->Apply(content, *asset);
    }

    int taps_ = 0;
};

/// With tabs, which the service lists.
template <typename T, typename R = std::shared_ptr<const T>>
class DecoPopupTabPresenter : public DecoPopupPresenter<T, R> {
public:
    struct Tab {
        std::string label;
        std::string keyword;
        std::vector<std::shared_ptr<const T>> contents;
        /// Something came since it was last chosen.
        bool isNew = false;
    };

    /// Where the service lists them.
    std::string keyOfProperty;
    engine::Ref<KeywordCollectionView> keywordTab;

    void SelectTab(int index) {
        if (this->collectionView) this->collectionView->SetSelectedIndex(-1);
        if (index < 0 || index >= int(tabs_.size())) return;
        Tab& tab = tabs_[size_t(index)];
        if (std::exchange(tab.isNew, false)) this->MarkTabSeen(this->decoType, tab.label);
        this->Contents = tab.contents;
        this->RefreshCells();
        this->ShowPresent();
    }

protected:
    /// What a keyword stands for.
    virtual engine::RoutineOf<std::vector<std::shared_ptr<const T>>> FindContents(
        std::string keyword) {
        if constexpr (std::is_same_v<T, QuveloContent>) return this->FindCatalogue(keyword);
        throw std::logic_error("nobody says what is listed");
    }
    static int64_t StartOf(const QuveloContent& content) { return content.startDate; }
    static int64_t StartOf(const auto& booth) {
        return booth.content ? booth.content->startDate : 0;
    }

    virtual engine::RoutineOf<std::vector<Tab>> InitializeTabs() {
        std::vector<Tab> tabs;
        for (auto& [keyword, label] : co_await this->FetchTabs(keyOfProperty, this->decoType)) {
            auto contents = co_await FindContents(keyword);
            bool isNew =
                !contents.empty() && this->IsNew(this->decoType, label, StartOf(*contents.front()));
            tabs.push_back({label, keyword, std::move(contents), isNew});
        }
        co_return tabs;
    }
    void Replace(const std::shared_ptr<const T>& content) override {
        DecoPopupPresenter<T, R>::Replace(content);
        for (Tab& tab : tabs_) DecoPopupPresenter<T, R>::Replace(content, tab.contents);
    }
    /// The tabs are there, if there are any.
    virtual void OnTabs() {}

    void OnOpened() override {
        DecoPopupPresenter<T, R>::OnOpened();
        this->Start(LoadTabs(engine::Ref(*this)));
    }

    std::vector<Tab> tabs_;

private:
    static engine::Routine LoadTabs(engine::Ref<DecoPopupTabPresenter> self) {
        Loading::LoadingScope overlay("InitializeTabs");
        self->tabs_ = co_await self->InitializeTabs();
        std::vector<std::string> labels;
        std::vector<bool> isNew;
        for (const Tab& tab : self->tabs_) {
            labels.push_back(tab.label);
            isNew.push_back(tab.isNew);
        }
        if (KeywordCollectionView* bar = self->keywordTab.Get()) {
            bar->Object().SetActive(labels.size() > 1);
            bar->SetKeywords(std::move(labels), std::move(isNew));
            bar->SelectedIndexChanged.Add(*self,
                                          [self, bar] { self->SelectTab(bar->SelectedIndex()); });
            bar->SetSelectedIndex(self->tabs_.empty() ? -1 : 0);
        } else {
            self->SelectTab(0);
        }
        self->OnTabs();
    }
};
