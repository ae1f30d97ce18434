// Packs content/ for the game. The build runs it: pack SOURCE OUTPUT WORK [DEPFILE TARGET]
#include <cstdio>
#include <fstream>
#include <string>
#include <thread>

#include "engine/content/Packer.h"

namespace {

std::string EscapeForMake(std::string_view path) {
    std::string escaped;
    for (const char c : path) {
        if (c == ' ' || c == '#') escaped += '\\';
        if (c == '$') escaped += '$';
        escaped += c;
    }
    return escaped;
}

}  // namespace

int main(int count, char** arguments) {
    // The count includes the program's name, so DEPFILE and TARGET come both or not at all.
    if (count != 4 && count != 6) {
        std::fprintf(stderr, "pack SOURCE OUTPUT WORK [DEPFILE TARGET]\n");
        return 2;
    }
    engine::PackReport report;
    try {
        const int processes = static_cast<int>(std::thread::hardware_concurrency());
        report = engine::PackContent({arguments[1], arguments[2], arguments[3], "Android", processes});
    } catch (const std::exception& error) {
        // An exception joins the errors of the report, so that both kinds are printed and return 1
        // in the same place.
        report.errors.emplace_back(error.what());
    }
    for (const std::string& error : report.errors)
        std::fprintf(stderr, "%s\n", error.c_str());
    if (!report.errors.empty()) return 1;

    std::printf("%d assets, %d repacked\n", report.assets, report.packed);
    if (count == 6) {
        // Written only after success. The rule names the target and then each input on a continued
        // line, so the build packs again when one of them changes.
        std::ofstream dependencies(arguments[4]);
        dependencies << EscapeForMake(arguments[5]) << ":";
        for (const std::string& input : report.inputs)
            dependencies << " \\\n " << EscapeForMake(input);
        dependencies << "\n";
    }
    return 0;
}
