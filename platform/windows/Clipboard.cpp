#include "platform/windows/Clipboard.h"

#include "platform/sync/Sync.h"
#include "platform/system/Errors.h"
#include "platform/system/Handles.h"
#include "platform/text/CodePages.h"
#include "platform/windows/AskOthers.h"
#include "platform/windows/display/Display.h"

#include <algorithm>
#include <charconv>
#include <future>
#include <map>
#include <mutex>
#include <vector>

using namespace Platform;

namespace {

constexpr UINT kFirstRegisteredFormat = 0xC000;
constexpr std::wstring_view kHtmlFormat = L"HTML Format";

/// With another program's text.
constexpr std::chrono::seconds kPatience{2};

/// Without it, other programs guess the encoding.
constexpr std::string_view kHtmlCharset = R"(<meta http-equiv="content-type" content="text/html; charset=utf-8">)";

struct MemoryBlock final : KernelObject {
    explicit MemoryBlock(std::string content) : bytes(std::move(content)) {}

    std::string bytes;
};

/// Opener and names are guarded by the mutex; the content belongs to the thread that has the clipboard open.
struct ClipboardState {
    std::mutex mutex;
    DWORD opener = 0;
    bool isFetching = false; ///< The opener waits for another program, while its thread goes on.
    std::vector<std::wstring> formatNames;

    std::map<UINT, HGLOBAL> content;
    bool changed = false;
    bool foreign = false; ///< The content is a copy of another program's, fetched since the clipboard was opened.
};

ClipboardState& State() {
    static auto& state = *new ClipboardState;
    return state;
}

bool IsOpenHere() {
    const std::lock_guard lock(State().mutex);
    return State().opener == GetCurrentThreadId() || Fail(ERROR_ACCESS_DENIED);
}

void FreeContent() {
    for (const auto& [format, block] : std::exchange(State().content, {}))
        GlobalFree(block);
}

/// Empty for a format that was never registered.
std::wstring FormatName(UINT format) {
    const std::lock_guard lock(State().mutex);
    const UINT index = format - kFirstRegisteredFormat;
    return index < State().formatNames.size() ? State().formatNames[index] : L"";
}

/// The number after a key of the block's header.
std::optional<std::size_t> HeaderOffset(std::string_view block, std::string_view key) {
    const std::size_t at = block.find(key);
    std::size_t offset = 0;
    if (at == block.npos ||
        std::from_chars(&block[at] + key.size(), block.data() + block.size(), offset).ec != std::errc{})
        return std::nullopt;
    return offset;
}

/// The page without the header of offsets, which other programs would show.
std::string HtmlPage(std::string_view block) {
    block = block.substr(0, block.find('\0'));
    block = block.substr(0, HeaderOffset(block, "EndHTML:").value_or(block.size()));
    block.remove_prefix(std::min(HeaderOffset(block, "StartHTML:").value_or(0), block.size()));
    return std::string(kHtmlCharset).append(block);
}

std::string PlainText(std::string_view block) {
    const std::wstring units = FromUtf16Bytes(block);
    return ToUtf8(units.c_str());
}

ClipboardOffer MakeOffer() {
    ClipboardOffer offer;
    for (const auto& [format, handle] : State().content) {
        const auto block = FromHandle<MemoryBlock>(handle);
        const std::wstring name = FormatName(format);
        if (block && format == CF_UNICODETEXT)
            offer.text = PlainText(block->bytes);
        else if (block && name == kHtmlFormat)
            offer.items.push_back({"text/html", HtmlPage(block->bytes)});
        else if (block && !name.empty())
            offer.items.push_back({ToUtf8(name), block->bytes});
    }
    return offer;
}

void SetFetching(bool fetching) {
    const std::lock_guard lock(State().mutex);
    State().isFetching = fetching;
}

/// Waits for the program that has it.
std::optional<std::string> ReadForeignText() {
    const auto answer = std::make_shared<std::promise<std::optional<std::string>>>();
    TheDisplay().RequestClipboardText([=](std::optional<std::string> text) { answer->set_value(std::move(text)); });
    return answer->get_future().get();
}

void FetchForeignContent() {
    SetFetching(true);
    const std::shared_ptr<void> end(nullptr, [](void*) { SetFetching(false); });
    const std::optional<std::string> text = AskOthers(ReadForeignText, kPatience).value_or(std::nullopt);
    FreeContent();
    State().foreign = true;
    if (text)
        State().content[CF_UNICODETEXT] =
            OpenHandle(std::make_shared<MemoryBlock>(ToUtf16Bytes(FromUtf8(*text + '\0'))));
}

} // namespace

