#pragma once

#include "api/idl/Directory.h"

// What plug-ins add to the program's own directories beyond the type library. Only callers in the program's process can
// use these interfaces, on the view's thread.

/// The twin of a cell's IStdDirectoryCellCustomController, for what stands in the card's title line.
struct IStdDirectoryCellCustomControllerPriv : IUnknown {
    static constexpr IID kIid{0x65C56EB3, 0xFF31, 0x4C31, {0xA6, 0x52, 0x1D, 0xF1, 0xD6, 0x35, 0xA7, 0x1E}};

    virtual HRESULT MakeAdditionalContentPriv(VeskCore::CellAdditionalContentType type,
                                              VeskCore::IStdDirectoryCellInfo* cellInfo, VeskCore::IDataRow* record,
                                              BSTR* content) = 0;
};

namespace VeskHidden {

/// Puts a cell before or after the results of a search, or answers S_FALSE. Both counts are the number of results.
struct IStdDirectoryCustomCardGeneratorController : IUnknown {
    static constexpr IID kIid{0x1CAA7113, 0x34A9, 0x4110, {0xBD, 0x7C, 0x81, 0x05, 0x81, 0x7E, 0x8F, 0x81}};

    virtual HRESULT MakeLeadingCard(VeskCore::ICriteriaSet* criteria, LONG count, LONG totalCount,
                                    VeskCore::IDirectoryViewCellController** cell) = 0;
    virtual HRESULT MakeTrailingCard(VeskCore::ICriteriaSet* criteria, LONG count, LONG totalCount,
                                     VeskCore::IDirectoryViewCellController** cell) = 0;
};

} // namespace VeskHidden
