#pragma once

#include "engine/base/Event.h"
#include "engine/ui/ScrollView.h"

/// Comes when the reader turns back up a long list, and takes the list to its top; with a list around that one,
/// both.
class ScrollTopButton : public engine::Component {
public:
    /// The nearest one above unless set.
    engine::Ref<engine::ScrollView> scrollView;
    /// Once, when all lists have arrived.
    engine::Event<> OnScrollTopCompleteEvent;

    void ScrollToTop();
    void OnStart() override;

private:
    /// One of the two lists.
    struct Followed {
        engine::Ref<engine::ScrollView> view;
        float place = 0;
        float position = 0;
        bool isMovingUp = false;
    };
    void Follow(Followed& list);
    void OnScrolled(Followed& list);
    bool Fits() const;
    void RunToTop(const Followed& list, float delay, bool isLast);

    Followed list_;
    Followed parent_;
    float accumulated_ = 0;
};
