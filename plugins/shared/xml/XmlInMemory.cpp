#include "plugins/shared/xml/XmlInMemory.h"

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
