/*
 * Collects the link handlers of controller classes while static variables are made, and answers by
 * class. HandlersOf joins the methods of a class and its bases once and keeps the result, so a
 * host registered after that would be missed.
 */
#include "module/app/application/QuveloURLSchemes.h"

#include <algorithm>
#include <map>
#include <typeindex>

#include "engine/base/Type.h"

namespace {

/// Filled before `main`, never freed.
std::vector<const QuveloURLSchemeHost*>& Hosts() {
    // Made at the first call, so hosts in other .cpp files can register whatever the order of
    // their static variables.
    static auto* hosts = new std::vector<const QuveloURLSchemeHost*>();
    return *hosts;
}

}  // namespace

QuveloURLSchemeHost::QuveloURLSchemeHost(const std::type_info& type, std::string host,
                                         std::vector<QuveloURLSchemeHandlerMethod> methods)
    : type_(type), host_(std::move(host)), methods_(std::move(methods)) {
    // Only the address is kept: a host must neither move nor end.
    Hosts().push_back(this);
}

const std::vector<QuveloURLSchemeHandlerMethod>& QuveloURLSchemeHost::HandlersOf(
    const std::type_info& type) {
    static auto* byType =
        new std::map<std::type_index, std::vector<QuveloURLSchemeHandlerMethod>>();
    auto [found, isNew] = byType->try_emplace(type);
    if (!isNew) return found->second;
    std::vector<const QuveloURLSchemeHost*> fitting;
    for (const QuveloURLSchemeHost* host : Hosts()) {
        if (engine::IsA(type, host->type_)) fitting.push_back(host);
    }
    // The most derived class first.
    std::ranges::sort(fitting, [](const QuveloURLSchemeHost* a, const QuveloURLSchemeHost* b) {
        return a != b && a->type_ != b->type_ && engine::IsA(a->type_, b->type_);
    });
    for (const QuveloURLSchemeHost* host : fitting) {
        found->second.insert(found->second.end(), host->methods_.begin(), host->methods_.end());
    }
    // Patterns are made in the joined copies; the hosts' own methods stay without them.
    for (auto& method : found->second) {
        if (!method.path.empty()) method.pattern.emplace(method.path, engine::LetterCase::Any);
    }
    return found->second;
}

std::string QuveloURLSchemeHost::HostOf(const std::type_info& type) {
    for (const QuveloURLSchemeHost* host : Hosts()) {
        // Only the exact class counts here; unlike handlers, a host name isn't inherited.
        if (host->type_ == type) return host->host_;
    }
    return {};
}
