/*
 * Fills a dialog made from a template with its content and turns the way it closes into an answer.
 * A factory puts the content into the new box, Open shows it or destroys it unseen, and OnStart
 * lays out picture, texts and buttons from that content. The buttons that end it set flags and
 * close; SettleAnswer completes the flags before the closed event is raised. Ask, AskToPay, Choose
 * and ShowNotices depend on that event and copy what they need into shared memory, so the listener
 * must be added before the box is opened.
 */
#include "module/app/popup/MessageBox.h"

#include <algorithm>
#include <set>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/OfUser.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/jobs/Jobs.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Picture.h"
#include "engine/video/VideoPlayer.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/lists/ScrollBox.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/PriceTag.h"
#include "module/app/application/Links.h"

ENGINE_COMPONENT(MessageBox, "MessageBox", popupPanel, imagePanel, imageBackground, messageBoxImage,
                 videoProgress, closeButton, titleTextUI, descriptionTextUI, messagesUI,
                 buttonsGroup, okButtonTextUI, cancelButtonTextUI, linkButtonTextUI,
                 linkButtonOnImage, emptyButton, dontShowAgainButton, messageBoxCloseButton)
ENGINE_CALLS(MessageBox, OnOk, OnCancel, OnLink, OnCloseWithDontShowAgain, OnToggleDontShowAgain)

using engine::SceneObject;

namespace {

/// Notices met in this run.
engine::OfUser<std::set<std::string>> noticeSession;

const engine::HeldKey dontShowAgain("MESSAGEBOX_{0}_DONT_SHOW_AGAIN");

void SetActive(const engine::Ref<SceneObject>& object, bool active) {
    if (object) object->SetActive(active);
}

/// Not every phone has a back key.
MessageBoxContent WithWayOut(MessageBoxContent notice) {
    // A link doesn't count as a way out: a notice with nothing but a link gets an OK button as
    // well.
    bool hasWay =
        !notice.okButton.empty() || !notice.cancelButton.empty() || notice.showCloseButton;
    if (!hasWay) notice.okButton = Localization::OK();
    return notice;
}

/// The button around a text; some have a frame between.
SceneObject* ButtonOf(const engine::Ref<engine::Label>& text, int levels) {
    SceneObject* object = text ? &text->Object() : nullptr;
    // One level is the text's parent, two its grandparent; the result is null if the objects end
    // before that.
    for (; object && levels > 0; --levels) object = object->Parent();
    return object;
}

/// Shows the text's button if there is something to write on it.
bool ShowButton(const engine::Ref<engine::Label>& text, const std::string& content, int levels) {
    SceneObject* button = ButtonOf(text, levels);
    if (!button) return false;
    text->text = content;
    button->SetActive(!content.empty());
    return !content.empty();
}

}  // namespace

// --- Making them -----------------------------------------------------------------------------------

MessageBox* MessageBox::ShowMessageBox(const std::string& title, const std::string& message,
                                       const std::string& okButton,
                                       const std::string& cancelButton) {
    MessageBoxContent content;
    content.title = title;
    content.description = message;
    content.okButton = okButton;
    content.cancelButton = cancelButton;
    return CreateMessageBox(std::move(content));
}

MessageBox* MessageBox::CreateMessageBox(MessageBoxContent content) {
    // The content is still needed to pick the template here and is moved only afterwards; it must
    // be in the box before OnStart reads it.
    auto* box = TemplateFactory::Instantiate<MessageBox>(content.isFullScreen ? "fullscreen" : "");
    if (box) box->content_ = std::move(content);
    return box;
}

// True for OK or the link, false for the cancel button, none for other ends, such as the back key
// or a box that Open destroyed.
engine::RoutineOf<std::optional<bool>> MessageBox::Chosen(MessageBox* made) {
    if (!made) co_return std::nullopt;
    // The box may outlive who asks.
    auto chosen = std::make_shared<std::optional<bool>>();
    made->OnPopupClosed()->Add(*made, [made, chosen] {
        if (made->isAnswered_ || made->isRefused_) *chosen = made->isAnswered_;
    });
    co_await made->Open();
    co_return *chosen;
}

engine::RoutineOf<bool> MessageBox::Ask(std::string title, std::string message,
                                        std::string okButton, std::string cancelButton) {
    auto chosen = co_await Chosen(ShowMessageBox(title, message, okButton, cancelButton));
    // An end without a choice is a yes for a box with OK alone, and a no where a cancel button was
    // offered. The same holds if no box could be made.
    co_return chosen.value_or(cancelButton.empty());
}

engine::RoutineOf<std::optional<bool>> MessageBox::Choose(std::string title, std::string message,
                                                          std::string okButton,
                                                          std::string cancelButton) {
    co_return co_await Chosen(ShowMessageBox(title, message, okButton, cancelButton));
}

