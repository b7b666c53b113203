#pragma once

#include <functional>
#include <vector>

#include "engine/scene/Routine.h"
#include "engine/ui/Label.h"
#include "module/app/room-common/Hovering.h"

namespace QuveloWorld {

/// A small show over somebody's head, which ends by itself.
class FunActionObject : public VezeZurozu::Net::Hovering {
public:
    /// For those that show a number.
    virtual int GetRandomValue() const { return 0; }
    /// `completed`: it has been seen to its point.
    void ShowObject(int value, std::function<void()> completed);

protected:
    virtual engine::Routine Play(int value) = 0;
    void CompleteAction();

private:
    std::function<void()> completed_;
};

/// Rolls a number, one digit after the other.
class SlotObject : public FunActionObject {
public:
    /// The units last.
    std::vector<engine::Ref<engine::Label>> slots;
    /// Seen with the result.
    engine::Ref<engine::SceneObject> result;

    int MaxValue() const;
    int GetRandomValue() const override;
    static int DigitOf(int number, size_t place);

protected:
    engine::Routine Play(int value) override;
};

/// Counts down and goes off.
class CountBomb : public FunActionObject {
public:
    int totalCount = 60;
    engine::Ref<engine::Label> countLabel;
    engine::Ref<engine::SceneObject> bomb;
    engine::Ref<engine::SceneObject> bang;

protected:
    engine::Routine Play(int value) override;
};

}  // namespace QuveloWorld
