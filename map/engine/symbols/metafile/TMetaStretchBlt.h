#pragma once

#include "map/engine/symbols/metafile/TMetaPolyline.h"

namespace jqMap {

/// An image stretched from corner 0, where its top left pixel lies, to corner 2. Its white pixels are transparent.
/// It is neither cut nor turned. An image that is compressed or damaged draws nothing.
class TMetaStretchBlt : public TMetaRectangle {
public:
    TMetaStretchBlt();
    /// In pictures y grows upwards, so the box of an upright image has top > bottom. See MakeBitmapFile.
    TMetaStretchBlt(const RECT& box, std::vector<BYTE> bitmapFile);

    MetaRecordType GetType() const override { return kMetaStretchBlt; }
    void Assign(const TMetaRecord& other) override;
    void CutHalfPlane(int, int, int, int) override {}
    void Rotate(double, double) override {}
    void Play(IJQDevice& device, double factor, bool backgroundMode) override;

private:
    class Image;

    std::size_t GetParametersSize() const override;
    void WriteParameters(jqcmp::IDataOutputStream& out) const override;
    void ReadParameters(jqcmp::IDataInputStream& in, std::uint32_t length) override;

    std::shared_ptr<Image> m_image;
};

} // namespace jqMap
