#include "module/QUVELO.Common/settings/PhoneUser.h"

#include <algorithm>
#include <map>

#include "engine/base/Hash.h"
#include "engine/base/Json.h"
#include "engine/base/Preferences.h"

using engine::Json;

namespace {

constexpr std::string_view storedUsers = "PhoneUser";
/// Apart from everybody's, once there is a first user.
constexpr std::string_view nobodys = "nobody";

struct Users {
    Users() {
        auto stored = Json::Parse(engine::Preferences::Text(storedUsers));
        if (!stored) return;
        now = (*stored)["now"].Text();
        for (auto [id, place] : (*stored)["places"].Members()) places.emplace(id, place.Text());
    }
    void Change(const std::function<void()>& change) {
        std::string before = Place();
        change();
        Json all = Json::Object();
        for (const auto& [id, place] : places) all.Set(id, place);
        engine::Preferences::SetText(
            storedUsers, Json::Object().Set("now", now).Set("places", std::move(all)).Write());
        if (Place() != before) changed.Raise();
    }
    std::string Place() const {
        auto found = places.find(now);
        if (found != places.end()) return found->second;
        return std::string(places.empty() ? "" : nobodys);
    }
    /// Ids come from outside, and a place names a folder.
    std::string NewPlace(const std::string& id) const {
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
engine::Global<Users> users;

}  // namespace

bool PhoneUser::Is(std::string_view id) { return !id.empty() && users->now == id; }

void PhoneUser::SignIn(const std::string& id, bool stays) {
    if (id.empty() || Is(id)) return;
    users->Change([&] {
        auto& places = users->places;
        if (!places.contains(id)) {
            bool isHis = places.empty() || (stays && places.contains(users->now));
            std::string place = isHis ? users->Place() : users->NewPlace(id);
            if (stays) places.erase(users->now);
            places.emplace(id, place);
        }
        users->now = id;
    });
}

void PhoneUser::SignOut() {
    if (!users->now.empty()) users->Change([] { users->now.clear(); });
}

engine::Event<>& PhoneUser::Changed() { return users->changed; }

std::string PhoneUser::Key(std::string_view key) {
    std::string place = users->Place();
    return place.empty() ? std::string(key) : std::string(key) + "@" + place;
}

engine::Files::Path PhoneUser::Folder() {
    engine::Files::Path all = engine::Files::In(engine::Folder::Persistent);
    std::string place = users->Place();
    return place.empty() ? all : all / "users" / place;
}
