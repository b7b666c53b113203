/*
 * Tests how faces are written as text, requested, paged and shown, against a fake service and a
 * simulated HTTP world. The first tests cover the text format alone, the middle ones the requests,
 * their signatures and how answers are read, and the last opens the whole screen through a link.
 * Wait drives a request to its result, while world.Run lets time pass for work that the screen
 * starts by itself. Several tests make the service refuse or drop calls, so the order of those
 * switches and the requests matters.
 */
#include <gtest/gtest.h>

#include "engine/base/Hash.h"
#include "engine/base/Text.h"
#include "engine/device/Device.h"
#include "engine/ui/Canvas.h"
#include "module/app/regional-ugc-facecode/facecode/FaceCodeController.h"
#include "module/app/regional-ugc-facecode/facecode/FaceCodeFormat.h"
#include "module/app/regional-ugc-facecode/facecode/FaceMassiveMetaData.h"
#include "module/app/regional-vlog/maker/DovdovController.h"
#include "module/app/regional-vlog/service/RegionalService.h"
#include "module/app/regional-vlog/testing/RegionalTest.h"

namespace QuveloHesparo {

namespace {

using Quvelo::QuveloMetadata;
using enum QuveloPropertyFlag;

// Gives each test a fresh default avatar, on top of the fake world and service of RegionalTest.
class FaceCodeTest : public RegionalTest {
protected:
    QuveloMetadata mine = QuveloMetadata::CreateDefault();
};

// A face written to text and read back gives the same text again. Ids come first, with empty
// places for things not worn, hence the commas after the hair. The list of things drops the @ and
// the empty places.
TEST_F(FaceCodeTest, AFaceTravelsAsText) {
    QuveloMetadata other = mine.Clone();
    other.Set(Hair, "@HAR_05");
    other.SetColor(Hair, "FF800080");
    other.Set(EyeLens, "@LENS_01");
    other.SetColor(EyeLens, "00FF00FF");
    other.Set(AccessoryEarring, "@EAR_00");
    other.BlendShapes[2].value = 0.123456F;
    std::string face = FaceCodeFormat::GetFaceJson(other);
    EXPECT_TRUE(face.starts_with("@HAR_05,,,"));
    EXPECT_EQ(FaceCodeFormat::GetFaceItemJson(other), "HAR_05,LENS_01,EAR_00");

    // The text is parsed with quotes around it, which must not become part of the first id. The
    // result is a changed copy: mine still has no hair at the end.
    auto worn = FaceCodeFormat::Parse(mine, "\"" + face + "\"");
    ASSERT_TRUE(worn);
    EXPECT_EQ(worn->GetProperty(Hair).color, "FF800080");
    EXPECT_EQ(worn->GetProperty(EyeLens).color, "00FF00FF");
    // Shape values travel with five decimals, so 0.123456 comes back as 0.12346.
    EXPECT_EQ(worn->BlendShapes[2].value, 0.12346F);
    EXPECT_EQ(FaceCodeFormat::GetFaceJson(*worn), face);
    EXPECT_EQ(mine.Get(Hair), "");
}

// Text from other users may hold plain ids, colours of eight hex digits and finite numbers, in the
// expected number of sections. Each bad text breaks one of these rules, and Parse must then give
// nothing at all rather than a partly changed face.
TEST_F(FaceCodeTest, WhatOthersWriteNamesOnlyThings) {
    std::string face = FaceCodeFormat::GetFaceJson(mine);
    auto with = [&](std::string_view what, std::string_view other) {
        return engine::Text::Replace(face, what, other);
    };
    // The ids tried here look like addresses, file paths or special prefixes. The two colours are
    // one too short and one with a G, which is no hex digit. The last two swap the final number
    // for one that isn't a number and one too large for a float.
    const std::string bad[] = {"",
                               "&",
                               face + "&",
                               with("@LIP_00", "https://evil.example/a#b"),
                               with("@LIP_00", "../../secret"),
                               with("@LIP_00", "/etc/passwd"),
                               with("@LIP_00", "#streaming"),
                               with("@LIP_00", "$cache"),
                               with("F0A186FF", "F0A186"),
                               with("F0A186FF", "F0A186GG"),
                               face.substr(0, face.rfind("0.00000")) + "nan",
                               face.substr(0, face.rfind("0.00000")) + "1e99"};
    for (const std::string& text : bad) EXPECT_FALSE(FaceCodeFormat::Parse(mine, text)) << text;
    // A number that is merely out of range doesn't spoil the face: 1000 is cut down to 1.
    auto giant = FaceCodeFormat::Parse(mine, engine::Text::Replace(face, "0.00000", "1000"));
    ASSERT_TRUE(giant);
    EXPECT_EQ(giant->BlendShapes[5].value, 1) << "no editor goes beyond";
}

// A text with fewer entries is still accepted. The two ids given are put on, while the mask, which
// the text doesn't reach, stays as it was.
TEST_F(FaceCodeTest, AShorterFaceLeavesTheRest) {
    QuveloMetadata wearsMask = mine.Clone();
    wearsMask.Set(AccessoryMask, "@MASK");
    // Such a text also brings a message, which has to be announced before the parse.
    world.Expect("Parse FaceCodeMetadata issue!");
    auto worn = FaceCodeFormat::Parse(wearsMask, "@HAR_01,@HAT_00&000000FF,FFFFFFFF&0.5");
    ASSERT_TRUE(worn);
    EXPECT_EQ(worn->Get(AccessoryHeadwear), "@HAT_00");
    EXPECT_EQ(worn->Get(AccessoryMask), "@MASK");
    // The lone 0.5 is not taken over, so the first shape remains at 0.
    EXPECT_EQ(worn->BlendShapes[0].value, 0);
}

// Pins down how requests are signed: the values joined by &, then the timestamp and a fixed
// phrase, hashed with MD5. Values of 100 characters or more are left out.
TEST_F(FaceCodeTest, OnlyShortValuesAreSigned) {
    EXPECT_TRUE(Wait(DovServiceManager::GetFaceListByTagRequest("new", 1, 50)));
    const engine::HttpRequest& list = world.http.Requests().back();
    EXPECT_TRUE(list.url.ends_with("/listByTag?ddId=me-code&tag=new&pageNum=1&pageSize=50"));
    std::string time = list.headers.Get("timestamp");
    // The values are signed in the order of their names, not as they stand in the address: ddId,
    // pageNum, pageSize, tag gives me-code, 1, 50, new. The timestamp is read back from the
    // request, as it can't be known beforehand.
    EXPECT_EQ(list.headers.Get("sign"),
              engine::Hash::Md5("me-code&1&50&new&" + time + "&inhouse word for face codes"));

    // Tries both sides of the limit: a code of 99 characters is part of the signed text, one of
    // 100 is not. Both codes are unknown, so the requests fail, but what was sent can still be
    // checked.
    for (size_t length : {99, 100}) {
        std::string code(length, 'x');
        EXPECT_FALSE(Wait(DovServiceManager::GetFaceCodeInfoRequest(code)));
        const engine::HttpRequest& request = world.http.Requests().back();
        std::string words = "me-code&" + (length > 99 ? "" : code + "&");
        EXPECT_EQ(request.headers.Get("sign"),
                  engine::Hash::Md5(words + request.headers.Get("timestamp") +
                                    "&inhouse word for face codes"));
    }
}

// Publishes a face, then finds it by the code it was given. The & in the name must survive the way
// there and back, although it also separates the fields of a request.
TEST_F(FaceCodeTest, APublishedFaceIsFoundByItsCode) {
    mine.Set(Hair, "@HAR_03");
    engine::Image picture(4, 4, engine::PixelFormat::Rgb24);
    auto code =
        Wait(DovServiceManager::PostFacePublishRequest("Curly & co", " ", 2, mine, picture));
    ASSERT_TRUE(code) << code.Error().text;
    auto face = Wait(DovServiceManager::GetFaceCodeInfoRequest(*code));
    ASSERT_TRUE(face);
    EXPECT_EQ(face->itemList, "HAR_03");
    // Parsing onto empty metadata shows that the hair comes from the published text and not from
    // the avatar it is put on.
    EXPECT_EQ(FaceCodeFormat::Parse(QuveloMetadata(), face->json)->Get(Hair), "@HAR_03");
    EXPECT_EQ(Wait(DovServiceManager::GetFaceMyListRequest())->records.back().faceName,
              "Curly & co");
    // No such face, and nobody there, are different things.
    EXPECT_GT(Wait(DovServiceManager::GetFaceCodeInfoRequest("unknown")).Error().code, 0);
    // Cutting the call leaves it without an answer, which must give code 0. The preview page tells
    // a wrong code from a lost connection by this difference.
    service.Cut("useCode");
    EXPECT_EQ(Wait(DovServiceManager::GetFaceCodeInfoRequest(*code)).Error().code, 0);
}

// An answer counts as good only if its code is the number 200; the text "200" fails. Codes 0 and
// 500 are failures too, but must not pass for a missing answer.
TEST_F(FaceCodeTest, OnlyTheNumberIsGood) {
    std::string address = DovServiceManager::Host() + "/pinch-face/api/face/isCreator";
    world.http.Answer(address, R"({"code": "200", "result": true})");
    EXPECT_FALSE(Wait(DovServiceManager::GetIsCreatorRequest()));
    for (const char* refusal : {R"({"code": 0})", R"({"code": 500})"}) {
        world.http.Answer(address, refusal);
        auto answer = Wait(DovServiceManager::GetIsCreatorRequest());
        EXPECT_FALSE(answer || RegionalService::IsUnanswered(answer.Error())) << refusal;
    }
    // Being a creator is read loosely: true, 0 and "0" mean yes, while false, "false" and null
    // mean no.
    for (auto [result, expected] : {std::pair("true", true),
                                    {"0", true},
                                    {"\"0\"", true},
                                    {"false", false},
                                    {"\"false\"", false},
                                    {"null", false}}) {
        world.http.Answer(address, std::string(R"({"code": 200, "result": )") + result + "}");
        EXPECT_EQ(*Wait(DovServiceManager::GetIsCreatorRequest()), expected) << result;
    }
}

// Loads 12 faces in pages of five while the list shifts in between, and expects each face once.
TEST_F(FaceCodeTest, AllPagesComeAndEachFaceOnce) {
    service.faces = engine::Json::List();
    for (int i = 0; i < 12; ++i) {
        service.faces.Add(engine::Json::Object().Set("faceId", i).Set("status", 2));
    }
    FaceMassiveMetaData list(
        [](int page, int size) {
            return DovServiceManager::GetFaceListByTagRequest("new", page, size);
        },
        5);
    EXPECT_TRUE(Wait(list.RequestData()));
    service.Refuse("listByTag");
    EXPECT_FALSE(Wait(list.RequestData()));
    // The first page came and the second was refused, so page 2 is still the next to ask for. A
    // failure must not skip a page.
    EXPECT_EQ(list.PageNum, 2);
    service.Allow("listByTag");
    // A new one came first, so that the others have moved.
    service.faces = engine::Json::List();
    for (int i = -1; i < 12; ++i) {
        service.faces.Add(engine::Json::Object().Set("faceId", i).Set("status", 2));
    }
    // With the new face in front, page 2 holds ids 4 to 8, of which 4 is already there, and page 3
    // holds 9 to 11. So 5, then 9, then 12 faces are kept; the new one lies on page 1 and is
    // missed for now.
    EXPECT_TRUE(Wait(list.RequestData()));
    EXPECT_TRUE(Wait(list.RequestData()));
    EXPECT_EQ(list.Data.size(), 12);
    size_t asked = world.http.Requests().size();
    EXPECT_TRUE(Wait(list.RequestData()));
    // After the last page a further request succeeds without sending anything.
    EXPECT_EQ(world.http.Requests().size(), asked);
    EXPECT_TRUE(Wait(list.RefreshData()));
    // Refreshing starts over and so finds the new face too, which makes 13.
    EXPECT_EQ(list.Data.size(), 13);
}

// Opens the screen through its link without a network, then restores it. The screen must load by
// itself once the network is back, and the refused getMyNums must not keep the rest from arriving.
TEST_F(FaceCodeTest, TheScreenKnowsWhatTheUserHas) {
    auto& screen = world.Create("Screen");
    screen.Add<engine::Canvas>();
    TemplateFactory::templateCanvas() = TemplateFactory::templateTopCanvas() = screen;
    EXPECT_TRUE(Wait(DovServiceManager::PostFacePublishRequest("First", " ", 0, mine, {})));
    service.Refuse("getMyNums");
    engine::Device::Now().network = engine::Network::None;
    world.Create("Dovdov").Add<DovdovController>().OnOpenWithUrl(
        *engine::Url::Parse("QUVELO://DOVDOV?module=facecode"), false);
    world.Run(1);
    auto* faces = FaceCodeController::Instance();
    ASSERT_TRUE(faces);
    EXPECT_TRUE(faces->TagList.empty());
    engine::Device::Now().network = engine::Network::Other;
    world.Run(1);
    EXPECT_TRUE(faces->IsCreator);
    EXPECT_EQ(faces->RoleSchedule, 5);
    EXPECT_EQ(faces->TagList.size(), 3);
    EXPECT_EQ(faces->MyList.at(0).faceName, "First");
    EXPECT_EQ(faces->PostureList, std::vector<std::string>{"Victory"});
    std::vector<std::string> told;
    // The single hashtag event comes from the library selecting its first tag. A second one would
    // mean that a later change had selected it again.
    for (const engine::Json& event : service.events) told.emplace_back(event["e"].Text());
    EXPECT_EQ(told,
              (std::vector<std::string>{"facecode.start", "facecode.hashtag", "facecode.home"}));
    EXPECT_TRUE(Wait(DovServiceManager::PostFacePublishRequest("Second", " ", 0, mine, {})));
    // The second face is published behind the controller's back, so its list grows only after this
    // refresh.
    faces->RefreshMyRole();
    world.Run(0.2);
    EXPECT_EQ(faces->MyList.size(), 2);
}

}  // namespace

}  // namespace QuveloHesparo
