/*
 * Keeps the one list of things on the picture and the part of it that the open tool shows. New
 * objects announce themselves through DecoItemObserver, pass the limit of their type in Add and
 * become items in Register; destroyed objects leave the registry first, then the manager lists
 * anew. The listed items are a copy that shares ownership with the registry, so it must be rebuilt
 * whenever the registry changes. Saving writes the items as JSON, and loading makes objects from
 * the records again.
 */
#include "module/app/media-editor/decoration/DecoItemManager.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "module/QUVELO.Common/phone/HapticUtils.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/camera/ar/Controllers.h"
#include "module/app/media-editor/decoration/DecoKinds.h"
#include "module/app/media-editor/decoration/DecoObjects.h"
#include "module/app/media-editor/decoration/EditStage.h"
#include "module/app/popup/MessageBox.h"

ENGINE_COMPONENT(DecoItemManager, "DecoItemManager", IsBooth)

using engine::SceneObject;
using DecoType = DecoModel::DecoType;
using Items = DecoItemManager::Items;

namespace {

const engine::HeldKey storedItems("DECO_ITEMS");

/// Things leave it with their objects.
struct Registry {
    Items items;

    Registry() {
        DecoItemObserver::OnDestroyDecoModel().Add(engine::Always(), [this](uint32_t object) {
            std::erase_if(items, [object](const auto& item) {
                return item->SceneObjectOnCanvas.Id() == object;
            });
        });
    }
};
engine::Global<Registry> registry;

Items ItemsOf(DecoType type) {
    Items found;
    std::ranges::copy_if(registry->items, std::back_inserter(found),
                         [type](const auto& item) { return item->Type == type; });
    return found;
}

// Stable, so things of one type stay oldest first; the types follow their enum numbers, such as
// ImageSticker (4) before TextSticker (8).
Items SortedByType() {
    Items sorted = registry->items;
    std::ranges::stable_sort(sorted, {}, [](const auto& item) { return item->Type; });
    return sorted;
}

void RemoveObject(const DecoItem& item) {
    SceneObject* object = item.SceneObjectOnCanvas.Get();
    if (!object) return;
    auto* placement = KivraAdapter::Get<IPlacementController>();
    if (item.Type == DecoType::Character && placement) placement->RemoveObjectOnPlane(*object);
    // Asked again because the placement controller has handled the object in between.
    if (item.SceneObjectOnCanvas) engine::DestroyNow(*object);
}

engine::RoutineOf<bool> Confirm(std::string key) {
    HapticUtils::Execute(true);
    return MessageBox::Ask("", Localization::Get(key), Localization::Get("COMMON_CONFIRM"),
                           Localization::Cancel());
}

}  // namespace

// --- All things ------------------------------------------------------------------------------------

Items& DecoItemManager::DecoItems() { return registry->items; }

DecoItem* DecoItemManager::Find(const SceneObject& object) {
    auto found = std::ranges::find_if(registry->items, [&object](const auto& item) {
        return item->SceneObjectOnCanvas.Id() == object.Id();
    });
    return found == registry->items.end() ? nullptr : found->get();
}

bool DecoItemManager::HasItems(DecoType type) { return !ItemsOf(type).empty(); }

void DecoItemManager::RemoveAll() {
    // The registry is emptied before the first object goes. Each destroyed object makes the
    // registry erase its item, which would otherwise change the list during this loop.
    for (const auto& item : std::exchange(registry->items, {})) RemoveObject(*item);
}

engine::RoutineOf<bool> DecoItemManager::Restore(DecoModel model) {
    // Checked first, because PutBack reads the model's numbers by index. The result is also false
    // when the type has no maker or the maker returns no object.
    DecoMaker::Make make = model.IsValid() ? DecoMaker::Find(model.Type) : nullptr;
    if (!make) co_return false;
    SceneObject* object = co_await make(model);
    if (!object) co_return false;
    DecoObjects::PutBack(*object, model);
    auto item = std::make_shared<DecoItem>(std::move(model));
    item->SceneObjectOnCanvas = object;
    registry->items.push_back(std::move(item));
    // Through this observer the item leaves the registry when the object is destroyed. It is added
    // without Notify, so a restored thing doesn't pass through AddItem and its limit.
    object->GetOrAdd<DecoItemObserver>();
    co_return true;
}

