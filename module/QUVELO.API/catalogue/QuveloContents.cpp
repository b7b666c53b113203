/*
 * Turns the JSON that NativeProxyContents hands out into QuveloContent objects, singly or as
 * lists, at once or through coroutines. Whichever way a content comes, its popup is looked up in
 * the shared map and its lock is checked against the inventory before the caller gets it. The
 * popups have to be in the map by then, since a content that was read earlier isn't looked at
 * again. For lookups by id, IsNullContent decides between the immediate path and the one that
 * waits for the shell.
 */
#include "module/QUVELO.API/catalogue/QuveloContents.h"

#include <algorithm>
#include <unordered_set>

#include "module/QUVELO.API/catalogue/NativeProxyContents.h"
#include "module/QUVELO.API/catalogue/QuveloInventory.h"
#include "module/QUVELO.API/catalogue/ShellQuestion.h"
#include "module/QUVELO.GUI/screen/Loading.h"

ENGINE_RECORD(QuveloContents, characterShopLastStartDate, contents)

namespace {

using engine::Answer;
using Contents = std::vector<QuveloContent>;

// Filled from outside through popupMap(); QuveloNotices enters its popups here.
engine::Global<QuveloContents::PopupMap> popups;

class Provider : public Quvelo::IQuveloContentProvider {
    std::shared_ptr<const Quvelo::IQuveloContent> FindContent(std::string_view id) override {
        return QuveloContents::FindContent(id);
    }
};

// Leaves contents that came without a lock alone, so unlock isn't set for them here. The inventory
// is asked while reading; a copy that somebody keeps doesn't follow later changes.
void Unlock(QuveloContent& content) {
    if (!content.isLock || !QuveloInventory::Now().isUnlocked(content.id)) return;
    content.isLock = false;
    content.unlock = true;
}

void Complete(QuveloContents& read) {
    // Goes first, so that the inventory is never asked about an empty id from a list.
    std::erase_if(read.contents, [](const QuveloContent& content) { return content.id.empty(); });
    std::ranges::for_each(read.contents, QuveloContents::ResolvePopup);
    std::ranges::for_each(read.contents, Unlock);
}

using Later = engine::RoutineOf<engine::Result<Contents>>;

// An empty text is an error here, while a readable list without items is a success with no
// contents.
Later ReadLater(Answer<std::string> answer) {
    auto text = co_await answer;
    // Where nothing is found there is a list without items.
    if (!text || text->empty()) co_return engine::Error{"the shell doesn't know the contents"};
    auto read = co_await ReadRecordLater<QuveloContents>(std::move(*text));
    Complete(read);
    co_return std::move(read.contents);
}

// Takes both lists by value, because they have to live in the coroutine while it waits. What is
// fetched goes behind what was found: with a found and b pending the result is a, b.
Later Fetch(Contents found, std::vector<std::string> pending) {
    if (pending.empty()) co_return found;
    auto fetched = co_await ReadLater(NativeProxyContents::FindContentsJson(pending));
    // A failed fetch is reported only if there is nothing else to give. With two contents found
    // and one pending, a failure still yields the two, without an error.
    if (!fetched && found.empty()) co_return fetched.Error();
    if (fetched) std::ranges::move(*fetched, std::back_inserter(found));
    co_return found;
}

engine::Error Unknown(const std::string& id) { return {"no content is called " + id}; }

engine::RoutineOf<engine::Result<QuveloContent>> FetchOne(std::string id) {
    auto fetched = co_await Fetch({}, {id});
    // A failed fetch and an answer without contents end in the same error, so the caller sees the
    // id but not the cause.
    if (!fetched || fetched->empty()) co_return Unknown(id);
    co_return std::move(fetched->front());
}

}  // namespace

QuveloContents::PopupMap& QuveloContents::popupMap() { return *popups; }

void QuveloContents::ResolvePopup(QuveloContent& content) {
    auto found = popups->find(content.popup);
    // A content whose popup isn't in the map keeps the Popup it had.
    if (found != popups->end()) content.Popup = found->second;
}

