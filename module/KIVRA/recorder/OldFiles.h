#pragma once

namespace KIVRA {

/// Once a day: pictures and films on their way elsewhere that have lain there for more than a day, here and where others
/// read them. For moments when nobody edits any.
void DeleteOldFiles();

}  // namespace KIVRA
