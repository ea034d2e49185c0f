#include "plugins/shared/saving/Descent.h"

#include "platform/files/Paths.h"
#include "platform/text/CodePages.h"

#include <algorithm>
#include <fstream>
#include <sstream>

namespace {

constexpr std::string_view kStart = "<!--descent ", kEnd = "-->\r\n";
/// A file that has passed through more windows since is joined like a stranger's.
constexpr std::size_t kMostWriters = 64;
/// In bytes, two for each letter.
constexpr std::size_t kLongest = 2 * (kMostWriters + 2) * 2 * 17;

struct Comment {
    std::string text;
    /// Where it starts in the content: at the end when there is none.
    std::size_t start = 0;
};

std::string EndOf(const LongContent& content) {
    const std::size_t size = content.Size();
    std::string end;
    content.ForEachBlock(size - std::min(size, kLongest), size,
                         [&](std::string_view block) { return end += block, true; });
    return end;
}

/// Whether a text that ends so is in UTF-16.
bool IsWide(std::string_view end) {
    return end.ends_with('\0');
}

Comment FindComment(const LongContent& content) {
    const std::size_t size = content.Size();
    std::string end = EndOf(content);
    const std::size_t width = IsWide(end) ? 2 : 1;
    if (width == 2)
        end = Platform::ToUtf8(Platform::FromUtf16Bytes(end));
    const std::size_t start = end.rfind(kStart);
    if (start == end.npos || !end.ends_with(kEnd))
        return {{}, size};
    return {end.substr(start + kStart.size()), size - width * (end.size() - start)};
}

std::uint64_t HashOf(const LongContent& content, std::size_t size) {
    std::uint64_t hash = 0xCBF29CE484222325;
    content.ForEachBlock(0, size, [&](std::string_view block) {
        for (const char byte : block)
            hash = (hash ^ static_cast<unsigned char>(byte)) * 0x100000001B3;
        return true;
    });
    return hash;
}

} // namespace

Descent::Descent(const LongContent& content) {
    const Comment comment = FindComment(content);
    m_content = HashOf(content, comment.start);
    std::istringstream numbers(comment.text);
    std::uint64_t hash = 0;
    numbers >> std::hex >> hash;
    for (Writer writer; hash == m_content && numbers >> writer.id >> writer.states;)
        m_writers.push_back(writer);
    if (m_writers.empty() && content.Size() > 0)
        m_writers.push_back({m_content, 1});
}

bool Descent::IsStatedIn(const std::wstring& path) {
    std::ifstream file(Platform::NativePath(path), std::ios::binary);
    if (!file.seekg(-static_cast<std::streamoff>(kLongest), std::ios::end)) {
        file.clear();
        file.seekg(0);
    }
    const std::string end(std::istreambuf_iterator<char>(file), {});
    return !FindComment(end).text.empty();
}

bool Descent::Knows(const Descent& other) const {
    if (other.m_writers.empty())
        return true;
    if (m_writers.size() < kMostWriters) // older versions save apart without what others have done
        return HasAllOf(other, other);
    const Writer& last = other.m_writers.back();
    return StatesOf(last.id) >= last.states;
}

bool Descent::HasAllOf(const Descent& one, const Descent& other) const {
    return std::ranges::all_of(one.m_writers, [&](const Writer& writer) {
        return StatesOf(writer.id) >= std::min(writer.states, other.StatesOf(writer.id));
    });
}

std::uint64_t Descent::StatesOf(std::uint64_t writer) const {
    const auto known = std::ranges::find(m_writers, writer, &Writer::id);
    return known == m_writers.end() ? 0 : known->states;
}

bool Descent::IsOf(const LongContent& content) const {
    return m_content == HashOf(content, FindComment(content).start);
}

void Descent::Add(const Descent& other) {
    for (const Writer& writer : other.m_writers)
        Add(writer);
}

void Descent::Add(const Writer& writer) {
    const auto same = std::ranges::find(m_writers, writer.id, &Writer::id);
    const Writer latest{writer.id, same == m_writers.end() ? writer.states : std::max(same->states, writer.states)};
    if (same != m_writers.end())
        m_writers.erase(same);
    else if (m_writers.size() == kMostWriters)
        m_writers.erase(m_writers.begin());
    m_writers.push_back(latest);
}

void Descent::Mark(LongContent& content) const {
    content.Cut(FindComment(content).start);
    const std::uint64_t hash = HashOf(content, content.Size());
    if (m_writers.size() == 1 && m_writers[0].id == hash) // which needs no words
        return;
    std::ostringstream text;
    text << kStart << std::hex << hash;
    for (const Writer& writer : m_writers)
        text << ' ' << writer.id << ' ' << writer.states;
    text << kEnd;
    const std::string comment = text.str();
    content.Append(IsWide(EndOf(content)) ? Platform::ToUtf16Bytes(Platform::FromUtf8(comment)) : comment);
}
