#pragma once

#include <gtest/gtest.h>

#include <chrono>
#include <functional>
#include <map>
#include <string>
#include <thread>
#include <vector>

#include "engine/net/HttpListener.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/QuveloServiceRequest.h"

/// For tests: a world whose services are one server on this machine. It keeps what it is sent and answers
/// {"isSuccess":true} unless it was told otherwise. User, character, device and token are "user-1" and so on.
class RecordingService : public testing::Test {
protected:
    RecordingService() {
        world.http.UseNetwork();
        QuveloRuntimeSettings& settings = QuveloRuntimeSettings::Active();
        settings.runtimeMode = QuveloRuntimeSettings::RuntimeServiceMode::REAL;
        settings.APIHost = server.Address() + "/api";
        settings.groupApiHost = server.Address() + "/social";
        settings.groupUDHost = server.Address() + "/upload";
        settings.frontGatewayProxyAPIHost = server.Address() + "/gateway";
        settings.worldWebHost = server.Address() + "/world";
        settings.faceToAvatarHost = server.Address() + "/face";
        QuveloService::hosts().API = server.Address() + "/service";
        QuveloService::UserAgent() = "agent-1";
        QuveloService::SetDUID("device-1");
        QuveloService::SetUser([] {
            return QuveloService::SignedInUser{.userId = "user-1", .characterId = "character-1"};
        });
        QuveloRuntimeSettings::SetAuthToken("token-1");
    }

    /// Until the answer is there and its hearers were told.
    template <typename Request>
    Request Wait(Request request) {
        EXPECT_TRUE(world.RunUntil(
            [&request] {
                std::this_thread::sleep_for(std::chrono::microseconds(200));
                return !request.Waiting();
            },
            1000));
        return request;
    }

    struct Row {
        std::function<QuveloServiceRequestBase()> send;
        /// "POST /api/CounterRequest {}".
        std::string expected;
    };
    /// Sends every row; all that arrived must be as the table says, and tell who asks as its service wants it.
    void Expect(const std::vector<Row>& rows) {
        for (const Row& row : rows) {
            requests.clear();
            Wait(row.send());
            ASSERT_EQ(requests.size(), 1U) << row.expected;
            EXPECT_EQ(Line(requests[0]), row.expected);
            EXPECT_EQ(Identity(requests[0]), IdentityFor(requests[0].target)) << row.expected;
            if (requests[0].body.starts_with('{')) {
                EXPECT_EQ(requests[0].headers.Get("Content-Type"), "application/json");
            }
        }
    }

    /// A form shows as its fields: "a=text", "b=file.png:image/png".
    static std::string Line(const engine::HttpListener::Request& request) {
        std::string type = request.headers.Get("Content-Type");
        std::string line = request.method + " " + request.target;
        size_t boundary = type.find("boundary=");
        if (boundary == type.npos) return line + (request.body.empty() ? "" : " " + request.body);
        std::string mark = "--" + type.substr(boundary + 9);
        for (size_t at = request.body.find(mark); at != request.body.npos;) {
            size_t next = request.body.find(mark, at + 1);
            if (next == request.body.npos) break;
            line += " " + Field(request.body.substr(at, next - at));
            at = next;
        }
        return line;
    }

    engine::TestWorld world;
    /// By path, "/api/CounterRequest".
    std::map<std::string, engine::HttpResponse> answers;
    std::vector<engine::HttpListener::Request> requests;
    engine::HttpListener server{[this](const engine::HttpListener::Request& request,
                                       const engine::HttpListener::Respond& respond) {
        requests.push_back(request);
        auto answer = answers.find(request.target);
        respond(answer != answers.end()
                    ? answer->second
                    : engine::HttpResponse{.status = 200, .body = R"({"isSuccess":true})"});
    }};

private:
    static std::string Between(const std::string& text, std::string_view begin,
                               std::string_view end) {
        size_t at = text.find(begin);
        if (at == text.npos) return "";
        at += begin.size();
        return text.substr(at, text.find(end, at) - at);
    }
    static std::string Field(const std::string& part) {
        std::string name = Between(part, "; name=\"", "\"");
        std::string file = Between(part, "filename=\"", "\"");
        if (!file.empty()) return name + "=" + file + ":" + Between(part, "Content-Type: ", "\r\n");
        return name + "=" + Between(part, "\r\n\r\n", "\r\n");
    }
    static std::string Identity(const engine::HttpListener::Request& request) {
        std::string identity;
        for (const char* name :
             {"Authorization", "X-Authorization-User", "X-Authorization-Character", "User-Agent",
              "X-QUVELO-DUID", "V-UZIVOD-IZAD-OD"}) {
            identity += request.headers.Get(name) + ";";
        }
        return identity;
    }
    static std::string IdentityFor(const std::string& target) {
        if (target.starts_with("/upload/")) return ";;;agent-1;;user-1;";
        if (target.starts_with("/service/") || target.starts_with("/face/")) {
            return "Bearer \"token-1\";user-1;character-1;agent-1;device-1;;";
        }
        return "Bearer \"token-1\";;;agent-1;device-1;;";
    }
};
