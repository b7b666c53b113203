/*
 * Tests Http::Send against real HttpListener servers on loopback, so each test exercises both
 * ends. `server` picks its answer by the request's path, and `other` is the place to which a
 * redirect leads away. Both note what arrives in `seen`, which lets tests check not only the
 * answer but also how often, and with which headers, something was sent. The handlers run in the
 * world's frames on the test's own thread, so a test has to keep the world running while it waits,
 * which the fixture's Send does.
 */
#include "engine/net/Http.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>
#include <zlib.h>

#include "engine/base/Files.h"
#include "engine/net/HttpListener.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

using Failure = HttpResponse::Failure;

// `failure` stays None even for a 404: the listener looks at it only to cut the connection, and
// the Status failure that a test sees is the client's own finding.
HttpResponse Answered(int status, std::string body = {}, HttpHeaders headers = {}) {
    HttpResponse response;
    response.status = status;
    response.body = std::move(body);
    response.headers = std::move(headers);
    return response;
}

/// A real server on loopback, served by the world's own frames.
class HttpTest : public testing::Test {
protected:
    HttpTest() { world.http.UseNetwork(); }

    // Even a request that is refused must not be answered within the call itself, hence the first
    // check. If the answer never comes, the test fails and gets an empty response, rather than
    // reading an answer that isn't there.
    HttpResponse Send(HttpRequest request) {
        Answer<HttpResponse> answer = Http::Send(std::move(request));
        EXPECT_FALSE(answer.Ready());
        EXPECT_TRUE(world.RunUntil([&] { return answer.Ready(); }, 100));
        return answer.Ready() ? *answer.Get() : HttpResponse();
    }

    TestWorld world;
    // The handler uses `other`, `seen` and `body`, which are declared after it. That works because
    // it runs only in the world's frames, when the fixture is complete.
    HttpListener server{
        [this](const HttpListener::Request& request, const HttpListener::Respond& respond) {
            seen.push_back(request);
            const std::string& path = request.target;
            if (path == "/moved")
                return respond(Answered(302, "", {{"Location", "/end"}, {"X-Old", "1"}}));
            if (path == "/elsewhere")
                return respond(Answered(302, "", {{"Location", other.Address() + "/x"}}));
            if (path == "/packed")
                return respond(Answered(200, body, {{"Content-Encoding", "gzip"}}));
            if (path == "/missing") return respond(Answered(404, "gone"));
            // Without an answer the session stays in the listener's `waiting`, so the connection
            // remains open and silent.
            if (path == "/never") return;
            if (path == "/cut") return respond({.failure = Failure::Connection});
            // Echoes method and body, so a PUT of "text" comes back as "PUT:text".
            respond(Answered(200, request.method + ":" + request.body, {{"ETag", "e1"}}));
        }};
    HttpListener other{
        [this](const HttpListener::Request& request, const HttpListener::Respond& respond) {
            seen.push_back(request);
            respond(Answered(200, "other"));
        }};
    std::vector<HttpListener::Request> seen;
    std::string body;
};

TEST_F(HttpTest, SendsWhatItIsToldAndKeepsWhatCameBack) {
    HttpResponse response = Send({.url = server.Address() + "/a?b=1",
                                  .method = "PUT",
                                  .headers = {{"X-Name", "v"}, {"x-name", "w"}},
                                  .body = "text"});
    EXPECT_EQ(response.body, "PUT:text");
    EXPECT_EQ(response.headers.Get("etag"), "e1");
    EXPECT_EQ(seen[0].headers.Get("X-NAME"), "w");
    // Some clients announce a body with `Expect: 100-continue` and hold it back for a while; here
    // none may do so.
    EXPECT_FALSE(seen[0].headers.Has("Expect"));

    response = Send({.url = server.Address() + "/missing"});
    EXPECT_EQ(response.failure, Failure::Status);
    EXPECT_EQ(response.body, "gone");
    response = Send({.url = server.Address() + "/moved"});
    EXPECT_EQ(response.url, server.Address() + "/end");
    // `X-Old` came with the redirect itself; only the headers of the last answer may remain.
    EXPECT_FALSE(response.headers.Has("X-Old"));
}

TEST_F(HttpTest, FailuresWithoutAnAnswerAreOfTheirOwnKind) {
    HttpResponse nobody = Send({.url = "http://127.0.0.1:1/"});
    EXPECT_EQ(nobody.failure, Failure::Connection);
    EXPECT_FALSE(nobody.hasLeft);
    // Here the connection was made and the request went out before the time ran out, so the server
    // may have acted on it and `hasLeft` has to stay true.
    HttpResponse silent = Send({.url = server.Address() + "/never", .timeout = 0.05F});
    EXPECT_EQ(silent.failure, Failure::Connection);
    EXPECT_TRUE(silent.hasLeft);
    EXPECT_EQ(Send({.url = "ftp://127.0.0.1/"}).failure, Failure::Connection);
}

