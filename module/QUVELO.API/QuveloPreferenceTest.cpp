/*
 * Follows the preferences through one life: absent, filled, kept and cleared. Each step builds on
 * the one before, so their order matters.
 */
#include "module/QUVELO.API/QuveloPreference.h"

#include "engine/testing/TestWorld.h"

namespace {

TEST(QuveloPreference, KeepsWhatItHadWhenTheDocumentCannotBeRead) {
    engine::TestWorld world;
    EXPECT_EQ(QuveloPreference::Instance(), nullptr);
    QuveloPreference::Initialize(
        *engine::Json::Parse(R"({"json":{"termsDate":"2023-05-06","styleUrl":"s"}})"));
    // Not an object, so the values read above must survive it.
    QuveloPreference::Initialize(engine::Json());
    ASSERT_NE(QuveloPreference::Instance(), nullptr);
    EXPECT_EQ(QuveloPreference::Instance()->TermsDate(), engine::Date(2023, 5, 6));
    EXPECT_EQ(QuveloPreference::Instance()->TermsNoticeDate(), engine::Date(2019, 8, 1));
    // This one is an object without "json", which clears them.
    QuveloPreference::Initialize(engine::Json::Object());
    EXPECT_EQ(QuveloPreference::Instance(), nullptr);
}

}  // namespace
