#pragma once

#include "module/app/regional-vlog/film/FilmItems.h"
#include "module/app/regional-vlog/result/ItemPanel.h"

namespace QuveloHesparo {

/// The film's texts. They stay as they are only if the service allows what they say.
class TextPanel : public ItemPanel {
public:
    TextPanel() : ItemPanel(FilmStage::Layer::Texts) {}

    void OnModifyText();

    void OnOpen() override;
    bool HasEdits() const override { return before_ != Now(); }
    engine::RoutineOf<bool> OnConfirm() override;
    engine::RoutineOf<bool> OnCancel() override;
    void Fill(ItemCell& cell, FilmItem& item) override;
    void OnTapped(FilmItem& item) override;

private:
    /// Of a text, without its size and place.
    struct Words {
        std::string text;
        std::string typeFace;
        engine::Color font;
        engine::Color ground;
        friend bool operator==(const Words&, const Words&) = default;
    };
    std::vector<FilmText*> Texts() const;
    std::vector<Words> Now() const;
    void TakeBack();

    std::vector<Words> before_;
};

}  // namespace QuveloHesparo
