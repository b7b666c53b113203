#pragma once

#include <optional>
#include <string>

#include "engine/graphics/Texture.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.GUI/shapes/RoundedRectangle.h"
#include "module/app/popup/Popup.h"

/// The tools in which worlds are built.
enum class QuveloCreatorPlatformType : int32_t { kondri, studio };

/// Signs the user in to a tool on a computer that has shown a QR code: the tool gets the user's session.
class KondriQRLoginController : public PopupBase<bool> {
public:
    struct Resources {
        engine::Shared<engine::Texture> titleSprite;
        engine::Shared<engine::Texture> titleSpriteChina;
        std::string titleKey = "KONDRI_LOGIN_QR_TITLE";
        std::string bodyKey = "KONDRI_LOGIN_QR_BODY";
        std::string successKey = "KONDRI_LOGIN_QR_SUCCESS_TITLE";
    };

    // --- Set before it opens

    std::string url;
    /// Goes on where the address ends.
    std::string api;
    /// The tool that waits.
    std::string udid;
    QuveloCreatorPlatformType platformType = QuveloCreatorPlatformType::kondri;

    // --- Set in the template

    engine::Ref<RoundedRectangle> m_titleImage;
    engine::Ref<engine::Label> m_titleText;
    engine::Ref<engine::Label> m_bodyText;
    Resources m_kondriRes;
    Resources m_studioRes;
    std::string m_errorMsgKey;
    std::string m_expireMsgKey;

    /// Works once.
    void OnLoginButtonClicked();

    /// Where the session goes; none unless that is a host of the settings' domains.
    static std::optional<std::string> Address(const std::string& url, const std::string& api,
                                              const std::string& udid);

protected:
    void OnOpening() override;

private:
    enum Code : int32_t { Failed = -1, Success = 0, Expired = 6 };

    const Resources& Texts() const;
    engine::Routine Login(std::string address);
    engine::Routine ShowResult(int32_t code);

    bool m_isClicked = false;
};
