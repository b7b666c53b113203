#pragma once

#include "module/QUVELO.API/catalogue/QuveloBoothContent.h"
#include "module/app/home/cards/QuveloCardModelCollectionViewCell.h"

/// What a booth advertises: a picture that leads somewhere, until the user closes it.
class BoothBanner : public QuveloCardModelCollectionViewCell {
public:
    /// Hidden when the booth has none that is valid now.
    void ShowFor(const QuveloBoothContent& booth);

    // Its buttons.
    void Follow();
    void Hide();

private:
    engine::Json event_;
};
