/*
 * Keeps the current test in one variable; each filter puts its own there and restores the
 * previous, so filters must nest.
 */
#include "engine/assets/TypeFilter.h"

#include <utility>

namespace engine {

namespace {
TypeFilter::Test present = nullptr;
}  // namespace

TypeFilter::TypeFilter(Test passes) : outer_(std::exchange(present, passes)) {}
TypeFilter::~TypeFilter() { present = outer_; }

bool TypeFilter::Passes(const std::type_info& type, const Tracked* thing) {
    return !present || present(type, thing);
}

}  // namespace engine
