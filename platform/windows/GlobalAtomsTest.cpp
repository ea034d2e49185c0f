#include "platform/windows/GlobalAtoms.h"

#include "platform/system/Errors.h"

#include <gtest/gtest.h>

namespace {

TEST(GlobalAtoms, LastUntilTheirLastReferenceIsGone) {
    const ATOM atom = GlobalAddAtomW(L"text");
    EXPECT_EQ(GlobalAddAtomW(L"text"), atom);
    const ATOM other = GlobalAddAtomW(L"Text");
    EXPECT_NE(other, atom);
    EXPECT_EQ(GlobalDeleteAtom(atom), 0);
    EXPECT_EQ(GlobalGetAtomNameW(atom), L"text");
    EXPECT_EQ(GlobalDeleteAtom(atom), 0);
    EXPECT_EQ(GlobalGetAtomNameW(atom), L"");
    EXPECT_EQ(GlobalDeleteAtom(atom), atom);
    EXPECT_EQ(GetLastError(), ERROR_INVALID_HANDLE);
    EXPECT_EQ(GlobalGetAtomNameW(other), L"Text");
    EXPECT_EQ(GlobalDeleteAtom(other), 0);
    EXPECT_EQ(GlobalAddAtomW(L""), 0);
}

} // namespace
