#pragma once

#include "directory/cells/TemplateCell.h"
#include "directory/own/OwnDirectory.h"

class BaseViewThreadContext;

/// The directory of what a search finds on the map: settlements, districts, streets, buildings, sights and stops.
class DirectoryMapObj final : public OwnDirectory {
public:
    /// Throws when the card's template is missing.
    explicit DirectoryMapObj(BaseViewThreadContext& context);

    /// No cursor for empty criteria. Throws what SearchWorker::Run throws.
    ComPtr<VeskCore::IDirectorySearchCursor> Search(const ComPtr<VeskCore::ICriteriaSet>& criteria) override;

private:
    class CellCtl;

    CellControllers MakeCells(const ComPtr<VeskCore::ICriteriaSet>& criteria);

    CellTemplate m_card;
};

ComPtr<Private::IDirectoryInternal> CreateDirectoryMapObj(BaseViewThreadContext& context);
