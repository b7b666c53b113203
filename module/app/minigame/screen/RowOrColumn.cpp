/*
 * Turns the layout whenever UprightLook::IsUpright gives another answer for this object, by
 * setting the inherited `vertical`.
 */
#include "module/app/minigame/screen/RowOrColumn.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.GUI/screen/UprightLook.h"

ENGINE_COMPONENT(MiniGame::RowOrColumn, "MiniGame.RowOrColumn")

void MiniGame::RowOrColumn::OnCreate() {
    engine::Watch(
        *this, [this] { return UprightLook::IsUpright(Object()); },
        [this](bool isUpright) { vertical = isUpright; });
}
