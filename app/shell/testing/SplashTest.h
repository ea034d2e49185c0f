#pragma once

#include "api/host/BaseCollection.h"
#include "api/host/testing/TestBases.h"
#include "api/util/ApiCall.h"
#include "app/view/BaseViewThreadContext.h"
#include "core/file/Bytes.h"
#include "core/registry/SettingsKeys.h"
#include "core/text/Conversion.h"
#include "data/writer/data_file_content.h"
#include "platform/drawing/pictures/Formats.h"
#include "platform/drawing/testing/PlainPicture.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/TestDrive.h"
#include "platform/windows/WindowParts.h"
#include "testing/TestFiles.h"

/// For the start-up and shut-down dialogs: cities with nothing but pictures. The test's thread is the UI thread.
class SplashTest : public BasesTest {
protected:
    static constexpr std::uint32_t kNoCountdown = 0xFFFFFFFF;

    ~SplashTest() override {
        VisitKnownBases([](const std::wstring&, const std::wstring&) { return false; });
    }

    /// Picture N, from 1, leads to the article "N.html" and is all of ColourOf(N); one of no size cannot be decoded.
    std::shared_ptr<BaseViewThreadContext> MakeCity(const std::wstring& name, const std::vector<SIZE>& pictures,
                                                    std::uint32_t countdown = kNoCountdown) {
        VeskData::data_file_content city{.header = Header(name)};
        city.options.emplace().ssact = countdown;
        for (std::uint32_t row = 1; row <= pictures.size(); ++row)
            for (auto* table : {&city.quick_tables.table("front_splash"), &city.tables.table("back_splash")})
                table->add_row({{"ad_file", 1},
                                {"ad_article", std::to_wstring(row) + L".html"},
                                {"pict", EncodePicture(pictures[row - 1], ColourOf(row))}});

        const VeskData::byte_string bytes = encode_data_file(city);
        const auto path = Testing::WriteScratchFile(m_folder + WideToAnsi(name), Tesvil::as_text(bytes));
        return std::make_shared<BaseViewThreadContext>(TryFindBase(*m_bases.Get(), AnsiToWide(path.string())).Get());
    }

    static COLORREF ColourOf(std::uint32_t row) { return RGB(row, 0, 0); }

    /// The uppermost dialog, when all has come to rest; null without one.
    HWND Dialog() {
        m_drive.Settle();
        return FindWindowW(WC_DIALOG, nullptr);
    }

    /// From the dialog's top left corner.
    void Click(POINT point) {
        ClientToScreen(Dialog(), &point);
        m_drive.Advance(GetDoubleClickTime() + 1);
        m_drive.Click(point);
    }

    COLORREF ColourAt(int x, int y) { return CaptureWindow(Dialog()).At(x, y); }

    SIZE DialogSize() {
        RECT rect{};
        GetWindowRect(Dialog(), &rect);
        return {Width(rect), Height(rect)};
    }

    TestDrive m_drive;
    const ComPtr<BaseCollection> m_bases = GetBaseCollection();

private:
    static VeskData::byte_string EncodePicture(SIZE size, COLORREF colour) {
        if (size.cx == 0)
            return {1, 2, 3};
        const std::string file = Platform::WritePng(Testing::PlainPicture(size, colour));
        return {file.begin(), file.end()};
    }
};
