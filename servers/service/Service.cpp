/*
 * Answers a game client's HTTP requests from JSON files and from state kept per user in memory.
 * Hear first looks for a trouble to act out and otherwise hands the request to Answer, which
 * serves fixed paths at once and builds the rest as one JSON object that the handlers fill in
 * turn, each looking at the path itself. Quest and GiveOnce come before the others because they
 * can refuse a request before anything is paid out for it. Earn and Gain change what a user has
 * and also note the difference, which Meet sends to another service before taking over that one's
 * sums.
 */
#include "servers/service/Service.h"

#include <algorithm>
#include <chrono>
#include <set>

#include "engine/assets/Bundle.h"
#include "engine/assets/Resources.h"
#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/scene/Waits.h"
#include "module/app/avatar/StarterLook.h"

namespace {

// In milliseconds, like the ends in ends_ that it is added to.
constexpr int64_t day = 86'400'000;

/// A bundle with one file.
std::string Bundle(const std::string& name, const std::string& file, std::string_view json) {
    engine::BundleWriter writer;
    writer.Add(file, std::vector<uint8_t>(json.begin(), json.end()));
    std::vector<uint8_t> bytes = writer.Write(name);
    return {bytes.begin(), bytes.end()};
}

// An unreadable file is parsed as an empty text, and what doesn't parse becomes an empty object,
// so callers can look things up without checking first.
engine::Json ReadAnswers(const char* file) {
    auto text = engine::Files::ReadText(file);
    auto json = engine::Json::Parse(text.ValueOr(""));
    return json ? *json : engine::Json::Object();
}

/// A text of a form; "" when it hasn't got it.
std::string FieldOf(const std::string& form, const std::string& name) {
    // The closing quote keeps a field from matching a longer name that begins the same way.
    const std::string head = "name=\"" + name + "\"";
    size_t at = form.find(head);
    // A part's headers end with an empty line, so its text starts four characters after that find
    // and runs to the next line break. A text found at 120 with a break at 125 has five
    // characters. A missing field leaves npos here, which the next line turns into "".
    size_t begin = at == form.npos ? at : form.find("\r\n\r\n", at);
    if (begin == form.npos) return "";
    begin += 4;
    return form.substr(begin, form.find("\r\n", begin) - begin);
}

/// The file in a form's field; "" without one.
std::string PngOf(const std::string& form, const std::string& name) {
    // When the field is missing, the inner find gives npos, and a search from there finds nothing
    // either, so both positions end up as npos and the result is "".
    size_t begin = form.find("\x89PNG", form.find("name=\"" + name + "\""));
    size_t end = form.find("IEND", begin);
    // A PNG closes with the letters IEND and a checksum of four bytes, hence the 8. With the start
    // at 200 and IEND at 900, 708 bytes are taken.
    return begin > end || end == form.npos ? "" : form.substr(begin, end + 8 - begin);
}

/// Never one of an earlier run, whose picture the phone may have kept.
std::string NewId() {
    // The time in the id also makes later stickers sort behind earlier ones in the map from which
    // they are listed.
    auto now = std::chrono::system_clock::now().time_since_epoch();
    return "own" +
           std::to_string(std::chrono::duration_cast<std::chrono::milliseconds>(now).count());
}

/// What the fortune teller of the playground says. She tells everybody the same.
std::string Foretell(const std::string& path, const std::string& question) {
    // The end of the path chooses the kind of answer, and only "send" looks at the question. There
    // the later tests replace the result of the earlier ones, so a question with both "Luck" and
    // "Goodbye" gets the farewell.
    if (path.ends_with("fixedmenu"))
        return R"({"message":"success","fixedMenus":[{"text":"hello"}]})";
    if (!path.ends_with("send")) return R"({"message":"success"})";
    std::string messages =
        R"([{"type":"text","text":"Hello! [NpcGesture:wave]What may I look into?"},
        {"type":"quick reply","replies":[{"text":"Friends"},{"text":"Luck"},{"text":"Goodbye"}]}])";
    // The words are searched in the raw body, so they count wherever they stand in the JSON.
    if (question.contains("Friends") || question.contains("Luck"))
        messages = R"([{"type":"text","text":"Draw a card, then."},{"type":"tarot","count":22}])";
    if (question.contains("Goodbye"))
        messages = R"([{"type":"text","text":"Come back soon![NpcGesture:bow]"}])";
    auto json = engine::Json::Parse(question).ValueOr({});
    // A whole number in place of a text goes before all the word tests above.
    if (json["text"].Kind() == engine::JsonKind::Int)
        messages =
            R"([{"type":"text","text":"Oh! Somebody here would like to know you. Say hello.[NpcGesture:cheer]"},
            {"type":"quick reply","replies":[{"text":"Luck"},{"text":"Goodbye"}]}])";
    return R"({"message":"success","messages":)" + messages + "}";
}

/// What users of the phone have: at first what its menu says.
struct Bags {
    std::map<std::string, std::map<std::string, int32_t>> all;

    std::map<std::string, int32_t>& Of(const std::string& user) {
        // The reference stays good while other users are added, since a std::map doesn't move its
        // elements.
        auto [bag, isNew] = all.try_emplace(user);
        // The menu is read only when a user is first asked for. Later changes to the file don't
        // reach a user who already has a bag, and what was given or taken since isn't overwritten.
        const engine::Json menu = isNew ? ReadAnswers("host/menu.json") : engine::Json();
        for (const engine::Json& each : menu["users"]) {
            if (each["user"]["userId"].Text() != user) continue;
            for (const engine::Json& item : each["hasItems"])
                bag->second[item["id"].AsText()] = int32_t(item["qty"].AsInt());
        }
        return bag->second;
    }
};

}  // namespace

