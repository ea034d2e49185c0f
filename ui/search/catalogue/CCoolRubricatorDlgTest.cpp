#include "app/view/options/RuntimeOptions.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/Swipe.h"
#include "stat/files/testing/StatisticsFolder.h"
#include "ui/search/VeskMainSearchRibbonGroup.h"
#include "ui/search/testing/SearchGroupFixture.h"

using testing::EndsWith;

namespace {

struct CatalogueWindow : SearchGroupFixture {
    void Toggle() { Click(ControlOf(*context->GetMainSearchGroup(), L"Vesk.Search.Main.Rubricator")); }

    void Type(std::wstring_view text) {
        drive.TypeText(text);
        Idle();
    }

    /// Closes the view.
    std::vector<std::string> ReadUiCounts() {
        context.reset();
        std::vector<std::string> lines = Testing::ReadStatistics();
        std::erase_if(lines, [](const std::string& line) { return !line.starts_with("XStatUICounters"); });
        return lines;
    }
};

} // namespace

TEST_F(CatalogueWindow, CountsItsOpeningsAndEachSearchOnceAndNeverTheText) {
    Testing::ClearStatistics();
    Toggle();
    Toggle();
    Toggle();
    Type(L"ка");
    Type(L"ф");

    const RECT window = RectOf(FindWindowW(WC_DIALOG, L"Каталог"));
    const POINT firstFound{window.left + 32, window.top + 139};
    drive.Click(firstFound);
    Idle();
    ASSERT_EQ(Caption(), L"Рубрика: Кафе");

    context->ShowRubricator(true);
    context->GetRuntimeOptions()->GetShowRubricatorOnStartup()->Set(true);
    context->GetMainSearchGroup()->ShowRubricatorOnStartup();
    context->GetRuntimeOptions()->GetShowRubricatorOnStartup()->Set(false);

    EXPECT_THAT(ReadUiCounts(), testing::UnorderedElementsAre(
                                    EndsWith("=Кнопка открытия окна рубрикатора use_count=2"),
                                    EndsWith("=Перехода в экран поиска рубрикатора use_count=1"),
                                    EndsWith("=Переход с экрана поиска на рубрику из результатов поиска use_count=1"),
                                    EndsWith("=Открытие окна рубрикатора при старте use_count=1")));
}

TEST_F(CatalogueWindow, AFingerPushesThePageButDragsItsBar) {
    Toggle();
    const HWND dialog = FindWindowW(WC_DIALOG, L"Каталог");
    const RECT area = RectOf(dialog);
    const LONG y = (area.top + area.bottom) / 2;
    const HWND page = WindowFromPoint({area.left + 50, y});
    const auto push = [&](LONG x) {
        return SendMessageW(page, WM_SWIPE, MAKEWPARAM(MK_LBUTTON, -9), MAKELPARAM(x, y));
    };
    EXPECT_TRUE(push(area.left + 50));
    EXPECT_FALSE(push(RectOf(page).right - 5));
}
