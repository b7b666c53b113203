/*
 * Puts a byte limit on the disk and checks which files go when a write doesn't fit, and what the
 * writer is told when nothing can go. The tests fill the cache first and lower the limit
 * afterwards, so that the write under test is the one that runs out.
 */
#include "engine/base/DiskRoom.h"

#include <fcntl.h>
#include <sys/stat.h>

#include "engine/base/Files.h"
#include "engine/base/GrowingFile.h"
#include "engine/testing/TestWorld.h"

using namespace engine;

namespace {

const DiskRoom::Spare spare("spare");

class DiskRoomTest : public testing::Test {
protected:
    // The limit outlives the fixture, so without this the next test would begin on a full disk.
    ~DiskRoomTest() override { detail::SetDiskRoom(-1); }

    Files::Path Cached(const std::string& name, int age) const {
        auto file = Files::In(Folder::Cache) / name;
        EXPECT_TRUE(Files::Write(file, std::string(1000, 'x')));
        // A greater age is an earlier time: `needed` gets 999997 and `old` 999998, so being the
        // oldest doesn't cost `needed` its place while it is in use.
        const timespec then{.tv_sec = 1'000'000 - age, .tv_nsec = 0};
        const timespec times[] = {then, then};
        utimensat(AT_FDCWD, file.c_str(), times, 0);
        return file;
    }

    TestWorld world;
    Files::Path kept = Files::In(Folder::Persistent) / "kept";
};

TEST_F(DiskRoomTest, ComesFromWhatCanBeLoadedAgain) {
    auto needed = Cached("spare/needed", 3);
    auto old = Cached("spare/deep/old", 2);
    auto shared = Cached("shared/picture", 1);
    DiskRoom::Use use(needed);
    // The text below has 18 bytes, so it doesn't fit until `old` is gone.
    detail::SetDiskRoom(10);
    EXPECT_TRUE(Files::Write(kept, "settings of a user"));
    EXPECT_FALSE(Files::Exists(old));
    EXPECT_TRUE(Files::Exists(needed));
    EXPECT_TRUE(Files::Exists(shared)) << "nobody brings that again";
}

TEST_F(DiskRoomTest, IsMissingOnlyWhenNothingElseCanGo) {
    ASSERT_TRUE(Files::Write(kept, "old"));
    detail::SetDiskRoom(10);
    auto written = Files::Write(kept, "settings of a user");
    EXPECT_TRUE(DiskRoom::IsMissing(written.Error()));
    EXPECT_EQ(*Files::ReadText(kept), "old");

    // 1000 bytes go to `late` and 8 to the first piece of the film; the second piece fits only
    // once `late` is dropped.
    detail::SetDiskRoom(1008);
    Cached("spare/late", 0);
    GrowingFile film(Files::In(Folder::Persistent) / "film", GrowingFile::From::Beginning);
    const std::vector<uint8_t> bytes(8);
    EXPECT_TRUE(film.Write(bytes));
    EXPECT_TRUE(film.Write(bytes)) << "there is room again";
    detail::SetDiskRoom(0);
    EXPECT_TRUE(DiskRoom::IsMissing(film.Write(bytes).Error()));
    detail::SetDiskRoom(1000);
    EXPECT_FALSE(film.Write(bytes)) << "a piece is missing before it";
}

}  // namespace
