#pragma once

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/base/Json.h"
#include "engine/base/Ref.h"
#include "engine/net/HttpListener.h"
#include "servers/troubles/Troubles.h"

/// Stands in for the product's service: tells which game server there is and which maps, sells what the phone's catalogue
/// has, and keeps until its end how people look, what they have made and what they have left. There is no content besides
/// the application's own. Main thread.
class Service {
public:
    /// Port 0 takes a free one.
    explicit Service(std::string gameServer = {}, int port = 0);

    struct Balance {
        int64_t coins = 0;
        int64_t vokk = 0;
    };
    /// Adds to what a user has, or takes from it, and tells what that is now. Whoever else knows of it takes its place.
    std::function<Balance(const std::string& user, Balance change)> earn;
    /// Hears what a user has bought, and knows how many they have of which items; whoever else does so takes both places.
    std::function<void(const std::string& user, const std::string& item, int32_t count)> give;
    std::function<std::map<std::string, int32_t>(const std::string& user)> owned;
    /// What else it knows; asked first. Nothing for what is ours.
    std::function<std::optional<engine::HttpResponse>(const engine::HttpListener::Request&)>
        besides;

    /// What goes wrong with it, by a line of text: docs/rooms.md has them. False for what can't be read.
    bool Obey(std::string_view order) { return troubles_.Obey(order); }

    /// Both know afterwards how people look who have saved it with one of them, and what they have.
    void Meet(const std::string& other);

    std::string Address() const { return listener_.Address(); }
    /// What the shell hands the module at its start.
    std::string Notices() const { return contents_["notices"].Write(); }

private:
    /// With its troubles.
    void Hear(const engine::HttpListener::Request& request,
              const engine::HttpListener::Respond& respond);
    void Answer(const engine::HttpListener::Request& request,
                const engine::HttpListener::Respond& respond);
    Balance Earn(const std::string& user, Balance change);
    void Gain(const std::string& user, const std::string& item, int32_t count);
    /// What the phone's store sells by that code; missing for the rest.
    const engine::Json& Package(std::string_view code) const;
    /// Takes what users have earned or bought elsewhere, and tells what each has now.
    engine::Json Purses(const engine::Json& changes);
    /// Sells what the phone's catalogue has.
    void Pay(const std::string& user, const std::string& order, engine::Json& answer);
    /// Keeps how far each quest is, which the list tells. It pays once: false when it has.
    bool Quest(const std::string& path, const std::string& user, const std::string& question,
               engine::Json& answer);
    /// The code of its no to who has had that already.
    std::optional<std::string> GiveOnce(const std::string& path, const std::string& user);
    /// Keeps the user's stickers until the end.
    void Sticker(const std::string& path, const std::string& user, const std::string& question,
                 engine::Json& answer);
    /// Keeps what users have put together in the wardrobe until the end.
    void Outfit(const std::string& path, const std::string& user, const std::string& question,
                engine::Json& answer);
    /// As it was saved; else the one that everybody begins with.
    engine::Json Character(const std::string& id) const;
    std::string NameOf(const std::string& user) const;
    /// The codes of this machine's users are their ids: "GUEST7". Those of the people whom it knows have digits behind:
    /// "ANN123".
    std::string UserOfCode(std::string_view code) const;
    /// Keeps whom users block until the end.
    void Block(const std::string& path, const std::string& user, const std::string& question,
               engine::Json& answer);
    /// The later one of each counts.
    void Learn(const engine::Json& looks);
    engine::Json Looks() const;
    /// Where a picture of a user's face is, as they begin with it, or one that they have saved, by its id.
    std::string FaceOf(std::string_view user) const;
    /// That picture. "/faces/PORT/faces/ID" leads to the service there.
    engine::HttpResponse Face(const std::string& path) const;
    /// Takes and tells how people look.
    void Look(const std::string& path, const std::string& user, const std::string& question,
              engine::Json& answer);
    /// Every list has all maps.
    engine::Json Maps() const;
    /// Whatever is looked for, unless that is one room.
    engine::Json Rooms(const std::string& question) const;
    /// Everybody follows everybody else.
    engine::Json People(const std::string& user) const;
    /// Of those who are asked about.
    static engine::Json Presence(const std::string& question);

    std::string gameServer_;
    /// Since the last meeting.
    std::map<std::string, Balance> earned_;
    std::map<std::string, std::map<std::string, int32_t>> gained_;
    /// The latest last.
    std::map<std::string, std::vector<std::string>> blocked_;
    /// Descriptions by their users.
    std::map<std::string, engine::Json> looks_;
    /// PNG files by their users and ids.
    std::map<std::string, std::map<std::string, std::string>> stickers_;
    /// By their users, who all begin with the same ones.
    std::map<std::string, std::vector<engine::Json>> outfits_;
    /// PNG files by the outfits' ids.
    std::map<std::string, std::string> outfitPictures_;
    /// The same of faces that users have saved.
    std::map<std::string, std::string> faces_;
    /// When users have to give back what they have rented; 0 for the rest.
    std::map<std::string, std::map<std::string, int64_t>> ends_;
    /// By call: who has had what it gives once.
    std::map<std::string, std::set<std::string>> given_;
    /// By user: quests, and "middleReward" and "finalReward".
    std::map<std::string, std::set<std::string>> paidQuests_;
    /// By user: when quests that were started or skipped are done.
    std::map<std::string, std::map<std::string, int64_t>> questEnds_;
    /// Official maps and settings for all worlds.
    engine::Json contents_;
    /// Quests, games and cards of the home: answers by the last part of their addresses, and the coins that they give.
    engine::Json home_;
    /// Of the content, by the ends of their addresses.
    std::map<std::string, std::string> files_;
    Troubles troubles_{{}};
    engine::Scope scope_;
    engine::HttpListener listener_;
};
