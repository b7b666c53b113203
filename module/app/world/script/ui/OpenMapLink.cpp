/*
 * Lets a link through if its form without alias is an http or https address with a host, or a
 * quvelo link to home or platform; others get a warning and false.
 */
#include "module/app/world/script/ui/OpenMapLink.h"

#include "engine/base/Log.h"
#include "engine/net/Url.h"
#include "module/app/application/Links.h"
#include "module/app/links/QuveloURLSchemeDefinitions.h"

namespace QuveloWorld {

bool OpenMapLink(const std::string& url, bool useInAppBrowser) {
    auto link = engine::Url::Parse(QuveloURLSchemeDefinitions::WithoutAlias(url));
    auto isAny = [](std::string_view text, auto... others) { return ((text == others) || ...); };
    bool isPage = link && isAny(link->Scheme(), "http", "https") && !link->Host().empty();
    bool isScreen = link && link->Scheme() == "quvelo" && isAny(link->Host(), "home", "platform");
    if (!isPage && !isScreen) {
        // Cut at the '?' to keep the query's values out of the log; without one, find gives npos
        // and the whole link stays.
        engine::Log::Warning("the map may not open this link: " + url.substr(0, url.find('?')));
        return false;
    }
    Links::OpenWithUrl(url, useInAppBrowser);
    return true;
}

}  // namespace QuveloWorld
