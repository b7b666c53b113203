#include "host/Player.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <filesystem>

Player::Player() {
    const auto folder = std::filesystem::temp_directory_path();
    constexpr size_t most = 100;
    for (; number_ < most; ++number_) {
        std::string name =
            "quvelo-" + std::to_string(getuid()) + "-" + std::to_string(number_) + ".lock";
        lock_ = open((folder / name).c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW, 0600);
        // The system takes the lock away with us.
        if (lock_ >= 0 && flock(lock_, LOCK_EX | LOCK_NB) == 0) return;
        if (lock_ >= 0) close(lock_);
        lock_ = -1;
    }
}

Player::~Player() {
    if (lock_ >= 0) close(lock_);
}
