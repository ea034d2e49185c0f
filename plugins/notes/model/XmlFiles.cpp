#include "plugins/notes/model/XmlFiles.h"

#include "platform/files/FileContent.h"
#include "platform/text/CodePages.h"
#include "plugins/notes/model/Exceptions.h"

#include <cctype>
#include <tinyxml.h>

namespace LumoNotes {
namespace {

/// The parser calls itself for each level, and the notes need four.
constexpr int kDeepest = 100;
/// It compares each attribute of a tag with all before it, and the notes have none.
constexpr std::size_t kLongestTag = 10'000;

struct Tag {
    std::size_t length; ///< to its end, or that of the text
    int levels;         ///< that it opens, or closes when negative
};

bool BeginsName(std::string_view text) {
    return !text.empty() && (text[0] == '_' || text[0] & 0x80 || std::isalpha(text[0]));
}

std::size_t LengthTo(std::string_view text, std::string_view end) {
    return std::min(text.find(end), text.size() - end.size()) + end.size();
}

Tag ReadElementTag(std::string_view text) {
    char quote = 0;
    for (std::size_t i = 1; i < text.size(); ++i)
        if (quote)
            quote = text[i] == quote ? 0 : quote;
        else if (text[i] == '"' || text[i] == '\'')
            quote = text[i];
        else if (text[i] == '>')
            return {i + 1, text[i - 1] == '/' ? 0 : 1};
    return {text.size(), 1};
}

/// The tag at the start of a text, told from others as the parser does it.
Tag ReadTag(std::string_view text) {
    for (const auto& [start, end] : {std::pair("<![CDATA[", "]]>"), std::pair("<!--", "-->")})
        if (text.starts_with(start))
            return {LengthTo(text, end), 0};
    if (text.starts_with("</"))
        return {LengthTo(text, ">"), -1};
    return BeginsName(text.substr(1)) ? ReadElementTag(text) : Tag{LengthTo(text, ">"), 0};
}

bool CanBeParsed(std::string_view xml) {
    int depth = 0;
    for (std::size_t start; (start = xml.find('<')) != xml.npos;) {
        xml.remove_prefix(start);
        const Tag tag = ReadTag(xml);
        depth = std::max(depth + tag.levels, 0);
        if (depth > kDeepest || (tag.levels > 0 && tag.length > kLongestTag))
            return false;
        xml.remove_prefix(tag.length);
    }
    return true;
}

/// Up to the first carriage return or part of a letter.
std::size_t SoundLength(std::string_view text) {
    std::size_t length = 0;
    while (length < text.size() && text[length] != '\r') {
        const auto letter = Platform::ReadUtf8Sequence(text.substr(length));
        if (!letter)
            break;
        length += letter->length;
    }
    return length;
}

/// With single line feeds, and without parts of letters: the parser trusts the first byte of one for its length.
std::string Repaired(std::string_view text) {
    std::string result;
    result.reserve(text.size());
    while (true) {
        const std::size_t sound = SoundLength(text);
        result += text.substr(0, sound);
        text.remove_prefix(sound);
        if (text.empty())
            return result;
        if (text[0] != '\r')
            result += "\uFFFD";
        else if (!text.starts_with("\r\n"))
            result += '\n';
        text.remove_prefix(1);
    }
}

bool Parse(TiXmlDocument& document, std::string_view text) {
    const std::string repaired = Repaired(text.substr(0, text.find('\0')));
    if (!CanBeParsed(repaired))
        return false;
    document.SetTabSize(0); // or it counts lines and columns
    document.Parse(repaired.c_str(), nullptr, TIXML_ENCODING_UTF8);
    if (!document.Error() && document.RootElement())
        return true;
    document.Clear();
    return false;
}

} // namespace

void LoadXmlFile(const std::wstring& path, TiXmlDocument& document) {
    document.Clear();
    const std::string bytes = Platform::ReadFileContent(path).value_or("");
    if (bytes.empty())
        throw loadException(L"Не удалось прочитать данные из файла.");
    if (!ParseXmlFile(bytes, document))
        throw loadException(L"Не удалось найти в файле заметки. Файл испорчен.");
}

bool ParseXmlFile(std::string_view bytes, TiXmlDocument& document) {
    return Parse(document, bytes) || Parse(document, Platform::ToUtf8(Platform::FromUtf16Bytes(bytes)));
}

std::string XmlFileContent(const TiXmlDocument& document) {
    TiXmlPrinter printer;
    document.Accept(&printer);
    std::string content;
    for (const char letter : std::string_view(printer.CStr(), printer.Size()))
        if (letter == '\n')
            content += "\r\n";
        else
            content += letter;
    return content;
}

} // namespace LumoNotes
