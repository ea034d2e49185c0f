#pragma once

#include <algorithm>
#include <typeinfo>

#include <litehtml/litehtml.h>

#include <litehtml/el_text.h>

namespace Platform::Html {

/// Text without blanks. Words that only tags keep apart are joined, and stay on one line where that can hold them.
class Word final : public litehtml::el_text {
public:
    using el_text::el_text;

    void Join(const Word& follower) { m_followersWidth = std::min(m_followersWidth + follower.m_size.width, kWidest); }

    /// Of a word together with those joined to it; 0 for one that stands alone, and for any other element.
    static int JoinedWidthOf(const litehtml::element& element) {
        if (element.get_display() != litehtml::display_inline_text || typeid(element) != typeid(Word))
            return 0;
        const auto& word = static_cast<const Word&>(element);
        return word.m_followersWidth ? word.m_size.width + word.m_followersWidth : 0;
    }

private:
    static constexpr int kWidest = 1 << 24;

    int m_followersWidth = 0;
};

} // namespace Platform::Html
