/*
 * Tests that a fresh film is not lost without a question: each way out of its screen either asks
 * or leaves the file for UnkeptFilms to find later. TakeFilm moves a film to a path from
 * UnkeptFilms::NewFile and opens the camera's editor or a world's result popup, which sets one of
 * two references. Helpers then act on whichever reference is set, and Question and Answer read and
 * press the message box on top. Later tests cover restarts, other users, posts under way and
 * saving.
 */
#include "module/app/camera/save/UnkeptFilms.h"

#include "engine/assets/Resources.h"
#include "engine/scene/Template.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.Common/phone/NativeCameraRoll.h"
#include "module/QUVELO.Common/settings/PhoneUser.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/app/application/SceneChange.h"
#include "module/app/bridge/NativeProxyScreens.h"
#include "module/app/media-editor/editor/EditPresenter.h"
#include "module/app/media-editor/testing/EditTest.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/world/capture/WorldCaptureResultController.h"
#include "module/app/world/screen/PopupWidgets.h"

namespace {

using Path = std::filesystem::path;
using Result = QuveloWorld::WorldCaptureResultController;

/// A film that was just taken, by the camera or in a world.
class UnkeptFilmsTest : public EditTest {
protected:
    UnkeptFilmsTest() {
        hold.reset();
        world.shell.Answer("getVideoProperty", [](auto) -> engine::ShellValue {
            return R"({"width":72,"height":96,"duration":3000})";
        });
        QuveloRuntimeSettings::Active().groupUDHost = "https://upload.test";
        world.http.Answer("https://upload.test", "{}");
        world.shell.Answer("isRestriction", false);
        world.shell.Answer("canPlay", true);
        world.shell.Answer("onUpload", [](Values values) {
            auto heard = values.back().To<std::shared_ptr<engine::ShellHandler>>();
            // False reports that the post failed, so the film stays among the unkept ones. The
            // test with several posts replaces this answer to choose the moment and the result
            // itself.
            heard->FromShell("onUploadCallback", {false});
            return engine::ShellValue();
        });
    }
    void TakeFilm(bool inWorld) {
        film = UnkeptFilms::NewFile();
        // Only a film at a path from NewFile is known to UnkeptFilms, so the finished one is moved
        // there.
        std::filesystem::rename(MakeFilm(3), film);
        if (!inWorld) {
            auto* opened = EditPresenter::OpenShot({.media = film, .place = "camera"});
            editor = dynamic_cast<EditPresenter*>(opened);
            editor->Open();
            return;
        }
        // The world's screen is used again until a test destroys it, which empties the reference
        // and has the next film make a new one.
        if (!screen) {
            auto original = engine::Resources::Load<engine::Template>("world/screen");
            screen = engine::Instantiate(*original);
        }
        result = QuveloWorld::WorldBasePopup::Create<Result>();
        result->ShowFilm(engine::Result<Path>(film), QuveloWorld::ICapture::ContentType::Camera);
        result->Open();
    }
    /// As after a kill.
    void Restart() {
        world.Restart();
        // The avatar can only be dressed once both the application and its context exist again.
        Until([] { return QuveloApplication::Instance() && MainAvatar::MainContext(); });
        Dressed(Avatar());
        QuveloRuntimeSettings::SetAuthToken("token");
        QuveloRuntimeSettings::Active().APIHost = "https://api";
    }
    // Both references become empty when their screens are destroyed, so no flag has to be kept.
    bool IsOpen() const { return editor || result; }
    void Load() {
        world.Run(1);
        Loaded();
    }
    /// What is asked; empty without a question.
    static std::string Question() {
        // Gives null both without a popup and with one of another kind, so either case counts as
        // no question.
        auto* box = dynamic_cast<MessageBox*>(Popup::ActivePopup());
        return box ? box->descriptionTextUI->text : "";
    }
    void Answer(bool isYes) {
        // The cast to a reference throws if the popup on top is no message box, so an answer
        // cannot go to the wrong one.
        auto& box = dynamic_cast<MessageBox&>(*Popup::ActivePopup());
        isYes ? box.OnOk() : box.OnCancel();
        Load();
    }

