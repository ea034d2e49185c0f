#include "print/elements/PrintElementImpl.h"

#include "api/idl/Menus.h"
#include "app/view/BaseViewThreadContext.h"
#include "core/drawing/OwnedDC.h"
#include "core/text/Conversion.h"
#include "platform/drawing/DeviceContexts.h"
#include "platform/objects/Object.h"
#include "print/document/PrintElementSet.h"
#include "print/layout/PaperLengths.h"
#include "print/layout/VeskPrintColumnLayoutManager.h"
#include "testing/ErrorOf.h"
#include "testing/TestFiles.h"

#include <gmock/gmock.h>

namespace {

constexpr int kDotsPerInch = 96;
constexpr int kSpansAll = 0;

class Block final : public VeskHidden::IPrintElement {
public:
    explicit Block(int width) : m_width(width) {}

    int GetWidth(HDC, int availableWidth) override { return m_width == kSpansAll ? availableWidth : m_width; }
    std::shared_ptr<VeskHidden::IElementPrintJob> CreatePrintJob(HDC) override { return nullptr; }

private:
    int m_width;
};

/// Counts its commands.
class Menu final : public Object<VeskCore::IControlSet> {
public:
    int count = 0;

private:
    HRESULT AddControl(IUnknown*) override { return ++count, S_OK; }
    HRESULT RemoveControl(IUnknown*) override { return E_NOTIMPL; }
};

class List final : public print_impl::PrintElementAndJobWithColumnLayoutImpl {
public:
    using PrintElementAndJobWithColumnLayoutImpl::PrintElementAndJobWithColumnLayoutImpl;

    int ColumnCount() const {
        return dynamic_cast<VeskPrintColumnLayoutManager&>(*GetLayoutManager()).GetColumnCount();
    }

    int CountChoices() {
        const auto menu = MakeObject<Menu>();
        FillMenu(*menu.Get(), {}, {}, {}, 1);
        return menu->count;
    }
};

class PrintElementImpl : public testing::Test {
protected:
    /// Lengths are millimetres.
    std::shared_ptr<List> Place(int pageWidth, std::initializer_list<int> widths) {
        const auto list = std::make_shared<List>(elements);
        for (const int width : widths)
            list->AddElement(std::make_shared<Block>(Dots(width)), true);
        Place(*list, pageWidth);
        return list;
    }
    void Place(List& list, int pageWidth) { list.Place(dc.get(), {0, 0, Dots(pageWidth), 1000}, {}); }
    static int Dots(int millimetres) { return HundredthsToDots(100 * millimetres, kDotsPerInch); }

    BaseViewThreadContext context{AnsiToWide(Testing::SampleTownPath().string())};
    PrintElementSet elements{context};
    OwnedDC dc{CreateCompatibleDC(nullptr)};
};

TEST_F(PrintElementImpl, TheWidestThatDoesNotSpanThePageDecidesOnTheColumns) {
    const struct {
        int pageWidth;
        std::initializer_list<int> widths;
        int columns;
        int choices;
    } cases[] = {
        {200, {40, 55, kSpansAll}, 2, 3},
        {200, {30}, 2, 3},
        {200, {100}, 1, 0},
        {200, {kSpansAll}, 1, 0},
        {800, {10}, 9, 9},
        {1000, {10}, 11, 9},
        {200, {}, 1, 0},
    };
    for (const auto& [pageWidth, widths, columns, choices] : cases) {
        const auto list = Place(pageWidth, widths);
        EXPECT_EQ(list->ColumnCount(), columns) << pageWidth << testing::PrintToString(widths);
        EXPECT_EQ(list->CountChoices(), choices) << pageWidth << testing::PrintToString(widths);
    }
}

TEST_F(PrintElementImpl, TheUsersNumberOfColumnsStays) {
    const auto list = Place(400, {60, 60});
    list->SetColumnsFixed(true);
    dynamic_cast<VeskPrintColumnLayoutManager&>(*list->GetLayoutManager()).SetColumnCount(2);
    Place(*list, 600);
    EXPECT_EQ(list->ColumnCount(), 2);
}

TEST_F(PrintElementImpl, AHiddenElementKeepsItsPlace) {
    const auto list = Place(400, {60, 100});
    list->SetElementVisible(1, false);
    EXPECT_EQ(list->GetWidth(dc.get(), 1000), Dots(60));
    list->SetElementVisible(0, false);
    EXPECT_EQ(list->GetWidth(dc.get(), 1000), 1000);
    EXPECT_EQ(list->GetElementCount(), 2);
    for (const int index : {-1, 2})
        EXPECT_EQ(Testing::ErrorOf([&] { list->GetElement(index); }), "Invalid position for container element");
}

} // namespace
