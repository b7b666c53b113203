#include "engine/assets/Resources.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/QuveloNative.h"
#include "module/QUVELO/QuveloContext.h"
#include "module/app/shell/QuveloApplication.h"

using Quvelo::QuveloContext;

namespace {
struct State {
    engine::Ref<QuveloContext> context;
    std::optional<DependencyActivator::Dependency> dependency;
    bool isShown = false;
};
engine::Global<State> state;

/// How somebody looks who hasn't signed in.
Quvelo::QuveloMetadata Starter() {
    Quvelo::QuveloMetadata starter = Quvelo::QuveloMetadata::CreateDefault();
    using enum QuveloPropertyFlag;
    starter.Set(Hair, "@HAR_00");
    starter.Set(ClothesShoes, "@SHO_00");
    constexpr std::pair<QuveloPropertyFlag, const char*> colors[] = {
        {Skin, "F5C4A6"}, {Hair, "7A4E3C"}, {Eyebrow, "6A4436"}, {Eye, "6B4632"}};
    for (const auto& [flag, color] : colors) starter.SetColor(flag, color);
    return starter;
}

Quvelo::QuveloMetadata SignedInUsers() {
    const QuveloUserInfo& user = QuveloUserInfo::Instance();
    return user.HasCharacter() && user.character ? *user.character : Starter();
}
}  // namespace

QuveloContext* QuveloApplication::MainContext() { return state->context.Get(); }

DependencyActivator::Dependency* QuveloApplication::MainContextDependency() {
    return state->dependency ? &*state->dependency : nullptr;
}

void QuveloApplication::ShowMainContext(bool isShown) {
    state->isShown = isShown;
    if (state->context) state->context->SetVisible(isShown);
}

engine::Routine QuveloApplication::InitializeSDK() {
    bool isStrong = QuveloSystemInfo::Grade() == QuveloSystemGrade::S;
    using Quality = QuveloContext::TextureQuality;
    QuveloContext& avatar = QuveloContext::Create(&Object(), SignedInUsers(),
                                                  isStrong ? Quality::Best : Quality::Normal);
    avatar.userId = QuveloUserInfo::Instance().userId;
    avatar.Object().name = "MAIN_CONTEXT";
    state->context = avatar;
    LoggingOut().Add(avatar, [&avatar] { avatar.Metadata = Starter(); });
    avatar.SetVisible(state->isShown);
    co_await avatar.WaitContentLoading();
    if (engine::ClipPlayer* player = avatar.ClipPlayer()) {
        for (const char* name : {"idle", "wave", "walk"}) {
            player->clips.push_back(
                engine::Resources::Load<engine::Clip>("figures/" + std::string(name)));
        }
        player->Play("idle");
    }
}
