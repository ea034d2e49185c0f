#pragma once

#include "api/idl/Directory.h"
#include "platform/objects/ComPtr.h"
#include "platform/objects/Variant.h"

#include <string>

namespace Private {

/// What a page calls on one of the program's own directories. Failures are exceptions.
struct IDirectoryInternal : VeskCore::IDirectory {
    using Base = VeskCore::IDirectory;
    static constexpr IID kIid{0xD0162726, 0xD560, 0x4CC0, {0x94, 0x1F, 0x5D, 0xA2, 0x8A, 0xE2, 0xA2, 0xE6}};

    /// 0 when the side column's own width will do.
    virtual int GetMinWidth() = 0;
    /// Null for no cells at all.
    virtual ComPtr<VeskCore::IDirectorySearchCursor> Search(const ComPtr<VeskCore::ICriteriaSet>& criteria) = 0;
    /// The history shows the results again that were stored with this state.
    virtual void RestoreState(const Variant& state) = 0;
    /// The page shows results that have no state: its search failed or gave no cursor, or GetState was empty.
    virtual void ResetState() = 0;
    /// Asked after each search, and stored with its results.
    virtual Variant GetState() = 0;
    virtual std::wstring FormatResultCount(int count) = 0;
    /// The view closes. The page has let go of its cells, and everything that the context offers is still there.
    virtual void Close() = 0;
};

/// A cell that the user's filters may take out of the list: it is then neither shown nor counted. It is asked when its
/// results come to the page, and at each DirectoryCollection::RefreshPages.
struct IDirectoryFilteredCell : IUnknown {
    static constexpr IID kIid{0x5B0C6E1A, 0x93D4, 0x4F27, {0x8A, 0x61, 0x2E, 0xC7, 0x40, 0xB9, 0xD3, 0x58}};

    virtual bool IsFilteredOut() = 0;
};

struct IDirectoryMapObjViewCellController : IUnknown {
    static constexpr IID kIid{0x75988EC8, 0x6DA2, 0x4440, {0x90, 0x04, 0x41, 0xFD, 0x0B, 0x11, 0x32, 0x16}};

    /// False for the object that the criteria name themselves.
    virtual bool IsSearchHit() = 0;
    /// The text that has found it asks for a rubric, too.
    virtual bool IsBesideRubric() = 0;
    /// Without opening its callout.
    virtual void ShowOnMap() = 0;
};

} // namespace Private