engine::RoutineOf<bool> MessageBox::AskToPay(std::string title, std::string message,
                                             std::string okButton) {
    MessageBox* made = ShowMessageBox(title, message, okButton, Localization::Cancel());
    if (made) {
        made->descriptionTextUI->Object().Add<PriceTag>([made](PriceTag& tag) {
            tag.button = *made->okButtonTextUI->Object().GetAbove<engine::Button>();
        });
    }
    // Paying needs a clear yes: the back key or a missing box counts as a no.
    co_return (co_await Chosen(made)).value_or(false);
}

bool MessageBox::GetCanShow(const std::string& dontShowAgainKey) {
    return dontShowAgainKey.empty() ||
           NativePreference::GetInt(dontShowAgain.Of(dontShowAgainKey)) == 0;
}

void MessageBox::SetCanShow(const std::string& dontShowAgainKey, bool canShow) {
    if (dontShowAgainKey.empty()) return;
    // The entry says the opposite of canShow: 1 hides the box, 0 shows it.
    NativePreference::SetInt(dontShowAgain.Of(dontShowAgainKey), canShow ? 0 : 1);
    NativePreference::Save();
}

MessageBox::WaitPopupResult MessageBox::Open() {
    if (GetCanShow(content_.dontShowAgainKey)) return PopupBase<bool>::Open();
    // The empty result holds no popup, so its Waiting() is false and whoever awaits it goes on at
    // once.
    Destroy(Object());
    return {};
}

engine::Routine MessageBox::ShowNotices(std::vector<MessageBoxContent> notices,
                                        std::function<void(const MessageBoxContent&)> accepted,
                                        std::function<void(const std::string& url)> follow) {
    struct Closed {
        bool isCanceled = true;
        std::string url;
    };
    for (const MessageBoxContent& notice : notices) {
        // The id is noted before the checks below, so a notice that they skip counts as met in
        // this run too.
        if (notice.showOncePerSession && !noticeSession->insert(notice.id).second) continue;
        if (!notice.IsValid() || !GetCanShow(notice.dontShowAgainKey)) continue;
        MessageBox* made = CreateMessageBox(WithWayOut(notice));
        // Without its template the whole series ends, not just this notice.
        if (!made) co_return;
        // The box may outlive the screen whose series this is.
        auto closed = std::make_shared<Closed>();
        made->OnPopupClosed()->Add(*made, [made, closed] {
            const MessageBoxContent& shown = made->content_;
            closed->isCanceled = made->isCanceled;
            // Whoever goes elsewhere meanwhile has closed it, too, but follows nothing.
            closed->url = made->isLinked      ? shown.linkButtonURL
                          : made->isAnswered_ ? shown.okButtonURL
                                              : "";
        });
        co_await made->Open();
        // With only an OK button, the back key isn't a no: the notice is accepted here, but its
        // URL stays empty because nothing was answered, and the next one follows.
        if (accepted && !closed->isCanceled) accepted(notice);
        if (closed->url.empty()) continue;
        follow ? follow(closed->url) : Links::OpenWithUrl(closed->url, true);
        co_return;
    }
}

// --- What it shows ---------------------------------------------------------------------------------

void MessageBox::OnStart() {
    PopupBase<bool>::OnStart();
    ShowPicture();
    ShowTexts();
    ShowButtons();
}

void MessageBox::ShowPicture() {
    bool hasPicture = !content_.images.empty();
    if (!content_.isFullScreen) {
        // A width of 0 becomes 100, while 640 stays 640. The panel takes this width even when
        // there is no picture.
        auto width = float(std::max(content_.imageWidth, 100));
        if (popupPanel) popupPanel->SetWidth(width);
        if (imagePanel) {
            engine::Vector2 size(width, float(std::max(content_.imageHeight, 100)));
            imagePanel->SetSize(size);
            auto* element = imagePanel->Object().Get<engine::LayoutElement>();
            if (element) element->preferred = size;
        }
    }
    if (imagePanel) imagePanel->Object().SetActive(hasPicture);
    auto color = engine::Color::Parse(content_.imageBackground);
    if (imageBackground && color) imageBackground->color = *color;
    if (videoProgress) videoProgress->Object().SetActive(content_.isVideo && hasPicture);
    if (messageBoxImage && hasPicture) {
        if (!content_.isVideo) {
            TextureDownloaderExtensions::SetTextureFromUrl(*messageBoxImage, content_.images[0]);
        } else if (content_.isFullScreen) {
            Start(PrepareVideo());
        }
    }
    SetActive(closeButton, content_.showCloseButton);
    SetActive(messageBoxCloseButton, !hasPicture && content_.showCloseButton);
    // Stays last: the background colour set above would bring its own opacity back.
    if (!content_.transparentBackground) return;
    auto* panel = popupPanel ? popupPanel->Object().Get<engine::Graphic>() : nullptr;
    if (panel) panel->color.a = 0;
    if (imageBackground) imageBackground->color.a = 0;
}

