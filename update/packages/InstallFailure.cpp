#include "update/packages/InstallFailure.h"

#include "core/text/Conversion.h"
#include "core/text/FilledText.h"
#include "core/text/StringResource.h"
#include "platform/system/Errors.h"

#include <cerrno>
#include <cstring>
#include <vector>

namespace {

constexpr UINT kTextNoRights = 58203;
constexpr UINT kTextNewerInstalled = 58204;
constexpr UINT kTextDamaged = 58205;
constexpr UINT kTextFailed = 58206;
constexpr UINT kTextObstacle = 59200;
constexpr UINT kTextNoSignFile = 63000;
constexpr UINT kTextOtherOfVersion = 63001;
constexpr UINT kTextForeign = 63002;

struct UsualReason {
    const char* answer; ///< A part of it.
    std::wstring text;
};

/// The service and the installer give the system's own words for an error, untranslated.
std::vector<UsualReason> MakeUsualReasons() {
    const std::wstring noSpace = Platform::ErrorText(ERROR_DISK_FULL);
    const std::wstring noRights = LoadStringResource(kTextNoRights);
    const std::wstring damaged = LoadStringResource(kTextDamaged);
    return {{strerrordesc_np(ENOSPC), noSpace},
            {strerrordesc_np(EDQUOT), noSpace},
            {strerrordesc_np(EACCES), noRights},
            {strerrordesc_np(EPERM), noRights},
            {strerrordesc_np(EROFS), noRights},
            {"a newer version is installed", LoadStringResource(kTextNewerInstalled)},
            {"another package of this version is installed", LoadStringResource(kTextOtherOfVersion)},
            {"there is no sign file", LoadStringResource(kTextNoSignFile)},
            {"Подпись файла не подтверждена", LoadStringResource(kTextForeign)},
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
    if (const std::size_t obstacle = answer.find(" in the place of a "); obstacle != answer.npos)
        return StringResourceWithName(kTextObstacle, AnsiToWide(answer.substr(answer.find(": ", obstacle) + 2)));
    return answer.empty() ? L"" : StringResourceWithName(kTextFailed, AnsiToWide(answer));
}
