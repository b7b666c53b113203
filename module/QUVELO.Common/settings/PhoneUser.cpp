/*
 * Keeps who is signed in and gives each user a place, which `Key` appends to setting keys and
 * `Folder` uses as a folder name. One global `PhoneUsers` holds this, reads it from the
 * preferences when made and writes it back in `Change`. Keys and folders depend on the current
 * place, so they have to be asked for again after `Changed`.
 */
#include "module/QUVELO.Common/settings/PhoneUser.h"

#include <algorithm>
#include <map>

#include "engine/base/Hash.h"
#include "engine/base/Json.h"
#include "engine/base/Preferences.h"
#include "engine/base/Record.h"

using engine::Json;

namespace {

const engine::HeldKey storedUsers("PhoneUser");
/// Apart from everybody's, once there is a first user.
constexpr std::string_view nobodys = "nobody";

struct PhoneUsers {
    PhoneUsers() {
        auto stored = Json::Parse(engine::Preferences::Text(storedUsers));
        if (stored) engine::ReadInto(*this, *stored);
    }
    void Change(const std::function<void()>& change) {
        // Places are compared, not ids: a guest who signs up keeps his place, so nothing is
        // raised. The new state is stored before listeners hear of it.
        std::string before = Place();
        change();
        engine::Preferences::SetText(storedUsers, engine::ToJson(*this).Write());
        if (Place() != before) changed.Raise();
    }
    std::string Place() const {
        auto found = places.find(now);
        // A known user's place may itself be empty, which means plain keys and the main folder.
        // With nobody signed in it is empty only until there is a first user.
        if (found != places.end()) return found->second;
        return std::string(places.empty() ? "" : nobodys);
    }
    /// Ids come from outside, and a place names a folder.
    std::string NewPlace(const std::string& id) const {
        // Other ids are replaced by their hash, so "../../ann" can't lead out of the folder.
        // `unsigned char` keeps letters beyond ASCII from reaching `isalnum` as negative numbers.
        bool isPlain = id.size() <= 64 && std::ranges::all_of(id, [](unsigned char letter) {
                           return std::isalnum(letter) || letter == '-' || letter == '_';
                       });
        std::string place = isPlain ? id : engine::Hash::Sha1Hex(id);
        auto isTaken = [&place](const auto& each) { return each.second == place; };
        while (place == nobodys || std::ranges::any_of(places, isTaken)) place += '_';
        return place;
    }

    std::string now;
    /// Where each one's things lie. The first one's lie where they did before there were users.
    std::map<std::string, std::string, std::less<>> places;
    engine::Event<> changed;
};
engine::Global<PhoneUsers> users;

}  // namespace

// Only these two are stored; `changed` lives in memory.
ENGINE_RECORD(PhoneUsers, now, places)

bool PhoneUser::Is(std::string_view id) { return !id.empty() && users->now == id; }

void PhoneUser::SignIn(const std::string& id, bool stays) {
    if (id.empty() || Is(id)) return;
    users->Change([&] {
        auto& places = users->places;
        if (!places.contains(id)) {
            // The first user takes over the empty place, and with `stays` a new id takes over the
            // current user's. The place is read before the old id is erased, as it couldn't be
            // found afterwards, and erasing keeps two ids from sharing one.
            bool isHis = places.empty() || (stays && places.contains(users->now));
            std::string place = isHis ? users->Place() : users->NewPlace(id);
            if (stays) places.erase(users->now);
            places.emplace(id, place);
        }
        users->now = id;
    });
}

void PhoneUser::SignOut() {
    // `places` stays untouched, which is how a user finds his things at the next sign-in.
    if (!users->now.empty()) users->Change([] { users->now.clear(); });
}

engine::Event<>& PhoneUser::Changed() { return users->changed; }

engine::Key PhoneUser::Key(const engine::Key& key) {
    std::string place = users->Place();
    return place.empty() ? key : engine::Key(key.Text() + "@" + place);
}

engine::Files::Path PhoneUser::Folder() {
    engine::Files::Path all = engine::Files::In(engine::Folder::Persistent);
    std::string place = users->Place();
    return place.empty() ? all : all / "users" / place;
}