// The purses live inside the function itself, which is why the lambda is mutable, and a copy of
// the function would have purses of its own. A new user starts with 500 coins and 20 vokk, so a
// first change of -100 coins returns 400 and 20. A change of nothing just reads the balance.
Service::Service(std::string gameServer, int port)
    : earn([purses = std::map<std::string, Balance>()](const std::string& user,
                                                       Balance change) mutable {
          Balance& balance = purses.try_emplace(user, Balance{500, 20}).first->second;
          balance = {balance.coins + change.coins, balance.vokk + change.vokk};
          return balance;
      }),
      gameServer_(std::move(gameServer)),
      contents_(ReadAnswers("servers/service/contents.json")),
      home_(ReadAnswers("servers/service/home.json")),
      files_({{"/Android", Bundle("Android", "AssetBundleManifest.data",
                                  R"({"type":"AssetBundleManifest","bundles":[]})")},
              {"/assetaddressingdata",
               Bundle("assetaddressingdata", "AssetAddressingData.data",
                      R"({"type":"AssetAddressingData","assetKeys":[],"bundleInfos":[]})")}}),
      listener_([this](const auto& request, const auto& respond) { Hear(request, respond); },
                port) {
    // Both functions below hold the same bags, which live as long as either function does. What
    // one gives, the other therefore shows.
    auto bags = std::make_shared<Bags>();
    give = [bags](const std::string& user, const std::string& item, int32_t count) {
        bags->Of(user)[item] += count;
    };
    // The lambda returns a copy of the bag, so going through it isn't disturbed by a give in
    // between.
    owned = [bags](const std::string& user) { return bags->Of(user); };
}

// A look that was saved or learnt goes before the one in the contents, and an id found in neither
// gets a starter look made from the id. Callers can thus ask for ids that nobody has listed.
engine::Json Service::Character(const std::string& id) const {
    if (auto own = looks_.find(id); own != looks_.end()) return own->second;
    for (const engine::Json& character : contents_["characters"]) {
        if (character["characterId"].Text() == id) return character;
    }
    return engine::Json::Parse(StarterLook(id).ToJSON()).ValueOr({}).Set("characterId", id);
}

// Finds the user behind a code such as "Mia12-7": in lower case and cut at the dash it is "mia12",
// and its letters are "mia". If "mia" is a known person or character, that is the user, otherwise
// "mia12" is. A code without a dash is used whole.
std::string Service::UserOfCode(std::string_view code) const {
    std::string whole = engine::Text::Lower(code.substr(0, code.find('-')));
    std::string letters = whole.substr(0, whole.find_first_of("0123456789"));
    auto isKnown = [&](std::string_view list, std::string_view id) {
        return std::ranges::any_of(
            contents_[list], [&](const engine::Json& each) { return each[id].Text() == letters; });
    };
    return isKnown("people", "userId") || isKnown("characters", "characterId") ? letters : whole;
}

// Someone who isn't in the contents gets a name made from the id: "mia12" becomes "Mia 12".
std::string Service::NameOf(const std::string& user) const {
    for (const engine::Json& each : contents_["people"]) {
        if (each["userId"].Text() == user) return std::string(each["name"].Text());
    }
    // For an empty id the second substr starts at 0 instead of 1, as starting past the end would
    // throw.
    std::string name = engine::Text::Upper(user.substr(0, 1)) + user.substr(!user.empty());
    size_t number = name.find_first_of("0123456789");
    // A name that begins with a digit gets no space in front.
    if (number != name.npos && number > 0) name.insert(number, " ");
    return name;
}

void Service::Block(const std::string& path, const std::string& user, const std::string& question,
                    engine::Json& answer) {
    std::vector<std::string>& blocked = blocked_[user];
    const std::string other = engine::Json::Parse(question).ValueOr({})["userId"].AsText();
    const bool blocks = path.ends_with("/BlockUser");
    // Removing the id before it is added keeps it in the list once. Blocking somebody twice just
    // moves the entry to the end.
    if (blocks || path.ends_with("/UnblockUser")) std::erase(blocked, other);
    if (blocks) blocked.push_back(other);
    if (!path.ends_with("/FindMyBlockingList")) return;
    engine::Json list = engine::Json::List();
    for (const std::string& id : blocked)
        list.Add(engine::Json::Object().Set("userId", id).Set("name", NameOf(id)));
    answer.Set("blockingList", std::move(list));
}

// One object with a member for each user, the form in which Learn reads it on the other side.
engine::Json Service::Looks() const {
    engine::Json all = engine::Json::Object();
    for (const auto& [user, look] : looks_) all.Set(user, look);
    return all;
}

// Merges by the time of saving: the later look wins and a tie keeps the known one, so learning the
// same looks twice changes nothing. Look sets savedAt when a character is saved.
void Service::Learn(const engine::Json& looks) {
    for (const auto& [user, look] : looks.Members()) {
        engine::Json& known = looks_[std::string(user)];
        if (known["savedAt"].AsInt() < look["savedAt"].AsInt()) known = look;
    }
}

