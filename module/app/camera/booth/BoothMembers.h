#pragma once

#include <optional>
#include <vector>

#include "engine/scene/Routine.h"
#include "module/QUVELO.API/catalogue/QuveloBoothContent.h"
#include "module/QUVELO.API/catalogue/QuveloPhotoBoothCharacters.h"

class RoundedRectangle;
namespace engine {
class Label;
}

/// Who takes part in a booth.
struct BoothMembers {
    using Characters = std::vector<QuveloPhotoBoothCharacter>;

    /// How the shell asks: for another booth, or for other members of one that is there.
    enum class Question : uint8_t { NewBooth, OtherMembers, OnlyMine };

    /// The user chooses; none when he cancels.
    static engine::RoutineOf<std::optional<Characters>> Ask(QuveloBoothContent booth,
                                                            Characters present, Question question);
    /// As the shell proposes; the user alone if it proposes nobody, or says nothing for 10 s.
    static engine::RoutineOf<Characters> Propose(int count);
    static QuveloPhotoBoothCharacter Me();
    /// On a button: how many there are, and the first one's photo. Without one, what lies behind it is seen.
    static void Show(const Characters& members, engine::Label& count, RoundedRectangle& photo);
};
