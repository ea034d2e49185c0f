#pragma once

#include "map/engine/data/stream/BitReader.h"
#include "map/engine/data/stream/BitWriter.h"

#include <array>
#include <span>
#include <vector>

namespace jqMap::jqcmp {

constexpr wchar_t kCorruptedTable[] = L"JQHuffmanTree::loadTable corrupted stream";

/// Prefix codes for the symbol indexes 0 to n - 1. The n - 1 inner nodes are numbered from the root, 0; the leaves
/// follow them. A tree from BuildHuffmanTree writes codes, one filled by loadTable reads them.
class JQHuffmanTree {
public:
    void WriteTable(BitWriter& writer) const;
    void WriteCode(std::uint32_t index, BitWriter& writer) const;

    /// Throws JqException unless every path ends in a leaf.
    void loadTable(BitReader& reader);
    /// The symbol indexes in the order of the leaves.
    const std::vector<std::uint32_t>& GetLeaves() const { return m_leaves; }

    std::uint32_t Decode(BitReader& reader) const {
        const Shortcut shortcut = m_shortcuts[reader.PeekBits(m_shortcutBits)];
        reader.SkipBits(shortcut.length);
        return shortcut.isLeaf ? shortcut.target : DecodeFrom(shortcut.target, reader);
    }

private:
    friend JQHuffmanTree BuildHuffmanTree(std::span<const std::uint32_t> counts);

    struct Code {
        std::vector<std::uint8_t> bytes;
        std::size_t length = 0;
    };

    /// Where the next few bits lead from the root.
    struct Shortcut {
        std::uint32_t target; ///< a symbol index, or an inner node
        std::uint8_t length;
        bool isLeaf;
    };

    void AssignCodes();
    void FillShortcuts(std::uint32_t node, std::uint32_t path, std::uint8_t length);
    std::uint32_t DecodeFrom(std::uint32_t node, BitReader& reader) const;

    std::vector<std::array<std::uint32_t, 2>> m_nodes;
    std::vector<std::uint32_t> m_leaves;
    std::vector<Code> m_codes;
    std::vector<Shortcut> m_shortcuts;
    unsigned m_shortcutBits = 0;
};

/// The tree for symbols that occur so often. Throws JqException when there are none.
JQHuffmanTree BuildHuffmanTree(std::span<const std::uint32_t> counts);

} // namespace jqMap::jqcmp
