#pragma once

#include "platform/objects/Variant.h"

// How a plug-in counts things of its own. These interfaces are in no type library, so only callers in the program's
// process can use them, on the view's thread. The object factory answers for the first. Failures are E_FAIL.

namespace VeskHStat {

/// A table's key or a record.
struct IFieldSet : IUnknown {
    static constexpr IID kIid{0x07EAD10A, 0x7E75, 0x46CD, {0xAE, 0x82, 0xCA, 0xBC, 0x84, 0xDF, 0xB7, 0xF1}};

    virtual HRESULT GetValue(BSTR tag, VARIANT* value) = 0;
    virtual HRESULT SetValue(BSTR tag, VARIANT value) = 0;
};

struct IStatTable : IUnknown {
    static constexpr IID kIid{0xD3B70285, 0xC2BA, 0x43D2, {0xB1, 0x4D, 0x49, 0x16, 0x39, 0xB6, 0xAF, 0x89}};

    virtual HRESULT NewRecord(IFieldSet** record) = 0;
    /// Copies the record, which may be filled and added again.
    virtual HRESULT AddRecord(IFieldSet* record) = 0;
    /// Writes now what is otherwise written every hour and when the view closes.
    virtual HRESULT Flush() = 0;
};

struct IStatCollector : IUnknown {
    static constexpr IID kIid{0x1FCD5FF4, 0xFC21, 0x484E, {0x8E, 0xED, 0xB5, 0x2D, 0x14, 0x56, 0xB6, 0x4E}};

    virtual HRESULT NewTableKey(IFieldSet** key) = 0;
    /// Copies the key.
    virtual HRESULT GetTable(IFieldSet* key, IStatTable** table) = 0;
};

struct IVeskStatObjectFactory : IUnknown {
    static constexpr IID kIid{0x25BBCAF9, 0x909A, 0x4080, {0x9D, 0xB3, 0xFC, 0x55, 0x64, 0x4B, 0xC3, 0xC9}};

    /// The id holds Latin letters, "." and "_"; stat/files/README.md describes the schema.
    virtual HRESULT CreateStatCollector(BSTR formatId, BSTR schema, IStatCollector** collector) = 0;
};

} // namespace VeskHStat
