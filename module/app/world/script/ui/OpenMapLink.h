#pragma once

#include <string>

namespace QuveloWorld {

/// Opens a link that came with a map, as one from outside: pages, and the application's own screens. Never one that
/// enters a room or names a server; false for those.
bool OpenMapLink(const std::string& url, bool useInAppBrowser = false);

}  // namespace QuveloWorld
