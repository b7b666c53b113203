// Precompiled for every test.
#include "cmake/Standard.h"
// They name keys by plain texts, as users' disks do: so a changed one fails here, too.
#define ENGINE_PLAIN_KEYS

#include <gtest/gtest.h>
