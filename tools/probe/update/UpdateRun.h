#pragma once

#include "update/engine/context/UpdateUtilContextInternal.h"

#include <ostream>

namespace Probe {

/// The update engine, with the settings as they are. It prints each event on a line, at once.
class UpdateRun {
public:
    explicit UpdateRun(std::ostream& out);

    /// From then on the engine is stopped, whatever it is doing.
    void StopAfter(DWORD milliseconds);

    // These return when the work has ended, and throw std::runtime_error unless it has succeeded.

    void Synchronize();
    /// A name without a version stands for the one on offer.
    void Fetch(const std::vector<std::string>& names);

    void PrintPackages() const;

private:
    void Print(const std::string& line) const;
    void ListenToCatalog();
    void ListenToDownloader();
    std::string FullNameOnOffer(const std::string& name) const;
    void DeliverEventsUntil(const std::function<bool()>& isOver);
    void Stop();

    std::ostream& m_out;
    UpdateUtil::UpdateUtilContextInternal m_engine;
    std::vector<UpdateUtil::Connection> m_connections;

    std::set<std::string> m_downloaded;
    bool m_isDownloadOver = false;
    std::optional<std::chrono::steady_clock::time_point> m_stopTime;
};

} // namespace Probe
