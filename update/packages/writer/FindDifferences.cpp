#include "update/packages/writer/FindDifferences.h"

#include "core/file/CompressedWriter.h"
#include "update/packages/delta/DiffFormat.h"

#include <algorithm>
#include <cstring>
#include <ostream>

namespace DiffLib {
namespace {

/// A shorter run compresses better as inserted bytes than as a command.
constexpr std::size_t kBlockSize = 16;
constexpr std::size_t kLeastStep = 8;
constexpr unsigned kMostSlotBits = 21;

/// Remembers where blocks lie that begin at even steps through the source.
class BlockIndex {
public:
    explicit BlockIndex(std::string_view source)
        : m_bits(std::clamp<unsigned>(std::bit_width(source.size() / kLeastStep) + 1, 1, kMostSlotBits)),
          m_offsets(std::size_t{1} << m_bits) {
        const std::size_t step = std::max(kLeastStep, source.size() / m_offsets.size() + 1);
        // Backwards, so that of equal blocks the first stays, from which a run of them is longest.
        for (std::size_t count = source.size() < kBlockSize ? 0 : (source.size() - kBlockSize) / step + 1; count-- > 0;)
            m_offsets[SlotOf(&source[count * step])] = count * step;
    }

    /// Only a guess, which may hold other bytes.
    std::size_t Find(const char* block) const { return m_offsets[SlotOf(block)]; }

private:
    std::size_t SlotOf(const char* block) const {
        constexpr std::uint64_t kMixer = 0x9E3779B97F4A7C15;
        std::uint64_t halves[2];
        std::memcpy(halves, block, kBlockSize);
        return (std::rotl(halves[0] * kMixer, 31) ^ halves[1]) * kMixer >> (64 - m_bits);
    }

    unsigned m_bits;
    std::vector<std::uint32_t> m_offsets;
};

struct Match {
    std::size_t source = 0;
    std::size_t target = 0;
    std::size_t length = 0;
};

class Differ {
public:
    Differ(std::string_view source, std::string_view target, std::ostream& commands, std::ostream& inserted)
        : m_source(source), m_target(target), m_index(source), m_commands(commands), m_inserted(inserted) {}

    void Run() {
        for (std::size_t position = 0; position + kBlockSize <= m_target.size();) {
            const Match match = BestMatchAt(position);
            if (match.length == 0) {
                ++position;
                continue;
            }
            InsertUpTo(match.target);
            Copy(match);
            position = m_done;
        }
        InsertUpTo(m_target.size());
    }

private:
    Match BestMatchAt(std::size_t position) const {
        // After a few replaced bytes the files usually go on in step.
        const Match inStep = MatchAround(m_lastCopyEnd + (position - m_done), position);
        const Match moved = MatchAround(m_index.Find(&m_target[position]), position);
        return moved.length > inStep.length ? moved : inStep;
    }

    /// Empty unless a whole block is equal there. It reaches back as far as the target is not yet written.
    Match MatchAround(std::size_t source, std::size_t target) const {
        if (source + kBlockSize > m_source.size() || std::memcmp(&m_source[source], &m_target[target], kBlockSize) != 0)
            return {};

        while (source > 0 && target > m_done && m_source[source - 1] == m_target[target - 1]) {
            --source;
            --target;
        }
        const std::string_view rest = m_target.substr(target);
        const auto end = std::ranges::mismatch(rest, m_source.substr(source)).in1;
        return {source, target, static_cast<std::size_t>(end - rest.begin())};
    }

    void InsertUpTo(std::size_t end) {
        m_inserted << m_target.substr(m_done, end - m_done);
        while (m_done < end) {
            const std::size_t count = std::min<std::size_t>(end - m_done, kLongestInsert);
            std::string command;
            Tesvil::append_little_endian<std::uint16_t>(command, kInsertBit | count);
            m_commands << command;
            m_done += count;
        }
    }

    void Copy(const Match& match) {
        for (std::size_t copied = 0; copied < match.length; copied += kLongestCopy) {
            std::string command;
            Tesvil::append_little_endian<std::uint16_t>(command,
                                                        std::min<std::size_t>(match.length - copied, kLongestCopy));
            Tesvil::append_compressed_integral(command, match.source + copied);
            m_commands << command;
        }
        m_done += match.length;
        m_lastCopyEnd = match.source + match.length;
    }

    std::string_view m_source;
    std::string_view m_target;
    BlockIndex m_index;
    std::ostream& m_commands;
    std::ostream& m_inserted;
    /// How much of the target the commands give so far.
    std::size_t m_done = 0;
    std::size_t m_lastCopyEnd = 0;
};

} // namespace

void FindDifferences(std::string_view source, std::string_view target, std::ostream& commands, std::ostream& inserted) {
    Differ(source, target, commands, inserted).Run();
}

} // namespace DiffLib
