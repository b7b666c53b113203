#pragma once

#include <array>
#include <string>
#include <vector>

#include "engine/scene/Routine.h"
#include "module/QUVELO.API/catalogue/QuveloContent.h"
#include "module/app/widgets/WhyEmpty.h"

namespace QuveloWorld {

/// What a list of gestures shows.
enum class VIEW_OPTION : int32_t {
    ALL = 0,
    POSE = 1,
    GREETING = 2,
    DANCING = 3,
    AFFIRMATION = 4,
    DENIAL = 5,
    ETC = 6,
    POSE_ALL = 10
};

/// The gestures and poses that the user may play, and the favourites among them.
class GestureLists {
public:
    /// Their kind is also that of their quick slots.
    enum class Kind : uint8_t { Gesture, Pose, Selfie };
    struct Entry {
        QuveloContent content;
        Kind kind{};
        /// Higher for later ones; 0: it is none.
        size_t favorite = 0;

        bool operator==(const Entry& other) const {
            return content.id == other.content.id && favorite == other.favorite;
        }
    };
    /// So many are seen beside each other at most.
    static constexpr size_t mostFavorites = 10;

    /// Asks the catalogue. Until then there are those of the last time.
    engine::Routine Load();
    /// Whether all of it could be asked.
    Arrival HowFar() const { return arrival_; }
    /// The latest favourites first, what is promoted before all else.
    std::vector<Entry> Get(bool isSelfie, VIEW_OPTION option) const;
    const Entry* Find(const std::string& id) const;

    /// Whether it is the user's to play: what he only tries out isn't.
    static bool CheckHasItem(const QuveloContent& content);

    /// False when there are too many already.
    bool SetFavorite(const std::string& id, bool isFavorite);

private:
    static constexpr size_t kinds = 3;

    void MarkFavorites();

    /// The newest first.
    std::vector<Entry> entries_;
    Arrival arrival_ = Arrival::Waits;
    /// In the order in which they were added, also those that aren't to be had at present.
    std::array<std::vector<std::string>, kinds> favorites_;
};

}  // namespace QuveloWorld
