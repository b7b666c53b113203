#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "module/QUVELO.API/catalogue/QuveloBoothContents.h"
#include "module/QUVELO.API/catalogue/QuveloCharacterCoordi.h"
#include "module/QUVELO.API/catalogue/QuveloPhotoBoothCharacters.h"
#include "module/QUVELO.Renderer/QuveloRenderer.h"

namespace QuveloHesparo {

/// What fills a slot for avatars.
struct VlogChoice {
    QuveloBoothContents::Booth booth;
    /// They repeat when the booth has more places. Nobody: the user.
    std::vector<QuveloPhotoBoothCharacter> characters;
    /// By place, over what the user's own avatar wears now.
    std::map<int32_t, QuveloCharacterCoordiModel> outfits;
    /// The lens of the booth's camera.
    float lensScale = 1;
    engine::Vector2 lensOffset;
    /// What the user has chosen, for statistics: another booth brings other members by itself.
    struct Changes {
        bool booth = false;
        bool members = false;
        bool outfits = false;
    } changes;

    /// Photos keep their pose.
    bool HasMotion() const;
    /// Whoever stands in that place. Null: the user.
    const QuveloPhotoBoothCharacter* At(int32_t place) const;
    /// Avatars that are the same, in the same booth and clothes.
    bool LooksLike(const VlogChoice& other) const;
};

/// Films avatars in booths, in the background.
class VlogBoothRenderer {
public:
    static engine::Answer<std::shared_ptr<Quvelo::QuveloRendering>> RenderBooth(VlogChoice choice);

    /// Only then there are outfits. True for nobody.
    static bool HasOwnAvatar(const std::vector<QuveloPhotoBoothCharacter>& characters);
    /// An outfit with things leaves nothing of the former clothes; one with colours only changes these.
    static Quvelo::QuveloMetadata ModifyMetadata(const Quvelo::QuveloMetadata& avatar,
                                                 const QuveloCharacterCoordiDetail& outfit,
                                                 const std::vector<QuveloContent>& items);
};

}  // namespace QuveloHesparo
