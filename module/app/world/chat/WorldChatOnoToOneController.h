#pragma once

#include "engine/graphics/RenderTarget.h"
#include "engine/ui/Gesture.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.GUI/lists/CollectionView.h"
#include "module/app/world/chat/PrivateChat.h"
#include "module/app/world/screen/WorldSystemPopup.h"

namespace QuveloWorld {

/// A message in its bubble, or news.
class WorldChatOneToOneMessageView : public Quvelo::UI::CollectionViewCellOf<PrivateChat::Line> {
public:
    engine::Ref<engine::Label> messageText, timeText;
    /// Around the text, as wide as it needs.
    engine::Ref<engine::SceneObject> background;
    /// Null where nobody reports.
    engine::Ref<engine::Gesture> press;
    float widest = 400;

    void OnCreate() override;
    void RefreshCellView() override;
    float HeightOf(const PrivateChat::Message& message);
};

/// The private talk: only the two are seen, and what they say.
class WorldChatOnoToOneController : public WorldBasePopup,
                                    public Quvelo::UI::ICollectionViewDelegate,
                                    public Quvelo::UI::ICollectionViewCellViewSizeDelegate {
public:
    engine::Ref<engine::Label> targetNameText;
    /// Seen while the partner speaks.
    engine::Ref<engine::SceneObject> voiceIcon;
    engine::Ref<Quvelo::UI::CollectionView> collectionView;
    engine::Ref<WorldChatOneToOneMessageView> targetCell, myCell, systemCell;

    /// Asks first. The talk ends when the room says so.
    void OnCancel() override { Start(Leave()); }
    void OnClickReport();
    bool OnBackKeyDown() override;

    void OnStart() override;
    void OnLateFrame() override;

    int GetNumberOfCells(Quvelo::UI::CollectionViewBase& view) override;
    Quvelo::UI::CollectionViewCell* GetCellView(Quvelo::UI::CollectionViewBase& view, int place,
                                                int cell) override;
    float GetCellViewSize(Quvelo::UI::CollectionViewBase& view, int place) override;

private:
    WorldChatOneToOneMessageView& CellOf(const PrivateChat::Message& message) const;
    void HearPartner();
    /// The last lines stay above the keyboard, unless the user reads earlier ones, and the first ones below toasts.
    void MakeRoom();
    engine::Routine Leave();
    engine::Routine OfferVoice(std::string partner);
    /// What it asks goes with it.
    End Ask(WorldSystemPopup::Content content);

    engine::Ref<PrivateChat> chat_;
    /// How far down toasts and questions reach, in pixels.
    float depth_ = 0;
};

}  // namespace QuveloWorld
