#pragma once

#include <map>
#include <memory>
#include <string>

#include "engine/base/Event.h"
#include "engine/scene/Component.h"
#include "engine/script/ScriptEnvironment.h"
#include "module/QUVELO.Script/JavascriptAsset.h"

namespace QUVELO::Multiplay {
class Room;
}

namespace QUVELO::Script {

class QuveloScriptInstance;

/// The scripts of the world that runs; its scene stands below this object, and scripts reach nothing else. A call that
/// fails is over, and the next one comes all the same. Who does nothing but fail for ten seconds, or takes too long, is
/// switched off.
class QuveloScriptContextComponent : public engine::Component {
public:
    /// Both are set in `Add`.
    engine::Shared<QuveloScriptPackage> package;
    engine::ScriptLimits limits;
    /// Whose state its scripts see.
    engine::Shared<Multiplay::Room> room;
    /// Its scripts took more than they may: none runs any more.
    engine::Event<> ended;
    /// One was switched off; the others go on.
    engine::Event<> switchedOff;

    /// Null without a world.
    static QuveloScriptContextComponent* Instance();
    engine::ScriptEnvironment& Environment() { return *environment_; }

    void Begin(QuveloScriptInstance& instance);
    /// Only those that are awake hear of frames.
    void SetAwake(QuveloScriptInstance& instance, bool awake);
    void End(QuveloScriptInstance& instance);
    /// Calls a method that its class may have, unless it is hidden or switched off.
    void Tell(QuveloScriptInstance& instance, const std::string& method, engine::ScriptValue value);

    /// From the package's own folder, kept as long as the world. Null when it isn't there.
    engine::Asset* Load(const std::string& path, const std::type_info& type);
    /// A script leaves a text with something of ours, or for as long as the world: throws when all of them are too long.
    static void Keep(const engine::Tracked* owner, const std::string& place, size_t bytes);
    /// What a script's author should know. The log takes a hundred lines of a world: scripts could fill the phone with it.
    static void Warn(std::string_view text);
    /// For scripts that make objects: throws when there are too many.
    engine::SceneObject& Create(const engine::Template& original, engine::SceneObject* parent);

    void OnCreate() override;
    void OnFrame() override;
    void OnDestroy() override;

private:
    /// Tries for ten seconds.
    void Begin(QuveloScriptInstance& instance, double asked);
    void Update();
    /// The one that was at work last. Null when nobody can tell.
    QuveloScriptInstance* Running();
    void OnFailure(QuveloScriptInstance* instance, const engine::Error& error);
    /// It has taken too long twice within ten seconds.
    bool IsStuck(const QuveloScriptInstance& instance, const engine::Error& error);
    /// All of them without an instance.
    void SwitchOff(QuveloScriptInstance* instance, const std::string& why);
    using TextPlace = std::pair<engine::Ref<const engine::Tracked>, std::string>;
    void Count(const TextPlace& text, size_t bytes);

    std::unique_ptr<engine::ScriptEnvironment> environment_;
    bool isTold_ = false;
    engine::ScriptFunction begin_, update_, tell_, awake_, end_, running_;
    /// Of a script that has failed in each frame.
    struct Failures {
        double since = 0;
        uint64_t frame = 0;
        /// When it took too long.
        std::optional<double> stopped;
    };
    /// By its instance.
    std::map<uint32_t, Failures> failures_;
    std::vector<engine::Shared<engine::Asset>> assets_;
    std::vector<engine::Ref<engine::SceneObject>> objects_;
    /// How long each is, and all of them.
    std::map<TextPlace, size_t> texts_;
    size_t textBytes_ = 0;
    int warnings_ = 0;
};

}  // namespace QUVELO::Script
