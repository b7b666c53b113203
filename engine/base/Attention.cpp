/*
 * Tells the real time since Called last ran, counted from 0 before that.
 */
#include "engine/base/Attention.h"

#include <atomic>

#include "engine/base/Time.h"

namespace engine {

namespace {
std::atomic<double> last = 0;
}

void Attention::Called() { last = Time::Real(); }

double Attention::Rest() { return Time::Real() - last; }

}  // namespace engine
