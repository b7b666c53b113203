#pragma once

/// Writes what items and fun actions look like in lists: "Item/bubbles.png".
void MakeItemPictures();
