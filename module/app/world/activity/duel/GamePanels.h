#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/animation/ClipPlayer.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/app/room-common/Hovering.h"

namespace QuveloWorld {

using VezeZurozu::Net::Hovering;
using VezeZurozu::Net::HoverKind;

/// What hovers over a duellist and moves.
class GamePanel : public Hovering {
public:
    engine::Ref<engine::ClipPlayer> anim;

protected:
    void Play(std::string_view clip) const {
        if (anim) anim->Play(clip);
    }
};

/// How often in a row somebody has won, in the look of one of five grades.
class GameRecordPanelView : public GamePanel {
public:
    // Of the first player, and of the second.
    std::vector<engine::Shared<engine::Texture>> ribbonSprites, frillSprites;
    engine::Ref<engine::Picture> frill, ribbon;
    engine::Ref<engine::Label> numberText, descriptionText;

    /// From 0 on.
    static int Grade(int winCount);
    /// In the look of that many wins; null when there is none.
    static GameRecordPanelView* Create(engine::SceneObject& player, int winCount);

    void ShowRecord(bool isFirst, int winCount);
    void PlayGradeAnimation() const { Play("Game_Panel_WIN"); }
    void PlayCountAnimation() const { Play("Game_Panel_Count"); }
    void PlayGrayscaleAnimation() const { Play("Game_Panel_Grayscale"); }
};

/// Somebody's wins in a row are over.
class GameLosePanelView : public GamePanel {
public:
    static GameLosePanelView* Create(engine::SceneObject& player);
    void PlayLoseAnimation() const { Play("Game_Panel_LOSE"); }
};

/// One over each duellist. It stays for a moment after the duel; another one takes its place.
class GamePanels {
public:
    /// So long the end of a duel is seen.
    static constexpr double seconds = 5.5;

    /// Who has no wins has no panel.
    void ShowRecord(const std::string& user, bool isFirst, int wins);
    /// `before`: wins in a row until now.
    void ShowWin(const std::string& user, bool isFirst, int before, int wins);
    void ShowLoss(const std::string& user, int before);
    void Remove(const std::string& user, double after = 0);
    /// Null for one who has none.
    GamePanel* Of(const std::string& user) const;

private:
    void Replace(const std::string& user, GamePanel* panel);

    std::map<std::string, engine::Ref<GamePanel>> panels_;
};

}  // namespace QuveloWorld
