#pragma once

#include <cstdlib>
#include <filesystem>
#include <string>

#include "engine/system/Files.h"

/// The goals are for a machine that has drawn the game before. Without a GPU, the first time takes a second or two more, and
/// memory, to compile the shaders. So that a first run measures the same as others, this does all that unmeasured before, with a
/// shader cache of this run's own: three times, since a program that ends loses the shaders that Mesa hasn't written yet.
inline void CompileShaders() {
    constexpr const char* kCache = "MESA_SHADER_CACHE_DIR";
    if (std::getenv(kCache)) return;  // done, or this is the unmeasured run
    static const engine::TemporaryFolder cache;
    setenv(kCache, cache.Path().c_str(), /*overwrite*/ 1);
    const std::string self = std::filesystem::read_symlink("/proc/self/exe");
    std::system(
        (self + " --benchmark_filter='FirstStart|Drawn' --benchmark_repetitions=3 >/dev/null").c_str());
}
