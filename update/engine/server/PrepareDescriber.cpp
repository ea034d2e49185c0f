#include "update/engine/server/PrepareDescriber.h"

#include "core/text/Conversion.h"
#include "update/engine/server/DeltaSource.h"
#include "update/engine/store/MsiLookup.h"
#include "update/engine/threads/StopCheckpoint.h"
#include "update/packages/SignFileInfo.h"

namespace UpdateUtil {

using namespace UpdateServerLib;
using V3::PackageParsedName;

namespace {

packet_to_prepare_descr MakeWish(const std::string& fullName, const std::string& version, const FileHashInfo& file) {
    return {fullName, version, file.size, file.hashType, file.hashValue};
}

} // namespace

std::vector<prepare_packet_descr> PrepareDescriber::Describe(const std::vector<std::string>& fullNames) const {
    Wishes wishes = MakeWishes(fullNames);
    if (wishes.empty())
        return {};
    if (m_takesDeltas)
        NameDeltaSources(wishes);

    // The server is not to slip in another package, an older version, or an unwanted delta.
    std::vector<prepare_packet_descr> answers = *m_requests.PreparePackages(wishes, m_stopEvent);
    std::erase_if(answers, [&](const prepare_packet_descr& answer) {
        return std::ranges::count(wishes, answer.pkg, &packet_to_prepare_descr::pkg) == 0 ||
               (!m_takesDeltas && !answer.src_ver.empty());
    });
    return answers;
}

/// The protocol wants a source for each; without a better one it is the description itself.
PrepareDescriber::Wishes PrepareDescriber::MakeWishes(const std::vector<std::string>& fullNames) const {
    const InfoFileMap& known = *m_catalog.GetInfoFiles();
    Wishes wishes;
    for (const std::string& fullName : fullNames) {
        ThrowIfStopped(m_stopEvent);
        const auto found = known.find(PackageParsedName(fullName).name);
        if (found == known.end())
            continue;

        const V3::InfoFile& file = found->second;
        wishes.push_back(MakeWish(file.GetPackage().fullName, file.GetParsedName().version.number,
                                  HashFile(AnsiToWide(file.GetPath()))));
    }
    return wishes;
}

void PrepareDescriber::NameDeltaSources(Wishes& wishes) const {
    std::vector<packet_to_query_descr> queries;
    std::map<std::pair<std::string, std::string>, FileHashInfo> sourcesByTargetAndVersion;
    for (const packet_to_prepare_descr& wish : wishes) {
        ThrowIfStopped(m_stopEvent);
        if (const auto source = FindDeltaSource(PackageParsedName(wish.pkg))) {
            const FileHashInfo file =
                HashFile(MsiLookup::FindMsiPath(source->GetFullName()), StopCheckpoint(m_stopEvent));
            queries.push_back({source->GetFullName(), file.size, file.hashType, file.hashValue});
            sourcesByTargetAndVersion[{wish.pkg, source->version.number}] = file;
        }
    }
    if (queries.empty())
        return;

    for (const delta_packet_descr& delta : QueryDeltas(queries)) {
        const auto source = sourcesByTargetAndVersion.find({delta.pkg, delta.src_ver});
        if (source != sourcesByTargetAndVersion.end())
            *std::ranges::find(wishes, delta.pkg, &packet_to_prepare_descr::pkg) =
                MakeWish(delta.pkg, delta.src_ver, source->second);
    }
}

std::vector<delta_packet_descr> PrepareDescriber::QueryDeltas(const std::vector<packet_to_query_descr>& queries) const
    try {
    return *m_requests.QueryDeltaList(queries, m_stopEvent);
} catch (...) {
    RethrowUnlessServersFault();
    return {};
}

} // namespace UpdateUtil
