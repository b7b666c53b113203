/*
 * Keeps the serving side of a room: an entry for each player, the claimed fields, and a queue of
 * changes that describes how both came to be. Hear passes a player's message on to Send or Claim;
 * these check the limits and leave storing and noting to Write. The queue keeps the order in which
 * a reader has to apply it, while Whole builds such a list afresh from what is stored and leaves
 * the queue alone. ToJson and ReadChanges carry these lists over the line, and reading gives
 * either all changes or none.
 */
#include "module/QUVELO.Multiplay/RoomBook.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Text.h"
#include "module/QUVELO/wardrobe/Foreign.h"

namespace QUVELO::Multiplay {

using engine::Json;
using enum OPERATION;

namespace {

// The root has id 0 and this list 1. As `lastRefId_` starts at 1 too, the first player's entry
// gets id 2.
constexpr int32_t playersId = 1;
constexpr const char* players = "players";
/// Who somebody is: told when they join, and theirs to write no more.
constexpr const char* identity[] = {"number", "here",       "userId",
                                    "name",   "profilePic", "officialAccountType"};

/// As it travels, with all that stands around it.
size_t SizeOf(const std::string& field, const Json& value) {
    constexpr size_t around = 20;
    return around + field.size() + value.Text().size();
}

using Value = decltype(SchemaChange::value);

/// Empty for lists and objects, and for numbers that are none.
Value Plain(const Json& json) {
    if (json.IsText()) return std::string(json.Text());
    if (json.IsNumber() && std::isfinite(json.AsDouble())) return json.AsDouble();
    if (json.Kind() == engine::JsonKind::Bool) return json.AsBool();
    return {};
}

Json ToJson(const Value& value) {
    return std::visit(
        []<typename T>(const T& content) -> Json {
            if constexpr (std::same_as<T, std::monostate>) {
                return nullptr;
            } else if constexpr (std::same_as<T, SchemaChange::Child>) {
                return Json::List().Add(content.refId).Add(content.isArray);
            } else {
                return content;
            }
        },
        value);
}

}  // namespace

// The list has to be the first change of all, because each entry that follows is put into it by
// its id.
RoomBook::RoomBook() {
    changes_.push_back({RoomState::rootId, ADD, 0, players, SchemaChange::Child{playersId, true}});
}

// Takes the lowest free number: with 0 and 2 present, the next player becomes 1. With fewer than
// eight players that is at most 7, so the number is also a valid index into `claimed_`.
std::optional<int32_t> RoomBook::Join(const Json& who) {
    if (players_.size() >= mostPlayers) return {};
    int32_t number = 0;
    while (players_.contains(number)) number++;
    Player& player = players_[number];
    // Numbers are given out again, ids are not. That is how a reader can tell a newcomer from
    // whoever had the number before.
    player.refId = ++lastRefId_;
    for (const char* field : identity) {
        const Json& told = who[field];
        if (told.IsText())
            player.fields[field] = engine::Text::FirstUnits(told.Text(), longestText);
        if (told.IsNumber()) player.fields[field] = told;
    }
    // Whatever they say of these.
    player.fields["number"] = number;
    player.fields["here"] = true;
    // The entry goes before its fields, since RoomState refuses a change to an id that it hasn't
    // met.
    changes_.push_back({playersId, ADD, number, "", SchemaChange::Child{player.refId}});
    for (const auto& [field, value] : player.fields) {
        changes_.push_back({player.refId, ADD, 0, field, Plain(value)});
    }
    return number;
}

// Goes straight to Write, because Send refuses `here` as a part of the identity.
void RoomBook::SetHere(int32_t player, bool isHere) {
    const auto found = players_.find(player);
    if (found != players_.end()) Write(found->second.fields, found->second.refId, "here", isHere);
}

// Only the entry goes. Claimed fields stay in the room, and their bytes stay in `claimed_` under
// this number.
void RoomBook::Leave(int32_t player) {
    const auto found = players_.find(player);
    if (found == players_.end()) return;
    players_.erase(found);
    changes_.push_back({playersId, DELETE, player, "", {}});
}

bool RoomBook::Send(int32_t player, const std::string& field, const Json& value) {
    const auto found = players_.find(player);
    if (found == players_.end() || std::ranges::count(identity, field) > 0) return false;
    Player& entry = found->second;
    const bool isNew = !entry.fields.contains(field);
    if (isNew && entry.fields.size() >= mostFields) return false;
    size_t bytes = SizeOf(field, value);
    // The new value counts instead of the old one. If an entry has 32,700 bytes and one field
    // grows from 100 to 160, it comes to 32,760 and still fits below 32,768.
    for (const auto& [name, known] : entry.fields) bytes += name == field ? 0 : SizeOf(name, known);
    return bytes <= mostOfEntry && Write(entry.fields, entry.refId, field, value);
}

bool RoomBook::Claim(int32_t player, const std::string& field, const Json& value) {
    const bool isFree = field != players && !fields_.contains(field);
    const size_t bytes = SizeOf(field, value);
    // MayClaim uses the number as an index, so the player must be known to exist first. Write
    // comes last: a claim that is refused leaves neither a value nor a change.
    const bool isTaken = isFree && players_.contains(player) && MayClaim(player, bytes) &&
                         Write(fields_, RoomState::rootId, field, value);
    if (isTaken) claimed_[size_t(player)] += bytes;
    return isTaken;
}

// A message may hold both; then the entry is written before the claim. Refusals aren't reported to
// the sender.
void RoomBook::Hear(int32_t player, const Json& message) {
    const Json& sent = message["send"];
    const Json& claimed = message["claim"];
    if (!sent.Missing()) Send(player, sent[0].AsText(), sent[1]);
    if (!claimed.Missing()) Claim(player, claimed[0].AsText(), claimed[1]);
}

// True means that the value now stands there, even if nothing had to be noted. An empty name is
// refused because ToJson takes it for an entry of a list.
bool RoomBook::Write(Fields& fields, int32_t refId, const std::string& field, const Json& value) {
    Value plain = Plain(value);
    const auto* text = std::get_if<std::string>(&plain);
    if (plain.index() == 0 || field.empty() || field.size() > longestName ||
        (text && text->size() > longestText))
        return false;
    const auto [known, isNew] = fields.try_emplace(field, value);
    if (!isNew && known->second == value) return true;
    known->second = value;
    changes_.push_back({refId, isNew ? ADD : REPLACE, 0, field, std::move(plain)});
    return true;
}

// Up to 24 KiB a player may always claim. What goes beyond that comes from a common rest of 256 -
// 8 * 24 = 64 KiB. Somebody with 20 KiB who wants 10 more takes 6 KiB of the rest, and gets them
// if the others have used no more than 58.
bool RoomBook::MayClaim(int32_t player, size_t bytes) const {
    auto all = claimed_;
    all[size_t(player)] += bytes;
    size_t beyond = 0;
    for (const size_t claimed : all) beyond += claimed > share ? claimed - share : 0;
    return all[size_t(player)] <= share || beyond <= mostClaimed - mostPlayers * share;
}

// Each part is named before its own fields, as in the queue, so that the list can be applied from
// front to back.
std::vector<SchemaChange> RoomBook::Whole() const {
    std::vector<SchemaChange> all{
        {RoomState::rootId, ADD, 0, players, SchemaChange::Child{playersId, true}}};
    for (const auto& [field, value] : fields_)
        all.push_back({RoomState::rootId, ADD, 0, field, Plain(value)});
    for (const auto& [number, player] : players_) {
        all.push_back({playersId, ADD, number, "", SchemaChange::Child{player.refId}});
        for (const auto& [field, value] : player.fields)
            all.push_back({player.refId, ADD, 0, field, Plain(value)});
    }
    return all;
}

Json ToJson(std::span<const SchemaChange> changes) {
    Json list = Json::List();
    for (const SchemaChange& change : changes) {
        // The first player's entry, number 0 with id 2, travels as [1, 128, 0, [2, false]].
        list.Add(Json::List()
                     .Add(change.refId)
                     .Add(uint8_t(change.operation))
                     .Add(change.field.empty() ? Json(change.index) : Json(change.field))
                     .Add(ToJson(change.value)));
    }
    return list;
}

std::optional<std::vector<SchemaChange>> ReadChanges(const Json& list) {
    if (!list.IsList()) return {};
    std::vector<SchemaChange> changes;
    for (const Json& told : list) {
        if (told.Size() != 4 || !told[0].IsNumber() || !told[1].IsNumber()) return {};
        const auto operation = static_cast<OPERATION>(told[1].AsInt());
        // An enum can hold values that it has no name for, and later code only knows these five.
        constexpr OPERATION known[] = {REPLACE, CLEAR, DELETE, ADD, DELETE_AND_ADD};
        if (std::ranges::count(known, operation) == 0) return {};
        SchemaChange change{.refId = int32_t(told[0].AsInt()), .operation = operation};
        if (told[2].IsText()) {
            change.field = told[2].Text();
        } else {
            change.index = int32_t(told[2].AsInt());
        }
        const Json& value = told[3];
        change.value = Plain(value);
        // Whoever shows it has no guard of their own.
        auto* text = std::get_if<std::string>(&change.value);
        if (text && change.field == "name" && change.refId != RoomState::rootId)
            *text = Quvelo::Foreign::Cut(*text, Quvelo::Foreign::Name);
        // Plain has left a list empty, so here it becomes a reference to a part.
        if (value.IsList())
            change.value = SchemaChange::Child{int32_t(value[0].AsInt()), value[1].AsBool()};
        changes.push_back(std::move(change));
    }
    return changes;
}

}  // namespace QUVELO::Multiplay
