/*
 * Keeps the subject, keywords and capacity of a room as places in lists, and turns them into
 * labels and into the values a room is made or sought with. The lists come from the lobby and from
 * the capacities of the map, and may change between two calls, so the getters look places up
 * afresh and check them. Each `Ask` routine waits for a popup, stores the answer if there is one,
 * and ends in `Refresh`.
 */
#include "module/app/world/lobby/RoomChoices.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/master-data/RoomSetting.h"
#include "module/app/master-data/WorldContents.h"
#include "module/app/world-network/lobby/WorldLobby.h"
#include "module/app/world/lobby/WorldSelectKeywordPopupController.h"
#include "module/app/world/lobby/WorldSelectTextPopup.h"

ENGINE_COMPONENT(QuveloWorld::RoomChoices, "QuveloWorld.RoomChoices", subjectText, keywordText,
                 capacityText, observation, isSearch)
ENGINE_CALLS(QuveloWorld::RoomChoices, PickSubject, PickKeywords, PickCapacity)

using MasterData::WorldLocalization;
using VezeZurozu::Net::WorldContents;
using VezeZurozu::Net::World::RoomCreateSetting;

namespace QuveloWorld {

namespace {

std::string People(int32_t count, bool isSearch) {
    // No count is known or any will do, so a dash stands for the number.
    if (count <= 0) return "–";
    return isSearch ? WorldLocalization::Get("QW_Lobby_CreateRoom_Maxnumber", count)
                    : Localization::Get("QW_Lobby_CreateRoom_Maxpeople", count);
}

}  // namespace

std::vector<std::string> RoomChoices::Subjects() const {
    auto subjects = WorldLobby::TheConnector().subjects();
    // Shifts the lobby's subjects by one while searching: its subject 0 is then at place 1. Popup
    // and `Title` both use this list, so `subject` fits either way.
    if (isSearch) subjects.insert(subjects.begin(), WorldLocalization::Get("QW_Lobby_Topic_ALL"));
    return subjects;
}

std::string RoomChoices::Title() const {
    auto subjects = Subjects();
    // A place outside the list counts as "any", just as place 0 does in a search.
    bool isAny = subject < 0 || size_t(subject) >= subjects.size() || (isSearch && subject == 0);
    return isAny ? "" : subjects[size_t(subject)];
}

std::vector<std::string> RoomChoices::Tags() const {
    auto all = WorldLobby::TheConnector().keywords();
    std::vector<std::string> tags;
    for (int32_t place : keywords) {
        // Places beyond the list are skipped: with five keywords, {1, 9} gives one tag.
        if (place >= 0 && size_t(place) < all.size()) tags.push_back(all[size_t(place)]);
    }
    // A room being made gets the lobby's first keyword when none is left.
    if (tags.empty() && !isSearch && !all.empty()) tags.push_back(all.front());
    return tags;
}

int32_t RoomChoices::MaxUserCount() const {
    int32_t chosen = WorldContents::GetRoomCapacityOptionAt(capacity, mapCode_);
    return chosen > 0 ? chosen : usualCapacity;
}

void RoomChoices::SetMapCode(std::string code) {
    // Has to be read before the map changes, as `capacity` is a place among the old map's options.
    // If place 1 meant 20 people and the new map has {20, 50}, the place becomes 0.
    int32_t wanted = MaxUserCount();
    mapCode_ = std::move(code);
    capacity = WorldContents::GetRoomCapacityOptionIndex(wanted, mapCode_);
    // The new map lacks that number, so its default place is taken, or 0 without one.
    if (capacity < 0) capacity = std::max(RoomCreateSetting::GetNewMaxUserIndex(mapCode_), 0);
    Refresh();
}

void RoomChoices::Refresh() {
    std::string title = Title();
    subjectText->text =
        title.empty() && isSearch ? WorldLocalization::Get("QW_Lobby_Topic_ALL") : title;
    auto tags = Tags();
    keywordText->text = tags.empty() ? WorldLocalization::Get("QW_Lobby_Topic_ALL")
                                     : "#" + engine::Text::Join(tags, " #");
    capacityText->text = People(MaxUserCount(), isSearch);
}

engine::Routine RoomChoices::AskSubject() {
    auto* popup = WorldBasePopup::Create<WorldSelectTextPopup>();
    if (!popup) co_return;
    popup->Show("QW_Lobby_CreateRoom_Subject", Subjects(), subject);
    if (auto chosen = co_await popup->Ask()) subject = *chosen;
    Refresh();
}

engine::Routine RoomChoices::AskCapacity() {
    auto* popup = WorldBasePopup::Create<WorldSelectTextPopup>();
    if (!popup) co_return;
    std::vector<std::string> texts;
    // Held over the wait, so that the answer is read against the list the user saw.
    const auto counts = WorldContents::GetRoomCapacityOptions(mapCode_);
    for (int32_t count : counts) texts.push_back(People(count, isSearch));
    popup->Show("QW_Lobby_CreateRoom_Capacity", std::move(texts), capacity);
    if (auto chosen = co_await popup->Ask()) {
        // A late answer of the service may have brought another map, with capacities of its own.
        int32_t place =
            WorldContents::GetRoomCapacityOptionIndex(counts[size_t(*chosen)], mapCode_);
        // If the map of now has no such number, the old capacity stays.
        if (place >= 0) capacity = place;
    }
    Refresh();
}

engine::Routine RoomChoices::AskKeywords() {
    auto* popup = WorldBasePopup::Create<WorldSelectKeywordPopupController>();
    if (!popup) co_return;
    popup->Show(WorldLobby::TheConnector().keywords(), keywords, !isSearch);
    if (auto chosen = co_await popup->Ask()) keywords = *chosen;
    Refresh();
}

}  // namespace QuveloWorld
