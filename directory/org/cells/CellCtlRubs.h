#pragma once

#include "directory/cells/DirectoryCellCtlStatic.h"
#include "directory/cells/IDirectoryOfferCell.h"
#include "directory/org/DirectoryOrg.h"
#include "directory/org/cards/CardData.h"

class VeskCOMDatabase;
struct FoundRubric;

/// The rubrics that a typed text has found: the best three, until the user asks for more.
class DirectoryOrg::CellCtlRubs final : public ExtendedObject<DirectoryCellCtlStatic, Private::IDirectoryOfferCell> {
public:
    CellCtlRubs(DirectoryOrg& directory, VeskCOMDatabase& database, const std::vector<FoundRubric>& rubrics);

    HRESULT OnLink(BSTR link) override;

private:
    void BuildContent() override;

    ComPtr<DirectoryOrg> m_directory;
    std::vector<CardFoundRubData> m_rubrics;
    bool m_expanded = false;
};