// Evens out looks and purses with another service in two independent requests. For the looks, both
// sides keep the later one. For the purses, only the differences since the last answer are sent,
// and the other side's sums are then taken as the truth, with whatever changed here in the
// meantime on top.
void Service::Meet(const std::string& other) {
    engine::Http::Send({.url = other + "/looks", .method = "POST", .body = Looks().Write()})
        .Then(scope_, [this](const engine::Result<engine::HttpResponse>& answer) {
            if (answer) Learn(engine::Json::Parse(answer->body).ValueOr({}));
        });
    engine::Json changes = engine::Json::Object();
    // Earn makes an entry here even for a change of nothing, so a user who merely looked at the
    // balance is asked about too and gets the other side's sums.
    for (const auto& [user, change] : earned_) {
        engine::Json things = engine::Json::Object();
        engine::Json ends = engine::Json::Object();
        for (const auto& [item, count] : gained_[user]) {
            // Entries drop to zero, and stay in the map, once the other side has confirmed them.
            // Sending their ends again could overwrite a newer one over there.
            if (count == 0) continue;
            things.Set(item, count);
            ends.Set(item, ends_[user][item]);
        }
        changes.Set(user, engine::Json::Object()
                              .Set("coin", change.coins)
                              .Set("vokk", change.vokk)
                              .Set("items", std::move(things))
                              .Set("ends", std::move(ends)));
    }
    // The callback keeps copies of what was sent, because earned_ and gained_ may grow before the
    // answer comes and only the sent part may be taken off.
    engine::Http::Send({.url = other + "/purses", .method = "POST", .body = changes.Write()})
        .Then(scope_, [this, earned = earned_,
                       gained = gained_](const engine::Result<engine::HttpResponse>& answer) {
            // Without an answer nothing is taken off, so the same differences go out again with
            // the next Meet.
            if (!answer) return;
            const engine::Json purses = engine::Json::Parse(answer->body).ValueOr({});
            for (const auto& [user, sum] : earned) {
                const engine::Json& left = purses[user];
                if (!left.IsObject()) continue;
                // What was earned while the other one answered isn't in its sum.
                Balance& since = earned_[user];
                // If 30 coins were sent and 10 more earned while waiting, 40 - 30 leaves 10 for
                // the next Meet.
                since = {since.coins - sum.coins, since.vokk - sum.vokk};
                // This calls earn and not Earn, which would note the correction as something
                // earned and send it back to the other side.
                Balance now = earn(user, {});
                // The change brings the purse to the other side's sum plus what came since. With
                // 530 over there, 10 since and 540 here, it is 530 + 10 - 540 = 0.
                earn(user, {left["coin"].AsInt() + since.coins - now.coins,
                            left["vokk"].AsInt() + since.vokk - now.vokk});
                std::map<std::string, int32_t>& more = gained_[user];
                if (auto known = gained.find(user); known != gained.end()) {
                    for (const auto& [item, count] : known->second) more[item] -= count;
                }
                for (const auto& [item, end] : left["ends"].Members()) {
                    // The other side's end counts only while nothing of this item is still to be
                    // sent. Otherwise the item changed here during the wait, and the end noted
                    // here is the newer one.
                    if (more[std::string(item)] == 0) ends_[user][std::string(item)] = end.AsInt();
                }
                // A copy, since the sum worked out below must not get into gained_, which holds
                // what is still to be sent.
                std::map<std::string, int32_t> change = more;
                for (const auto& [item, count] : left["items"].Members())
                    change[std::string(item)] += int32_t(count.AsInt());
                // Turns the wanted counts into changes. With 3 over there, 1 still to be sent and
                // 2 here, 3 + 1 - 2 = 2 are given. An item that just this side has comes out
                // negative and is taken away. As with the coins, give is called directly so that
                // Gain doesn't note it.
                for (const auto& [item, count] : owned(user)) change[item] -= count;
                for (const auto& [item, count] : change) give(user, item, count);
            }
        });
}

// Notes the change for the next Meet, then makes it and returns the new balance. Other methods
// read a balance by passing a change of nothing. Nothing here stops a balance from going below
// zero, so who spends must check first, as Pay does.
Service::Balance Service::Earn(const std::string& user, Balance change) {
    Balance& sum = earned_[user];
    sum = {sum.coins + change.coins, sum.vokk + change.vokk};
    return earn(user, change);
}

// The counterpart of Earn for things. A negative count takes them away.
void Service::Gain(const std::string& user, const std::string& item, int32_t count) {
    gained_[user][item] += count;
    give(user, item, count);
}

// The result refers into home_ and isn't a copy. Callers ask IsObject to learn whether the code
// was that of a package.
const engine::Json& Service::Package(std::string_view code) const {
    for (const engine::Json& sold : home_["currencyPackages"]["answer"]["currencyPackages"]) {
        if (sold["code"].Text() == code) return sold;
    }
    return home_[""];
}

// The receiving end of Meet: adds the differences sent for each user and answers with whole sums,
// things and ends. A change may also name a product, whose coins and vokk are then added with the
// rest.
engine::Json Service::Purses(const engine::Json& changes) {
    engine::Json purses = engine::Json::Object();
    for (const auto& [user, change] : changes.Members()) {
        Balance sum{change["coin"].AsInt(), change["vokk"].AsInt()};
        const engine::Json& sold = Package(change["product"].Text());
        // The bonus comes on top: a package with 100 coins and a bonus of 20 adds 120.
        sum.coins += sold["coin"].AsInt() + sold["bonusCoin"].AsInt();
        sum.vokk += sold["vokk"].AsInt() + sold["bonusVokk"].AsInt();
        if (sold.IsObject()) {
            // Among the user's things until the next one may be bought.
            Gain(std::string(user), sold["code"].AsText(), 1);
            // When the day is over, the package drops out of the things that AccountUser_v5 lists.
            // That answer also works out the time of buying from this end, so both have to use the
            // same length.
            ends_[std::string(user)][sold["code"].AsText()] = engine::Time::UtcMs() + day;
            // The day's brings another box.
            if (sold["type"].Text() == "DayPackage")
                given_["OpenRandomBoxRequest"].erase(std::string(user));
        }
        // Through Earn, the change is noted here as well, so that a Meet of this service would
        // carry it on to a third one.
        Balance left = Earn(std::string(user), sum);
        for (const auto& [item, count] : change["items"].Members())
            Gain(std::string(user), std::string(item), int32_t(count.AsInt()));
        // Done after the package's own end was set, so an end that was sent for the same item
        // replaces it.
        std::map<std::string, int64_t>& ends = ends_[std::string(user)];
        for (const auto& [item, end] : change["ends"].Members())
            ends[std::string(item)] = end.AsInt();
        engine::Json things = engine::Json::Object();
        engine::Json until = engine::Json::Object();
        for (const auto& [item, count] : owned(std::string(user))) {
            things.Set(item, count);
            // Looking up an item without an end adds a 0, which stands for no end.
            until.Set(item, ends[item]);
        }
        purses.Set(user, engine::Json::Object()
                             .Set("coin", left.coins)
                             .Set("vokk", left.vokk)
                             .Set("items", std::move(things))
                             .Set("ends", std::move(until)));
    }
    return purses;
}

std::string Service::FaceOf(std::string_view user) const {
    return Address() + "/faces/" + std::string(user);
}

