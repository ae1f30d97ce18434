// Turns the sources in content/ into the files that the game reads. The build runs it through tools/pack;
// tests pack small sources of their own.
#pragma once

#include <string>
#include <vector>

namespace engine {

struct PackOptions {
    std::string source;  // content/
    /// What comes out: "resources", and for the platform's folder "Android" its bundles, their manifest
    /// bundle "Android" and their sizes "Android.json". Files of bundles that are gone are deleted there.
    std::string output;
    std::string work;  // the cache for incremental packing
    std::string platform = "Android";
    int processes = 1;
};

struct PackReport {
    /// `file:line: problem`. With any of them nothing was written to the output.
    std::vector<std::string> errors;
    std::vector<std::string> inputs;  // files and folders that the output depends on
    int assets = 0, packed = 0;       // all, and those that had to be packed again
};

PackReport PackContent(const PackOptions& options);

}  // namespace engine
