#include "map/engine/data/coders/JQHuffmanTree.h"

#include "map/engine/data/JqException.h"

#include <algorithm>
#include <bit>

namespace jqMap::jqcmp {
namespace {

constexpr unsigned kMostShortcutBits = 10;

unsigned WidthOf(std::uint64_t value) {
    return static_cast<unsigned>(std::bit_width(value | 1));
}

struct Subtree {
    std::uint64_t weight;
    std::uint32_t id; ///< a symbol index, or n + the number of the merge that made it
};

/// How it breaks ties decides the codes, and with them the bytes written; the standard heap promises no such order.
class LightestFirst {
public:
    void Push(Subtree subtree) {
        m_heap.push_back(subtree);
        for (std::size_t i = m_heap.size() - 1; MoveUp(i);)
            i = (i - 1) / 2;
    }

    Subtree Pop() {
        const Subtree top = m_heap.front();
        const Subtree last = m_heap.back();
        m_heap.pop_back();
        if (m_heap.empty())
            return top;
        std::size_t hole = SinkHole();
        for (m_heap[hole] = last; MoveUp(hole);)
            hole = (hole - 1) / 2;
        return top;
    }

private:
    bool MoveUp(std::size_t i) {
        if (i == 0 || m_heap[i].weight >= m_heap[(i - 1) / 2].weight)
            return false;
        std::swap(m_heap[i], m_heap[(i - 1) / 2]);
        return true;
    }

    std::size_t SinkHole() {
        std::size_t hole = 0;
        for (std::size_t child = 1; child < m_heap.size(); child = 2 * hole + 1) {
            if (child + 1 < m_heap.size() && m_heap[child + 1].weight <= m_heap[child].weight)
                ++child;
            m_heap[hole] = m_heap[child];
            hole = child;
        }
        return hole;
    }