engine::HttpResponse Service::Face(const std::string& path) const {
    // "/faces/mia" splits into "", "faces" and "mia" and is served here. "/faces/8081/faces/mia"
    // has a number in third place and more parts after it, so it is redirected to port 8081 on the
    // same machine. The test of the size keeps an id made of digits alone from being taken for a
    // port.
    const auto parts = engine::Text::Split(path, '/');
    const std::string& id = parts.back();
    // "", "faces", PORT, "faces", ID
    if (auto port = engine::Text::Read<uint32_t>(parts[2]); port && parts.size() > 3) {
        engine::HttpResponse there{.status = 302};
        there.headers.Set("Location", "http://127.0.0.1:" + std::to_string(*port) + "/faces/" + id);
        return there;
    }
    // A picture saved during this run goes before the files on disk; with neither, the answer is
    // 404.
    if (auto saved = faces_.find(id); saved != faces_.end())
        return {.status = 200, .body = saved->second};
    auto file = engine::Files::Inside("servers/service/faces", id + ".png");
    auto made = engine::Files::ReadText(file.value_or(""));
    return made ? engine::HttpResponse{.status = 200, .body = std::move(*made)}
                : engine::HttpResponse{.status = 404};
}

// Saves characters and finds them by id or by code, depending on the end of the path. Saving comes
// as a form with a picture, the finding calls as JSON.
void Service::Look(const std::string& path, const std::string& user, const std::string& question,
                   engine::Json& answer) {
    if (path.ends_with("/SaveCharacterRequest")) {
        auto look = engine::Json::Parse(FieldOf(question, "characterRequest"));
        // Without a readable look or a signed-in user nothing is stored, and the answer stays as
        // Answer has prepared it.
        if (!look || user.empty()) return;
        // The time set here decides in Learn which of two services has the newer look.
        looks_[user] = look->Set("characterId", user).Set("savedAt", engine::Time::UtcMs());
        answer.Set("characterId", user);
        if (std::string face = PngOf(question, "image"); !face.empty()) {
            // The picture is stored under an id of its own and not under the user's, so its
            // address changes with each save.
            const std::string id = NewId();
            faces_[id] = std::move(face);
            answer.Set("profilePic", FaceOf(id));
        }
    }
    // After a save the body is a form and normally doesn't parse; the empty object then does no
    // harm, as the paths below don't match.
    const engine::Json asked = engine::Json::Parse(question).ValueOr({});
    if (path.ends_with("/FindCharacters")) {
        engine::Json found = engine::Json::List();
        for (const engine::Json& id : asked["ids"])
            found.Add(Character(std::string(id["characterId"].Text())));
        answer.Set("characters", std::move(found));
    }
    if (path.ends_with("/FindCharactersFullByHashcode")) {
        engine::Json users = engine::Json::List();
        for (const engine::Json& code : asked["hashCodes"]) {
            std::string id = UserOfCode(code.AsText());
            // The code goes back with the user, so the asker can match the answers to its codes.
            engine::Json one =
                engine::Json::Object().Set("hashCode", code.AsText()).Set("userId", id);
            users.Add(one.Set("name", NameOf(id)).Set("character", Character(id)));
        }
        answer.Set("users", std::move(users));
    }
}

// The figures are made up from a count that grows by 1234 with each map, so they differ between
// maps but are the same in each answer. The first map gets 61 likes (1234 / 20, rounded down),
// 12340 visitors and 12 users.
engine::Json Service::Maps() const {
    engine::Json maps = engine::Json::List();
    int64_t count = 0;
    for (const engine::Json& map : contents_["background"]) {
        engine::Json entry = engine::Json::Object();
        count += 1234;
        entry.Set("mapCode", map["resourceIDs"][0].Text()).Set("like", count / 20).Set("hate", 9);
        entry.Set("visitors", count * 10).Set("recentVisitors", count).Set("userCount", count / 99);
        maps.Add(entry);
    }
    return maps;
}

engine::Json Service::People(const std::string& user) const {
    engine::Json people = engine::Json::List();
    for (const engine::Json& each : contents_["people"]) {
        const std::string_view id = each["userId"].Text();
        // The entry is copied before the picture is set, which leaves contents_ as it was read.
        // The asking user is left out, as nobody follows himself.
        if (id != user) people.Add(engine::Json(each).Set("profilePic", FaceOf(id)));
    }
    return people;
}

namespace {
/// One that can take part in pictures.
engine::Json Avatar(std::string_view user, std::string_view name, std::string face) {
    // A user's character goes by the user's id, so one value fills both fields.
    return engine::Json::Object()
        .Set("userId", user)
        .Set("characterId", user)
        .Set("name", name)
        .Set("profilePic", std::move(face));
}
}  // namespace

/// Everybody is there and free.
engine::Json Service::Presence(const std::string& question) {
    engine::Json infos = engine::Json::List();
    engine::Json json = engine::Json::Parse(question).ValueOr({});
    for (const engine::Json& each : json["friends"]) {
        engine::Json info = engine::Json::Object();
        info.Set("userId", each["accountId"].Text()).Set("onlineStatus", "on");
        infos.Add(info.Set("isValidVersion", true));
    }
    return infos;
}

engine::Json Service::Rooms(const std::string& question) const {
    engine::Json rooms = engine::Json::List();
    // Copied into a value of its own, since the parsed question it comes from is gone after this
    // statement.
    engine::Json wanted = engine::Json::Parse(question).ValueOr({})["roomId"];
    // Each room is a copy too, so the address can be added without changing contents_. When the
    // question has no roomId that is a text, all rooms are listed.
    for (engine::Json room : contents_["rooms"]) {
        if (wanted.IsText() && room["id"].Text() != wanted.Text()) continue;
        room.Set("serverAddress", gameServer_);
        rooms.Add(room);
    }
    return rooms;
}

