// The game's program.
#include <cstdio>

int main() {
    std::puts("The engine is being built: there is no window and no scene yet.");
    return 0;
}
