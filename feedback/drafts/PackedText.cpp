#include "feedback/drafts/PackedText.h"

namespace Feedback {
namespace {

[[noreturn]] void Fail() {
    throw std::runtime_error("a draft is damaged");
}

} // namespace

void PackedText::Value(std::wstring& text) {
    std::size_t size = text.size();
    Value(size);
    if (!m_isReading) {
        m_text += text;
        return;
    }
    if (size > m_text.size() - m_position)
        Fail();
    text = m_text.substr(m_position, size);
    m_position += size;
}

void PackedText::Size(std::size_t& size) {
    Value(size);
    if (m_isReading && size > m_text.size())
        Fail();
}

long long PackedText::ReadNumber() {
    const std::size_t end = m_text.find(L' ', m_position);
    if (end == std::wstring::npos)
        Fail();
    const long long number = std::stoll(m_text.substr(m_position, end - m_position));
    m_position = end + 1;
    return number;
}

} // namespace Feedback