namespace {
/// The rental that is ordered; missing for what is bought for good.
engine::Json TermOf(const engine::Json& content, const engine::Json& order) {
    // Terms are told apart by their length in days. When none fits, the result isn't an object, by
    // which Pay knows that the item is bought for good.
    for (const engine::Json& term : content["fixedTermItems"]) {
        if (term["fixedTerm"].AsInt() == order["fixedTerm"].AsInt()) return term;
    }
    return {};
}
}  // namespace

// Works in two passes: first the whole order is priced, then, if the balance covers it, everything
// is given and paid. An order that is too dear therefore changes neither things nor ends nor
// balance.
void Service::Pay(const std::string& user, const std::string& order, engine::Json& answer) {
    // Read anew for each payment, so changed prices count without a restart.
    auto catalogue =
        engine::Json::Parse(engine::Files::ReadText("host/catalogue.json").ValueOr(""));
    auto goods = engine::Json::Parse(order);
    if (!catalogue || !goods) return (void)answer.Set("isSuccess", false).Set("success", false);
    Balance price;
    std::map<std::string, int64_t> ends;
    for (const engine::Json& each : (*goods)["itemOrders"]) {
        for (const engine::Json& content : (*catalogue)["contents"]) {
            bool isIt = content["id"].Text() == each["itemCode"].Text();
            // Picks the currency in which the item is sold; an order may mix both, and each has
            // its own sum.
            int64_t& sum = content["isVokk"].AsBool() ? price.vokk : price.coins;
            if (!isIt) continue;
            const engine::Json term = TermOf(content, each);
            const bool isRented = term.IsObject();
            // Prices are summed up as negative changes, ready for Earn: two items at 30 coins make
            // -60.
            sum -= (isRented ? term : content)["price"].AsInt() * each["qty"].AsInt();
            const int64_t days = isRented ? term["fixedTerm"].AsInt() : content["lasts"].AsInt();
            // A rental of 7 days ends 7 * 86,400,000 = 604,800,000 ms from now. What is bought for
            // good gets 0, which also wipes out the end of an earlier rental of the same item.
            ends[each["itemCode"].AsText()] = days > 0 ? engine::Time::UtcMs() + days * day : 0;
        }
    }
    const Balance before = Earn(user, {});
    // A balance equal to the price is enough: 60 - 60 isn't below zero, while 50 - 60 is. Both
    // currencies must suffice.
    if (before.coins + price.coins < 0 || before.vokk + price.vokk < 0) {
        answer.Set("isSuccess", false).Set("errorCode", "33204");
        return;
    }
    for (const engine::Json& each : (*goods)["itemOrders"]) {
        Gain(user, each["itemCode"].AsText(), int32_t(each["qty"].AsInt()));
    }
    for (const auto& [item, end] : ends) ends_[user][item] = end;
    // Earn returns the balance after the payment, which is what the client is told.
    Balance left = Earn(user, price);
    answer.Set("coin", left.coins).Set("vokk", left.vokk);
}

// Keeps each user's quest progress and puts it into the quest list. False means that a reward is
// refused, since it was paid before or the quest isn't known. Paths that have nothing to do with
// quests give true, so Answer can ask for each request.
bool Service::Quest(const std::string& path, const std::string& user, const std::string& question,
                    engine::Json& answer) {
    std::set<std::string>& paid = paidQuests_[user];
    std::map<std::string, int64_t>& ends = questEnds_[user];
    // A function, so that the body is parsed only for the calls that name a quest.
    auto code = [&] { return engine::Json::Parse(question).ValueOr({})["questId"].AsText(); };
    const engine::Json& known = home_["QuestListRequest_v2"]["answer"];
    auto pay = [&](const std::string& name, const engine::Json& reward) {
        // The insert tells whether the name is new and marks it as paid in one step, so a second
        // request for the same reward pays nothing.
        if (!paid.insert(name).second) return false;
        const int64_t count = reward["rewardCount"].AsInt();
        const bool isVokks = reward["rewardType"].Text() == "VOKK";
        Earn(user, {.coins = isVokks ? 0 : count, .vokk = isVokks ? count : 0});
        return true;
    };
    if (path.contains("/QuestMiddleRewardReceive"))
        return pay("middleReward", known["middleReward"]);
    if (path.contains("/QuestFinalRewardReceive")) return pay("finalReward", known["finalReward"]);
    // What testers have for it.
    if (path.ends_with("/temp_reset_quest_v2")) {
        paid.clear();
        ends.clear();
    }
    // An end of 0 lies long in the past, so the list shows the quest as completed at once.
    if (path.contains("/AdvertisingQuestSkip")) ends[code()] = 0;
    if (path.contains("/WaitTimeQuestStart"))
        ends[code()] = engine::Time::UtcMs() + 1000 * answer["waitTimeRemainedTime"].AsInt();
    if (path.contains("/QuestRewardReceive")) {
        for (const engine::Json& quest : known["questViews"]) {
            if (quest["questCode"].Text() == code()) return pay(code(), quest);
        }
        return false;
    }
    if (!path.contains("/QuestList")) return true;
    // Lays the user's progress over an entry from the file. The paid test comes last because a
    // rewarded quest usually has an end as well, which alone would show it as completed.
    auto told = [&](const std::string& name, engine::Json quest) {
        if (auto end = ends.find(name); end != ends.end()) {
            // Rounds up to whole seconds, so a quest counts as running until its time is really
            // over: 1 ms left gives (1 + 999) / 1000 = 1, and 0 ms gives 0.
            const int64_t left = (end->second - engine::Time::UtcMs() + 999) / 1000;
            quest.Set("questPhase", left > 0 ? "STARTING" : "COMPLETED");
            quest.Set("waitTimeRemainedTime", std::max<int64_t>(left, 0));
        }
        if (paid.contains(name)) quest.Set("questPhase", "REWARDED");
        return quest;
    };
    int64_t rewarded = 0;
    engine::Json quests = engine::Json::List();
    // The list is built anew and put in after the loop, because setting it earlier would replace
    // what is being gone through.
    for (const engine::Json& each : answer["questViews"]) {
        engine::Json quest = told(each["questCode"].AsText(), each);
        rewarded += quest["questPhase"].Text() == "REWARDED" ? 1 : 0;
        quests.Add(std::move(quest));
    }
    answer.Set("questViews", std::move(quests)).Set("rewardedQuest", rewarded);
    const int64_t count = answer["questCount"].AsInt();
    // The middle reward needs half of the quests, rounded down, and the final one all of them:
    // with 5 quests, 2 and 5.
    for (auto [name, needed] : {std::pair("middleReward", count / 2), {"finalReward", count}}) {
        engine::Json reward = answer[name];
        // Completed is set before told, which can still turn it into rewarded when it has been
        // paid.
        if (rewarded >= needed) reward.Set("questPhase", "COMPLETED");
        answer.Set(name, told(name, std::move(reward)));
    }
    return true;
}

