// Turns a recipe into WAV files, to listen to them: hear RECIPE.sound OUT.wav writes all its takes one after the other,
// and hear RECIPE.speech|sounds FOLDER a file for each line or sound.
#include <cstdio>

#include "engine/base/Bytes.h"
#include "engine/recipes/SoundRecipe.h"
#include "engine/recipes/SpeechRecipe.h"
#include "engine/system/Files.h"

using namespace engine;

static void Save(const std::string& path, const Wave& wave) {
    const std::vector<std::byte> file = EncodeWav(wave);
    WriteFile(path, AsText(file));
    std::printf("%s: %.2f s\n", path.c_str(), wave.Seconds());
}

int main(int count, char** arguments) {
    if (count != 3) {
        std::fprintf(stderr, "hear RECIPE.sound OUT.wav\nhear RECIPE.speech|sounds FOLDER\n");
        return 2;
    }
    try {
        const std::string recipe = arguments[1], out = arguments[2];
        const std::string folder = recipe.substr(0, recipe.rfind('/') + 1);
        // "/" stands for the content folder, in which the recipe is.
        const std::string content = recipe.substr(0, recipe.rfind("content/") + 7);
        const auto include = [&](std::string_view name) {
            return ReadFile((name.starts_with("/") ? content : folder) + std::string(name));
        };
        const std::string text = ReadFile(recipe);
        if (!recipe.ends_with(".sound")) {
            for (const auto& [name, wave] :
                 recipe.ends_with(".speech") ? BuildSpeech(text) : BuildBank(text, include))
                Save(out + "/" + name + ".wav", wave);
            return 0;
        }
        const std::vector<Wave> takes = BuildTakes(text, include);
        Wave wave{takes[0].rate, takes[0].channels, {}};
        for (const Wave& take : takes)
            wave.samples.insert(wave.samples.end(), take.samples.begin(), take.samples.end());
        Save(out, wave);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s: %s\n", arguments[1], error.what());
        return 1;
    }
    return 0;
}
