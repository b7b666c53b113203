/*
 * Checks the settings classes and the text helpers, each test in a fresh `TestWorld`. The
 * preference tests write through one class and read the raw entry through `engine::Preferences`,
 * so the stored keys and forms are fixed here, not just the round trip. The text tests first hand
 * `Localization` small sets of messages and then compare whole phrases.
 */
#include "module/QUVELO.Common/settings/Preference.h"

#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"
#include "module/QUVELO.Common/settings/RecentPreference.h"
#include "module/QUVELO.Common/text/DateTimeExtension.h"
#include "module/QUVELO.Common/text/HttpUtility.h"
#include "module/QUVELO.Common/text/Localization.h"

namespace Feature {
// Needed only for its registered name, which becomes the first half of the keys below.
class Screen {};
}  // namespace Feature
ENGINE_TYPE(Feature::Screen, "Feature.Screen")

namespace {

using engine::Date;
using engine::Preferences;
using engine::TestWorld;
using engine::TimeSpan;

TEST(Preference, IsStoredUnderItsMembersNameInTheStatedForm) {
    TestWorld world;
    auto shown = Preference<bool>::Of<Feature::Screen>("Shown");
    shown.Set(true);
    EXPECT_EQ(Preferences::Int("Feature.Screen::Shown"), 1);
    // Something other than 0 and 1, to show that a bool is true for 1 alone.
    Preferences::SetInt("Feature.Screen::Shown", 2);
    EXPECT_FALSE(shown.Get());

    auto big = Preference<int64_t>::Of<Feature::Screen>("Big", 5);
    EXPECT_EQ(big.Get(), 5);
    // 2 to the power of 53, plus 1: the first whole number that even a double can't hold, so a
    // detour through floating point would show.
    big.Set(9007199254740993);
    EXPECT_EQ(big.Get(), 9007199254740993);
    Preferences::SetText(big.Key(), "x");
    EXPECT_EQ(big.Get(), 5);

    // Nine hours ahead of UTC, so 1000 ms after the start of 1970 reads as 09:00:01, while the
    // stored text stays "1000".
    Date::SetZone("Asia/Seoul");
    auto date = Preference<Date>::Of<Feature::Screen>("Date");
    date.Set(Date::Utc(1000));
    EXPECT_EQ(Preferences::Text(date.Key()), "1000");
    EXPECT_EQ(date.Get().Text("HH:mm:ss"), "09:00:01");
}

TEST(PhoneUser, FindsHisThingsAgainAndNobodyElses) {
    TestWorld world;
    auto write = [](const std::string& text) { NativePreference::SetString("song", text); };
    auto read = [] { return NativePreference::GetString("song"); };
    // Taken before anybody signs in, so it is the main folder, which the first user is to keep.
    auto folder = PhoneUser::Folder();
    // It lies there from before there were users: the first one's.
    write("old");
    PhoneUser::SignIn("ann");
    EXPECT_EQ(read(), "old");
    EXPECT_EQ(PhoneUser::Folder(), folder);
    PhoneUser::SignOut();
    EXPECT_EQ(read(), "");
    // Stored apart under the place for nobody, so neither ann nor the guest may see it later.
    write("nobody's");
    // A guest, who signs up.
    PhoneUser::SignIn("guest");
    EXPECT_EQ(read(), "");
    write("guest's");
    // dora is new and `stays` is set, so she takes the guest's place and his id is forgotten.
    PhoneUser::SignIn("dora", true);
    EXPECT_EQ(read(), "guest's");
    // The same id is now a new user. The place "guest" belongs to dora, so he gets "guest_" and
    // finds it empty.
    PhoneUser::SignIn("guest");
    EXPECT_EQ(read(), "");
    // An id that would climb out of the folder as a path. It must end up directly below "users".
    PhoneUser::SignIn("../../ann");
    EXPECT_EQ(PhoneUser::Folder().parent_path(), folder / "users");
    PhoneUser::SignIn("ann");
    // Also after a restart.
    Preferences::Save();
    // Both the last user and the table of places have to come back from the preferences.
    world.Restart();
    EXPECT_TRUE(PhoneUser::Is("ann"));
    EXPECT_EQ(read(), "old");
    PhoneUser::SignIn("dora");
    EXPECT_EQ(read(), "guest's");
    // ann came first, so her settings still lie under the bare key, without "@" and a place.
    EXPECT_EQ(Preferences::Text("song"), "old");
}

TEST(RecentPreference, TheNewestOfEachKindComesFirst) {
    TestWorld world;
    RecentPreference recent("maps", 3);
    // "a" drops out when "d" comes as the fourth. "B" replaces "b" and moves to the end, and then
    // "b" and the empty text change nothing.
    for (const char* map : {"a", "b", "c", "d", "B", "b", ""}) recent.Push(map);
    EXPECT_EQ(recent.RecentStrings(), "c\nd\nB");
    recent.Remove("x");
    recent.Remove("D");
    // A new object reads what the first one stored. "D" removed "d" whatever the case, and the
    // stack lists the newest first, where `RecentStrings` puts it last.
    EXPECT_EQ(RecentPreference("maps", 3).RecentStack(), (std::vector<std::string>{"B", "c"}));
    recent.Clear();
    EXPECT_EQ(recent.RecentStrings(), "");
}

engine::Shared<Localization::LocalizationSet> Texts(
    SystemLanguage language, std::map<std::string, std::string, std::less<>> messages) {
    auto set = engine::Make<Localization::LocalizationSet>();
    set->Language = language;
    set->Messages = std::move(messages);
    return set;
}

TEST(Localization, AnswersInTheActiveLanguageElseInEnglish) {
    TestWorld world;
    // Before `Initialize` there are no messages, and the key comes back behind an "@".
    EXPECT_EQ(Localization::OK(), "@COMMON_CONFIRM_OK");
    const engine::Shared<Localization::LocalizationSet> sets[] = {
        Texts(SystemLanguage::English, {{"A", "Hello {0}"}, {"B", "one\\ntwo"}, {"N", "number"}}),
        Texts(SystemLanguage::Korean, {{"A", "안녕 {0}"}}),
    };
    Localization::Initialize(SystemLanguage::Korean, sets);
    EXPECT_EQ(Localization::Get("A", "Kim"), "안녕 Kim");
    // The message wants a value and gets none, so the key is returned instead of a half-filled
    // text.
    EXPECT_EQ(Localization::Get("A"), "A");
    // Missing in Korean, so the English one is taken. Its backslash and "n" are two characters
    // that become a line break.
    EXPECT_EQ(Localization::Get("B"), "one\ntwo");
    EXPECT_EQ(Localization::GetRaw("N"), "number");
    // There is no Thai set at all, so the English one answers for everything.
    Localization::Initialize(SystemLanguage::Thai, sets);
    EXPECT_EQ(Localization::Get("A", 1), "Hello 1");
}

TEST(DateTimeExtension, ChoosesThePhraseByTheLargestPart) {
    TestWorld world;
    const engine::Shared<Localization::LocalizationSet> sets[] = {
        Texts(SystemLanguage::English, {{"COMMON_MINUTE", "minutes"},
                                        {"COMMON_LONGTIME", "long"},
                                        {"COMMON_RESTTIME_DAYHR", "{0}d{1}h"},
                                        {"COMMON_RESTTIME_SEC_LEFT", "{0}s"},
                                        {"SCRATCH_NEXT_AD", "{0}:{1:00}"},
                                        {"SCRATCH_NEXT_AD_SEC_ONLY", "{0}s"}})};
    Localization::Initialize(SystemLanguage::English, sets);
    Date now = Date::UtcNow();
    EXPECT_EQ(DateTimeExtension::ToRelativeString(now - TimeSpan::OfSeconds(90)), "minutes");
    EXPECT_EQ(DateTimeExtension::ToRelativeString(now - TimeSpan::OfDays(31)), "long");
    EXPECT_EQ(DateTimeExtension::ToExpireDateString(TimeSpan::OfDays(1)), "1d0h");
    // A time already over isn't cut off at zero but keeps its sign.
    EXPECT_EQ(DateTimeExtension::ToExpireDateString(TimeSpan::OfSeconds(-5)), "-5s");
    // Minutes aren't carried over into hours, and seconds get two digits. Below a minute the other
    // phrase is used.
    EXPECT_EQ(DateTimeExtension::ToADExpireDateString(TimeSpan::OfSeconds(3600)), "60:00");
    EXPECT_EQ(DateTimeExtension::ToADExpireDateString(TimeSpan::OfSeconds(59)), "59s");
    // It is the first of January 2024.
    EXPECT_TRUE(DateTimeExtension::IsPaymentAgreementRequiredAge(Date(2005, 1, 2)));
    // Born on this day he turns 19 today and needs no agreement; one day later he is still 18 and
    // does.
    EXPECT_FALSE(DateTimeExtension::IsPaymentAgreementRequiredAge(Date(2005, 1, 1)));
}

TEST(HttpUtility, JoinsEqualNamesAndLeavesOutWhatIsEmpty) {
    auto values =
        HttpUtility::GetQueryStrings(*engine::Url::Parse("x://y?a=1&A=2&b=&c&d=hello+world%21"));
    // "a" and "A" are one name, "b" has an empty value and "c" none, which leaves two entries.
    EXPECT_EQ(values.size(), 2U);
    EXPECT_EQ(values.find("A")->second, "1,2");
    EXPECT_EQ(values["d"], "hello world!");
}

}  // namespace
