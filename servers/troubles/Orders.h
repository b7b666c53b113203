#pragma once

#include <functional>
#include <iostream>
#include <memory>
#include <mutex>
#include <string>
#include <thread>

/// Lines of the standard input, each for `obey`, until it ends or this does.
class Orders {
public:
    explicit Orders(std::function<bool(std::string_view order)> obey)
        : shared_(std::make_shared<Shared>(std::move(obey))) {
        std::thread([shared = shared_] {
            for (std::string line; std::getline(std::cin, line);) {
                std::lock_guard guard(shared->lock);
                if (!shared->obey) return;
                std::cout << (shared->obey(line) ? "done: " : "what is this? ") << line
                          << std::endl;
            }
        }).detach();
    }
    ~Orders() {
        std::lock_guard guard(shared_->lock);
        shared_->obey = nullptr;
    }
    Orders(const Orders&) = delete;

private:
    struct Shared {
        explicit Shared(std::function<bool(std::string_view order)> take) : obey(std::move(take)) {}
        std::function<bool(std::string_view order)> obey;
        std::mutex lock;
    };
    std::shared_ptr<Shared> shared_;
};
