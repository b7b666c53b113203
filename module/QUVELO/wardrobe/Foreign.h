#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Quvelo {

class QuveloMetadata;

/// The one door for what another user's client has said: descriptions, texts and addresses go through here before a
/// feature sees them (messages of rooms do when they are decoded), and what they wear through `ForeignAsset`.
class Foreign {
public:
    /// One that looks like a person among others, whatever the text says. None for what can't be read. Any thread.
    static std::optional<QuveloMetadata> Avatar(std::string_view json);
    /// The same with one that was read already.
    static QuveloMetadata Avatar(QuveloMetadata read);

    /// The greatest lengths, in 16-bit units: what the application's own editors allow, or a little more.
    enum Words : uint16_t {
        NickName = 7,
        Tag = 20,
        Name = 40,
        Title = 60,
        Profile = 120,
        Said = 200,
        Notice = 500,
    };
    /// Only texts of several lines keep their line breaks. Any thread.
    static std::string Cut(std::string_view text, Words most);

    /// Of a face or a badge: on our own hosts, or of the application's content ("$…"). "" for any other, whose owner
    /// would learn who looks at it.
    static std::string Picture(std::string_view address);
    static bool IsOurHost(std::string_view address);
};

}  // namespace Quvelo
