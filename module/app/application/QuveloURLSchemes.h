#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "engine/base/Pattern.h"
#include "engine/net/Url.h"
#include "engine/scene/Component.h"

/// A method of a scene controller that takes links, chosen by the link's path.
struct QuveloURLSchemeHandlerMethod {
    /// True takes the link, false refuses it, none passes it on to the next method.
    using Call = std::function<std::optional<bool>(engine::Component&, const engine::Url&,
                                                   bool isSameScene)>;

    /// The link's path, or a regular expression found anywhere in it; in any letter case. An empty one
    /// takes only links without a path.
    std::string path;
    Call call;
    bool loginRequired = false;
    /// Made at first use; none for an empty path.
    std::optional<engine::Pattern> pattern = {};

    bool Fits(std::string_view linkPath) const {
        return engine::Text::Equal(path, linkPath, engine::LetterCase::Any) ||
               (pattern && pattern->In(linkPath));
    }

    /// Without parameters: a false passes the link on.
    template <typename T>
    QuveloURLSchemeHandlerMethod(std::string path, bool (T::*method)(), bool loginRequired = false)
        : path(std::move(path)),
          call([method](engine::Component& self, const engine::Url&, bool) {
              return (dynamic_cast<T&>(self).*method)() ? std::optional(true) : std::nullopt;
          }),
          loginRequired(loginRequired) {}
    /// With the link: the result is the controller's answer.
    template <typename T>
    QuveloURLSchemeHandlerMethod(std::string path, bool (T::*method)(const engine::Url&, bool),
                                 bool loginRequired = false)
        : path(std::move(path)),
          call([method](engine::Component& self, const engine::Url& url, bool isSameScene) {
              return std::optional((dynamic_cast<T&>(self).*method)(url, isSameScene));
          }),
          loginRequired(loginRequired) {}
};

/// The links of one controller class. Stands as a static variable in its .cpp:
///
///     const QuveloURLSchemeHost links(typeid(WorldLoadController), "WORLDLOAD",
///                                     {{"/ENTER", &WorldLoadController::OnURLEnter}});
class QuveloURLSchemeHost {
public:
    QuveloURLSchemeHost(const std::type_info& type, std::string host,
                        std::vector<QuveloURLSchemeHandlerMethod> methods = {});

    /// Its own methods in their order, then those of its bases.
    static const std::vector<QuveloURLSchemeHandlerMethod>& HandlersOf(const std::type_info& type);
    /// Empty for a class without links.
    static std::string HostOf(const std::type_info& type);

private:
    const std::type_info& type_;
    std::string host_;
    std::vector<QuveloURLSchemeHandlerMethod> methods_;
};

/// Builds the texts of deep links.
class QuveloURLSchemes {
public:
    static constexpr std::string_view Scheme = "quvelo://";
    static constexpr std::string_view Gate = "quvelo://gate";
    static constexpr std::string_view Home = "quvelo://home";

    /// To the controller's scene; empty for a class without links.
    template <typename T>
    static std::string CreateURLScheme(std::string_view path = {}) {
        std::string host = QuveloURLSchemeHost::HostOf(typeid(T));
        return host.empty() ? "" : std::string(Scheme) + host + std::string(path);
    }
};
