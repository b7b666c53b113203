#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "engine/graphics/Image.h"
#include "module/QUVELO.API/catalogue/QuveloContent.h"

/// A track of the user's own, taken from a video. Its id is its name, and each of its files is called so.
class MyMusic : public QuveloContent {
public:
    /// All other ids are names in the library.
    static constexpr const char* CatalogueIds = "BGM_";
    /// In seconds: of a video it must have the first, and may have the last; so much of it is taken.
    static constexpr double MinMusicDuration = 10;
    static constexpr double MaxMusicDuration = 60;
    static constexpr double MaxVideoDuration = 300;

    /// "MyMusic" in the application's folder.
    static std::filesystem::path Cache();
    /// The newest first. What isn't complete isn't listed.
    static std::vector<std::shared_ptr<MyMusic>> All();
    /// Null for one that isn't there.
    static std::shared_ptr<const MyMusic> Find(const std::string& name);

    /// What of a text can be a track's name; "" when nothing is left.
    static std::string CleanName(const std::string& text);
    /// One that nobody has yet: "Song", else "Song(0)" or the next number.
    static std::string FreeName(const std::string& name);
    /// The file becomes a track of that name. False: it can't be kept, and nothing stays.
    static bool Keep(const std::string& name, const std::filesystem::path& sound, double seconds,
                     const engine::Image& picture);

    double Duration = 0;

    /// False: the name is taken or can't be one.
    bool Rename(const std::string& name);
    void RemoveFiles();
};
