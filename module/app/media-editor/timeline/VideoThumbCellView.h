/*
 * Hands a cell's texture to its picture on each refresh; the list's base class supplies the data.
 */
#pragma once

#include "engine/ui/Picture.h"
#include "module/QUVELO.GUI/lists/CollectionViewCell.h"

/// One picture of a film's row.
class VideoThumbCellView
    : public Quvelo::UI::CollectionViewCellOf<engine::Shared<engine::Texture>> {
public:
    engine::Ref<engine::Picture> picture;
    void RefreshCellView() override { picture->texture = Data(); }
};
