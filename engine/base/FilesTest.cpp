/*
 * Checks that names can't lead out of a folder, that a failed write leaves the old file whole, and
 * that preferences outlast restarts, damage and failed saves. The world supplies a folder of its
 * own, the passing of time and the wait for workers. Failures are brought about by putting a file
 * or folder where the other kind is needed, which works without filling a disk.
 */
#include "engine/base/Files.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include "engine/base/Json.h"
#include "engine/base/Preferences.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

TEST(Files, NamesThatLeaveTheFolderAreRefused) {
    // "a/../../x" begins harmlessly and leaves only once its parts are resolved, so a look at the
    // beginning of the raw text wouldn't catch it.
    for (const char* name : {"", ".", "..", "../x", "a/../../x", "/etc/passwd", "a\\..\\b"}) {
        EXPECT_FALSE(Files::Inside("/data", name)) << name;
    }
    EXPECT_EQ(Files::Inside("/data", "a/./b.txt"), "/data/a/b.txt");
}

TEST(Files, AFailedWriteLeavesTheOldFile) {
    TestWorld world;
    auto path = world.Folder() / "deep" / "file";
    ASSERT_TRUE(Files::Write(path, "old"));
    std::filesystem::create_directory(world.Folder() / "folder");
    // The new contents can be written beside the folder, but a file can't be renamed over it, so
    // the last step is the one that fails.
    EXPECT_FALSE(Files::Write(world.Folder() / "folder", "new"));
    EXPECT_EQ(*Files::ReadText(path), "old");
    EXPECT_FALSE(Files::Created(world.Folder() / "missing"));
    EXPECT_FALSE(Files::Read(world.Folder() / "missing"));
    EXPECT_FALSE(Files::Read(world.Folder() / "folder"));
}

/// A frame later a worker has done it; whether all is on the disk.
bool Save(TestWorld& world) {
    auto saved = Preferences::Save();
    // The step starts the save and settling waits for the worker; only then does the answer hold a
    // result.
    world.Step();
    world.Settle();
    return bool(saved.Get());
}

TEST(Preferences, KeepTheirKindThroughARestart) {
    TestWorld world;
    std::string longText(5000, 'x');
    Preferences::SetInt("a", 1);
    Preferences::SetFloat("b", 2);
    Preferences::SetText("c", "3");
    Preferences::SetText("long", longText);
    Preferences::SetSecret("token", "s3cret");
    // One byte more than 16 MiB is refused, and the "3" set before must still be there after the
    // restart.
    EXPECT_FALSE(Preferences::SetText("c", std::string((16 << 20) + 1, 'x')));
    world.Restart();
    EXPECT_EQ(Preferences::Int("a"), 1);
    // "b" was stored as a float, so asking for an integer gives the fallback 7 and not a converted
    // 2.
    EXPECT_EQ(Preferences::Int("b", 7), 7);
    EXPECT_EQ(Preferences::Float("b"), 2);
    EXPECT_EQ(Preferences::Text("c"), "3");
    EXPECT_EQ(Preferences::Text("long"), longText);
    EXPECT_EQ(Preferences::Secret("token"), "s3cret");

    Preferences::SetText("long", "short");
    EXPECT_TRUE(Save(world));
    // The long text had a file of its own in this folder. The short one doesn't need it, so the
    // save must also have removed the old file.
    EXPECT_TRUE(std::filesystem::is_empty(Files::In(Folder::Persistent) / "preferences"));
    for (const auto& entry : std::filesystem::recursive_directory_iterator(world.Folder())) {
        if (!entry.is_regular_file()) continue;
        struct stat status{};
        stat(entry.path().c_str(), &status);
        EXPECT_EQ(status.st_mode & 0777, 0600U) << entry.path();
        bool tells = Files::ReadText(entry.path())->find("s3cret") != std::string::npos;
        // Compares both ways: a file directly in "secrets" must contain the text, and a file
        // anywhere else must not.
        EXPECT_EQ(tells, entry.path().parent_path().filename() == "secrets");
    }
}

