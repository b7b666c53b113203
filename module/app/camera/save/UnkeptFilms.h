#pragma once

#include <filesystem>
#include <optional>

/// The user's films from the end of filming until they are kept or dropped on purpose. Every way out of a screen asks
/// here, and only this deletes them. They lie in a folder of their own, which is all that has to be remembered: they are
/// there after a new start, too, each for the user who took it.
class UnkeptFilms {
public:
    using Path = std::filesystem::path;
    /// Seconds. What is shorter was a slip of the finger: nobody is asked about it.
    static constexpr float shortest = 2;

    /// To film into. Once the file is whole it is one of them, whoever still hears of that.
    static Path NewFile();

    /// Nobody has decided what becomes of it.
    static bool Has(const Path& film);
    static std::optional<Path> Last();
    /// While it lives, that film is on its way to the feed: until it comes back from there, it isn't the last one.
    class Posting {
    public:
        explicit Posting(Path film);
        ~Posting();
        Posting(const Posting&) = delete;

    private:
        Path film_;
    };

    /// It lies in the gallery, was posted, or a chat has it. Whoever still reads the file has a day for that.
    static void Keep(const Path& film);
    /// The user said so, or nothing needs it any more.
    static void Drop(const Path& film);
    /// The user goes. What is still being filmed is there when he comes again.
    static void DeleteKept();
};
