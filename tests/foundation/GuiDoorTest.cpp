#include "foundation/GuiDoor.h"

#include <gtest/gtest.h>

#include <thread>
#include <vector>

TEST(GuiDoor, HostCallsAreMadeOutsideInOrder) {
    GuiInstance instance(GuiInstance::Callers::EditorThread);
    instance.SetEditorOpen(true);
    std::vector<int> made;
    {
        GuiDoor outer(instance);
        {
            GuiDoor inner(instance);
            Afterwards(instance, [&] {
                EXPECT_FALSE(GuiDoor::IsHeld());
                GuiDoor again(instance); // the host calls back
                Afterwards(instance, [&] { made.push_back(3); });
                made.push_back(1);
            });
            Afterwards(instance, [&] { made.push_back(2); });
        }
        EXPECT_TRUE(made.empty());
        EXPECT_TRUE(GuiDoor::IsHeld());
        MakeWaitingHostCalls();
        EXPECT_TRUE(made.empty());
    }
    EXPECT_EQ(made, (std::vector<int>{1, 2, 3}));
}
