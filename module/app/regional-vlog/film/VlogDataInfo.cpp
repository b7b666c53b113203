#include "module/app/regional-vlog/film/VlogDataInfo.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/graphics/Camera.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.API/catalogue/ShellQuestion.h"
#include "module/QUVELO.API/session/ProfileRequests.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/bridge/NativeProxyScenes.h"
#include "module/app/regional-vlog/film/FilmStage.h"
#include "module/app/regional-vlog/service/RegionalService.h"

ENGINE_COMPONENT(QuveloHesparo::VlogDataInfo, "QuveloHesparo.VlogDataInfo", time)

namespace QuveloHesparo {

namespace {

using Character = QuveloPhotoBoothCharacter;
using Quvelo::QuveloMetadata;

Character Me() {
    const QuveloUserInfo& user = QuveloUserInfo::Instance();
    Character me;
    me.userId = user.userId;
    me.characterId = user.characterId;
    me.profilePic = user.profilePic;
    me.name = user.name;
    return me;
}

/// As the user looks now, saved or not.
QuveloMetadata Own() {
    if (auto* avatar = MainAvatar::MainContext()) return avatar->Metadata.Clone();
    return QuveloUserInfo::Instance().character.value_or(QuveloMetadata::CreateDefault()).Clone();
}

/// One for each place.
engine::RoutineOf<engine::Result<std::vector<QuveloMetadata>>> Describe(VlogChoice choice) {
    std::string own = QuveloUserInfo::Instance().characterId;
    std::vector<Character> others;
    for (const Character& each : choice.characters)
        if (each.characterId != own) others.push_back(each);
    std::vector<QuveloMetadata> found;
    if (!others.empty()) {
        auto answer =
            co_await Quvelo::Services::QuveloServiceManager::CharactersMetadataRequest(others);
        auto read = answer.isSuccess() ? answer.Value() : nullptr;
        if (!read || read->characters.empty()) co_return engine::Error{"nobody knows the members"};
        found = read->characters;
    }
    std::vector<QuveloMetadata> avatars;
    size_t places = size_t(std::max(choice.booth->maxUserCount, 1));
    size_t other = 0;
    for (size_t place = 0; place < places; ++place) {
        bool isOwn = choice.characters.empty() ||
                     choice.characters[place % choice.characters.size()].characterId == own;
        avatars.push_back(isOwn ? Own() : found[other++ % found.size()].Clone());
    }
    co_return avatars;
}

engine::RoutineOf<engine::Result<std::shared_ptr<Quvelo::QuveloRendering>>> Render(
    VlogChoice choice) {
    using enum QuveloBoothConstants::BoothType;
    if (!choice.booth) co_return engine::Error{"there is no such booth"};
    auto avatars = co_await Describe(choice);
    if (!avatars) co_return avatars.Error();
    auto type = choice.booth->BoothType();
    constexpr int width = 1024;
    Quvelo::QuveloRenderMessage message;
    message.type = type == VIDEO || type == RANDOM ? "videobooth" : "photobooth";
    message.renderData = engine::ToJson(*choice.booth);
    message.characterMetadatas = std::move(*avatars);
    message.ignoreRootTransform = choice.booth->ignoreRootTransform;
    message.width = width;
    co_return co_await Quvelo::QuveloRenderer::Render(std::move(message));
}

/// The last question's answer counts, so only one is asked at a time.
engine::RoutineOf<engine::Result<std::vector<Character>>> AskMembers(int count) {
    engine::Promise<std::string> asked;
    NativeProxyTemplate::GetDefaultSelectedMembers(
        count, [asked](std::string answer) { asked.Give(std::move(answer)); });
    constexpr double patience = 10;
    auto answer = co_await Within(patience, asked.Answer());
    auto json = engine::Json::Parse(answer.ValueOr("")).ValueOr({});
    std::vector<Character> members;
    for (const engine::Json& each : json["characters"])
        members.push_back(engine::FromJson<Character>(each));
    if (members.empty()) members.push_back(Me());
    co_return members;
}

bool IsSame(const VlogChoice& a, const VlogChoice& b) {
    return a.booth->id == b.booth->id &&
           std::ranges::equal(a.characters, b.characters, {}, &Character::characterId,
                              &Character::characterId);
}

}  // namespace

engine::Answer<std::shared_ptr<Quvelo::QuveloRendering>> VlogBoothRenderer::RenderBooth(
    VlogChoice choice) {
    return AnswerOf(Render(std::move(choice)));
}
engine::Answer<std::vector<Character>> VlogBoothRenderer::DefaultMembers(int count) {
    return AnswerOf(AskMembers(count));
}

engine::Answer<> VlogDataInfo::Choose(VlogChoice choice) {
    if (rendering_ && IsSame(choice, choice_)) {
        choice_ = std::move(choice);
        Show();
        return {engine::Nothing{}};
    }
    return AnswerOf(Fill(std::move(choice)));
}

engine::RoutineOf<engine::Result<>> VlogDataInfo::Fill(VlogChoice choice) {
    engine::Ref<VlogDataInfo> self(*this);
    uint32_t question = ++question_;
    auto made = co_await VlogBoothRenderer::RenderBooth(choice);
    if (!self || question != question_) co_return engine::Error::Cancelled();
    hasFailed_ = !made;
    if (!made) co_return made.Error();
    rendering_ = *made;
    choice_ = std::move(choice);
    if (auto* camera = Booth()->MainCamera()) angle_ = camera->angle;
    Show();
    co_return engine::Nothing{};
}

void VlogDataInfo::Show() {
    auto& picture = Object().GetOrAdd<engine::Picture>();
    picture.texture = rendering_->Picture();
    engine::UiRect& rect = engine::UiRect::Of(Object());
    float ratio = float(rendering_->Picture()->Width()) / float(rendering_->Picture()->Height());
    rect.SetSize({rect.Width(), rect.Width() / ratio});
    if (auto* camera = Booth()->MainCamera()) {
        // The film's background is seen around the avatars.
        camera->background = {0, 0, 0, 0};
        camera->angle = angle_ / choice_.lensScale;
        camera->shift = choice_.lensOffset;
    }
    if (!IsSeen()) OnHide();
}

// --- Fingers ---------------------------------------------------------------------------------------

FilmItem::Mover VlogDataInfo::MoveFromHere() {
    if (!videoInfo.usePostLUT) return FilmItem::MoveFromHere();
    return [this, before = choice_.lensOffset](engine::Vector2 /*units*/, engine::Vector2 shares) {
        constexpr float farthest = 10;
        engine::Vector2 offset = before - choice_.lensScale * shares;
        choice_.lensOffset = glm::clamp(offset, -farthest, farthest);
        Show();
    };
}

FilmItem::Scaler VlogDataInfo::ScaleFromHere() {
    if (!videoInfo.usePostLUT) return FilmItem::ScaleFromHere();
    return [this, before = choice_.lensScale](float ratio) {
        choice_.lensScale = std::clamp(ratio * before, 0.1F, 20.0F);
        Show();
    };
}

// --- Its moments -----------------------------------------------------------------------------------

void VlogDataInfo::OnShow(double inside, bool isPlaying) {
    if (!Booth()) return;
    rendering_->Stage()->SetActive(true);
    Booth()->ShowAt(inside);
    if (isPlaying) Booth()->Play();
}

/// Nobody draws what nobody sees.
void VlogDataInfo::OnHide() {
    if (Booth()) rendering_->Stage()->SetActive(false);
}

engine::Answer<> VlogDataInfo::ShowAt(double inside) {
    OnShow(inside, false);
    return {engine::Nothing{}};
}

void VlogDataInfo::OnDraw() {
    if (auto* camera = Booth() ? Booth()->MainCamera() : nullptr) camera->DrawNow();
}

}  // namespace QuveloHesparo
