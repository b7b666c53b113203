#pragma once

namespace QuveloWorld {

/// The feature that leads to other rooms of the user's choice.
class ILobby {
public:
    virtual ~ILobby() = default;
    virtual void FindRoom() = 0;
    virtual void CreateRoom() = 0;
};

}  // namespace QuveloWorld