    Path film;
    engine::Ref<EditPresenter> editor;
    engine::Ref<Result> result;
    engine::Ref<engine::SceneObject> screen;
};

TEST_F(UnkeptFilmsTest, EveryWayOutAsksOrLeavesItForLater) {
    // The place is passed by value because the routine pauses for the answer and must still have
    // its own reference afterwards.
    auto leavePlace = [](engine::Ref<engine::SceneObject> place) -> engine::Routine {
        if (co_await UnsavedWork::MayLeavePlace()) engine::Destroy(*place);
    };
    // In a world, leaving means destroying its screen after asking for permission. From the camera
    // it is a wish for another scene, which asks by itself.
    auto goElsewhere = [&] {
        if (result) {
            engine::Dispatcher::Start(leavePlace(*screen));
            return;
        }
        SceneChange::Want(SceneChange::Wanted::OtherPlace, [] { SceneChange::To("home"); });
    };
    auto pressX = [this] {
        if (editor) return editor->Back();
        result->Object().Child("Close")->Get<QuveloWorld::PopupButton>()->Press();
    };
    auto pressKey = [this] {
        if (editor) return world.Back();
        EXPECT_TRUE(result->OnBackKeyDown());
    };
    auto post = [this] { editor ? editor->OnPosting() : result->OnClickUploadFeed(); };
    // Closes everything without giving anybody a chance to answer, so the film must be left for
    // later.
    auto closeAll = [this] {
        Popup::CloseAll();
        if (screen) engine::Destroy(*screen);
    };
    // With asks false, the film has to outlast the way out without a question. With isLoaded
    // false, the way out is taken 0.1 seconds after opening, before the screen has finished
    // loading.
    struct Way {
        const char* name;
        std::function<void()> leave;
        bool asks = true;
        bool isLoaded = true;
    };
    world.Expect("Upload http error");
    const Way ways[] = {
        {"arrow or X", pressX},
        {"back key", pressKey},
        {"back key at once", pressKey, true, false},
        {"link", goElsewhere},
        {"link at once", goElsewhere, true, false},
        {"all is closed", closeAll, false},
        {"all is closed at once", closeAll, false, false},
        {"a post that fails, then all is closed",
         [&] {
             post();
             Load();
             // A failed post must not count as kept, or closing everything afterwards would lose
             // the film.
             EXPECT_TRUE(UnkeptFilms::Has(film));
             closeAll();
         },
         false},
    };
    for (bool inWorld : {false, true}) {
        for (const Way& way : ways) {
            SCOPED_TRACE(std::string(inWorld ? "in a world: " : "camera: ") + way.name);
            TakeFilm(inWorld);
            way.isLoaded ? Load() : world.Run(0.1);
            way.leave();
            world.Run(0.5);
            if (way.asks) {
                // The first answer is no: film and screen stay, and the same way out is taken
                // again and must ask again. The second is yes: the file is deleted and the screen
                // closes.
                for (bool isYes : {false, true}) {
                    ASSERT_EQ(Question(), Localization::Get("CC_ALERT_FILM_LOST"));
                    Answer(isYes);
                    EXPECT_EQ(engine::Files::Exists(film), !isYes);
                    EXPECT_EQ(IsOpen(), !isYes);
                    if (!isYes) way.leave();
                    world.Run(0.5);
                }
            } else {
                Load();
                EXPECT_FALSE(IsOpen());
                // The screen is gone but its film is still found. Dropping it leaves nothing
                // behind for the next round, which the checks below confirm.
                EXPECT_EQ(UnkeptFilms::Last(), film);
                UnkeptFilms::Drop(film);
            }
            EXPECT_EQ(Question(), "");
            EXPECT_EQ(UnkeptFilms::Last(), std::nullopt);
        }
    }
}

TEST_F(UnkeptFilmsTest, ALinkDuringASaveIsAnsweredOrWaitsForItsEnd) {
    for (bool inWorld : {false, true}) {
        SCOPED_TRACE(inWorld);
        TakeFilm(inWorld);
        Load();
        auto cover = Loading::Create();
        bool isFollowed = false;
        auto follow = [&] {
            SceneChange::Want(SceneChange::Wanted::OtherPlace, [&] { isFollowed = true; });
            world.Run(1);
            return dynamic_cast<MessageBox*>(Popup::ActivePopup());
        };
        // Only the world's round takes place inside an area of its own.
        if (inWorld) SceneChange::EnterArea("worldload", "worldunload");
        auto* question = follow();
        ASSERT_TRUE(question);
        // A real touch instead of Answer, since the loading cover is up at this time and would
        // swallow it if it lay above the question.
        world.Touch(engine::Vector2(question->cancelButtonTextUI->Object().Position()));
        world.Run(1);
        EXPECT_EQ(Question(), "") << "the cover lay above it";
        EXPECT_TRUE(Loading::HasLoading());
        // After the refusal a new wish asks once more. This question stays unanswered and the wish
        // is not followed yet.
        ASSERT_TRUE(follow());
        EXPECT_FALSE(isFollowed);
        // The save ends here. With the film kept nothing is left to lose, so the waiting wish goes
        // ahead without an answer.
        UnkeptFilms::Keep(film);
        world.Run(1);
        EXPECT_TRUE(isFollowed);
        cover.Dispose();
        Popup::CloseAll();
        Load();
    }
}

/// Until then nobody else sees it.
TEST_F(UnkeptFilmsTest, AfterANewStartTheCameraAsksWhoTookIt) {
    auto open = [this] {
        NativeProxyARCamera::OpenCamera(int32_t(BasePopupPresenter::CameraMode::normal), false, "",
                                        "");
        Load();
    };
    PhoneUser::SignIn("kim");
    TakeFilm(true);
    Restart();
    PhoneUser::SignIn("lee");
    open();
    // The film belongs to whoever was signed in when it was taken, so "lee" is not asked and it
    // stays for "kim".
    EXPECT_EQ(Question(), "");
    Popup::CloseAll();
    Load();

    // Worlds film without it.
    Tell("requestPermission", "onPermission", [](Values values) {
        return std::string(values[1].To<std::string>() == "CAMERA" ? "DENIED" : "ALLOWED");
    });
    PhoneUser::SignIn("kim");
    open();
    ASSERT_EQ(Question(), Localization::Get("CC_ALERT_FILM_UNKEPT"));
    // That says nothing.
    world.Back();
    Load();
    Popup::CloseAll();
    Load();
    open();
    ASSERT_EQ(Question(), Localization::Get("CC_ALERT_FILM_UNKEPT"));
    // Here yes opens the film in the editor and no deletes it, the other way round from the
    // question on leaving.
    Answer(true);
    auto* opened = dynamic_cast<EditPresenter*>(Popup::ActivePopup());
    ASSERT_TRUE(opened);
    EXPECT_EQ(std::get<Path>(opened->MediaFile), film);
    opened->OnSave();
    // Saving takes the film off the list, but its file stays on disk.
    Until([this] { return !UnkeptFilms::Has(film); });
    EXPECT_TRUE(engine::Files::Exists(film)) << "others may still read it";
    Popup::CloseAll();
    Load();

    Tell("requestPermission", "onPermission", [](Values) { return std::string("ALLOWED"); });
    TakeFilm(false);
    // Leaves the second film without a question, so that the camera asks about it below.
    Popup::CloseAll();
    Load();
    open();
    ASSERT_NE(Question(), "");
    Answer(false);
    EXPECT_FALSE(engine::Files::Exists(film));
    EXPECT_EQ(Question(), "");
}

/// Each answer is for the film that was posted, however late it comes.
TEST_F(UnkeptFilmsTest, ThePhoneAnswersForEachPost) {
    // Holds the listener of each post, so that the test can answer them late and out of order.
    std::vector<engine::ShellValue> listeners;
    world.shell.Answer("onUpload", [&](Values values) {
        listeners.push_back(values.back());
        return engine::ShellValue();
    });
    auto post = [&] {
        const size_t former = listeners.size();
        editor->OnPosting();
        // Waits for the shell to be asked anew; the number of listeners tells this post from
        // earlier ones.
        Until([&] { return listeners.size() > former; });
        world.Run(0.5);
        EXPECT_FALSE(editor->IsTop());
        EXPECT_EQ(UnkeptFilms::Last(), std::nullopt) << "it is on its way";
        return film;
    };
    // After a minute away and four more seconds the editor is on top again, even though the phone
    // has not answered.
    auto comeBack = [&] {
        world.Away(60);
        world.Run(4);
        EXPECT_TRUE(editor->IsTop());
    };
    TakeFilm(false);
    Load();
    // A copy, since the next TakeFilm replaces the member.
    const Path first = post();
    comeBack();
    Popup::CloseAll();
    Load();
    TakeFilm(false);
    Load();
    const Path second = post();
    // The first post is answered while the second is under way. Only the first film may leave the
    // list, and the screen above the editor must not close.
    listeners[0].To<std::shared_ptr<engine::ShellHandler>>()->FromShell("onUploadCallback", {true});
    world.Run(0.5);
    EXPECT_FALSE(UnkeptFilms::Has(first));
    EXPECT_TRUE(UnkeptFilms::Has(second));
    EXPECT_FALSE(editor->IsTop()) << "the second one's screen is still above";

    comeBack();
    editor->Back();
    world.Run(0.5);
    // Yes gives the film up, so it is no longer offered, but an unanswered post keeps its file
    // from being deleted.
    Answer(true);
    EXPECT_EQ(UnkeptFilms::Last(), std::nullopt);
    EXPECT_TRUE(engine::Files::Exists(second)) << "the phone may still send it";
}

TEST_F(UnkeptFilmsTest, NobodyIsAskedAboutAFilmThatIsBeingPosted) {
    // Requests stay unanswered until they are released, which keeps the upload under way while
    // everything is closed.
    world.http.Hold();
    TakeFilm(true);
    Load();
    const size_t former = world.http.Requests().size();
    result->OnClickUploadFeed();
    Until([&] { return world.http.Requests().size() > former; });
    Popup::CloseAll();
    engine::Destroy(*screen);
    Load();
    EXPECT_EQ(UnkeptFilms::Last(), std::nullopt);
    world.Expect("Upload http error");
    // The count from before the post is also the index of its first request. Once that one fails,
    // the film is offered again.
    world.http.Release(former);
    Load();
    EXPECT_EQ(UnkeptFilms::Last(), film);
}

TEST_F(UnkeptFilmsTest, WhoLogsOutWhileFilmingHasTheFilmLater) {
    film = UnkeptFilms::NewFile();
    auto writer = *engine::VideoWriter::Open({.file = film, .width = 64, .height = 64});
    engine::Image picture(64, 64);
    // With the writer open and a picture in it, the film is still being made when the kept ones
    // are deleted. It must survive that, finish and be found.
    writer->Add(picture, 0);
    UnkeptFilms::DeleteKept();
    EXPECT_TRUE(writer->Finish());
    EXPECT_EQ(UnkeptFilms::Last(), film);
}

/// A minute of it would take minutes to draw anew.
TEST_F(UnkeptFilmsTest, ALyingOneIsKeptAsItWasFilmed) {
    world.shell.Answer("getVideoProperty", [](auto) -> engine::ShellValue {
        return R"({"width":72,"height":96,"duration":3000,"rotation":90})";
    });
    TakeFilm(false);
    Load();
    // Read before saving, to compare with the saved file byte by byte; a film drawn anew would
    // differ.
    const auto filmed = *engine::Files::Read(film);
    editor->OnSave();
    Until([this] { return !UnkeptFilms::Has(film); });
    const Path album = NativeCameraRoll::CameraRollPath("QUVELO");
    // Looks at the first entry only, so the album must hold nothing but this film.
    const std::filesystem::directory_iterator kept(album);
    EXPECT_EQ(*engine::Files::Read(kept->path()), filmed);
    Popup::CloseAll();
    Load();
}

}  // namespace
