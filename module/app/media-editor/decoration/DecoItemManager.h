#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/Event.h"
#include "module/app/media-editor/decoration/DecoItem.h"

/// The things on the picture, and which of them the open tool lists. Stands beside the editor's `EditStage`, and hears of
/// new things by their `DecoItemObserver`.
class DecoItemManager : public engine::Component {
public:
    using Items = std::vector<std::shared_ptr<DecoItem>>;

    /// The oldest first; empty again when the editor has closed.
    static Items& DecoItems();
    static DecoItem* Find(const engine::SceneObject& object);
    /// Makes a thing of its record. False: it can't be had.
    static engine::RoutineOf<bool> Restore(DecoModel model);
    static void RemoveAll();

    /// What is edited is a booth.
    bool IsBooth = false;

    /// Which tool is open decides what is listed; none: music.
    DecoModel::DecoType CurrentDecoType() const { return type_; }
    void SetCurrentDecoType(DecoModel::DecoType type);
    const Items& CurrentItems() const { return listed_; }
    static bool HasItems(DecoModel::DecoType type);
    /// The open tool has a timeline.
    bool NeedUi() const;
    /// In `CurrentItems`; -1: none.
    int SelectedIndex() const;
    /// Null for none.
    DecoItem* Selected() const;

    /// With more than there may be of a type the user is asked, and the oldest goes or this one does.
    void AddItem(engine::SceneObject& object, DecoModel::DecoType type,
                 const std::string& thumbnail, double itemSeconds);
    /// By its object's id; none for an id that isn't listed.
    void SelectByID(uint32_t object, bool scrollTo = false);
    void Delete(bool needConfirm = true);
    void Save();
    /// Adds what was saved.
    void Load();

    /// The user has deleted a thing.
    engine::Event<> OnChangedDecoItems;
    /// Other things are listed, or another one is chosen; whether the list should move to it.
    engine::Event<bool> OnListed;

    void OnCreate() override;
    void OnDestroy() override;

private:
    engine::Routine Add(engine::Ref<engine::SceneObject> object, DecoModel::DecoType type,
                        std::string thumbnail, double itemSeconds);
    void Register(engine::SceneObject& object, DecoModel::DecoType type, std::string thumbnail,
                  double itemSeconds);
    void Select(DecoItem* item, bool scrollTo);
    engine::Routine AskAndDelete();
    engine::Routine RestoreContents();

    DecoModel::DecoType type_ = DecoModel::DecoType::None;
    Items listed_;
};
