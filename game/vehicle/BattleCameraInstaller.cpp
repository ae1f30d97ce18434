/*
 * Does nothing with the container: a call leaves it as it was.
 */
#include "game/vehicle/BattleCameraInstaller.h"

void InstallBattleCamera(engine::Container&) {}
