/*
 * Keeps the user's own tracks as files in one folder, with no index beside them: a track is a
 * ".aac" with a ".txt" and a ".jpg" of the same name. All() and Find() build tracks anew from
 * these files through Read(). CleanName() and FreeName() work out a name, Keep() makes the files
 * for it, and Rename() and RemoveFiles() change them by the track's id. The sound file stands for
 * the whole track: listing, looking up and testing whether a name is taken all go by it.
 */
#include "module/app/media-editor/music/MyMusic.h"

#include <algorithm>
#include <array>

#include "engine/base/Date.h"
#include "engine/base/Files.h"
#include "engine/base/Format.h"
#include "engine/base/Json.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "module/QUVELO.Common/settings/PhoneUser.h"
#include "module/app/media-editor/timeline/TimelineWindow.h"

using engine::Files;
using engine::Text;
using File = std::filesystem::path;

namespace {

/// The sound comes last when a track is made, and goes first: what is listed is complete. Players of old left a ".wav".
constexpr std::array endings{".jpg", ".txt", ".wav", ".aac"};
constexpr const char* sound = ".aac";

File FileOf(const std::string& name, const char* ending) {
    return MyMusic::Cache() / (name + ending);
}

/// In the track's ".txt".
struct MyMusicInfo {
    double Duration = 0;
};

/// Null for what isn't complete.
std::shared_ptr<MyMusic> Read(const File& file) {
    // File systems may hand back accents as separate marks. Composing them here gives the same
    // form as CleanName(), which Find() compares with.
    std::string name = Text::Composed(file.stem().string());
    // A ".txt" that can't be read counts as empty text. That is no JSON object, so the track is
    // dropped as incomplete.
    auto info = engine::Json::Parse(Files::ReadText(FileOf(name, ".txt")).ValueOr(""));
    if (!info || !info->IsObject() || !Files::Exists(FileOf(name, ".jpg"))) return nullptr;
    auto track = std::make_shared<MyMusic>();
    track->id = track->title = name;
    track->path = FileOf(name, sound).string();
    track->thumbnail = FileOf(name, ".jpg").string();
    track->Duration = engine::FromJson<MyMusicInfo>(*info).Duration;
    // Whole seconds, rounded down and not below 0: 75.9 becomes 75 and is shown as "01:15".
    int seconds = std::max(int(track->Duration), 0);
    track->creator = engine::Format("{0:D2}:{1:D2}", seconds / 60, seconds % 60);
    track->created = Files::Created(file).value_or(0);
    return track;
}

}  // namespace

ENGINE_RECORD(MyMusicInfo, Duration)

File MyMusic::Cache() { return PhoneUser::Folder() / "MyMusic"; }

std::vector<std::shared_ptr<MyMusic>> MyMusic::All() {
    std::vector<std::shared_ptr<MyMusic>> all;
    std::error_code missing;
    // With the error code, a folder that can't be opened gives an empty list instead of an
    // exception.
    for (const auto& file : std::filesystem::directory_iterator(Cache(), missing)) {
        if (file.path().extension() != sound) continue;
        if (auto track = Read(file.path())) all.push_back(std::move(track));
    }
    // Tracks of the same time stay in the order in which the folder gave them.
    std::ranges::stable_sort(all, std::ranges::greater(), &MyMusic::created);
    return all;
}

std::shared_ptr<const MyMusic> MyMusic::Find(const std::string& name) {
    // Only a name that cleaning leaves as it is can belong to a track. "a/b" would become "ab", so
    // it gives null before a path is made of it; catalogue ids end here too.
    if (name.empty() || CleanName(name) != name) return nullptr;
    File file = FileOf(name, sound);
    return Files::Exists(file) ? Read(file) : nullptr;
}

// --- Names -----------------------------------------------------------------------------------------

