#pragma once

#include "feedback/map/IMapErrorHandler.h"
#include "feedback/map/MapErrorSubDialogs.h"

namespace Feedback {

class MapErrorGraphic;
class MapErrorMarkerHolder;

/// What tells the reports on places apart.
struct MapErrorPlaceKind {
    MapErrorType type;
    const wchar_t* typeName;
    MapErrorHandlerInfo info;
    MapErrorSubDialogTexts texts;
    MapErrorGraphic& (MapErrorMarkerHolder::*getMarker)();
};

/// A report on a place of the map, which a marker shows.
class MapErrorHandlerBase : public IMapErrorHandler {
public:
    /// The kind must outlive the handler.
    MapErrorHandlerBase(BaseViewThreadContext& context, const MapErrorPlaceKind& kind)
        : m_context(context), m_kind(kind) {}

    std::shared_ptr<IMapErrorHandlerDialog> GetDialog(HWND parent) override;
    MapErrorType GetType() const override { return m_kind.type; }
    MapErrorHandlerInfo GetInfo() const override { return m_kind.info; }
    std::shared_ptr<Draft> OpenDraft() override;
    void Activate(bool asLeft) override;
    /// The next marker will stand where this one was.
    void Deactivate() override;
    std::wstring MakeXml(const std::wstring& comment) override;
    std::vector<jqMap::tagGeoPoint> GetMarkers() const override;
    void SetMarkers(const std::vector<jqMap::tagGeoPoint>& places) override;
    RECT GetMarkerRect() const override;

protected:
    /// Appends the elements that tell where.
    virtual void WriteData(std::wstring& xml, MapErrorMarkerHolder& markers) const;
    void WriteMarker(std::wstring& xml, std::wstring_view name, const MapErrorGraphic& marker) const;

    /// Null once the view is closing.
    MapErrorMarkerHolder* GetHolder() const;

private:
    BaseViewThreadContext& m_context;
    const MapErrorPlaceKind& m_kind;
    std::shared_ptr<MapErrorBaseSubDialog> m_dialog;
    bool m_active = false;
};

class MapErrorNoObjectHandler final : public MapErrorHandlerBase {
public:
    explicit MapErrorNoObjectHandler(BaseViewThreadContext& context);
};

class MapErrorWrongObjectHandler final : public MapErrorHandlerBase {
public:
    explicit MapErrorWrongObjectHandler(BaseViewThreadContext& context);
};

class MapErrorWrongCaptionHandler final : public MapErrorHandlerBase {
public:
    explicit MapErrorWrongCaptionHandler(BaseViewThreadContext& context);
};

class MapErrorOtherErrorHandler final : public MapErrorHandlerBase {
public:
    explicit MapErrorOtherErrorHandler(BaseViewThreadContext& context);
};

/// Has a second marker, for the place where the object belongs.
class MapErrorWrongPlaceHandler final : public MapErrorHandlerBase {
public:
    explicit MapErrorWrongPlaceHandler(BaseViewThreadContext& context);

    void Activate(bool asLeft) override;
    void Deactivate() override;
    std::vector<jqMap::tagGeoPoint> GetMarkers() const override;
    void SetMarkers(const std::vector<jqMap::tagGeoPoint>& places) override;
    RECT GetMarkerRect() const override;

private:
    void WriteData(std::wstring& xml, MapErrorMarkerHolder& markers) const override;
};

} // namespace Feedback
