#include "update/engine/server/SizeDescriber.h"

#include "update/engine/server/DeltaSource.h"
#include "update/engine/store/MsiLookup.h"
#include "update/engine/threads/StopCheckpoint.h"
#include "update/protocol/answers/AcceptName.h"

namespace UpdateUtil {

using namespace UpdateServerLib;
using V3::PackageFileType;
using V3::PackageParsedName;
using V3::PackageVersion;

namespace {

constexpr int kLongestDeltaInDays = 100;

/// A server that is well tells a size at once.
constexpr DWORD kSuspiciousSilence = 5'000;

std::optional<int> DayOf(const std::string& version) {
    const auto fits = [](char character, char form) {
        return form == '.' ? character == '.' : character >= '0' && character <= '9';
    };
    if (!std::ranges::equal(version, std::string_view("DD.MM.YYYY"), fits))
        return std::nullopt;
    return std::stoi(version) + 30 * std::stoi(version.substr(3)) + 360 * std::stoi(version.substr(6));
}

/// Empty when the set lacks the package.
PackageVersion VersionIn(const SharedPackages& packages, const std::string& name) {
    const auto found = packages->find(name);
    return found == packages->end() ? PackageVersion() : found->second.parsedName.version;
}

bool IsPossibleSize(std::uint32_t size) {
    return size > 0 && std::in_range<std::int32_t>(size);
}

prepare_packet_descr Fault(const std::string& fullName) {
    return {fullName, {}, PrepareStatus::Fault, 0, {}};
}

} // namespace

bool AreDatesClose(const PackageVersion& older, const PackageVersion& newer) {
    const std::optional<int> first = DayOf(older.number), last = DayOf(newer.number);
    return first && last && *first < *last && *last - *first <= kLongestDeltaInDays;
}

std::vector<prepare_packet_descr> SizeDescriber::Describe(const std::vector<std::string>& fullNames) {
    std::vector<prepare_packet_descr> descriptions;
    bool hasAnswered = false;
    for (const std::string& fullName : fullNames) {
        ThrowIfStopped(m_stopEvent);
        if (!AcceptName(fullName))
            continue;

        auto description = m_takesDeltas ? DescribeDelta(fullName) : std::nullopt;
        if (!description)
            description = DescribeWhole(fullName);
        hasAnswered |= description.has_value();
        descriptions.push_back(description.value_or(Fault(fullName)));
    }
    if (!descriptions.empty() && !hasAnswered) {
        m_connection.ResetCurrentServer(/*hasFailed*/ true);
        throw ServerFailedException("the server tells no sizes");
    }
    return descriptions;
}

std::optional<prepare_packet_descr> SizeDescriber::DescribeDelta(const std::string& fullName) const {
    const PackageParsedName package(fullName);
    const std::optional<PackageParsedName> source = FindDeltaSource(package);
    if (!source || !AreDatesClose(VersionIn(m_catalog.GetInstalled(), package.name),
                                  VersionIn(m_catalog.GetUpdates(), package.name)))
        return std::nullopt;

    const std::uint32_t size = m_requests.GetFileSizeOnce(
        {MakeDeltaPackageName(package, *source), PackageFileType::Delta}, m_stopEvent, kSuspiciousSilence);
    if (!IsPossibleSize(size) || !IsIntact(*source))
        return std::nullopt;
    return {{fullName, source->version.GetText(), PrepareStatus::Ready, static_cast<std::int32_t>(size), {}}};
}

/// Not when the server has no sign file for it, either.
bool SizeDescriber::IsIntact(const PackageParsedName& kept) const try {
    return m_connection.DownloadSignFile(kept, /*isDispensable*/ true, m_stopEvent)
        .VerifyDataFile(MsiLookup::FindMsiPath(kept.GetFullName()), StopCheckpoint(m_stopEvent));
} catch (...) {
    RethrowUnlessServersFault();
    return false;
}

std::optional<prepare_packet_descr> SizeDescriber::DescribeWhole(const std::string& fullName) {
    const std::optional<std::uint32_t> size = AskSize({PackageParsedName(fullName), PackageFileType::Msiz});
    if (!size)
        return std::nullopt;
    if (!IsPossibleSize(*size))
        return Fault(fullName);
    return {{fullName, {}, PrepareStatus::Ready, static_cast<std::int32_t>(*size), {}}};
}

std::optional<std::uint32_t> SizeDescriber::AskSize(const FileServerRequests::File& file) try {
    const std::optional<std::uint32_t> size = m_requests.GetFileSize(file, m_stopEvent, kSuspiciousSilence);
    m_wasSilent = false;
    return size;
} catch (const SilentServerException&) {
    return AskSilentServer(file);
}

/// It may only be slow, or stumble over one file.
std::optional<std::uint32_t> SizeDescriber::AskSilentServer(const FileServerRequests::File& file) try {
    if (m_connection.LeaveForAnother(m_stopEvent))
        throw ServerFailedException("the server is silent, and another answers");
    if (std::exchange(m_wasSilent, true)) {
        m_connection.ResetCurrentServer(/*hasFailed*/ true);
        throw ServerFailedException("the server has fallen silent");
    }
    const std::optional<std::uint32_t> size =
        m_requests.GetFileSize(file, m_stopEvent, AtlHttpClient::UpdHttpRequest::kLongestSilence);
    m_wasSilent = false;
    return size;
} catch (const SilentServerException&) {
    return std::nullopt;
}

} // namespace UpdateUtil
