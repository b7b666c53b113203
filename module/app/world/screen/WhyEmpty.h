#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace QuveloWorld {

/// How far the service is with what a list shows.
enum class Arrival : uint8_t { Waits, HasCome, HasFailed };

/// What a list without items says; `nothingKey` when there really are none.
std::string WhyEmpty(Arrival arrival, std::string_view nothingKey);

}  // namespace QuveloWorld
