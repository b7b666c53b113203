/*
 * Shows one of three states: nothing for an empty badge, the dot for one that starts with '$', and
 * otherwise the picture loaded from the badge as its address.
 */
#include "module/app/widgets/ContentBadge.h"

#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"

ENGINE_COMPONENT(ContentBadge, "ContentBadge", dot, picture)

void ContentBadge::Show(const std::string& badge) const {
    Object().SetActive(!badge.empty());
    bool hasPicture = !badge.empty() && !badge.starts_with('$');
    dot->SetActive(!hasPicture);
    picture->Object().SetActive(hasPicture);
    const engine::Color32 nothing(0, 0, 0, 0);
    if (hasPicture) TextureDownloaderExtensions::SetTextureFromUrl(*picture, badge, nothing);
}