TEST_F(HttpTest, WhatMayHaveArrivedIsntSentAgain) {
    // So that there is a connection to use again.
    Send({.url = server.Address()});
    HttpRequest request{.url = server.Address() + "/cut", .method = "POST", .body = "buy"};
    EXPECT_EQ(Send(request).failure, Failure::Connection);
    // One request to open the connection and one POST. A silent second try after the cut would
    // make it three.
    EXPECT_EQ(seen.size(), 2U);
    request.bodyFile = world.Folder() / "body";
    ASSERT_TRUE(Files::Write(request.bodyFile, "a film"));
    // The cut closed the earlier connection, so another one is opened for the POST with a file.
    // That makes four requests in all.
    Send({.url = server.Address()});
    EXPECT_EQ(Send(request).failure, Failure::Connection);
    EXPECT_EQ(seen.size(), 4U);
}

TEST_F(HttpTest, ARefusedRequestIsNeverSent) {
    // Sent as it is, the line break in the value would start a second header, `Y`.
    HttpRequest request{
        .url = server.Address(), .method = "POST", .headers = {{"X", "a\r\nY: b"}}, .body = "x"};
    EXPECT_EQ(Send(request).failure, Failure::Connection);
    request.headers = {};
    request.bodyFile = world.Folder() / "nowhere";
    EXPECT_FALSE(Send(request).Success());
    EXPECT_EQ(seen.size(), 0U);
}

