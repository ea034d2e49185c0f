#include "plugins/shared/xml/XmlInMemory.h"

#include "platform/system/CodePages.h"
#include "plugins/shared/xml/XmlTree.h"

std::unique_ptr<TXMLObject> ParseXml(std::string_view bytes) {
    const auto tree = XmlTree::Parse(bytes);
    return tree && tree->Root() ? std::make_unique<TXMLObject>(tree, tree->Root()) : nullptr;
}

std::string MakeXml(const std::function<void(TXMLObject&)>& fill) {
    const auto tree = XmlTree::Parse("<root/>");
    TXMLObject root(tree, tree->Root());
    fill(root);
    return tree->Text();
}

std::string XmlFileContent(std::string_view text) {
    constexpr std::size_t kPiece = 1 << 20; // the whole as wide characters would take four times as much
    std::string file = "\xFF\xFE" + Platform::ToUtf16Bytes(L"<?xml version=\"1.0\" encoding=\"UTF-16\"?>");
    file.reserve(file.size() + 2 * text.size());
    while (!text.empty()) {
        std::size_t length = std::min(text.size(), kPiece);
        while (length < text.size() && (text[length] & 0xC0) == 0x80) // within a character
            --length;
        file += Platform::ToUtf16Bytes(Platform::FromUtf8(text.substr(0, length)));
        text.remove_prefix(length);
    }
    return file;
}
