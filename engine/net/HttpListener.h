#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/net/Http.h"

namespace engine {

/// A small web server: any path, answered on the main thread when it likes.
class HttpListener {
public:
    struct Request {
        std::string method;
        /// With its query.
        std::string target;
        HttpHeaders headers;
        std::string body;
    };
    /// May be called later; the first answer counts. One that says that the connection failed cuts it.
    using Respond = std::function<void(HttpResponse)>;
    using Handler = std::function<void(const Request& request, Respond respond)>;

    /// Port 0 takes a free one. Throws std::runtime_error for a taken one.
    explicit HttpListener(Handler handler, int port = 0, std::string address = "127.0.0.1");
    ~HttpListener();

    int Port() const;
    /// "http://127.0.0.1:8080".
    std::string Address() const;

private:
    struct Server;
    std::shared_ptr<Server> server_;
};

}  // namespace engine