TEST_F(HttpTest, APackedBodyIsWholeOrAnError) {
    std::string text(200'000, 'x');
    body.resize(text.size());
    z_stream packer{};
    // The added 16 makes zlib write a gzip header and trailer in place of its own format.
    deflateInit2(&packer, 9, Z_DEFLATED, MAX_WBITS + 16, 8, Z_DEFAULT_STRATEGY);
    packer.next_in = reinterpret_cast<Bytef*>(text.data());
    packer.avail_in = uInt(text.size());
    packer.next_out = reinterpret_cast<Bytef*>(body.data());
    packer.avail_out = uInt(body.size());
    ASSERT_EQ(deflate(&packer, Z_FINISH), Z_STREAM_END);
    body.resize(packer.total_out);
    deflateEnd(&packer);

    EXPECT_EQ(Send({.url = server.Address() + "/packed"}).body, text);
    // A gzip trailer has 8 bytes, so cutting 9 also takes the last byte of the packed data. The
    // status had arrived by then and is still reported.
    body.resize(body.size() - 9);
    HttpResponse cut = Send({.url = server.Address() + "/packed"});
    EXPECT_EQ(cut.failure, Failure::Connection);
    EXPECT_EQ(cut.status, 200);
    body = "not packed";
    EXPECT_FALSE(Send({.url = server.Address() + "/packed"}).Success());
}

TEST_F(HttpTest, RedirectsLeadToOtherHostsOnlyWhereTheRequestSaysSo) {
    HttpRequest request{.url = server.Address() + "/elsewhere", .method = "POST", .body = "secret"};
    HttpResponse response = Send(request);
    EXPECT_EQ(response.failure, Failure::Connection);
    EXPECT_EQ(response.body, "");
    // `other` has the same address and differs only in its port, yet it counts as elsewhere: it
    // must not even be asked until the request names the host.
    EXPECT_EQ(seen.size(), 1U);
    for (const char* host : {"127.0.0.1", HttpRequest::AnyHost}) {
        request.redirectHosts = {host};
        EXPECT_EQ(Send(request).body, "other");
    }
}

TEST_F(HttpTest, AnotherHostNeverSeesTheAuthorization) {
    EXPECT_EQ(Send({.url = server.Address() + "/elsewhere",
                    .headers = {{"Authorization", "secret"}},
                    .redirectHosts = {HttpRequest::AnyHost}})
                  .body,
              "other");
    ASSERT_EQ(seen.size(), 2U);
    EXPECT_EQ(seen[0].headers.Get("Authorization"), "secret");
    // `seen[0]` is what `server` got and `seen[1]` what `other` got after the redirect.
    EXPECT_FALSE(seen[1].headers.Has("Authorization"));
}

TEST_F(HttpTest, ASinkGetsTheBodyAndMayEndIt) {
    std::string body;
    auto progress = std::make_shared<HttpProgress>();
    HttpRequest request{
        .url = server.Address(), .method = "POST", .body = std::string(100'000, 'x')};
    request.progress = progress;
    // Runs on the network's thread. The test reads `body`, which hides the fixture's member of
    // that name, only after Send has returned.
    request.sink = [&body](std::span<const uint8_t> chunk) {
        body.append(chunk.begin(), chunk.end());
        return true;
    };
    EXPECT_EQ(Send(request).body, "");
    // "POST:" adds 5 bytes to the 100,000 that were sent.
    EXPECT_EQ(body.size(), 100'005U);
    EXPECT_EQ(progress->received, 100'005);
    request.sink = [](std::span<const uint8_t>) { return false; };
    EXPECT_EQ(Send(request).error, "the receiver ended it");
}

TEST_F(HttpTest, AnAnswerIsNoLargerThanItsRequestAllows) {
    HttpRequest request{
        .url = server.Address(), .method = "POST", .body = std::string(100'000, 'x')};
    request.largestBody = 50'000;
    EXPECT_EQ(Send(request).error, "the body is too large for memory");
    // Exactly the size of the echo, since the limit itself is still allowed.
    request.largestBody = 100'005;
    EXPECT_EQ(Send(request).body.size(), 100'005U);
}

TEST_F(HttpTest, ACancelledRequestIsForgotten) {
    Answer<HttpResponse> answer = Http::Send({.url = server.Address() + "/never"});
    answer.Cancel();
    EXPECT_TRUE(answer.Get().Error().IsCancelled());
    // The server never answers, so the network can only become idle if the cancel has dropped the
    // transfer as well.
    EXPECT_TRUE(world.RunUntil(detail::HttpIdle, 100));
}

TEST_F(HttpTest, ACancelAfterTheNetworksEndDoesNothing) {
    Answer<HttpResponse> answer = Http::Send({.url = server.Address() + "/never"});
    detail::EndHttp(0);
    answer.Cancel();
    EXPECT_TRUE(answer.Get().Error().IsCancelled());
}

TEST_F(HttpTest, ARedirectedPostAsksForTheNewPlaceWithoutItsBody) {
    auto file = world.Folder() / "body";
    ASSERT_TRUE(Files::Write(file, "from a file"));
    HttpRequest request{.url = server.Address() + "/a", .method = "POST", .bodyFile = file};
    EXPECT_EQ(Send(request).body, "POST:from a file");
    request.url = server.Address() + "/moved";
    // The 302 turns the POST into a GET, and the echo shows nothing after the colon, so no body
    // went along, neither from a file nor from memory.
    EXPECT_EQ(Send(request).body, "GET:");
    EXPECT_EQ(Send({.url = request.url, .method = "POST", .body = "x"}).body, "GET:");
}

TEST_F(HttpTest, AListenerThatEndsLeavesItsRequestsAlone) {
    HttpListener::Respond late;
    int calls = 0;
    auto brief = std::make_unique<HttpListener>(
        [&](const HttpListener::Request&, const HttpListener::Respond& respond) {
            ++calls;
            late = respond;
        });
    auto first = Http::Send({.url = brief->Address()});
    world.RunUntil([&] { return calls > 0; }, 100);
    ASSERT_EQ(calls, 1);
    // Read, but its handler hasn't run yet.
    auto second = Http::Send({.url = brief->Address()});
    // Time for the server's thread to read the request. No frame runs meanwhile, so its handler
    // remains queued for the main thread.
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    brief = nullptr;
    // The session is gone with its listener, so this does nothing. The step then runs the queued
    // handler, which finds no server, and `calls` stays 1.
    late(Answered(200));
    world.Step();
    EXPECT_EQ(calls, 1);
}

TEST_F(HttpTest, AListenerWithoutFilesForAConnectionTakesTheNextOnes) {
    sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(uint16_t(server.Port()))};
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    int client = socket(AF_INET, SOCK_STREAM, 0);
    // `dup` takes the lowest free descriptor, so all below it are in use. With that number as the
    // limit, the process can't open another: if it is 20, only 0 to 19 are allowed.
    int firstFree = dup(client);
    close(firstFree);
    rlimit usual{};
    getrlimit(RLIMIT_NOFILE, &usual);
    rlimit none{.rlim_cur = rlim_t(firstFree), .rlim_max = usual.rlim_max};
    setrlimit(RLIMIT_NOFILE, &none);
    // Succeeds without an accept, as the system completes connections to a listening socket by
    // itself. The listener's accept then fails for want of a descriptor until the limit is
    // restored.
    EXPECT_EQ(connect(client, reinterpret_cast<sockaddr*>(&address), sizeof(address)), 0);
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    setrlimit(RLIMIT_NOFILE, &usual);
    EXPECT_EQ(Send({.url = server.Address() + "/a"}).status, 200);
    close(client);
}

TEST_F(HttpTest, OnlyTheFirstAnswerToARequestCounts) {
    HttpListener::Respond previous;
    HttpListener twice(
        [&](const HttpListener::Request& request, const HttpListener::Respond& respond) {
            // On "/2" this answers "/1" a second time. If that counted, "again" could arrive in
            // place of "/2" on the kept connection.
            if (previous) previous(Answered(200, "again"));
            previous = respond;
            respond(Answered(200, request.target));
        });
    for (const char* target : {"/1", "/2", "/3"}) {
        EXPECT_EQ(Send({.url = twice.Address() + target}).body, target);
    }
}

}  // namespace
}  // namespace engine
