/*
 * Tests the finished program from outside: each test writes its files into a fresh folder, has a
 * command shell start the program there, and judges it by its exit status, its standard output and
 * what it wrote to `errors`. `Run` needs the folder that `SetUp` makes, and `Errors` shows the
 * latest run, as the next one overwrites the file.
 */
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>
#include <fstream>

#include "engine/base/Files.h"

namespace {

using std::filesystem::path;

struct Ended {
    int status;
    std::string output;
};

/// The program itself, without a window, in a folder of the test's own.
class HostTest : public testing::Test {
protected:
    // The process number keeps test processes that run at once apart. The space in the name makes
    // the quotes in `Run` necessary.
    const path folder = path(testing::TempDir()) / ("quvelo host " + std::to_string(getpid()));
    const path program = std::filesystem::canonical("/proc/self/exe").parent_path() / "quvelo-host";

    void SetUp() override {
        std::filesystem::remove_all(folder);
        std::filesystem::create_directories(folder / "films");
    }
    void TearDown() override { std::filesystem::remove_all(folder); }

    void Write(const std::string& file, const std::string& text) const {
        std::ofstream(folder / file) << text;
    }
    Ended Run(const std::string& options) const {
        // After `cd`, the test's folder is the caller's, so `data`, `errors` and the paths in the
        // options lie in it.
        std::string command = "cd '" + folder.string() + "' && '" + program.string() +
                              "' --headless --log --data data " + options + " 2>errors";
        FILE* output = popen(command.c_str(), "r");
        Ended ended;
        // `letter` is an int so that EOF differs from every byte. Reading to the end before
        // `pclose` keeps the program from blocking on a full pipe.
        for (int letter = fgetc(output); letter != EOF; letter = fgetc(output))
            ended.output += char(letter);
        ended.status = WEXITSTATUS(pclose(output));
        return ended;
    }
    std::string Errors() const {
        return engine::Files::ReadText(folder / "errors").ValueOr("none");
    }
};

// Five lines, one of them blank, must give four answers in their order. The last step shows that
// two failures before it did no harm.
TEST_F(HostTest, AnswersEachStepOfAPipeAndGoesOnAfterAFailure) {
    Write("steps", R"({"frames":2}
{"call":"nobody.Handler.knows"}

{"dance":1}
{"screenshot":"seen.png"})");
    Ended ended = Run("--script - <steps");
    EXPECT_EQ(ended.status, 0) << Errors();
    std::vector<std::string> answers;
    std::istringstream lines(ended.output);
    for (std::string line; std::getline(lines, line);) answers.push_back(line);
    ASSERT_EQ(answers.size(), 4U) << ended.output;
    EXPECT_EQ(answers[0], "done");
    EXPECT_TRUE(answers[1].starts_with("failed: ") && answers[1].contains("nobody.Handler"))
        << answers[1];
    EXPECT_TRUE(answers[2].contains("no such step")) << answers[2];
    EXPECT_EQ(answers[3], "done");
    EXPECT_TRUE(std::filesystem::exists(folder / "seen.png"));
}

TEST_F(HostTest, PathsAreThoseOfTheCaller) {
    // The script picks the very file it stands in, so one relative path has to work both as an
    // option and inside a step.
    Write("films/my.jsonl", R"({"pick":"films/my.jsonl"})");
    EXPECT_EQ(Run("--script films/my.jsonl --record calls").status, 0) << Errors();
    EXPECT_GT(std::filesystem::file_size(folder / "calls"), 0U);
}

// /dev/full can be opened but refuses what is written, which tests the later checks. The missing
// folder, and a path below a plain file, fail when something is to be made there.
TEST_F(HostTest, WhatCannotBeWrittenIsAFailure) {
    Write("look.jsonl", R"({"frames":3})");
    Write("file", "");
    for (const char* options :
         {"--record /dev/full", "--frames /dev/full", "--record no/folder", "--data file/inside"}) {
        EXPECT_NE(Run(std::string("--script look.jsonl ") + options).status, 0) << options;
        EXPECT_TRUE(Errors().contains("can't write")) << options << Errors();
    }
}

}  // namespace
