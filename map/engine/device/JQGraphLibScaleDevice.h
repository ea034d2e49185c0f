#pragma once

#include "map/engine/device/JQInfoDevice.h"

namespace jqMap {

/// A device that also sizes symbols.
class JQGraphLibScaleDevice : public JQInfoDevice, public IJQDeviceGraphLibScale {
public:
    using JQInfoDevice::JQInfoDevice;

    IJQDeviceGraphLibScale* GetGraphLibScale() override { return this; }

    /// Sets the dots per inch as well.
    void SetPixelsPerMillimetre(double pixels);

    int ScaleLengthAtLeastOne(int length, const SymbolScale* scale = nullptr) const override;
    int ScaleLengthNonZero(int length, const SymbolScale* scale = nullptr) const override;
    int ScaleEvenWidth(int length, const SymbolScale* scale = nullptr) const override;
    void ScalePointByDpi(POINT& result, const POINT& point) override;
    int ScaleLength(int length, const SymbolScale* scale = nullptr) const override;
    void ScalePoints(POINT* points, std::size_t count, const SymbolScale* scale = nullptr) const override;
    void ScaleRect(POINT* corners, const SymbolScale* scale = nullptr) const override;
    int ToDevicePixels(int tenths) const override;
    int FromDevicePixels(int pixels) const override;
    void SetSymbolScale(const SymbolScale& scale) override { m_symbolScale = scale; }
    const SymbolScale* GetSymbolScale() const override { return &m_symbolScale; }

    virtual double GetSymbolScaleFactor(const SymbolScale& scale) const;

protected:
    /// For a device that knows them exactly, as a printer does.
    void SetDotsPerInch(int dots);
    virtual void UpdateDpiFactor();

    int m_dpiFactor = 0; ///< 0 while it has to be worked out

private:
    double PixelsPerSymbolUnit(const SymbolScale* scale) const;

    SymbolScale m_symbolScale;
    int m_dotsPerInch = 0;
};

} // namespace jqMap
