#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

/// An absolute address of any scheme. Any thread.
class Url {
public:
    /// None for a relative or broken text.
    static std::optional<Url> Parse(std::string_view text);

    /// In small letters.
    const std::string& Scheme() const { return scheme_; }
    const std::string& Host() const { return host_; }
    /// -1 when there is none.
    int Port() const { return port_; }
    /// Decoded, begins with "/" unless it is empty.
    const std::string& Path() const { return path_; }
    /// As it was given, without the "?".
    const std::string& Query() const { return query_; }
    /// The whole text, with the scheme and host in small letters.
    const std::string& Text() const { return text_; }
    /// For logs: without user, query and fragment, which may hold secrets.
    std::string WithoutQuery() const;

    Url WithHost(std::string_view host) const;

    /// Everything but letters, digits and "-_.~" as %XX of its UTF-8 bytes.
    static std::string Escape(std::string_view text);
    /// "+" is a blank only in queries.
    static std::string Unescape(std::string_view text, bool plusIsBlank = false);
    /// "a=1&b=2", escaped.
    static std::string JoinQuery(const std::vector<std::pair<std::string, std::string>>& values);

private:
    std::string text_;
    std::string scheme_;
    std::string user_;
    std::string host_;
    int port_ = -1;
    std::string path_;
    std::string query_;
    /// Everything from the path on, as given.
    std::string rest_;
};

}  // namespace engine
