/*
 * Turns what the user or an address asks for into a filter, searches the booth catalogue with it
 * and lists the conditions as words to show. The popup's toggles and an address's values both end
 * in the search that takes a filter, so they follow the same rules. A condition that leaves
 * nothing out is treated as not given. When that holds for the whole popup, no search is made: it
 * closes without a result and sets isAll, which tells the caller this apart from a mere closing.
 */
#include "module/app/camera/booth/BoothSearchController.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/catalogue/QuveloKeywords.h"
#include "module/QUVELO.Common/text/HttpUtility.h"
#include "module/QUVELO.Common/text/Localization.h"

ENGINE_COMPONENT(BoothSearchController, "BoothSearchController", userToggles, shotToggles,
                 keywordsPanel, keywordsTemplate)
ENGINE_CALLS(BoothSearchController, Search, Reset)

namespace {

using Shot = QuveloBoothConstants::CameraType;
using Toggles = std::vector<engine::Ref<engine::Toggle>>;

// The name is matched against addresses and sent to the analytics, while the text is the key of
// what people read. The order matters too: Search() takes the name for shotToggles[i] from
// shots[i], so toggles and table have to be changed together.
struct ShotName {
    Shot shot;
    const char* name;
    const char* text;
};
constexpr ShotName shots[] = {{Shot::CloseUp, "CloseUp", "PHOTOBOOTH_FILTER_CLOSEUP_SHOT"},
                              {Shot::Medium, "Medium", "PHOTOBOOTH_FILTER_MEDIUM_SHOT"},
                              {Shot::Knee, "Knee", "PHOTOBOOTH_FILTER_KNEE_SHOT"},
                              {Shot::Full, "Full", "PHOTOBOOTH_FILTER_FULL_SHOT"}};

bool Has(Shot shots, Shot one) { return (int(shots) & int(one)) != 0; }

/// None and all are the same: nothing is left out.
bool IsFilter(const std::vector<bool>& chosen) {
    // Of five flags, {0,1,0,0,0} is a filter, while five zeros or five ones are not. An empty list
    // isn't one either, as its count is 0.
    auto count = std::ranges::count(chosen, true);
    return count > 0 && count < std::ssize(chosen);
}

std::vector<bool> Chosen(const Toggles& toggles) {
    std::vector<bool> chosen;
    for (const auto& toggle : toggles) chosen.push_back(toggle->isOn);
    return chosen;
}

// Joins the named shots into one set of bits, ignoring case. Unknown names are skipped, and if
// nothing is recognised the answer is All, so a misspelt address widens the search instead of
// emptying it.
Shot ShotsOf(const std::vector<std::string>& names) {
    int found = 0;
    for (const std::string& name : names) {
        for (const ShotName& shot : shots) {
            if (engine::Text::Lower(name) == engine::Text::Lower(shot.name))
                found |= int(shot.shot);
        }
    }
    return found == 0 ? Shot::All : Shot(found);
}

/// "CloseUp, Full"
std::string NameOf(Shot seen) {
    std::string names;
    for (const ShotName& shot : shots) {
        if (Has(seen, shot.shot)) names += (names.empty() ? "" : ", ") + std::string(shot.name);
    }
    return seen == Shot::All ? "All" : names;
}

}  // namespace

BoothSearch BoothSearch::SearchContents(QuveloBoothContents::Filter filter) {
    // Cleared before the search, so that the catalogue and the words below agree: with five flags
    // on, no number of people is asked for and none is shown.
    if (!IsFilter(filter.userCount)) filter.userCount.clear();
    BoothSearch search{QuveloBoothContents::Search(filter), filter.keywords};
    for (size_t i = 0; i < filter.userCount.size(); ++i) {
        if (!filter.userCount[i]) continue;
        // The flag at index i stands for i + 1 people, so index 1 gives the text of
        // "PHOTOBOOTH_FILTER_NUM_2".
        search.activeKeywords.push_back(
            Localization::Get("PHOTOBOOTH_FILTER_NUM_" + std::to_string(i + 1)));
    }
    for (const ShotName& shot : shots) {
        if (filter.cameraTypes == Shot::All || !Has(filter.cameraTypes, shot.shot)) continue;
        search.activeKeywords.push_back(Localization::Get(shot.text));
    }
    return search;
}

