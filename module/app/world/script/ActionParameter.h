#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace QuveloWorld {

/// On what a script names as its parameter: places for its actions, each found by the action's name.
class ActionParameter : public engine::Component {
protected:
    /// One without a name that stands alone is meant for all.
    template <typename Parameter>
    static Parameter Find(const std::vector<Parameter>& parameters, std::string_view name) {
        if (name.empty()) return {};
        if (parameters.size() == 1 && parameters.front().actionName.empty()) {
            return parameters.front();
        }
        for (const Parameter& each : parameters) {
            if (each.actionName == name) return each;
        }
        return {};
    }
};

/// Where one sits, and where one gets up.
class ActionObjectParameter : public ActionParameter {
public:
    struct Parameter {
        std::string actionName;
        engine::Ref<engine::SceneObject> actionPoint;
        std::vector<engine::Ref<engine::SceneObject>> exitPoints;
    };
    std::vector<Parameter> parameter;

    /// Without a point when there is none of that name.
    Parameter Find(std::string_view actionObjectName) const {
        return ActionParameter::Find(parameter, actionObjectName);
    }
};

/// Where one is taken.
class TeleportParameter : public ActionParameter {
public:
    struct Parameter {
        std::string actionName;
        std::vector<engine::Ref<engine::SceneObject>> destinations;
    };
    std::vector<Parameter> parameter;

    Parameter Find(std::string_view teleportName) const {
        return ActionParameter::Find(parameter, teleportName);
    }
};

}  // namespace QuveloWorld
