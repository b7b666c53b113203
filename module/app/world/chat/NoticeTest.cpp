/*
 * Checks the notice board from the room's events to its panel: who may edit or report, when a
 * notice is new, how tags are joined, and how the panel looks with ordinary and with very long
 * content. The NoticeTest cases mostly push events through Tell, as the room would, while the
 * ScreenTest cases build their own scene and give a whole room to OnRoom.
 */
#include "engine/device/Keyboard.h"
#include "engine/scene/Scenes.h"
#include "module/app/room-common/People.h"
#include "module/app/world-protocol/ForeignMessage.h"
#include "module/app/world/chat/NoticeBoard.h"
#include "module/app/world/chat/WorldRoomNoticeController.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/testing/ScreenTest.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {

namespace {

class NoticeTest : public WorldTest {
protected:
    NoticeTest() {
        // The English texts are needed for expectations such as "Written by bob".
        auto english = engine::Resources::Load<Localization::LocalizationSet>("texts/English");
        Localization::Initialize(SystemLanguage::English, {&english, 1});
        engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
        board = scene.Add<NoticeBoard>();
        Begin();
    }
    // Sends two events, the owner first and then the notice. The writer serves as both id and
    // name, so the panel can show "bob" without such a user in the room.
    void Tell(const std::string& owner, const std::string& writer, const std::string& text) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_ChangeOwner);
        event.set_owner(owner);
        Push(event);
        // Otherwise the second event would still carry the owner of the first.
        event.Clear();
        event.set_eventtype(qwpb::ET_ChangeNotice);
        event.mutable_changenotice()->set_id(writer);
        event.mutable_changenotice()->set_name(writer);
        event.mutable_changenotice()->set_message(text);
        Push(event);
    }
    // Must be called when the panel can open, since the result is dereferenced unchecked.
    WorldRoomNoticeController& Open() {
        board->Open();
        world.Run(0.4);
        return *WorldBasePopup::FindActive<WorldRoomNoticeController>();
    }

    engine::Ref<NoticeBoard> board;
};

TEST_F(NoticeTest, TheOwnerWritesAndOthersReport) {
    // Opened before there is any notice, so all that follows has to reach a panel that is already
    // on the screen.
    auto& popup = Open();
    // Names the visible buttons in one string: "" for none and "editreport" for both, so each
    // comparison also proves that the other button is hidden.
    auto buttons = [&popup] {
        return std::string(popup.editButton->Active() ? "edit" : "") +
               (popup.reportButton->Active() ? "report" : "");
    };
    EXPECT_EQ(buttons(), "");
    Tell("bob", "bob", "Welcome!");
    EXPECT_EQ(buttons(), "report");
    EXPECT_EQ(popup.writerNameText->text, "Written by bob");
    // A text that comes in while the panel is open counts as read.
    EXPECT_FALSE(board->IsNew());
    // The room is the user's from now on; the open panel follows at once.
    Tell("me", "bob", "Welcome!");
    // The text is the same as before, so only the change of owner can have swapped the buttons.
    EXPECT_EQ(buttons(), "edit");
    server.Names();
    popup.OnClickEdit();
    world.Run(0.4);
    auto* question = WorldBasePopup::FindActive<WorldSystemPopup>();
    ASSERT_TRUE(question);
    // Editing starts with a question; the keyboard gets its text only after this is confirmed.
    question->OnConfirm();
    world.Run(0.4);
    // Begins with a space because it is added to the present notice: "Welcome!" becomes "Welcome!
    // Be kind."
    engine::Keyboard::Type(" Be kind.");
    engine::Keyboard::End(engine::Keyboard::State::Done);
    world.Run(0.1);
    EXPECT_EQ(server.Names(), std::vector<std::string>{"SetNotice"});
    EXPECT_EQ(Wire::Decode<qwpb::ReqSetDivisionNotice>(server.calls.back().request)->message(),
              "Welcome! Be kind.");
}

