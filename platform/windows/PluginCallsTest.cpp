#include "platform/PluginCalls.h"

#include "platform/Rect.h"
#include "platform/drawing/Drawing.h"
#include "platform/drawing/ImageList.h"
#include "platform/drawing/testing/TestPicture.h"
#include "platform/files/Files.h"
#include "platform/programs/Resources.h"
#include "platform/sync/Sync.h"
#include "platform/system/Handles.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/testing/NotingWindow.h"
#include "testing/TestFiles.h"

#include <gtest/gtest.h>

#include <random>

using namespace Testing;

namespace {

TEST(PluginCalls, CopyPictures) {
    const TestPicture strip(PictureRows{"r#"});
    const auto copy = static_cast<HBITMAP>(CopyImage(strip.Handle(), IMAGE_BITMAP, 4, 0, 0));
    const HIMAGELIST list = ImageList_Create(2, 1, ILC_COLORDDB | ILC_MASK, 0, 1);
    ImageList_AddMasked(list, copy, kBlue);
    EXPECT_EQ(ImageList_GetImageCount(list), 2);
    ImageList_Destroy(list);

    const TestPicture target(4, 3);
    const HDC source = CreateCompatibleDC(target);
    SelectObject(source, copy);
    TransparentBlt(target, 0, 0, 4, 1, source, 0, 0, 4, 1, kRed);
    DeleteDC(source);
    DeleteObject(copy);

    const DWORD bits[] = {0xFF0000, 0x0000FF};
    const BITMAPINFO info{{sizeof(BITMAPINFOHEADER), 2, 1, 1, 32, BI_RGB}};
    EXPECT_EQ(StretchDIBits(target, 0, 2, 4, 1, 0, 0, 2, 1, bits, &info, DIB_RGB_COLORS, SRCCOPY), 1);
    EXPECT_EQ(target.Rows(), (PictureRows{"..##", "....", "rrbb"}));
}

TEST(PluginCalls, CombineRegionsLikeSetsOfPixels) {
    constexpr int kSide = 12;
    std::mt19937 random(5);
    const auto any = [&] { return static_cast<int>(random() % kSide); };
    const HRGN region = CreateRectRgn(0, 0, 0, 0);
    bool inside[kSide][kSide]{};
    for (int round = 0; round < 300; ++round) {
        const RECT rect{any(), any(), any(), any()};
        const HRGN other = CreateRectRgnIndirect(&rect);
        const int mode = RGN_AND + any() % 4;
        const int kind = CombineRgn(region, region, other, mode);
        int count = 0;
        for (int i = 0; i < kSide * kSide; ++i) {
            bool& mine = inside[i / kSide][i % kSide];
            const bool theirs = PtInRegion(other, i % kSide, i / kSide);
            mine = mode == RGN_AND   ? mine && theirs
                   : mode == RGN_OR  ? mine || theirs
                   : mode == RGN_XOR ? mine != theirs
                                     : mine && !theirs;
            count += mine;
            ASSERT_EQ(PtInRegion(region, i % kSide, i / kSide), mine) << round;
        }
        RECT box;
        GetRgnBox(region, &box);
        ASSERT_EQ(kind, count == 0 ? NULLREGION : count == Width(box) * Height(box) ? SIMPLEREGION : COMPLEXREGION);
        DeleteObject(other);
    }
    DeleteObject(region);
}

TEST(PluginCalls, ScaleDrawingAndClippingUntilTheMapModeIsLeft) {
    const TestPicture picture(8, 4);
    SetWindowExtEx(picture, 5, 5, nullptr);
    EXPECT_EQ(SetMapMode(picture, MM_ANISOTROPIC), MM_TEXT);
    SetViewportExtEx(picture, 3, 2, nullptr);
    SetViewportOrgEx(picture, 1, 0, nullptr);

    SaveDC(picture);
    IntersectClipRect(picture, 0, 0, 2, 1);
    PatBlt(picture, 1, 0, 1000, 1000, BLACKNESS);
    RestoreDC(picture, -1);

    SetMapMode(picture, MM_TEXT);
    SetWindowOrgEx(picture, -1, 0, nullptr);
    SetPixel(picture, 0, 3, kRed);
    EXPECT_EQ(picture.Rows(), (PictureRows{"....###.", "....###.", "........", "..r....."}));
}

TEST(PluginCalls, ReachFilesHandlesAndResources) {
    const std::wstring path = WriteScratchFile("digits", "0123456789").wstring();
    const HANDLE file = CreateFileW(path.c_str(), GENERIC_READ, 0, nullptr, OPEN_EXISTING, 0, nullptr);
    HANDLE second = nullptr;
    EXPECT_TRUE(
        DuplicateHandle(GetCurrentProcess(), file, GetCurrentProcess(), &second, 0, FALSE, DUPLICATE_SAME_ACCESS));
    CloseHandle(file);
    char digit = 0;
    EXPECT_EQ(SetFilePointer(second, -3, nullptr, FILE_END), 7u);
    EXPECT_TRUE(ReadFile(second, &digit, 1, nullptr, nullptr));
    EXPECT_EQ(digit, '7');
    EXPECT_EQ(SetFilePointer(second, -1, nullptr, FILE_BEGIN), INVALID_SET_FILE_POINTER);
    CloseHandle(second);

    EXPECT_EQ(OpenEventW(EVENT_MODIFY_STATE, FALSE, L"PluginCalls"), nullptr);
    const HANDLE event = CreateEventW(nullptr, TRUE, FALSE, L"PluginCalls"),
                 same = OpenEventW(EVENT_MODIFY_STATE, FALSE, L"PluginCalls");
    SetEvent(same);
    EXPECT_EQ(WaitForSingleObject(event, 0), WAIT_OBJECT_0);
    CloseHandle(same);
    CloseHandle(event);

    const HRSRC archive = FindResourceW(nullptr, MAKEINTRESOURCEW(997), L"ZIP");
    ASSERT_GT(SizeofResource(nullptr, archive), 2u);
    EXPECT_EQ(std::string(static_cast<const char*>(LoadResource(nullptr, archive)), 2), "PK");
}

TEST(PluginCalls, ScrollChildren) {
    NotingWindow frame(kWhite), child(kRed);
    frame.Show({100, 50, 300, 250});
    child.Show({10, 50, 50, 90}, frame.Handle());
    ScrollWindow(frame.Handle(), 5, -40);
    RECT rect{};
    GetWindowRect(child.Handle(), &rect);
    EXPECT_EQ(rect, (RECT{115, 60, 155, 100}));
}

TEST(PluginCalls, TellWhereAPopupMayLie) {
    EXPECT_EQ(Platform::PopupLimits({100, 100}), WorkAreaOf({100, 100, 200, 200}));
}

} // namespace
