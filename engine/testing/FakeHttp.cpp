/*
 * Stands in for the HTTP transport and answers requests by rules on how their address begins.
 * `Take` stores each request and its promise at the same index, and `Release` finds the rule,
 * completes the response and posts it: at once, or after `Hold` when the test asks for it. A
 * request without a rule gets a connection failure and makes the test fail when the object goes.
 */
#include "engine/testing/FakeHttp.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace engine {

FakeHttp::FakeHttp() {
    // The transport keeps a pointer to this object, so the destructor has to take it out.
    detail::SetHttpTransport([this](const HttpRequest& request) { return Take(request); });
}

FakeHttp::~FakeHttp() {
    detail::SetHttpTransport(nullptr);
    for (const std::string& address : unexpected_)
        ADD_FAILURE() << "unexpected request: " << address;
}

void FakeHttp::UseNetwork() { detail::SetHttpTransport(nullptr); }

void FakeHttp::Answer(const std::string& address, Answerer answerer) {
    // A second rule for the same address replaces the first, so a test can change an answer on the
    // way.
    std::erase_if(rules_, [&address](const Rule& rule) { return rule.address == address; });
    rules_.push_back({address, std::move(answerer)});
}

void FakeHttp::Answer(const std::string& address, HttpResponse response) {
    Answer(address, [response = std::move(response)](const HttpRequest&) { return response; });
}

void FakeHttp::Answer(const std::string& address, const std::string& body) {
    HttpResponse response;
    response.status = 200;
    response.body = body;
    Answer(address, std::move(response));
}

Answer<HttpResponse> FakeHttp::Take(const HttpRequest& request) {
    requests_.push_back(request);
    promises_.emplace_back();
    // Needs `engine::`, because the methods named `Answer` hide the type in this class.
    engine::Answer<HttpResponse> answer = promises_.back().Answer();
    if (!holds_) Release(requests_.size() - 1);
    return answer;
}

void FakeHttp::Release(size_t index) {
    const HttpRequest& request = requests_.at(index);
    const Rule* best = nullptr;
    for (const Rule& rule : rules_) {
        if (!request.url.starts_with(rule.address)) continue;
        // With rules for "/a" and "/a/b", a request for "/a/b/c" goes to the second, in whatever
        // order they were added.
        if (!best || rule.address.size() > best->address.size()) best = &rule;
    }
    HttpResponse response;
    if (best) {
        response = best->answerer(request);
    } else {
        unexpected_.push_back(request.method + " " + request.url);
        response.error = "nobody answers";
        response.failure = HttpResponse::Failure::Connection;
    }
    // A failure that the answerer has set itself is kept.
    if (response.status >= 400 && response.Success()) {
        response.failure = HttpResponse::Failure::Status;
        response.error = "HTTP status " + std::to_string(response.status);
    }
    if (request.progress) {
        request.progress->size = int64_t(response.body.size());
        request.progress->received = int64_t(response.body.size());
    }
    if (request.begun && response.status > 0) request.begun(response.status, response.headers);
    // Status 0 stands for no reply at all, so neither callback hears of it. A sink takes the body
    // out of the response, which is why the progress reads its size before.
    if (request.sink && response.status > 0) {
        std::string body = std::exchange(response.body, {});
        request.sink({reinterpret_cast<const uint8_t*>(body.data()), body.size()});
    }
    // As the network does, in a later frame.
    Post([promise = promises_.at(index), response = std::move(response)] {
        // Has its own copy of the promise, so it needs nothing of this object when it runs.
        promise.Give(response);
    });
}

}  // namespace engine