    std::vector<Subtree> m_heap;
};

/// The pairs of subtree ids in the order in which they are joined; the last pair makes the root.
std::vector<std::array<std::uint32_t, 2>> Merges(std::span<const std::uint32_t> counts) {
    const auto n = static_cast<std::uint32_t>(counts.size());
    LightestFirst heap;
    for (std::uint32_t index = 0; index < n; ++index)
        heap.Push({counts[index], index});

    std::vector<std::array<std::uint32_t, 2>> merges;
    for (std::uint32_t id = n; id < 2 * n - 1; ++id) {
        const Subtree left = heap.Pop();
        const Subtree right = heap.Pop();
        merges.push_back({left.id, right.id});
        heap.Push({left.weight + right.weight, id});
    }
    return merges;
}

} // namespace

JQHuffmanTree BuildHuffmanTree(std::span<const std::uint32_t> counts) {
    if (counts.empty())
        throw JqException(L"Invalid huffman size");
    const auto n = static_cast<std::uint32_t>(counts.size());
    const auto merges = Merges(counts);

    JQHuffmanTree tree;
    std::vector<std::uint32_t> nodeOfMerge(merges.size());
    const auto number = [&](std::uint32_t id) {
        if (id < n) {
            tree.m_leaves.push_back(id);
            return static_cast<std::uint32_t>(n - 2 + tree.m_leaves.size());
        }
        tree.m_nodes.emplace_back();
        return nodeOfMerge[id - n] = static_cast<std::uint32_t>(tree.m_nodes.size() - 1);
    };
    number(2 * n - 2);
    for (std::size_t merge = merges.size(); merge-- > 0;) {
        const std::uint32_t right = number(merges[merge][1]);
        const std::uint32_t left = number(merges[merge][0]);
        tree.m_nodes[nodeOfMerge[merge]] = {left, right};
    }
    tree.AssignCodes();
    return tree;
}

void JQHuffmanTree::AssignCodes() {
    std::vector<Code> ofNode(m_nodes.size() + m_leaves.size());
    for (std::size_t node = 0; node < m_nodes.size(); ++node) {
        for (const unsigned bit : {0, 1}) {
            Code& code = ofNode[m_nodes[node][bit]] = ofNode[node];
            code.bytes.resize(code.length / 8 + 1);
            code.bytes.back() |= bit << code.length++ % 8;
        }
    }
    m_codes.resize(m_leaves.size());
    for (std::size_t leaf = 0; leaf < m_leaves.size(); ++leaf)
        m_codes[m_leaves[leaf]] = std::move(ofNode[m_nodes.size() + leaf]);
}

void JQHuffmanTree::WriteTable(BitWriter& writer) const {
    const auto n = static_cast<std::uint32_t>(m_leaves.size());
    const unsigned leafWidth = WidthOf(n - 1);
    writer.WriteVarUInt(n);
    writer.WriteVarUInt(leafWidth);
    for (const auto& children : m_nodes) {
        for (const std::uint32_t child : children)
            writer.WriteBits(child, WidthOf(2 * n - 2));
    }
    for (const std::uint32_t index : m_leaves)
        writer.WriteBits(index, leafWidth);
}

void JQHuffmanTree::WriteCode(std::uint32_t index, BitWriter& writer) const {
    const Code& code = m_codes.at(index);
    writer.WriteRaw(code.bytes.data(), code.length);
}

void JQHuffmanTree::loadTable(BitReader& reader) {
    const std::uint32_t n = reader.ReadVarUInt();
    const std::uint32_t leafWidth = reader.ReadVarUInt();
    const unsigned nodeWidth = WidthOf(2 * n - 1);
    if (n == 0 || n > kMostSymbols || leafWidth > 32 || std::uint64_t{n - 1} * 2 * nodeWidth > reader.BitsLeft())
        throw JqException(kCorruptedTable);

    m_nodes.resize(n - 1);
    for (std::uint32_t node = 0; node < n - 1; ++node) {
        for (std::uint32_t& child : m_nodes[node]) {
            child = reader.ReadBits(nodeWidth);
            if (child <= node || child >= 2 * n - 1)
                throw JqException(kCorruptedTable);
        }
    }
    m_leaves.resize(n);
    for (std::uint32_t& index : m_leaves)
        index = reader.ReadBits(leafWidth);
    if (std::ranges::max(m_leaves) >= kMostSymbols)
        throw JqException(kCorruptedTable);

    m_shortcuts.resize(std::size_t{1} << std::min(kMostShortcutBits, WidthOf(n) + 2));
    m_shortcutMask = m_shortcuts.size() - 1;
    FillShortcuts(0, 0, 0);
}

void JQHuffmanTree::Relabel(std::span<const std::uint32_t> labels) {
    for (std::uint32_t& index : m_leaves)
        index = labels[index];
    for (Shortcut& shortcut : m_shortcuts)
        if (shortcut.isLeaf)
            shortcut.target = labels[shortcut.target];
}

void JQHuffmanTree::FillShortcuts(std::uint32_t node, std::uint32_t path, std::uint32_t length) {
    const bool isLeaf = node >= m_nodes.size();
    if (!isLeaf && std::size_t{1} << length < m_shortcuts.size()) {
        FillShortcuts(m_nodes[node][0], path, length + 1);
        FillShortcuts(m_nodes[node][1], path | 1u << length, length + 1);
        return;
    }
    const Shortcut shortcut{isLeaf ? m_leaves[node - m_nodes.size()] : node, length, isLeaf};
    for (std::size_t bits = path; bits < m_shortcuts.size(); bits += std::size_t{1} << length)
        m_shortcuts[bits] = shortcut;
}

std::uint32_t JQHuffmanTree::DecodeFrom(std::uint32_t node, BitReader& reader) const {
    while (node < m_nodes.size())
        node = m_nodes[node][reader.ReadBits(1)];
    return m_leaves[node - m_nodes.size()];
}

} // namespace jqMap::jqcmp
