#include "core/com/COMWeakPtr.h"

#include "platform/objects/Object.h"

#include <gtest/gtest.h>

using namespace VeskCOMUtil;

namespace {

struct Cell : Object<IUnknown>, COMWeakPtrSupport {};
struct Plain : Object<IUnknown> {};

TEST(COMWeakPtr, ResolvesOnlyWhileTheObjectLives) {
    auto cell = MakeObject<Cell>();
    COMWeakPtr first(cell.Get());
    const COMWeakPtr second(cell.Get());
    EXPECT_EQ(first.Lock<Cell>(), cell);
    EXPECT_FALSE(first.Lock<Plain>());
    first.Assign(MakeObject<Plain>().Get());
    EXPECT_FALSE(first.Lock<IUnknown>());
    EXPECT_EQ(second.Lock<Cell>(), cell);
    cell = nullptr;
    EXPECT_FALSE(second.Lock<Cell>());
}

} // namespace
