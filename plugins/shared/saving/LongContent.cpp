#include "plugins/shared/saving/LongContent.h"

#include "platform/files/FileDraft.h"
#include "platform/files/Files.h"
#include "platform/files/Paths.h"
#include "platform/system/Errors.h"

#include <algorithm>
#include <vector>

#include <sys/stat.h>
#include <unistd.h>

namespace {

constexpr std::size_t kMostInMemory = 1 << 20;
/// Memory that is used again and again costs less than fresh one.
constexpr std::size_t kBlock = 1 << 16;

} // namespace

std::optional<LongContent> LongContent::Read(const std::wstring& path) {
    std::optional<LongContent> content(std::in_place);
    const std::unique_ptr<std::FILE, Closer> file(std::fopen(Platform::NativePath(path).c_str(), "rbe"));
    std::vector<char> block(kBlock);
    while (const std::size_t size = file ? std::fread(block.data(), 1, kBlock, file.get()) : 0)
        content->Append({block.data(), size});
    if (file && !std::ferror(file.get()))
        return content;
    Platform::FailWithErrno();
    return std::nullopt;
}

void LongContent::Append(std::string_view bytes) {
    m_rest += bytes;
    if (m_rest.size() < kMostInMemory)
        return;
    if (!m_file)
        m_file.reset(std::tmpfile());
    std::size_t written = 0;
    for (ssize_t size = 1; m_file && size > 0 && written < m_rest.size(); written += std::max<ssize_t>(size, 0))
        size = pwrite(fileno(m_file.get()), m_rest.data() + written, m_rest.size() - written, m_filed + written);
    m_filed += written;
    m_rest.erase(0, written);
}

void LongContent::Cut(std::size_t size) {
    m_rest.resize(size - std::min(size, m_filed));
    m_filed = std::min(size, m_filed);
}

std::string LongContent::Bytes() const {
    std::string bytes;
    bytes.reserve(Size());
    ForEachBlock(0, Size(), [&](std::string_view block) { return bytes += block, true; });
    return bytes;
}

bool LongContent::IsIn(const std::wstring& path) const {
    const std::unique_ptr<std::FILE, Closer> file(std::fopen(Platform::NativePath(path).c_str(), "rbe"));
    struct stat status;
    if (!file || fstat(fileno(file.get()), &status) != 0 || static_cast<std::size_t>(status.st_size) != Size())
        return false;
    std::vector<char> theirs(std::max(kBlock, m_rest.size()));
    const auto isNext = [&](std::string_view ours) {
        return std::fread(theirs.data(), 1, ours.size(), file.get()) == ours.size() &&
               std::equal(ours.begin(), ours.end(), theirs.begin());
    };
    return ForEachBlock(0, Size(), isNext);
}

bool LongContent::Replace(const std::wstring& path) const {
    Platform::FileDraft draft(path);
    return WriteTo(draft.Path()) && draft.Commit();
}

bool LongContent::Create(const std::wstring& path) const {
    Platform::FileDraft draft(path);
    return WriteTo(draft.Path()) && draft.CommitAsNew();
}

bool LongContent::WriteTo(const std::wstring& path) const {
    if (path.empty())
        return false;
    const HANDLE file = CreateFileW(path.c_str(), GENERIC_WRITE, FILE_SHARE_READ | FILE_SHARE_WRITE, nullptr,
                                    OPEN_EXISTING, FILE_ATTRIBUTE_NORMAL, nullptr);
    if (file == INVALID_HANDLE_VALUE)
        return false;
    const bool isWritten = ForEachBlock(0, Size(), [&](std::string_view block) {
        DWORD written = 0;
        return WriteFile(file, block.data(), static_cast<DWORD>(block.size()), &written, nullptr) &&
               (written == block.size() || Platform::Fail(ERROR_WRITE_FAULT));
    });
    const DWORD error = GetLastError();
    CloseHandle(file);
    return isWritten || Platform::Fail(error);
}

bool LongContent::ForEachBlock(std::size_t start, std::size_t end, const TakeBlock& take) const {
    std::vector<char> block(std::min(kBlock, m_filed));
    while (start < std::min(end, m_filed)) {
        const std::size_t wanted = std::min(block.size(), std::min(end, m_filed) - start);
        const ssize_t size = pread(fileno(m_file.get()), block.data(), wanted, start);
        if (size <= 0)
            return Platform::Fail(ERROR_READ_FAULT);
        if (!take({block.data(), static_cast<std::size_t>(size)}))
            return false;
        start += size;
    }
    return start >= end || take(std::string_view(m_rest).substr(start - m_filed, end - start));
}
