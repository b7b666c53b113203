#pragma once

#include "module/app/home/games/CreditBox.h"
#include "module/app/home/games/PrizeIcon.h"
#include "module/app/popup/Popup.h"

/// Tells the user what he has got. True when he doesn't want to see the rest.
class RewardController : public PopupBase<bool> {
public:
    struct Reward {
        Quvelo::Services::RewardType type = Quvelo::Services::RewardType::Unknown;
        int32_t count = 0;
        /// Its code and picture; without a picture the catalogue's.
        std::string item;
        std::string thumbnail;
        /// Key of the text; "" for the usual one.
        std::string message;
    };

    /// One popup after the other, each with the balances counting up from `before`. False when the user skipped the rest.
    /// Items belong to him from the call on. With `offersCards` an advert leads to the fortune cards.
    static engine::RoutineOf<bool> Show(std::vector<Reward> rewards, Credits before,
                                        std::string place = {}, bool offersCards = false);

    /// What `Show` does with items, for rewards that nobody is there to see.
    static void KeepItems(const std::vector<Reward>& rewards);
    /// The same in a few words, for who has left the screen that would show them.
    static void Tell(const std::vector<Reward>& rewards);

    /// What the balances have gained, for a prize whose answer was lost: nobody else tells it any more.
    static std::vector<Reward> Since(Credits before);

    // --- Its parts, set in the template

    engine::Ref<engine::Label> messageText;
    engine::Ref<PrizeIcon> icon;
    engine::Ref<engine::SceneObject> skipButton;
    engine::Ref<engine::SceneObject> adButton;
    engine::Ref<CreditBox> creditBox;

    void Skip() { Close(true); }
    void OpenADs();

private:
    void Present(const Reward& reward, Credits before);
    engine::Routine WatchAdvert();

    engine::RoutineHandle advert_;
};
