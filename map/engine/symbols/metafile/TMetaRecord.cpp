#include "map/engine/symbols/metafile/TMetaRecord.h"

#include "core/log/Log.h"
#include "map/engine/data/JqException.h"
#include "map/engine/data/stream/DataStream.h"
#include "map/engine/symbols/metafile/TMetaArc.h"
#include "map/engine/symbols/metafile/TMetaSelectObject.h"
#include "map/engine/symbols/metafile/TMetaStretchBlt.h"

namespace jqMap {

std::unique_ptr<TMetaRecord> CreateMetaRecord(int type) {
    switch (type) {
    case kMetaSelectObject: return std::make_unique<TMetaSelectObject>();
    case kMetaPolygon: return std::make_unique<TMetaPolygon>();
    case kMetaPolyline: return std::make_unique<TMetaPolyline>();
    case kMetaEllipse: return std::make_unique<TMetaEllipse>();
    case kMetaRectangle: return std::make_unique<TMetaRectangle>();
    case kMetaArc: return std::make_unique<TMetaArc>();
    case kMetaPie: return std::make_unique<TMetaPie>();
    case kMetaChord: return std::make_unique<TMetaChord>();
    case kMetaStretchBlt: return std::make_unique<TMetaStretchBlt>();
    default: return nullptr;
    }
}

std::unique_ptr<TMetaRecord> TMetaRecord::Clone() const {
    auto copy = CreateMetaRecord(GetType());
    copy->Assign(*this);
    return copy;
}

void TMetaRecord::Write(jqcmp::IDataOutputStream& out) const {
    out.WriteNumber<DWORD>(GetSize());
    out.WriteNumber<WORD>(GetType());
    WriteParameters(out);
}

std::unique_ptr<TMetaRecord> TMetaRecord::Read(jqcmp::IDataInputStream& in) {
    const auto length = in.ReadNumber<DWORD>();
    const auto type = in.ReadNumber<WORD>();
    if (auto record = CreateMetaRecord(type)) {
        record->ReadParameters(in, length);
        return record;
    }
    if (length < kHeaderSize)
        throw jqcmp::JqException(L"Invalid metafile record length");
    in.ReadBytes(length - kHeaderSize);
    VeskLog::Log<VeskLog::lvl::ERROR>(L"TMetafile") << "Unknown metafile record type " << type;
    return nullptr;
}

} // namespace jqMap
