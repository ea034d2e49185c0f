#include "platform/html/tree/Markup.h"

#include "platform/html/tree/Ascii.h"
#include "platform/text/CodePages.h"

#include <ranges>
#include <unordered_map>

namespace Platform::Html {
namespace {

// The card of a firm with thousands of branches passes.
constexpr std::size_t kLongestMarkup = 64 << 20;
constexpr int kMostTags = 1'000'000;
constexpr int kMostAttributes = 256;

constexpr std::string_view kUtf8Mark = "\xEF\xBB\xBF";
constexpr std::string_view kUtf16Mark = "\xFF\xFE";

/// Text holds none of the lowest control codes, while they are the high bytes of Latin and Cyrillic UTF-16.
bool LooksLikeUtf16(std::string_view bytes) {
    constexpr unsigned char kCyrillicBlock = 4;
    constexpr std::size_t kSampleUnits = 32;
    const auto isTelling = [&](int unit) {
        return bytes[2 * unit] != 0 && static_cast<unsigned char>(bytes[2 * unit + 1]) <= kCyrillicBlock;
    };
    // The text may begin with a dash or the like, which is neither; then most of its units must tell.
    const auto units = std::views::iota(0, static_cast<int>(std::min(bytes.size() / 2, kSampleUnits)));
    return !units.empty() && (isTelling(0) || 2 * std::ranges::count_if(units, isTelling) > std::ssize(units));
}

/// These switch the parser into modes of their own, on some of which it aborts.
bool IsUnsupported(std::string_view tag) {
    return IsOneOf(tag, {"svg", "math", "template", "frameset", "frame", "iframe", "isindex", "plaintext", "xmp",
                         "noembed", "noframes", "noscript", "textarea", "select", "menuitem", "script"});
}

bool ClosesItsPredecessor(std::string_view tag) {
    return IsOneOf(tag, {"p", "td", "th", "tr", "li", "dd", "dt", "a", "nobr", "option", "tbody", "html", "body"});
}

bool IsContainer(std::string_view tag) {
    return IsOneOf(tag, {"table", "ul", "ol", "dl"});
}

bool ClosesAllInside(std::string_view tag) {
    return IsContainer(tag) || IsOneOf(tag, {"div", "p", "td", "th", "tr", "li"});
}

struct Tag {
    std::string name;
    std::string_view text; ///< Without the closing ">" or "/>".
    bool isEnd = false;
    bool isEmpty = false;
    int attributeCount = 0;
};

/// Its name and value, as they are written.
std::pair<std::string_view, std::string_view> TakeAttribute(std::string_view& rest) {
    const std::string_view start = rest;
    Take(rest, 1);
    TakeWhile(rest, [](char c) { return !IsBlank(c) && c != '/' && c != '>' && c != '='; });
    const std::string_view name = start.substr(0, start.size() - rest.size());
    TakeWhile(rest, IsBlank);
    if (!Skip(rest, '='))
        return {name, {}};
    TakeWhile(rest, IsBlank);
    if (!rest.starts_with('"') && !rest.starts_with('\''))
        return {name, TakeWhile(rest, [](char c) { return !IsBlank(c) && c != '>'; })};
    const char quote = Take(rest, 1)[0];
    const std::string_view value = Take(rest, rest.find(quote));
    Take(rest, 1);
    return {name, value};
}

/// From the rest of a tag. Of several with one name the first counts.
SharedValues ReadAttributes(std::string_view text) {
    NamedValues attributes;
    while (!text.empty()) {
        if (IsBlank(text[0]) || text[0] == '/') {
            Take(text, 1);
            continue;
        }
        const auto [written, value] = TakeAttribute(text);
        const std::string name = ToLower(written);
        if (IsAttributeName(name) && !FindValue(attributes, name))
            attributes.emplace_back(name, value);
    }
    return std::make_shared<const NamedValues>(std::move(attributes));
}

/// Nothing for a tag that the text ends in.
std::optional<Tag> ReadTag(std::string_view& rest) {
    const std::string_view start = rest;
    Tag tag;
    Take(rest, 1);
    tag.isEnd = Skip(rest, '/');
    tag.name = ToLower(TakeWhile(rest, [](char c) { return !IsBlank(c) && c != '/' && c != '>'; }));
    while (!rest.empty() && rest[0] != '>') {
        tag.isEmpty = rest[0] == '/';
        if (tag.isEmpty || IsBlank(rest[0])) {
            Take(rest, 1);
        } else {
            TakeAttribute(rest);
            ++tag.attributeCount;
        }
    }
    tag.text = start.substr(0, start.size() - rest.size() - tag.isEmpty);
    return Skip(rest, '>') ? std::optional(std::move(tag)) : std::nullopt;
}

void SkipPast(std::string_view& rest, std::string_view end) {
    Take(rest, rest.find(end));
    Take(rest, end.size());
}

std::string_view TakeRawText(std::string_view& rest, std::string_view tag) {
    std::size_t end = rest.find("</");
    while (end != rest.npos && ToLower(rest.substr(end + 2, tag.size())) != tag)
        end = rest.find("</", end + 2);
    const std::string_view text = Take(rest, end);
    SkipPast(rest, ">");
    return text;
}

class Preparer {
public:
    explicit Preparer(std::string_view html) : m_rest(html) { m_output.reserve(html.size()); }

