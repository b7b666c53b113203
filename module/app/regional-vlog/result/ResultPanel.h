#pragma once

#include <string>

#include "engine/base/Key.h"
#include "engine/scene/Component.h"
#include "engine/scene/Routine.h"
#include "engine/ui/Button.h"
#include "module/app/regional-vlog/film/FilmStage.h"

namespace QuveloHesparo {

class VlogResultController;

/// A part of the editor with tools of its own; its object is switched on while it is open. One is open at a time.
class ResultPanel : public engine::Component {
public:
    /// The film is there.
    virtual void OnFilm() {}
    virtual void OnOpen() {}
    /// Changes that are neither confirmed nor taken back.
    virtual bool HasEdits() const { return false; }
    /// False: it stays open.
    virtual engine::RoutineOf<bool> OnConfirm() { co_return true; }
    virtual engine::RoutineOf<bool> OnCancel() { co_return true; }

protected:
    VlogResultController& Editor() const;
    FilmStage& Film() const;
    /// What can't be used is pale.
    static void Enable(engine::Button& button, bool isUsable);
    void TellEdit(const std::string& button) const;
    /// False: the user would rather stay.
    static engine::RoutineOf<bool> AskToLeave();
    /// A hint, for a while and only so many times in all. It waits for toasts and for the hint before it.
    void ShowTip(const engine::Ref<engine::SceneObject>& tip, engine::Key key, int times,
                 float seconds);

private:
    engine::Routine TipInTurn(engine::Ref<engine::SceneObject> tip, engine::Key key, int times,
                              float seconds);
};

}  // namespace QuveloHesparo
