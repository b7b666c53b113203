/*
 * Turns a portrait photo into an avatar description and shows it on the main avatar. The handler
 * put in place at start runs OnGenerate, which awaits Processing and then LoadTransparentCharacter
 * before it answers. Processing finds the face, asks the service, fetches the contents named in
 * the answer and builds the description, in that order, since these steps feed one another. An
 * empty optional carries a failure up from there and becomes a false answer with empty text.
 */
#include "module/app/studio/face/CharacterGenerator.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/SureCallback.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/jobs/Jobs.h"
#include "engine/scene/Waits.h"
#include "engine/world/World.h"
#include "module/KIVRA/tracking/FindFace.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO.API/session/ProfileRequests.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/QUVELO/photo/QuveloRoomRenderer.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/studio/preview/QuveloCamera.h"

using engine::Json;
using engine::Log;
using engine::Text;
using Quvelo::QuveloMetadata;
using enum QuveloPropertyFlag;

namespace {

// The handler itself returns nothing. The routine goes to the dispatcher, and the outcome arrives
// through completed.
const engine::AtStart install([] {
    *NativeProxyCharacterGenerator::OnGenerate = [](engine::Image photo, bool isMale,
                                                    auto completed) {
        engine::Dispatcher::Start(
            CharacterGenerator::OnGenerate(std::move(photo), isMale, std::move(completed)));
    };
});

/// What the service's answer tells as contents.
constexpr std::pair<const char*, QuveloPropertyFlag> features[] = {{"glasses", ClothesGlasses},
                                                                   {"hair", Hair},
                                                                   {"doubleEyelid", DoubleEyelid},
                                                                   {"faceHair", FaceHair},
                                                                   {"eyebrow", Eyebrow}};

/// As the service reads it.
std::string Landmarks(const KIVRA::FaceInPhoto& face) {
    Json rect;
    rect.Set("x1", face.rect.left).Set("x2", face.rect.right);
    rect.Set("y1", face.rect.top).Set("y2", face.rect.bottom);
    Json points = Json::List();
    for (const engine::Vector2& point : face.points)
        points.Add(Json::List().Add(point.x).Add(point.y));
    Json visibilities = Json::List();
    for (float visibility : face.visibilities) visibilities.Add(int32_t(visibility));
    Json json;
    json.Set("id", face.id).Set("eye_dist", 0).Set("rect", std::move(rect));
    json.Set("imageWidth", face.picture.width).Set("imageHeight", face.picture.height);
    json.Set("roll", face.roll).Set("pitch", face.pitch).Set("yaw", face.yaw);
    json.Set("score", face.score).Set("points", std::move(points));
    json.Set("visibilities", std::move(visibilities)).Set("isSuccess", true);
    return json.Write();
}

// Joins the user's id with the UTC time in seconds, so the value changes from user to user and
// from one second to the next.
std::string RequestHash() {
    return QuveloUserInfo::Instance().userId + "_" + std::to_string(engine::Time::UtcMs() / 1000);
}

/// So that the catalogue has them when the description is put together.
engine::Routine LoadFeatures(Json answer) {
    std::vector<std::string> ids;
    for (const auto& feature : features) {
        std::string id(answer["feature"][feature.first].Text());
        // Features without an id are skipped, and an id that two features share is asked for once.
        if (!id.empty() && std::ranges::count(ids, id) == 0) ids.push_back(std::move(id));
    }
    // Without ids there is no request. The result can be dropped because CreateMetadata looks the
    // same ids up again with FindContent.
    if (!ids.empty())
        std::ignore = co_await QuveloContentsExtention::FindContentAsync(std::move(ids));
}

/// The forms that the strength applies to count more than the others.
void ApplyShapes(QuveloMetadata& description, const Json& answer) {
    const Json& character = answer["character"];
    // Without a bestStrength the factor is 1, which leaves the strong forms as they are.
    float strength = character["bestStrength"].AsFloat(1);
    for (const auto& member : answer["blendShape"].Members()) {
        std::string_view name = member.key;
        // The description keeps its names in lower case, so EyeBig is sought as eyebig. Names that
        // it doesn't have are passed over.
        auto shape = std::ranges::find(description.BlendShapes, Text::Lower(name),
                                       &QuveloMetadata::BlendShapeItem::name);
        if (shape == description.BlendShapes.end()) continue;
        // The service counts in hundredths: 40 becomes 0.4.
        shape->value = member.value.AsFloat() * 0.01F;
        // Compared in the answer's own spelling, upper and lower case included, unlike the lookup
        // above.
        bool isStrong = std::ranges::any_of(character["features"],
                                            [&](const Json& each) { return each.Text() == name; });
        // The strength counts squared: at 0.8, a form of 0.5 becomes 0.5 * 0.64 = 0.32.
        if (isStrong) shape->value *= strength * strength;
    }
}

}  // namespace

