/*
 * Accepts the Unicode categories Mn and Me, nonspacing and enclosing marks; spacing marks (Mc)
 * don't count.
 */
#include "engine/base/Letter.h"

#include <unicode/uchar.h>

bool engine::IsMark(char32_t letter) {
    return (U_GET_GC_MASK(UChar32(letter)) & (U_GC_MN_MASK | U_GC_ME_MASK)) != 0;
}
