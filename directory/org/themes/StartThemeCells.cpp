#include "directory/org/themes/StartThemeCells.h"

#include "api/util/rasters/RasterSets.h"
#include "directory/DirectorySearches.h"
#include "directory/cells/DirectoryCellCtlStatic.h"
#include "directory/org/themes/StartThemes.h"

using namespace VeskCore;

class DirectoryOrg::CellCtlStartThemeHeader final : public DirectoryCellCtlStatic {
public:
    explicit CellCtlStartThemeHeader(DirectoryOrg& directory) : m_directory(&directory) {
        const auto theme = directory.GetStartThemes().GetCurrentHtml();
        SetContent(theme->GetHeaderHtml());
        SetImages(VeskUtil::CreateRasterSetRO(theme->MakeHeaderImageMap()));
    }

    HRESULT OnLink(BSTR link) override {
        return ApiCall([&] {
            const bool done = m_directory->HandleLink(BstrView(link)) || HandleOwnLink(BstrView(link));
            return done ? S_OK : S_FALSE;
        });
    }

private:
    bool HandleOwnLink(std::wstring_view link) {
        if (!m_directory->GetStartThemes().HandleLink(link))
            return false;
        DirectorySearches(m_directory->GetContext()).ShowInitialOrgDirectory();
        return true;
    }

    ComPtr<DirectoryOrg> m_directory;
};

class DirectoryOrg::CellCtlStartThemeFooter final : public DirectoryCellCtlStatic {
public:
    explicit CellCtlStartThemeFooter(DirectoryOrg& directory) : m_directory(&directory) {
        SetContent(directory.GetStartThemes().GetCurrentHtml()->GetFooterHtml());
    }

    HRESULT OnLink(BSTR link) override {
        return ApiCall([&] { return m_directory->HandleLink(BstrView(link)) ? S_OK : S_FALSE; });
    }

private:
    ComPtr<DirectoryOrg> m_directory;
};

ComPtr<IDirectoryViewCellController> CreateStartThemeHeaderCell(DirectoryOrg& directory) {
    return MakeObject<DirectoryOrg::CellCtlStartThemeHeader>(directory);
}

ComPtr<IDirectoryViewCellController> CreateStartThemeFooterCell(DirectoryOrg& directory) {
    return MakeObject<DirectoryOrg::CellCtlStartThemeFooter>(directory);
}
