/*
 * Draws codes and reads them back with Detect, so that the link is checked as it comes out of the
 * picture, and then tries inputs that have no code.
 */
#include "module/QUVELO.API/QuveloQRCodeGenerator.h"

#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"

namespace {

using Codes = QuveloQRCodeGenerator;

TEST(QuveloQRCodeGenerator, ACodeLeadsToTheProfileCard) {
    engine::TestWorld world;
    QuveloRuntimeSettings::Active().webHost = "https://web.test";
    auto code = Codes::CreateQRCodeWithInAppLink("abc");
    ASSERT_TRUE(code);
    EXPECT_EQ(code->Width(), 256);
    auto link = Codes::Detect(code->Content());
    EXPECT_EQ(link, "https://web.test/qr?quvelo%3A%2F%2FHOME%2FPROFILE%2FCARD%3Fabc");
    EXPECT_TRUE(Codes::isInAppLikURL(*link));
    // The page alone isn't enough; the deep link has to follow it.
    EXPECT_FALSE(Codes::isInAppLikURL("https://web.test/qr"));
}

TEST(QuveloQRCodeGenerator, WhatCannotBeIsNone) {
    engine::TestWorld world;
    // The largest QR code holds 2953 bytes, so no picture size could help here.
    EXPECT_FALSE(Codes::CreateQRCode(std::string(5000, 'x')));
    // Has a code, but not of 64 points.
    const std::string longText(140, 'x');
    EXPECT_FALSE(Codes::CreateQRCode(longText));
    EXPECT_TRUE(Codes::CreateQRCode(longText, 128, 128));
    EXPECT_FALSE(Codes::CreateQRCode(""));
    EXPECT_FALSE(Codes::Detect(engine::Image(64, 64)));
}

}  // namespace
