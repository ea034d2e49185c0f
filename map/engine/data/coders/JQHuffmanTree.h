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
    /// Far more than a block has words.
    static constexpr std::uint32_t kMostSymbols = 1 << 24;

    void WriteTable(BitWriter& writer) const;
    void WriteCode(std::uint32_t index, BitWriter& writer) const;

    /// Throws JqException unless every path ends in a leaf.
    void loadTable(BitReader& reader);
    /// The symbol indexes in the order of the leaves.
    const std::vector<std::uint32_t>& GetLeaves() const { return m_leaves; }
    /// From now on Decode gives labels[index] in place of an index. Labels are below kMostSymbols.
    void Relabel(std::span<const std::uint32_t> labels);

    /// Where the next few bits lead from the root.
    struct Shortcut {
        std::uint32_t target : 24; ///< a symbol index, or an inner node
        std::uint32_t length : 7;
        std::uint32_t isLeaf : 1;
    };

    /// For those who read on in the same bits. A long code leads to an inner node first.
    Shortcut Look(std::uint64_t bits) const { return m_shortcuts[bits & m_shortcutMask]; }

    std::uint32_t Decode(BitReader& reader) const {
        const Shortcut shortcut = Look(reader.PeekWord());
        reader.SkipBits(shortcut.length);
        return shortcut.isLeaf ? shortcut.target : DecodeFrom(shortcut.target, reader);
    }

private:
    friend JQHuffmanTree BuildHuffmanTree(std::span<const std::uint32_t> counts);

    struct Code {
        std::vector<std::uint8_t> bytes;
        std::size_t length = 0;
    };

    void AssignCodes();
    void FillShortcuts(std::uint32_t node, std::uint32_t path, std::uint32_t length);
    std::uint32_t DecodeFrom(std::uint32_t node, BitReader& reader) const;

    std::vector<std::array<std::uint32_t, 2>> m_nodes;
    std::vector<std::uint32_t> m_leaves;
    std::vector<Code> m_codes;
    std::vector<Shortcut> m_shortcuts;
    std::uint64_t m_shortcutMask = 0;
};

/// The tree for symbols that occur so often. Throws JqException when there are none.
JQHuffmanTree BuildHuffmanTree(std::span<const std::uint32_t> counts);

} // namespace jqMap::jqcmp
