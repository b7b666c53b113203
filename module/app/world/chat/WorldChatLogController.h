#pragma once

#include "engine/ui/Gesture.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.GUI/lists/CollectionView.h"
#include "module/QUVELO.GUI/motion/QuveloUIAnimation.h"
#include "module/app/room-common/ChatLog.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// A line of the log: who says it, then what.
class WorldChatLogCellView : public Quvelo::UI::CollectionViewCellOf<ChatLog::Line> {
public:
    engine::Ref<engine::Label> text;
    engine::Ref<engine::Gesture> press;
    engine::Color normalNameColor, followingNameColor;
    engine::Color messageColor, joinMessageColor, systemMessageColor;
    engine::Color changeNickMessageColor, treasureMessageColor;

    void OnCreate() override;
    void RefreshCellView() override { Write(*Data()); }
    /// For a row so wide.
    float HeightOf(const WorldChatLog& line, float width);

private:
    void Write(const WorldChatLog& line);
    engine::Color ColorOf(WorldChatLog::MessageColor kind) const;
};

/// The room's log on the screen. It goes on with the newest line, unless the user reads back or holds a line. Whether it
/// is open the user finds again in the next room. It folds away while the user jumps on skis, as the points stand there,
/// and upright while a panel is open, above which the avatar stands in its place.
class WorldChatLogController : public engine::Component,
                               public IBackKeyTaker,
                               public Quvelo::UI::ICollectionViewDelegate,
                               public Quvelo::UI::ICollectionViewCellViewSizeDelegate {
public:
    /// Before the list moves.
    static constexpr int Order = 50;

    engine::Ref<QuveloUIAnimation> panel;
    /// In the panel, as high as the lines need.
    engine::Ref<engine::SceneObject> box;
    engine::Ref<Quvelo::UI::CollectionView> list;
    engine::Ref<WorldChatLogCellView> row;
    /// Opens it; its dot tells of lines that the user hasn't seen.
    engine::Ref<engine::SceneObject> opener;
    engine::Ref<engine::SceneObject> dot;

    /// Tells how lines are reported. There is room for it once there are some.
    engine::Ref<engine::SceneObject> reportButton;
    /// Stands on the panel's lower edge instead of hanging from the upper one.
    bool growsUp = false;

    void Open() { SetOpen(true); }
    void Close() { SetOpen(false); }
    void OnClickReportUser();
    bool OnBackKeyDown() override;

    void OnCreate() override;
    void OnStart() override;
    void OnLateFrame() override;

    int GetNumberOfCells(Quvelo::UI::CollectionViewBase& view) override;
    Quvelo::UI::CollectionViewCell* GetCellView(Quvelo::UI::CollectionViewBase& view, int place,
                                                int cell) override;
    float GetCellViewSize(Quvelo::UI::CollectionViewBase& view, int place) override;

private:
    void SetOpen(bool isOpen);
    void Fold(bool folds);
    void Turn(bool isOpen);
    void PlaceOpener() const;
    /// What comes to the screen's upper edge may have pushed it down.
    float Lower() const;
    /// Whether the window has changed.
    bool Fit();
    /// Of so much height what shows whole lines only, the newest ones.
    float WholeLines(float room);
    bool IsHeld() const;
    void Show();

    engine::Ref<ChatLog> log_;
    size_t count_ = 0;
    bool isOpen_ = true;
    bool isFolded_ = false;
    bool isUpright_ = false;
    bool hasNews_ = true;
    /// Also from where the user reads.
    bool goesToEnd_ = false;
};

/// Lines have come or gone: it stands at its end, unless the user is moving it or reads back. `goesToEnd`: he reads no
/// longer.
void ShowNews(Quvelo::UI::CollectionView& lines, bool goesToEnd = false);

}  // namespace QuveloWorld
