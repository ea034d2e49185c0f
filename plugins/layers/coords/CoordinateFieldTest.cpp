#include "plugins/layers/coords/CoordinateField.h"

#include "platform/windows/EditControl.h"
#include "platform/windows/TestDrive.h"

#include <gtest/gtest.h>

namespace LumoLayer {
namespace {

class Coordinates : public testing::Test {
protected:
    Coordinates() {
        edit.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, 200, 24}, .baseClass = WC_EDIT});
        field.Attach(edit.Handle());
        field.SetMask();
        drive.Click({10, 10});
    }

    void Type(int place, std::wstring_view text) {
        SendMessageW(edit.Handle(), EM_SETSEL, place, place);
        drive.TypeText(text);
    }

    std::wstring Text() const { return GetWindowTextW(edit.Handle()); }

    TestDrive drive;
    WindowObject edit;
    CoordinateField field;
};

TEST_F(Coordinates, ShowDegreesMinutesAndSeconds) {
    struct Case {
        double angle;
        const wchar_t* text;
        double read;
    };
    for (const auto& [angle, text, read] : {Case{55.5, L" 55° 30' 00.00\"", 55.5},
                                            {0.00139, L"  0° 00' 05.00\"", 5.0 / 3600},
                                            {0, L"  0° 00' 00.00\"", 0},
                                            {55.3, L" 55° 18' 00.00\"", 55.3},
                                            {82.9999999, L" 83° 00' 00.00\"", 83},
                                            {-33.5, L" 33° 30' 00.00\"", -33.5},
                                            {-179.99, L"179° 59' 24.00\"", -179.99},
                                            {1e300, L"999° 00' 00.00\"", 999}}) {
        field.Show(angle);
        EXPECT_EQ(Text(), text) << angle;
        EXPECT_DOUBLE_EQ(field.Read(), read);
    }
}

TEST_F(Coordinates, KeepTheSignUntilTheUserTypes) {
    field.Show(-33.5);
    Type(6, L"1");
    EXPECT_EQ(Text(), L" 33° 31' 00.00\"");
    EXPECT_DOUBLE_EQ(field.Read(), 33 + 31 / 60.0);
    Type(6, L"0");
    EXPECT_DOUBLE_EQ(field.Read(), -33.5) << "as it was";
    field.Show(33.5);
    EXPECT_DOUBLE_EQ(field.Read(), 33.5);
}

TEST_F(Coordinates, MayLackDigitsWhileTheyAreTyped) {
    field.Show(55.5);
    SendMessageW(edit.Handle(), EM_SETSEL, 5, 7);
    drive.TapKey(VK_DELETE);
    EXPECT_FALSE(field.IsComplete());
    EXPECT_DOUBLE_EQ(field.Read(), 55);
    field.DropMask();
    EXPECT_TRUE(field.IsComplete());
}

} // namespace
} // namespace LumoLayer