HGLOBAL GlobalAlloc(UINT, std::size_t size) try {
    return OpenHandle(std::make_shared<MemoryBlock>(std::string(size, '\0')));
} catch (const std::exception&) {
    SetLastError(ERROR_NOT_ENOUGH_MEMORY);
    return nullptr;
}

void* GlobalLock(HGLOBAL handle) {
    const auto block = FromHandle<MemoryBlock>(handle);
    return block ? block->bytes.data() : nullptr;
}

BOOL GlobalUnlock(HGLOBAL handle) {
    return FromHandle<MemoryBlock>(handle) != nullptr;
}

std::size_t GlobalSize(HGLOBAL handle) {
    const auto block = FromHandle<MemoryBlock>(handle);
    return block ? block->bytes.size() : 0;
}

HGLOBAL GlobalFree(HGLOBAL handle) {
    return FromHandle<MemoryBlock>(handle) && CloseHandle(handle) ? nullptr : handle;
}

UINT RegisterClipboardFormatW(const wchar_t* name) {
    if (!name || !*name)
        return Fail(ERROR_INVALID_PARAMETER);
    const std::lock_guard lock(State().mutex);
    auto& names = State().formatNames;
    const auto index = std::ranges::find(names, name) - names.begin();
    if (index == std::ssize(names))
        names.emplace_back(name);
    return kFirstRegisteredFormat + static_cast<UINT>(index);
}

BOOL OpenClipboard(HWND) {
    const std::lock_guard lock(State().mutex);
    if (State().isFetching || (State().opener && State().opener != GetCurrentThreadId()))
        return Fail(ERROR_ACCESS_DENIED);
    State().opener = GetCurrentThreadId();
    return TRUE;
}

BOOL EmptyClipboard() {
    if (!IsOpenHere())
        return FALSE;
    FreeContent();
    State().changed = true;
    return TRUE;
}

HANDLE SetClipboardData(UINT format, HGLOBAL block) {
    if (!IsOpenHere() || !FromHandle<MemoryBlock>(block))
        return nullptr;
    if (const HGLOBAL before = std::exchange(State().content[format], block); before && before != block)
        GlobalFree(before);
    State().changed = true;
    return block;
}

BOOL IsClipboardFormatAvailable(UINT format) {
    const std::lock_guard lock(State().mutex);
    if (State().opener) // who may be changing it
        return TRUE;
    if (!TheDisplay().OwnsClipboard())
        return !TheDisplay().IsClipboardEmpty();
    return State().content.contains(format);
}

HANDLE GetClipboardData(UINT format) {
    if (!IsOpenHere())
        return nullptr;
    if (!State().changed && !State().foreign && !TheDisplay().OwnsClipboard())
        FetchForeignContent();
    const auto found = State().content.find(format);
    return found == State().content.end() ? nullptr : found->second;
}

BOOL CloseClipboard() {
    if (!IsOpenHere())
        return FALSE;
    if (std::exchange(State().changed, false))
        TheDisplay().OfferClipboard(MakeOffer());
    State().foreign = false;
    const std::lock_guard lock(State().mutex);
    State().opener = 0;
    return TRUE;
}
