#pragma once

#include "plugins/shared/xml/XmlReading.h"

#include <optional>

/// An XML document, read from a file or a web address and written as UTF-16. For one thread.
class TXMLDocument {
public:
    /// What LoadDocument and WriteDocument return.
    enum Result { Done = 0, NoDocument = 1, Failed = 2 };

    /// Gives what lies at a web address, or nothing. It may show messages and run a message loop.
    using WebLoader = std::function<std::optional<std::string>(const std::wstring& address)>;

    /// Without a loader no web address can be loaded.
    explicit TXMLDocument(WebLoader loadFromWeb = {}) : m_loadFromWeb(std::move(loadFromWeb)) {}

    /// After a failure there is no document. Opens nothing but this one file or address.
    Result LoadDocument(const std::wstring& url, const XmlReading& reading = {});

    /// An empty document for that file, with its root element. The file is made at once if there is none, but one that
    /// is there keeps its content until WriteDocument. Tells the user, and gives null, when it can't be made.
    TXMLObject* CreateDocument(const std::wstring& url, const std::wstring& rootTag);

    /// The same without a file.
    TXMLObject* NewDocument(const std::wstring& rootTag);

    /// Replaces the file in one step, or leaves it as it was.
    Result WriteDocument(const std::wstring& url) const;
    /// What it writes. Needs a document.
    std::string FileContent() const;

    /// Lets go of the document; only the root, and what came from it, stays until the next one.
    void CloseDocument() { m_tree = nullptr; }

    /// Takes the root element out.
    void ClearDocument();

    /// The root element, which belongs to this object and lasts until the next load; null when there is none.
    TXMLObject* Root();

private:
    Result Take(std::shared_ptr<XmlTree> tree);

    WebLoader m_loadFromWeb;
    std::shared_ptr<XmlTree> m_tree;
    std::unique_ptr<TXMLObject> m_root;
};
