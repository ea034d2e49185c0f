#include "platform/windows/controls/lists/ItemTree.h"

#include <gtest/gtest.h>

#include <ctime>

namespace {

using Platform::TreeNode;

TEST(ItemTree, WalksAndDeletesManySiblingsAsFastAsItTakesThem) {
    constexpr int kCount = 100'000;
    Platform::ItemTree tree;
    TreeNode& root = *tree.FindParent(nullptr);
    const std::clock_t start = std::clock();
    for (int i = 0; i < kCount; ++i)
        tree.Insert(root, TVI_LAST);
    const std::clock_t whole = std::clock();

    int count = 0;
    for (const TreeNode* node = &root.children.front(); node; node = node->Next())
        ++count;
    EXPECT_EQ(count, kCount);
    while (!root.children.empty())
        tree.Delete(root.children.front());
    EXPECT_EQ(tree.Count(), 0u);
    EXPECT_LT(std::clock() - whole, 5 * (whole - start));
}

} // namespace
