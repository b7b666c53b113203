#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/net/Http.h"

namespace engine {

/// Answers every request of a test in place of the network.
class FakeHttp {
public:
    FakeHttp();
    /// A request that nobody expected fails the test.
    ~FakeHttp();
    FakeHttp(const FakeHttp&) = delete;

    using Answerer = std::function<HttpResponse(const HttpRequest&)>;
    /// From now on answers what begins with this address; the longest one counts.
    void Answer(const std::string& address, Answerer answerer);
    void Answer(const std::string& address, HttpResponse response);
    /// With status 200.
    void Answer(const std::string& address, const std::string& body);

    /// From now on requests wait until `Release` answers them, in any order: by their place in `Requests`.
    void Hold() { holds_ = true; }
    void Release(size_t request);
    const std::vector<HttpRequest>& Requests() const { return requests_; }

    /// Lets requests reach servers on this machine.
    void UseNetwork();

private:
    struct Rule {
        std::string address;
        Answerer answerer;
    };
    engine::Answer<HttpResponse> Take(const HttpRequest& request);

    std::vector<Rule> rules_;
    std::vector<HttpRequest> requests_;
    std::vector<Promise<HttpResponse>> promises_;
    std::vector<std::string> unexpected_;
    bool holds_ = false;
};

}  // namespace engine
