// Turns a sound recipe into a WAV file, to listen to it: hear RECIPE.sound OUT.wav
#include <cstdio>

#include "engine/base/Bytes.h"
#include "engine/recipes/SoundRecipe.h"
#include "engine/system/Files.h"

using namespace engine;

int main(int count, char** arguments) {
    if (count != 3) {
        std::fprintf(stderr, "hear RECIPE.sound OUT.wav\n");
        return 2;
    }
    try {
        const std::string recipe = arguments[1];
        const std::string folder = recipe.substr(0, recipe.rfind('/') + 1);
        // "/" stands for the content folder, in which the recipe is.
        const std::string content = recipe.substr(0, recipe.rfind("content/") + 7);
        const Wave wave = BuildSound(ReadFile(recipe), [&](std::string_view name) {
            return ReadFile((name.starts_with("/") ? content : folder) + std::string(name));
        });
        const std::vector<std::byte> file = EncodeWav(wave);
        WriteFile(arguments[2], AsText(file));
        std::printf("%.2f s, %d channels\n", wave.Seconds(), wave.channels);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s: %s\n", arguments[1], error.what());
        return 1;
    }
    return 0;
}
