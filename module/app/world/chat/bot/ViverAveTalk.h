#pragma once

#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/app/room-common/PoolSlot.h"
#include "module/app/world/chat/WorldChatOnoToOneController.h"
#include "module/app/world/chat/bot/BotMessage.h"
#include "module/app/world/chat/bot/BotService.h"
#include "module/app/world/chat/bot/WorldViverAveObjectArea.h"
#include "module/app/world/screen/WorldList.h"

namespace QuveloWorld {

/// A picture card, face up.
class ViverAveMessageImageView : public Quvelo::UI::CollectionViewCellOf<std::string> {
public:
    engine::Ref<engine::Picture> taroImage;
    engine::Ref<engine::SceneObject> cardBack;

    /// Begins with its back up, and goes on while its list is drawn anew.
    void TurnOver() { flip_ = engine::Dispatcher::Start(FlipCard(), *this); }
    void RefreshCellView() override;

private:
    engine::Routine FlipCard();
    engine::RoutineHandle flip_;
};

/// The bot is writing.
class ViverAveMessageDotView : public Quvelo::UI::CollectionViewCell {
public:
    engine::Ref<engine::SceneObject> transformBackground;

    void SetData(const std::any& /*value*/) override {}
    void OnStart() override { dots_.Show("Tovira/Tovira_Chat_Dots", *transformBackground); }

private:
    VezeZurozu::Net::PoolSlot dots_;
};

/// The talk with the bot: what was said, and what the user can answer.
class ViverAveTalk : public WorldBasePopup,
                     public Quvelo::UI::ICollectionViewDelegate,
                     public Quvelo::UI::ICollectionViewCellViewSizeDelegate {
public:
    engine::Ref<Quvelo::UI::CollectionView> collectionView;
    engine::Ref<WorldChatOneToOneMessageView> cellToviraText, cellMyText;
    engine::Ref<ViverAveMessageImageView> cellImage;
    engine::Ref<ViverAveMessageDotView> cellDots;
    /// Answers to choose from, cards to draw, and a line to write. Hidden until the bot asks.
    engine::Ref<WorldList> replies, tarot;
    engine::Ref<engine::SceneObject> repliesPanel, tarotPanel, inputPanel;
    engine::Ref<engine::Label> inputText;

    /// Before it opens.
    void SetBot(WorldViverAveObjectArea& area, BotService service);

    void OnClickInput() { Start(Write()); }
    /// Whoever closes it ends the talk.
    void Close() override;
    /// Asks first.
    void OnCancel() override { Start(Leave()); }
    bool OnBackKeyDown() override;

    void OnStart() override;

    int GetNumberOfCells(Quvelo::UI::CollectionViewBase& view) override;
    Quvelo::UI::CollectionViewCell* GetCellView(Quvelo::UI::CollectionViewBase& view, int place,
                                                int cell) override;
    float GetCellViewSize(Quvelo::UI::CollectionViewBase& view, int place) override;

private:
    /// Without anything while the bot writes.
    struct Line {
        PrivateChat::Line text;
        std::string imageUrl;
    };
    /// The bot is seen to think meanwhile.
    engine::RoutineOf<BotService::Reply> Await(engine::RoutineOf<BotService::Reply> asking);
    engine::Routine Converse();
    /// Whether it can go on after this failure.
    engine::RoutineOf<bool> Recover(std::string code);
    /// What the user has answered last; nothing when the bot asked nothing.
    engine::RoutineOf<std::optional<engine::Json>> Play(std::vector<BotMessage> messages);
    engine::RoutineOf<engine::Json> Choose(BotMessage message);
    engine::RoutineOf<engine::Json> Draw(int count);
    engine::RoutineOf<engine::Json> Question(BotMessage message);
    engine::Routine Speak(BotMessage message);
    engine::Routine Write();
    engine::Routine Leave();
    void Gesture(const BotMessage& message) const;
    void Add(std::string text, bool isOwn);
    void Show(engine::SceneObject* panel);
    engine::Json Attributes() const;

    engine::Ref<WorldViverAveObjectArea> area_;
    std::optional<BotService> service_;
    std::vector<Line> lines_;
    /// Pictures whose cards have turned over.
    std::set<std::string> turned_;
    BotMessage::Attributes attributes_;
    bool wantsNumber_ = false;
    std::string written_;
    int restarts_ = 0;
};

}  // namespace QuveloWorld
