/*
 * Takes URLs apart, writes them again and escapes text for them. Parse returns nothing for text it
 * refuses; otherwise it fills in the parts and leaves it to WithHost to build `text_`, so parsed
 * and changed URLs are written the same way. `rest_` keeps path, query and fragment as they were
 * given, for writing, while `path_` is unescaped.
 */
#include "engine/net/Url.h"

#include <algorithm>
#include <cctype>

#include "engine/base/Text.h"

namespace engine {

namespace {

bool IsPlain(char c) {
    return std::isalnum(uint8_t(c)) || c == '-' || c == '_' || c == '.' || c == '~';
}

int HexDigit(char c) {
    if (c >= '0' && c <= '9') return c - '0';
    // Sets the bit that tells small ASCII letters from capitals: 'B' becomes 'b' and gives 11.
    c = char(c | 0x20);
    return c >= 'a' && c <= 'f' ? c - 'a' + 10 : -1;
}

bool IsScheme(std::string_view scheme) {
    if (scheme.empty() || !std::isalpha(uint8_t(scheme[0]))) return false;
    return std::ranges::all_of(scheme, [](char c) {
        return std::isalnum(uint8_t(c)) || c == '+' || c == '-' || c == '.';
    });
}

}  // namespace

std::optional<Url> Url::Parse(std::string_view text) {
    size_t colon = text.find("://");
    if (colon == text.npos || !IsScheme(text.substr(0, colon))) return {};
    // Refuses blanks, line breaks and other control characters anywhere in the text. The cast
    // keeps bytes from 0x80 on from counting as negative, so they pass.
    if (std::ranges::any_of(text, [](char c) { return uint8_t(c) <= ' ' || c == 0x7F; })) return {};
    Url url;
    url.scheme_ = Text::Lower(text.substr(0, colon));
    std::string_view rest = text.substr(colon + 3);
    size_t authorityEnd = std::min(rest.find_first_of("/?#"), rest.size());
    std::string_view authority = rest.substr(0, authorityEnd);
    url.rest_ = rest.substr(authorityEnd);

    if (size_t at = authority.rfind('@'); at != authority.npos) {
        // The '@' stays in `user_`, so WithHost can join the parts without asking whether there is
        // a user.
        url.user_ = authority.substr(0, at + 1);
        authority.remove_prefix(at + 1);
    }
    size_t port = authority.rfind(':');
    // A ']' behind the last colon means that the colon is part of an IPv6 address: `[::1]` has no
    // port, `[::1]:80` has port 80.
    if (port != authority.npos && authority.find(']', port) == authority.npos) {
        if (auto number = Text::Read<uint32_t>(authority.substr(port + 1))) {
            if (*number > 65535) return {};
            url.port_ = int(*number);
        } else if (port + 1 < authority.size()) {
            return {};
        }
        authority = authority.substr(0, port);
    }
    url.host_ = Text::Lower(authority);

    // The fragment goes first, so a '?' behind the '#' starts no query.
    std::string_view beforeFragment = std::string_view(url.rest_).substr(0, url.rest_.find('#'));
    size_t mark = beforeFragment.find('?');
    url.path_ = Unescape(beforeFragment.substr(0, mark));
    if (mark != beforeFragment.npos) url.query_ = beforeFragment.substr(mark + 1);
    return url.WithHost(url.host_);
}

Url Url::WithHost(std::string_view host) const {
    Url url = *this;
    url.host_ = Text::Lower(host);
    url.text_ = scheme_ + "://" + user_ + url.host_ +
                (port_ < 0 ? "" : ":" + std::to_string(port_)) + rest_;
    return url;
}

// Leaves out user and fragment too. The path is the unescaped one, so the result may not parse
// back to the same URL.
std::string Url::WithoutQuery() const {
    return scheme_ + "://" + host_ + (port_ < 0 ? "" : ":" + std::to_string(port_)) + path_;
}

std::string Url::Escape(std::string_view text) {
    constexpr char digits[] = "0123456789ABCDEF";
    std::string escaped;
    for (char c : text) {
        if (IsPlain(c)) {
            escaped += c;
        } else {
            escaped += {'%', digits[uint8_t(c) >> 4], digits[uint8_t(c) & 15]};
        }
    }
    return escaped;
}

std::string Url::Unescape(std::string_view text, bool plusIsBlank) {
    std::string plain;
    for (size_t i = 0; i < text.size(); ++i) {
        // A '%' without two hex digits behind it is copied like any other character: "%41" gives
        // 'A', while "%4" and "%zz" keep their '%'.
        int high = text[i] == '%' && i + 2 < text.size() ? HexDigit(text[i + 1]) : -1;
        int low = high >= 0 ? HexDigit(text[i + 2]) : -1;
        if (low >= 0) {
            plain += char(high * 16 + low);
            i += 2;
        } else {
            plain += plusIsBlank && text[i] == '+' ? ' ' : text[i];
        }
    }
    return Text::Mended(plain);
}

std::string Url::JoinQuery(const std::vector<std::pair<std::string, std::string>>& values) {
    std::string query;
    for (const auto& [name, value] : values) {
        query += (query.empty() ? "" : "&") + Escape(name) + "=" + Escape(value);
    }
    return query;
}

}  // namespace engine
