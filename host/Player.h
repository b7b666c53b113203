#pragma once

#include <string>

/// Who plays at this host. Hosts that run side by side on a machine are different users.
class Player {
public:
    /// The first one, from 0, whom no other host plays.
    Player();
    ~Player();
    Player(const Player&) = delete;
    Player& operator=(const Player&) = delete;

    size_t Number() const { return number_; }
    /// Whether another host runs, too.
    bool HasNeighbour() const;

private:
    size_t number_ = 0;
    int lock_ = -1;
};
