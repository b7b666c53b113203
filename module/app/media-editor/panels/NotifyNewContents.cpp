/*
 * Marks a popup's button when the catalogue holds contents that started after the user last opened
 * that popup. Each button checks once when it is created, and a mark it shows is also put into a
 * list shared by all buttons of that type. Opening the popup records the present time and destroys
 * the marks in that list, so later checks compare with the new date.
 */
#include "module/app/media-editor/panels/NotifyNewContents.h"

#include <algorithm>
#include <map>
#include <utility>
#include <vector>

#include "engine/base/Enum.h"
#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "module/QUVELO.Common/settings/DateTimeUtils.h"
#include "module/app/camera/booth/ContentsUtils.h"

ENGINE_COMPONENT(NotifyNewContents, "NotifyNewContents", newIcon, decoType, iconOffset)
ENGINE_COMPONENT(NewContentsCountIcon, "NewContentsCountIcon", count)

using DecoType = DecoModel::DecoType;

namespace {

// Marks may be destroyed elsewhere while they are listed here, so each has to be tested before
// use.
engine::Global<std::map<DecoType, std::vector<engine::Ref<engine::SceneObject>>>> marks;

/// How many came since the user last looked, counted only where the mark tells it. None: nothing is new.
engine::RoutineOf<std::optional<int>> CountNew(DecoType type) {
    // He may look while the catalogue is on its way.
    auto lastSeen = [type] { return DateTimeUtils::GetRecordDate(engine::EnumName(type)); };
    if (type == DecoType::Character) {
        auto booths =
            co_await ContentsUtils::AllBoothContents(QuveloBoothContentVisibility::ARCamera);
        // The date is read here, after the wait, and once for the whole count. A visit during the
        // loading is thus taken into account.
        auto count = std::ranges::count_if(booths, [seen = lastSeen()](const auto& booth) {
            return booth->CanUseCamera() && booth->content && booth->content->startDate > seen;
        });
        // Characters give their number, or nothing at all for 0, since 0 would ask for a mark
        // without a number.
        co_return count > 0 ? std::optional(int(count)) : std::nullopt;
    }
    std::string keyword = NotifyNewContents::KeywordOf(type);
    // Types without a keyword are not searched for and get no mark.
    if (keyword.empty()) co_return std::nullopt;
    auto contents = co_await ContentsUtils::FindContents(keyword);
    bool isNew = std::ranges::any_of(
        contents, [seen = lastSeen()](const auto& content) { return content->startDate > seen; });
    // Here 0 means that something is new but isn't counted: Show makes the mark and leaves its
    // number alone.
    co_return isNew ? std::optional(0) : std::nullopt;
}

}  // namespace

std::string NotifyNewContents::KeywordOf(DecoType type) {
    switch (type) {
        case DecoType::Music: return "music";
        case DecoType::ImageSticker: return "sticker";
        case DecoType::Filter: return "LUT";
        case DecoType::Background: return "BoothBackground";
        default: return "";
    }
}

void NotifyNewContents::OnCreate() { engine::Dispatcher::Start(Check(*this), *this); }

engine::Routine NotifyNewContents::Check(engine::Ref<NotifyNewContents> self) {
    auto count = co_await CountNew(self->decoType);
    if (count) self->Show(*count);
}

void NotifyNewContents::Show(int count) {
    // Without a template there is no mark, and nothing is listed.
    if (!newIcon) return;
    engine::SceneObject& mark = engine::Instantiate(*newIcon, &Object());
    mark.name = engine::EnumName(decoType);
    engine::UiRect::Of(mark).SetPosition(iconOffset);
    auto* number = mark.Get<NewContentsCountIcon>();
    if (count > 0 && number) number->SetCount(count);
    (*marks)[decoType].push_back(mark);
}

void NotifyNewContents::WriteCurrentTime(DecoType type) {
    // The date is written first, so a check that reads it from now on finds only what starts
    // later.
    DateTimeUtils::RecordDate(engine::EnumName(type));
    // The list is taken out and left empty before its marks are destroyed, so none is handled
    // twice.
    for (const auto& mark : std::exchange((*marks)[type], {})) {
        if (mark) engine::Destroy(*mark);
    }
}

void NewContentsCountIcon::SetCount(int value) {
    constexpr int most = 99;
    constexpr float margin = 20;
    // 99 is written as it is, 100 becomes "99+". The width is set afterwards, as it follows from
    // the text.
    count->text = value > most ? engine::Format("{0}+", most) : engine::Format("{0}", value);
    engine::UiRect::Of(Object()).SetWidth(count->PreferredSize().x + margin);
}
