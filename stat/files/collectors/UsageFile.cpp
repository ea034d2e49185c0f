#include "stat/files/collectors/UsageFile.h"

#include "core/Exceptions.h"
#include "stat/files/Quietly.h"
#include "stat/files/StatDirs.h"
#include "stat/files/formats/FileNames.h"
#include "stat/files/formats/SharedFiles.h"

namespace Stat::ExtStat {

void AddToUsageFile(const BdUsage& usage) {
    const std::wstring folder = UpdateUtil::GetStatDir();
    for (const std::wstring& path : ListFiles(folder, kUsagePattern)) {
        auto file = TryHold(path);
        BdUsage stored;
        if (!file || (file->Size() != 0 && !Quietly([&] { stored = ReadUsageXml(file->ReadAll(), path); })))
            continue;
        stored.Merge(usage);
        return Replace(std::move(*file), WriteUsageXml(stored));
    }

    auto file = CreateNumberedFile(folder, kUsagePrefix, kUsageSuffix);
    if (!file)
        throw Tesvil::exception("can't create a usage file");
    Replace(std::move(*file), WriteUsageXml(usage));
}

} // namespace Stat::ExtStat
