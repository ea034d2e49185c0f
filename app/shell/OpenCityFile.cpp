#include "app/shell/OpenCityFile.h"

#include "api/host/BaseCollection.h"
#include "api/util/ApiCall.h"
#include "app/shell/cities/KnownCities.h"
#include "app/shell/start/StartMessages.h"
#include "app/view/BaseViewThreadContext.h"
#include "city/City.h"
#include "core/log/Log.h"
#include "core/text/StringResource.h"
#include "data/file/vesk_data_file.h"
#include "platform/windows/FileDialog.h"
#include "strings/OptionsText.h"

#include <algorithm>
#include <climits>

namespace {

/// Empty when the user cancels.
std::wstring ChooseDataFile(HWND owner) {
    std::wstring filter = LoadStringResource(OptionsText::kCityFileFilter);
    std::ranges::replace(filter, L'|', L'\0');

    wchar_t path[PATH_MAX] = L"";
    OPENFILENAMEW dialog{owner, filter.c_str(), path, std::size(path), OFN_FILEMUSTEXIST | OFN_HIDEREADONLY, L"jqdat"};
    return GetOpenFileNameW(&dialog) ? path : L"";
}

} // namespace

bool OpenCityFile(HWND owner) try {
    const std::wstring path = ChooseDataFile(owner);
    if (path.empty())
        return false;
    if (const auto base = FindCity(path))
        return static_cast<bool>(ShowCity(base));
    ShowCityNotFound(path);
    return false;
} catch (const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"OpenCityFile") << "Can't open the city: " << error.what();
    return false;
}

void ReopenCity(BaseViewThreadContext& context) try {
    const std::wstring path = context.GetCity().GetDataFile().path();
    context.ReleaseFrame(false);
    GetBaseCollection()->Refresh();
    ShowCity(FindCity(path));
} catch (const _com_error&) {
    // The root object has told the user why.
}
