#pragma once

#include <climits>
#include <optional>

#include "engine/base/Event.h"
#include "engine/ui/Pointer.h"
#include "engine/ui/ScrollView.h"

/// A page of a pager. It is bound to other items as pages turn.
class SwipeablePageViewBase : public engine::Component {
public:
    int DataIndex = INT_MIN;
    bool isActived = false;
    virtual void OnActive() { isActived = true; }
    virtual void OnDeactive() { isActived = false; }
    virtual void RefreshView() {}
};

template <typename T>
class SwipeablePageView : public SwipeablePageViewBase {
public:
    const std::optional<T>& Data() const { return data_; }
    void SetData(T value) {
        if (data_ == value) return;
        data_ = std::move(value);
        RefreshView();
    }

private:
    std::optional<T> data_;
};

/// Shows one page of a row or column and turns them with the finger. Three or four views serve any number.
class SwipeablePageBase : public engine::Component, public engine::PointerListener {
public:
    enum class Axis : int32_t { Horizontal, Vertical };
    engine::Ref<SwipeablePageViewBase> swipePageViewTemplate;
    Axis direction = Axis::Vertical;
    /// Seconds for a whole page.
    float autoPagingDuration = 0.3F;
    /// Kept free at both ends, where the neighbours are seen.
    float padding = 0;
    /// Without a flick a page turns from this share of it on.
    float turnsFrom = 0.3F;
    bool loop = false;
    /// No pulling where there is no page.
    bool clampScroll = false;
    engine::Event<SwipeablePageViewBase&, int> activePageChanged;
    engine::Event<const engine::PointerEvent&> pageChange;

    SwipeablePageViewBase* ActivePage() const { return active_.Get(); }
    int CurrentPageIndex() const { return current_; }
    virtual void SetCurrentPageIndex(int index);
    /// The last valid one.
    int MaxIndex();
    float Itemsize() const;

    virtual void UpdateContents(bool force);
    virtual void UpdateLayout();
    virtual void ReloadData();
    void ForceReloadData() { UpdateContents(true); }
    void NextPage() { Turn(true); }
    void PrevPage() { Turn(false); }

    void OnCreate() override;
    void OnStart() override;
    void OnFrame() override;
    void OnLateFrame() override;
    int PointerKinds() const override { return Drags; }
    void OnDragBegin(const engine::PointerEvent& event) override;
    void OnDrag(const engine::PointerEvent& event) override;
    void OnDragEnd(const engine::PointerEvent& event) override;

protected:
    /// False from some index on.
    virtual bool IsValidIndex(int /*index*/) { return true; }
    /// Gives the view the item of an index, which may lie outside of the sequence.
    virtual void Bind(SwipeablePageViewBase& view, int index) = 0;
    /// Whether a finger that moved so far (design units) in so many seconds turns the page, however short its way.
    virtual bool IsFlick(float way, double seconds) const {
        return seconds < 0.1 && way > 0.1F * Itemsize();
    }
    virtual void OnActivePageChanged() { activePageChanged.Raise(*active_, current_); }

private:
    using View = engine::Ref<SwipeablePageViewBase>;
    View Make(const char* name);
    bool IsVertical() const { return direction == Axis::Vertical; }
    bool SetDataIndex(const View& view, int index, bool force);
    void Place(const View& view, int slot);
    bool Yields(const engine::PointerEvent& event) const;
    engine::Vector2 PointOf(engine::ScreenPoint finger) const;
    float DragOf(const engine::PointerEvent& event);
    bool IsNext(float drag) const { return IsVertical() ? drag > 0 : drag < 0; }
    void EnsureNextPage(bool isNext, float drag);
    void ShowExtra(bool isNext);
    void Settle(float to, float time);
    void Turn(bool isNext);
    void Shift(bool isNext);
    void Rest();

    View prev_;
    View active_;
    View next_;
    View extra_;
    engine::Ref<engine::ScrollView> parentScrollView_;
    /// In pages.
    float offset_ = 0;
    /// In the pager's own space.
    engine::Vector2 downPosition_;
    /// The one that pulls the page. What the others do is for the list around it.
    static constexpr int None = -1;
    int finger_ = None;
    bool autoPaging_ = false;
    double settlingSince_ = 0;
    float settlingFrom_ = 0;
    float settlingTo_ = 0;
    float settlingTime_ = 0;
    float laidOutSize_ = 0;
    int current_ = 0;
};

template <typename T>
class SwipeablePage : public SwipeablePageBase {
protected:
    virtual T GetData(int index) = 0;
    void Bind(SwipeablePageViewBase& view, int index) override {
        dynamic_cast<SwipeablePageView<T>&>(view).SetData(GetData(index));
    }
};
