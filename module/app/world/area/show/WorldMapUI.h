#pragma once

#include <string>

#include "engine/scene/Component.h"
#include "engine/ui/Label.h"

namespace QuveloWorld {

/// Writing that stands in the map, as its object stands. 100 of its units are a metre.
class WorldMapText : public engine::Component {
public:
    struct Data {
        /// A text or its key.
        std::string text;
        int32_t size = 14;
        engine::Color color{1, 1, 1, 1};
    };
    Data data;

    /// For maps, too.
    void SetText(const std::string& text);
    /// After `data` was changed.
    void Refresh();

    void OnStart() override;

private:
    engine::Ref<engine::Label> label_;
};

/// What a `WorldMapDisplayTSShop` shows.
class DisplayTSGameShop : public engine::Component {
public:
    engine::Ref<engine::Label> text_name;
    engine::Ref<engine::Label> text_score;
};

/// A board in the map with a name and a score.
class WorldMapDisplayTSShop : public engine::Component {
public:
    struct Data {
        std::string name;
        /// 0 isn't shown.
        int64_t score = 0;
        /// Of the score; empty: the usual one.
        std::string font;
    };
    Data data;

    // For maps, too

    void SetName(const std::string& name);
    void SetScore(int32_t score);
    /// After `data` was changed.
    void Refresh();

    void OnStart() override;

private:
    engine::Ref<DisplayTSGameShop> board_;
};

}  // namespace QuveloWorld