// Lets each listed call through once per user and returns the error code from the second time on.
// The same request can also open the way for another call again. Calls that aren't listed always
// pass.
std::optional<std::string> Service::GiveOnce(const std::string& path, const std::string& user) {
    struct Once {
        std::string_view call;
        const char* code;
        /// Calls after which there is another one.
        std::vector<std::string_view> anew;
    };
    const Once all[] = {
        {"DailyBonusReceiveRequest", "", {}},
        {"OpenRandomBoxRequest", "", {}},
        {"ScratchOffRequest_v2", "31108", {"ScratchRequest_v2"}},
        {"AdsTokenRewardRequest_v2", "38003", {"AdsTokenIssueRequest"}},
        // The card for an advert, which the day's larger prizes offer.
        {"ReceiveFortuneRewardRequest",
         "35102",
         {"QuestMiddleRewardReceiveRequest_v2", "QuestFinalRewardReceiveRequest_v2"}}};
    // Just the last part of the path counts, which has to match the name exactly.
    const std::string_view call = std::string_view(path).substr(path.rfind('/') + 1);
    for (const Once& once : all) {
        std::set<std::string>& given = given_[std::string(once.call)];
        // A refused quest reward doesn't get this far, as Answer returns before it calls this. So
        // only a reward that was really paid brings another card.
        if (std::ranges::count(once.anew, call) > 0) given.erase(user);
        // The user is entered only when the call matches, because && doesn't run the insert
        // otherwise.
        if (call == once.call && !given.insert(user).second) return once.code;
    }
    return std::nullopt;
}

void Service::Sticker(const std::string& path, const std::string& user, const std::string& question,
                      engine::Json& answer) {
    std::map<std::string, std::string>& stickers = stickers_[user];
    if (path.ends_with("/StickerSaveRequest")) {
        // A form: the file, and the id of one that has changed.
        std::string picture = PngOf(question, "sticker");
        if (picture.empty()) return;
        // With an id the form replaces that sticker's picture, without one it adds a new sticker.
        std::string id = FieldOf(question, "stickerId");
        if (id.empty()) id = NewId();
        stickers[id] = std::move(picture);
    }
    if (path.ends_with("/StickerCopyRequest")) {
        // The stickers' ids are searched in the raw body, whatever its fields are called. The
        // quotes around an id keep it from matching as part of a longer one.
        auto copied = std::ranges::find_if(stickers, [&question](const auto& sticker) {
            return question.contains("\"" + sticker.first + "\"");
        });
        if (copied != stickers.end()) stickers[NewId()] = copied->second;
    }
    if (path.ends_with("/StickerDeleteRequest")) {
        // Removes all stickers that the body names, so one request can delete several.
        std::erase_if(stickers, [&question](const auto& sticker) {
            return question.contains("\"" + sticker.first + "\"");
        });
    }
    if (!path.ends_with("/StickerListRequest")) return;
    engine::Json list = engine::Json::List();
    // The image is a relative path that leads to the "/stickers/" branch in Answer.
    for (const auto& [id, file] : stickers)
        list.Add(engine::Json::Object().Set("id", id).Set("image", "stickers/" + id));
    answer.Set("stickers", std::move(list));
}

void Service::Outfit(const std::string& path, const std::string& user, const std::string& question,
                     engine::Json& answer) {
    const engine::Json& ready = contents_["outfits"];
    // A user's first request copies the ready outfits into a list of his own. After that
    // try_emplace leaves the list alone, so deleting a ready outfit lasts and concerns no other
    // user.
    auto& outfits = outfits_.try_emplace(user, ready.begin(), ready.end()).first->second;
    if (path.ends_with("/SaveCharacterCoordiRequest")) {
        auto things = engine::Json::Parse(FieldOf(question, "characterCoordi"));
        if (!things) return;
        const std::string id = NewId();
        // The picture is kept apart from the outfit under the same id, where Answer finds it for
        // "/outfits/" without knowing the user.
        outfitPictures_[id] = PngOf(question, "coordiImage");
        outfits.push_back(engine::Json::Object()
                              .Set("coordiSlotId", id)
                              .Set("coordiPic", Address() + "/outfits/" + id)
                              .Set("coordi", std::move(*things)));
    }
    if (path.ends_with("/DeleteCharacterCoordiRequest")) {
        const engine::Json asked = engine::Json::Parse(question).ValueOr({});
        std::erase_if(outfits, [&asked](const engine::Json& outfit) {
            return outfit["coordiSlotId"].Text() == asked["coordiSlotId"].Text();
        });
    }
    if (!path.ends_with("/CharacterCoordiListRequest")) return;
    engine::Json list = engine::Json::List();
    for (const engine::Json& outfit : outfits) list.Add(outfit);
    answer.Set("maxCoordiSlot", 10).Set("coordiList", std::move(list));
}

