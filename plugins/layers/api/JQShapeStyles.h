#pragma once

#include "api/idl/Map.h"
#include "api/idl/Symbols.h"
#include "plugins/layers/api/JQRasters.h"

// How shapes look: plain settings, and the program's symbols made of them.

namespace LumoLayer {

class TJQShapeStyle : public TJQWrapper {
public:
    ComPtr<IUnknown> GetUnk() const override { return GetSymbol(); }
    /// Null before CreateSymbol.
    virtual ComPtr<VeskCore::ISymbol> GetSymbol() const = 0;

    /// E_INVALIDARG without a factory, else the program's result.
    virtual HRESULT CreateSymbol(const ComPtr<VeskCore::IVeskObjectFactory>& factory) = 0;

    /// What a shape with these points covers on the map.
    virtual TMapRectRec GetBounds(const ComPtr<VeskCore::IMapDevice>& device,
                                  std::span<const TMapPointRec> points) const;

    /// Lets go of the symbol.
    virtual void Terminate() = 0;
};

template <class Settings, class Symbol>
class TJQStyleOf : public TJQShapeStyle {
public:
    const Settings& GetSettings() const { return m_settings; }
    /// Changes the symbol too, if there is one.
    void Assign(const Settings& settings) {
        m_settings = settings;
        if (m_symbol)
            UpdateSymbol();
    }

    ComPtr<VeskCore::ISymbol> GetSymbol() const override { return m_symbol; }
    void Terminate() override { m_symbol = nullptr; }

protected:
    virtual void UpdateSymbol() = 0;

    Settings m_settings;
    ComPtr<Symbol> m_symbol;
};

struct TPointSettings {
    /// With the hot spot.
    TJQRaster Raster;
    /// Degrees, anticlockwise.
    LONG Angle = 0;
    double Scale = 1;
};

class TJQShapeStylePoint : public TJQStyleOf<TPointSettings, VeskCore::IRasterMarkerSymbol> {
public:
    HRESULT CreateSymbol(const ComPtr<VeskCore::IVeskObjectFactory>& factory) override;
    /// The marker's picture at the device's present scale.
    TMapRectRec GetBounds(const ComPtr<VeskCore::IMapDevice>& device,
                          std::span<const TMapPointRec> points) const override;
    void Terminate() override;

protected:
    void UpdateSymbol() override;

private:
    ComPtr<VeskCore::IVeskObjectFactory> m_factory;
};

struct TLineSettings {
    VeskCore::SimpleLineStyle Style = VeskCore::SimpleLineStyleSolid;
    OLE_COLOR Color = 0;
    /// In pixels of the screen.
    LONG Width = 1;
};

class TJQShapeStyleLine : public TJQStyleOf<TLineSettings, VeskCore::ISimpleLineSymbol> {
public:
    HRESULT CreateSymbol(const ComPtr<VeskCore::IVeskObjectFactory>& factory) override;

protected:
    void UpdateSymbol() override;
};

struct TPolygonSettings {
    VeskCore::SimpleFillStyle Style = VeskCore::SimpleFillStyleSolid;
    OLE_COLOR ColorFg = 0;
    OLE_COLOR ColorBg = 0;
    TLineSettings Outline;
};

class TJQShapeStylePolygon : public TJQStyleOf<TPolygonSettings, VeskCore::ISimpleFillSymbol> {
public:
    HRESULT CreateSymbol(const ComPtr<VeskCore::IVeskObjectFactory>& factory) override;
    void Terminate() override;

protected:
    void UpdateSymbol() override;

private:
    TJQShapeStyleLine m_outline;
};

struct TTextSettings {
    std::wstring Name = L"Arial";
    /// In points.
    LONG Size = 10;
    OLE_COLOR Color = 0;
    bool Bold = false;
    bool Italic = false;
    bool Underline = false;
    bool StrikeOut = false;
};

class TJQShapeStyleText : public TJQStyleOf<TTextSettings, VeskCore::ITextSymbol> {
public:
    HRESULT CreateSymbol(const ComPtr<VeskCore::IVeskObjectFactory>& factory) override;

protected:
    void UpdateSymbol() override;
};

} // namespace LumoLayer
