/*
 * Writes a number of coins into a label, 12 as "X 12".
 */
#include "module/app/minigame/screen/UICoin.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(MiniGame::UICoin, "MiniGame.UICoin", numberText)

void MiniGame::UICoin::SetNumber(int number) { numberText->text = "X " + std::to_string(number); }
