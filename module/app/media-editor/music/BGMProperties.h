#pragma once

#include <map>
#include <string>

#include "engine/scene/Routine.h"

/// What the service says of its tracks, by their ids. Others aren't listed.
struct BGMProperty {
    std::string id;
    std::string title;
    std::string artist;
    /// An address.
    std::string from;
    /// Whole seconds.
    std::string playtime;
};

struct BGMProperties {
    std::map<std::string, BGMProperty> json;

    /// Empty when the service can't be reached.
    static engine::RoutineOf<BGMProperties> Fetch();
    /// Null for one that isn't there.
    const BGMProperty* Find(const std::string& id) const;
};
