#pragma once

/// What the media editor lays over and behind pictures: stickers, one of which beats, and backgrounds.
void MakeStickers();