    std::optional<PreparedMarkup> Run() {
        while (!m_rest.empty()) {
            m_output += Take(m_rest, m_rest.find('<'));
            if (!m_rest.empty() && !CopyMarkup())
                return std::nullopt;
        }
        return PreparedMarkup{std::move(m_output), std::move(m_sheets), std::move(m_attributes)};
    }

private:
    bool CopyMarkup() {
        const std::string_view name = m_rest.substr(m_rest.starts_with("</") ? 2 : 1);
        if (!name.empty() && IsLetter(name[0])) {
            const auto tag = ReadTag(m_rest);
            return !tag || CopyTag(*tag);
        }
        if (m_rest.starts_with("<!--")) {
            SkipPast(m_rest, "-->");
        } else if (m_rest.starts_with("<!") || m_rest.starts_with("<?") || m_rest.starts_with("</")) {
            SkipPast(m_rest, ">");
        } else {
            m_output += "&lt;";
            Take(m_rest, 1);
        }
        return true;
    }

    bool CopyTag(const Tag& tag) {
        const bool opens = !tag.isEnd && !tag.isEmpty;
        const bool isRaw = opens && IsOneOf(tag.name, {"style", "title", "script"});
        const std::string_view rawText = isRaw ? TakeRawText(m_rest, tag.name) : std::string_view();
        if (IsUnsupported(tag.name))
            return true;

        CopyStart(tag);
        if (tag.isEnd)
            Close(tag.name);
        else if (opens && !isRaw)
            Open(tag.name);
        else if (!IsVoidTag(tag.name))
            m_output.append(tag.name == "style" ? SetAside(rawText) : std::string(rawText))
                .append("</")
                .append(tag.name)
                .append(">");
        return ++m_tagCount <= kMostTags && tag.attributeCount <= kMostAttributes && m_open.size() <= kDeepestNesting;
    }

    void CopyStart(const Tag& tag) {
        // The parser looks at what an <input> is, and knows what stands for what after a "&".
        const bool isPlain = !tag.isEnd && tag.name != "input" && tag.text.find_first_of("&\r") == tag.text.npos;
        if (tag.attributeCount == 0 || !isPlain) {
            m_output.append(tag.text).append(">");
            return;
        }
        const std::string_view attributes = tag.text.substr(1 + tag.name.size());
        const auto [known, isNew] = m_indexes.try_emplace(attributes, m_attributes.size());
        if (isNew)
            m_attributes.push_back(ReadAttributes(attributes));
        m_output.append("<").append(tag.name).append({' ', kIndexMark}).append(std::to_string(known->second)) += '>';
    }

    std::string SetAside(std::string_view sheet) {
        m_sheets.push_back(sheet);
        return std::to_string(m_sheets.size() - 1);
    }

    // The open elements are only an estimate of the parser's own list, whose length makes its work quadratic.
    void Open(const std::string& tag) {
        if (IsVoidTag(tag))
            return;
        if (ClosesItsPredecessor(tag)) {
            const auto nearest = std::find_if(m_open.rbegin(), m_open.rend(), [&](const std::string& open) {
                return open == tag || IsContainer(open);
            });
            if (nearest != m_open.rend() && *nearest == tag)
                Close(tag);
        }
        m_open.push_back(tag);
    }

    void Close(const std::string& tag) {
        const auto found = std::find(m_open.rbegin(), m_open.rend(), tag);
        if (found != m_open.rend())
            m_open.erase(found.base() - 1, ClosesAllInside(tag) ? m_open.end() : found.base());
    }

    std::string_view m_rest;
    std::string m_output;
    std::vector<std::string_view> m_sheets;
    std::vector<SharedValues> m_attributes;
    std::unordered_map<std::string_view, std::size_t> m_indexes; ///< Of attributes, by their text.
    std::vector<std::string> m_open;
    int m_tagCount = 0;
};

} // namespace

std::string DecodeMarkup(std::string_view bytes) {
    const bool isUtf16 = bytes.starts_with(kUtf16Mark) || LooksLikeUtf16(bytes);
    std::string text = isUtf16 ? ToUtf8(FromUtf16Bytes(bytes)) : std::string(bytes);
    std::size_t start = 0;
    while (text.compare(start, kUtf8Mark.size(), kUtf8Mark) == 0)
        start += kUtf8Mark.size();
    text.erase(0, start);
    std::erase(text, '\0');
    return text;
}

std::optional<PreparedMarkup> PrepareMarkup(std::string_view html) {
    return html.size() > kLongestMarkup ? std::nullopt : Preparer(html).Run();
}

} // namespace Platform::Html