BoothSearch BoothSearch::SearchContents(const engine::Url& query) {
    HttpUtility::QueryStrings values = HttpUtility::GetQueryStrings(query);
    // An absent or empty value gives an empty list, not a list with one empty string, which would
    // pass for a keyword.
    auto listOf = [&values](const std::string& name) {
        std::vector<std::string> list;
        if (!values[name].empty()) list = engine::Text::Split(values[name], '|');
        return list;
    };
    QuveloBoothContents::Filter filter;
    filter.places = QuveloBoothContentVisibility::Booth;
    // The values are flags by position, not numbers of people: "0|1" becomes {0,1,0,0,0}, two
    // people. Missing places stay off, those after the fifth are ignored, and text that is no
    // number counts as 0.
    filter.userCount.resize(5);
    std::vector<std::string> counts = listOf("userCount");
    for (size_t i = 0; i < std::min(counts.size(), filter.userCount.size()); ++i) {
        filter.userCount[i] = std::atoi(counts[i].c_str()) > 0;
    }
    filter.cameraTypes = ShotsOf(listOf("cameraType"));
    filter.keywords = listOf("keywords");
    return SearchContents(std::move(filter));
}

void BoothSearchController::OnStart() {
    PopupBase::OnStart();
    keywordsTemplate->SetActive(false);
    for (const std::string& keyword : QuveloBoothContents::Keywords()) {
        engine::SceneObject& chip = engine::Instantiate(*keywordsTemplate, keywordsPanel.Get());
        // The object's name carries the raw keyword, and Search() reads it back from there. The
        // label shows the readable form, which the catalogue wouldn't know.
        chip.name = keyword;
        chip.GetBelow<engine::Label>(true)->text = QuveloKeywords::Get(keyword);
        chip.SetActive(true);
        keywordToggles_.emplace_back(*chip.Get<engine::Toggle>());
    }
}

// Switches the toggles off but neither searches nor closes the popup.
void BoothSearchController::Reset() {
    for (const Toggles* toggles : {&userToggles, &shotToggles, &keywordToggles_}) {
        for (const auto& toggle : *toggles) toggle->SetOn(false);
    }
}

void BoothSearchController::Search() {
    QuveloBoothContents::Filter filter;
    filter.places = QuveloBoothContentVisibility::Booth;
    filter.userCount = Chosen(userToggles);
    std::vector<std::string> chosenShots;
    for (size_t i = 0; i < shotToggles.size(); ++i) {
        if (shotToggles[i]->isOn) chosenShots.emplace_back(shots[i].name);
    }
    filter.cameraTypes = ShotsOf(chosenShots);
    for (const auto& toggle : keywordToggles_) {
        if (toggle->isOn) filter.keywords.push_back(toggle->Object().name);
    }
    // Decided by effect, not by touch: five of five numbers of people and no keyword still count
    // as all. Keywords are left out of account when none or each of them is on.
    isAll = !IsFilter(filter.userCount) && filter.cameraTypes == Shot::All &&
            (filter.keywords.empty() || filter.keywords.size() == keywordToggles_.size());
    // Copied because the filter is moved into the search and the result into Close(). After
    // closing, just these local copies are used for the analytics, none of the popup's members.
    std::vector<std::string> asked = filter.keywords;
    Shot seen = filter.cameraTypes;
    std::optional<BoothSearch> search;
    if (!isAll) search = BoothSearch::SearchContents(std::move(filter));
    // After a search the words reported are those shown to people, number and shots included.
    // Without one they are the raw keywords that were switched on.
    if (search) asked = search->activeKeywords;
    Close(std::move(search));

    engine::Json keywords = engine::Json::List();
    for (const std::string& keyword : asked) keywords.Add(keyword);
    auto data = engine::Json::Object().Set("cameraType", NameOf(seen));
    QuveloAnalytics::CustomEvent("booth_search_complete", data.Set("keywords", keywords));
    QuveloAnalytics::AppendEventCount("booth_search_complete");
}
