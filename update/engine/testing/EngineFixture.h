#pragma once

#include "update/engine/IPackageDownloader.h"
#include "update/engine/IPackagesInfoStorage.h"
#include "update/engine/UpdateUtilContext.h"
#include "update/engine/testing/TestStore.h"

#include <gmock/gmock.h>

/// A started engine with an empty store, for a user who wants no checks by themselves. Its events are noted as words.
class TestEngine {
public:
    using Events = std::vector<std::string>;

    explicit TestEngine(const std::vector<std::wstring>& servers = {});

    UpdateUtil::UpdateUtilContext& Context() { return m_context; }
    UpdateUtil::IPackagesInfoStorage& Catalog() const { return *m_context.GetPackagesCatalog(); }
    UpdateUtil::IPackageDownloader& Downloader() const { return *m_context.GetPackageDownloader(); }

    /// Those that have been raised since the last call.
    Events TakeEvents();
    /// The same, once one of these has come.
    Events AwaitEvents(const std::set<std::string>& last);

    /// These two run to their end.
    Events Synchronize();
    Events Download(const std::vector<std::string>& fullNames);

    /// The full names of the updates and the new packages.
    std::set<std::string> Offered() const;

    /// Progress is not among the events; this is the last one, "FILE BYTES of SIZE".
    const std::string& Progress() const { return m_progress; }

private:
    void Listen();

    Events m_events;
    std::string m_progress;
    UpdateUtil::UpdateUtilContext m_context;
    std::vector<UpdateUtil::Connection> m_connections;
};

/// A server of the second sample month, in either protocol.
class EngineFixture : public testing::TestWithParam<int> {
protected:
    bool IsPreparing() const { return GetParam() == 1; }

    /// Whether the temporary folder holds the maker's package and nothing else.
    static bool HasOnlyPackage(const std::string& fullName);

    Testing::UpdateServer m_server{Testing::UpdateServer::SampleTree(2), GetParam()};
};
