/*
 * Keeps track of films by what lies in the user's folder: a film without a mark beside it is still
 * undecided, one with a ".kept" file is done with. Keep writes the mark, and DeleteOthers later
 * deletes film and mark together once the mark is old enough, which NewFile sets off at a day and
 * DeleteKept at once. The one thing held in memory is `posted`, the films on their way to the
 * feed, which Last passes over and Drop doesn't delete.
 */
#include "module/app/camera/save/UnkeptFilms.h"

#include <chrono>
#include <set>

#include "engine/base/Files.h"
#include "engine/base/Random.h"
#include "module/QUVELO.Common/settings/PhoneUser.h"

using Path = std::filesystem::path;

namespace {

engine::Global<std::set<Path>> posted;

constexpr const char* folder = "films";

Path Folder() { return PhoneUser::Folder() / folder; }

bool IsFilm(const Path& file) { return file.extension() == ".mp4"; }

/// Also those of who was signed in when it began: what becomes of a film may be known late.
bool IsOurs(const Path& film) {
    // Looks at the path alone, so Drop leaves a film that lies elsewhere, such as in the gallery,
    // untouched.
    const std::string all = engine::Files::In(engine::Folder::Persistent).string();
    return film.string().starts_with(all) && film.parent_path().filename() == folder;
}

/// Stands beside a film that is kept.
Path MarkOf(const Path& film) { return film.string() + ".kept"; }

/// What was kept, and what never became a film.
void DeleteOthers(std::chrono::hours age) {
    using Clock = std::filesystem::file_time_type::clock;
    constexpr std::chrono::days day(1);
    std::error_code fault;
    for (const auto& entry : std::filesystem::directory_iterator(Folder(), fault)) {
        const Path& file = entry.path();
        const auto changed = entry.last_write_time(fault);
        // One that grows may become a film.
        const bool isPart = file.extension() == ".part";
        // For a kept film the age is that of its mark, not of the film. A ".part" file has to be
        // unchanged for a day even when `age` is zero.
        if (fault || IsFilm(file) || changed > Clock::now() - (isPart ? day : age)) continue;
        // The stem of "a.mp4.kept" is "a.mp4", the film itself. It goes before its mark: the other
        // way round, a stop in between would leave a film that looks undecided.
        engine::Files::Delete(file.parent_path() / file.stem());
        engine::Files::Delete(file);
    }
}

}  // namespace

Path UnkeptFilms::NewFile() {
    std::error_code ignored;
    std::filesystem::create_directories(Folder(), ignored);
    DeleteOthers(std::chrono::days(1));
    return Folder() / (engine::Random::Id() + ".mp4");
}

bool UnkeptFilms::Has(const Path& film) {
    return IsOurs(film) && IsFilm(film) && engine::Files::Exists(film) &&
           !engine::Files::Exists(MarkOf(film));
}

std::optional<Path> UnkeptFilms::Last() {
    std::optional<Path> last;
    std::filesystem::file_time_type latest;
    std::error_code fault;
    for (const auto& entry : std::filesystem::directory_iterator(Folder(), fault)) {
        const auto changed = entry.last_write_time(fault);
        const bool isPosting = posted && posted->contains(entry.path());
        // Has also leaves out marks, parts and films that are kept. Of the rest, the one changed
        // last wins.
        if (fault || isPosting || !Has(entry.path()) || (last && changed < latest)) continue;
        last = entry.path();
        latest = changed;
    }
    return last;
}

UnkeptFilms::Posting::Posting(Path film) : film_(std::move(film)) { posted->insert(film_); }
UnkeptFilms::Posting::~Posting() {
    if (posted) posted->erase(film_);
}

void UnkeptFilms::Keep(const Path& film) {
    // A film that already has its mark is passed over, so keeping it twice doesn't lengthen its
    // day.
    if (Has(film)) (void)engine::Files::Write(MarkOf(film), std::string_view());
}

void UnkeptFilms::Drop(const Path& film) {
    if (!IsOurs(film)) return;
    // Somebody still reads it.
    if (posted && posted->contains(film)) return Keep(film);
    // The film goes first here too, so that it never stands there without its mark.
    engine::Files::Delete(film);
    engine::Files::Delete(MarkOf(film));
}

void UnkeptFilms::DeleteKept() { DeleteOthers({}); }
