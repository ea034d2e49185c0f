#pragma once

#include "api/idl/Directory.h"
#include "api/util/Wrappers.h"

class DirectoryViewGrid;

/// A grid in the plug-in API. A cell that does not stand in it is E_INVALIDARG.
class DirectoryViewCOMObject final : public WrapperCOMBase<DirectoryViewGrid, VeskCore::IDirectoryView> {
public:
    HRESULT EnsureVisible(VeskCore::IDirectoryViewCell* cell) override;
    HRESULT OnCellChanged(VeskCore::IDirectoryViewCell* cell) override;
};
