#include "core/system/HtmlClipboard.h"

#include "core/text/Utf8.h"
#include "platform/text/CodePages.h"
#include "platform/windows/Clipboard.h"

#include <cstdio>

namespace {

constexpr char kOffsets[] =
    "Version:0.9\r\nStartHTML:%08zu\r\nEndHTML:%08zu\r\nStartFragment:%08zu\r\nEndFragment:%08zu\r\n";
constexpr std::size_t kOffsetsSize = 97;
constexpr std::size_t kLargestOffset = 99'999'999;
constexpr std::string_view kOpening = "<html><body>\r\n<!--StartFragment -->\r\n";
constexpr std::string_view kClosing = "\r\n<!--EndFragment-->\r\n</body>\r\n</html>";

std::string Wrapped(std::string_view fragment) {
    const std::size_t start = kOffsetsSize + kOpening.size();
    const std::size_t end = start + fragment.size();
    char offsets[2 * kOffsetsSize];
    std::snprintf(offsets, sizeof offsets, kOffsets, kOffsetsSize, end + kClosing.size(), start,
                  end + kClosing.find('<'));
    return std::string(offsets).append(kOpening).append(fragment).append(kClosing);
}

/// The bytes are followed by that many zeros.
bool SetData(UINT format, std::string_view bytes, std::size_t zeros) {
    const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE | GMEM_DDESHARE, bytes.size() + zeros);
    if (!block)
        return false;
    bytes.copy(static_cast<char*>(GlobalLock(block)), bytes.size());
    GlobalUnlock(block);
    if (SetClipboardData(format, block))
        return true;
    GlobalFree(block);
    return false;
}

bool SetHtml(std::wstring_view html) {
    constexpr std::size_t kClosingZeros = 4;
    const std::string fragment = WideToUtf8(html);
    const std::string block = Wrapped(fragment);
    return !fragment.empty() && block.size() <= kLargestOffset &&
           SetData(RegisterClipboardFormatW(L"HTML Format"), block, kClosingZeros);
}

} // namespace

std::string MakeClipboardHtml(std::wstring_view fragment) {
    return Wrapped(WideToUtf8(fragment));
}

bool CopyHtmlToClipboard(std::wstring_view html, std::wstring_view plainText) {
    if (!OpenClipboard(nullptr))
        return false;
    EmptyClipboard();
    const bool htmlSet = html.empty() || SetHtml(html);
    const bool textSet =
        plainText.empty() || SetData(CF_UNICODETEXT, Platform::ToUtf16Bytes(plainText), sizeof(char16_t));
    return CloseClipboard() && htmlSet && textSet;
}
