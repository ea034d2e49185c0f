#pragma once

#include "plugins/shared/saving/LongContent.h"

#include <cstdint>
#include <vector>

/// From which states of a file one comes. It has what these had, but for what somebody has deleted or changed who knew
/// them. A comment at the file's end tells that, since older versions and other programs leave it out of what they
/// write. A content without one, or with another's, comes from itself alone.
///
/// Nobody can tell of such a one whether it lacks a thing that its writer has deleted, or that is newer than it; nor
/// whether it has a new name or a former one. So what either side has stays, and may have been deleted or renamed.
class Descent {
public:
    /// Who writes the file, and how often so far.
    struct Writer {
        std::uint64_t id = 0;
        std::uint64_t states = 0;
    };

    Descent() = default;
    /// What is empty comes before all others.
    explicit Descent(const LongContent& content);
    /// Whether the file's end has such a comment.
    static bool IsStatedIn(const std::wstring& path);

    /// Whether it comes from that one, or is the same.
    bool Knows(const Descent& other) const;
    /// Whether it comes from all that both of these come from.
    bool HasAllOf(const Descent& one, const Descent& other) const;
    /// Whether the content is the one that this has been made for, whatever comment that has.
    bool IsOf(const LongContent& content) const;

    void Add(const Descent& other);
    void Add(const Writer& writer);
    /// Ends the content, which is XML, with the comment, in place of a former one.
    void Mark(LongContent& content) const;

private:
    std::uint64_t StatesOf(std::uint64_t writer) const;

    std::uint64_t m_content = 0;
    /// The latest ones last.
    std::vector<Writer> m_writers;
};
