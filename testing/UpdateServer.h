#pragma once

#include <cstdint>
#include <cstdio>
#include <filesystem>
#include <string>
#include <vector>

namespace Testing {

/// A process of tools/updateserver, on a free port of loopback. It ends with the object, or with this process. A
/// failure to start it, and a command that it does not know, throw.
class UpdateServer {
public:
    struct Request {
        std::string method;
        std::string target; ///< As it was sent: "/ver3/infolist?platform=win32".
        std::string range;  ///< "bytes=100-", or empty.
        std::string body;
    };

    /// The protocol is 1, with preparation, or 2, with plain files.
    UpdateServer(const std::filesystem::path& tree, int protocol);
    ~UpdateServer();
    UpdateServer(const UpdateServer&) = delete;
    UpdateServer& operator=(const UpdateServer&) = delete;

    /// The sample tree of month 1, 2 or 3 (update/PACKAGES.md). It needs TESTS_RUN sample_updates.
    static std::filesystem::path SampleTree(int month);

    /// The base address.
    std::wstring Url() const;
    std::uint16_t Port() const { return m_port; }

    /// A rule or another command of tools/updateserver/README.md, such as "*.msiz cut 1000 times=1". It holds on
    /// return.
    void Tell(const std::string& command);

    /// What has come since the last call, in its order. A request is there before it is answered.
    std::vector<Request> TakeRequests();

    /// All feedback that it has accepted, in its order.
    std::vector<std::string> GetReports() const;

private:
    std::string ReadLine();
    void End();

    std::filesystem::path m_logFolder;
    std::size_t m_logTaken = 0;
    int m_process = 0;
    std::FILE* m_channel = nullptr; ///< A socket that is its standard input and output.
    std::uint16_t m_port = 0;
};

} // namespace Testing
