// Precompiled for the folders that live on the messages of the world and party servers.
#include "cmake/Standard.h"
#include "module/app/world-protocol/qw.pb.h"
