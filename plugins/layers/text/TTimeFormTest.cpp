#include "plugins/layers/text/TTimeForm.h"

#include "platform/windows/ComboBox.h"
#include "platform/windows/DateTimePicker.h"
#include "platform/windows/ListBox.h"
#include "platform/windows/TestDrive.h"

#include <gtest/gtest.h>

namespace LumoLayer {
namespace {

constexpr DATE kDay = 39604; // 05.06.2008
constexpr DATE kHour = 1 / 24.0;

constexpr int dFrom = 10, tFrom = 11, dTo = 12, tTo = 13, cbFullDay = 14, lbError = 15;

class Times : public testing::Test {
protected:
    void Open(DATE start, DATE end, bool isFilter = false) {
        thread.Start([=, this] {
            isSet =
                isFilter ? form.EditFilter(nullptr, fullDay, start, end) : form.EditSpan(nullptr, fullDay, start, end);
        });
        ASSERT_TRUE(IsWindowVisible(form.Handle()));
    }

    HWND Item(int id) const { return GetDlgItem(form.Handle(), id); }
    std::wstring Text(int id) const { return GetDlgItemTextW(form.Handle(), id); }

    void Type(int id, std::wstring_view text) {
        thread.Run([&] { SetFocus(Item(id)); });
        drive.TypeText(text);
    }

    void TypeDay(int id, std::wstring_view text) {
        thread.Run([&] { SetFocus(Item(id)); });
        for (int part = 0; part < 2; ++part)
            drive.TapKey(VK_LEFT);
        drive.TypeText(text);
    }

    void Click(int id) {
        SendMessageW(Item(id), BM_CLICK, 0, 0);
        drive.Settle();
    }

    void ExpectError(const wchar_t* error) {
        EXPECT_EQ(Text(lbError), error);
        EXPECT_EQ(IsWindowEnabled(Item(IDOK)), !*error);
    }

    void ExpectAnswer(DATE start, DATE end) {
        Click(IDOK);
        EXPECT_TRUE(isSet);
        EXPECT_DOUBLE_EQ(form.Start, start);
        EXPECT_DOUBLE_EQ(form.End, end);
    }

    TTimeForm form;
    bool fullDay = false;
    std::optional<bool> isSet;
    TestDrive drive;
    WindowThread thread;
};

TEST_F(Times, AreTypedInManyForms) {
    Open(kDay, kDay + 5);
    const std::pair<const wchar_t*, const wchar_t*> cases[] = {
        {L"7", L"07:00"},   {L"1", L"01:00"},  {L"1745", L"17:45"},          {L"25:70", L"23:59"}, {L"7:45", L"07:45"},
        {L"174", L"17:04"}, {L"9x", L"00:00"}, {L"12:5", L"12:05"},          {L"0", L"00:00"},     {L"18:30", L"18:30"},
        {L" ", L"00:00"},   {L"8:", L"08:00"}, {L"99999999999999", L"23:59"}};
    for (const auto& [typed, shown] : cases) {
        Type(tFrom, typed);
        drive.TapKey(VK_TAB);
        EXPECT_EQ(Text(tFrom), shown) << typed;
    }
    Type(tTo, L"0615");
    drive.TapKey(VK_RETURN);
    EXPECT_TRUE(isSet) << "without leaving the field";
    EXPECT_DOUBLE_EQ(form.End, kDay + 5 + 6.25 * kHour);
}

TEST_F(Times, MustBeInOrder) {
    const wchar_t* const kDates = L"Дата начала не может быть позже даты окончания";
    const wchar_t* const kTimes = L"Время начала не может быть позже времени окончания";
    Open(kDay + 10.5 * kHour, kDay + 1 + 9 * kHour);
    ExpectError(L"");
    TypeDay(dTo, L"05");
    ExpectError(kTimes);
    TypeDay(dTo, L"04");
    ExpectError(kDates);
    Type(tFrom, L"8");
    drive.TapKey(VK_TAB);
    ExpectError(kDates);
    TypeDay(dTo, L"05");
    ExpectError(L"");
    ExpectAnswer(kDay + 8 * kHour, kDay + 9 * kHour);
}

TEST_F(Times, StayWithinTheFolderAndAroundItsObjects) {
    form.Parent = {kDay - 10, kDay + 10 + 10 * kHour / 3};
    form.Children = {kDay + 1 + 20 * kHour / 3, kDay + 3};
    Open(form.Children->begin, form.Parent->end);
    ExpectError(L"");
    TypeDay(dFrom, L"07");
    ExpectError(L"Дочерние объекты выходят за границы указанного интервала");
    TypeDay(dTo, L"16");
    ExpectError(L"Указанный интервал выходит за границы родительского каталога");
    TypeDay(dTo, L"15");
    TypeDay(dFrom, L"06");
    ExpectAnswer(form.Children->begin, form.Parent->end);
}

TEST_F(Times, CoverAFullDay) {
    Open(kDay + 10 * kHour, kDay + 7);
    Click(cbFullDay);
    EXPECT_EQ(Text(dFrom) + L' ' + Text(dTo), L"Чт 05.06.2008 Пт 06.06.2008");
    EXPECT_EQ(Text(tFrom) + L' ' + Text(tTo), L"00:00 00:00");
    EXPECT_FALSE(IsWindowEnabled(Item(tTo)));
    ExpectAnswer(kDay, kDay + 1);
    EXPECT_TRUE(fullDay);

    Open(kDay, kDay + 1);
    EXPECT_TRUE(IsDlgButtonChecked(form.Handle(), cbFullDay));
    TypeDay(dTo, L"08");
    EXPECT_FALSE(IsDlgButtonChecked(form.Handle(), cbFullDay));
    EXPECT_TRUE(IsWindowEnabled(Item(tTo)));
    ExpectAnswer(kDay, kDay + 3);

    fullDay = true;
    Open(kDay + 10 * kHour, kDay + 7);
    ExpectAnswer(kDay + 10 * kHour, kDay + 7);
}

TEST_F(Times, CountInTheFilterOnlyWhenAskedFor) {
    fullDay = true;
    Open(kDay + 10 * kHour, kDay + 1 + 12 * kHour, true);
    EXPECT_EQ(Text(cbFullDay), L"Указать время");
    TypeDay(dTo, L"08");
    ExpectAnswer(kDay + 10 * kHour, kDay + 3 + 12 * kHour);

    Open(kDay + 10 * kHour, kDay + 1 + 12 * kHour, true);
    Click(cbFullDay);
    EXPECT_FALSE(IsWindowEnabled(Item(tFrom)));
    Click(IDCANCEL);
    EXPECT_EQ(isSet, false);
    EXPECT_FALSE(fullDay);
}

TEST_F(Times, AreListedFromShortlyBeforeTheChosenOne) {
    Open(kDay, kDay + 5);
    COMBOBOXINFO parts{};
    SendMessageW(Item(tFrom), CB_GETCOMBOBOXINFO, 0, reinterpret_cast<LPARAM>(&parts));
    for (const auto& [time, top] : {std::pair(L"0", 0), {L"1:10", 0}, {L"02", 1}, {L"14", 25}, {L"2310", 40}}) {
        Type(tFrom, time);
        drive.TapKey(VK_F4);
        EXPECT_EQ(SendMessageW(parts.hwndList, LB_GETTOPINDEX, 0, 0), top) << time;
        drive.TapKey(VK_ESCAPE);
    }
}

} // namespace
} // namespace LumoLayer