std::string MyMusic::CleanName(const std::string& text) {
    constexpr size_t most = 200;
    std::string name;
    // The limit is in bytes, but the cut falls between elements, so no character is split. At 198
    // bytes one of 4 no longer fits, and all that follows it is dropped as well.
    for (std::string_view element : Text::SplitElements(Text::Composed(text))) {
        bool isForbidden = element.size() == 1 && (uint8_t(element[0]) < ' ' || element[0] == 127 ||
                                                   element[0] == '/' || element[0] == '\\');
        if (isForbidden) continue;
        if (name.size() + element.size() > most) break;
        name += element;
    }
    // Trimmed first, so that the loops below also find what stood behind blanks: "  .BGM_Song"
    // becomes "Song".
    name = Text::Trim(name);
    // Hidden files, and ids of the catalogue.
    while (name.starts_with('.')) name.erase(0, 1);
    while (name.starts_with(CatalogueIds)) name.erase(0, std::string_view(CatalogueIds).size());
    return name;
}

std::string MyMusic::FreeName(const std::string& name) {
    // Only the sound counts: a ".txt" or ".jpg" left alone doesn't take the name, and Keep()
    // writes over it.
    if (!Files::Exists(FileOf(name, sound))) return name;
    std::string base = name;
    int64_t next = 0;
    size_t open = name.rfind('(');
    if (name.ends_with(')') && open != name.npos) {
        // A number in brackets at the end is counted on: if "Song(3)" is taken, "Song(4)" is
        // tried, then "Song(5)". "Song(live)" holds no number and becomes "Song(live)(0)". The sum
        // is made in 64 bits, so the largest int can't overflow.
        auto number = Text::Read<int>(name.substr(open + 1, name.size() - open - 2));
        if (number) {
            base = name.substr(0, open);
            next = int64_t(*number) + 1;
        }
    }
    std::string free;
    do {
        free = engine::Format("{0}({1})", base, next++);
    } while (Files::Exists(FileOf(free, sound)));
    return free;
}

// --- Files -----------------------------------------------------------------------------------------

bool MyMusic::Keep(const std::string& name, const File& cut, double seconds,
                   const engine::Image& picture) {
    auto info = engine::ToJson(MyMusicInfo{seconds});
    // Both side files must be there before the sound is moved in, since the sound is what makes
    // the track appear in All().
    bool isWritten = Files::Write(FileOf(name, ".txt"), info.Write()) &&
                     Files::Write(FileOf(name, ".jpg"), engine::EncodeJpeg(picture, 80));
    std::error_code fault;
    if (isWritten) std::filesystem::rename(cut, FileOf(name, sound), fault);
    if (isWritten && !fault) return true;
    // This clears whatever bears the name, an older track included, so the name has to be a free
    // one. The cut file is used up either way: moved on success, deleted on failure.
    for (const char* ending : endings) Files::Delete(FileOf(name, ending));
    Files::Delete(cut);
    return false;
}

bool MyMusic::Rename(const std::string& text) {
    std::string name = CleanName(text);
    // The track's present name is refused as well, because its own sound file has it.
    if (name.empty() || Files::Exists(FileOf(name, sound))) return false;
    // A single failure is passed over, as a ".wav" is normally missing. The picture goes first and
    // the sound last, so in between All() finds the old sound without its picture and leaves the
    // track out.
    for (const char* ending : endings) {
        std::error_code missing;
        std::filesystem::rename(FileOf(id, ending), FileOf(name, ending), missing);
    }
    auto renamed = Read(FileOf(name, sound));
    // Id, title and paths all change here; an id remembered elsewhere no longer finds the track.
    if (renamed) *this = *renamed;
    return renamed != nullptr;
}

void MyMusic::RemoveFiles() {
    // From here on the track isn't listed, even if one of the other files can't be deleted. The
    // object itself keeps its old id and paths.
    Files::Delete(FileOf(id, sound));
    for (const char* ending : endings) Files::Delete(FileOf(id, ending));
}
