#include "plugins/shared/xml/XmlInMemory.h"

#include "platform/text/CodePages.h"
#include "plugins/shared/xml/XmlTree.h"

std::unique_ptr<TXMLObject> ParseXml(std::string_view bytes) {
    const auto tree = XmlTree::Parse(bytes);
    return tree && tree->Root() ? std::make_unique<TXMLObject>(tree, tree->Root()) : nullptr;
}

std::string XmlFileContent(std::string_view text) {
    std::string file = "\xFF\xFE" + Platform::ToUtf16Bytes(L"<?xml version=\"1.0\" encoding=\"UTF-16\"?>");
    file.reserve(file.size() + 2 * text.size());
    ForEachFilePiece(text, [&](std::string_view bytes) { file += bytes; });
    return file;
}

void ForEachFilePiece(std::string_view text, const std::function<void(std::string_view)>& take) {
    constexpr std::size_t kPiece = 1 << 14; // the whole as wide characters would take four times as much
    while (!text.empty()) {
        std::size_t length = std::min(text.size(), kPiece);
        while (length < text.size() && (text[length] & 0xC0) == 0x80) // within a character
            --length;
        take(Platform::ToUtf16Bytes(Platform::FromUtf8(text.substr(0, length))));
        text.remove_prefix(length);
    }
}
