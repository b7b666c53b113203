/*
 * Remembers for an account whom it has blocked, its options, its public setting and its online
 * status, and tells them again on request. The handlers get an account rather than a room member
 * and look up its `Kept` through `of`, so what one call stores is there for the next. Both lists
 * are limited, and what goes beyond the limit is dropped with the usual answer.
 */
#include "servers/room/Rooms.h"

namespace {

/// What users have set, whether they are in a room or not.
struct Kept {
    std::map<std::string, qwpb::BlockUser> blocked;
    std::map<std::string, qwpb::UserOption> options;
    qwpb::Public isPublic{};
    std::string onlineStatus;
};

const ServerFeature people([](Rooms& rooms) {
    // As much as a user may want.
    constexpr size_t mostEntries = 1000;
    auto of = [&rooms](const std::string& account) -> Kept& {
        return rooms.User(account)->Note<Kept>();
    };
    rooms.OnUser(QCommon::Block, [of](const std::string& account, const auto& request) {
        auto& blocked = of(account).blocked;
        // Keyed by the target's id: blocking somebody again replaces the entry instead of adding a
        // second one.
        if (blocked.size() < mostEntries) blocked[request.buser().targetid()] = request.buser();
        return qwpb::ResBlock();
    });
    rooms.OnUser(QCommon::UnBlock, [of](const std::string& account, const auto& request) {
        of(account).blocked.erase(request.targetid());
        return qwpb::ResUnBlock();
    });
    rooms.OnUser(QCommon::BlockList, [of](const std::string& account, const auto&) {
        qwpb::ResBlockList response;
        for (const auto& [id, user] : of(account).blocked) *response.add_blist() = user;
        return response;
    });
    rooms.OnUser(QWorld::SetOption, [of](const std::string& account, const auto& request) {
        auto& options = of(account).options;
        for (const qwpb::UserOption& option : request.options()) {
            // Looked at for each option, so a request can be taken in part: with 999 kept, the
            // first of three new ones still fits and the other two are dropped.
            if (options.size() < mostEntries) options[option.key()] = option;
        }
        return qwpb::ResSetOption();
    });
    rooms.OnUser(QWorld::GetOption, [of](const std::string& account, const auto&) {
        qwpb::ResGetOption response;
        for (const auto& [key, option] : of(account).options) *response.add_options() = option;
        return response;
    });
    rooms.OnUser(QWorld::SetPublic, [of](const std::string& account, const auto& request) {
        of(account).isPublic = request.public_();
        return qwpb::ResSetPublic();
    });
    rooms.OnUser(QWorld::GetPublic, [of](const std::string& account, const auto&) {
        qwpb::ResGetPublic response;
        response.set_public_(of(account).isPublic);
        return response;
    });
    rooms.OnUser(QCommon::SetOnlineStatus, [of](const std::string& account, const auto& request) {
        of(account).onlineStatus = request.onlinestatus();
        return qwpb::ResSetOnlineStatus();
    });
    rooms.OnUser(QCommon::GetOnline, [&rooms, of](const auto&, const auto& request) {
        qwpb::ResGetOnline response;
        for (const std::string& account : request.accountidlist()) {
            // Accounts that aren't found are left out of the answer, rather than listed with an
            // empty status.
            if (!rooms.Find(account)) continue;
            qwpb::OnlineStatus& online = *response.add_online();
            online.set_accountid(account);
            online.set_onlinestatus(of(account).onlineStatus);
        }
        return response;
    });
    rooms.Accept(QCommon::VariantLog);
});

}  // namespace
