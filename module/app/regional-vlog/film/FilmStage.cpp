/*
 * Keeps a film's time and decides which of its items are seen. Each frame OnFrame first checks
 * whether all that is in view is ready, then moves the time on by Next, and Show passes the result
 * to the items. Seeking, playing and waiting go through Show as well, so its isSeen_ marks stay in
 * step with the time. For recording, GoTo switches the camera off and sets single moments, Draw
 * renders them on demand, and Record hands both, with the sounds, to KIVRA::Shoot.
 */
#include "module/app/regional-vlog/film/FilmStage.h"

#include <algorithm>
#include <cmath>

#include "engine/assets/Resources.h"
#include "engine/base/Record.h"
#include "engine/scene/Template.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Mask.h"
#include "module/KIVRA/recorder/Film.h"
#include "module/QUVELO.API/catalogue/ShellQuestion.h"

ENGINE_COMPONENT(QuveloHesparo::FilmStage, "QuveloHesparo.FilmStage", eye, canvas)
ENGINE_RECORD(QuveloHesparo::FilmItem)

namespace QuveloHesparo {

namespace {

/// Takes its film along.
class FilmOwner : public engine::Component {
public:
    engine::Ref<FilmStage> film;
    void OnDestroy() override {
        // The film may have ended before its owner.
        if (film) engine::Destroy(film->Object());
    }
};

/// Films stand beside each other, where nobody else looks.
engine::Global<int> filmCount;

}  // namespace

// --- Times -----------------------------------------------------------------------------------------

bool FilmTime::Has(double seconds) const {
    // Compared in whole milliseconds with both ends included: an item until 5000 is there at 5.0 s
    // but not at 5.001 s. Two items that touch therefore share one millisecond.
    auto now = int32_t(std::lround(seconds * 1000));
    return now >= on && now <= off;
}
double FilmTime::Inside(double seconds) const { return seconds - (on - start) / 1000.0; }

// Works on a copy, with `by` counted from this time and not from the last step. In a film of 7000
// the shortest item is 400. The inner max calls keep each clamp's upper bound from falling below
// its lower one.
FilmTime FilmTime::Dragged(Drag drag, int32_t by, int32_t length) const {
    // So wide that a finger finds it again.
    int32_t shortest = length * 40 / 700;
    FilmTime moved = *this;
    if (drag == Drag::End) {
        moved.off = std::clamp(off + by, on + shortest, std::max(length, on + shortest));
    } else if (drag == Drag::Begin) {
        by = std::clamp(by, -std::min(start, on), std::max(off - shortest - on, 0));
        // Start moves along with on, so what remains in view keeps its moment in the film. Hence
        // it can't go further back than start allows: with on 2000 and start 500, -1000 becomes
        // -500.
        moved.on += by;
        moved.start += by;
    } else {
        by = std::clamp(by, -on, std::max(length - shortest - on, 0));
        moved.on += by;
        // Pushed against the film's end an item gets shorter: 2000 to 5000 moved by 3000 becomes
        // 5000 to 7000.
        moved.off = std::min(off + by, length);
    }
    return moved;
}

// --- Items -----------------------------------------------------------------------------------------

FilmStage& FilmItem::Film() const { return *Object().GetAbove<FilmStage>(); }

engine::Answer<> FilmItem::ShowAt(double inside) {
    // For items that are right as soon as they are told; those that need longer override this and
    // answer later.
    OnShow(inside, false);
    return {engine::Nothing{}};
}

FilmItem::Mover FilmItem::MoveFromHere() {
    engine::UiRect& rect = engine::UiRect::Of(Object());
    // The units count from where the gesture began, not from the last call. The rectangle is held
    // by reference, so the mover must not be used after its item has ended.
    return [&rect, before = rect.Position()](engine::Vector2 units, engine::Vector2 /*shares*/) {
        rect.SetPosition(before + units);
    };
}
FilmItem::Scaler FilmItem::ScaleFromHere() {
    engine::UiRect& rect = engine::UiRect::Of(Object());
    return [&rect, before = rect.Size()](float ratio) { rect.SetSize(before * ratio); };
}
void FilmItem::Turn(float degrees) {
    Object().SetLocalAngles({0, 0, Object().LocalAngles().z + degrees});
}

FilmStage& FilmStage::Create(engine::SceneObject& owner) {
    auto content = engine::Resources::Load<engine::Template>("regional/Film");
    auto& object = engine::Instantiate(*content);
    constexpr float apart = 100;
    // The count only goes up, so a new film doesn't get the place of an earlier one.
    object.SetPosition({apart * float(++*filmCount), -5000, 0});
    auto& film = *object.Get<FilmStage>();
    owner.Add<FilmOwner>([&film](FilmOwner& added) { added.film = film; });
    return film;
}

void FilmStage::OnCreate() { SetUpright(true); }

void FilmStage::SetUpright(bool isUpright) {
    auto target = isUpright ? engine::Make<engine::RenderTarget>(632, 1124)
                            : engine::Make<engine::RenderTarget>(748, 420);
    eye->target = std::move(target);
    // The canvas has to be fitted again once the camera has a target of another size.
    canvas->Get<engine::Canvas>()->Fit();
}
engine::Vector2 FilmStage::Size() const {
    return {float(eye->target->Width()), float(eye->target->Height())};
}

engine::SceneObject& FilmStage::NewObject(Layer layer) {
    // The layer's number is the index of the canvas's child, so the template needs one child per
    // layer, in the order of the enum.
    auto& object = engine::SceneObject::Create("Item", canvas->Child(size_t(layer)));
    engine::UiRect::Of(object).Fill();
    // Unseen until Show finds it both in its time and ready.
    object.Add<engine::Fade>().alpha = 0;
    return object;
}

void FilmStage::Take(Layer layer, FilmItem& item) {
    items_[size_t(layer)].emplace_back(item);
    Show(false);
}

std::vector<FilmItem*> FilmStage::Items(Layer layer) const {
    std::vector<FilmItem*> items;
    for (const auto& item : items_[size_t(layer)])
        if (item) items.push_back(item.Get());
    return items;
}
std::vector<FilmItem*> FilmStage::Items() const {
    std::vector<FilmItem*> items;
    for (size_t layer = 0; layer < LayerCount; ++layer)
        for (FilmItem* item : Items(Layer(layer))) items.push_back(item);
    return items;
}

// --- Its time --------------------------------------------------------------------------------------

int32_t FilmStage::Length() const {
    int32_t length = 0;
    // The latest end counts, whatever the order or the gaps; without a background the length is 0.
    for (const FilmItem* item : Items(Layer::Background)) length = std::max(length, item->time.off);
    return length;
}

void FilmStage::SetPlaying(bool isPlaying) {
    // Comes before the early return, because GoTo may have switched the camera off while the film
    // stood still anyway.
    eye->SetEnabled(true);
    if (std::exchange(isPlaying_, isPlaying) == isPlaying) return;
    Show(true);
    moved.Raise();
}

void FilmStage::Seek(double seconds) {
    eye->SetEnabled(true);
    time_ = std::clamp(seconds, 0.0, Duration());
    Show(true);
    moved.Raise();
}

/// A video in view keeps the time; else the frames do.
double FilmStage::Next() const {
    for (const FilmItem* item : Items(Layer::Background)) {
        auto clock = item->IsSeen() ? item->Clock() : std::nullopt;
        // The clock runs in the video's own time: 1.2 s with on 2000 and start 500 is the film's
        // 2.7 s. The max keeps the film from stepping back when the clock lags.
        if (clock) return std::max(time_, *clock + (item->time.on - item->time.start) / 1000.0);
    }
    return time_ + double(engine::Time::Delta());
}

void FilmStage::Wait(bool isWaiting) {
    if (std::exchange(isWaiting_, isWaiting) == isWaiting) return;
    Show(true);
    moved.Raise();
}

void FilmStage::OnFrame() {
    // Decided before the time moves, so the film stops at the moment where something is missing
    // instead of running past it.
    Wait(isPlaying_ && !IsReady());
    if (isPlaying_ && !isWaiting_) {
        time_ = Next();
        if (time_ >= Duration()) {
            // Set before Seek, so the items learn there whether they go on playing. The event
            // below is raised at each end, even when the film doesn't start over.
            isPlaying_ = loops;
            Seek(0);
            looped.Raise();
        }
        moved.Raise();
    }
    Show(false);
}

// Brings each item's object, opacity and isSeen_ in line with the time. An item is told when it
// comes into view and when it leaves; with `isNews` those that stay in view are told again.
void FilmStage::Show(bool isNews) {
    // Where two parts of the background meet, the later one is seen.
    const FilmItem* part = nullptr;
    auto parts = Items(Layer::Background);
    for (const FilmItem* each : parts)
        if (each->time.Has(time_)) part = each;
    for (FilmItem* item : Items()) {
        bool isSeen = item->time.Has(time_) &&
                      (item == part || std::ranges::find(parts, item) == parts.end());
        bool isReady = item->IsReady();
        // Switched off it would never get ready.
        bool isOn = isSeen || !isReady;
        if (item->Object().Active() != isOn) item->Object().SetActive(isOn);
        item->Object().Get<engine::Fade>()->alpha = isSeen && isReady ? 1 : 0;
        // Its isSeen_ stays as it was, so an item that gets ready in the middle of its time still
        // counts as coming and is told the right moment.
        if (!isReady) continue;
        bool hasCome = isSeen && !item->isSeen_;
        bool hasGone = !isSeen && item->isSeen_;
        item->isSeen_ = isSeen;
        if (hasCome || (isSeen && isNews)) {
            item->OnShow(item->time.Inside(time_), isPlaying_ && !isWaiting_);
        }
        if (hasGone) item->OnHide();
    }
}

engine::RoutineOf<engine::Result<>> FilmStage::ShowAll(std::vector<engine::Answer<>> answers) {
    // Awaited one after the other; the first error ends it. The answers are taken by value, so
    // they live as long as the routine.
    for (auto& answer : answers) {
        auto shown = co_await answer;
        if (!shown) co_return shown.Error();
    }
    co_return engine::Nothing{};
}

engine::Answer<> FilmStage::GoTo(double seconds) {
    eye->SetEnabled(false);
    isPlaying_ = false;
    time_ = seconds;
    // Comes first, as it settles which items are seen; the loop below asks just those.
    Show(false);
    std::vector<engine::Answer<>> answers;
    for (FilmItem* item : Items()) {
        if (!item->IsSeen()) continue;
        engine::Answer<> shown = item->ShowAt(item->time.Inside(seconds));
        // What is done already needn't be waited for, but an error that is there at once is kept
        // and passed on.
        if (!shown.Ready() || !shown.Get()) answers.push_back(std::move(shown));
    }
    if (answers.empty()) return {engine::Nothing{}};
    // Nearly always it is the background alone. A routine around it would take a frame more, each time.
    return answers.size() == 1 ? answers[0] : AnswerOf(ShowAll(std::move(answers)));
}

// --- A file of it ----------------------------------------------------------------------------------

/// What is in view now, or at all once it is recorded.
bool FilmStage::IsReady() const {
    return std::ranges::all_of(Items(), [this](const FilmItem* item) {
        return !item->time.Has(time_) || item->IsReady();
    });
}

bool FilmStage::IsComplete() const { return std::ranges::all_of(Items(), &FilmItem::IsComplete); }

bool FilmStage::HasSound() const {
    return std::ranges::any_of(Items(),
                               [](const FilmItem* item) { return !item->Sounds().empty(); });
}

engine::RenderTarget* FilmStage::Draw() {
    // Before the camera draws, so a film shown within this one has a fresh picture.
    for (FilmItem* item : Items())
        if (item->IsSeen()) item->OnDraw();
    eye->DrawNow();
    return eye->target.Get();
}

engine::RoutineOf<engine::Result<std::filesystem::path>> FilmStage::Record(Recording recording) {
    // The stage may end while the routine waits, so it is held weakly and looked at again after
    // each wait.
    engine::Ref<FilmStage> self(*this);
    constexpr double patience = 30;
    double end = engine::Time::Real() + patience;
    auto isReady = [self] { return !self || self->IsComplete(); };
    co_await engine::Until([&] { return isReady() || engine::Time::Real() > end; });
    // A stage that has ended also stops the wait above, hence the first check.
    if (!self || !isReady()) co_return engine::Error{"a part of the film isn't ready"};

    KIVRA::Film film{.file = std::move(recording.file),
                     .width = int(Size().x),
                     .height = int(Size().y),
                     .seconds = Duration(),
                     .progress = std::move(recording.progress)};
    for (const FilmItem* item : Items())
        for (engine::SoundTrack& track : item->Sounds()) film.tracks.push_back(std::move(track));
    film.showAt = [self](double second) -> engine::Answer<> {
        return self ? self->ShowAt(second) : engine::Answer<>(engine::Error::Cancelled());
    };
    film.picture = [self] { return self ? self->Draw() : nullptr; };
    auto made = co_await KIVRA::Shoot(std::move(film));
    // Back to the beginning whether it worked or not; Seek also switches the camera on again.
    if (self) Seek(0);
    co_return made;
}

}  // namespace QuveloHesparo
