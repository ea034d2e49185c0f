#pragma once

#include "core/Exceptions.h"
#include "core/file/Compressed.h"
#include "core/file/FileRead.h"
#include "platform/MulDiv.h"
#include "update/packages/delta/DiffFormat.h"
#include "update/packages/delta/ReadAhead.h"

// A source and a diff have read() and file_size() as Tesvil::file_read_win32 has them; a target has Write(bytes).
// A damaged diff throws std::runtime_error.

namespace DiffLib {

class IDiffParserResultCallback {
public:
    /// Both append to the target.
    virtual void CopyFromSource(std::uint32_t offset, std::uint32_t count) = 0;
    virtual void CopyFromDiff(std::uint32_t offset, std::uint32_t count) = 0;

protected:
    ~IDiffParserResultCallback() = default;
};

class IProgressCallback {
public:
    /// The percentages grow strictly from 0. False cancels.
    virtual bool OnProgress(int percent) = 0;

protected:
    ~IProgressCallback() = default;
};

namespace Private {

/// Reads a range of the diff from front to back.
template <class Diff>
class DiffCursor {
public:
    DiffCursor(const Diff& diff, std::uint32_t begin, std::uint32_t end)
        : m_diff(diff), m_position(begin), m_end(end) {}

    std::uint32_t Position() const { return m_position; }
    std::uint32_t Left() const { return m_end - m_position; }

    std::uint16_t ReadWord() {
        const Tesvil::byte_span bytes = Take(2);
        return bytes[0] | bytes[1] << 8;
    }

    std::uint32_t ReadInteger() {
        constexpr unsigned kLongest = 5;
        std::uint8_t bytes[kLongest] = {Take(1)[0]};
        const unsigned length = Tesvil::compressed_integral_size(bytes[0]);
        if (length <= kLongest)
            std::ranges::copy(Take(length - 1), bytes + 1);
        return Tesvil::decode_compressed_integral(bytes, length);
    }

private:
    Tesvil::byte_span Take(std::uint32_t count) {
        if (count > Left())
            Tesvil::throw_beyond_eof();
        m_position += count;
        return Tesvil::as_bytes(m_diff.Read(m_position - count, count));
    }

    ReadAhead<Diff> m_diff;
    std::uint32_t m_position;
    std::uint32_t m_end;
};

inline void RequireValid(bool condition) {
    if (!condition)
        throw Tesvil::exception("Invalid diff file");
}

template <class Source, class Diff, class Target>
class Restorer final : public IDiffParserResultCallback {
public:
    Restorer(const Source& source, const Diff& diff, Target& target)
        : m_source(source), m_diff(diff), m_target(target) {}

    void CopyFromSource(std::uint32_t offset, std::uint32_t count) override {
        m_target.Write(m_source.Read(offset, count));
    }

    void CopyFromDiff(std::uint32_t offset, std::uint32_t count) override {
        m_target.Write(m_diff.Read(offset, count));
    }

private:
    ReadAhead<Source> m_source;
    ReadAhead<Diff> m_diff;
    Target& m_target;
};

} // namespace Private

/// Hands the diff's commands to the callback. False when the progress callback, which may be null, has cancelled.
template <class Diff>
bool ParseDiffFile(const Diff& diff, IDiffParserResultCallback* callback, IProgressCallback* progress) {
    if (!callback)
        throw Tesvil::exception("invalid result callback");
    if (!Tesvil::has_magic(diff, kMagic))
        throw Tesvil::exception("Invalid diff file format");

    const std::uint32_t size = diff.file_size();
    Private::DiffCursor head(diff, kMagic.size(), size);
    const std::uint32_t length = head.ReadInteger();
    Private::RequireValid(length <= head.Left());

    std::uint32_t data = head.Position() + length;
    Private::DiffCursor commands(diff, head.Position(), data);
    for (int reported = -1; commands.Left() != 0;) {
        const int percent = progress ? MulDiv(length - commands.Left(), 100, length) : reported;
        if (percent > reported && !progress->OnProgress(reported = percent))
            return false;

        const std::uint16_t word = commands.ReadWord();
        const std::uint32_t count = word & ~kInsertBit;
        if (word & kInsertBit) {
            Private::RequireValid(count <= kLongestInsert && count <= size - data);
            callback->CopyFromDiff(data, count);
            data += count;
        } else {
            callback->CopyFromSource(commands.ReadInteger(), count);
        }
    }
    Private::RequireValid(data == size);
    return true;
}

/// Writes the target in constant memory. After a cancellation (false) or a failure a part of it has been written.
template <class Source, class Diff, class Target>
bool RestoreNewFile(const Source& source, const Diff& diff, Target& target, IProgressCallback* progress) {
    Private::Restorer restorer(source, diff, target);
    return ParseDiffFile(diff, &restorer, progress);
}

} // namespace DiffLib
