#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <string>

#include "module/app/world/gesture/fun-action/FunActionObject.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Their names go through the room, and stand in quick slots.
enum class FUN_ACTION : int32_t {
    SLOT1,
    SLOT2,
    SLOT3,
    COUNTBOMB3,
    COUNTBOMB5,
    COUNTBOMB10,
    COUNTBOMB60
};

/// Small shows that players set off over their own heads, for everybody. One at a time for each.
class FunActions : public PlayerFeature {
public:
    struct Row {
        FUN_ACTION action;
        const char* asset;
        /// Of the content, and a key of the worlds' texts.
        const char* picture;
        const char* name;
        /// The line in the chat's log, and the number in it.
        const char* line;
        int number;
    };
    static std::span<const Row> Rows();

    // By the action's name, as others keep it.
    static bool IsKnown(const std::string& key);
    static std::string Picture(const std::string& key);
    /// The user.
    static void Play(const std::string& key);

    void Init() override;
    void OnPlayerReset(PlayerInfo& player) override;

private:
    struct Show {
        engine::Ref<FunActionObject> object;
        double began = 0;
        /// The latest that has come too soon.
        engine::Connection next = {};
    };
    void OnBroadcast(const std::string& sender, const std::string& name, int value);
    /// Those who talk in private see only what the two of them play, and nobody else sees that.
    bool IsSeen(const std::string& sender) const;
    void HideAll();
    /// A value below 0 is drawn. Nothing without an avatar to show it on.
    void Add(const std::string& sender, const Row& row, int value);
    void Tell(const std::string& sender, const Row& row, int value) const;

    std::map<std::string, Show> shows_;
};

}  // namespace QuveloWorld
