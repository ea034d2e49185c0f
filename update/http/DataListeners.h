#pragma once

#include "core/file/FileWrite.h"

#include <cstdint>
#include <limits>
#include <optional>
#include <string>
#include <string_view>

namespace AtlHttpClient {

/// Hears of the progress of a body with status 200 or 206. An answer of false, or an exception, ends the transfer.
class IDataRecvListener {
public:
    /// The number of bytes that have just come. A download's last call is with 0.
    virtual bool OnData(std::uint32_t bytes) = 0;

protected:
    ~IDataRecvListener() = default;
};

/// A listener that takes the body, which the request then does not keep.
class IDataRecvListenerInternal : public IDataRecvListener {
public:
    /// The offset in the resource at which the body begins.
    virtual void OnStart(std::uint32_t offset) = 0;
    /// Each piece, before OnData tells of it.
    virtual void WriteBody(std::string_view bytes) = 0;

protected:
    ~IDataRecvListenerInternal() = default;
};

/// Writes a body into a file as it comes: after what is there when the server sends the rest, else in its place. A
/// failed transfer leaves what has come; one that never began leaves the file alone.
class FileWriteListener final : public IDataRecvListenerInternal {
public:
    static constexpr std::uint32_t kAnySize = std::numeric_limits<std::uint32_t>::max();

    /// The inner listener may be null. A body that would make the file longer than `greatestSize` fails the transfer,
    /// and the file is deleted.
    FileWriteListener(std::wstring path, IDataRecvListener* inner, std::uint32_t greatestSize = kAnySize)
        : m_path(std::move(path)), m_inner(inner), m_greatestSize(greatestSize) {}

    void OnStart(std::uint32_t offset) override;
    void WriteBody(std::string_view bytes) override;
    bool OnData(std::uint32_t bytes) override { return !m_inner || m_inner->OnData(bytes); }

private:
    std::wstring m_path;
    IDataRecvListener* m_inner;
    std::uint32_t m_greatestSize;
    std::optional<Tesvil::file_write_win32> m_file;
    std::uint32_t m_size = 0;
};

} // namespace AtlHttpClient
