/*
 * Registers the factory of shell pools and the manager that takes it in its constructor.
 */
#include "game/weapons/Bindings.h"

#include "engine/services/Container.h"
#include "game/weapons/ShellPool.h"
#include "game/weapons/ShellPoolManager.h"

using engine::Container;

void BindShells(Container& c) {
    c.Bind<ShellPool::Factory>();
    c.Bind<ShellPoolManager>();
}
