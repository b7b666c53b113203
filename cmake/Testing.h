// Precompiled for every test.
#include "cmake/Standard.h"

#include <gtest/gtest.h>
