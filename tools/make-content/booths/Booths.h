#pragma once

/// Small stages for pictures and clips of avatars: `booths/`.
void MakeBooths();
