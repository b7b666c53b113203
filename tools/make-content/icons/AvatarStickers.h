#pragma once

/// What stickers are made of, and some that are ready: `streaming/stickers/`.
void MakeAvatarStickers();
