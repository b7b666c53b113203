/*
 * Checks how addresses are taken apart and put together again: a table compares the flattened
 * parts of good and broken ones, and further lines check a changed host, a shortened text and the
 * escaping of queries.
 */
#include "engine/net/Url.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

std::string Parts(std::string_view text) {
    auto url = Url::Parse(text);
    if (!url) return "none";
    return url->Scheme() + "|" + url->Host() + "|" + std::to_string(url->Port()) + "|" +
           url->Path() + "|" + url->Query();
}

TEST(Url, IsTakenApart) {
    struct Case {
        const char* text;
        const char* parts;
    };
    // A port beyond 16 bits, like 99999, refuses the whole address. "%2F" becomes a slash in the
    // path, while the query keeps its escapes.
    const Case cases[] = {
        {"QUVELO://HOME/MENU/MAIN", "quvelo|home|-1|/MENU/MAIN|"},
        {"QUVELO://MINIGAMELOAD:3", "quvelo|minigameload|3||"},
        {"quvelo://worldload/enter?c=a%20b%23&d", "quvelo|worldload|-1|/enter|c=a%20b%23&d"},
        {"https://user:pw@Example.com:8080/a%2Fb%C3%A9?x=1#f",
         "https|example.com|8080|/a/b\u00e9|x=1"},
        {"quvelo://", "quvelo||-1||"},
        {"http://[::1]:80/x", "http|[::1]|80|/x|"},
        {"home/menu", "none"},
        {"1x://a", "none"},
        {"http://a:99999/", "none"},
        {"http://a:b/", "none"},
        {"http://a b/", "none"},
    };
    for (const Case& each : cases) EXPECT_EQ(Parts(each.text), each.parts) << each.text;
    EXPECT_EQ(Url::Parse("Quvelo://PLATFORM/A?b=1")->WithHost("home").Text(),
              "quvelo://home/A?b=1");
    EXPECT_EQ(Url::Parse("http://me:pw@a/b?token=1")->WithoutQuery(), "http://a/b");
}

TEST(Url, QueriesAreEscapedAsUtf8) {
    EXPECT_EQ(Url::JoinQuery({{"a b", "1&2"}, {"c", "\u00e9+"}}), "a%20b=1%262&c=%C3%A9%2B");
    // "%zz" and "%4" are no full escapes and stay as they are instead of failing.
    EXPECT_EQ(Url::Unescape("a+b%21%zz%4", true), "a b!%zz%4");
}

}  // namespace
}  // namespace engine
