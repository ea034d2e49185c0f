#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

class XmlTree;
struct _xmlNode;

/// What a newer version has put into a file, and this one would lose when it writes it anew. Parts belong to the
/// elements that have a "uid", and to those right below the root.
class UnknownParts {
public:
    UnknownParts() = default;
    /// Of a file. The second text is what this version makes of it.
    UnknownParts(std::string_view bytes, std::string_view known);

    bool IsEmpty() const { return m_parts.empty(); }
    /// The bytes of another state of that file, with these parts.
    std::string AddedTo(std::string_view bytes) const;

private:
    std::shared_ptr<XmlTree> m_tree;
    /// Elements and attributes, by their owners.
    std::map<std::string, std::vector<_xmlNode*>> m_parts;
};
