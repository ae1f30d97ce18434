/*
 * Checks which shell a pool hands out: a returned one before a new one, and never one that was
 * destroyed while idle. The pool answers with tasks, so Await runs the host until each is done,
 * and the tests then compare addresses.
 */
#include "game/vehicle/tests/shared/ProvingGround.h"
#include "game/weapons/Shell.h"
#include "game/weapons/ShellPool.h"

namespace {

using namespace engine;

struct ShellPools : ProvingGround {
    Shell& Await(Task<Handle<Shell>> task) {
        EXPECT_TRUE(test.Host().RunUntil([&] { return task.IsDone(); }));
        return *task.Result();
    }
};

TEST_F(ShellPools, ReuseIdleShellsAndGrowWhenThereAreNone) {
    EnterBattle();
    const auto pool = test.Host().Get<ShellPool::Factory>().Create("Shell_1");
    Shell& first = Await(pool->FromPool(At(1, 2, 3), {}));
    EXPECT_EQ(first.GetObject().Position(), At(1, 2, 3));
    EXPECT_FALSE(first.GetObject().IsActive());

    Shell& second = Await(pool->FromPool());
    EXPECT_NE(&second, &first);
    pool->Return(first);
    EXPECT_NE(&Await(pool->AddShell()), &first);
    EXPECT_EQ(&Await(pool->FromPool()), &first);
    EXPECT_EQ(first.GetObject().Position(), At(1, 2, 3)) << "without a pose it stays where it was";

    pool->Return(first);
    pool->Return(second);
    // Both shells are idle at this point, so the pool still knows the destroyed one and has to get
    // past it to `first`.
    second.GetObject().DestroyNow();
    EXPECT_EQ(&Await(pool->FromPool(At(4, 5, 6), {})), &first) << "a destroyed one is skipped";
    EXPECT_EQ(first.GetObject().Position(), At(4, 5, 6));
}

}  // namespace