void DecoItemManager::OnCreate() {
    DecoItemObserver::OnStartDecoModel().Add(
        *this, [this](SceneObject& object, DecoType type, const std::string& thumbnail,
                      double seconds) { AddItem(object, type, thumbnail, seconds); });
    // The registry hears it first.
    DecoItems();
    DecoItemObserver::OnDestroyDecoModel().Add(*this, [this](uint32_t object) {
        // The registry has already dropped the item, but the copy in `listed_` still holds it. A
        // thing that isn't listed leaves list and choice as they are.
        bool isListed = std::ranges::any_of(listed_, [object](const auto& item) {
            return item->SceneObjectOnCanvas.Id() == object;
        });
        if (isListed) SetCurrentDecoType(type_);
    });
}

void DecoItemManager::OnDestroy() {
    // Cleared first, so that the handler for destroyed objects finds nothing listed and doesn't
    // list anew for each thing that RemoveAll destroys.
    listed_.clear();
    RemoveAll();
}

// --- What is listed --------------------------------------------------------------------------------

bool DecoItemManager::NeedUi() const {
    // The mask covers bits 0 to 3 and 8 to 11: Music to TextSticker, Trimming, Border and Volume.
    // Filter (16), Background (32), Others (240) and None (0) have no bit in it.
    constexpr int32_t withTimeline = 0x0F0F;
    return (int32_t(type_) & withTimeline) != 0;
}

void DecoItemManager::SetCurrentDecoType(DecoType type) {
    type_ = type;
    if (type == DecoType::Trimming) {
        // Trimming shows things of all types, collapsed, and leaves the choice as it was. The
        // other tools go through Select, which raises OnListed for them.
        listed_ = SortedByType();
        for (const auto& item : listed_) item->IsCollapsed = true;
        return OnListed.Raise(false);
    }
    listed_ = ItemsOf(type == DecoType::None ? DecoType::Music : type);
    for (const auto& item : listed_) item->IsCollapsed = false;
    if (listed_.empty()) return Select(nullptr, false);
    // With no tool open the first track is chosen, else the newest thing of the type.
    Select((type == DecoType::None ? listed_.front() : listed_.back()).get(), true);
}

int DecoItemManager::SelectedIndex() const {
    auto found = std::ranges::find_if(listed_, [](const auto& item) { return item->IsSelected; });
    return found == listed_.end() ? -1 : int(found - listed_.begin());
}

DecoItem* DecoItemManager::Selected() const {
    int index = SelectedIndex();
    return index < 0 ? nullptr : listed_[size_t(index)].get();
}

void DecoItemManager::Select(DecoItem* chosen, bool scrollTo) {
    // Goes over the whole registry and not just the listed things, so a choice made under another
    // tool is cleared too. Null clears all.
    for (const auto& item : registry->items) item->IsSelected = item.get() == chosen;
    OnListed.Raise(scrollTo);
}

void DecoItemManager::SelectByID(uint32_t object, bool scrollTo) {
    auto found = std::ranges::find_if(
        listed_, [object](const auto& item) { return item->SceneObjectOnCanvas.Id() == object; });
    Select(found == listed_.end() ? nullptr : found->get(), scrollTo);
}

// --- New ones --------------------------------------------------------------------------------------

void DecoItemManager::AddItem(SceneObject& object, DecoType type, const std::string& thumbnail,
                              double itemSeconds) {
    engine::Dispatcher::Start(Add(object, type, thumbnail, itemSeconds), *this);
}

// Object and text are taken by value, since the routine may wait for the user's answer long after
// the caller's references have ended.
engine::Routine DecoItemManager::Add(engine::Ref<SceneObject> object, DecoType type,
                                     std::string thumbnail, double itemSeconds) {
    const DecoKind& kind = DecoKind::Of(type);
    Items present = ItemsOf(type);
    // An object that is already registered will replace its own item and adds nothing to the
    // count, so it is let through at the limit.
    if (kind.most > 0 && int(present.size()) >= kind.most && !Find(*object)) {
        bool isOldestGone = *kind.message == 0 || co_await Confirm(kind.message);
        // The object may have been destroyed while the question was open.
        if (!object) co_return;
        if (!isOldestGone) {
            engine::Destroy(*object);
            co_return;
        }
        // `present` shares ownership of the items, so its first one can still be used here even if
        // it left the registry during the question.
        RemoveObject(*present.front());
    }
    Register(*object, type, std::move(thumbnail), itemSeconds);
}

