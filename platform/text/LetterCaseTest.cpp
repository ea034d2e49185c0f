#include "platform/text/LetterCase.h"

#include <gtest/gtest.h>

namespace {

using namespace Platform;

TEST(LetterCase, AllLettersAreComparedWhateverTheLocale) {
    EXPECT_TRUE(EqualInAnyCase(L"САМАРА Ёлка №1 Zebra", L"самара ёЛКА №1 zEBRA"));
    EXPECT_TRUE(EqualInAnyCase(L"Қарағанды", L"қАРАҒАНДЫ"));
    EXPECT_FALSE(EqualInAnyCase(L"Ель", L"Ёль"));
    EXPECT_FALSE(EqualInAnyCase(L"Самара", L"Самара "));
    EXPECT_TRUE(ContainsInAnyCase(L"Домашняя сеть", L"СЕТЬ"));
    EXPECT_TRUE(ContainsInAnyCase(L"сеть", L""));
    EXPECT_FALSE(ContainsInAnyCase(L"сеть", L"сети"));
}

} // namespace
