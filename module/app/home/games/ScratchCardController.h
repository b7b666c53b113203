#pragma once

#include "module/QUVELO.GUI/widgets/ScratchCard.h"
#include "module/app/home/games/CreditBox.h"
#include "module/app/home/games/ScratchButton.h"
#include "module/app/popup/Popup.h"
#include "module/app/world-network/lobby/OnlineStatusScope.h"

/// A scratch card. The service has decided how it ends; it is played when the first field is opened. True when it was
/// played to its end.
class ScratchCardController : public PopupBase<bool> {
public:
    std::string scratchCardId;
    /// The service has played it: also when the screen closes before, or without the end.
    std::function<void()> onPlayed;

    // --- Two fields that are rubbed off

    engine::Ref<engine::SceneObject> plainPanel;
    engine::Ref<Quvelo::UI::ScratchCard> mainCard;
    engine::Ref<engine::Picture> mainCover;
    engine::Ref<engine::Graphic> mainBackground;
    engine::Ref<Quvelo::UI::ScratchCard> bonusCard;
    engine::Ref<engine::Picture> bonusCover;
    engine::Ref<engine::Label> bonusAmount;

    // --- Cards that are picked

    engine::Ref<engine::SceneObject> pickPanel;
    engine::Ref<engine::Graphic> pickBackground;
    engine::Ref<engine::Graphic> headerImage;
    engine::Ref<engine::Label> leftText;
    engine::Ref<engine::SceneObject> autoOpenButton;
    engine::Ref<engine::Label> autoOpenPrice;
    /// In the game's colour, if it has one.
    engine::Ref<engine::Graphic> navigationBar;
    std::vector<engine::Ref<ScratchButton>> buttons;
    /// Every other one stands further to the side when they lie in a zigzag.
    std::vector<engine::Ref<engine::SceneObject>> rows;

    /// Opens all that are left, at random.
    void AutoScratchOpen();

    void OnStart() override;
    void OnDestroy() override;

protected:
    /// What it held is told all the same.
    void OnLeave() override;

private:
    using Self = engine::Ref<ScratchCardController>;
    using Result = Quvelo::Services::ScratchResultCase;

    engine::Routine Load();
    void ShowFields();
    void ShowCards();
    void Lock(bool isLocked) const;

    void Pick(ScratchButton& button);
    engine::Routine RunPick(engine::Ref<ScratchButton> button);
    engine::Routine RunAuto();
    engine::RoutineOf<bool> CommitOnceMore();
    engine::Routine EndPicks(Result last);

    /// Plays it, once.
    void Commit();
    static engine::Routine RunCommit(Self self, std::shared_ptr<QuveloScratchModel> game,
                                     bool isAutoOpen, bool isOnceMore,
                                     std::function<void()> onPlayed);
    void EndMain();
    engine::RoutineOf<bool> MayTell();
    engine::Routine ShowPrize();
    engine::Routine ShowBonus();
    engine::RoutineOf<bool> OnceMore();
    void TryClose();
    void Report() const;
    static void ShowError(const std::string& code);

    std::optional<OnlineStatusScope> status_;
    std::shared_ptr<QuveloScratchModel> game_;
    Credits before_;
    std::optional<CreditsHold> hold_;
    /// What the service said to the play.
    enum class Play : uint8_t { None, Asked, Accepted, Refused };
    Play play_ = Play::None;
    bool isAutoOpen_ = false;
    bool isMainDone_ = false;
    bool isBonusDone_ = false;
    bool isOnceMore_ = false;
    bool isPrizeTold_ = false;
    bool isBonusTold_ = false;
    /// A popup tells what was won; the next one waits for it.
    bool isTelling_ = false;
    engine::RoutineHandle pick_;
};
