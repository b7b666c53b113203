#pragma once

/// Between two places people see one picture after another, never how a place is built or taken down: the last one of the
/// old place stays until the next can be seen. In `shell/LastPicture.cpp`.
class LastPicture {
public:
    /// While one lives, the new place can't be seen yet. For places that need longer than their `OnStart`s.
    class Hold {
    public:
        Hold();
        ~Hold();
        Hold(const Hold&) = delete;
    };

    /// Keeps what the user sees now. Unless it is kept already.
    static void Keep();
    /// The new place is there; its picture goes as soon as nobody holds it, and in a few seconds at the latest.
    static void LetGo();
};