TEST(Preferences, ReachTheDiskWithoutBeingToldTo) {
    TestWorld world;
    auto file = Files::In(Folder::Persistent) / "preferences.json";
    Preferences::SetInt("a", 1);
    world.Run(0.9);
    EXPECT_FALSE(Files::Exists(file));
    // Changes the value 0.9 seconds after the first change. The file is there at 1.1, so the wait
    // counts from the first change and isn't begun again by the second, whose value is the one
    // written.
    Preferences::SetInt("a", 2);
    world.Run(0.2);
    world.Settle();
    EXPECT_EQ(*Files::ReadText(file), R"({"a":2})");
}

TEST(Preferences, AChangeThatAWorkerStillWritesOutlivesTheEnd) {
    TestWorld world;
    Preferences::SetInt("a", 1);
    // The worker gets the change in the last frame.
    world.Run(1.05);
    world.Restart();
    EXPECT_EQ(Preferences::Int("a"), 1);
}

TEST(Preferences, AFailedSaveLosesNothing) {
    TestWorld world;
    std::string before(5000, 'a');
    Preferences::SetText("long", before);
    EXPECT_TRUE(Save(world));
    auto folder = Files::In(Folder::Persistent) / "preferences";
    std::filesystem::rename(folder, world.Folder() / "away");
    // A plain file now has the name of the folder for long texts, so the new text can't be stored,
    // while the old one stays readable under "away".
    ASSERT_TRUE(Files::Write(folder, "in the way"));
    Preferences::SetText("long", std::string(5000, 'b'));
    world.Expect("can't be saved");
    bool isTold = false;
    Preferences::Unsaved().Add(Always(), [&isTold](const Error&) { isTold = true; });
    EXPECT_FALSE(Save(world));
    world.Step();
    EXPECT_TRUE(isTold);
    // As after a kill: what was saved before is still whole.
    auto saved = Json::Parse(*Files::ReadText(Files::In(Folder::Persistent) / "preferences.json"));
    // The saved JSON names the file of the long text. That it still leads to the old contents
    // shows that the failed save changed neither of them.
    EXPECT_EQ(*Files::ReadText(world.Folder() / "away" / (*saved)["long"]["file"].Text()), before);

    Files::Delete(folder);
    std::filesystem::rename(world.Folder() / "away", folder);
    // Nobody calls for a save here: within this time the failed one must be tried again by itself.
    // The next `Save` is then ready at once, without a step.
    world.Run(11);
    EXPECT_TRUE(Preferences::Save().Ready()) << "with nothing new, once there is room";
    world.Restart();
    EXPECT_EQ(Preferences::Text("long"), std::string(5000, 'b'));
}

TEST(Preferences, WhoSignsInStaysSoWithoutRoomOnTheDisk) {
    TestWorld world;
    // Secrets need a folder of this name, so the file makes each attempt to store one fail.
    ASSERT_TRUE(Files::Write(Files::In(Folder::Persistent) / "secrets", "in the way"));
    world.Expect("a secret can't be saved");
    Preferences::SetSecret("token", "s3cret");
    // Comes from memory, since the disk never took it; deleting must therefore clear the memory as
    // well.
    EXPECT_EQ(Preferences::Secret("token"), "s3cret");
    Preferences::Delete("token");
    EXPECT_FALSE(Preferences::Has("token"));
}

TEST(Preferences, ADamagedFileIsPutAside) {
    TestWorld world;
    // JSON that breaks off after the colon, as a half-written file would.
    ASSERT_TRUE(Files::Write(Files::In(Folder::Persistent) / "preferences.json", "{\"a\":"));
    world.Expect("begin anew");
    EXPECT_EQ(Preferences::Int("a", 3), 3);
    Preferences::SetInt("a", 4);
    world.Restart();
    // The 4 survives the restart, so the damaged file neither blocks later saves nor comes back.
    EXPECT_EQ(Preferences::Int("a"), 4);
}

}  // namespace
}  // namespace engine