std::optional<QuveloMetadata> CharacterGenerator::CreateMetadata(const Json& answer) {
    const Json& feature = answer["feature"];
    // One of the two objects is enough. An answer such as {"error":"busy"} has neither and gives
    // no description.
    if (!feature.IsObject() && !answer["blendShape"].IsObject()) return std::nullopt;
    QuveloMetadata description = QuveloMetadata::CreateDefault();
    ApplyShapes(description, answer);
    // The same table drives LoadFeatures, so a feature added to it is both fetched and set. The
    // lookup here doesn't wait, which is why the fetching has to come first.
    for (const auto& [name, flag] : features) {
        auto content = QuveloContents::FindContent(feature[name].Text());
        description.SetContent(flag, content.get());
    }
    // What counts is whether a lip colour was told; its value isn't carried over.
    if (!feature["lipColor"].Text().empty()) description.Set(Lips, "@LIP_2");
    // Anything but "male", in whatever case, gives false. OnGenerate later replaces this with the
    // caller's choice.
    description.IsMale = Text::Equal(feature["gender"].Text(), "male", engine::LetterCase::Any);
    description.SetAllDirty();
    return description;
}

engine::RoutineOf<std::optional<QuveloMetadata>> CharacterGenerator::Processing(engine::Image photo,
                                                                                bool isMale) {
    Log::Info("START PROCESSING");
    // Somebody's face goes nowhere in the open.
    if (!QuveloRuntimeSettings::Active().faceToAvatarHost.starts_with("https://")) {
        Log::Warning("requestHash : fail");
        co_return std::nullopt;
    }
    auto face = co_await KIVRA::FindFace(std::move(photo));
    if (!face) {
        Log::Warning("requestHash : fail");
        co_return std::nullopt;
    }
    // Has to come before the encoding: Landmarks reads the picture's width and height, and the job
    // below moves the picture out of the face.
    std::string landmarks = Landmarks(*face);
    constexpr int best = 100;
    auto jpeg = co_await engine::Jobs::Run(
        [picture = std::move(face->picture)] { return engine::EncodeJpeg(picture, best); });
    if (!jpeg) co_return std::nullopt;
    Log::Info("Create Face");
    auto request = Quvelo::Services::QuveloServiceManager::CreateFace(
        RequestHash(), std::move(*jpeg), isMale, landmarks);
    co_await request;
    // An answer that gets past this but describes no face is turned down by CreateMetadata.
    if (request.isNetworkError()) co_return std::nullopt;
    co_await LoadFeatures(request.Json());
    co_return CreateMetadata(request.Json());
}

// Works on its own copy of the description. The transparent dress and the emptied slots therefore
// reach the avatar, but not the JSON that OnGenerate sends back.
engine::Routine CharacterGenerator::LoadTransparentCharacter(QuveloMetadata description) {
    MainAvatar::MainContextHold awake;
    auto loading = Loading::Create();
    engine::Ref<Quvelo::QuveloContext> avatar(MainAvatar::MainContext());
    if (!avatar) co_return;
    if (auto* room = MainAvatar::MainRoomRenderer()) room->SetFill(0);
    if (auto* camera = MainAvatar::MainQuveloCamera())
        camera->SetPosition(QuveloCamera::PositionType::Face);
    avatar->Object().SetLocalAngles({0, 0, 0});
    std::ignore = co_await QuveloContentsExtention::FindContentAsync(std::string("TRANSPARENT_1"));
    // Asked again because the avatar may have gone while the content was awaited.
    if (!avatar) co_return;
    description.Set(ClothesDress, "@TRANSPARENT_1");
    for (QuveloPropertyFlag flag :
         {ClothesTop, ClothesBottom, ClothesShoes, ClothesSocks, ClothesGlove, AccessoryBracelet,
          AccessoryNecklace, AccessoryRing, NailArt}) {
        if (!description.Get(flag).empty()) description.Set(flag, "");
    }
    co_await avatar->WaitApplyMetadata(description);
}

engine::Routine CharacterGenerator::OnGenerate(engine::Image photo, bool isMale,
                                               NativeProxyCharacterGenerator::Completed completed) {
    // Carries false and empty text as the answer for a routine that ends before one of the calls
    // below.
    engine::SureCallback<bool, const std::string&> answer(std::move(completed), false, "");
    auto description = co_await Processing(std::move(photo), isMale);
    if (!description) {
        answer(false, "");
        co_return;
    }
    description->IsMale = isMale;
    co_await LoadTransparentCharacter(*description);
    // Also reached when LoadTransparentCharacter found no avatar and returned early: the
    // description is complete without one.
    answer(true, description->ToJSON());
}
