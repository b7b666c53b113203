#include "host/Player.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <filesystem>

namespace {

/// The lock of that player, which the system takes away with whoever has it; -1 when somebody else does.
int Take(size_t number) {
    const std::string name =
        "quvelo-" + std::to_string(getuid()) + "-" + std::to_string(number) + ".lock";
    const auto path = std::filesystem::temp_directory_path() / name;
    int lock = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW, 0600);
    if (lock < 0 || flock(lock, LOCK_EX | LOCK_NB) == 0) return lock;
    close(lock);
    return -1;
}

}  // namespace

Player::Player() {
    constexpr size_t most = 100;
    while ((lock_ = Take(number_)) < 0 && number_ < most) ++number_;
}

bool Player::HasNeighbour() const {
    if (number_ > 0) return true;
    int lock = Take(1);
    if (lock >= 0) close(lock);
    return lock < 0;
}

Player::~Player() {
    if (lock_ >= 0) close(lock_);
}
