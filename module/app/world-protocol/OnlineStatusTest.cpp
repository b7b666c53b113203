/*
 * Checks that equal statuses stack separately: three begun need three ends, and a fourth end still
 * gives an empty text.
 */
#include "module/app/world-protocol/OnlineStatus.h"

#include <gtest/gtest.h>

TEST(OnlineStatus, GoesBackToTheOneBelow) {
    OnlineStatus status;
    std::vector<std::string> sent;
    for (const char* text : {"scratch", "inapp", "inapp", "", "", "", ""})
        sent.push_back(status.Set(text));
    EXPECT_EQ(sent,
              (std::vector<std::string>{"scratch", "inapp", "inapp", "inapp", "scratch", "", ""}));
}