engine::Routine MessageBox::PrepareVideo() {
    Loading::LoadingScope loading;
    auto answer = co_await QuveloAssetRequest::Create(content_.images[0],
                                                      QuveloAssetRequest::AssetType::Bytes);
    if (!answer || !answer->bytes) co_return;
    auto path = engine::Files::In(engine::Folder::Cache) / "VIDEO_POPUP.mp4";
    auto written = co_await engine::Jobs::Run(
        [path, bytes = answer->bytes] { return engine::Files::Write(path, *bytes); });
    if (!written) co_return;
    auto& player = Object().Add<engine::VideoPlayer>();
    player.url = path.string();
    player.loops = player.upright = true;
    bool hasFailed = false;
    // Added before Prepare so that no error is missed; the wait below ends by the flag when
    // preparing fails.
    player.prepared.Add(*this, [&hasFailed](const std::string& error) {
        hasFailed = !error.empty();
        if (hasFailed) engine::Log::Warning(error);
    });
    player.Prepare();
    co_await engine::Until([&] { return player.Prepared() || hasFailed; });
    if (hasFailed) co_return;
    player.Play();
    if (auto* screen = dynamic_cast<engine::Picture*>(messageBoxImage.Get())) {
        screen->texture = player.Picture();
        screen->color = {1, 1, 1, 1};
    }
    // The progress is the position divided by the length: 5 of 20 gives 0.25, and a length of 0
    // must not get that far.
    if (!videoProgress || player.Length() <= 0) co_return;
    engine::Watch(
        *this, [&player] { return player.Position(); },
        [this, &player](double now) {
            if (videoProgress) videoProgress->SetSilently(float(now / player.Length()));
        });
}

void MessageBox::ShowTexts() {
    auto show = [](const engine::Ref<engine::Label>& label, const std::string& text) {
        if (!label) return false;
        // Texts may hold a backslash followed by an n as two characters; both become one line
        // break.
        label->text = engine::Text::Replace(text, "\\n", "\n");
        // A long one stands in a frame that scrolls.
        auto* frame = label->Object().GetAbove<ScrollBox>();
        // Hiding the label alone would leave its empty scrolling frame standing.
        SceneObject& shown = frame ? frame->Object() : label->Object();
        shown.SetActive(!text.empty());
        return !text.empty();
    };
    bool hasTitle = show(titleTextUI, content_.title);
    bool hasText = show(descriptionTextUI, content_.description);
    if (messagesUI) messagesUI->Object().SetActive(hasTitle || hasText);
    SetActive(dontShowAgainButton, !content_.dontShowAgainKey.empty());
}

void MessageBox::ShowButtons() {
    bool hasOk = ShowButton(okButtonTextUI, content_.okButton, 1);
    bool hasCancel = ShowButton(cancelButtonTextUI, content_.cancelButton, 1);
    bool hasButtons = hasOk || hasCancel;
    SetActive(buttonsGroup, hasButtons);
    const std::string& link = content_.linkButton;
    // The link has two places and fills one: the other gets an empty text, which hides it. Below
    // the text its button is two levels up, on the picture one.
    bool below = ShowButton(linkButtonTextUI, content_.linkButtonOnImage ? "" : link, 2);
    ShowButton(linkButtonOnImage, content_.linkButtonOnImage ? link : "", 1);
    SetActive(emptyButton, !hasButtons && link.empty());
    // The link stands close to the text that it belongs to.
    if (below && messagesUI && messagesUI->Object().Active()) messagesUI->padding.y = 0;
    if (hasButtons && !link.empty() && buttonsGroup) {
        engine::UiRect::Of(*buttonsGroup).SetHeight(132);
    }
}

// --- How it ends -----------------------------------------------------------------------------------

void MessageBox::OnOk() {
    // Set before closing, because SettleAnswer looks at it. Close(true) stores the result and then
    // calls the override without a value.
    isAnswered_ = true;
    Close(true);
}
void MessageBox::OnCancel() {
    // isRefused_ marks the button itself; isCanceled can also come from SettleAnswer, so Chosen
    // couldn't tell a no from mere closing by it.
    isCanceled = isRefused_ = true;
    Close();
}
void MessageBox::OnLink() {
    // A link counts as a yes for Chosen, while Result keeps its default false.
    isAnswered_ = true;
    isLinked = true;
    Close();
}
void MessageBox::OnCloseWithDontShowAgain() {
    SetCanShow(content_.dontShowAgainKey, false);
    // Canceled even in a box without a no, but not refused: Choose gives none.
    isCanceled = true;
    Close();
}
void MessageBox::OnToggleDontShowAgain(bool value) {
    SetCanShow(content_.dontShowAgainKey, !value);
}

// The flags are right before anybody hears that it closes.
void MessageBox::Close() {
    SettleAnswer();
    PopupBase<bool>::Close();
}
void MessageBox::OnDestroy() {
    // A box destroyed without Close gets its flags here; the base then raises the closed event
    // that is still due, and its listeners read them.
    SettleAnswer();
    PopupBase<bool>::OnDestroy();
}

void MessageBox::SettleAnswer() {
    // Whoever could say no and said nothing didn't say yes.
    bool hasNo = !content_.cancelButton.empty() || content_.showCloseButton;
    // After the back key a box with OK alone stays uncanceled, while one with a cancel or close
    // button becomes canceled.
    if (!isAnswered_ && hasNo) isCanceled = true;
}
