/*
 * Plays a user's way through the import page of a film with two clips and checks the selected
 * clip, the texts, the events sent and the link opened. The fixture answers the search for booths
 * from a catalogue file and keeps the last opened address. Booths are chosen by raising the event
 * of the booth list directly, without a tap on the grid. The film application counts as installed
 * only once a test adds its package to the device.
 */
#include "engine/base/Record.h"
#include "engine/device/Device.h"
#include "engine/graphics/Image.h"
#include "engine/testing/EveryPhone.h"
#include "module/QUVELO.API/catalogue/QuveloBoothContents.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/camera/booth/BoothMemberSelectController.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/regional-vlog/pelk/PelkImportController.h"
#include "module/app/regional-vlog/service/VLogServer.h"
#include "module/app/regional-vlog/testing/RegionalScreenTest.h"

namespace QuveloHesparo {

namespace {

class PelkTest : public RegionalScreenTest {
protected:
    PelkTest() {
        auto text = engine::Files::ReadText("host/catalogue.json");
        const engine::Json catalogue = *engine::Json::Parse(*text);
        engine::Json list = engine::Json::List();
        for (const engine::Json& each : catalogue["booths"]) {
            // The same booths go into the service's answer and into the list that Choose searches
            // by id.
            if (!each["id"].Text().contains("BOOTH_")) continue;
            list.Add(each);
            booths.push_back(engine::FromJson<QuveloBoothContent>(each));
        }
        AnswerLater("onFindBoothContentsJson", "onFindBoothContentsJson",
                    engine::Json::Object().Set("contents", std::move(list)).Write());
        // The scope is declared after the string that the handler writes to, so it is destroyed
        // first.
        engine::Device::Opened().Add(scope_, [this](const std::string& url) { opened = url; });
    }
    /// For a film with two clips.
    PelkImportController& Open() {
        auto templates = RegionalTest::Wait(VLogServer::LoadTemplateListPelk());
        auto& page = *TemplateFactory::Instantiate<PelkImportController>();
        // The template has to be there before Open, since the page makes its slots from it when it
        // starts.
        for (const PelkContent& each : *templates)
            if (each.id == 7) page.pelkContent = each;
        page.Open();
        Wait();
        return page;
    }
    void Choose(PelkImportController& page, const std::string& booth) {
        auto found = std::ranges::find(booths, booth, &QuveloBoothContent::id);
        page.booths->chosen.Raise(std::make_shared<const QuveloBoothContent>(*found));
        // Without a selected clip the controller only gives a hint and no member page opens, so
        // there is nothing to close.
        auto* members = Top<BoothMemberSelectController>();
        if (!members) return;
        QuveloPhotoBoothCharacter me;
        me.userId = "me";
        members->Close({me});
        Wait();
    }
    std::vector<std::string> Told(const std::string& event) const {
        std::vector<std::string> told;
        for (const engine::Json& each : service.events) {
            const engine::Json& values = each["args"];
            if (each["e"].Text() != event) continue;
            // The three values are joined without a separator, and those that an event lacks add
            // nothing: the titles "Victory,Three friends" and the process "next" become
            // "Victory,Three friendsnext".
            told.push_back(values["delete"].AsText() + values["resourceid"].AsText() +
                           values["process"].AsText());
        }
        return told;
    }

    std::string opened;
    std::vector<QuveloBoothContent> booths;

private:
    engine::Scope scope_;
};

TEST_F(PelkTest, ALargePoseIsSeenUntilAllOfItHasLeft) {
    auto& poses = *Open().booths->boothGridCollectionView;
    // Repeats one booth 24 times, so that there is enough to scroll.
    poses.SetContents(std::vector(24, std::make_shared<const QuveloBoothContent>(booths.front())));
    auto& list = *poses.Object().Get<Quvelo::UI::CollectionView>();
    Wait();
    // Its upper half has.
    list.SetScrollPosition(300);
    Wait();
    EXPECT_EQ(list.ActiveCells().at(0)->dataIndex, 0);
}

TEST_F(PelkTest, PosesAreHandedOverAsPictures) {
    auto& page = Open();
    EXPECT_EQ(page.cellView->SelectedIndex(), 0);
    Choose(page, "PHOTOBOOTH_01");
    EXPECT_EQ(page.cellView->SelectedIndex(), 1);
    EXPECT_EQ(page.importInfoText->text, "Poses chosen: 1 of 2");
    world.SetDraws(true);
    world.Step();
    engine::ExpectReadable("Poses");
    engine::ExpectPicture(world.Picture(), "module/app/regional-vlog/pelk/pictures/Poses.png");
    world.SetDraws(false);
    // One clip is still empty, so this brings a hint and no message box.
    page.OnNext();
    Wait();
    EXPECT_FALSE(Top<MessageBox>());

    page.Clear(0);
    // The second time must not be reported: the list below has "videoClip0" only once.
    page.Clear(0);
    EXPECT_EQ(page.cellView->SelectedIndex(), 0);
    EXPECT_EQ(Told("vlog.resource.select"), (std::vector<std::string>{"Victory", "videoClip0"}));
    Choose(page, "PHOTOBOOTH_01");
    Choose(page, "PHOTOBOOTH_FRIENDS");
    EXPECT_EQ(page.cellView->SelectedIndex(), -1);
    Choose(page, "PHOTOBOOTH_01");  // there is no clip for it

    // First the user has to get the application.
    page.OnNext();
    // The second tap comes while the first is still at work and must start nothing.
    page.OnNext();
    // The notice shown while saving is a message box too, so waiting for a box alone would end too
    // early; the loading has to be over as well.
    Until([&] { return Top<MessageBox>() && !Loading::HasLoading(); });
    EXPECT_EQ(opened, "");
    Top<MessageBox>()->OnCancel();
    Wait();
    EXPECT_TRUE(Told("vlog.content.create").empty());
    engine::Device::Now().applications = {QuveloRuntimeSettings::Active().pelkPackage};
    // The clips were saved before the application was found missing, so this attempt can use those
    // files.
    page.OnNext();
    Until([&] { return !opened.empty(); });
    const std::string begin = "pelk://template?contentId=7&resourceData=";
    ASSERT_TRUE(opened.starts_with(begin)) << opened;
    auto files = engine::Text::Split(
        opened.substr(begin.size(), opened.find("&caller=dovdov") - begin.size()), ',');
    ASSERT_EQ(files.size(), 2);
    for (const std::string& file : files) {
        auto picture = engine::DecodeImage(*engine::Files::Read(file));
        ASSERT_TRUE(picture) << file;
        EXPECT_EQ(picture->width, 1024);
    }
    Wait();
    EXPECT_EQ(Told("vlog.content.create"), (std::vector<std::string>{"Victory,Three friendsnext"}));
}

TEST_F(PelkTest, ATemplateGoesThereWithoutPoses) {
    engine::Device::Now().applications = {QuveloRuntimeSettings::Active().pelkPackage};
    auto& page = Open();
    // The refusal comes first: it shows that the page can be asked again afterwards and that no
    // link was opened by then.
    for (bool isSure : {false, true}) {
        page.Skip();
        Wait();
        ASSERT_TRUE(Top<MessageBox>());
        EXPECT_EQ(opened, "");
        isSure ? Top<MessageBox>()->OnOk() : Top<MessageBox>()->OnCancel();
        Wait();
    }
    EXPECT_EQ(opened, "pelk://template?contentId=7&caller=dovdov");
    EXPECT_EQ(Told("vlog.content.create"), (std::vector<std::string>{"skip"}));
}

}  // namespace

}  // namespace QuveloHesparo
