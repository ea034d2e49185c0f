#include "update/centre/pages/IconButtonStrip.h"

#include "core/drawing/LoadImage.h"
#include "core/text/StringResource.h"
#include "platform/drawing/WinImage.h"
#include "platform/programs/Resources.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/ToolTips.h"
#include "platform/windows/Windows.h"

#include <algorithm>

namespace {

constexpr int kSide = 16;
constexpr int kPitch = 18;

} // namespace

IconButtonStrip::IconButtonStrip(const std::vector<Button>& buttons) {
    for (const Button& button : buttons) {
        const auto picture = Platform::ResourceBytes(nullptr, MAKEINTRESOURCEW(button.id), L"PNG");
        m_buttons.push_back({button, LoadImageFromMemory(picture)});
    }
}

IconButtonStrip::~IconButtonStrip() {
    DestroyWindow(m_toolTip);
}

SIZE IconButtonStrip::GetSize() const {
    const int count = static_cast<int>(m_buttons.size());
    return count == 0 ? SIZE{} : SIZE{count * kPitch - (kPitch - kSide), kSide};
}

void IconButtonStrip::Layout(HWND owner, POINT corner) {
    if (m_toolTip)
        return;

    m_toolTip = CreateWindowExW(0, TOOLTIPS_CLASS, nullptr, WS_POPUP, 0, 0, 0, 0, owner, nullptr, nullptr, nullptr);
    for (ShownButton& button : m_buttons) {
        button.rect = {corner.x, corner.y, corner.x + kSide, corner.y + kSide};
        corner.x += kPitch;
        if (button.toolTip == 0)
            continue;
        const std::wstring text = LoadStringResource(button.toolTip);
        const TOOLINFOW tool{TTF_SUBCLASS, owner, static_cast<UINT_PTR>(button.id), button.rect, text.c_str(), nullptr};
        SendMessageW(m_toolTip, TTM_ADDTOOL, 0, reinterpret_cast<LPARAM>(&tool));
    }
}

void IconButtonStrip::Draw(HDC dc) const {
    for (const ShownButton& button : m_buttons) {
        if (button.image)
            button.image->draw(dc, button.rect);
    }
}

int IconButtonStrip::HitTest(POINT point) const {
    const auto hit = std::ranges::find_if(m_buttons, [&](const auto& each) { return PtInRect(&each.rect, point); });
    return hit == m_buttons.end() ? 0 : hit->id;
}

bool IconButtonStrip::SetCursorIfOverButton(POINT point) const {
    if (HitTest(point) == 0)
        return false;
    SetCursor(LoadCursorW(nullptr, IDC_HAND));
    return true;
}

void IconButtonStrip::AddParts(WindowParts& parts) const {
    for (const ShownButton& button : m_buttons)
        parts.push_back({.rect = button.rect, .id = button.id});
}