namespace {
/// Null when the catalogue hasn't got it.
engine::Json Booth(std::string_view id) {
    const engine::Json catalogue = ReadAnswers("host/catalogue.json");
    for (const engine::Json& booth : catalogue["booths"]) {
        if (booth["id"].Text() == id) return booth;
    }
    return {};
}

/// Each once.
engine::Json BoothKeywords(const engine::Json& catalogue) {
    // The set drops repeated keywords and also puts them in alphabetical order.
    std::set<std::string> keywords;
    for (const engine::Json& booth : catalogue["booths"]) {
        for (const engine::Json& keyword : booth["content"]["keywords"])
            keywords.emplace(keyword.Text());
    }
    engine::Json list = engine::Json::List();
    for (const std::string& keyword : keywords) list.Add(keyword);
    return list;
}

/// "" for who isn't signed in. Tokens are named after their users.
std::string UserOf(const engine::HttpListener::Request& request) {
    // The user header goes first. Without it the name is what stands between the first two quotes
    // of Authorization: token="mia" gives "mia".
    std::string user = request.headers.Get("X-Authorization-User");
    auto token = engine::Text::Split(request.headers.Get("Authorization"), '"');
    return user.empty() && token.size() > 1 ? token[1] : user;
}
}  // namespace

// Acts out a trouble that is set for this call and user, or just answers. The kinds differ in
// whether the work is done: a lost or refused call changes nothing, while a late, empty or cut
// answer still comes from a full run of Answer, so the state moves on although the client may not
// learn of it.
void Service::Hear(const engine::HttpListener::Request& request,
                   const engine::HttpListener::Respond& respond) {
    const std::string path = request.target.substr(0, request.target.find('?'));
    // Comes before the lookup, so the request that sets troubles can't be hit by one.
    if (path == "/troubles") return respond({.status = Obey(request.body) ? 200 : 400});
    auto trouble = troubles_.OnTheWeb(path.substr(path.rfind('/') + 1), UserOf(request));
    if (!trouble) return Answer(request, respond);
    const engine::HttpResponse cut{.failure = engine::HttpResponse::Failure::Connection};
    const engine::HttpResponse gaveUp{.status = 504};
    const auto later = [&](const std::function<void()>& call) {
        engine::After(scope_, trouble->seconds, call);
    };
    // For runs of Answer whose effects are wanted but not their response.
    const auto nobody = [](const engine::HttpResponse&) {};
    using enum Troubles::Trouble::Kind;
    switch (trouble->kind) {
        case CallLost: return respond(cut);
        case Refused:
            // With a detail the refusal is a normal response that carries the detail as error
            // code; without one it is a plain 504.
            return respond(
                trouble->status.detail.empty()
                    ? gaveUp
                    : engine::HttpResponse{.status = 200,
                                           .body = R"({"isSuccess":false,"errorCode":")" +
                                                   trouble->status.detail + "\"}"});
        // The request and the respond function are copied, since the references are no longer sure
        // to be valid once Hear has returned.
        case AnswerLate: return later([this, request, respond] { Answer(request, respond); });
        case AtWork:
            // The client is told at once that time ran out, while the work gets done only after
            // the delay. A client that asks again soon still sees the old state.
            later([this, request, nobody] { Answer(request, nobody); });
            return respond(gaveUp);
        case Page: return respond({.status = 200, .body = "<html>Please sign in.</html>"});
        default:
            Answer(request, nobody);
            return respond(trouble->kind == Empty ? engine::HttpResponse{.status = 200} : cut);
    }
}

