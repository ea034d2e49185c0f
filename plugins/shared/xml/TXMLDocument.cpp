#include "plugins/shared/xml/TXMLDocument.h"

#include "platform/files/FileContent.h"
#include "platform/files/Files.h"
#include "platform/files/Paths.h"
#include "platform/text/CodePages.h"
#include "platform/windows/Input.h"
#include "platform/windows/MessageBox.h"
#include "plugins/shared/xml/XmlInMemory.h"
#include "plugins/shared/xml/XmlTree.h"

#include <fstream>
#include <sstream>

using namespace Platform;

namespace {

std::string Utf16File(std::wstring_view text) {
    return "\xFF\xFE" + ToUtf16Bytes(text);
}

bool IsWebAddress(std::wstring_view url) {
    std::string start = ToUtf8(url.substr(0, std::wstring_view(L"https://").size()));
    std::ranges::transform(start, start.begin(), [](char c) { return c >= 'A' && c <= 'Z' ? c + ('a' - 'A') : c; });
    return start.starts_with("http://") || start == "https://";
}

/// Whether the file can be written; one that is not there yet gets the text.
bool ClaimFile(const std::wstring& path, const std::wstring& text) {
    return PathFileExistsW(path.c_str()) ? MayReplaceFile(path) : ReplaceFileContent(path, Utf16File(text));
}

} // namespace

TXMLDocument::Result TXMLDocument::LoadDocument(const std::wstring& url, const XmlReading& reading) {
    Take(nullptr);
    if (!IsWebAddress(url)) {
        std::ifstream file(NativePath(url), std::ios::binary);
        return Take(file ? XmlTree::Parse(file, reading) : nullptr);
    }
    const auto bytes = m_loadFromWeb ? m_loadFromWeb(url) : std::nullopt;
    if (!bytes)
        return Failed;
    std::istringstream content(*bytes);
    return Take(XmlTree::Parse(content, reading));
}

TXMLObject* TXMLDocument::CreateDocument(const std::wstring& url, const std::wstring& rootTag) {
    const std::wstring text = L"<?xml version=\"1.0\"?><" + rootTag + L"></" + rootTag + L">";
    if (!ClaimFile(url, text)) {
        MessageBoxW(GetActiveWindow(), (L"Невозможно создать файл: \r\n" + url).c_str(), nullptr, MB_OK);
        return nullptr;
    }
    return NewDocument(rootTag);
}

TXMLObject* TXMLDocument::NewDocument(const std::wstring& rootTag) {
    return Take(XmlTree::Parse(ToUtf8(L'<' + rootTag + L"/>"))) == Done ? Root() : nullptr;
}

TXMLDocument::Result TXMLDocument::WriteDocument(const std::wstring& url) const {
    if (!m_tree || !m_tree->Root())
        return NoDocument;
    return ReplaceFileContent(url, FileContent()) ? Done : Failed;
}

std::string TXMLDocument::FileContent() const {
    return XmlFileContent(m_tree->Text());
}

void TXMLDocument::ClearDocument() {
    if (xmlNode* root = m_tree ? m_tree->Root() : nullptr)
        m_tree->Remove(root);
    m_root = nullptr;
}

TXMLObject* TXMLDocument::Root() {
    if (xmlNode* root = !m_root && m_tree ? m_tree->Root() : nullptr)
        m_root = std::make_unique<TXMLObject>(m_tree, root);
    return m_root.get();
}

TXMLDocument::Result TXMLDocument::Take(std::shared_ptr<XmlTree> tree) {
    m_root = nullptr;
    m_tree = std::move(tree);
    return m_tree ? Done : Failed;
}