void QuveloContents::Install() {
    Quvelo::QuveloMetadata::SetContentProvider(std::make_shared<Provider>());
}

// Parses anew on each call, so two calls for one id give separate objects, and the second reflects
// what the inventory and the popups say by then. Text that can't be parsed, or that is no JSON
// object, gives null just like an unknown id.
std::shared_ptr<const QuveloContent> QuveloContents::FindContent(std::string_view id) {
    std::string text = NativeProxyContents::FindContentJson(id);
    if (text.empty()) return nullptr;
    engine::Result<engine::Json> json = engine::Json::Parse(text);
    if (!json || !json->IsObject()) return nullptr;
    auto content = std::make_shared<QuveloContent>(engine::FromJson<QuveloContent>(*json));
    ResolvePopup(*content);
    Unlock(*content);
    return content;
}

bool QuveloContents::IsNullContent(std::string_view id) {
    return NativeProxyContents::IsNullContent(id);
}
std::vector<std::string> QuveloContents::GetNullContentIds(const std::vector<std::string>& ids) {
    std::vector<std::string> missing;
    // Keeps the order of the ids, and repeated ones too.
    std::ranges::copy_if(ids, std::back_inserter(missing), IsNullContent);
    return missing;
}

// Keeps characterShopLastStartDate along with the list; ReadLater passes on only the contents.
QuveloContents QuveloContents::Parse(std::string_view json) {
    auto read = ReadRecord<QuveloContents>(json);
    Complete(read);
    return read;
}

// --- Later -----------------------------------------------------------------------------------------

Answer<QuveloContent> QuveloContentsExtention::FindContentAsync(std::string id) {
    // Only an id that the shell has yet to load takes the waiting path; for others the answer is
    // ready at once.
    if (QuveloContents::IsNullContent(id)) return AnswerOf(FetchOne(std::move(id)));
    auto found = QuveloContents::FindContent(id);
    return found ? engine::Result<QuveloContent>(*found) : Unknown(id);
}

// With the ids a, b, a, c, where b isn't loaded and c is unknown, found becomes a and pending
// becomes b. The second a is skipped and c is left out without an error.
Answer<Contents> QuveloContentsExtention::FindContentAsync(std::vector<std::string> ids) {
    Contents found;
    std::vector<std::string> pending;
    // Holds views into ids, which therefore mustn't change during the loop.
    std::unordered_set<std::string_view> asked;
    for (const std::string& id : ids) {
        if (!asked.insert(id).second) continue;
        if (QuveloContents::IsNullContent(id)) {
            pending.push_back(id);
        } else if (auto content = QuveloContents::FindContent(id)) {
            found.push_back(*content);
        }
    }
    return AnswerOf(Fetch(std::move(found), std::move(pending)));
}

engine::RoutineOf<Contents> QuveloContentsExtention::FindContentCoroutine(
    std::vector<std::string> ids) {
    // A local of the coroutine, so it lasts across the wait and ends with the routine, whether the
    // search succeeds or not. An error comes out as an empty list.
    Loading::LoadingScope loading = Loading::Create();
    co_return (co_await FindContentAsync(std::move(ids))).ValueOr({});
}

Answer<Contents> QuveloContentsExtention::SearchContentsAsync(const Search& search) {
    // The order goes over as a number, from 0 for New to 3 for LowPrice, so rearranging
    // QuveloContentOrder changes what the shell is asked for.
    return AnswerOf(ReadLater(NativeProxyContents::FindKeywordContentsJson(
        search.keywords, search.isMale, search.withPurchase, int32_t(search.order),
        search.containCreator, search.isOrCompare)));
}
Answer<Contents> QuveloContentsExtention::SearchContentsAsync(const std::string& keyword,
                                                              bool containCreator) {
    return AnswerOf(
        ReadLater(NativeProxyContents::FindKeywordContentsJson(keyword, containCreator)));
}
