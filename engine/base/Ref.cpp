#include "engine/base/Ref.h"

#include <sys/mman.h>

#include <vector>

namespace engine {

namespace {

constexpr size_t maxObjects = size_t(1) << 26;
detail::Slot noObject[1] = {};
std::vector<uint32_t>* freeSlots = nullptr;
uint32_t usedSlots = 1;
uint32_t lastId = 0;
std::vector<detail::GlobalBase*>* globals = nullptr;

/// Address space only: the system gives memory to the pages that are written.
void ReserveSlots() {
    void* memory = mmap(nullptr, maxObjects * sizeof(detail::Slot), PROT_READ | PROT_WRITE,
                        MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
    if (memory == MAP_FAILED) throw std::bad_alloc();
    detail::slots = static_cast<detail::Slot*>(memory);
    freeSlots = new std::vector<uint32_t>();
}

detail::Place TakePlace(Tracked* object) {
    if (!freeSlots) ReserveSlots();
    detail::Place place;
    if (!freeSlots->empty()) {
        place.slot = freeSlots->back();
        freeSlots->pop_back();
    } else if (usedSlots < maxObjects) {
        place.slot = usedSlots++;
    } else {
        throw std::bad_alloc();
    }
    place.id = ++lastId;
    detail::slots[place.slot] = {object, place.id};
    return place;
}

}  // namespace

namespace detail {

constinit Slot* slots = noObject;

void ThrowMissing(uint32_t id) { throw MissingObject(id); }

void Hold(Tracked& asset) { ++static_cast<Asset&>(asset).holds_; }

void LetGo(Tracked& asset) {
    auto& held = static_cast<Asset&>(asset);
    if (--held.holds_ > 0) return;
    held.OnEnd();
    delete &held;
}

void GlobalBase::Begin() {
    if (!globals) globals = new std::vector<GlobalBase*>();
    globals->push_back(this);
}

void EndGlobals() {
    while (globals && !globals->empty()) {
        GlobalBase* youngest = globals->back();
        globals->pop_back();
        youngest->End();
    }
}

}  // namespace detail

MissingObject::MissingObject(uint32_t id)
    : std::logic_error(id == 0 ? "a reference was used that was never set"
                               : "a reference was used whose object is gone") {}

Tracked::Tracked() : place_(TakePlace(this)) {}

Tracked::~Tracked() { EndRefs(); }

void Tracked::EndRefs() {
    if (place_.Find() != this) return;
    detail::slots[place_.slot].object = nullptr;
    freeSlots->push_back(place_.slot);
}

void Tracked::Renew() {
    EndRefs();
    place_ = TakePlace(this);
}

const Tracked& Always() {
    static Global<Scope> always;
    return *always;
}

}  // namespace engine
