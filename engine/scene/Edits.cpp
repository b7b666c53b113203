/*
 * Carries changes in template and scene files over to the objects that were made from them. Begin
 * creates the shared record of watched files; until then the other functions return early. While a
 * file is being read, NoteFile remembers its JSON and write time and puts a MadeFrom mark on what
 * came from it, and NoteOuter adds what the surrounding template says of the same object. Take
 * then looks for changed write times, and for each such file hands every mark the old and the new
 * JSON through TakeEdit.
 */
#include "engine/scene/Edits.h"

#include <filesystem>
#include <map>

#include "engine/assets/Renewal.h"
#include "engine/base/Attention.h"
#include "engine/base/Files.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/scene/Life.h"

// NoteFile adds the mark by this name, and as the three fields are listed here, a copied object's
// mark still tells its file, child and outer text.
ENGINE_COMPONENT(engine::detail::MadeFrom, "engine.MadeFrom", file, child, outer)

namespace engine {

using detail::Life;
using detail::MadeFrom;

namespace {

struct EditedFile {
    Json json;
    std::filesystem::file_time_type time;
};
struct Watched {
    std::map<std::string, EditedFile> files;
    double nextLook = 0;
};
Global<Watched> watched;

std::filesystem::file_time_type TimeOf(const std::string& file) {
    std::error_code missing;
    // With an error code nothing is thrown: a file that is gone has the smallest possible time,
    // which counts as a change too.
    return std::filesystem::last_write_time(file, missing);
}

/// Also in templates that somebody holds: copies are still made of them.
std::vector<Ref<MadeFrom>> MarksOf(const std::string& file) {
    std::vector<Ref<MadeFrom>> marks;
    for (uint32_t scene : Life::SceneIds()) {
        for (SceneObject* root : Life::FindScene(scene)->roots) {
            for (MadeFrom* mark : root->GetAllBelow<MadeFrom>(true)) {
                if (mark->file == file) marks.emplace_back(mark);
            }
        }
    }
    return marks;
}

std::string TakeFile(const std::string& file, const Json& before) {
    auto text = Files::ReadText(file);
    auto read = text ? Json::Parse(*text) : Result<Json>(text.Error());
    // Half written: the rest comes soon.
    if (!read) return file + ": " + read.Error().text;
    const Json& now = *read;
    // Only JSON that could be read gets here, so after a half-written state the next comparison
    // still starts from the last complete one.
    watched->files.at(file).json = now;
    std::string mistakes;
    for (const Ref<MadeFrom>& mark : MarksOf(file)) {
        // Taking one edit may end objects further down the list, so each mark is asked again just
        // before its turn.
        if (!mark) continue;
        const int child = mark->child;
        // A mark with child -1 stands for the whole file. One with child 2 compares only the third
        // entry of "children" in the old and the new JSON.
        std::string said = TakeEdit(*mark, {now, child < 0 ? before : before["children"][child],
                                            child < 0 ? now : now["children"][child]});
        if (!said.empty()) mistakes = ": " + said;
    }
    return file + " is taken" + mistakes;
}

}  // namespace

void detail::NoteFile(SceneObject& root, const Json& json) {
    const std::string file = watched ? Renewal::FileInHand() : "";
    if (file.empty()) return;
    // What the service brings is no file that anybody edits.
    if (!std::filesystem::exists(file)) return;
    watched->files.insert_or_assign(file, EditedFile{json, TimeOf(file)});
    auto mark = [&file](SceneObject& object, int child) {
        auto& made = static_cast<MadeFrom&>(*Life::AddBare(object, "engine.MadeFrom"));
        made.file = file;
        made.child = child;
    };
    // A template gets one mark on its root. A scene with three children gets three, numbered 0 to
    // 2 in the order of the file.
    if (!file.ends_with(".scene")) return mark(root, -1);
    for (size_t i = 0; i < root.ChildCount(); ++i) mark(root.Child(i), int(i));
}

void detail::NoteOuter(SceneObject& object, const Json& outer) {
    if (!watched) return;
    std::vector<MadeFrom*> marks = object.GetAll<MadeFrom>();
    if (marks.empty()) return;
    Json own = outer;
    // What stays is what the outer template changes in the object: from {"from": "Button", "name":
    // "Yes", "rect": ..., "set": ...} only "rect" and "set" are kept.
    for (const char* key : {"from", "name", "components", "children", "data"}) own.Remove(key);
    marks.back()->outer = own.Write();
}

void Edits::Begin() { *watched; }

bool Edits::IsNote(const Component& component) { return typeid(component) == typeid(MadeFrom); }

std::vector<std::string> Edits::Take() {
    constexpr double pause = 0.5;
    std::vector<std::string> taken;
    if (!watched || Time::Real() < watched->nextLook) return taken;
    // Looks are at least half a second of real time apart: after one at 10.0, calls before 10.5
    // return an empty list.
    watched->nextLook = Time::Real() + pause;
    // As they were, before one that is read anew brings others along.
    std::map<std::string, Json> changed;
    for (auto& [file, known] : watched->files) {
        auto time = TimeOf(file);
        // The new time is stored at once, even if the file then can't be read, so each writing is
        // tried once and not at every look.
        if (std::exchange(known.time, time) != time) changed.emplace(file, known.json);
    }
    if (changed.empty()) return taken;
    for (const char* ending : {".template", ".scene"}) Renewal::Forget(ending);
    for (const auto& [file, before] : changed) taken.push_back(TakeFile(file, before));
    Attention::Called();
    return taken;
}

}  // namespace engine