// The order of the branches matters: the special paths return early, and what falls through is
// treated as a call of the game, with a prepared answer from home_ where there is one.
void Service::Answer(const engine::HttpListener::Request& request,
                     const engine::HttpListener::Respond& respond) {
    // This hook sees the request first, and what it returns replaces everything below.
    if (auto other = besides ? besides(request) : std::nullopt) return respond(std::move(*other));
    std::string path = request.target.substr(0, request.target.find('?'));
    if (path == "/looks") {
        // Learning comes before answering, so the answer already holds the newer look from both
        // sides.
        Learn(engine::Json::Parse(request.body).ValueOr({}));
        return respond({.status = 200, .body = Looks().Write()});
    }
    if (path == "/purses") {
        const engine::Json changes = engine::Json::Parse(request.body).ValueOr({});
        return respond({.status = 200, .body = Purses(changes).Write()});
    }
    engine::Json json = engine::Json::Object();
    if (path.contains("/world/config/")) {
        json.Set("name", "live").Set("cdnVersion", "1");
        json.Set("cdnUrl", Address() + "/cdn").Set("gameServer", gameServer_ + ",test");
        for (const char* key : {"subjects", "globalSubjects"}) json.Set(key, contents_["subjects"]);
        for (const char* key : {"hashTag", "globalHashTag"}) json.Set(key, contents_["keywords"]);
        return respond({.status = 200, .body = json.Write()});
    }
    if (path.ends_with("/world/contents"))
        return respond({.status = 200, .body = contents_.Write()});
    for (const auto& [end, file] : files_) {
        if (path.ends_with(end)) return respond({.status = 200, .body = file});
    }
    if (path.ends_with("/assets/film")) {
        auto film = engine::Files::ReadText(engine::Resources::File("maps/Film.mp4"));
        return film ? respond({.status = 200, .body = *film}) : respond({.status = 404});
    }
    if (path.starts_with("/stickers/")) {
        // The address names no user, so the stickers of all users are searched for the id.
        for (const auto& [user, stickers] : stickers_) {
            auto sticker = stickers.find(path.substr(path.rfind('/') + 1));
            if (sticker != stickers.end()) return respond({.status = 200, .body = sticker->second});
        }
        return respond({.status = 404});
    }
    if (path.starts_with("/outfits/")) {
        auto picture = outfitPictures_.find(path.substr(path.rfind('/') + 1));
        return picture == outfitPictures_.end() ? respond({.status = 404})
                                                : respond({.status = 200, .body = picture->second});
    }
    if (path.starts_with("/faces/")) return respond(Face(path));
    if (path.starts_with("/cdn/")) return respond({.status = 404});
    if (path.starts_with("/bot/"))
        return respond({.status = 200, .body = Foretell(path, request.body)});
    if (path.contains("/booth/section/")) {
        engine::Json booth = Booth(path.substr(path.rfind('/') + 1));
        return booth.IsObject() ? respond({.status = 200, .body = booth.Write()})
                                : respond({.status = 404});
    }
    // Whatever else is asked: nothing is known, and that is fine.
    json.Set("isSuccess", true).Set("success", true);
    // The last part of the path is the key in home_. Its members are set over the two defaults
    // above, so a prepared answer can also say that something failed.
    const engine::Json& known = home_[path.substr(path.rfind('/') + 1)];
    for (auto [key, value] : known["answer"].Members()) json.Set(key, value);
    for (auto [language, answer] : known["languages"].Members()) {
        // Members for a language replace the general ones when the address asks for that language.
        if (!request.target.contains("language=" + std::string(language))) continue;
        for (auto [key, value] : answer.Members()) json.Set(key, value);
    }
    const std::string user = UserOf(request);
    // This and the next test only look at what GiveOnce has noted. They run before it, but neither
    // path is one that it keeps count of.
    if (path.ends_with("/DailyBonusRefreshRequest") &&
        given_["DailyBonusReceiveRequest"].contains(user))
        json.Set("bonus", 0);
    if (path.ends_with("/CookRandomBoxRequest"))
        json.Set("cooked", !given_["OpenRandomBoxRequest"].contains(user));
    // Both refusals come before Earn, so a refused request brings no coins. Quest goes first
    // because GiveOnce must not hand out another card for a reward that wasn't paid.
    if (!Quest(path, user, request.body, json))
        return respond({.status = 200, .body = R"({"isSuccess":false,"errorCode":"35101"})"});
    if (auto refused = GiveOnce(path, user))
        return respond(
            {.status = 200, .body = R"({"isSuccess":false,"errorCode":")" + *refused + "\"}"});
    // Who has watched an advert for it gets twice as much.
    const int64_t times = request.body.contains(R"("isAdvertising":true)") ? 2 : 1;
    // With 50 to give and a watched advert, 100 are added. For calls that give nothing this just
    // reads the balance.
    const int64_t coins = Earn(user, {.coins = known["gives"].AsInt() * times}).coins;
    // Unless that is what was won.
    if (known["gives"].IsNumber() && !known["answer"]["coin"].IsNumber()) json.Set("coin", coins);
    if (path.ends_with("/server/get")) json.Set("address", gameServer_);
    if (path.contains("/b/maps/")) json.Set("maps", Maps());
    if (path.contains("/FollowingListRequest")) {
        engine::Json favourites = engine::Json::List();
        for (const engine::Json& each : People(user)) {
            if (each["isBookmarked"].AsBool()) favourites.Add(each);
        }
        json.Set("followingUsers", People(user)).Set("followingBookmarkUsers", favourites);
    }
    if (path.contains("/FollowerListRequest")) json.Set("followerUsers", People(user));
    // From here on the handlers and branches add to the same object, and a later one replaces
    // members of the same name.
    Block(path, user, request.body, json);
    Look(path, user, request.body, json);
    if (path.ends_with("/PhotoBoothFriendsRequest")) {
        engine::Json me = Avatar(user, NameOf(user), FaceOf(user)).Set("isActive", true);
        json.Set("myCharacters", engine::Json::List().Add(me));
        engine::Json friends = engine::Json::List();
        for (const engine::Json& each : People(user)) {
            friends.Add(
                Avatar(each["userId"].Text(), each["name"].Text(), each["profilePic"].AsText()));
        }
        json.Set("friendCharacters", friends);
    }
    if (path.ends_with("/UserVisitRequest_v2")) {
        const engine::Json asked = engine::Json::Parse(request.body).ValueOr({});
        std::string visited = asked["visitUserId"].AsText();
        json.Set("userId", visited).Set("name", NameOf(visited));
        // The people in the contents count as followed, except for the user himself, whom People
        // leaves out.
        json.Set("isFollowing", std::ranges::any_of(People(user), [&](const engine::Json& each) {
                     return each["userId"].Text() == visited;
                 }));
    }
    if (path.ends_with("/v3/booths")) {
        const engine::Json catalogue = ReadAnswers("host/catalogue.json");
        json.Set("contents", catalogue["booths"]).Set("keywords", BoothKeywords(catalogue));
    }
    if (path.ends_with("/PHOTOBOOTH_KEYWORDS"))
        json.Set("json", BoothKeywords(ReadAnswers("host/catalogue.json")));
    if (path.ends_with("/users/online/get")) json.Set("infos", Presence(request.body));
    if (path.ends_with("/rooms/search")) json.Set("rooms", Rooms(request.body));
    if (path.contains("/PaymentRequest")) Pay(user, request.body, json);
    if (path.ends_with("/AccountUser_v5")) {
        engine::Json items = engine::Json::List();
        for (const auto& [id, count] : owned(user)) {
            // 0 stands for no end, and that is also what the lookup adds for an item without one.
            const int64_t end = ends_[user][id];
            // Used up and expired things stay in the bag but aren't listed.
            if (count <= 0 || (end != 0 && end <= engine::Time::UtcMs())) continue;
            engine::Json item = engine::Json::Object().Set("id", id).Set("qty", count);
            if (end != 0) item.Set("expiringDate", end);
            // Purses lets a package end one day after it was bought, so a day before its end is
            // the time of buying.
            if (Package(id).IsObject()) item.Set("created", end - day);
            items.Add(std::move(item));
        }
        json.Set("hasItems", std::move(items));
        const Balance left = Earn(user, {});
        json.Set("user", engine::Json::Object().Set("coin", left.coins).Set("vokk", left.vokk));
    }
    Sticker(path, user, request.body, json);
    Outfit(path, user, request.body, json);
    engine::HttpResponse response{.status = 200, .body = json.Write()};
    // The headers go with calls that have something to give. The coins are the balance right after
    // the giving, while the vokk are read now.
    if (known["gives"].IsNumber()) {
        response.headers.Set("x-quvelo-coin", std::to_string(coins));
        response.headers.Set("x-quvelo-vokk", std::to_string(Earn(user, {}).vokk));
    }
    respond(std::move(response));
}
