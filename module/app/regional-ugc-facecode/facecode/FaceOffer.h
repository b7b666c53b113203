#pragma once

#include <functional>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "module/QUVELO.API/catalogue/QuveloContent.h"
#include "module/app/home/games/CreditBox.h"
#include "module/app/regional-ugc-facecode/facecode/DovServiceManager.h"

namespace QuveloHesparo {

/// A face that the user may take: all that it consists of, or it isn't there yet.
struct FaceOffer {
    std::string faceCode;
    FaceCodeData face;
    /// The user's own with that face.
    Quvelo::QuveloMetadata avatar;
    std::vector<QuveloContent> items;
    /// Ids; what isn't ticked is neither worn nor bought.
    std::set<std::string> ticked;

    /// Looks it up unless it is known. Error code 0: try again; else there is no such face.
    static engine::RoutineOf<engine::Result<FaceOffer>> Load(std::string faceCode,
                                                             std::optional<FaceCodeData> face = {});

    /// With the face, without what isn't ticked.
    Quvelo::QuveloMetadata On(const Quvelo::QuveloMetadata& look) const;
    Quvelo::QuveloMetadata Worn() const { return On(avatar); }
    /// Ticked, and not yet the user's.
    std::vector<QuveloContent> Missing() const;
    /// How many of these cost something, and what.
    int BuyCount() const;
    Credits Price() const;
};

/// What stands between a tap on "save" and the new face. Each step waits for a good answer of the one before it.
struct FaceSaving {
    enum class End : uint8_t {
        Saved,
        Cancelled,
        UsedUp,
        Full,
        NoCoins,
        NoVokks,
        Unanswered,
        /// Its clothes are the user's, the face isn't.
        OnlyBought,
        Failed
    };
    struct Consent {
        bool agrees = false;
        /// Keeps the present face in the user's list.
        bool keepsOldFace = false;
    };

    /// Creators need room in their list.
    bool isCreator = false;
    std::function<engine::RoutineOf<Consent>()> ask;
    /// The present face couldn't be kept: whether to go on.
    std::function<engine::RoutineOf<bool>()> askToGoOn;

    /// What was bought stays the user's, whatever comes afterwards.
    engine::RoutineOf<End> Save(FaceOffer offer);
};

}  // namespace QuveloHesparo
