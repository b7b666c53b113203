#include "module/app/home/games/RewardController.h"

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/text/Localization.h"

ENGINE_COMPONENT(RewardController, "RewardController", messageText, iconImage, coinIcon, vokkIcon,
                 skipButton, creditBox)
ENGINE_CALLS(RewardController, Skip)

using Quvelo::Services::RewardType;

namespace {

std::string TextOf(const RewardController::Reward& reward) {
    std::string usual = reward.type == RewardType::COIN   ? "QUEST_CONGRAT_GOT_COIN"
                        : reward.type == RewardType::VOKK ? "QUEST_CONGRAT_GOT_VOKK"
                                                          : "QUEST_CONGRAT_GOT_ITEM";
    return Localization::Get(reward.message.empty() ? usual : reward.message,
                             engine::Format("{0:#,0}", reward.count));
}

}  // namespace

engine::RoutineOf<bool> RewardController::Show(std::vector<Reward> rewards, Credits before,
                                               std::string place) {
    for (const Reward& reward : rewards) {
        if (!reward.item.empty()) QuveloAccountUser::UpdateMyItem(reward.item);
    }
    for (size_t i = 0; i < rewards.size(); ++i) {
        auto* popup = TemplateFactory::Instantiate<RewardController>();
        if (!popup) co_return true;
        popup->Place = place;
        popup->skipButton->SetActive(i + 1 < rewards.size());
        popup->Present(rewards[i], before);
        bool isSkipped = false;
        popup->OnPopupClosed()->Add(*popup, [popup, &isSkipped] { isSkipped = popup->Result; });
        co_await popup->Open();
        if (isSkipped) co_return false;
    }
    co_return true;
}

void RewardController::Present(const Reward& reward, Credits before) {
    engine::Log::Info(
        engine::Format("TYPE : {0} - {1} {2}", int(reward.type), reward.message, reward.thumbnail));
    messageText->text = TextOf(reward);
    ShowPicture(reward);
    creditBox->SetMenual(before);
    creditBox->UpdateCredit(true);
}

void RewardController::ShowPicture(const Reward& reward) {
    coinIcon->SetActive(reward.type == RewardType::COIN);
    vokkIcon->SetActive(reward.type == RewardType::VOKK);
    auto show = [this](const std::string& thumbnail) {
        iconImage->Object().SetActive(true);
        TextureDownloaderExtensions::SetTextureFromUrl(*iconImage, thumbnail, engine::Color32());
    };
    if (!reward.thumbnail.empty()) return show(reward.thumbnail);
    if (reward.item.empty()) return;
    QuveloContentsExtention::FindContentAsync(reward.item)
        .Then(*this, [show](const engine::Result<QuveloContent>& found) {
            if (found) show(found->thumbnail);
        });
}
