/*
 * Turns a bot's JSON list into messages. ReadAll goes through the list, and Read fills the fields
 * that belong to each entry's type. Tags in square brackets are cut out by Replace, which leaves
 * their meaning to its caller: in a text they set gestures and delay or put in a value, in a quick
 * reply they carry a key and a value.
 */
#include "module/app/world/chat/bot/BotMessage.h"

#include <algorithm>
#include <functional>
#include <optional>

#include "engine/base/Pattern.h"
#include "engine/base/Random.h"
#include "engine/base/Text.h"
#include "module/app/master-data/WorldContents.h"

namespace QuveloWorld {

using VezeZurozu::Net::WorldContents;

namespace {

/// "[Name:value]" becomes whatever `tag` gives for the two.
std::string Replace(const std::string& text,
                    const std::function<std::string(std::string, std::string)>& tag) {
    // The shortest match ends a tag at the first closing bracket, so "[A:1] b [C:2]" holds two
    // tags and not one long one.
    static const engine::Pattern brackets("\\[(.*?)\\]");
    std::string replaced;
    size_t done = 0;
    while (auto match = brackets.Find(text, done)) {
        replaced += text.substr(done, match->Start() - done);
        auto parts = engine::Text::Split(match->Group(1), ':');
        // Ensures that both parts exist: "[Rand]" gives "Rand" and an empty value. Anything after
        // a second colon is dropped.
        parts.resize(std::max<size_t>(parts.size(), 2));
        replaced += tag(std::string(parts[0]), std::string(parts[1]));
        // The search goes on behind the tag in the original text, so brackets in a value that was
        // put in aren't read as tags.
        done = match->End();
    }
    return replaced + text.substr(done);
}

std::string AnyMap() {
    auto maps = WorldContents::GetValidMaps();
    if (maps.empty()) return "";
    return maps[size_t(engine::Random::Range(0, int(maps.size())))]->displayName;
}

void ReadText(BotMessage& message, const std::string& text,
              const BotMessage::Attributes& attributes) {
    // "[Delay:3]Hi" leaves "Hi" and a delay of 3. The built-in names come first, so an attribute
    // of the same name isn't reached, and an unknown tag just vanishes.
    message.text = Replace(text, [&](const std::string& name, const std::string& value) {
        if (name == "Rand") return AnyMap();
        if (name == "NpcGesture") {
            message.npcGesture = value;
        } else if (name == "QuveloGesture") {
            message.quveloGesture = value;
        } else if (name == "Delay") {
            constexpr float longest = 10;
            // What isn't a number keeps the delay as it was; 25 becomes 10 and -1 becomes 0.
            float seconds = engine::Text::Read<float>(value).value_or(message.delay);
            message.delay = std::clamp(seconds, 0.0F, longest);
        } else if (auto known = attributes.find(name); known != attributes.end()) {
            return known->second;
        }
        return std::string();
    });
}

// "Yes[go:1]" shows "Yes" with the key "go" and the value "1", while originText keeps it whole. Of
// several tags with a value the last one counts; one without a value is only cut out.
BotMessage::Reply ReadReply(const std::string& text) {
    BotMessage::Reply reply{.originText = text};
    reply.text = Replace(text, [&reply](const std::string& key, const std::string& value) {
        if (!value.empty()) {
            reply.ferrowKey = key;
            reply.ferrowValue = value;
        }
        return std::string();
    });
    return reply;
}

std::optional<BotMessage> Read(const engine::Json& json, const BotMessage::Attributes& attributes) {
    using Kind = BotMessage::Kind;
    BotMessage message;
    auto text = [&json](const char* member) { return std::string(json[member].Text()); };
    std::string kind = text("type");
    if (kind == "text") {
        ReadText(message, text("text"), attributes);
    } else if (kind == "image") {
        message.kind = Kind::Image;
        message.imageUrl = text("imageUrl");
    } else if (kind == "quick reply") {
        message.kind = Kind::QuickReply;
        for (const engine::Json& reply : json["replies"])
            message.replies.push_back(ReadReply(std::string(reply["text"].Text())));
    } else if (kind == "tarot") {
        message.kind = Kind::Tarot;
        constexpr int64_t most = 100;
        // Limited before it is narrowed to int, so that 5000000000 becomes 100 instead of
        // overflowing.
        message.count = int(std::clamp<int64_t>(json["count"].AsInt(), 0, most));
    } else if (kind == "input text") {
        message.kind = Kind::InputText;
        message.prefix = text("prefix");
        message.postfix = text("postfix");
        message.attributeName = text("attributeName");
        message.IsNumber = json["rangeStart"].AsInt() != 0 && json["rangeEnd"].AsInt() != 0;
    } else {
        return std::nullopt;
    }
    return message;
}

}  // namespace

std::vector<BotMessage> BotMessage::ReadAll(const engine::Json& messages,
                                            const Attributes& attributes) {
    std::vector<BotMessage> all;
    for (const engine::Json& json : messages) {
        // An entry without a type discards the whole list, also what was read before it. An
        // unknown type costs only its own entry.
        if (!json.Has("type")) return {};
        if (auto message = Read(json, attributes)) all.push_back(std::move(*message));
    }
    return all;
}

// Compares the text without its tags, so "menu[go:1]" counts too, but "Menu" doesn't. Without
// replies it is false.
bool BotMessage::IsMenu() const {
    return std::ranges::any_of(replies, [](const Reply& reply) { return reply.text == "menu"; });
}

}  // namespace QuveloWorld
