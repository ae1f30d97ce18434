#pragma once

#include <map>
#include <memory>
#include <string>

#include "game/weapons/ShellPool.h"

/// One pool for each shell template that a battle uses.
class ShellPoolManager {
public:
    explicit ShellPoolManager(ShellPool::Factory& shellPoolFactory) : shellPoolFactory(shellPoolFactory) {}
    /// The pools make their shells in this scene's scope, so they end with it.
    ~ShellPoolManager() { ClearAllPools(); }

    /// See ShellPool::FromPool.
    engine::Task<engine::Handle<Shell>> GetShell(std::string_view name, engine::Vector3 position,
                                                 engine::Quaternion rotation);
    static void ReturnToPool(Shell& shell);

    /// Starts loading the main gun's shell, so that the first shot does not wait for it.
    void PreloadShells();
    static void ClearAllPools() { pools.clear(); }

private:
    static constexpr std::string_view preloadedShells[] = {"Shell_1"};

    ShellPool& PoolOf(std::string_view name);

    static std::map<std::string, std::unique_ptr<ShellPool>, std::less<>> pools;
    ShellPool::Factory& shellPoolFactory;
};
