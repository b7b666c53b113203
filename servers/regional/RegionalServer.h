#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/base/Json.h"
#include "engine/net/Http.h"

namespace QuveloHesparo {

/// Stands in for all services of the regional edition: for tests, and for trying by hand. It begins with what
/// servers/regional/contents.json tells and keeps what it is sent.
class RegionalServer {
public:
    RegionalServer();

    engine::HttpResponse Answer(const engine::HttpRequest& request);

    /// The last part of a route, like "getTags": answers with an error status until it is allowed again.
    void Refuse(const std::string& route) { refused_.insert(route); }
    /// The same, but the request does its work, and only the answer is lost.
    void Cut(const std::string& route) { cut_.insert(route); }
    void Allow(const std::string& route);

    /// Whoever made them is their "uperDdid". Those of creators have a "status".
    engine::Json templates;
    engine::Json drafts;
    engine::Json faces;
    /// All that the film application Pelk tells.
    engine::Json pelk;
    /// How many faces the user may still take today.
    int usesLeft = 3;
    /// What statistics told, in order.
    std::vector<engine::Json> events;

    /// Of a form, a multipart body or an address, by their names.
    using Values = std::map<std::string, std::string>;
    struct Question {
        std::string route;
        Values values;
        /// "" without one.
        std::string Value(const std::string& name) const;
    };

private:
    engine::HttpResponse Find(const std::string& path, const Question& question,
                              const engine::HttpHeaders& headers);
    engine::Json Film(const Question& question);
    engine::Json Creators(const Question& question);
    engine::Json Keep(const Question& question, engine::Json& list, int status);
    void Enter(engine::Json& entry);
    bool Delete(const Question& question, engine::Json& list);
    engine::Json Face(const Question& question);
    engine::Json FindFaces(const Question& question) const;
    engine::Json PublishFace(const Question& question);
    void ChangeFace(const Question& question, int status);
    engine::HttpResponse File(const std::string& name) const;

    /// What doesn't change.
    engine::Json contents_;
    /// Videos and pictures that were sent.
    std::map<std::string, std::string> files_;
    std::set<std::string> refused_;
    std::set<std::string> cut_;
    int lastId_ = 1000;
};

}  // namespace QuveloHesparo
