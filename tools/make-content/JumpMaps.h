#pragma once

/// The maps with the tower and with the practice courses, and what moves there.
void MakeJumpMaps();
