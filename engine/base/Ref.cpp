/*
 * Keeps the table through which references learn whether their object still lives. A Tracked takes
 * a slot and a fresh id when constructed, and a Ref finds it only while the slot carries that id.
 * EndRefs empties the slot for reuse, and LetGo deletes an asset with its last hold. The shared
 * state has no lock.
 */
#include "engine/base/Ref.h"

#include <cxxabi.h>
#include <sys/mman.h>

#include <cstdlib>
#include <memory>
#include <vector>

namespace engine {

namespace {

constexpr size_t maxObjects = size_t(1) << 26;
detail::Slot noObject[1] = {};
std::vector<uint32_t>* freeSlots = nullptr;
// Slot 0 is never handed out: a Ref that was never set looks there with id 0 and finds null.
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
    // With slot 5 passing from id 9 to id 12, an old Ref still asks for 9 and gets null.
    place.id = ++lastId;
    detail::slots[place.slot] = {object, place.id};
    return place;
}

std::string NameOf(const std::type_info& type) {
    int status = 0;
    std::unique_ptr<char, decltype(&std::free)> name(
        abi::__cxa_demangle(type.name(), nullptr, nullptr, &status), &std::free);
    return name ? name.get() : type.name();
}

}  // namespace

namespace detail {

constinit Slot* slots = noObject;

void ThrowMissing(uint32_t id, const std::type_info& type) { throw MissingObject(id, type); }

void Hold(Tracked& asset) { ++static_cast<Asset&>(asset).holds_; }

void LetGo(Tracked& asset) {
    auto& held = static_cast<Asset&>(asset);
    if (--held.holds_ > 0) return;
    // Before the delete, so the derived override still runs and references still find the asset.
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
        // Taken off first, because End may make another Global, which this loop then ends too.
        globals->pop_back();
        youngest->End();
    }
}

}  // namespace detail

MissingObject::MissingObject(uint32_t id, const std::type_info& type)
    : std::logic_error("a `" + NameOf(type) +
                       (id == 0 ? "` was used that was never set" : "` was used that is gone")) {}

Tracked::Tracked() : place_(TakePlace(this)) {}

Tracked::~Tracked() { EndRefs(); }

void Tracked::EndRefs() {
    // Stops the destructor after an earlier EndRefs; freeing the slot twice would give it to two
    // objects.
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
