#pragma once

#include "api/idl/Directory.h"
#include "api/util/Wrappers.h"

class DirectoryPane;
class PanePage;

/// The side column in the plug-in API. A null argument, and an object that is no page of the column, are E_INVALIDARG.
/// A tag that is unknown or, for a new page, taken is E_FAIL, as is the removal of a page that does not allow it.
class DirectoryCOMObject final
    : public WrapperCOMBase<DirectoryPane, VeskCore::IDirectoryCollection, VeskCore::ICustomPageCollection> {
public:
    HRESULT Search(VeskCore::ICriteriaSet* criteria, BSTR caption, BSTR description) override;
    HRESULT AddDirectory(VeskCore::IDirectory* directory) override;
    HRESULT RemoveDirectory(VeskCore::IDirectory* directory) override;
    HRESULT get_Directory(BSTR tag, VeskCore::IDirectory** directory) override;
    /// S_FALSE while a custom page is shown.
    HRESULT get_ActiveDirectory(VeskCore::IDirectory** directory) override;
    HRESULT put_ActiveDirectory(VeskCore::IDirectory* directory) override;
    HRESULT get_CurrentSearchCriteria(VeskCore::ICriteriaSet** criteria) override;
    HRESULT get_CurrentSearchCaption(BSTR* caption) override;
    HRESULT get_CurrentSearchDescription(BSTR* description) override;

    HRESULT AddPage(VeskCore::ICustomPage* page) override;
    HRESULT RemovePage(VeskCore::ICustomPage* page) override;
    HRESULT get_Page(BSTR tag, VeskCore::ICustomPage** page) override;
    /// S_FALSE while a directory is shown.
    HRESULT get_ActivePage(VeskCore::ICustomPage** page) override;
    HRESULT ActivatePage(VeskCore::ICustomPage* page) override;

private:
    PanePage& RequirePage(IUnknown* object) const;
    template <class Add>
    void AddFor(IUnknown* object, const Add& add);
};
