/*
 * Writes user events as signed JSON records and posts them to the log host, one request at a time
 * per queue. SendAnalytics picks the queue and the application id, Add completes the record and
 * has it signed, and SendNext sends the oldest one whenever none is on its way. The two queues
 * each count their posts from 1 and wait only for their own, so neither holds up the other.
 */
#include "module/app/regional-vlog/service/DDAnalyticsManager.h"

#include <deque>
#include <iterator>
#include <utility>

#include "engine/base/Hash.h"
#include "engine/base/Ref.h"
#include "engine/net/Form.h"
#include "engine/net/Http.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/regional-vlog/service/RegionalService.h"

namespace QuveloHesparo {

namespace {

/// One post after the other, in the order of the events.
class Posts {
public:
    // The user is read once, here: events without arguments keep this id even after another user
    // signs in, while Add reads the current one for events that bring arguments.
    Posts() { nobodysArguments_.Set("userid", QuveloUserInfo::Instance().userId); }

    void Add(const std::string& appid, const std::string& event, engine::Json arguments) {
        constexpr size_t most = 100;
        // The post on its way has left the queue and doesn't count. An event beyond the limit is
        // dropped before it takes a number, so the numbers have no gap.
        if (waiting_.size() >= most) return;
        if (arguments.Empty()) {
            arguments = nobodysArguments_;
        } else if (!arguments.Has("userid")) {
            arguments.Set("userid", QuveloUserInfo::Instance().userId);
        }
        engine::Json record = engine::Json::Object();
        record.Set("appid", appid).Set("duid", QuveloService::DUID());
        record.Set("ver", QuveloService::Version()).Set("os", "A");
        record.Set("ts", RegionalService::Seconds())
            .Set("e", event)
            .Set("args", std::move(arguments));
        waiting_.push_back(Sign(record.Write()));
        SendNext();
    }

private:
    // The same number goes into "seq" and into the hash: the first post of the device "device"
    // hashes "1device" followed by the settings' word.
    engine::HttpRequest Sign(const std::string& record) {
        const QuveloRuntimeSettings& settings = QuveloRuntimeSettings::Active();
        std::string number = std::to_string(number_++);
        engine::HttpRequest request{.url = settings.regionalLogHost + "/log.cp", .method = "POST"};
        engine::Form().Add("seq", number).Add("d", record).WriteTo(request);
        std::string words = number + QuveloService::DUID() + settings.regionalLogWord;
        request.headers.Set("t", engine::Hash::Sha1Hex(words));
        constexpr float longest = 10;
        request.timeout = longest;
        return request;
    }
    void SendNext() {
        if (isSending_ || waiting_.empty()) return;
        isSending_ = true;
        engine::Http::Send(std::exchange(waiting_.front(), {})).Then(scope_, [this](const auto&) {
            // The outcome isn't looked at: a failed post isn't repeated, and the next one goes out
            // all the same.
            isSending_ = false;
            SendNext();
        });
        waiting_.pop_front();
    }

    int32_t number_ = 1;
    bool isSending_ = false;
    std::deque<engine::HttpRequest> waiting_;
    engine::Json nobodysArguments_;
    engine::Scope scope_;
};
engine::Global<Posts> posts;
engine::Global<Posts> vlogPosts;

// In the order of VlogAnalyticsType, whose value is the index: Create is 5, so
// "vlog.content.create".
constexpr const char* vlogEvents[] = {
    "vlog.start",           "vlog.tab.select",     "vlog.template.select", "vlog.template.use",
    "vlog.resource.select", "vlog.content.create", "vlog.content.edit",    "vlog.content.save",
    "vlog.content.share",   "vlog.content.done",   "vlog.follow"};

}  // namespace

void DDAnalyticsManager::SendAnalytics(const std::string& appid, const std::string& event,
                                       engine::Json arguments) {
    bool isChina = QuveloRuntimeSettings::Active().IsChina();
    posts->Add(isChina ? appid : "Template", event, std::move(arguments));
}

void VlogAnalyticsManager::SendAnalytics(VlogAnalyticsType type, engine::Json arguments) {
    // A negative value turns into a huge size_t, so this drops it as well.
    if (size_t(type) >= std::size(vlogEvents)) return;
    vlogPosts->Add("vlog", vlogEvents[size_t(type)], std::move(arguments));
}

}  // namespace QuveloHesparo
