// Content for one test, also in other folders: a few sources, packed as the build does it.
#pragma once

#include <fstream>
#include <initializer_list>
#include <string>
#include <utility>

#include "engine/content/Content.h"
#include "engine/content/Packer.h"
#include "engine/scene/Workers.h"
#include "engine/scene/World.h"
#include "engine/system/Files.h"
#include "engine/system/WebRequest.h"

namespace engine {

class SmallContent {
public:
    using File = std::pair<std::string, std::string>;

    /// {"resources/Tank.template.json", "{...}"}, ... Throws when they can't be packed.
    SmallContent(std::initializer_list<File> files = {}) {
        for (const File& file : files)
            Write(file.first, file.second);
        if (const PackReport report = Pack(); !report.errors.empty()) throw Error(report.errors.front());
        UseContentFolder(Folder("packed"));
        UseProfileFolder(Folder("profile"));
    }
    ~SmallContent() {
        UseContentFolder("");
        UseProfileFolder("");
    }

    void Write(const std::string& file, const std::string& text) {
        const std::string path = Folder("content/" + file);
        MakeFolder(path.substr(0, path.rfind('/')));
        std::ofstream(path) << text;  // not WriteFile, which waits for the disk
    }
    void Delete(const std::string& file) { DeleteFile(Folder("content/" + file)); }
    PackReport Pack(int processes = 1) {
        return PackContent({Folder("content"), Folder("packed"), Folder("work"), "Android", processes});
    }
    std::string Folder(const std::string& name) const { return JoinPath(folder.Path(), name); }

private:
    TemporaryFolder folder;
};

/// Steps the world until the task has ended, and gives its result.
template <class T>
T WaitFor(const Task<T>& task) {
    for (int frame = 0; !task.IsDone() && frame < 1000; ++frame) {
        WaitForWorkers();
        WaitForWeb(10);
        World::Current().Step(0.01);
    }
    return task.Result();
}

}  // namespace engine
