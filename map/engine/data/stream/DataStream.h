#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace jqMap::jqcmp {

enum SeekOrigin { kFromStart = 0, kFromCurrent = 1 };

/// Where a seek from `position` leads in a stream of `size` bytes: it stops at both ends.
std::uint32_t SeekTarget(std::uint32_t position, std::uint32_t size, std::int64_t offset, SeekOrigin origin);

/// A stream belongs to one thread at a time.
class IDataStream {
public:
    virtual ~IDataStream() = default;

    /// 0 on success.
    virtual int Seek(std::int64_t offset, SeekOrigin origin) = 0;
    virtual std::uint32_t Tell() const = 0;
    virtual void Close() = 0;
};

class IDataInputStream : public IDataStream {
public:
    /// The number of bytes delivered, which is less than `count` at the end.
    virtual std::uint32_t Read(void* buffer, std::uint32_t count) = 0;
    virtual std::uint32_t GetSize() const = 0;

    std::uint32_t BytesLeft() const { return GetSize() > Tell() ? GetSize() - Tell() : 0; }

    // These throw JqException when fewer bytes are left, before anything is allocated.
    void ReadExactly(void* buffer, std::uint32_t count);
    std::vector<std::uint8_t> ReadBytes(std::uint32_t count);
    std::vector<std::uint8_t> ReadToEnd() { return ReadBytes(BytesLeft()); }
    void Skip(std::uint32_t count);

    template <class Number>
    Number ReadNumber() {
        Number value;
        ReadExactly(&value, sizeof value);
        return value;
    }
};

class IDataOutputStream : public IDataStream {
public:
    virtual void Write(const void* buffer, std::uint32_t count) = 0;

    void WriteBytes(std::span<const std::uint8_t> bytes);

    template <class Number>
    void WriteNumber(Number value) {
        Write(&value, sizeof value);
    }
};

/// An input stream that keeps its own position within a known size; seeks stop at both ends.
class JQBoundedInputStream : public IDataInputStream {
public:
    int Seek(std::int64_t offset, SeekOrigin origin) override;
    std::uint32_t Tell() const override { return m_position; }
    void Close() override { m_position = m_size = 0; }
    std::uint32_t Read(void* buffer, std::uint32_t count) override;
    std::uint32_t GetSize() const override { return m_size; }

protected:
    explicit JQBoundedInputStream(std::uint32_t size) : m_size(size) {}

    /// Is asked only for at least one byte, and only within the size.
    virtual std::uint32_t ReadAt(std::uint32_t position, void* buffer, std::uint32_t count) = 0;

private:
    std::uint32_t m_size;
    std::uint32_t m_position = 0;
};

} // namespace jqMap::jqcmp
