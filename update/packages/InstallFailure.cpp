#include "update/packages/InstallFailure.h"

#include "core/text/Conversion.h"
#include "core/text/FilledText.h"
#include "core/text/StringResource.h"
#include "platform/system/Errors.h"
#include "strings/NotInstalledText.h"

#include <cerrno>
#include <cstring>
#include <vector>

namespace {

struct UsualReason {
    const char* answer; ///< A part of it.
    std::wstring text;
};

/// The service and the installer give the system's own words for an error, untranslated.
std::vector<UsualReason> MakeUsualReasons() {
    const std::wstring noSpace = Platform::ErrorText(ERROR_DISK_FULL);
    const std::wstring noRights = LoadStringResource(NotInstalledText::kNoRights);
    const std::wstring damaged = LoadStringResource(NotInstalledText::kDamaged);
    return {{strerrordesc_np(ENOSPC), noSpace},
            {strerrordesc_np(EDQUOT), noSpace},
            {strerrordesc_np(EACCES), noRights},
            {strerrordesc_np(EPERM), noRights},
            {strerrordesc_np(EROFS), noRights},
            {"a newer version is installed", LoadStringResource(NotInstalledText::kNewerInstalled)},
            {"another package of this version is installed", LoadStringResource(NotInstalledText::kOtherOfVersion)},
            {"built for another processor", LoadStringResource(NotInstalledText::kOtherProcessor)},
            {"there is no sign file", LoadStringResource(NotInstalledText::kNoSignFile)},
            {"Подпись файла не подтверждена", LoadStringResource(NotInstalledText::kForeign)},
            {"bad package", damaged},
            {"the file holds another package", damaged},
            {"the package is not the one that was signed", damaged},
            {"Ошибка подписи файла", damaged},
            {"Ошибка при открытии файла подписи", damaged}};
}

} // namespace

std::wstring ExplainInstallFailure(const std::string& answer) {
    for (const UsualReason& reason : MakeUsualReasons())
        if (answer.find(reason.answer) != answer.npos)
            return reason.text;
    for (const auto& [answered, text] : {std::pair(" in the place of a ", NotInstalledText::kObstacle),
                                         std::pair("missing on this computer", NotInstalledText::kMissing)})
        if (const std::size_t found = answer.find(answered); found != answer.npos)
            return StringResourceWithName(text, AnsiToWide(answer.substr(answer.find(": ", found) + 2)));
    return answer.empty() ? L"" : StringResourceWithName(NotInstalledText::kFailed, AnsiToWide(answer));
}
