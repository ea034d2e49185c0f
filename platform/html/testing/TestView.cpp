#include "platform/html/testing/TestView.h"

#include <ranges>

namespace Testing {

TestView::TestView() {
    SetCallback([this](HtmlView&, HtmlNotification& notification) { return Note(notification); });
}

void TestView::Show(const std::string& body, SIZE size) {
    Load("<body style='margin:0'>" + body);
    Measure(size);
}

std::string TestView::BoxOf(std::string_view id) const {
    const RECT box = Find(id).Location(HtmlBox::Border);
    return std::to_string(box.left) + "," + std::to_string(box.top) + "," + std::to_string(box.right) + "," +
           std::to_string(box.bottom);
}

bool TestView::Click(POINT down, POINT up) {
    OnMouse({kHtmlMouseDown, down, kHtmlMainButton});
    OnMouse({kHtmlMouseMove, up, kHtmlMainButton});
    return OnMouse({kHtmlMouseUp, up, kHtmlMainButton});
}

LRESULT TestView::Note(HtmlNotification& notification) {
    codes.push_back(notification.code);
    if (notification.code == kHtmlLoadData) {
        auto& request = static_cast<HtmlDataRequest&>(notification);
        request.data = files[request.url];
    } else if (notification.code == kHtmlAttachBehavior) {
        auto& request = static_cast<HtmlBehaviorRequest&>(notification);
        request.handler = HtmlBehavior::Find(request.name);
    } else if (notification.code == kHtmlRefreshArea) {
        refreshed.push_back(static_cast<HtmlRefreshRequest&>(notification).area);
    } else if (notification.code == kHtmlSetCursor) {
        cursor = static_cast<HtmlCursorRequest&>(notification).cursor;
    }
    return 1;
}

std::string BitmapFile(const std::vector<std::string>& rows) {
    constexpr DWORD kInfoSize = 40;
    constexpr DWORD kPixelsOffset = 54;
    constexpr DWORD kOnePlaneOf24Bits = MAKELONG(1, 24);
    std::string pixels;
    for (const std::string& row : rows | std::views::reverse) {
        for (const char c : row)
            pixels += {c == 'b' ? '\xFF' : '\0', '\0', c == 'r' ? '\xFF' : '\0'};
        pixels.resize((pixels.size() + 3) / 4 * 4);
    }
    const DWORD header[13] = {static_cast<DWORD>(kPixelsOffset + pixels.size()),
                              0,
                              kPixelsOffset,
                              kInfoSize,
                              static_cast<DWORD>(rows[0].size()),
                              static_cast<DWORD>(rows.size()),
                              kOnePlaneOf24Bits};
    return "BM" + std::string(reinterpret_cast<const char*>(header), sizeof header) + pixels;
}

} // namespace Testing