void DecoItemManager::Register(SceneObject& object, DecoType type, std::string thumbnail,
                               double itemSeconds) {
    const DecoKind& kind = DecoKind::Of(type);
    double least = IsBooth ? kind.leastInBooth : kind.leastSeconds;
    // Short motions repeat until they fill the least time: for an image sticker of 2 s, 5 / 2
    // gives 3 runs, and in a booth 60 / 2 gives 30. Types without a least time come to 0 here and
    // are raised to 1 below.
    int32_t loops = itemSeconds > 0 ? int32_t(std::ceil(least / itemSeconds)) : 1;
    loops = std::max(loops, 1);

    auto* video = KivraAdapter::Get<IVideoController>();
    const auto* stage = Object().Get<EditStage>();
    const DecoItem* former = Find(object);
    // A changed thing keeps its former begin; a new one starts where the video stands.
    float begin = former ? former->TrimBegin : stage ? stage->Line().ShareOf(video->Time()) : 0;
    auto item = std::make_shared<DecoItem>();
    item->SetTime(begin, itemSeconds * loops, video->Duration());
    item->Type = type;
    item->SceneObjectOnCanvas = object;
    item->ContentId = object.name;
    item->LoopCount = loops;
    item->Thumbnail = std::move(thumbnail);
    // Must follow the assignment of the object, through which the motion is found.
    item->SetPlaying(video->IsPlaying());

    Items& items = registry->items;
    // For a new object `former` is null and matches no item, so it goes to the end. A changed one
    // takes its old slot and so keeps its age, which decides what goes first at the limit.
    auto place =
        std::ranges::find_if(items, [former](const auto& one) { return one.get() == former; });
    if (place == items.end()) {
        items.push_back(item);
    } else {
        *place = item;
    }
    listed_ = ItemsOf(type_ == DecoType::None ? DecoType::Music : type_);
    // One that was changed keeps its place among the others.
    bool isListed = std::ranges::count(listed_, item) > 0;
    // When the new thing belongs to another type than the listed one, the last listed thing is
    // chosen instead.
    DecoItem* last = listed_.empty() ? nullptr : listed_.back().get();
    Select(isListed ? item.get() : last, true);
}

void DecoItemManager::Delete(bool needConfirm) {
    // The question runs on its own and calls back with `false`, so what gets deleted is the thing
    // chosen at the time of the answer.
    if (needConfirm && Selected()) engine::Dispatcher::Start(AskAndDelete(), *this);
    if (needConfirm || !Selected()) return;
    RemoveObject(*Selected());
    OnChangedDecoItems.Raise();
}

engine::Routine DecoItemManager::AskAndDelete() {
    if (co_await Confirm("CC_COMMON_DELETE")) Delete(false);
}

// --- Stored ----------------------------------------------------------------------------------------

void DecoItemManager::Save() {
    engine::Json list = engine::Json::List();
    for (const auto& item : SortedByType()) {
        // Dragging changes the scene object, so its present state is fetched before writing. Just
        // the DecoModel part is stored, without selection and object.
        item->Apply();
        list.Add(engine::ToJson<DecoModel>(*item, engine::JsonStyle::Names));
    }
    NativePreference::SetString(storedItems, list.Write());
    engine::Log::Info(engine::Format("{0} things are saved", registry->items.size()));
    Toast::Show(Toast::Type::Info, "저장되었습니다.");
}

void DecoItemManager::Load() { engine::Dispatcher::Start(RestoreContents(), *this); }

engine::Routine DecoItemManager::RestoreContents() {
    Loading::LoadingScope overlay;
    // When nothing was saved, the default is an empty list and loading ends without an error.
    engine::Result<engine::Json> stored =
        engine::Json::Parse(NativePreference::GetString(storedItems, "[]"));
    if (!stored || !stored->IsList()) {
        engine::Log::Error("The saved things can't be read");
        co_return;
    }
    std::vector<DecoModel> models;
    for (const engine::Json& one : *stored) {
        models.push_back(engine::FromJson<DecoModel>(one, engine::JsonStyle::Names));
    }
    // What comes later lies on top.
    constexpr std::array order{DecoType::ImageSticker, DecoType::Character, DecoType::TextSticker,
                               DecoType::Music};
    // One pass for each type; within a type the stored order stays. Records of other types are
    // passed over, and a record that Restore refuses doesn't stop the rest.
    for (DecoType type : order) {
        for (const DecoModel& model : models) {
            if (model.Type == type) co_await Restore(model);
        }
    }
    // Restore leaves `listed_` alone, so the list is built once at the end.
    SetCurrentDecoType(DecoType::None);
}
