#pragma once

namespace QuveloWorld {

/// The user sees the own face, as the avatar takes a picture of itself.
bool IsSelfView();

}  // namespace QuveloWorld
