#pragma once

#include "directory/cells/DirectoryCellCtlStatic.h"
#include "directory/org/DirectoryOrg.h"

/// An advert above the organisations of a rubric. It leads to its advertiser's card.
class DirectoryOrg::CellCtlAdvert final : public DirectoryCellCtlStatic {
public:
    /// For the first few adverts of a level-3 rubric.
    static CellControllers MakeForRubric(DirectoryOrg& directory, std::uint32_t rubric);

    /// Takes a row of tbl_rub3_advertisement.
    CellCtlAdvert(DirectoryOrg& directory, std::uint32_t advert);

    HRESULT OnLink(BSTR link) override;

private:
    void BuildContent() override;
    void ShowAdvertiser();

    ComPtr<DirectoryOrg> m_directory;
    std::uint32_t m_advert;
};
