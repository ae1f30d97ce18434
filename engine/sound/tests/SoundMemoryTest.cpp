// A frame in which many sources play takes no memory.
#include <cstring>
#include <dlfcn.h>

#include "engine/base/tests/Allocations.h"
#include "engine/sound/tests/SoundTest.h"

namespace engine {
namespace {

using SoundMemory = SoundTest;

// Finds the library that holds the calling address. A caller that dladdr can't place counts as
// ours, so that its allocation isn't overlooked.
bool IsOurs(void* caller) {
    Dl_info library = {};
    return dladdr(caller, &library) == 0 || !std::strstr(library.dli_fname, "libopenal");
}

TEST_F(SoundMemory, ASteadyFrameDoesNotAllocate) {
    const auto tone = std::make_shared<SoundClip>(Tone(300, 0.7f));
    for (int i = 0; i < 100; ++i) {
        SoundSource& source = AddSource({}, {static_cast<float>(i), 0, 10});
        source.clip = tone;
        source.loop = true;
        source.spatialBlend = 1;
        source.Play();
    }
    // Starting 100 sources may allocate. These first 0.2 seconds pass before the count begins,
    // which leaves the steady state to be measured.
    Record(0.2f);
    isCounted = IsOurs;
    const long before = allocations;
    for (int i = 0; i < 50; ++i) {
        listener.SetPosition({static_cast<float>(i) * 2, 0, 0});  // others come to be the loudest
        world.Step(0.02);
    }
    EXPECT_LT(allocations - before, 10) << "some of OpenAL's own can't be told apart";
}

}  // namespace
}  // namespace engine
