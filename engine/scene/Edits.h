#pragma once

#include <string>
#include <vector>

#include "engine/base/Json.h"
#include "engine/scene/SceneObject.h"

namespace engine {

/// Templates and scenes that people edit while they are shown. Costs nothing until it begins, and only hosts begin it.
class Edits {
public:
    /// From now on objects tell which files they come from.
    static void Begin();
    /// Looks at the files, and gives living objects what is written otherwise by now. Says for people what it did, a
    /// line a file.
    static std::vector<std::string> Take();
    /// A component that only these edits need. Whoever checks what others have made passes it over.
    static bool IsNote(const Component& component);
};

namespace detail {

/// On the root of everything that was made from a template, while `Edits` are taken; is copied along with it.
class MadeFrom : public Component {
public:
    std::string file;
    /// Of scenes, whose root doesn't live: which of its children this is.
    int child = -1;
    /// What the template around it says of the same object, as JSON.
    std::string outer;
};

void NoteFile(SceneObject& root, const Json& json);
void NoteOuter(SceneObject& object, const Json& outer);

/// What has changed in a living object's part of the file.
struct Edit {
    const Json& file;
    const Json& before;
    const Json& now;
};
/// Empty when all of it could be given.
std::string TakeEdit(const MadeFrom& mark, const Edit& edit);

}  // namespace detail

}  // namespace engine
