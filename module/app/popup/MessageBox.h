#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Routine.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.API/MessageBoxContent.h"
#include "module/app/popup/Popup.h"

namespace engine {
class Label;
class LineLayout;
class Graphic;
class Slider;
}  // namespace engine

/// The general dialog: a title, a text and up to three buttons. Who made it reads the flags when it has closed.
class MessageBox : public PopupBase<bool> {
public:
    /// Not opened yet; null without its template.
    static MessageBox* ShowMessageBox(const std::string& title, const std::string& message,
                                      const std::string& okButton = {},
                                      const std::string& cancelButton = {});
    static MessageBox* ShowMessageBox(MessageBoxContent content) {
        return CreateMessageBox(std::move(content));
    }
    static MessageBox* CreateMessageBox(MessageBoxContent content);

    /// Opens one and waits for the answer: true unless the user refused, which only a box with a cancel button allows.
    static engine::RoutineOf<bool> Ask(std::string title, std::string message, std::string okButton,
                                       std::string cancelButton = {});
    /// The same where the text tells what agreeing costs.
    static engine::RoutineOf<bool> AskToPay(std::string title, std::string message,
                                            std::string okButton);
    /// The same where closing it says nothing: true or false by the button, else none.
    static engine::RoutineOf<std::optional<bool>> Choose(std::string title, std::string message,
                                                         std::string okButton,
                                                         std::string cancelButton);

    /// What the user chose with "don't show again".
    static bool GetCanShow(const std::string& dontShowAgainKey);
    static void SetCanShow(const std::string& dontShowAgainKey, bool canShow);

    /// One after the other, until the user follows one's link: it opens within the application unless `follow` takes it.
    /// `accepted` hears of each that wasn't closed with a no.
    static engine::Routine ShowNotices(std::vector<MessageBoxContent> notices,
                                       std::function<void(const MessageBoxContent&)> accepted = {},
                                       std::function<void(const std::string& url)> follow = {});

    /// Ends itself unseen when the user doesn't want to see it again.
    WaitPopupResult Open() override;

    /// Closed by anything but a yes, where there was a no.
    bool isCanceled = false;
    bool isLinked = false;

    // --- Its buttons

    void OnOk();
    void OnCancel();
    void OnLink();
    void OnCloseWithDontShowAgain();
    void OnToggleDontShowAgain(bool value);

    // --- Its parts, set in the template

    engine::Ref<engine::UiRect> popupPanel;
    engine::Ref<engine::UiRect> imagePanel;
    engine::Ref<engine::Graphic> imageBackground;
    /// A `Picture` where there may be a video.
    engine::Ref<engine::Graphic> messageBoxImage;
    /// Of a video.
    engine::Ref<engine::Slider> videoProgress;
    engine::Ref<engine::SceneObject> closeButton;
    engine::Ref<engine::Label> titleTextUI;
    engine::Ref<engine::Label> descriptionTextUI;
    engine::Ref<engine::LineLayout> messagesUI;
    engine::Ref<engine::SceneObject> buttonsGroup;
    engine::Ref<engine::Label> okButtonTextUI;
    engine::Ref<engine::Label> cancelButtonTextUI;
    engine::Ref<engine::Label> linkButtonTextUI;
    engine::Ref<engine::Label> linkButtonOnImage;
    engine::Ref<engine::SceneObject> emptyButton;
    engine::Ref<engine::SceneObject> dontShowAgainButton;
    engine::Ref<engine::SceneObject> messageBoxCloseButton;

    using PopupBase<bool>::Close;
    void Close() override;
    void OnStart() override;
    void OnDestroy() override;

private:
    /// Opens it; none when there is no box, too.
    static engine::RoutineOf<std::optional<bool>> Chosen(MessageBox* made);

    void SettleAnswer();
    void ShowPicture();
    engine::Routine PrepareVideo();
    void ShowTexts();
    void ShowButtons();

    MessageBoxContent content_;
    bool isAnswered_ = false;
    bool isRefused_ = false;
};
