#pragma once

#include <string>

#include "module/app/regional-ugc-facecode/editor/UGC.h"
#include "module/app/regional-vlog/film/FilmItems.h"
#include "module/app/regional-vlog/film/VlogDataInfo.h"

namespace QuveloHesparo {

/// What can lie on a film, and how the user adds and changes it. Each ends with the new item selected, or with nothing.
struct Track {
    using Ask = void (*)(UGC& editor);

    FilmStage::Layer layer;
    const char* title;
    size_t most;
    Ask add;

    static const Track& Of(FilmStage::Layer layer);

    /// Avatars in one of all booths.
    static void AddFromList(UGC& editor);

    // --- Changes of the selected one; null where there are none

    /// Of avatars that couldn't be loaded.
    static void TryAgain(UGC& editor, VlogDataInfo& clip);
    static void ChangeMembers(UGC& editor);
    static void ChangeOutfits(UGC& editor);
    static void ChangeText(UGC& editor);
    static void ChangePhoto(UGC& editor);
    static void CropPhoto(UGC& editor);

    /// A place for a photo while there is none.
    static FilmPicture& MakePhoto(FilmStage& film, engine::Shared<engine::Texture> photo);
    /// Shows which one is selected.
    static void AddFrame(FilmItem& item);
};

}  // namespace QuveloHesparo