TEST_F(NoticeTest, ItIsNewUntilItIsRead) {
    // Equal to the empty text that the board starts with, so isNew_ stays false.
    Tell("bob", "bob", "");
    EXPECT_FALSE(board->IsNew());
    Tell("bob", "bob", "Welcome!");
    EXPECT_TRUE(board->IsNew());
    Open();
    EXPECT_FALSE(board->IsNew());
}

TEST_F(NoticeTest, EmptyKeywordsAreNotShown) {
    qwcommonpb::RoomInfo room;
    room.add_tags("");
    board->OnRoom(room);
    // A lone empty keyword must not leave a "#" behind.
    EXPECT_EQ(board->Tags(), "");
    room.add_tags("beach");
    room.add_tags("friends");
    // The empty keyword is still the first of three. The result must have no space in front, and
    // nothing may be left from the call before.
    board->OnRoom(room);
    EXPECT_EQ(board->Tags(), "#beach #friends");
}

TEST_F(ScreenTest, TheNoticeLooksAsItShould) {
    auto& scene = world.Create("World");
    auto& board = scene.Add<NoticeBoard>();
    scene.Add<WorldController>();
    world.Step();
    qwcommonpb::RoomInfo room;
    // Latin and Korean letters, a long name, empty lines and a numbered list together show how the
    // panel wraps its text.
    room.set_title("Sunset picnic at the beach 해변 소풍 with everybody");
    for (const char* tag : {"beach", "소풍", "friends"}) room.add_tags(tag);
    room.set_owner("bob");
    auto& notice = *room.mutable_divisionnotice();
    notice.set_id("bob");
    notice.set_name("Maximilian Alexander");
    notice.set_message(
        "Welcome to our picnic!\n\n1. Be kind to each other.\n2. The boat leaves at six. Whoever "
        "comes later takes the bridge.\n3. 사진은 모두 함께 찍어요.\n4. Leave the beach as you "
        "have "
        "found it.\n\nHave fun, and tell your friends!");
    board.OnRoom(room);
    board.Open();
    world.Run(0.4);
    ExpectLook("module/app/world/chat", "Notice");
}

/// As long, as wide and as high as what others write can be once it has come in.
TEST_F(ScreenTest, ANoticeCanBeReadAndClosedWhateverStandsInIt) {
    auto& scene = world.Create("World");
    auto& board = scene.Add<NoticeBoard>();
    scene.Add<WorldController>();
    world.Step();
    std::string sentences;
    // 15 characters 20 times make 300 that can wrap at spaces; the other text has 300 very short
    // lines and tests the height.
    for (int i = 0; i < 20; ++i) sentences += "Be kind to us. ";
    std::string lines;
    for (int i = 0; i < 300; ++i) lines += "!\n";
    const std::pair<const char*, std::string> notices[] = {{"Sentences", sentences},
                                                           {"Lines", lines}};
    for (const auto& [name, text] : notices) {
        qwcommonpb::RoomInfo room;
        // Wide letters without a space give the layout no place to break the line.
        room.set_title(std::string(300, 'W'));
        for (int i = 0; i < 50; ++i) room.add_tags(std::string(30, 'M'));
        room.set_owner("bob");
        room.mutable_divisionnotice()->set_id("bob");
        room.mutable_divisionnotice()->set_name(std::string(300, 'W'));
        room.mutable_divisionnotice()->set_message(text);
        // The board cuts nothing itself, so the room has to be shortened before OnRoom gets it.
        CutForeign(room);
        board.OnRoom(room);
        board.Open();
        world.Run(0.4);
        engine::ExpectFitsEveryPhone(world, std::string("Notice") + name,
                                     [this](bool isUpright) { Turn(isUpright); });
        // The second round needs a panel of its own, so this one is closed and given time to go.
        WorldBasePopup::FindActive<WorldRoomNoticeController>()->Close();
        world.Run(0.4);
    }
}

}  // namespace

}  // namespace QuveloWorld
