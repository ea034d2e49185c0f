#include "city/City.h"
#include "core/text/Conversion.h"
#include "platform/windows/TestDrive.h"
#include "testing/TestFiles.h"
#include "ui/search/rubrictree/RubricatorDlgFillModal.h"

#include <gtest/gtest.h>

namespace {

struct RubricTreeFill : testing::Test {
    RubricTreeFill() {
        holder.Create({.rect = {0, 0, 300, 300}});
        tree.CreateIn(holder.Handle(), {0, 0, 300, 300}, 0);
        filler.Reset(tree, city);
    }

    HTREEITEM Next(HTREEITEM item, WPARAM relation) const {
        return TreeView_GetNextItem(tree.Handle(), item, relation);
    }

    /// The labels, with the children of each open branch in brackets.
    std::wstring Shown(HTREEITEM parent = TVI_ROOT) const {
        std::wstring shown;
        for (HTREEITEM child = Next(parent, TVGN_CHILD); child; child = Next(child, TVGN_NEXT)) {
            const TVITEMW item = TreeView_GetItem(tree.Handle(), child);
            shown.append(shown.empty() ? L"" : L"; ").append(item.text);
            if (item.state & TVIS_EXPANDED)
                shown.append(L" [").append(Shown(child)).append(L"]");
        }
        return shown;
    }

    std::wstring Selected() const { return TreeView_GetItem(tree.Handle(), tree.GetSelectedItem()).text; }

    TestDrive drive;
    City city{AnsiToWide(Testing::SampleTownPath().string())};
    RubricatorDlgFillModal filler;
    WindowObject holder;
    VeskCustomTreeCtrl tree{filler};
};

} // namespace

TEST_F(RubricTreeFill, TheWholeTreeHasThePopularRubricsOnTopWithLaterOnesAfterTheFirst) {
    filler.FillTree({}, 0);
    EXPECT_TRUE(Shown().starts_with(L"Банки; Такси; Гостиницы; Бытовые услуги; Деловые услуги;"));
    EXPECT_EQ(Selected(), L"Банки");

    filler.FillTree({}, filler.FindRubricByName(L"АПТЕКИ"));
    EXPECT_EQ(Selected(), L"Аптеки");
}

TEST_F(RubricTreeFill, AFoundRubricStandsUnderItsParentsWithItsKeyWord) {
    filler.FillTree(L"отели", 0);
    EXPECT_EQ(Shown(), L"Гостиницы [Отели]; Спорт и туризм [Туризм [Гостиницы [Отели]]]");
    EXPECT_TRUE(Next(tree.GetSelectedItem(), TVGN_PARENT)) << "the one in its place, not the copy on top";
}

TEST_F(RubricTreeFill, OpeningAFoundBranchAgainCompletesItOnce) {
    filler.FillTree(L"аптеки", 0);
    const HTREEITEM main = Next(nullptr, TVGN_ROOT);
    for (int time = 0; time < 2; ++time) {
        filler.ExpandItem(main);
        EXPECT_EQ(Shown(main), L"Медицинские товары [Аптеки; Оптика]; Красота; Медицинские услуги");
    }
}

TEST_F(RubricTreeFill, AFilterThatFailsEndsTheFill) {
    RubricatorDlgFillModal asking([](std::uint32_t) -> bool { throw std::runtime_error("failed"); });
    asking.Reset(tree, city);
    EXPECT_THROW(asking.FillTree({}, 0), std::runtime_error);
}
