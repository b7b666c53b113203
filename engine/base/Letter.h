#pragma once

namespace engine {

/// Whether it stands on the letter before it and takes no place of its own, as accents and the vowels of many scripts.
bool IsMark(char32_t letter);

}  // namespace engine
